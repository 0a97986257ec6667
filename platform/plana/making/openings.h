#pragma once

// Openings of walls and floors, as one sees them. For the library's own sources.

#include <functional>
#include <vector>

#include "plana/making/shapes.h"

namespace drawings {

// As cutsOf, but those that make one opening together are one: a door may have been made wider by a second cut.
std::vector<Cut_s> openingsOf(int part, const drCoordinateSystem_s&);

// Where a plan that cuts a wall at this height shows the sides of an opening, and steps of its sill, as between a door and the window
// beside it: in order along `along`, on the face towards `up`. `isInWall`: which corners count
std::vector<Feature_s> jambsOf(const Cut_s& opening, const drView_s&, double cutAt, const Vector_c& along, const Vector_c& up,
                               const std::function<bool(const Feature_s&)>& isInWall);

// Of one side of a wall; if a plan shows a door there, of the longest piece beside it.
Vector_c middleOfLeg(int wall, const drView_s&, const Vector_c& from, const Vector_c& to);
Vector_c besideDoors(int wall, const drView_s&);  // how far that of a straight one lies from its middle

}  // namespace drawings
