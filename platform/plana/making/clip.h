#pragma once

// For the library's own sources.

#include <algorithm>
#include <optional>
#include <utility>

#include "geometry/vector_math.h"
#include "plana/records.h"

namespace drawings {

// The piece of a line that a section or detail shows. None: it lies beside it.
inline std::optional<std::pair<Vector_c, Vector_c>> within(const drBox_s& box, const Vector_c& a, const Vector_c& b) {
    double from = 0, to = 1;
    for (const auto axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z})
        for (const auto& [inside, change] :
             {std::pair(a.*axis - box.min.*axis, b.*axis - a.*axis), std::pair(box.max.*axis - a.*axis, a.*axis - b.*axis)}) {
            if (inside < 0 && change <= 1e-9) return {};
            if (change > 1e-9) from = std::max(from, -inside / change);
            if (change < -1e-9) to = std::min(to, -inside / change);
        }
    if (from > to) return {};
    return std::pair(a + (b - a) * from, a + (b - a) * to);
}

}  // namespace drawings
