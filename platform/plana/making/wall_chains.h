#pragma once

// Floor plans tell where doors stand in their wall, and how wide they are, in a chain of its own for each wall. For the library's own
// sources.

#include <vector>

#include "plana/making/features.h"

namespace drawings {

// Doors and windows that the plan cuts, each by its two jambs, in a wall along the axis; their ends nearest to the line
std::vector<Feature_s> jambsIn(const drView_s&, int wall, double Vector_c::*axis, const Vector_c& up);

struct WallChain_s {
    std::vector<Feature_s> points;  // both ends of the wall, its jambs, and the faces of walls that meet it there
    double least = 0;               // away from the wall, on paper: else its line would run through the figures of another one
    bool isOuter = false;           // nothing but footings and floors stands between the wall and the border of the plan
};
std::vector<WallChain_s> wallChains(const drView_s&, const std::vector<int>& parts, double Vector_c::*axis, const Vector_c& up);

}  // namespace drawings
