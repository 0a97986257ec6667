#pragma once

// What lies upright on a sloping member or ends at it goes on doing so when the lines of a grid take that along.

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "corpa/objects/turned_slopes.h"

namespace model::objects {

// `before`: as they were
void StayOnRafters(std::vector<Slope_s> slopes, const std::vector<const Reach_s*>& before, const std::unordered_set<int>& moving);
// What ends at a leaning tube goes on doing so in another storey, at its own height.
void StayAtLeaning(const std::vector<Slope_s>&, const std::unordered_map<int, const Reach_s*>& before,
                   const std::unordered_set<int>& moving);

}  // namespace model::objects
