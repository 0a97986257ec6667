#pragma once

// Between two levels all keeps its height above the floor, but for what divides its storey.

#include <deque>
#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

// The rails of a wall go on dividing it evenly, and braces that end halfway up do so, with the strut that they meet there. The new levels
// of these come to the others, which have to live as long as the parts are asked for them.
void KeepShares(std::vector<Reach_s>& all, const Stairs_c&, std::deque<BayShift_c>& levels);

}  // namespace model::objects
