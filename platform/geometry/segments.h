#pragma once

// Straight lines between two points.

#include <algorithm>

#include "geometry/vector_math.h"

namespace geometry {

// What is nearest to p: 0 at a, 1 at b; 0 also when they are one point.
inline double PlaceOnSegment(const Vector_c& p, const Vector_c& a, const Vector_c& b) {
    const Vector_c way = b - a;
    const double square = Dot(way, way);
    return square > 0 ? std::clamp(Dot(p - a, way) / square, 0.0, 1.0) : 0;
}

inline double DistanceToSegment(const Vector_c& p, const Vector_c& a, const Vector_c& b) {
    return Distance(p, a + (b - a) * PlaceOnSegment(p, a, b));
}

inline double DistanceOfSegments(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& d) {
    const Vector_c u = b - a, v = d - c, w = a - c;
    const double uu = Dot(u, u), uv = Dot(u, v), vv = Dot(v, v), uw = Dot(u, w), vw = Dot(v, w), e = uu * vv - uv * uv;
    if (e > 1e-12 * uu * vv) {
        const double s = (uv * vw - vv * uw) / e, t = (uu * vw - uv * uw) / e;
        if (s >= 0 && s <= 1 && t >= 0 && t <= 1) return Length(w + u * s - v * t);
    }
    return std::min({DistanceToSegment(a, c, d), DistanceToSegment(b, c, d), DistanceToSegment(c, a, b), DistanceToSegment(d, a, b)});
}

}  // namespace geometry
