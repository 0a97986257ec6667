#pragma once

// Along which axis of a view something is measured. For the library's own sources.

#include "geometry/plain.h"

namespace drawings {

using Axis_t = double Vector_c::*;
constexpr Axis_t X = &Vector_c::x, Y = &Vector_c::y;

}  // namespace drawings
