#pragma once

namespace model {

// Whether two parts that collide have no more in common than sheets of less than 1 mm: detailers count with rounded sizes of sections, and
// what stands upright on a roof of 2 % is bolted as if it lay flat.
bool MeetByRounding(int a, int b, int solidOptions);

// As TestCollision, but what only touches is apart: that is quicker.
int FindCollision(int a, int b, bool exact, int solidOptions);

}  // namespace model
