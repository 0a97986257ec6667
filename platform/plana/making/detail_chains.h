#pragma once

// Details of plans and elevations are drawn to build a joint by: they tell the edges, bolts and plates that lie in them, and nothing of the
// building around. For the library's own sources.

#include <vector>

#include "plana/making/features.h"

namespace drawings {

bool isDetailOfModel(const drView_s&);
// The inner line first: plates and bolts, then the members that they join
std::vector<std::vector<Feature_s>> detailChains(const drView_s&, double Vector_c::*axis, const Vector_c& up);

}  // namespace drawings
