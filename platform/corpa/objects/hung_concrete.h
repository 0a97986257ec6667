#pragma once

// Walls that end at a level, or hang from it, without reaching the one below, as those of a pool do: they go with it, and so does the
// concrete that they touch between the two levels. Corbels keep their size, and go with the beam that lies on them.

#include <unordered_set>
#include <vector>

#include "corpa/objects/touching.h"

namespace model::objects {

// Those whose way is known by it are added to `fixed`.
void HangConcrete(Ways_t&, const std::vector<Reach_s>& all, std::unordered_set<int>& fixed);

}  // namespace model::objects
