#pragma once

#include <functional>

#include "geometry/plain.h"

namespace model::objects {

// A part that stands in this box as `part` would after the movement: with the same section in the same place, or the same plate. 0: none.
// So copies of bolts and welds find a partner where the next equal beam lies.
int StandInFor(int part, const geoMatrix4x3_t& by, const geometry::Extrema_c& box, const std::function<bool(int)>& isReached);

}  // namespace model::objects
