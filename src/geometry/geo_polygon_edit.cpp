/*
 * Cleans up polygons and polylines, offsets them, intersects them with lines and segments, and
 * clips them. Offsets work in plan: geo_segment_offset shifts an edge to its right,
 * geo_corner_offset joins two shifted edges, and the polygon and polyline versions apply that
 * corner by corner to the original points. Polygons close implicitly, while a closed polyline
 * repeats its first point at the end. Intersection functions append to their output, so a caller
 * can gather hits from several calls.
 */
#include "geometry/geo_polygon_edit.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "geometry/geo_distance.h"
#include "geometry/geo_line_plane.h"

using geometry::Cross;
using geometry::Distance;
using geometry::Dot;
using geometry::Length;

namespace {

// The square of 0.01, to be compared with squared distances.
constexpr double sameSquared = 0.0001;

geoPointArray_t arrayOf(const std::vector<Vector_c>& points) {
    geoPointArray_t array;
    for (const Vector_c& p : points) array.Add(p);
    return array;
}

bool isClosed(const std::vector<Vector_c>& polyline) {
    return polyline.size() >= 3 && geo_distance_squared_3d(polyline.front(), polyline.back()) <= sameSquared;
}

// Parallel or opposite within about 0.002 radians, as the cosine of a small angle falls short of 1
// by half its square.
bool inLine(const Vector_c& a, const Vector_c& b) { return std::abs(std::abs(Dot(a.GetNormal(), b.GetNormal())) - 1) <= 2e-6; }

double widest(const geometry::Extrema_c& box, double Vector_c::*axis) { return box.max.*axis - box.min.*axis; }

}  // namespace

bool geo_polygon_remove_short_edges(int& n, Vector_c* points, bool closed) {
    int kept = std::min(n, 1);
    Vector_c previous = n > 0 ? points[0] : Vector_c{};
    for (int i = 1; i < n; ++i) {
        const Vector_c point = points[i];
        // The limit is about 0.316 in length. Each point is compared with its neighbour in the
        // input, kept or not: points at 0, 0.2, 0.4 and 0.6 leave only the first. Writing in place
        // works because `kept` never passes i.
        if (geo_distance_squared_3d(point, previous) > 0.1) points[kept++] = point;
        previous = point;
    }
    if (closed && kept > 1 && geo_distance_squared_3d(points[0], points[kept - 1]) < 0.1) --kept;
    n = kept;
    return n >= 3;
}

void geo_polygon_remove_close_points(const std::vector<Vector_c>& points, double tolerance, std::vector<Vector_c>& out) {
    std::vector<Vector_c> kept;
    for (size_t i = 0; i < points.size(); ++i) {
        // Counts the points kept and those still to come, this one included. A point may go only
        // if 3 remain, so four coincident points leave three.
        const bool enough = kept.size() + points.size() - i > 3;
        if (!enough || kept.empty() || !(Distance(kept.back(), points[i]) < tolerance)) kept.push_back(points[i]);
    }
    // The closing edge is shortened from the front, so the last point stays and the leading ones
    // close to it go.
    auto first = kept.begin();
    while (kept.end() - first > 3 && Distance(kept.back(), *first) < tolerance) ++first;
    out.assign(first, kept.end());
}

bool geo_polygon_is_convex(const std::vector<Vector_c>& points, double duplicateTolerance, double turnTolerance) {
    std::vector<Vector_c> cleaned;
    if (duplicateTolerance > 0) geo_polygon_remove_close_points(points, duplicateTolerance, cleaned);
    const std::vector<Vector_c>& p = duplicateTolerance > 0 ? cleaned : points;
    const size_t n = p.size();
    double known = 0;
    for (size_t i = 0; i < n; ++i) {
        const Vector_c a = p[i] - p[(i + n - 1) % n], b = p[(i + 1) % n] - p[i];
        const double turn = geo_perp_dot(a, b);
        // Turns that are small for the length of their edges count as straight. With two edges of
        // 10 and a tolerance of 0.01, a turn below 0.2 is passed over.
        if ((Length(a) + Length(b)) * turnTolerance > std::abs(turn)) continue;
        if (turn * known < 0) return false;
        // A turn of 0 must not replace the known direction, or a bend to the other side after it
        // would be missed.
        if (turn != 0) known = turn;
    }
    return true;
}

bool geo_segment_offset(double distance, Vector_c& a, Vector_c& b) {
    // Points right of the direction a to b, so a positive distance makes a counter-clockwise
    // polygon larger. From (0, 0) to (10, 0), a distance of 2 moves both ends to y = -2. Heights
    // stay as they are.
    Vector_c right = {b.y - a.y, a.x - b.x, 0};
    if (!geoSetLength(right)) return false;
    a += right * distance;
    b += right * distance;
    return true;
}

void geo_corner_offset(double distance, const Vector_c& vertex, const Vector_c& previous, const Vector_c& next, Vector_c& out) {
    Vector_c before[2] = {previous, vertex}, behind[2] = {vertex, next}, corner;
    // If either edge is too short to have a direction, `out` keeps its value, so callers fill it
    // with the unmoved corner beforehand.
    if (!geo_segment_offset(distance, before[0], before[1]) || !geo_segment_offset(distance, behind[0], behind[1])) return;
    // Edges in one line have no single crossing; the corner then moves straight out from the edge
    // before it.
    if (!geo_line_intersect_line_in_plan(corner, before, behind)) corner = before[1];
    out.x = corner.x;
    out.y = corner.y;
}

bool geo_polygon_offset(int n, Vector_c* points, double distance) {
    if (n < 3 || !points) return false;
    // Each corner needs its neighbours unmoved, while the results overwrite the caller's array.
    const std::vector<Vector_c> p(points, points + n);
    for (int i = 0; i < n; ++i) geo_corner_offset(distance, p[i], p[(i + n - 1) % n], p[(i + 1) % n], points[i]);
    return true;
}

bool geo_polyline_offset(double distance, geoPointArray_t& points) {
    std::vector<Vector_c> p(points.begin(), points.end());
    if (p.size() < 2) return false;
    if (isClosed(p)) return geo_closed_polyline_offset(distance, points);
    const std::vector<Vector_c> original = p;
    const size_t last = p.size() - 1;
    // A copy, since geo_segment_offset moves both ends and only the end of the polyline is wanted
    // here.
    Vector_c beside = original[1];
    const bool moved = geo_segment_offset(distance, p[0], beside);
    if (last == 1 && !moved) {
        points.RemoveAll();
        return false;
    }
    beside = original[last - 1];
    geo_segment_offset(distance, beside, p[last]);
    for (size_t k = 1; k < last; ++k) geo_corner_offset(distance, original[k], original[k - 1], original[k + 1], p[k]);
    points = arrayOf(p);
    return true;
}

bool geo_closed_polyline_offset(double distance, geoPointArray_t& points) {
    std::vector<Vector_c> p(points.begin(), points.end());
    if (!isClosed(p)) return false;
    // Leaves out the repeated last point. It still serves as points[i + 1] for the last corner,
    // and is set from the first one afterwards.
    const int n = points.Count() - 1;
    for (int i = 0; i < n; ++i) geo_corner_offset(distance, points[i], points[(i + n - 1) % n], points[i + 1], p[i]);
    p.back() = p.front();
    points = arrayOf(p);
    return true;
}

int geo_segment_intersection_2d(const Vector_c& a0, const Vector_c& a1, const Vector_c& b0, const Vector_c& b1, Vector_c& out) {
    const Vector_c a = a1 - a0, b = b1 - b0, between = a0 - b0;
    const auto cross = [](const Vector_c& p, const Vector_c& q) { return p.x * q.y - p.y * q.x; };
    const double turn = cross(a, b), alongA = cross(b, between), alongB = cross(a, between);
    // -1 for segments on one line, even if they don't overlap, and -2 for parallel ones. A segment
    // of length 0 lands here too.
    if (turn == 0) return alongA == 0 && alongB == 0 ? -1 : -2;
    // Fractions along each segment. (0, 0) to (4, 0) against (1, -1) to (1, 3) gives turn 16 and 4
    // / 16 = 0.25 for both, so the hit is (1, 0).
    const double s = alongA / turn, t = alongB / turn;
    if (!(s >= 0 && s <= 1 && t >= 0 && t <= 1)) return 0;
    const Vector_c point = a0 + a * s;
    out.x = point.x;
    out.y = point.y;
    return 1;
}

void geo_line_polygon_intersections(const geoPointArray_t& polygon, const Vector_c& p1, const Vector_c& p2, geoPointArray_t& out) {
    const Vector_c line[2] = {{p1.x, p1.y, 0}, {p2.x, p2.y, 0}};
    const int n = polygon.Count();
    for (int i = 0; i < n && n > 1; ++i) {
        const Vector_c &a = polygon[i], &b = polygon[(i + 1) % n], edge[2] = {{a.x, a.y, 0}, {b.x, b.y, 0}};
        Vector_c hit;
        double t, u;
        if (inLine(line[1] - line[0], edge[1] - edge[0])) continue;
        // Only the edge limits the hit; the line runs on past p1 and p2. Both ends of an edge
        // count, so a line through a corner can add that point twice.
        if (geo_line_intersect_line_in_plan(hit, line, edge, &t, &u) && u >= 0 && u <= 1) out.Add({hit.x, hit.y, 0});
    }
}

void geo_line_polygons_intersections(const toolArray_c<geoPointArray_t>& polygons, const Vector_c& p1, const Vector_c& p2,
                                     geoPointArray_t& out) {
    for (const geoPointArray_t& polygon : polygons) geo_line_polygon_intersections(polygon, p1, p2, out);
}

bool geo_segment_polygon_intersections(const geoPointArray_t& polygon, const Vector_c& a, const Vector_c& b, geoPointArray_t& out) {
    const int n = polygon.Count(), before = out.Count();
    for (int i = 0; i < n && n > 1; ++i) {
        Vector_c hit;
        if (geo_segment_intersection_2d(a, b, polygon[(i + n - 1) % n], polygon[i], hit) == 1) out.Add({hit.x, hit.y, 0});
    }
    // Tells whether this call added a hit, whatever the array held before.
    return out.Count() > before;
}

bool geo_segments_cross(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& d) {
    const auto apart = [](const Vector_c& from, const Vector_c& to, const Vector_c& p, const Vector_c& q) {
        // The products point opposite ways when p and q lie on different sides of the line. An end
        // lying on it gives 0, so touching is not crossing.
        return Dot(Cross(to - from, p - from), Cross(to - from, q - from)) < -0.0001;
    };
    return apart(a, b, d, c) && apart(c, d, b, a);
}

bool geo_polygon_self_intersects(const std::vector<Vector_c>& polygon) {
    const size_t n = polygon.size();
    if (n < 4) return false;
    struct Edge_s {
        size_t index;
        geometry::Extrema_c box;
    };
    std::vector<Edge_s> edges(n);
    geometry::Extrema_c all;
    for (size_t i = 0; i < n; ++i) {
        const Vector_c &a = polygon[i], &b = polygon[(i + 1) % n];
        edges[i].index = i;
        edges[i].box.Add(a);
        edges[i].box.Add(b);
        edges[i].box.Grow(Distance(a, b) /
                          4);  // where the polygon isn't flat, edges pass each other at up to half the shorter one's length
        all.Add(edges[i].box);
    }
    // A sweep along the polygon's longest side meets each pair of edges that can touch.
    double Vector_c::*axis = &Vector_c::x;
    for (double Vector_c::*other : {&Vector_c::y, &Vector_c::z})
        if (widest(all, other) > widest(all, axis)) axis = other;
    std::ranges::sort(edges, {}, [axis](const Edge_s& edge) { return edge.box.min.*axis; });
    for (size_t i = 0; i < n; ++i)
        for (size_t k = i + 1; k < n && edges[k].box.min.*axis <= edges[i].box.max.*axis; ++k) {
            const auto [first, second] = std::minmax(edges[i].index, edges[k].index);
            // Edges that share a corner are left out, among them the first and the last, whose
            // indices differ by n - 1.
            if (second - first < 2 || second - first == n - 1 || !edges[i].box.Overlaps(edges[k].box)) continue;
            if (geo_segments_cross(polygon[first], polygon[first + 1], polygon[second], polygon[(second + 1) % n])) return true;
        }
    return false;
}

void geo_polyline_clip_at_plane(const Vector_c plane[3], std::vector<Vector_c>& polyline) {
    Vector_c normal = Cross(plane[1] - plane[0], plane[2] - plane[0]);
    if (!geoSetLength(normal)) return;
    for (size_t k = 1; k < polyline.size(); ++k) {
        const Vector_c from = polyline[k - 1], to = polyline[k];
        Vector_c hit;
        double t;
        if (!geo_line_intersect_triangle_plane(hit, to, from, plane[0], plane[1], plane[2], &t) || !(t > 0.001 && t < 1.001)) continue;
        // The side kept is the one the normal points away from. A polyline that doesn't cross the
        // plane stays whole on either side.
        if (Dot(normal, from - to) < 0) {  // leaves the side that is kept
            polyline[k] = hit;
            polyline.resize(k + 1);
        } else if (geo_distance_squared_3d(polyline[0], hit) > sameSquared) {
            polyline[0] = hit;
            polyline.erase(polyline.begin() + 1, polyline.begin() + k);
            k = 0;
        }
    }
}
