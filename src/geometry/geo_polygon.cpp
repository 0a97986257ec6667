/*
 * Measures polygons in space by cutting them into a fan of triangles around their first corner and
 * adding up cross products. That sum gives the normal, from which plane, orientation and axes
 * follow; the accumulator keeps area and weighted centroid side by side, for areas, centroids and
 * holes. Other functions judge single turns against a given normal, or compare two planes by angle
 * and distance. Apart from the functions that reverse a polygon or drop its corners, the points
 * are only read.
 */
#include "geometry/geo_polygon.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "geometry/geo_distance.h"
#include "geometry/geo_offset.h"

using geometry::Cross;
using geometry::Dot;
using geometry::Length;

namespace {

constexpr double tinyNormal = 1e-9;

// Twice the area, along the normal. Measured from the first corner, which keeps it exact far from the origin.
Vector_c twiceArea(int n, const Vector_c* p) {
    Vector_c sum;
    // Where the polygon bends inward a triangle points the other way and takes off what the others
    // count too much. A 4 by 3 rectangle gives 12 + 12 = 24 along z.
    for (int i = 2; i < n; ++i) sum += Cross(p[i - 1] - p[0], p[i] - p[0]);
    return sum;
}

// With a unit normal this is twice the signed area of the triangle a, b, c, so a limit on it is an
// area and not an angle.
double turnAt(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& normal) { return Dot(normal, Cross(b - a, c - b)); }

// Divides by n, so callers rule out n = 0 first.
Vector_c mean(int n, const Vector_c* points) {
    Vector_c sum;
    for (int i = 0; i < n; ++i) sum += points[i];
    return sum / n;
}

}  // namespace

bool geo_polygon_plane(int n, const Vector_c* points, Vector_c& normal, double& distance) {
    if (!geo_polygon_normal(n, points, normal)) return false;
    // The mean of all corners spreads the error when they don't lie exactly in one plane.
    distance = Dot(normal, mean(n, points));
    return true;
}

bool geo_polygon_normal(int n, const Vector_c* points, Vector_c& normal) {
    if (n < 3 || !points) return false;
    normal = twiceArea(n, points);
    return geoSetLength(normal);
}

bool geo_plane_from_three_points(const Vector_c& p1, const Vector_c& p2, const Vector_c& p3, Vector_c& normal, double& distance) {
    const Vector_c triangle[] = {p1, p2, p3};
    return geo_polygon_plane(3, triangle, normal, distance);
}

bool geo_polygon_is_planar(int n, const Vector_c* points, double tolerance) {
    Vector_c normal;
    double distance;
    return geo_polygon_plane(n, points, normal, distance) &&
           std::all_of(points, points + n, [&](const Vector_c& p) { return std::abs(Dot(normal, p) - distance) <= tolerance; });
}

bool geo_polygon_is_planar_default(int n, const Vector_c* points) { return geo_polygon_is_planar(n, points, 0.001); }

bool geo_polygon_is_clockwise(int n, const Vector_c* points) {
    Vector_c normal;
    return !geo_polygon_normal(n, points, normal) || !(normal.z > 0);
}

bool geo_triangle_is_clockwise(const Vector_c& p1, const Vector_c& p2, const Vector_c& p3) {
    const Vector_c triangle[] = {p1, p2, p3};
    return geo_polygon_is_clockwise(3, triangle);
}

// Reports too few points as false, where geo_polygon_is_clockwise would just say clockwise. Three
// or more points without a plane still give true, with `clockwise` set.
bool geo_polygon_orientation(const Vector_c* points, int n, bool& clockwise) {
    if (n < 3) return false;
    clockwise = geo_polygon_is_clockwise(n, points);
    return true;
}

bool geo_polygon_unit_normal(const Vector_c* points, int n, Vector_c& normal) {
    if (n < 3) return false;
    normal = twiceArea(n, points);
    // A shorter vector is left undivided, and the function still returns true.
    if (const double length = Length(normal); length > tinyNormal) normal = normal / length;
    return true;
}

geoNormalAndSize_t geo_polygon_normal_and_size(const std::vector<Vector_c>& points) {
    constexpr double nan = std::numeric_limits<double>::quiet_NaN();
    const int n = static_cast<int>(points.size());
    geoNormalAndSize_t result{nan, {nan, nan, nan}};
    // With fewer than 3 points geo_polygon_unit_normal returns before it writes, which leaves the
    // normal not a number as well.
    if (geo_polygon_unit_normal(points.data(), n, result.normal)) result.size = Length(twiceArea(n, points.data()));
    return result;
}

bool geo_polygon_axes(int n, const Vector_c* points, Vector_c& x, Vector_c& y, Vector_c& z) {
    Vector_c normal;
    if (!geo_polygon_normal(n, points, normal)) return false;
    x = points[1] - points[0];
    if (!geoSetLength(x)) return false;
    y = Cross(normal, x);
    if (!geoSetLength(y)) return false;
    // Made from x and y instead of copied from the normal, so the axes stay square to each other
    // even if the first edge leans out of the plane.
    z = Cross(x, y);
    return true;
}

bool geo_polygon_system_points(const Vector_c* points, int n, Vector_c& origin, Vector_c& x, Vector_c& y) {
    if (n < 3 || !points) return false;
    for (int i = 0; i < n; ++i) {
        const Vector_c corner = points[i], next = points[(i + 1) % n], previous = points[(i + n - 1) % n];
        // Skips straight corners and repeated points. Scaling both edges by 1000 enlarges the
        // product a million times, so the limit is 1e-8 in the polygon's own units.
        if (!(Length(Cross((next - corner) * 1000, (previous - corner) * 1000)) > 0.01)) continue;
        origin = corner;
        // Neighbouring points, not directions. At an inward corner they span a system that turns
        // the opposite way.
        x = next;
        y = previous;
        return true;
    }
    return false;
}

bool geo_polygon_make_counter_clockwise(int n, Vector_c* points) {
    if (n < 3 || geo_polygon_signed_area_xy(n, points) + 0.001 > 0) return false;
    geo_polygon_reverse(n, points);
    return true;
}

void geo_polygon_reverse(int n, Vector_c* points) {
    if (n < 2) return;
    // The edge between the first two points stays first: p0 p1 p2 p3 becomes p1 p0 p3 p2.
    std::swap(points[0], points[1]);
    std::reverse(points + 2, points + n);
}

bool geo_vertex_turn_ok(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& normal) {
    return turnAt(a, b, c, normal) > -0.1;
}

int geo_first_turn_against_normal(int n, const Vector_c* points, const Vector_c& normal) {
    for (int i = 0; i < n; ++i)
        if (!geo_vertex_turn_ok(points[(i + n - 1) % n], points[i], points[(i + 1) % n], normal)) return i;
    // Also the answer when corner 0 itself turns against the normal.
    return 0;
}

void geo_polygon_drop_vertices_along_normal(int& n, Vector_c* points, const Vector_c& normal) {
    // Tests the corner before `next`, and either moves on or removes it, so the loop ends. It can
    // stop with 2 points: a large square that turns along the normal loses corners until n is 2.
    for (int next = 0; n >= 3 && next < n;) {
        const int corner = (next + n - 1) % n, previous = (next + n - 2) % n;
        if (!geo_vertex_turn_ok(points[previous], points[corner], points[next], normal)) {
            ++next;
            continue;
        }
        std::copy(points + corner + 1, points + n--, points + corner);
        // Dropping corner 2 of 5 at next = 3 gives next = 2, which tests corner 1 against its new
        // neighbour. If the end of the array was removed, the test starts over at 0.
        next = corner + 1 >= n ? 0 : std::max(next - 1, 0);  // both neighbours turn differently now
    }
}

void geo_accumulator_clear(geoAreaAccumulator_t& sum) { sum = {}; }

void geo_triangle_accumulate(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& normal, geoAreaAccumulator_t& sum) {
    const Vector_c area = Cross(b - a, c - a) / 2, centroid = a + ((b - a) + (c - a)) / 3;
    sum.area += area;
    // Signed by the given normal, so triangles outside the polygon pull the centroid back.
    sum.centroid += centroid * (Dot(area, normal) > 0 ? Length(area) : -Length(area));
}

bool geo_polygon_accumulate(int n, const Vector_c* points, geoAreaAccumulator_t& sum) {
    geo_accumulator_clear(sum);
    if (n < 3 || !points) return false;
    // The normal of the whole polygon tells which triangles of the fan add and which take away; that of the first one would be
    // the wrong way round where the polygon begins with an inward corner.
    Vector_c normal = twiceArea(n, points);
    // Loops that cancel out, as in a figure eight, leave no normal for the whole; the first
    // triangle with an area over 0.005 then supplies it.
    for (int i = 2; i < n && !(Dot(normal, normal) > 0.0001); ++i) normal = Cross(points[i - 1] - points[0], points[i] - points[0]);
    if (!(Dot(normal, normal) > 0.0001)) return false;
    for (int i = 2; i < n; ++i) geo_triangle_accumulate(points[0], points[i - 1], points[i], normal, sum);
    return true;
}

double geo_polygon_area(int n, const Vector_c* points) {
    geoAreaAccumulator_t sum;
    // The limits in geo_polygon_accumulate apply: a square of side 0.05 measures 0, one of side
    // 0.1 measures 0.01.
    return geo_polygon_accumulate(n, points, sum) ? Length(sum.area) : 0;
}

bool geo_polygon_has_area(const Vector_c* points, int n, double& area) {
    area = geo_polygon_area(n, points);
    return area > 0.001;
}

void geo_polygon_centroid(Vector_c& out, int n, const Vector_c* points) {
    geoAreaAccumulator_t sum;
    const bool measured = geo_polygon_accumulate(n, points, sum);
    if (const double area = Length(sum.area); measured && area > 0)
        out = sum.centroid / area;
    else
        out = measured ? points[0] : Vector_c{};
}

void geo_polygon_with_holes_centroid(Vector_c& out, int n, const Vector_c* points, int holes, const int* holeCounts,
                                     const Vector_c* const* holePoints) {
    out = {};
    geoAreaAccumulator_t sum, hole;
    if (!geo_polygon_accumulate(n, points, sum)) return;
    double area = Length(sum.area);
    for (int i = 0; holeCounts && holePoints && i < holes; ++i) {
        // Each hole is measured about its own normal, so its direction doesn't matter. A hole of
        // area 4 around x = 2 in a square of area 100 around x = 5 gives (500 - 8) / 96 = 5.125.
        if (!geo_polygon_accumulate(holeCounts[i], holePoints[i], hole)) continue;
        area -= Length(hole.area);
        sum.centroid -= hole.centroid;
    }
    if (area > 0) out = sum.centroid / area;
}

bool geo_points_mean(const Vector_c* points, int n, Vector_c& out) {
    if (n < 3) return false;
    out = mean(n, points);
    return true;
}

bool geo_plane_difference(const Vector_c& normalA, const Vector_c& pointA, const Vector_c& normalB, const Vector_c& pointB, double scale,
                          double weightA, double weightB, double& difference) {
    const double weights = weightA + weightB;
    if (!(std::abs(weights) > 0.001) || !(scale > 0.001)) return false;
    // 0 for equal normals, 1 for opposite ones. The max keeps rounding from putting a negative
    // number under the root.
    const double angle = std::sqrt(std::max(0.0, 1 - Dot(normalA, normalB)) / 2);  // sine of half of it
    double distance = geo_distance_squared_3d(pointA, pointB) / (scale * scale);
    // Continues smoothly from 1 and stays below 2: 4 becomes 1.75. Half of it therefore stays
    // below 1.
    if (distance > 1) distance = 2 - 1 / distance;
    difference = (weightB * distance / 2 + weightA * angle) / weights;
    return true;
}

bool geo_planes_coincide(double distance1, const Vector_c& normal1, double distance2, const Vector_c& normal2, bool facing,
                         double distanceTolerance, double normalTolerance) {
    const auto near = [normalTolerance](const Vector_c& v) { return Dot(v, v) <= normalTolerance * normalTolerance; };
    if (!near(normal1 + normal2) && (facing || !near(normal1 - normal2))) return false;
    // Turning a normal round changes the sign of its distance: z = 3 is 3 along +z and -3 along
    // -z, and the two must match.
    return std::abs(distance1 - (Dot(normal1, normal2) > 0 ? distance2 : -distance2)) < distanceTolerance;
}

bool geo_polygons_plane_difference(int n1, const Vector_c* points1, int n2, const Vector_c* points2, double& difference) {
    Vector_c normal1, normal2, centre1, centre2;
    if (!geo_polygon_normal(n1, points1, normal1) || !geo_polygon_normal(n2, points2, normal2)) return false;
    geo_polygon_centroid(centre1, n1, points1);
    geo_polygon_centroid(centre2, n2, points2);
    return geo_plane_difference(normal1, centre1, normal2, centre2, 10000, 1, 1, difference);
}
