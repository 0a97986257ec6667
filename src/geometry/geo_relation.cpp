/*
 * Tells how points, lines, planes and boxes lie to each other and computes the points where they
 * meet. The functions share no state, and several copy an input first so that the output may be
 * the same variable. Line crossings are layered: geo_line_intersection chooses a factor,
 * geo_line_intersection_factor holds the result to a tolerance, geo_line_closest_approach works
 * along the common normal, and geo_line_intersection_along does the solving. The point tests lean
 * on geo_point_between, which goes by angles.
 */
#include "geometry/geo_relation.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/geo_distance.h"
#include "geometry/geo_extrema.h"
#include "geometry/geo_frame.h"
#include "geometry/geo_line_plane.h"

using geometry::Cross;
using geometry::Distance;
using geometry::Dot;
using geometry::Length;

namespace {

// Pointers to members, so that one loop can run over the three axes.
constexpr double Vector_c::*coordinates[] = {&Vector_c::x, &Vector_c::y, &Vector_c::z};

bool foot(const Vector_c& p, const Vector_c& a, const Vector_c& b, Vector_c& out) {
    return geo_project_point_to_line_tol(&out, a, b, p, nullptr, 1e-12);
}

double cosine(const Vector_c& a, const Vector_c& b) { return Dot(a.GetNormal(), b.GetNormal()); }

}  // namespace

// Within 0.01 of an end is enough. Otherwise the point must lie towards b as seen from a, and the
// opposite way as seen from b. For a at 0 and b at 10 on one axis, 4 gives the cosines 1 and -1
// and is between; 12 gives 1 and 1 and is not.
bool geo_point_between(const Vector_c& p, const Vector_c& a, const Vector_c& b) {
    constexpr double same = 0.99999999;
    if (geo_distance_squared_3d(p, a) <= 0.0001 || geo_distance_squared_3d(p, b) <= 0.0001) return true;
    const double fromA = cosine(p - a, b - a);
    return fromA >= same && fromA < 1 + 1e-5 && cosine(p - b, b - a) < -same;
}

bool geo_closest_point_on_line(const Vector_c& p, const Vector_c& a, const Vector_c& b, Vector_c& out) {
    // Copied because out may be the same variable as p.
    const Vector_c point = p;
    if (Distance(a, b) < 1e-6) return false;
    // A point that counts as between the ends is returned as it is and not moved onto the line.
    if (geo_point_between(point, a, b)) {
        out = point;
        return true;
    }
    // The foot may lie beyond a or b. It goes to a local first, so out stays untouched on failure.
    Vector_c found;
    if (!foot(point, a, b, found)) return false;
    out = found;
    return true;
}

bool geo_point_on_line(const Vector_c& p, const Vector_c& a, const Vector_c& b, double tolerance) {
    Vector_c nearest;
    // The ends are tried first, so points near them are accepted even when a and b are too close
    // together to give a direction.
    return Distance(p, a) <= tolerance || Distance(p, b) <= tolerance ||
           (geo_closest_point_on_line(p, a, b, nearest) && Distance(p, nearest) <= tolerance);
}

// Stricter than geo_point_on_line, since the foot must fall between the ends. With a segment from
// 0 to 10 and a tolerance of 1, the point 12 on its line is refused here and accepted there.
bool geo_point_foot_on_segment(const Vector_c& p, const Vector_c& a, const Vector_c& b, double tolerance) {
    Vector_c at;
    return foot(p, a, b, at) && geo_point_between(at, a, b) && Distance(p, at) <= tolerance;
}

geoPointPlace_e geo_classify_point(const Vector_c& p, const Vector_c& a, const Vector_c& b, double tolerance) {
    if (!geo_point_on_line(p, a, b, tolerance)) return geoOffLine;
    if (geo_point_between(p, a, b)) return geoOnSegment;
    // The point is on the line but not between the ends, so the sign decides: -3 on a segment from
    // 0 to 10 points away from b and lies before the start.
    return cosine(p - a, b - a) < 0 ? geoBeforeStart : geoBeyondEnd;
}

// The first match wins, which settles vectors near an axis: with a small tolerance (5,0) and the
// zero vector give 1, (-5,0) and (0,-5) give 3. NaN matches nothing and gives 0.
int geo_quadrant(const Vector_c& vector, double tolerance) {
    const auto [x, y, z] = vector;
    const double t = tolerance;
    if (x >= -t && y >= -t) return 1;
    if (x < -t && y > t) return 2;
    if (x <= t && y <= t) return 3;
    return x > t && y < -t ? 4 : 0;
}

double geo_angle_between(const Vector_c& a, const Vector_c& b, double tolerance) {
    const double c = cosine(a, b);
    if (std::abs(c - 1) <= tolerance) return 0;
    return std::abs(c + 1) <= tolerance ? std::numbers::pi : std::acos(std::clamp(c, -1.0, 1.0));
}

double geo_angle_between_clamped(const Vector_c& a, const Vector_c& b) { return std::acos(std::clamp(cosine(a, b), -1.0, 1.0)); }

double geo_direction_angle(const Vector_c& vector, int quadrants) {
    const double angle = geo_angle_between({1, 0, 0}, vector, 2e-6);
    // The angle between two vectors never exceeds pi, so the lower half must be turned round:
    // (0,-1,0) is in quadrant 3 and pi/2 becomes 3/2 pi. With another value of quadrants it stays
    // pi/2.
    return quadrants == 3 && geo_quadrant(vector, 0.0001) >= 3 ? 2 * std::numbers::pi - angle : angle;
}

bool geo_bisector(const Vector_c& a, const Vector_c& b, Vector_c& out) {
    const Vector_c first = a;
    const double length = Length(a), other = Length(b);
    if (!(length > 0) || !(other > 0)) return false;
    // b is brought to the length of a, as the mean of two equally long vectors halves the angle.
    // (2,0,0) and (0,4,0) give (1,1,0).
    out = (first + b * (length / other)) / 2;
    // Opposite vectors cancel out and leave no direction, so one is derived from a alone.
    if (Length(out) < 0.0001) out = geoLeftInPlan(first);
    return true;
}

bool geo_line_intersection_along(Vector_c& out, const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2,
                                 const Vector_c& direction, double* t, double* u) {
    if (t) *t = 0;
    if (u) *u = 0;
    // Kept, like the test below, before out is written, as out may be one of the inputs.
    const Vector_c fallback = b1;
    const bool certain = std::abs(Dot(Cross(b2 - b1, direction), a2 - a1)) >= 1;
    double onA, onB;
    if (!geo_line_intersect_line_along_direction(out, a1, a2, b1, b2, direction, &onA, &onB)) return false;
    if (!certain) {
        out = fallback;
        return false;
    }
    if (t) *t = onA;
    if (u) *u = onB;
    return true;
}

bool geo_line_closest_approach(const Vector_c a[2], const Vector_c b[2], Vector_c& out, double* t, double* u, double factor) {
    const Vector_c distance = b[0] - a[0];
    Vector_c alongA = a[1] - a[0], alongB = b[1] - b[0], found;
    out = {};
    // -1 remains when a line has no length or the two are parallel. Once the solving has begun, a
    // failure leaves 0 instead.
    if (t) *t = -1;
    if (u) *u = -1;
    if (!geoSetLength(alongA) || !geoSetLength(alongB)) return false;
    const Vector_c normal = Cross(alongA, alongB);
    if (!(Length(normal) > 0.001)) return false;
    const bool met = geo_line_intersection_along(found, a[0], a[1], b[0], b[1], normal, t, u);
    // The dot product is 0 for lines that really cross, and factor then has no effect. For lines
    // that pass each other it shifts the point along the common normal.
    out = met ? found + normal * (factor * Dot(distance, normal)) : found;
    return met;
}

bool geo_line_intersection(const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2, Vector_c& out,
                           double tolerance) {
    return geo_line_intersection_factor(a1, a2, b1, b2, out, tolerance, 0.5);
}

bool geo_lines_intersect(const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2, double tolerance) {
    Vector_c unused;
    return geo_line_intersection(a1, a2, b1, b2, unused, tolerance);
}

bool geo_line_intersection_factor(const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2, Vector_c& out,
                                  double tolerance, double factor) {
    const Vector_c a[2] = {a1, a2}, b[2] = {b1, b2};
    Vector_c found;
    // This test turns the closest approach into a crossing, but against endless lines: a point
    // beyond the ends still counts.
    if (!geo_line_closest_approach(a, b, found, nullptr, nullptr, factor) || !geo_point_on_line(found, a[0], a[1], tolerance) ||
        !geo_point_on_line(found, b[0], b[1], tolerance))
        return false;
    out = found;
    return true;
}

bool geo_segment_plane_intersection(const Vector_c& start, const Vector_c& end, const Vector_c& planePoint, const Vector_c& normal,
                                    Vector_c& out, bool& within) {
    const Vector_c along = end - start;
    const double rise = Dot(normal, along);
    if (!(std::abs(rise) > 0.0001)) return false;
    // The share of the way from start to end. From height 0 to 10 with the plane at 4 and a normal
    // of length 1, rise is 10 and t is 0.4.
    const double t = Dot(normal, planePoint - start) / rise;
    out = start + along * t;
    // Only ever raised to true, so the caller has to set it to false beforehand. The point is
    // given even when it lies beyond the ends.
    within = within || (t >= 0 && t <= 1);
    return true;
}

bool geo_line_from_point_plane_offset(const Vector_c& point, const Vector_c& direction, double distance, const Vector_c& planePoint,
                                      const Vector_c& normal, Vector_c& out) {
    constexpr double far = 1000;  // a long line and normal: only a nearly parallel plane is refused
    Vector_c along = direction, across = normal, hit;
    if (!geoSetLength(along) || !geoSetLength(across) ||
        !geo_line_plane_intersection_snap(hit, point, point + along * far, planePoint, across, nullptr, 0.001, 0))
        return false;
    // Measured back from the plane against the direction; a negative distance goes past it.
    out = hit - along * distance;
    return true;
}

bool geo_three_planes_point(const Vector_c& point1, const Vector_c& normal1, const Vector_c& point2, const Vector_c& normal2,
                            const Vector_c& point3, const Vector_c& normal3, Vector_c& out) {
    const Vector_c c23 = Cross(normal2, normal3), c31 = Cross(normal3, normal1), c12 = Cross(normal1, normal2);
    const double determinant = Dot(normal1, c23);
    // Near 0 when two normals are almost parallel or all three lie in one plane, so that no single
    // point exists. The planes x = 1, y = 2 and z = 3 with axis normals of length 1 give 1 and the
    // point (1,2,3).
    if (!(std::abs(determinant) > 0.01)) return false;
    out = (Dot(point1, normal1) * c23 + Dot(point2, normal2) * c31 + Dot(point3, normal3) * c12) / determinant;
    return true;
}

void geo_project_to_plane(Vector_c& out, const Vector_c& point, const Vector_c& planePoint, const Vector_c& normal) {
    const Vector_c unit = normal.GetNormal();
    out = point - unit * Dot(point - planePoint, unit);
}

bool geo_points_from_system(const Vector_c& origin, const Vector_c& x, const Vector_c& y, geoPointArray_t& points) {
    geoMatrix4x3_t toGlobal;
    // Refused before any point is changed, so the array is either converted whole or left alone.
    if (!geo_matrix_from_three_points(origin, x, y, toGlobal)) return false;
    for (Vector_c& p : points) p = geometry::TransformPoint(toGlobal, p);
    return true;
}

void geo_segment_extrema(const Vector_c& a, const Vector_c& b, Vector_c& min, Vector_c& max) {
    const double limit = geo_coordinate_limit();
    // Copied since min or max may be the same variable as a or b.
    const Vector_c p = a, q = b;
    for (const auto c : coordinates) {
        min.*c = std::min({p.*c, q.*c, limit});
        max.*c = std::max({p.*c, q.*c, -limit});
    }
}

bool geo_segment_meets_box(const Vector_c& start, const Vector_c& end, const Vector_c& corner1, const Vector_c& corner2) {
    Vector_c min, max;
    geo_segment_extrema(corner1, corner2, min, max);
    // A segment that lies wholly to one side of the box on any axis cannot meet it.
    for (const auto c : coordinates)
        if (std::max(start.*c, end.*c) < min.*c || std::min(start.*c, end.*c) > max.*c) return false;
    double t = 2;
    for (const Vector_c& side : {min, max})
        for (const auto c : coordinates) {
            if (const double along = end.*c - start.*c; std::abs(along) > 1e-5) t = (side.*c - start.*c) / along;
            if (t >= 0 && t <= 1) return true;
        }
    // Reached when no side plane is met between the ends, as with a segment wholly inside the box.
    return geo_extrema_contains_point(start, {min, max}, 0) && geo_extrema_contains_point(end, {min, max}, 0);
}

bool geo_point_in_offset_box(const Vector_c& point, const Vector_c& first, const Vector_c& second, const Vector_c& size) {
    constexpr double tolerance = 0.0001;
    // Each axis has its own range, from second less first up to first plus size. With 2, 5 and 10
    // it runs from 3 to 12, widened by the tolerance at both ends.
    return std::ranges::all_of(
        coordinates, [&](auto c) { return point.*c >= second.*c - first.*c - tolerance && point.*c <= first.*c + size.*c + tolerance; });
}
