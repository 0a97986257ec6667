#pragma once

// Roofs, ramps and trusses between two levels: what hangs together there keeps its slope and its depth when a storey gets another height.

#include <unordered_set>
#include <vector>

#include "corpa/objects/touching.h"

namespace model::objects {

// They go with the level that they reach, else as their highest end does. `fixed`: what knows its way better; `hanging`: beams that go with
// their level. Answers all that goes along in one piece.
std::unordered_set<int> KeepSlopes(Ways_t&, const std::vector<Reach_s>& all, const Vector_c& up, const std::unordered_set<int>& fixed,
                                   const std::unordered_set<int>& hanging);

}  // namespace model::objects
