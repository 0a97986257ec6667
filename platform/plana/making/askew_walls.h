#pragma once

// Walls that stand askew in a plan have their length and their doors told along themselves: a level or upright line would give shorter
// distances. For the library's own sources.

#include <string>
#include <vector>

#include "plana/making/features.h"

namespace drawings {

struct AskewWall_s {
    std::string name;               // the same after each change: part and leg
    std::vector<Feature_s> points;  // both ends of the face towards `out`, and the jambs of doors and windows that the plan cuts
    Vector_c out;
};
std::vector<AskewWall_s> askewWallsOf(const drView_s&, int part);  // one for each leg

}  // namespace drawings
