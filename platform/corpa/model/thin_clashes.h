#pragma once

namespace model {

// Whether two parts that collide have no more in common than sheets of less than 1/32": detailers count with rounded sizes of sections.
bool MeetByRounding(int a, int b, int solidOptions);

}  // namespace model
