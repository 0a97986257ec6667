#pragma once

// For the library's own sources.

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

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

inline drBox_s frameOf(const drView_s& view) {  // however deep
    drBox_s frame = view.box;
    frame.min.z = -1e9;
    frame.max.z = 1e9;
    return frame;
}

// In the middle of the longest piece that the box holds of a line from point to point. None: it holds nothing of it.
inline std::optional<Vector_c> middleWithin(const drBox_s& box, const std::vector<Vector_c>& line) {
    std::optional<Vector_c> middle;
    double longest = -1;
    for (size_t i = 0; i + 1 < line.size(); ++i)
        if (const auto piece = within(box, line[i], line[i + 1]))
            if (const double length = geometry::Distance(piece->first, piece->second); length > longest) {
                longest = length;
                middle = (piece->first + piece->second) / 2;
            }
    return middle;
}

}  // namespace drawings
