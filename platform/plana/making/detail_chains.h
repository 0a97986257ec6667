#pragma once

// Details of plans and elevations are drawn to build a joint by: they tell the edges, bolts and plates that lie in them, and nothing of the
// building around. For the library's own sources.

#include <vector>

#include "plana/making/features.h"

namespace drawings {

bool isDetailOfModel(const drView_s&);
// The inner lines first: plates and bolts of each joint, then the members that they join. Without a line of the grid all are measured from
// the uppermost or leftmost edge of these.
std::vector<std::vector<Feature_s>> detailChains(const drView_s&, double Vector_c::*axis, const Vector_c& up, bool hasGrid);

}  // namespace drawings
