#pragma once

#include <unordered_map>
#include <vector>

#include "corpa/objects/stairs.h"
#include "corpa/objects/straight_member.h"

namespace model::objects {

Ids_t ThinAmong(const std::vector<Member_s>& uprights);  // the bars between the posts of one railing

// Posts of a railing may go different ways in another bay. The upright bars between two of them, which stand on a rail or are thinner, then
// share the room, so that no gap gets wider than the others. `ways`: how far each part goes that keeps its size. Answers those of
// these bars
std::unordered_map<int, double> SpreadBarsOfRailings(const std::unordered_map<int, const Reach_s*>& all,
                                                     std::unordered_map<int, double>& ways);

}  // namespace model::objects
