#pragma once

#include <unordered_map>

#include "corpa/objects/stairs.h"

namespace model::objects {

// A brace that begins at a column which goes on above. It carries nothing: what touches it there belongs to its floor. `parts`: among which
// the column is, and the braces beside it.
bool IsBraceOfWall(const Reach_s&, const std::unordered_map<int, const Reach_s*>& parts);

}  // namespace model::objects
