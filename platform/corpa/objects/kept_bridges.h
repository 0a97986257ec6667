#pragma once

// A conveyor bridge or a ramp that climbs through several bays and ends freely in one of them stays in one piece when the bays get another
// width: it goes with the lines that it passes, and where these go different ways it is stretched evenly with all that it consists of.

#include <unordered_set>
#include <vector>

#include "corpa/objects/touching.h"

namespace model::objects {

void KeepBridges(Ways_t&, const std::vector<Reach_s>& all, const Vector_c& direction, std::unordered_set<int>& fixed);

}  // namespace model::objects
