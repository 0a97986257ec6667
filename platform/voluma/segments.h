/*
 * Measures how near a point comes to a segment, and two segments to each other, the second by
 * falling back on the first.
 */
#pragma once

// Straight lines between two points. For the sources of the platform.

#include <algorithm>

#include "geometry/vector_math.h"

namespace solids {

inline double DistanceToSegment(const Vector_c& p, const Vector_c& a, const Vector_c& b) {
    const Vector_c edge = b - a;
    // A segment of no length gives t = 0, so the distance to a.
    const double square = geometry::Dot(edge, edge), t = square > 0 ? std::clamp(geometry::Dot(p - a, edge) / square, 0.0, 1.0) : 0;
    return geometry::Length(p - a - edge * t);
}

inline double DistanceOfSegments(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& d) {
    const Vector_c u = b - a, v = d - c, w = a - c;
    const double uu = geometry::Dot(u, u), uv = geometry::Dot(u, v), vv = geometry::Dot(v, v), uw = geometry::Dot(u, w),
                 vw = geometry::Dot(v, w), e = uu * vv - uv * uv;
    // Nearly parallel lines are left to the ends.
    if (e > 1e-12 * uu * vv) {
        const double s = (uv * vw - vv * uw) / e, t = (uu * vw - uv * uw) / e;
        if (s >= 0 && s <= 1 && t >= 0 && t <= 1) return geometry::Length(w + u * s - v * t);
    }
    // Where the lines come closest outside a segment, the least distance involves an end.
    return std::min({DistanceToSegment(a, c, d), DistanceToSegment(b, c, d), DistanceToSegment(c, a, b), DistanceToSegment(d, a, b)});
}

}  // namespace solids
