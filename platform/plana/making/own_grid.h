#pragma once

// Where several buildings stand beside each other, each on a grid of its own, a view shows the lines of those that it shows, and measures
// from no others. For the library's own sources.

#include <set>
#include <vector>

#include "plana/making/features.h"

namespace drawings {

// Grids that lie beside this area of a view in plan, though another one doesn't
std::set<int> gridsBeside(const drCoordinateSystem_s&, const drBox_s& area);
std::vector<GridPlace_s> ownGridPlaces(const drCoordinateSystem_s&, double Vector_c::*axis, const drBox_s& area);  // those of the others

}  // namespace drawings
