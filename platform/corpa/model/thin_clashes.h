#pragma once

namespace model {

// As TestCollision, but what only touches is apart: that is quicker.
int FindCollision(int a, int b, bool exact, int solidOptions);

// The same, but two parts that have no more in common than sheets of less than 1 mm only touch: detailers count with rounded sizes of
// sections, and what stands upright on a roof of 2 % is bolted as if it lay flat.
int FindClash(int a, int b, bool exact, int solidOptions);

}  // namespace model
