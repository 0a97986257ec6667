#pragma once

#include <functional>

#include "geometry/plain.h"

namespace model::objects {

// The part that lies in this box as `part` would after the movement, at most some millimetres off: a beam or plate of the same section or
// thickness, however long or wide it is. 0: none. So copies of bolts and welds find a partner where the next equal beam lies. One of a
// connection, which fits itself to its parts, may be turned a little, as round an arc behind a straight bay, or larger or smaller.
int StandInFor(int part, const geoMatrix4x3_t& by, const geometry::Extrema_c& box, bool mayBeTurned,
               const std::function<bool(int)>& isReached);

}  // namespace model::objects
