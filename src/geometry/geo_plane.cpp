/*
 * Answers questions about a flat face with an outer loop and holes: projection, containment,
 * nearest points, and crossings with lines, planes and other faces. The frame and the normal are
 * worked out from the vertices at each call, and a method that needs them answers false when there
 * are none. ToLocal and ToGlobal undo each other only while the vertices stay unchanged.
 * IsPointInsideOuterLoop ignores the holes, IsPointInside respects them. Crossings of two faces
 * come from the free functions at the end, which send the edges of one outline through the other
 * face.
 */
#include "geometry/geo_plane.h"

#include <algorithm>
#include <cmath>

#include "geometry/geo_line_plane.h"
#include "geometry/geo_offset.h"
#include "geometry/geo_planar_loop.h"
#include "geometry/geo_point_in_polygon.h"
#include "geometry/geo_polygon.h"
#include "geometry/geo_polygon_edit.h"
#include "geometry/geo_relation.h"

namespace geometry {

namespace {

int countOf(const std::vector<Vector_c>& points) { return static_cast<int>(points.size()); }

bool isOnBoundary(const geoPointArray_t& loop, const Vector_c& point, double tolerance) {
    Vector_c unused;
    bool isVertex;
    return geo_snap_to_polygon(loop, point, tolerance, unused, isVertex);
}

}  // namespace

geoPointArray_t Plane_c::OuterLoop() const {
    geoPointArray_t loop;
    for (const Vector_c& p : vertices) loop.Add(p);
    return loop;
}

bool Plane_c::GetSystemPoints(Vector_c& origin, Vector_c& x, Vector_c& y) const {
    if (!geo_polygon_system_points(vertices.data(), countOf(vertices), origin, x, y)) return false;
    // A corner of a fine arc, or one that only rounding has bent, is too flat for a frame: points across the face stand in.
    if (Vector_c axes[3]; !geoFrameAxes(origin, x, y, axes)) {
        // x has to be chosen first, as y depends on it: the cross product is the distance from the
        // line through origin and x times a fixed length, so its maximum is the vertex farthest
        // from that line.
        x = std::ranges::max(vertices, {}, [&](const Vector_c& p) { return Distance(p, origin); });
        y = std::ranges::max(vertices, {}, [&](const Vector_c& p) { return Length(Cross(x - origin, p - origin)); });
    }
    return true;
}

bool Plane_c::GetNormal(Vector_c& normal) const { return geo_polygon_unit_normal(vertices.data(), countOf(vertices), normal); }

bool Plane_c::GetExtrema(Vector_c& min, Vector_c& max) const {
    if (vertices.size() < 2) return false;
    const Extrema_c box = geo_point_vector_extents(vertices);
    min = box.min;
    max = box.max;
    return true;
}

// Order counts: the same outline begun at another corner, or the same holes in another sequence,
// compares as different.
bool operator==(const Plane_c& a, const Plane_c& b) {
    return geo_points_equal(a.vertices, b.vertices) && geo_loop_arrays_equal(a.holes, b.holes);
}

bool Plane_c::ProjectPoints(geoPointArray_t& points) const {
    Vector_c normal;
    if (!GetNormal(normal)) return false;
    for (Vector_c& p : points) geo_project_to_plane(p, p, vertices[0], normal);
    return true;
}

bool Plane_c::ProjectPoint(const Vector_c& point, Vector_c& out) const {
    Vector_c normal;
    if (!GetNormal(normal)) return false;
    geo_project_to_plane(out, point, vertices[0], normal);
    return true;
}

// Measures to the unbounded plane, not to the face. The comparison is strict, so a distance of 0
// accepts nothing.
bool Plane_c::IsPointNearPlane(const Vector_c& point, double distance) const {
    Vector_c foot;
    return ProjectPoint(point, foot) && Distance(point, foot) < distance;
}

bool Plane_c::IntersectPlane(const Plane_c& other, Vector_c& out1, Vector_c& out2) const {
    Vector_c p[3], q[3], found[2];
    if (!GetSystemPoints(p[0], p[1], p[2]) || !other.GetSystemPoints(q[0], q[1], q[2]) ||
        !geo_plane_intersect_plane(found[0], found[1], p[0], p[1], p[2], q[0], q[1], q[2]))
        return false;
    // The results are written only on success; until then the caller's points keep their values.
    out1 = found[0];
    out2 = found[1];
    return true;
}

bool Plane_c::IntersectParallelogram(const Vector_c& a, const Vector_c& b, const Vector_c& c, Vector_c& out1, Vector_c& out2) const {
    Vector_c p[3], found[2];
    if (!GetSystemPoints(p[0], p[1], p[2]) || !geo_parallelogram_intersect_plane(found, p[0], p[1], p[2], a, b, c)) return false;
    out1 = found[0];
    out2 = found[1];
    return true;
}

bool Plane_c::GetLineIntersection(const Vector_c& p1, const Vector_c& p2, Vector_c& out, double& t) const {
    Vector_c p[3];
    double at;
    if (!GetSystemPoints(p[0], p[1], p[2]) || !geo_line_intersect_triangle_plane(out, p1, p2, p[0], p[1], p[2], &at)) return false;
    t = at;
    return true;
}

bool Plane_c::GetLoopIntersections(const Vector_c& p1, const Vector_c& p2, geoPointArray_t& out) const {
    geoPointArray_t line, found;
    line.Add(p1);
    line.Add(p2);
    // The later conversions use the same three points, so this one check covers them.
    if (!ToLocal(line)) return false;
    geoPointArray_t loop = OuterLoop();
    ToLocal(loop);
    geo_line_polygon_intersections(loop, line[0], line[1], found);
    for (const geoPointArray_t& hole : holes) {
        ToLocal(loop = hole);
        geo_line_polygon_intersections(loop, line[0], line[1], found);
    }
    // The hits are collected apart from out, because ToGlobal would also move the points that the
    // caller already had there.
    ToGlobal(found);
    for (const Vector_c& p : found) out.Add(p);
    return true;
}

// The height above the plane doesn't matter, since the foot is measured. A threshold of -0.01 also
// accepts points up to 0.01 outside; a positive one demands that much distance from the edge.
bool Plane_c::IsPointInsideOuterLoop(const Vector_c& point, double threshold) const {
    Vector_c normal, foot;
    return GetNormal(normal) && ProjectPoint(point, foot) &&
           geo_point_polygon_signed_distance(foot, countOf(vertices), vertices.data(), normal) > threshold;
}

bool Plane_c::IsPointInside(const Vector_c& point, double boundaryTolerance, double planeTolerance, int* hole, bool* offPlane) const {
    Vector_c o, x, y;
    if (!GetSystemPoints(o, x, y)) return false;
    bool off = false;
    // Sets the optional results on each way out but the one without a frame. The number is 0 when
    // the outer loop decided and i + 1 for hole i.
    const auto answer = [&](bool inside, int number) {
        if (hole) *hole = number;
        if (offPlane) *offPlane = off;
        return inside;
    };
    if (!geo_point_in_planar_loop(point, o, x, y, OuterLoop(), boundaryTolerance, planeTolerance, &off)) return answer(false, 0);
    Vector_c foot = point;
    ProjectPoint(point, foot);
    // A hole is tested without tolerance, and a point on its rim still belongs to the face. The
    // foot is used so that a height within planeTolerance plays no part.
    for (int i = 0; i < holes.Count(); ++i)
        if (geo_point_in_planar_loop(foot, o, x, y, holes[i], 0, planeTolerance) && !isOnBoundary(holes[i], foot, boundaryTolerance))
            return answer(false, i + 1);
    return answer(true, 0);
}

bool Plane_c::GetNearestPoint(const Vector_c& point, double boundaryTolerance, Vector_c& out, bool& inside) const {
    int hole = -1;
    bool offPlane = false;
    // The wide plane tolerance lets distant points through, as they are projected anyway.
    if (IsPointInside(point, boundaryTolerance, 1e6, &hole, &offPlane)) return inside = ProjectPoint(point, out);
    Vector_c o, x, y;
    // hole is still -1 if IsPointInside found no frame.
    if (offPlane || hole < 0 || hole > holes.Count() || !GetSystemPoints(o, x, y)) return false;
    inside = false;
    Vector_c foot = point;
    ProjectPoint(point, foot);
    // The loop that shut the point out is the one searched: hole 2 means holes[1], 0 the outer
    // loop.
    return geo_nearest_point_on_planar_loop(foot, o, x, y, hole ? holes[hole - 1] : OuterLoop(), out);
}

// The three lists run in parallel: entry k of each describes the same place. Holes are not
// searched.
bool Plane_c::LocatePointOnBoundary(const Vector_c& point, double tolerance, std::vector<int>& edges, std::vector<double>& fromStart,
                                    std::vector<double>& toEnd) const {
    std::vector<geoLoopPlace_t> places;
    const bool found = geo_locate_point_on_loop(point, tolerance, OuterLoop(), places);
    edges.clear();
    fromStart.clear();
    toEnd.clear();
    for (const geoLoopPlace_t& place : places) {
        edges.push_back(place.edge);
        fromStart.push_back(place.fromStart);
        toEnd.push_back(place.toEnd);
    }
    return found;
}

bool Plane_c::ToLocal(geoPointArray_t& points) const {
    Vector_c o, x, y;
    return GetSystemPoints(o, x, y) && geo_points_to_system(o, x, y, points);
}

bool Plane_c::ToGlobal(geoPointArray_t& points) const {
    Vector_c o, x, y;
    return GetSystemPoints(o, x, y) && geo_points_from_system(o, x, y, points);
}

bool Plane_c::PointToLocal(Vector_c& point) const {
    geoPointArray_t one;
    one.Add(point);
    if (!ToLocal(one)) return false;
    point = one[0];
    return true;
}

void Plane_c::ReverseOrientation() {
    // The first point stays first: a b c d becomes a d c b. Holes turn as well, which keeps their
    // sense relative to the outline.
    if (vertices.size() > 2) std::reverse(vertices.begin() + 1, vertices.end());
    for (geoPointArray_t& hole : holes) geo_points_reverse_range(hole, 1, hole.Count() - 1);
}

bool Plane_c::GetCommonPoint(const Plane_c& second, const Plane_c& third, Vector_c& out) const {
    Vector_c point[3], normal[3], x, y;
    const Plane_c* const faces[] = {this, &second, &third};
    for (int i = 0; i < 3; ++i)
        if (!faces[i]->GetSystemPoints(point[i], x, y) || !faces[i]->GetNormal(normal[i])) return false;
    // Unbounded planes are met here, so the point may lie outside all three faces.
    return geo_three_planes_point(point[0], normal[0], point[1], normal[1], point[2], normal[2], out);
}

bool Plane_c::GetCommonPointInside(const Plane_c& second, const Plane_c& third, Vector_c& out) const {
    constexpr double boundary = -0.01;
    return GetCommonPoint(second, third, out) && IsPointInsideOuterLoop(out, boundary) && second.IsPointInsideOuterLoop(out, boundary) &&
           third.IsPointInsideOuterLoop(out, boundary);
}

int Plane_c::GetIntersectionSegments(const Plane_c& other, std::vector<Segment_t>& out, double tolerance) const {
    const size_t before = out.size();
    if (vertices.size() < 3 || other.vertices.size() < 3) return 0;
    geo_face_crossing_segments(*this, other.vertices, out, tolerance);
    // Tried only when the first way added nothing, or one crossing could be reported twice. It is
    // needed when the outline of other passes around this face: only the edges of this face then
    // pierce other.
    if (out.size() == before) geo_face_crossing_segments(other, vertices, out, tolerance);
    return static_cast<int>(out.size() - before);
}

int Plane_c::GetIntersectionSegmentsWithFallback(const Plane_c& other, std::vector<Segment_t>& out, double tolerance) const {
    if (const int found = GetIntersectionSegments(other, out, tolerance)) return found;
    std::vector<Vector_c> points;
    // Covers faces that overlap partly, where one edge of each pierces the other. The count
    // includes the points already in the list, so 1 and then 2 means exactly one hit from either
    // side.
    if (geo_face_crossing_points(*this, other.vertices, points, tolerance) != 1) return 0;
    if (geo_face_crossing_points(other, vertices, points, tolerance) != 2) return 0;
    out.push_back({points[0], points[1]});
    return 1;
}

}  // namespace geometry

int geo_face_crossing_points(const geometry::Plane_c& face, const std::vector<Vector_c>& polygon, std::vector<Vector_c>& out,
                             double tolerance) {
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vector_c &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        const double length = geometry::Distance(from, to);
        Vector_c hit;
        double t;
        // t is turned into a length so that the tolerance is one too: on an edge of 10 with
        // tolerance 0.1, t = 1.005 lies at 10.05 and passes.
        if (face.GetLineIntersection(from, to, hit, t) && t * length > -tolerance && t * length < length + tolerance &&
            face.IsPointInsideOuterLoop(hit, -tolerance))
            out.push_back(hit);
    }
    // Counts earlier entries of out as well, which GetIntersectionSegmentsWithFallback relies on.
    return static_cast<int>(out.size());
}

int geo_face_crossing_segments(const geometry::Plane_c& face, const std::vector<Vector_c>& polygon, std::vector<geometry::Segment_t>& out,
                               double tolerance) {
    std::vector<Vector_c> points;
    geo_face_crossing_points(face, polygon, points, tolerance);
    // The hits are chained in the order of the polygon's edges, so a single hit yields no segment.
    return geo_points_to_segments(points, out);
}
