/*
 * Converts circles and arcs between centre, radius, height ratio and points, keeping no state.
 * Three points in space are first laid flat in their own plane, where two perpendicular bisectors
 * meet in the centre; projection, end directions and the centre from a height build on that. The
 * chord forms rest on the right triangle of half chord, centre distance and radius: chord 8 and
 * radius 5 put the centre 3 from the chord and make the minor arc 2 high.
 */
#include "geometry/geo_circle.h"

#include <cmath>
#include <numbers>

#include "geometry/geo_distance.h"
#include "geometry/geo_line_plane.h"

using geometry::Cross;
using geometry::Distance;
using geometry::Dot;
using geometry::Length;

namespace {

Vector_c middle(const Vector_c& a, const Vector_c& b) { return (a + b) / 2; }

// From the chord's middle to the centre, given the radius; a radius that is too short becomes half the chord.
double centreDistance(double chord, double radius) { return std::sqrt(std::max(0.0, radius * radius - chord * chord / 4)); }

}  // namespace

bool geo_arc_from_three_points(Vector_c& centre, const Vector_c& p1, const Vector_c& p2, const Vector_c& p3) {
    Vector_c x = p1 - p2, other = p3 - p2;
    Vector_c flat[3] = {x, {}, other};
    if (!geoSetLength(x) || !geoSetLength(other)) return false;
    const Vector_c turn = Cross(x, other);
    // Both vectors have unit length here, so this is the sine of the angle at p2 and the limit
    // does not depend on the triangle's size. The negated form also rejects NaN.
    if (!(Length(turn) >= 1e-8)) return false;  // in one line
    // x and y span the plane of the points with p2 as origin, so the flat points keep their
    // distances and the planar centre can be carried back.
    const Vector_c y = Cross(geometry::Normalised(turn), x), origin = p2;
    for (Vector_c& p : flat) p = {Dot(p, x), Dot(p, y), 0};
    Vector_c found;
    const bool result = geo_circle_centre_2d(found, flat[0], flat[1], flat[2]);
    centre = origin + x * found.x + y * found.y;
    return result;
}

bool geo_circle_centre_2d(Vector_c& centre, Vector_c& p1, Vector_c& p2, Vector_c& p3) {
    p1.z = p2.z = p3.z = 0;
    if (!(Distance(p1, p2) >= 0.01) || !(Distance(p2, p3) >= 0.01)) return false;
    const auto bisector = [](const Vector_c& a, const Vector_c& b, Vector_c out[2]) {
        out[0] = middle(a, b);
        out[1] = out[0] + geoLeftInPlan(b - a) * 1000;
    };
    Vector_c first[2], second[2];
    bisector(p1, p2, first);
    bisector(p2, p3, second);
    return geo_line_intersect_line_in_plan(centre, first, second);
}

void geo_arc_centre_from_height_ratio(Vector_c& centre, const Vector_c& p1, const Vector_c& p2, double k) {
    geo_arc_centre_from_height_ratio_tol(centre, p1, p2, k, 0.01);
}

void geo_arc_centre_from_height_ratio_tol(Vector_c& centre, const Vector_c& p1, const Vector_c& p2, double k, double smallest) {
    // The factor is centre distance over chord: k 0.25 gives 0.5 - 0.125 = 0.375, which is 3 to
    // the left for chord 8. As k nears 0 the centre would run off to infinity, so flat arcs get
    // the chord's middle.
    const double f = std::abs(k) > std::abs(smallest) ? 0.125 / k - k / 2 : 0;
    centre = middle(p1, p2) + geoLeftInPlan(p2 - p1) * f;
}

void geo_arc_centre_from_radius_2d(const Vector_c chord[2], double radius, Vector_c& centre) {
    const Vector_c left = geoLeftInPlan(chord[1] - chord[0]);
    const double distance = centreDistance(Length(left), radius);
    centre = middle(chord[0], chord[1]) - geometry::Normalised(left) * (radius < 0 ? -distance : distance);
    centre.z = 0;
}

bool geo_arc_centre_from_radius(const Vector_c chord[2], double radius, const Vector_c& awayFrom, Vector_c& centre) {
    const Vector_c along = chord[1] - chord[0];
    // The double product leaves the part of awayFrom that is square to the chord. awayFrom is a
    // direction, not a point; parallel to the chord it leaves no side to choose, and the call
    // fails.
    Vector_c side = Cross(along, Cross(awayFrom, along));
    const double length = Length(along), spare = 2 * std::abs(radius) - length;
    const bool halfCircle = std::abs(spare) < 0.001;
    if (!geoSetLength(side) || (!halfCircle && !(spare > 0))) return false;
    centre = middle(chord[0], chord[1]) - side * (halfCircle ? 0 : centreDistance(length, radius));
    return true;
}

bool geo_arc_centre_from_height(const Vector_c& p1, const Vector_c& p2, const Vector_c& side, double height, Vector_c& centre,
                                double& radius) {
    geoMatrix4x3_t toLocal, toGlobal;
    if (!(std::abs(height) > 0.0001) || !geo_inverse_matrix_from_three_points(p1, p2, side, toLocal) ||
        !geo_matrix_from_three_points(p1, p2, side, toGlobal))
        return false;
    const double chord = Distance(p1, p2);
    Vector_c found;
    // Locally p1 is the origin and p2 lies on the x axis, so the length of found is the radius:
    // chord 8 and height 2 give (4, -3) and 5.
    if (!geo_arc_from_three_points(found, {}, {chord / 2, height, 0}, {chord, 0, 0})) return false;
    if (std::abs(found.y) < 0.0001) found.y = 0;
    radius = Length(found);
    centre = geometry::TransformPoint(toGlobal, found);
    if (std::abs(centre.y) < 0.0001) centre.y = 0;
    if (std::abs(centre.z) < 0.0001) centre.z = 0;
    return true;
}

double geo_arc_height_ratio(double chord, double radius) {
    if (std::abs(chord) <= 0.01) return 0.5;
    const double squared = radius * radius - chord * chord / 4;
    // Below half the chord there is no root, and the radius itself serves as the height. The sign
    // matters: for chord 8, radius 5 gives 0.25, but -5 gives (-5 - 3) / 8 = -1, the major arc.
    return (squared < 0 ? radius : radius - std::sqrt(squared)) / chord;
}

// Minor and major arc share a radius: for chord 8, k 0.25 and k 1 both give 5.
double geo_arc_radius_from_height_ratio(double chord, double k) { return std::abs(k) <= 0.01 ? 0 : chord * (0.25 + k * k) / (2 * k); }

double geo_arc_height_ratio_from_centre(const Vector_c& p1, const Vector_c& p2, const Vector_c& centre, bool counterClockwise) {
    const double chord = Distance(p1, p2);
    if (chord == 0) return 0;
    const double radius = (Distance(centre, p1) + Distance(centre, p2)) / 2, distance = centreDistance(chord, radius);
    // The ratio is first found for the clockwise arc, which is the major one when the centre lies
    // left of the chord.
    const bool major = geo_cross_2d(p1, p2, centre) > 0;
    const double k = -(major ? radius + distance : radius - distance) / chord;
    // The opposite turn runs along the complementary arc, and the two ratios multiply to -0.25.
    // With the centre 3 left of chord 8, clockwise gives -1 and counter-clockwise 0.25.
    return counterClockwise && k != 0 ? -0.25 / k : k;
}

void geo_arc_segment_count(double chord, double radius, int& count, double& halfAngle) {
    halfAngle = std::atan2(chord / 2, centreDistance(chord, radius));
    // Only the minor arc is measured, so a half circle is the widest case: 1.571 / 0.0975, cut to
    // 16.
    count = std::clamp(static_cast<int>(std::abs(halfAngle) / 0.0975), 2, 199);
    if (radius < 0) halfAngle = -halfAngle;
}

int geo_arc_subdivision_count(const Vector_c& p1, const Vector_c& p2, double radius, double deviation, int maximum) {
    int count = 2;
    if (!(deviation > 0)) return count;
    double chord = geo_distance_2d(p1, p2);
    // Each pass halves the arcs. Chord 8, radius 5 and deviation 1: height 2 splits once, the new
    // chord 4.47 has height 0.53, and 3 is returned. The maximum is compared before a split, so 4
    // can still lead to 5.
    for (int added = 1; count <= maximum; added *= 2) {
        const double height = std::abs(geo_arc_height_ratio(chord, radius)) * chord;
        if (deviation > height) break;
        chord = std::hypot(chord / 2, height);  // of half the arc
        count += added;
    }
    return count;
}

Vector_c geo_arc_mid_point(const Vector_c& p1, const Vector_c& p2, const Vector_c& centre, bool counterClockwise) {
    if (geo_distance_squared_3d(p1, centre) <= 0.0001 || geo_distance_squared_3d(p2, centre) <= 0.0001) return {};
    double from = std::atan2(p1.y - centre.y, p1.x - centre.x), to = std::atan2(p2.y - centre.y, p2.x - centre.x);
    // Moving one end by a full turn makes the angles run the requested way: counter-clockwise from
    // 170 to -170 degrees becomes 170 to 190, with the middle at 180.
    if (counterClockwise && from > to) to += 2 * std::numbers::pi;
    if (!counterClockwise && to > from) from += 2 * std::numbers::pi;
    const double radius = Distance(p1, centre), angle = (from + to) / 2;
    return {centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle), centre.z};
}

bool geo_arc_mid_point_from_centre(Vector_c& out, const Vector_c& a, const Vector_c& b, const Vector_c& centre) {
    // In a half circle the chord's middle is the centre, which leaves no direction and makes the
    // result false.
    Vector_c direction = middle(a, b) - centre;
    const bool found = geoSetLength(direction);
    out = centre + direction * Distance(a, centre);
    return found;
}

void geo_arc_mid_point_from_radius(Vector_c& out, const Vector_c& p1, const Vector_c& p2, double radius, bool minor) {
    const double chord = Distance(p1, p2), k = geo_arc_height_ratio(chord, radius);
    const bool isArc = chord * chord > 0.0001 && std::abs(radius) > 0.01;
    // The heights of both arcs multiply to a quarter of the squared chord, as 2 and 8 do for chord
    // 8. Radius 0 can divide by zero here, but isArc then discards f.
    const double f = (std::abs(k) <= 0.5) == minor ? k : 0.25 / k;  // the complementary arc
    out = middle(p1, p2) + geoLeftInPlan(p2 - p1) * (isArc ? f : 0);
}

bool geo_project_point_to_circle(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& p3, const Vector_c& point) {
    Vector_c centre;
    if (!geo_arc_from_three_points(centre, p1, p2, p3)) return false;
    // The point is moved along its ray from the centre without being flattened first, so it must
    // lie in the circle's plane for the result to be on the circle.
    Vector_c direction = point - centre;
    if (!geoSetLength(direction, Distance(p1, centre))) return false;
    out = centre + direction;
    return true;
}

bool geo_arc_end_directions(const Vector_c& p1, const Vector_c& p2, const Vector_c& p3, Vector_c& start, Vector_c& end) {
    Vector_c centre;
    if (!geo_arc_from_three_points(centre, p1, p2, p3)) return false;
    // The axis follows the direction of travel, so the two products below hold for either turn:
    // start points back against the travel, end onward along it.
    const Vector_c axis = geometry::Normalised(Cross(p2 - p1, p3 - p2));
    const Vector_c atStart = p1 - centre, atEnd = p3 - centre;
    start = geometry::Normalised(Cross(atStart, axis));
    end = geometry::Normalised(Cross(axis, atEnd));
    return true;
}
