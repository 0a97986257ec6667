#pragma once

// Railings on posts of angles or tees, and toe boards: the workshop welds what touches there, as it lies.

#include <utility>
#include <vector>

#include "corpa/objects/place.h"

namespace model::objects {

// The posts at which that rail lies, or on whose heads, and where. Empty: it is no rail of such a railing.
std::vector<std::pair<int, Vector_c>> OpenPostsAt(int rail, const PartAxes_s&);

bool IsUnderOpenRail(int post, const PartAxes_s&, const Vector_c& end);

}  // namespace model::objects
