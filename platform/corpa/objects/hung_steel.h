#pragma once

// Steel that hangs from a level, and under which nothing stands, keeps its size and goes with that level: hoppers, and the free ends of
// hangers.

#include <unordered_set>
#include <vector>

#include "corpa/objects/touching.h"

namespace model::objects {

// `hanging`: beams that go with their level. Those whose way is known by it are added to `fixed`.
void HangSteel(Ways_t&, const std::vector<Reach_s>& all, const std::unordered_set<int>& hanging, std::unordered_set<int>& fixed);

}  // namespace model::objects
