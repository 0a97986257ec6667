/*
 * Measures distances between points, segments, planes and polygons, and derives new points from
 * them: offsets to the left in plan, points on arcs, and profiles repeated along an arc. Segment
 * distances fall back to point distances when a segment shrinks to a point. A polyline is offset
 * by first moving each edge and then crossing neighbouring edges, so corners stay sharp. Offsets
 * with a negative distance go to the right.
 */
#include "geometry/geo_offset.h"

#include <cmath>
#include <limits>
#include <numbers>

#include "geometry/geo_distance.h"
#include "geometry/geo_line_plane.h"

using geometry::Cross;
using geometry::Distance;
using geometry::Dot;
using geometry::Length;

namespace {

constexpr double unreachable = std::numeric_limits<double>::max();

struct End_s {  // of the stretch over which two parallel segments run side by side
    Vector_c point;
    double t;
};

// Collects each end of one segment that falls within the other. The ends of q are replaced by
// their feet on p, so all points lie on line p and their distances measure the overlap. The
// parameter runs along the segment that was projected on, p for the first two calls and q for the
// last two.
std::vector<End_s> overlapEnds(const Vector_c& p1, const Vector_c& p2, const Vector_c& q1, const Vector_c& q2) {
    std::vector<End_s> ends;
    const auto add = [&ends](const Vector_c& point, const Vector_c& a, const Vector_c& b, bool projected) {
        End_s end;
        if (geo_project_point_to_line_tol(&end.point, a, b, point, &end.t, 0) && end.t >= 0 && end.t <= 1)
            ends.push_back({projected ? end.point : point, end.t});
    };
    add(q1, p1, p2, true);
    add(q2, p1, p2, true);
    add(p1, q1, q2, false);
    add(p2, q1, q2, false);
    return ends;
}

}  // namespace

double geo_point_segment_distance(const Vector_c segment[2], const Vector_c& point) {
    // Too short to give a direction, so the segment is treated as its first point.
    if (geo_distance_squared_3d(segment[0], segment[1]) <= 1e-6) return Distance(point, segment[0]);
    Vector_c foot;
    double t;
    if (!geo_project_point_to_line(&foot, segment[0], segment[1], point, &t)) return unreachable;
    return Distance(point, t < 0 ? segment[0] : t > 1 ? segment[1] : foot);
}

double geo_segment_segment_min_distance(const Vector_c segment1[2], const Vector_c segment2[2]) {
    const Vector_c d1 = segment1[1] - segment1[0], d2 = segment2[1] - segment2[0], between = segment1[0] - segment2[0];
    const double length1 = Dot(d1, d1), length2 = Dot(d2, d2);
    if (length1 <= 1e-6) return geo_point_segment_distance(segment2, segment1[0]);
    if (length2 <= 1e-6) return geo_point_segment_distance(segment1, segment2[0]);

    // The parameters s and t of the closest points solve two linear equations; a parameter that leaves its segment is put on the end,
    // and the other follows.
    const double mixed = Dot(d1, d2), c1 = Dot(d1, between), c2 = Dot(d2, between), determinant = length1 * length2 - mixed * mixed;
    double s = determinant < 0.01 ? 0 : std::clamp((mixed * c2 - c1 * length2) / determinant, 0.0, 1.0);
    const double free = (mixed * s + c2) / length2, t = std::clamp(free, 0.0, 1.0);
    // Clamping t moves the closest point on segment 1 as well. It also settles the parallel case,
    // where s began at 0: for x from 0 to 10 and from 20 to 30, t goes from -2 to 0 and s then
    // becomes 1, the near end.
    if (t != free) s = std::clamp((mixed * t - c1) / length1, 0.0, 1.0);
    return Length(between + d1 * s - d2 * t);
}

double geo_point_plane_distance(const Vector_c& point, const Vector_c& a, const Vector_c& b, const Vector_c& c) {
    return std::abs(Dot(point - a, Cross(b - a, c - a).GetNormal()));
}

bool geo_segment_segment_distance(double* distance, const Vector_c& p1, const Vector_c& p2, const Vector_c& q1, const Vector_c& q2,
                                  double* t, double* u, int* parallel, double* overlap) {
    const Vector_c normal = Cross((p2 - p1).GetNormal(), (q2 - q1).GetNormal());
    const bool isParallel = Dot(normal, normal) < 0.001;
    double gap, parameters[2] = {-1, -1}, common = 0;
    if (isParallel) {
        Vector_c foot;
        // Here and in the other branch the gap is that of the infinite lines, not of the segments.
        gap = Distance(q1, geo_project_point_to_line_tol(&foot, p1, p2, q1, nullptr, 0) ? foot : p1);
        const std::vector<End_s> ends = overlapEnds(p1, p2, q1, q2);
        if (!ends.empty()) {  // segments that share an end have more than two: the farthest counts
            const auto length = [&ends](const End_s& end) { return Distance(ends[0].point, end.point); };
            // The first end is skipped when there are others. For p from 0 to 10 and q from 5 to
            // 15 the ends are 5 and 10, so the overlap is 5; a single end leaves it 0.
            const End_s& last = *std::ranges::max_element(ends.begin() + (ends.size() > 1), ends.end(), {}, length);
            common = length(last);
            parameters[0] = parameters[1] = last.t;
        }
    } else {
        Vector_c point;
        const Vector_c across = geometry::Normalised(normal);
        gap = std::abs(Dot(across, p1 - q1));
        geo_line_intersect_line_along_direction(point, p1, p2, q1, q2, across, &parameters[0], &parameters[1]);
    }
    if (distance) *distance = gap;
    if (t) *t = parameters[0];
    if (u) *u = parameters[1];
    if (parallel) *parallel = isParallel;
    if (overlap) *overlap = common;
    // The results are written in any case; false only says that q is too short to have a
    // direction.
    return Distance(q1, q2) >= 0.01;
}

double geo_point_polygon_signed_distance(const Vector_c& point, int n, const Vector_c* polygon, const Vector_c& normal) {
    double best = unreachable, bestLine = 0;
    int bestSide = 1;
    for (int i = 0; i < n; ++i) {
        // The first round takes the closing edge from the last corner to the first.
        const Vector_c &a = polygon[i > 0 ? i - 1 : n - 1], &b = polygon[i];
        if (std::abs(b.x - a.x) <= 0.01 && std::abs(b.y - a.y) <= 0.01 && std::abs(b.z - a.z) <= 0.01) continue;
        double squared, line;
        int side;
        geo_point_segment_relation(point, a, b, normal, squared, side, line);
        // Two edges are equally near at their corner: the one whose line lies farther away tells the side.
        if (squared < best - 0.01 || (squared <= best + 0.01 && line > bestLine)) {
            best = squared;
            bestLine = line;
            bestSide = side;
        }
    }
    // No edge was long enough to be measured, as also happens with n = 0.
    if (best == unreachable) return -9e19;
    return bestSide ? -std::sqrt(best) : std::sqrt(best);
}

double geo_polygon_signed_area_xy(int n, const Vector_c* polygon) {
    double sum = 0;
    for (int i = 0; i < n; ++i) {
        const Vector_c &a = polygon[i > 0 ? i - 1 : n - 1], &b = polygon[i];
        // Sums doubled trapezoids, positive for a counter-clockwise polygon: the unit square from
        // (0, 0) gets 2 from its top edge and 0 from the others, hence the area 1.
        sum += (a.x - b.x) * ((b.y - polygon[0].y) + (a.y - polygon[0].y));  // heights from the first corner: exact far from the origin
    }
    return sum / 2;
}

bool geo_extend_line_end(Vector_c& out, const Vector_c& a, const Vector_c& b, double distance) {
    const double length = Distance(a, b);
    if (!(length >= 0.1)) return false;
    out = b + (b - a) * (distance / length);
    return true;
}

bool geo_offset_point_at_start(const Vector_c segment[2], double distance, Vector_c& out) {
    const Vector_c along = segment[1] - segment[0];
    Vector_c side = geoLeftInPlan(along);
    bool found = geoSetLength(side);
    if (!found) {
        // A vertical segment has no left in plan, so a perpendicular in the YZ plane is used:
        // upwards gives -y.
        side = {0, -along.z, along.y};
        found = geoSetLength(side);
    }
    out = segment[0] + (found ? side * distance : side);
    return found;
}

bool geo_offset_point_at_end(Vector_c& out, const Vector_c& a, const Vector_c& b, double distance) {
    // Reversing the segment swaps left and right, and the negated distance swaps them back. For a
    // to b along x and a distance of 2 the result is b moved by +2 in y.
    const Vector_c reversed[2] = {b, a};
    return geo_offset_point_at_start(reversed, -distance, out);
}

bool geo_offset_segment(const Vector_c segment[2], double distance, Vector_c out[2]) {
    Vector_c side = geoLeftInPlan(segment[1] - segment[0]);
    const bool found = geoSetLength(side);
    for (int i = 0; i < 2; ++i) out[i] = found ? segment[i] + side * distance : segment[i];
    return found;
}

bool geo_offset_polyline_xy(int n, const Vector_c* points, double distance, Vector_c* out) {
    if (n < 2) return false;
    struct Edge_s {
        Vector_c p[2];
        bool moved;
    };
    std::vector<Edge_s> edges(n - 1);
    bool all = true;
    // All edges are moved before out is written, so out may be the same array as points.
    for (int i = 0; i < n - 1; ++i) all &= edges[i].moved = geo_offset_segment(points + i, distance, edges[i].p);
    for (int i = 0; i < n - 1; ++i) {
        // An edge without a direction in plan leaves out[i] as it was; the false result reports
        // this.
        if (!edges[i].moved) continue;
        // For (0, 0), (10, 0), (10, 10) and a distance of 1 the moved edges are y = 1 and x = 9,
        // so the corner becomes (9, 1). Edges in line have no crossing, and the moved start is
        // used.
        if (i == 0 || !geo_line_intersect_line_in_plan(out[i], edges[i - 1].p, edges[i].p)) out[i] = edges[i].p[0];
    }
    out[n - 1] = edges.back().p[1];
    return all;
}

void geo_arc_points_xy(const Vector_c& centre, const Vector_c& start, const Vector_c& end, int count, Vector_c* out) {
    constexpr double turn = 2 * std::numbers::pi;
    const double radius = geo_distance_2d(centre, start), from = std::atan2(start.y - centre.y, start.x - centre.x);
    double sweep = std::atan2(end.y - centre.y, end.x - centre.x) - from;
    if (sweep < 0) sweep += turn;
    // A negative count goes clockwise, the other way round to the same end. From 0 to 90 degrees,
    // 2 gives 30 and 60, while -2 gives -90 and -180; start and end themselves are never included.
    if (count < 0) sweep -= turn;
    const int n = std::abs(count);
    for (int i = 0; i < n; ++i) {
        const double angle = from + sweep * (i + 1) / (n + 1);
        out[i] = {centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle), 0};
    }
}

bool geo_corner_arc_points(const Vector_c& p0, const Vector_c& p1, const Vector_c& p2, double angle, double radius, double tolerance,
                           std::vector<Vector_c>& out) {
    out.clear();
    const Vector_c d1 = (p1 - p0).GetNormal(), d2 = (p2 - p1).GetNormal();
    const double cosine = Dot(d1, d2);
    if (angle < 0.001) {
        if (std::abs(cosine) > 0.999) return false;
        angle = std::acos(cosine);
    }
    const Vector_c inside = geometry::Normalised(d2 - d1 * cosine);
    if (inside == Vector_c{}) return false;
    // This radius makes the arc start at p0 and end on the second edge, as far behind p1 as p0 is
    // before it. With a right angle and an edge of 10 it is 10.
    if (radius < 0.01) radius = Distance(p0, p1) / std::tan(angle / 2);

    // A chord over the angle step departs from the arc by radius * (1 - cos(step / 2)), solved
    // here for the tolerance. Radius 100 and tolerance 0.5 give a step of about 0.2, hence 8
    // chords for a right angle. A tolerance of 0 is caught by the smallest step below, angle /
    // 200.
    const double deviation = std::min(0.999, std::abs(tolerance / radius)), step = 2 * std::acos(1 - deviation);
    const int chords = std::max(4, static_cast<int>(angle / std::max(step, angle / 200) + 1));
    for (int i = 0; i <= chords; ++i) {
        const double a = i * angle / chords;
        out.push_back(p0 + d1 * (radius * std::sin(a)) + inside * (radius * (1 - std::cos(a))));
    }
    return true;
}

void geo_bend_profile_along_arc(std::vector<Vector_c>& points, int& segments, double chord, double radius, int mode) {
    // A radius below half the chord is raised to it, giving a half circle, since no smaller circle
    // reaches both ends. Its sign chooses the side to which the arc bulges.
    const double half = chord / 2, size = std::max(std::abs(radius), half), height = std::sqrt(size * size - half * half);
    const double side = std::signbit(radius) ? -1 : 1, halfAngle = std::atan2(half, height);
    // The chosen number is handed back to the caller, who needs it to know the rows: there are
    // segments + 1 of them, each as long as the profile.
    if (segments < 1) segments = std::max(2, static_cast<int>(halfAngle / 0.0975));
    const std::vector<Vector_c> profile = std::move(points);
    points.clear();
    points.reserve(profile.size() * (segments + 1));
    for (int row = 0; row <= segments; ++row) {
        const double angle = halfAngle - row * 2 * halfAngle / segments;
        // Runs from x = 0 to x = chord with no rise at either end. Chord 10 and radius 5 give (5,
        // 5) in the middle.
        const double x = half - size * std::sin(angle), rise = side * (size * std::cos(angle) - height);
        // Sine and cosine of the arc's normal, along which the profile's y is laid in mode 0 and
        // its z otherwise. The profile's own x is not used.
        const double s = std::sin(side * angle), c = std::cos(angle);
        for (const Vector_c& p : profile)
            points.push_back(mode == 0 ? Vector_c{x - p.y * s, rise + p.y * c, p.z} : Vector_c{x - p.z * s, p.y, rise + p.z * c});
    }
}
