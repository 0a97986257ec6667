/*
 * Tools for segments and the polylines made of them: clipping to a box, meeting a plane, closest
 * points and signed distances, tests for crossing and overlap, and the cutting of segments where
 * they meet. The closest points are found with the plane intersection, and the searches for loops
 * in a polyline pass the crossing and overlap tests to findLoop. Sorting depends on a direction
 * kept per thread, so SetSortDirection has to run before SortPointsAlongDirection on the same
 * thread, as SplitSegmentsAtIntersections does for each segment.
 */
#include "geometry/geo_segment.h"

#include <algorithm>
#include <cmath>

#include "geometry/geo_distance.h"
#include "geometry/geo_line_plane.h"

namespace geometry {

namespace {

thread_local Vector_c sortDirection;

// Tries the edges pairwise, `meet` getting a pointer to the first point of each, and stops at the
// lowest i and then the lowest j that meet. The loop receives points i to j: edges 0 and 2 give
// points 0, 1 and 2, and the caller closes it. Fewer than 4 points return at once and leave `loop`
// as it was.
template <class Meet>
bool findLoop(const std::vector<Vector_c>& points, std::vector<Vector_c>& loop, Meet meet) {
    if (points.size() < 4) return false;
    loop.clear();
    for (size_t i = 0; i + 2 < points.size(); ++i)
        for (size_t j = i + 1; j + 1 < points.size(); ++j)
            if (meet(&points[i], &points[j])) {
                loop.assign(points.begin() + i, points.begin() + j + 1);
                return true;
            }
    return false;
}

}  // namespace

// One bit for each side that the point lies beyond by more than 0.01. In a box from 0 to 10, x =
// -1 with z = 12 gives 1 | 4 = 5, while x = 10.005 alone gives 0. ClipSegmentToExtrema has the
// same bits in its table, so both must change together.
int GetExtremaOutcode(const Extrema_c& box, const Vector_c& p) {
    constexpr double tolerance = 0.01;
    const auto [min, max] = box;
    return (min.x - p.x > tolerance ? 1 : 0) | (p.x - max.x > tolerance ? 2 : 0) | (min.y - p.y > tolerance ? 32 : 0) |
           (p.y - max.y > tolerance ? 16 : 0) | (min.z - p.z > tolerance ? 8 : 0) | (p.z - max.z > tolerance ? 4 : 0);
}

bool ClipSegmentToExtrema(const Extrema_c& box, Vector_c& start, Vector_c& end) {
    struct Side_s {
        int code;
        double Vector_c::*coordinate;
        double at;
    };
    const Side_s sides[] = {{1, &Vector_c::x, box.min.x}, {2, &Vector_c::x, box.max.x},  {4, &Vector_c::z, box.max.z},
                            {8, &Vector_c::z, box.min.z}, {16, &Vector_c::y, box.max.y}, {32, &Vector_c::y, box.min.y}};
    const int startCode = GetExtremaOutcode(box, start), endCode = GetExtremaOutcode(box, end);
    // Both ends beyond the same side: the segment cannot reach the box. It also keeps the division
    // below from zero, as from here on a side in either code has one end beyond it and the other
    // not.
    if (startCode & endCode) return false;

    // The segment enters the box at the last of the sides that its start lies beyond, and leaves at the first that its end does.
    const Side_s *entry = nullptr, *exit = nullptr;
    double enter = 0, leave = 1;
    for (const Side_s& side : sides) {
        if (!((startCode | endCode) & side.code)) continue;
        // In a box from 0 to 10, a segment from x = -5 to x = 15 enters at 5 / 20 = 0.25 and
        // leaves at 15 / 20 = 0.75.
        const double t = (side.at - start.*side.coordinate) / (end.*side.coordinate - start.*side.coordinate);
        if (startCode & side.code) {
            if (t >= enter) {
                enter = t;
                entry = &side;
            }
        } else if (t <= leave) {
            leave = t;
            exit = &side;
        }
    }
    // It would leave before it enters, so it passes a corner outside. The ends are still unchanged
    // here.
    if (enter > leave) return false;
    // Kept because `start` may be overwritten before the new end is worked out from it.
    const Vector_c from = start, along = end - start;
    if (entry) {
        start = from + along * enter;
        // Puts the coordinate exactly on the side, free of the rounding in the line above.
        start.*entry->coordinate = entry->at;
    }
    if (exit) {
        end = from + along * leave;
        end.*exit->coordinate = exit->at;
    }
    return true;
}

// The plane holds the points whose product with the normal is `distance`. Returns 0 when the ends
// differ by less than 0.01 along the normal, with `point` untouched; 1 when the line meets the
// plane outside the segment; 3 when the segment does. With the normal along z and distance 5, z
// from 0 to 20 gives t = 0.25 and 3, z from 0 to 4 gives t = 1.25 and 1.
int IntersectSegmentWithPlane(const Vector_c& normal, double distance, const Vector_c& start, const Vector_c& end, Vector_c& point) {
    const Vector_c along = end - start;
    const double rise = Dot(normal, along);
    if (!(std::abs(rise) >= 0.01)) return 0;
    const double t = (distance - Dot(normal, start)) / rise;
    point = start + along * t;
    return t < -0.0001 || t > 1.0001 ? 1 : 3;
}

// The plane through the point at right angles to the segment meets its line at the foot of the
// perpendicular. The codes are those of IntersectSegmentWithPlane, with 0 also for a segment
// without length.
int IntersectSegmentWithNormalPlane(const Vector_c& point, const Vector_c& start, const Vector_c& end, Vector_c& out) {
    Vector_c normal = end - start;
    return geoSetLength(normal) ? IntersectSegmentWithPlane(normal, Dot(normal, point), start, end, out) : 0;
}

int GetSegmentsClosestPoints(const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2, Vector_c& footOnA,
                             Vector_c& footOnB) {
    const Vector_c alongA = a1 - a2, alongB = b1 - b2;
    Vector_c common = Cross(alongA, alongB);
    // Parallel lines have no single common perpendicular; the feet stay as they were.
    if (!geoSetLength(common)) return 0;
    // Each foot lies in the plane that holds the other line and the common perpendicular.
    const Vector_c acrossA = Cross(alongA, common).GetNormal(), acrossB = Cross(alongB, common).GetNormal();
    // Starting from the old feet keeps them when a plane is not met. Working on locals also lets
    // the outputs be the same variables as the inputs, which the second call still reads.
    Vector_c onA = footOnA, onB = footOnB;
    const int codeB = IntersectSegmentWithPlane(acrossA, Dot(acrossA, a1), b1, b2, onB);
    const int codeA = IntersectSegmentWithPlane(acrossB, Dot(acrossB, b1), a1, a2, onA);
    footOnA = onA;
    footOnB = onB;
    // 3 says that at least one foot lies within its segment, not that both do.
    return codeA | codeB;
}

// The distance goes to the segment, the squared perpendicular to its infinite line. From (0, 0) to
// (10, 0) with the normal along z, the point (13, 4) gets distance 5, measured to the end, and 16.
// The sign is negative when `across` points against the normal. For a null segment both measure to
// its one point.
void SignedDistanceToSegment(const Vector_c& a, const Vector_c& b, const Vector_c& point, const Vector_c& normal, double& distance,
                             double& perpendicularSquared) {
    const Vector_c along = b - a, from = point - a, across = Cross(along, from);
    const double squared = Dot(along, along), at = Dot(along, from);
    perpendicularSquared = squared > 0 ? Dot(across, across) / squared : Dot(from, from);
    distance = !(at > 0) ? Length(from) : !(at < squared) ? Distance(point, b) : std::sqrt(perpendicularSquared);
    if (Dot(across, normal) < 0) distance = -distance;
}

bool SegmentsCross(double tolerance, const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2) {
    const auto divides = [tolerance](const Vector_c& p, const Vector_c& q, const Vector_c& r, const Vector_c& s) {
        // The cross products point opposite ways when r and s lie on different sides of the line
        // pq. A touching end makes one of them zero and so is no crossing. The tolerance limits
        // the product of two areas, not a distance.
        return Dot(Cross(q - p, r - p), Cross(q - p, s - p)) < -tolerance;
    };
    return divides(a1, a2, b1, b2) && divides(b1, b2, a1, a2);
}

bool SegmentsOverlap(double tolerance, const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2) {
    const Vector_c a = a2 - a1, b = b2 - b1;
    // Each cross product is a segment's length times the distance of the other's end from its
    // line, so the tolerance here is an area.
    for (const Vector_c& across : {Cross(a, b1 - a1), Cross(a, b2 - a1), Cross(b, a1 - b1), Cross(b, a2 - b1)})
        if (!(Length(across) < tolerance)) return false;
    // The ends of b are measured along a, in either order. For a from 0 to 10 and b from 6 to 15
    // the common part is 10 - 6 = 4; for b from 10 to 15 it is 0.
    const double length = Length(a), first = Dot(a, b1 - a1) / length, second = Dot(a, b2 - a1) / length;
    return std::min(length, std::max(first, second)) - std::max(0.0, std::min(first, second)) > 1e-6;  // more than a common end
}

bool FindPolylineSelfCrossings(const std::vector<Vector_c>& points, std::vector<Vector_c>& loop, double tolerance) {
    Vector_c crossing;
    const bool found = findLoop(points, loop, [&](const Vector_c* p, const Vector_c* q) {
        return SegmentsCross(tolerance, p[0], p[1], q[0], q[1]) && geo_line_intersect_line_in_plan(crossing, p, q);
    });
    if (found) {
        // Point i lies before the crossing and gives way to it; point j is still on the loop.
        // Edges 0 and 2 give crossing, 1, 2, crossing.
        loop.front() = crossing;
        loop.push_back(crossing);
    }
    return found;
}

bool FindPolylineSelfOverlaps(const std::vector<Vector_c>& points, std::vector<Vector_c>& loop, double tolerance) {
    const bool found =
        findLoop(points, loop, [&](const Vector_c* p, const Vector_c* q) { return SegmentsOverlap(tolerance, p[0], p[1], q[0], q[1]); });
    if (found) loop.front() = loop.back();
    return found;
}

void SetSortDirection(const Vector_c& from, const Vector_c& to) { sortDirection = to - from; }

// Sorts in descending order, so the point farthest along the direction comes first. The direction
// needs no unit length, as only the order counts.
void SortPointsAlongDirection(int n, Vector_c* points) {
    const Vector_c direction = sortDirection;
    if (n > 1) std::ranges::sort(points, points + n, std::greater(), [&](const Vector_c& p) { return Dot(p, direction); });
}

// `pieces` must be another list than `segments`, which is walked while the pieces are added. A
// crossing is found once from each of its two segments, and each pass cuts only its own.
bool SplitSegmentsAtIntersections(geo_segment_clist& segments, geo_segment_clist& pieces) {
    const auto isOn = [](double t) { return t > -0.01 && t < 1.001; };
    bool any = false;
    std::vector<Vector_c> points;
    for (const auto& node : segments.nodes) {
        const Vector_c line[2] = {node.element.start, node.element.end};
        points.assign(line, line + 2);
        Extrema_c box;
        for (const Vector_c& p : line) box.Add(p);
        // The boxes must be widened at least as much as isOn allows beyond the ends, or the quick
        // test would drop crossings that it accepts. A length of 10 gives 0.101.
        const double reach = 0.01 * Distance(line[0], line[1]) + 0.001;
        for (const auto& other : segments.nodes) {
            const Vector_c crossing[2] = {other.element.start, other.element.end};
            Extrema_c otherBox;
            for (const Vector_c& p : crossing) otherBox.Add(p);
            const double otherReach = 0.01 * Distance(crossing[0], crossing[1]);
            if (&other == &node || !geo_extrema_overlap_tolerance(box, otherBox, reach + otherReach)) continue;
            Vector_c point;
            double t, u;
            if (geo_lines_meeting_point(line, crossing, point, &t, &u) && isOn(t) && isOn(u) &&
                geo_distance_point_to_line(line, point) < 0.0001)
                points.push_back(point);
        }
        SetSortDirection(line[0], line[1]);
        SortPointsAlongDirection(static_cast<int>(points.size()), points.data());
        clist_last(pieces);
        // A line from 0 to 10 crossed at 4 is sorted as 10, 4, 0 and gives the pieces 10 to 4 and
        // 4 to 0, so they run against the segment. Without a crossing the one piece is the whole
        // segment reversed.
        for (size_t i = 1; i < points.size(); ++i) any = clist_insert(pieces, {points[i - 1], points[i]}, 2);
    }
    return any;
}

int RemoveFarSegments(const Vector_c& point, double distance, geo_segment_clist& list) {
    for (Segment_t* segment = clist_first(list); segment;) {
        const Vector_c ends[2] = {segment->start, segment->end};
        // Nodes with any other weight stay, however far away they are.
        const bool far = list.current->weight == std::numeric_limits<double>::max() &&
                         geo_distance_squared_point_to_line_2d(ends, point) > distance * distance;
        if (far) clist_remove(list);
        // After a removal the current node has not been looked at yet; stepping on with clist_next
        // would skip it.
        segment = far ? clist_current(list) : clist_next(list);
    }
    return list.Count();
}

// The point goes through the matrix of the three points before it is compared, so the box is given
// in the coordinates that this matrix leads to. False also when the three points yield no matrix.
bool IsPointInTransformedBox(const Vector_c system[3], const Extrema_c& box, const Vector_c& point, double tolerance) {
    geoMatrix4x3_t toGlobal;
    return geo_matrix_from_three_points(system[0], system[1], system[2], toGlobal) &&
           geo_extrema_contains_point(TransformPoint(toGlobal, point), box, tolerance);
}

}  // namespace geometry
