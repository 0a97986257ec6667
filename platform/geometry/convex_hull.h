#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "geometry/vector_math.h"

namespace geometry {

inline std::vector<Vector_c> HullInPlan(std::vector<Vector_c> points) {  // seen from above, counter-clockwise
    if (points.empty()) return points;
    std::ranges::sort(points, {}, [](const Vector_c& p) { return std::pair(p.x, p.y); });
    std::vector<Vector_c> hull;
    for (int half = 0; half < 2; ++half) {
        const size_t first = hull.size();
        for (const Vector_c& p : points) {
            while (hull.size() >= first + 2 && Cross(hull.back() - hull.end()[-2], p - hull.back()).z <= 0) hull.pop_back();
            hull.push_back(p);
        }
        hull.pop_back();  // the other half begins there
        std::ranges::reverse(points);
    }
    return hull;
}

}  // namespace geometry
