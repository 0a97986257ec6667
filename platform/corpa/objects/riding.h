#pragma once

// Concrete in a bay that gets another width. What ends on two lines, or at parts that go different ways, is stretched. All else keeps its
// size, and what touches each other goes in one piece: the walls of a shaft, an opening with the upstands round it, a pad in its recess.

#include <functional>
#include <unordered_map>
#include <vector>

#include "corpa/objects/grid_bays.h"
#include "corpa/objects/stairs.h"

namespace model::objects {

// How far those go that keep their size, with all that stands in their rooms. `isOfStair`: these know their way better.
std::unordered_map<int, double> WaysOfRiders(const std::vector<Reach_s>& all, const Vector_c& direction, BayShift_c&,
                                             const std::function<bool(int)>& isOfStair);

}  // namespace model::objects
