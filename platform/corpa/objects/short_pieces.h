#pragma once

// In another bay brackets on a column keep their length, and what lies on them its distance from that. So do short pieces that end at
// nothing, such as the feet of a railing.

#include <unordered_set>
#include <vector>

#include "corpa/objects/touching.h"

namespace model::objects {

void KeepShortPieces(Ways_t&, const std::vector<Reach_s>& all, const Vector_c& direction, std::unordered_set<int>& fixed);

}  // namespace model::objects
