#pragma once

#include <cmath>

#include "geometry/plain.h"

namespace model::objects {

// Neither infinite nor beyond all reason: one object out there would take along every view that shows the whole model.
inline bool IsWithinReach(const Vector_c& global) {
    constexpr double reach = 1e10;
    return std::abs(global.x) < reach && std::abs(global.y) < reach && std::abs(global.z) < reach;
}

}  // namespace model::objects
