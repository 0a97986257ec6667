#pragma once

#include <vector>

#include "corpa/records/object.h"

namespace model {

// A custom part is as long as it was picked. What stands at one of its ends stays at that end, the rest keeps its place in between. Small
// objects don't grow, and take along what cuts and joins them. The members lie there in their defined length, from the first point on.
void StretchMembers(const Ids_t& members, double definedLength, const std::vector<Vector_c>& picked);

}  // namespace model
