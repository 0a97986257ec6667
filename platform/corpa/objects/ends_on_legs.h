#pragma once

// What ends at the axis of a leg that leans goes on doing so when that leans otherwise: rings and struts, each at its own height, and with
// them what ends between their ends, as the braces of a tower.

#include <functional>
#include <unordered_set>
#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

using PlaceOfPoint_t = std::function<Vector_c(const Vector_c&)>;
// When all has moved. `staying`: not these.
void EndOnLegs(const std::vector<Reach_s>& before, const std::unordered_set<int>& staying,
               const std::function<void(int part, const PlaceOfPoint_t&)>& drag);

}  // namespace model::objects
