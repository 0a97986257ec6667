#pragma once

// Trusses and railings that slope from one level to another, as those of a conveyor bridge, turn when one of the two goes up. They stay as
// deep as they are, with all that lies and stands on them.

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "corpa/objects/touching.h"

namespace model::objects {

// The chord that ends on the levels turns with them, and so do those that stand on it or hang from it. Answers how far each point goes of
// all these, and of what they carry.
std::unordered_map<int, std::vector<double>> TurnChords(Ways_t&, const std::vector<Reach_s>& all, const std::unordered_set<int>& fixed);

}  // namespace model::objects
