#pragma once

// Lift shafts and other rooms within a bay: walls that meet go on meeting when the bay gets another width, and the room stays as large.

#include <unordered_map>
#include <vector>

#include "corpa/objects/grid_bays.h"
#include "corpa/objects/stairs.h"

namespace model::objects {

// How far they go, with all that stands in them.
std::unordered_map<int, double> WaysOfShafts(const std::vector<Reach_s>& all, const Vector_c& direction, const BayShift_c&);

}  // namespace model::objects
