#pragma once

#include "corpa/records/object.h"

namespace model::objects {

// About a line along which they run, as purlins do that lie on another slope. What they tell of their rotation is then what one would type
// for it: the plane in which they were drawn stays, unless that was the slope's own. Global coordinates.
void RollParts(const Ids_t&, const Vector_c& at, const Vector_c& axis, double radians);

}  // namespace model::objects
