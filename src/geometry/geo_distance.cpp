/*
 * Measures points against lines and segments, and derives angles, directions and cross products.
 * The line tests go through one projection, which yields the foot of the perpendicular and its
 * parameter t; the distance functions then measure from the point to that foot. A failed
 * projection becomes -1 in space and geoFarSquared in plan, so callers must check for the value
 * that fits. The plan variants flatten their input to z = 0 and reuse the spatial code.
 * geo_point_segment_relation does its own arithmetic and has no minimum length.
 */
#include "geometry/geo_distance.h"

#include <cmath>
#include <numbers>
#include <utility>

using geometry::Cross;
using geometry::Dot;
using geometry::Length;

namespace {

// Compared with squared lengths.
constexpr double shortestSquared = 1;  // a line must be longer

Vector_c flat(const Vector_c& p) { return {p.x, p.y, 0}; }

}  // namespace

double geo_distance_3d(const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b); }
double geo_distance_squared_3d(const Vector_c& a, const Vector_c& b) { return Dot(a - b, a - b); }
double geo_distance_2d(const Vector_c& a, const Vector_c& b) { return std::sqrt(geo_distance_squared_2d(a, b)); }
double geo_distance_squared_2d(const Vector_c& a, const Vector_c& b) { return geo_distance_squared_3d(flat(a), flat(b)); }
void geo_swap_points(Vector_c& a, Vector_c& b) { std::swap(a, b); }

bool geo_project_point_to_line(Vector_c* foot, const Vector_c& p1, const Vector_c& p2, const Vector_c& point, double* t) {
    return geo_project_point_to_line_tol(foot, p1, p2, point, t, shortestSquared);
}

bool geo_project_point_to_line_tol(Vector_c* foot, const Vector_c& p1, const Vector_c& p2, const Vector_c& point, double* t,
                                   double squaredLength) {
    // With p1 = (0,0,0), p2 = (4,0,0) and point = (1,3,0), the squared length is 16 and the dot
    // product 4, so t = 0.25 and the foot is (1,0,0).
    const Vector_c along = p2 - p1;
    const double length = Dot(along, along);
    // Decided before the division, so that a line of no length cannot divide by zero.
    const bool usable = length > squaredLength;
    const double at = usable ? Dot(point - p1, along) / length : 0;
    if (foot) *foot = usable ? p1 + along * at : Vector_c{};
    if (t) *t = at;
    return usable && foot;
}

double geo_distance_point_to_line(const Vector_c segment[2], const Vector_c& point) {
    return geo_distance_point_to_line_tol(segment, point, shortestSquared);
}

double geo_distance_squared_point_to_line(const Vector_c segment[2], const Vector_c& point) {
    const double distance = geo_distance_point_to_line(segment, point);
    // The failure value has to be caught before squaring, or -1 would come out as a distance of 1.
    return distance < 0 ? -1 : distance * distance;
}

double geo_distance_point_to_line_tol(const Vector_c segment[2], const Vector_c& point, double squaredLength) {
    Vector_c foot;
    return geo_project_point_to_line_tol(&foot, segment[0], segment[1], point, nullptr, squaredLength) ? geo_distance_3d(foot, point) : -1;
}

double geo_distance_point_to_line_2d(const Vector_c segment[2], const Vector_c& point) {
    return std::sqrt(geo_distance_squared_point_to_line_2d(segment, point));
}

// Flattening can shorten a steep line below the limit even though it is long in space; it then
// counts as infinitely far away.
double geo_distance_squared_point_to_line_2d(const Vector_c segment[2], const Vector_c& point) {
    Vector_c foot;
    const bool found = geo_project_point_to_line(&foot, flat(segment[0]), flat(segment[1]), flat(point));
    return found ? geo_distance_squared_2d(foot, point) : geoFarSquared;
}

double geo_distance_point_to_segment_2d(const Vector_c segment[2], const Vector_c& point) {
    return std::sqrt(geo_distance_squared_point_to_segment_2d(segment, point, shortestSquared));
}

double geo_distance_squared_point_to_segment_2d(const Vector_c segment[2], const Vector_c& point, double squaredLength) {
    Vector_c foot;
    double t;
    if (!geo_project_point_to_line_tol(&foot, flat(segment[0]), flat(segment[1]), flat(point), &t, squaredLength)) return geoFarSquared;
    // Beyond either end the nearest point is that end itself. The ends still carry their z here,
    // which the plan distance drops.
    return geo_distance_squared_2d(t < 0 ? segment[0] : t > 1 ? segment[1] : foot, point);
}

bool geo_point_within_line_radius(const Vector_c& p1, const Vector_c& p2, const Vector_c& point, double radius, double* t) {
    Vector_c foot;
    return geo_project_point_to_line(&foot, p1, p2, point, t) && geo_distance_squared_3d(foot, point) < radius * radius;
}

bool geo_point_near_segment(const Vector_c& p1, const Vector_c& p2, const Vector_c& point, double radius) {
    const double squared = radius * radius;
    // The ends are tested first, and without the projection, so a segment too short to project
    // still attracts points near them.
    if (geo_distance_squared_3d(point, p1) < squared || geo_distance_squared_3d(point, p2) < squared) return true;
    double t;
    // Between the ends the infinite line decides, limited to 0 < t < 1; the rounded caps around
    // the ends are already dealt with.
    return geo_point_within_line_radius(p1, p2, point, radius, &t) && t > 0 && t < 1;
}

int geo_point_segment_relation(const Vector_c& point, const Vector_c& a, const Vector_c& b, const Vector_c& normal,
                               double& squaredSegmentDistance, int& side, double& squaredLineDistance) {
    // The length of `turn` is the edge's length times the distance from its line, so dividing the
    // squares gives the squared distance. For a = (0,0,0), b = (4,0,0) and point (1,-2,0), turn is
    // (0,0,-8) and 64 / 16 = 4; with normal (0,0,1) the side is 1.
    const Vector_c edge = b - a, from = point - a, turn = Cross(edge, from);
    const double length = Dot(edge, edge), along = Dot(from, edge);
    // An edge of zero length has no line, so the distance to `a` stands in for it.
    squaredLineDistance = length > 0 ? Dot(turn, turn) / length : Dot(from, from);
    // `along` is t times the squared length, so comparing it with 0 and `length` tells which end
    // is nearest without a division.
    squaredSegmentDistance = along <= 0 ? Dot(from, from) : along >= length ? geo_distance_squared_3d(point, b) : squaredLineDistance;
    return side = Dot(normal, turn) < 0;
}

double geo_line_angle(const Vector_c segment1[2], const Vector_c segment2[2]) {
    return geo_vector_angle(segment1[1] - segment1[0], segment2[1] - segment2[0]);
}

void geo_direction_from_angle(double degrees, Vector_c& out) {
    const double angle = degrees * (std::numbers::pi / 180);
    out = {std::cos(angle), std::sin(angle), 0};
}

// Positive when the turn from a to b around c is counterclockwise in plan, and twice the signed
// area of the triangle.
double geo_cross_2d(const Vector_c& a, const Vector_c& b, const Vector_c& c) {
    return (a.x - c.x) * (b.y - c.y) - (a.y - c.y) * (b.x - c.x);
}
double geo_cross_2d_negated(const Vector_c& a, const Vector_c& b, const Vector_c& c) { return -geo_cross_2d(a, b, c); }
// The product of the z values is added as well, so this equals the plan cross product only if one
// of them is 0.
double geo_perp_dot(const Vector_c& a, const Vector_c& b) { return Dot(a, {b.y, -b.x, b.z}); }

// Crosses the vector with a changed copy of itself. Raising z tilts a vector that has some x; one
// without x might point along Z and would stay parallel, so there x is raised instead. (10,0,0) is
// crossed with (10,0,10) and gives (0,-100,0).
bool geo_perpendicular_vector(const Vector_c& vector, Vector_c& out) {
    const double length = Length(vector);
    if (!(length > 0.01)) return false;
    Vector_c other = vector;
    (std::abs(vector.x) > 0.01 ? other.z : other.x) += length;
    out = Cross(vector, other);
    return Length(out) > 0.01;
}

int geo_dominant_axis(const Vector_c& v) {
    const double x = std::abs(v.x), y = std::abs(v.y), z = std::abs(v.z);
    return x > y ? (x > z ? 0 : 2) : (y > z ? 1 : 2);
}

// Both arguments are read in full before `out` is written, so `out` may be one of them; growing a
// box in place relies on that.
void geo_vector_max(Vector_c& out, const Vector_c& a, const Vector_c& b) {
    out = {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

void geo_vector_min(Vector_c& out, const Vector_c& a, const Vector_c& b) {
    out = {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}
