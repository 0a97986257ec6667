/*
 * Extends, offsets, projects and intersects lines by vector arithmetic, and squares up frames.
 * Inputs that are still needed are copied before the result is cleared, so a result may share its
 * variable with an input. Limits are tested as "not at least", so a NaN fails like a length that
 * is too short.
 */
#include "geometry/geo_plain_points.h"

#include <cmath>

using geometry::Cross;
using geometry::Dot;
using geometry::Length;

namespace {

// s1 and s2 are the ends' distances from the plane times a common factor, which cancels: 3 and -1
// give t = 0.75. Callers make sure that they differ.
bool meetPlane(Vector_c& out, const Vector_c& p1, const Vector_c& p2, double s1, double s2, double& t) {
    t = s1 / (s1 - s2);
    out = p1 + (p2 - p1) * t;
    return true;
}

// The point so far from the origin that it lies in the direction of.
bool putAt(Vector_c& point, const Vector_c& origin, double distance) {
    const Vector_c direction = point - origin;
    const double length = Length(direction);
    if (!(length >= 0.1)) {
        point = {};
        return false;
    }
    point = origin + direction * (distance / length);
    return true;
}

}  // namespace

bool geo_point_beyond(Vector_c& out, const Vector_c& p1, const Vector_c& p2, double distance) {
    const Vector_c along = p2 - p1, end = p2;
    const double length = Length(along);
    out = {};
    if (!(length >= 0.1)) return false;
    out = end + along * (distance / length);
    return true;
}

bool geo_point_offset_left_xy(Vector_c& out, const Vector_c& p1, const Vector_c& p2, double distance) {
    const Vector_c left = geoLeftInPlan(p2 - p1), start = p1;
    const double length = Length(left);
    out = {};
    if (!(length * 1000 >= 0.1)) return false;
    out = start + left * (distance / length);
    return true;
}

bool geo_point_project_on_line(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& point) {
    const Vector_c along = p2 - p1, start = p1;
    // A zero length makes t NaN, but the test below returns before t is used.
    const double squared = Dot(along, along), t = Dot(point - p1, along) / squared;
    out = {};
    if (!(squared >= 1)) return false;
    out = start + along * t;
    return true;
}

bool geo_line_plane_intersection(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& q1, const Vector_c& q2,
                                 const Vector_c& q3, double& t) {
    const Vector_c from = p1, to = p2, along = p2 - p1, normal = Cross(q2 - q1, q3 - q1);
    const double s1 = Dot(normal, p1 - q1), s2 = Dot(normal, p2 - q1);
    t = geoNoIntersection;
    out = {};
    if (!(Dot(along, along) >= 10) || !(Dot(normal, normal) >= 10)) return false;
    // The difference is judged against the distances themselves: 1000 and 999 give 0.0005 and
    // count as parallel. Two zeros give NaN and fail too.
    if (!(std::abs((s1 - s2) / (std::abs(s1) + std::abs(s2))) >= 0.001)) return false;
    return meetPlane(out, from, to, s1, s2, t);
}

bool geo_line_vertical_plane_intersection(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& q, const Vector_c& r,
                                          double& t) {
    // The normal is horizontal and 1000 times as long as r - q in plan, so its limit of 1 below
    // means 0.001 in plan.
    const Vector_c from = p1, to = p2, along = p2 - p1, normal = Cross(r - q, {0, 0, 1000});
    const double s1 = Dot(normal, p1 - q), s2 = Dot(normal, p2 - q);
    t = geoNoIntersection;
    out = {};
    if (!(Dot(along, along) >= 1) || !(Dot(normal, normal) >= 1) || !(std::abs(s1 - s2) >= 1)) return false;
    return meetPlane(out, from, to, s1, s2, t);
}

bool geo_orthogonal_frame_points(const Vector_c& origin, Vector_c& first, Vector_c& second, Vector_c& third, double distance) {
    const Vector_c at = origin;
    if (!putAt(first, at, distance) || !putAt(second, at, distance)) return false;
    // Crossing third with first turns second into the perpendicular on its old side: with first
    // along x and second at 45 degrees in XY, third runs along z and second ends up along y.
    third = at + Cross(first - at, second - at);
    putAt(third, at, distance);
    second = at + Cross(third - at, first - at);
    return putAt(second, at, distance);
}
