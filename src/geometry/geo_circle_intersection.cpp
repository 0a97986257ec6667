/*
 * Cuts circles with circles and lines in plan, and tells where a point lies relative to an arc or
 * a segment. The line functions share one reduction to a chord about the circle's centre and
 * differ in how they treat a near touch. Arc hits reuse it after turning the arc's plane into XY,
 * then express each hit as an angle from the top of the arc. Lines count as endless, so hits may
 * lie outside the two points given.
 */
#include "geometry/geo_circle_intersection.h"

#include <cmath>

#include "geometry/geo_circle.h"
#include "geometry/geo_distance.h"

namespace {

// The chord that a line has in a circle, in coordinates about the centre.
struct Chord_s {
    // The hits lie at middle plus and minus the root of squared; a negative squared means that the
    // line misses.
    double middle = 0, squared = 0;  // of half the chord: along x, or along y when the line stands upright
    double x = 0, y = 0, slope = 0;  // a point of the line
    double steep = 1;                // the square of its length for a unit along x
    bool upright = false;

    Vector_c At(double distance) const {
        if (upright) return {x, middle + distance, 0};
        return {middle + distance, slope * (middle + distance - x) + y, 0};
    }
};

Chord_s chordOf(const Vector_c& centre, double radius, const Vector_c& p1, const Vector_c& p2) {
    Chord_s chord{.x = p1.x - centre.x, .y = p1.y - centre.y};
    const double dx = p1.x - p2.x;
    // A segment that spans at most 0.001 in x has no usable slope and counts as upright through
    // p1; so do two equal points.
    chord.upright = dx * dx <= 1e-6;
    if (chord.upright) {
        chord.squared = radius * radius - chord.x * chord.x;
        return chord;
    }
    chord.slope = (p1.y - p2.y) / dx;
    chord.steep = 1 + chord.slope * chord.slope;
    const double height = chord.y - chord.slope * chord.x;  // where it crosses the y axis
    chord.middle = -chord.slope * height / chord.steep;
    // The inner quotient is the squared distance from centre to line; the outer division turns the
    // half chord into its share along x. Radius 5 and the line x + y = 5 give middle 2.5 and
    // squared 6.25, so hits at x 5 and 0.
    chord.squared = (radius * radius - height * height / chord.steep) / chord.steep;
    return chord;
}

void put(const Vector_c& centre, const Vector_c& point, int index, double x[2], double y[2]) {
    x[index] = centre.x + point.x;
    y[index] = centre.y + point.y;
}

}  // namespace

int geo_circle_circle_intersection_2d(const Vector_c& centre1, double radius1, const Vector_c& centre2, double radius2, double x[2],
                                      double y[2]) {
    const double distance = geo_distance_2d(centre1, centre2);
    if (!(distance > 0)) return 0;
    // Distance from centre1 to the common chord: radii 5 with centres 8 apart give along 4 and
    // aside 3. Equal centres had to leave before this division.
    const double along = (distance * distance + radius1 * radius1 - radius2 * radius2) / (2 * distance);
    const double squared = radius1 * radius1 - along * along;
    if (!(squared >= 0)) return 0;
    const Vector_c d = (centre2 - centre1) / distance;
    const bool touching = squared < 1e-10;
    const double aside = touching ? 0 : std::sqrt(squared);
    put(centre1, {along * d.x + aside * d.y, along * d.y - aside * d.x, 0}, 0, x, y);
    if (touching) return 1;
    put(centre1, {along * d.x - aside * d.y, along * d.y + aside * d.x, 0}, 1, x, y);
    return 2;
}

int geo_circle_line_intersection_2d(const Vector_c& centre, double radius, const Vector_c& p1, const Vector_c& p2, double x[2],
                                    double y[2]) {
    const Chord_s chord = chordOf(centre, radius, p1, p2);
    if (!(chord.squared >= 0)) return 0;
    // Multiplying by steep restores the true half chord, so the limit is the same for every slope.
    // The first hit has the larger x, or the larger y on an upright line, whatever the order of p1
    // and p2.
    const bool touching = chord.squared * chord.steep <= 0.001;
    const double half = touching ? 0 : std::sqrt(chord.squared);
    put(centre, chord.At(half), 0, x, y);
    if (touching) return 1;
    put(centre, chord.At(-half), 1, x, y);
    return 2;
}

int geo_circle_line_intersection_2d_tol(const Vector_c& centre, double radius, const Vector_c& p1, const Vector_c& p2, double x[2],
                                        double y[2], double merge) {
    const Chord_s chord = chordOf(centre, radius, p1, p2);
    // A slight miss still counts: radius 5 and a level line at height 5.00005 give about -0.0005,
    // which is then taken as 0. Both entries are filled even when 1 is returned.
    if (!(chord.squared >= -0.001)) return 0;
    const double half = std::sqrt(std::max(0.0, chord.squared));
    put(centre, chord.At(half), 0, x, y);
    put(centre, chord.At(-half), 1, x, y);
    return std::hypot(x[0] - x[1], y[0] - y[1]) <= merge ? 1 : 2;
}

void geo_circle_line_intersection_points(std::vector<Vector_c>& out, const Vector_c& centre, double radius, const Vector_c line[2]) {
    double x[2], y[2];
    const int count = geo_circle_line_intersection_2d(centre, radius, line[0], line[1], x, y);
    out.clear();
    for (int i = 0; i < count; ++i) out.push_back({x[i], y[i], 0});
}

void geo_arc_line_intersection(double chord, double radius, bool xz, const Vector_c line[2], geoArcLineHits_t& out) {
    // The swap is its own inverse, so it also brings the results back.
    const auto swapped = [xz](const Vector_c& p) { return xz ? Vector_c{p.x, p.z, p.y} : p; };  // the plane of the arc becomes the XY plane
    const Vector_c ends[2] = {{}, {chord, 0, 0}}, from = swapped(line[0]), to = swapped(line[1]);
    Vector_c centre;
    geo_arc_centre_from_radius_2d(ends, radius, centre);
    // The centre was placed as if a radius that is too short were half the chord, so size must
    // follow suit.
    const double half = chord / 2, size = std::max(std::abs(radius), std::abs(half)), side = radius < 0 ? -1 : 1;
    const double halfAngle = std::atan2(half, std::abs(centre.y));

    out = {};
    double x[2], y[2];
    out.count = geo_circle_line_intersection_2d(centre, size, from, to, x, y);
    for (int i = 0; i < out.count; ++i) {
        const Vector_c hit = {x[i], y[i], 0};
        Vector_c onLine = hit, foot;
        double t;
        // The circle test ignored z; this restores the line's own height at the hit, so onLine and
        // onArc differ where the line is off the arc's plane.
        if (geo_project_point_to_line(&foot, {from.x, from.y, 0}, {to.x, to.y, 0}, hit, &t)) onLine.z = from.z + t * (to.z - from.z);
        out.onArc[i] = swapped(hit);
        out.onLine[i] = swapped(onLine);
        // The angle is 0 at the top of the arc. The parameter is 1 at the start and -1 at the end
        // for a positive radius, the reverse for a negative one; hits beyond the arc are kept with
        // a larger magnitude.
        out.angle[i] = std::atan2(side * (half - hit.x), side * (hit.y - centre.y));
        out.parameter[i] = halfAngle != 0 ? out.angle[i] / halfAngle : 0;
    }
}

int geo_arc_sector_code(const Vector_c chord[2], double radius, const Vector_c& point) {
    Vector_c centre;
    geo_arc_centre_from_radius_2d(chord, radius, centre);
    if (geo_distance_3d(point, centre) <= 0.001) return 0;
    const Vector_c rays[2][2] = {{centre, chord[0]}, {centre, chord[1]}};
    int first = geo_point_side_of_ray(rays[0], point), second = geo_point_side_of_ray(rays[1], point);
    if (radius < 0) std::swap(first, second);
    // For a positive radius 1 is the arc's own sector, 2 lies past its end, 3 opposite and 4 past
    // its start; a negative radius exchanges 2 and 4. Points on either edge of the arc's sector
    // count as 1.
    if (first == -1) return second == -1 ? 4 : 3;
    return second == 1 ? 2 : 1;
}

int geo_point_side_of_ray(const Vector_c segment[2], const Vector_c& point) {
    // This comes before the sign test, so that a point within 0.1 has no side; farther off, left
    // is -1 and right is 1.
    if (geo_distance_point_to_line_2d(segment, point) <= 0.1) return 0;
    return geo_cross_2d(segment[0], segment[1], point) >= 0 ? -1 : 1;
}

bool geo_point_within_segment_ball(const Vector_c segment[2], const Vector_c& point) {
    // Seen from inside the ball that has the segment as diameter, the ends are more than a right
    // angle apart and the product is negative. With ends at 0 and 8 on x, (4, 3) gives -7 and (4,
    // 5) gives 9.
    return geometry::Dot(point - segment[1], point - segment[0]) <= 1e-10;
}
