#pragma once

// Openings of walls and floors, as one sees them. For the library's own sources.

#include <vector>

#include "plana/making/shapes.h"

namespace drawings {

// As cutsOf, but those that make one opening together are one: a door may have been made wider by a second cut.
std::vector<Cut_s> openingsOf(int part, const drCoordinateSystem_s&);
// Of one side of a wall; if a plan shows a door there, of the longest piece beside it.
Vector_c middleOfLeg(int wall, const drView_s&, const Vector_c& from, const Vector_c& to);
Vector_c besideDoors(int wall, const drView_s&);  // how far that of a straight one lies from its middle

}  // namespace drawings
