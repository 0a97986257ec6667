/*
 * Places points in and on loops, compares and edits point arrays, integrates and offsets
 * polylines, and measures rectangles. Tests in a plane turn copies of the points into a local
 * system whose z is the height above that plane, so the caller's loop stays as it is. The area and
 * load functions take their sides from geo_rectangle_sides, whose refusal of fewer than four
 * points also guards their own reading of the corners.
 */
#include "geometry/geo_planar_loop.h"

#include <algorithm>
#include <cmath>

#include "geometry/geo_distance.h"
#include "geometry/geo_point_in_polygon.h"
#include "geometry/geo_relation.h"

using geometry::Distance;
using geometry::Dot;
using geometry::Length;
using geometry::Normalised;

bool geo_point_in_planar_loop(const Vector_c& point, const Vector_c& origin, const Vector_c& x, const Vector_c& y,
                              const geoPointArray_t& loop, double boundaryTolerance, double planeTolerance, bool* offPlane) {
    geoMatrix4x3_t toLocal;
    if (!geo_inverse_matrix_from_three_points(origin, x, y, toLocal)) return false;
    const Vector_c local = geometry::TransformPoint(toLocal, point);
    const bool off = std::abs(local.z) > planeTolerance;
    // Written only once the system exists, so it keeps its old value when the three points give
    // none.
    if (offPlane) *offPlane = off;
    if (off) return false;
    geoPointArray_t flat = loop;
    // The loop is flattened, so only the tested point is held to planeTolerance, not the corners.
    for (Vector_c& p : flat) {
        p = geometry::TransformPoint(toLocal, p);
        p.z = 0;
    }
    return geo_point_in_or_on_polygon(flat, {local.x, local.y, 0}, boundaryTolerance);
}

bool geo_nearest_point_on_planar_loop(const Vector_c& point, const Vector_c& origin, const Vector_c& x, const Vector_c& y,
                                      const geoPointArray_t& loop, Vector_c& out) {
    geoMatrix4x3_t toLocal, toGlobal;
    if (!geo_inverse_matrix_from_three_points(origin, x, y, toLocal) || !geo_matrix_from_three_points(origin, x, y, toGlobal)) return false;
    geoPointArray_t local = loop;
    for (Vector_c& p : local) p = geometry::TransformPoint(toLocal, p);
    Vector_c found;
    if (!geo_nearest_edge_foot(local, geometry::TransformPoint(toLocal, point), found)) return false;
    out = geometry::TransformPoint(toGlobal, found);
    return true;
}

bool geo_locate_point_on_loop(const Vector_c& point, double tolerance, const geoPointArray_t& loop, std::vector<geoLoopPlace_t>& out) {
    out.clear();
    for (int i = 0; i < loop.Count(); ++i) {
        const Vector_c &from = loop[i], &to = loop[(i + 1) % loop.Count()];
        const double length = Distance(from, to);
        Vector_c foot;
        // A point near a corner counts as the exact start of the edge that leaves it. Elsewhere
        // the distances add up to the edge: a foot 4 along an edge of 10 gives 4 and 6.
        if (Distance(point, from) < tolerance) {
            out.push_back({i, 0, length});
        } else if (geo_point_foot_on_segment(point, from, to, tolerance) &&
                   geo_project_point_to_line_tol(&foot, from, to, point, nullptr, 0)) {
            const double along = Distance(foot, from);
            out.push_back({i, along, length - along});
        }
    }
    return !out.empty();
}

bool geo_points_equal(std::span<const Vector_c> a, std::span<const Vector_c> b) {
    return std::ranges::equal(a, b, [](const Vector_c& p, const Vector_c& q) { return geo_distance_squared_3d(p, q) <= 0.0001; });
}

bool geo_loop_arrays_equal(const toolArray_c<geoPointArray_t>& a, const toolArray_c<geoPointArray_t>& b) {
    return std::ranges::equal(a, b, [](const geoPointArray_t& p, const geoPointArray_t& q) {
        return geo_points_equal({p.begin(), p.end()}, {q.begin(), q.end()});
    });
}

void geo_points_reverse_range(geoPointArray_t& points, int first, int last) {
    // last is included, hence the + 1: the range 1 to 3 turns a b c d e into a d c b e. A range
    // out of bounds changes nothing.
    if (first >= 0 && last < points.Count() && last > first) std::reverse(points.begin() + first, points.begin() + last + 1);
}

bool geo_points_set_at(geoPointArray_t& points, int index, const Vector_c& point) {
    points[index] = point;  // reports an index outside
    return index >= 0 && index < points.Count();
}

int geo_points_to_segments(const std::vector<Vector_c>& points, std::vector<geometry::Segment_t>& out) {
    for (size_t i = 1; i < points.size(); ++i) out.push_back({points[i - 1], points[i]});
    return static_cast<int>(out.size());
}

bool geo_polyline_integrate(const geoPointArray_t& polyline, std::span<const double> x, std::span<const double> y,
                            std::span<const double> z, double factor, Vector_c& out) {
    const int n = polyline.Count();
    if (n < 2) return false;
    const auto integral = [&](std::span<const double> values) {
        // The trapezoid rule: values 2 and 4 over an edge of 3 with factor 1 add 9. As n is at
        // least 2, an empty row leaves its component at 0.
        double sum = 0;
        if (values.size() == static_cast<size_t>(n))
            for (int i = 1; i < n; ++i) sum += (values[i - 1] + values[i]) * (factor * 0.5) * Distance(polyline[i - 1], polyline[i]);
        return sum;
    };
    out = {integral(x), integral(y), integral(z)};
    return true;
}

// Moves each edge by itself, then intersects neighbours to find the new corners. All edges are
// moved before a corner is written, because the shifts come from the old points.
void geo_polyline_offset_three_planes(geoPointArray_t& polyline, double a, double b, double c) {
    std::vector<geometry::Segment_t> moved;
    for (int i = 1; i < polyline.Count(); ++i) {
        const Vector_c &p = polyline[i - 1], &q = polyline[i], d = q - p;
        Vector_c by;
        for (auto [distance, across] : {std::pair(a, Vector_c{-d.y, d.x, 0}), {b, Vector_c{0, -d.z, d.y}}, {c, Vector_c{-d.z, 0, d.x}}}) {
            // A projection longer than 1 is scaled to the full distance: d = (3, 4, 0) with a = 10
            // gives across (-4, 3, 0) and a shift of (-8, 6, 0). A shorter one isn't divided, so
            // the shift fades to nothing for an edge seen end-on instead of dividing by zero.
            const double length = Length(across);
            by += across * (length > 1 ? distance / length : distance);
        }
        moved.push_back({p + by, q + by});
    }
    if (moved.empty()) return;
    polyline[0] = moved.front().start;
    polyline[polyline.Count() - 1] = moved.back().end;
    for (size_t i = 1; i < moved.size(); ++i) {
        const auto &before = moved[i - 1], &behind = moved[i];
        Vector_c corner = behind.start;
        geo_line_intersection(before.start, before.end, behind.start, behind.end, corner, 0.01);
        polyline[static_cast<int>(i)] = corner;
    }
}

bool geo_rectangle_sides(const geoPointArray_t& points, double& a, double& b) {
    if (points.Count() < 4) return false;
    a = geo_distance_2d(points[0], points[1]);
    b = geo_distance_2d(points[1], points[2]);
    return true;
}

bool geo_points_form_rectangle(const geoPointArray_t& points, double tolerance) {
    const int n = points.Count();
    if (n != 4 && !(n == 5 && Distance(points[4], points[0]) < tolerance)) return false;
    // Opposite directions give -1 and fail, so the sides must be passed in the same sense, hence
    // p2 - p3 below. 1e-7 allows about 0.00045 radians.
    const auto sameWay = [](const Vector_c& u, const Vector_c& v) { return std::abs(Dot(Normalised(u), Normalised(v)) - 1) < 1e-7; };
    const Vector_c &p0 = points[0], &p1 = points[1], &p2 = points[2], &p3 = points[3], first = p1 - p0, second = p2 - p1;
    const double mean = (geo_distance_2d(p0, p1) + geo_distance_2d(p1, p2)) / 2;
    // The last test is the right angle in plan: with sides of 100 and a tolerance of 1 the dot
    // product must stay under 100, a drift of less than 1 over a side.
    return sameWay(first, p2 - p3) && sameWay(second, p3 - p0) && std::abs(first.x * second.x + first.y * second.y) < tolerance * mean;
}

bool geo_rectangle_area_volume(const geoPointArray_t& points, double& area, double& volume) {
    double a, b;
    if (!geo_rectangle_sides(points, a, b)) return false;
    area = a * b;
    volume = area * (points[0].z + points[1].z + points[2].z + points[3].z) / 4;
    return true;
}

bool geo_rectangle_load_centre(const geoPointArray_t& points, Vector_c& out) {
    double a, b;
    if (!geo_rectangle_sides(points, a, b)) return false;
    const double z0 = points[0].z, z1 = points[1].z, z2 = points[2].z, z3 = points[3].z, sum = z0 + z1 + z2 + z3;
    if (sum == 0) return false;
    // z is a load height here and must not tilt the directions.
    const auto inPlan = [](const Vector_c& v) { return Normalised({v.x, v.y, 0}); };
    // Equal heights put the centre at a / 2. With z1 and z2 at 0 and z0 equal to z3 it lies at a /
    // 3, nearer the loaded side.
    const Vector_c alongA = inPlan(points[1] - points[0]) * (a * (z0 + 2 * z1 + 2 * z2 + z3) / (3 * sum));
    const Vector_c alongB = inPlan(points[2] - points[1]) * (b * (z0 + z1 + 2 * z2 + 2 * z3) / (3 * sum));
    out = Vector_c{points[0].x, points[0].y, 0} + alongA + alongB;
    return true;
}
