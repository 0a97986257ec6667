#pragma once

#include <unordered_map>
#include <vector>

#include "corpa/objects/straight_member.h"

namespace model::objects {

// A brace that begins at a column which goes on above. It carries nothing: what touches it there belongs to its floor. `parts`: among which
// the column is, and the braces beside it.
bool IsBraceOfWall(const Reach_s&, const std::unordered_map<int, const Reach_s*>& parts);

// Of a tower: those that go on above the foot of a brace.
std::vector<Member_s> RakingLegsAt(const Vector_c& foot, const std::unordered_map<int, const Reach_s*>& parts, int brace);

}  // namespace model::objects
