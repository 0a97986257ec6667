#pragma once

// The arithmetic that snapping shares. "Seen": along the z axis, which in a view's display system is what the user sees.

#include <algorithm>
#include <array>
#include <optional>

#include "geometry/segments.h"

namespace snapping {

using Line_t = std::array<Vector_c, 2>;

inline Vector_c pointAt(const Line_t& line, double t) { return line[0] + (line[1] - line[0]) * t; }
inline double lengthOf(const Line_t& line) { return geometry::Distance(line[0], line[1]); }

inline double parameterOf(const Vector_c& point, const Line_t& line) {  // of its foot; 0 on a line without length
    const Vector_c way = line[1] - line[0];
    const double squared = geometry::Dot(way, way);
    return squared > 0 ? geometry::Dot(point - line[0], way) / squared : 0;
}
inline Vector_c footOf(const Vector_c& point, const Line_t& line) { return pointAt(line, parameterOf(point, line)); }
inline double distanceToLine(const Vector_c& point, const Line_t& line) { return geometry::Distance(point, footOf(point, line)); }
inline double distanceToSegment(const Vector_c& point, const Line_t& line) { return geometry::DistanceToSegment(point, line[0], line[1]); }

inline Vector_c seen(const Vector_c& point) { return {point.x, point.y, 0}; }
inline Line_t seen(const Line_t& line) { return {seen(line[0]), seen(line[1])}; }
inline double seenDistance(const Vector_c& a, const Vector_c& b) { return geometry::Length(seen(a - b)); }

struct Meeting_s {  // where two endless lines come closest
    double t, u;    // on the first and on the second
    double distance;
};
inline std::optional<Meeting_s> meetingOf(const Line_t& a, const Line_t& b) {  // none: too short, or parallel
    using geometry::Cross, geometry::Dot;
    const Vector_c across = Cross(a[1] - a[0], b[1] - b[0]), between = b[0] - a[0];
    const double size = geometry::Length(across);
    if (lengthOf(a) < 0.01 || lengthOf(b) < 0.01 || !(size > 0.001 * lengthOf(a) * lengthOf(b))) return {};
    return Meeting_s{Dot(Cross(between, b[1] - b[0]), across) / (size * size), Dot(Cross(between, a[1] - a[0]), across) / (size * size),
                     std::abs(Dot(between, across)) / size};
}

// Where they are seen to cross, on the first; `beyond` is how far past their ends, in their own lengths.
inline std::optional<Vector_c> seenCrossing(const Line_t& a, const Line_t& b, double beyond) {
    const auto met = meetingOf(seen(a), seen(b));
    if (!met || std::max(std::abs(met->t - 0.5), std::abs(met->u - 0.5)) >= 0.5 + beyond) return {};
    return pointAt(a, met->t);
}

inline std::optional<Vector_c> piercing(const Line_t& line, const Vector_c& onPlane, const Vector_c& normal) {  // none: parallel
    const double rise = geometry::Dot(line[1] - line[0], normal);
    if (!(std::abs(rise) > 1e-6 * lengthOf(line) * geometry::Length(normal))) return {};
    return pointAt(line, geometry::Dot(onPlane - line[0], normal) / rise);
}

inline Vector_c into(const geoTransformation_t& system, const Vector_c& global) { return geometry::TransformPoint(system.toLocal, global); }
inline Vector_c outOf(const geoTransformation_t& system, const Vector_c& local) { return geometry::TransformPoint(system.toGlobal, local); }
inline Vector_c normalOf(const geoTransformation_t& plane) { return geometry::TransformDirection(plane.toGlobal, {0, 0, 1}); }

}  // namespace snapping
