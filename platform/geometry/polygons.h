#pragma once

// Flat polygons, given by their corners.

#include <span>

#include "geometry/vector_math.h"

namespace geometry {

// As long as the area is large, and upright on it: seen from its tip the corners run counter-clockwise. Null for a line or a point.
inline Vector_c AreaVector(std::span<const Vector_c> corners) {
    Vector_c twice;
    for (size_t i = 2; i < corners.size(); ++i) twice += Cross(corners[i - 1] - corners[0], corners[i] - corners[0]);
    return twice / 2;
}

inline Vector_c NormalOf(std::span<const Vector_c> corners) { return Normalised(AreaVector(corners)); }

inline bool IsInPlan(const Vector_c& p, std::span<const Vector_c> corners) {  // seen from above; on an edge it may be either
    bool isInside = false;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c &a = corners[i], &b = corners[(i + 1) % corners.size()];
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) isInside = !isInside;
    }
    return isInside;
}

}  // namespace geometry
