/*
 * Decides where a point lies relative to a polygon in two independent ways: a winding count that
 * also grades nearness to the outline, and a plain count of crossings. The 3D form flattens the
 * polygon into its own axes and hands it to the winding test. Other functions work in space: they
 * snap to vertices and then edges, or take a signed distance whose side depends on a normal. Three
 * of the edge queries share a helper that visits edges until its callback answers true.
 */
#include "geometry/geo_point_in_polygon.h"

#include <cmath>

#include "geometry/geo_distance.h"
#include "geometry/geo_polygon.h"

using geometry::Distance;

namespace {

constexpr double far = 9e19;

// Calls `use` with the ends of each edge, the closing one first, until it answers true.
template <class Use>
bool anyEdge(const geoPointArray_t& polygon, Use use) {
    const int n = polygon.Count();
    // A single point has no edge, while two points give the same edge twice, once in each
    // direction.
    for (int i = 0; i < n && n > 1; ++i)
        if (use(polygon[i > 0 ? i - 1 : n - 1], polygon[i])) return true;
    return false;
}

const Vector_c* pointsOf(const geoPointArray_t& array) { return array.IsEmpty() ? nullptr : &array[0]; }

}  // namespace

int geo_point_in_polygon_code(const Vector_c& point, int n, const Vector_c* polygon, double tolerance) {
    if (n < 3 || !polygon) return 1;
    if (geo_distance_squared_3d(polygon[0], polygon[n - 1]) <= 1e-12) --n;  // listed with its first point at the end
    const double px = point.x, py = point.y, a = std::abs(tolerance);
    // The test for exact zero keeps equality working when the tolerance is 0, as nothing is less
    // than 0.
    const auto near = [a](double difference) { return std::abs(difference) < a || difference == 0; };
    bool onEdge = false;
    int winding = 0;
    for (int i = 0; i < n; ++i) {
        const Vector_c &from = polygon[i], &to = polygon[(i + 1) % n];
        if (near(from.x - px) && near(from.y - py)) {
            if (std::abs(from.x - px) < 1e-6 && std::abs(from.y - py) < 1e-6) return 2;
            onEdge = true;
        }
        const bool level = near(to.y - from.y) && near(to.y - py);
        if (level && std::min(from.x, to.x) <= px + a && px <= std::max(from.x, to.x) + a) {
            if (to.y == from.y && to.y == py) return 2;
            onEdge = true;
            continue;
        }
        const Vector_c edge[] = {from, to};
        // Reaches slanted edges that pass near the point between their ends. It only sets the
        // flag, since the winding count must still run to tell inside from outside.
        if (a > 0 && !level && geo_distance_squared_point_to_segment_2d(edge, point, 0) < a * a) onEdge = true;
        // The lower end of an edge belongs to it and the upper does not, so a vertex at the
        // point's height is not counted twice: for py = 2, an edge from y = 0 to 2 is passed over
        // and the next, from 2 to 4, counts.
        const bool up = from.y <= py && py < to.y, down = to.y <= py && py < from.y;
        if (!up && !down) continue;
        // Positive when the edge crosses the point's height to the right of it. For the point (1,
        // 2) in the square from (0, 0) to (4, 4), the edge going up at x = 4 gives 12 and counts
        // 1; the one going down at x = 0 gives -4 and is ignored, so the winding is 1.
        const double side = ((to.y - py) * (from.x - px) - (from.y - py) * (to.x - px)) * (up ? 1 : -1);
        if (side == 0) return 2;
        if (side > 0) winding += up ? 1 : -1;
    }
    if (onEdge) return winding != 0 ? 2 : 3;
    return winding != 0 ? 0 : 1;
}

bool geo_point_in_polygon(const Vector_c& point, int n, const Vector_c* polygon, double tolerance) {
    const int code = geo_point_in_polygon_code(point, n, polygon, tolerance);
    // Without a positive tolerance only code 0 passes, so a point exactly on the outline is then
    // not in the polygon.
    return code == 0 || (tolerance > 0 && code != 1);
}

bool geo_point_in_polygon_3d(const Vector_c& point, int n, const Vector_c* polygon, double tolerance) {
    // Leading points that nearly coincide are dropped, but at least three points are kept.
    for (; n > 3 && Distance(polygon[0], polygon[1]) < 0.01; --n) ++polygon;  // the first edge gives the x axis
    Vector_c x, y, z;
    if (!geo_polygon_axes(n, polygon, x, y, z)) return false;
    const auto seen = [&, origin = polygon[0]](const Vector_c& p) {
        // The offset from the plane is dropped, so a point far above the polygon is judged by its
        // foot in the plane.
        return Vector_c{geometry::Dot(p - origin, x), geometry::Dot(p - origin, y), 0};
    };
    std::vector<Vector_c> flat;
    flat.reserve(n);
    for (int i = 0; i < n; ++i) flat.push_back(seen(polygon[i]));
    return geo_point_in_polygon(seen(point), n, flat.data(), tolerance);
}

bool geo_point_in_polygon_vector(const Vector_c& point, const std::vector<Vector_c>& polygon, double tolerance) {
    return geo_point_in_polygon_3d(point, static_cast<int>(polygon.size()), polygon.data(), tolerance);
}

bool geo_point_in_polygon_crossing(const Vector_c* polygon, int n, const Vector_c& point) {
    bool inside = false;
    for (int i = 0; i < n; ++i) {
        const Vector_c a = polygon[i] - point, b = polygon[i + 1 < n ? i + 1 : 0] - point;
        // An edge must have one end below the point and the other not. This also removes level
        // edges, so the division below never meets a zero difference in y.
        if ((a.x < 0 && b.x < 0) || (a.y < 0) == (b.y < 0)) continue;
        // The x at which the edge crosses the point's height, relative to the point: from (-1, -1)
        // to (3, 1) it is 1, to the right, and flips the answer.
        if (a.x - a.y * (b.x - a.x) / (b.y - a.y) > 0) inside = !inside;
    }
    return inside;
}

bool geo_point_in_polygon_array(const geoPointArray_t& polygon, const Vector_c& point) {
    return geo_point_in_polygon_crossing(pointsOf(polygon), polygon.Count(), point);
}

bool geo_point_in_polygon_crossing_xy(const toolArray_c<double>& x, const toolArray_c<double>& y, const Vector_c& point) {
    if (x.Count() != y.Count()) return false;
    std::vector<Vector_c> polygon;
    for (int i = 0; i < x.Count(); ++i) polygon.push_back({x[i], y[i], 0});
    return geo_point_in_polygon_crossing(polygon.data(), x.Count(), point);
}

bool geo_point_in_or_on_polygon(const geoPointArray_t& polygon, const Vector_c& point, double tolerance) {
    Vector_c found;
    bool isVertex;
    // Nearness is measured in space, but the crossing test after it ignores z.
    return geo_snap_to_polygon(polygon, point, tolerance, found, isVertex) || geo_point_in_polygon_array(polygon, point);
}

bool geo_snap_to_polygon(const geoPointArray_t& polygon, const Vector_c& point, double tolerance, Vector_c& out, bool& isVertex) {
    isVertex = geo_snap_to_polygon_vertex(polygon, point, tolerance, out);
    // Near a corner an edge could match as well, so vertices go first. When nothing is found, out
    // keeps its value and isVertex is false.
    return isVertex || geo_snap_to_polygon_edge(polygon, point, tolerance, out);
}

bool geo_snap_to_polygon_vertex(const geoPointArray_t& polygon, const Vector_c& point, double tolerance, Vector_c& out) {
    for (const Vector_c& vertex : polygon)
        if (Distance(vertex, point) < tolerance) {
            out = vertex;
            return true;
        }
    return false;
}

bool geo_snap_to_polygon_edge(const geoPointArray_t& polygon, const Vector_c& point, double tolerance, Vector_c& out) {
    const int n = polygon.Count();
    for (int i = 0; i < n; ++i) {
        const Vector_c &a = polygon[i], &b = polygon[i + 1 < n ? i + 1 : 0];
        Vector_c foot;
        double t;
        if (!geo_project_point_to_line_tol(&foot, a, b, point, &t, 0)) continue;
        // Allows 0.0001 of length beyond either end, turned into a share of the edge: 0.00001 for
        // an edge of length 10.
        const double slack = 0.0001 / Distance(a, b);
        if (t >= -slack && t <= 1 + slack && Distance(foot, point) < tolerance) {
            out = foot;
            return true;
        }
    }
    return false;
}

void geo_signed_distance_to_polygon(const Vector_c& point, const Vector_c* polygon, int n, const Vector_c& normal, double& distance) {
    double best = far, bestLine = 0;
    Vector_c from = n > 0 ? polygon[n - 1] : Vector_c{};
    for (int i = 0; i < n; ++i) {
        const Vector_c &to = polygon[i], edge = to - from;
        // The start point is not advanced past a tiny edge, so the next edge begins where this one
        // did and the outline keeps no gap.
        if (std::abs(edge.x) <= 0.001 && std::abs(edge.y) <= 0.001 && std::abs(edge.z) <= 0.001) continue;
        double squared, line;
        int side;
        geo_point_segment_relation(point, from, to, normal, squared, side, line);
        const double found = std::sqrt(squared);
        // Two edges are equally near at their corner: the one whose line lies farther away tells the side.
        if (found < std::abs(best) - 0.001 || (found < std::abs(best) + 0.001 && line > bestLine)) {
            // best carries the sign of the side, which is why the comparison above takes its
            // absolute value.
            best = side ? -found : found;
            bestLine = line;
        }
        from = to;
    }
    distance = best;
}

bool geo_point_inside_polygon_by(const Vector_c* polygon, int n, const Vector_c& point, bool& inside, double margin) {
    Vector_c normal;
    if (!geo_polygon_unit_normal(polygon, n, normal)) return false;
    double distance;
    geo_signed_distance_to_polygon(point, polygon, n, normal, distance);
    // A positive margin asks for a point deeper inside; a negative one also admits points slightly
    // outside. Without a normal, inside is not written.
    inside = distance > margin;
    return true;
}

bool geo_point_near_polygon_lines(const geoPointArray_t& polygon, const Vector_c& point, double radius) {
    return anyEdge(polygon, [&](const Vector_c& a, const Vector_c& b) { return geo_point_within_line_radius(a, b, point, radius); });
}

bool geo_points_near_same_edge(const geoPointArray_t& polygon, const Vector_c& p1, const Vector_c& p2, double radius) {
    return anyEdge(polygon, [&](const Vector_c& a, const Vector_c& b) {
        // One and the same edge must be near both points; being near two different edges is not
        // enough.
        return geo_point_near_segment(a, b, p1, radius) && geo_point_near_segment(a, b, p2, radius);
    });
}

bool geo_nearest_edge_foot(const geoPointArray_t& polygon, const Vector_c& point, Vector_c& out) {
    // Copied because out may be the same object as point and is written while edges are still
    // being compared.
    const Vector_c from = point;
    double best = far;
    anyEdge(polygon, [&](const Vector_c& a, const Vector_c& b) {
        Vector_c foot;
        double t;
        if (!geo_project_point_to_line_tol(&foot, a, b, from, &t, 0) || t < 0 || t > 1) return false;
        if (const double distance = Distance(foot, from); distance < best) {
            best = distance;
            out = foot;
        }
        // Answering false keeps the helper going, so that every edge is compared.
        return false;
    });
    // False when no foot falls within its edge, as can happen for a point beyond a corner; out is
    // then unchanged.
    return best < far;
}

void geo_closest_point_on_polyline(Vector_c& out, const std::vector<Vector_c>& polyline, const Vector_c& point) {
    const Vector_c from = point;
    out = polyline.empty() ? from : Vector_c{};
    double best = geoFarSquared;
    for (size_t k = 1; k < polyline.size(); ++k) {
        const Vector_c* segment = &polyline[k - 1];
        const double distance = geo_distance_point_to_segment_2d(segment, from);
        // Written as a negation so that a distance that is not a number is passed over too.
        if (!(distance < best)) continue;
        best = distance;
        Vector_c foot;
        double t;
        const bool within = geo_project_point_to_line(&foot, segment[0], segment[1], from, &t) && t >= 0 && t <= 1;
        // The segment was chosen in plan, but the foot is the one found by the projection. Where
        // that lies beyond the ends or fails, the comparison picks the nearer end as index 0 or 1,
        // the second on a tie.
        out = within ? foot : segment[Distance(segment[1], from) <= Distance(segment[0], from)];
    }
}
