/*
 * Makes meshes from indexed faces, from polygons with coordinates and from a polyline swept
 * between two planes, and sorts polygons by plane. Indexed input goes through mergeAndBuild, which
 * renumbers only when it finds doubled vertices; polygons go through MergePolygonVertices, which
 * always merges. Both rely on mergePoints and end in build, where a description that the mesh
 * constructor refuses becomes null. Grouping and merging of coplanar polygons work on the polygons
 * alone and make no mesh.
 */
#include "geometry/geo_polymesh_builders.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>

#include "geometry/geo_box_index.h"
#include "geometry/geo_distance.h"
#include "geometry/geo_frame.h"
#include "geometry/geo_polygon.h"
#include "geometry/geo_polymesh_checks.h"
#include "geometry/geo_restored_boolean.h"

namespace geometry {

namespace {

// Turns the constructor's PolymeshError_c into null plus its code; other exceptions pass through.
// The code is written only on failure, so a caller has to set it beforehand.
std::unique_ptr<Polymesh_c> build(PolymeshData_t data, int* errorCode = nullptr) {
    try {
        return std::make_unique<Polymesh_c>(std::move(data.vertices), std::move(data.faces), std::move(data.edges));
    } catch (const Polymesh_c::PolymeshError_c& error) {
        if (errorCode) *errorCode = error.GetErrorCode();
        return nullptr;
    }
}

// The exception serves as the answer to whether merging is needed. Without doubled vertices the
// order and the indices of the input survive; otherwise they are replaced.
std::unique_ptr<Polymesh_c> mergeAndBuild(PolymeshData_t data, double tolerance, int* errorCode = nullptr) {
    try {
        CheckDuplicateVertices(data.vertices, tolerance);
    } catch (const Polymesh_c::PolymeshError_c&) {
        // The merged copy is complete before it is assigned, so reading from data in the same
        // statement does no harm.
        data = MergeDuplicateVertices(data.vertices, data.faces, data.edges, tolerance);
    }
    return build(std::move(data), errorCode);
}

struct MergedPoints_t {
    std::vector<Vector_c> vertices;
    std::vector<uint32_t> vertexOf;  // for each point
};

// In the order of CompareVertices, each point takes with it those that lie close and have not gone with an earlier one.
MergedPoints_t mergePoints(const std::vector<Vector_c>& points, double tolerance) {
    constexpr uint32_t none = std::numeric_limits<uint32_t>::max();
    std::vector<uint32_t> order(points.size());
    std::iota(order.begin(), order.end(), 0u);
    // Sorts indices rather than points, so that vertexOf can be filled by the position in the
    // input. The sort has to be a stable one because equality within a tolerance is not
    // transitive.
    std::ranges::stable_sort(order, ComesBefore, [&](uint32_t i) { return points[i]; });

    const geoBoxIndex_c index(points);
    MergedPoints_t merged{{}, std::vector<uint32_t>(points.size(), none)};
    for (const uint32_t i : order) {
        if (merged.vertexOf[i] != none) continue;
        const uint32_t vertex = merged.vertexOf[i] = static_cast<uint32_t>(merged.vertices.size());
        // The vertex has the exact coordinates of the first point of its cluster; nothing is
        // averaged.
        merged.vertices.push_back(points[i]);
        // Distances count from that first point, so clusters do not grow in chains: with a
        // tolerance of 0.01 and x = 0, 0.008, 0.016 taken in this order, the second joins the
        // first and the third becomes a vertex of its own.
        for (const uint32_t j : index.FindAround(points[i], tolerance))
            if (merged.vertexOf[j] == none && Distance(points[i], points[j]) <= tolerance) merged.vertexOf[j] = vertex;
    }
    return merged;
}

// What the plane comparison needs of a polygon. It points to the caller's polygon, which has to
// outlive it.
struct Plane_t {
    const PolygonWithHoles_c* polygon;
    Vector_c normal, middle;
    double distance = 1000;  // of a polygon without a plane
    bool usable;
};

// Plane and middle come from the outer loop alone; holes play no part.
Plane_t planeOf(const PolygonWithHoles_c& polygon) {
    const auto& points = polygon.outer.points;
    Plane_t plane{&polygon, {}, {}, 1000, false};
    geo_points_mean(points.data(), static_cast<int>(points.size()), plane.middle);
    plane.usable = geo_polygon_plane(static_cast<int>(points.size()), points.data(), plane.normal, plane.distance);
    return plane;
}

// Absolute values let polygons that face opposite ways share a plane. Two polygons without a
// usable plane count as the same one if their distances agree.
bool isSamePlane(const Plane_t& a, const Plane_t& b) {
    constexpr double cosineOfOneDegree = 0.99984769515639124;
    constexpr double apart = 0.8;
    if (a.usable != b.usable || !(std::abs(a.distance - b.distance) < apart)) return false;
    // Equally far from the origin are also the two sides of a plate around it, and those of a flat roof over it.
    return !a.usable || (std::abs(Dot(a.normal, b.normal)) > cosineOfOneDegree && std::abs(Dot(a.normal, b.middle) - a.distance) < apart);
}

// The holes may come in another order, as each hole of a looks for a match among all those of b.
bool hasSameHoles(const PolygonWithHoles_c& a, const PolygonWithHoles_c& b) {
    return a.holes.size() == b.holes.size() && std::ranges::all_of(a.holes, [&](const Polygon_c& hole) {
               return std::ranges::any_of(b.holes, [&](const Polygon_c& other) { return LoopsMatch(hole.points, other.points); });
           });
}

}  // namespace

std::unique_ptr<Polymesh_c> CreatePolymesh(const std::vector<Vector_c>& vertices, const std::vector<PolymeshFace_t>& faces,
                                           double tolerance, int& errorCode) {
    return mergeAndBuild({vertices, faces, {}}, tolerance, &errorCode);
}

std::unique_ptr<Polymesh_c> CreatePolymeshWithEdges(const std::vector<Vector_c>& vertices, const std::vector<PolymeshFace_t>& faces,
                                                    const std::vector<PolymeshEdge_t>& edges, double tolerance) {
    return mergeAndBuild({vertices, faces, edges}, tolerance);
}

std::unique_ptr<Polymesh_c> CreatePolymeshFromLoops(const std::vector<Vector_c>& vertices, const std::vector<PolymeshLoop_t>& loops,
                                                    double tolerance) {
    std::vector<PolymeshFace_t> faces;
    for (const PolymeshLoop_t& loop : loops) faces.push_back({loop, {}});
    return mergeAndBuild({vertices, std::move(faces), {}}, tolerance);
}

std::unique_ptr<Polymesh_c> CreatePolymeshFromPolygons(const std::vector<PolygonWithHoles_c>& polygons) {
    return CreatePolymeshFromPolygonsAndSegments(polygons, {});
}

// The segments are looked up after the merging, because edges hold indices into the merged
// vertices. These need no second search for duplicates, so the data goes straight to build.
std::unique_ptr<Polymesh_c> CreatePolymeshFromPolygonsAndSegments(const std::vector<PolygonWithHoles_c>& polygons,
                                                                  const std::vector<PolymeshFlaggedSegment_t>& segments) {
    PolymeshData_t data = MergePolygonVertices(polygons);
    if (!segments.empty()) data.edges = MakeEdgesFromSegments(segments, data.vertices);
    return build(std::move(data));
}

std::unique_ptr<Polymesh_c> CreatePolymeshFromOuterLoops(const std::vector<Polygon_c>& loops) {
    std::vector<PolygonWithHoles_c> polygons;
    for (const Polygon_c& loop : loops) polygons.push_back({loop, {}});
    return CreatePolymeshFromPolygons(polygons);
}

// Slides each point along the direction onto two planes, both at right angles to the axis that the
// direction follows most, and spans a quadrilateral between neighbours. Null when a point does not
// reach a plane or when fewer than two points remain.
std::unique_ptr<Polymesh_c> SweepPolylineToPolymesh(const std::vector<Vector_c>& polyline, const Vector_c& direction,
                                                    const Vector_c planePoints[2]) {
    if (polyline.size() < 2) return nullptr;
    constexpr Vector_c axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    const Vector_c& axis = axes[geo_dominant_axis(direction)];
    Vector_c along = direction;
    geoSetLength(along, 1000);

    constexpr double radius = 0.1, lengthTolerance = 3.16227766;
    std::vector<Vector_c> bottom, top;
    for (size_t i = 0; i < polyline.size(); ++i) {
        const Vector_c& point = polyline[i];
        // A point on the sweep line of its predecessor would give a face without width. Sweeping
        // along z, (0, 0, 5) after (0, 0, 0) is dropped.
        if (i > 0 && geo_point_within_line_radius(polyline[i - 1], polyline[i - 1] + along, point, radius)) continue;
        Vector_c ends[2];
        for (int plane = 0; plane < 2; ++plane)
            if (!geo_line_plane_intersection_snap(ends[plane], point, point + along, planePoints[plane], axis, nullptr, lengthTolerance,
                                                  radius))
                return nullptr;
        const size_t n = bottom.size();
        // The last point goes when it lies on the line from the one before it to the new one: of
        // bottoms at x = 0, 2 and 5 on one line, 2 is removed and one face spans the whole. The
        // top loses its point too, since both lists must stay equally long.
        if (n >= 2 && geo_point_within_line_radius(bottom[n - 2], ends[0], bottom[n - 1], radius)) {
            bottom.pop_back();
            top.pop_back();
        }
        bottom.push_back(ends[0]);
        top.push_back(ends[1]);
    }

    const uint32_t n = static_cast<uint32_t>(bottom.size());
    std::vector<PolymeshLoop_t> loops;
    // Top point i gets the index n + i once the lists are joined. For n = 3 the loops are {0, 1,
    // 4, 3} and {1, 2, 5, 4}. A single point gives no loop, and a mesh without faces is refused.
    for (uint32_t i = 0; i + 1 < n; ++i) loops.push_back({i, i + 1, n + i + 1, n + i});
    bottom.insert(bottom.end(), top.begin(), top.end());
    return CreatePolymeshFromLoops(bottom, loops, GetPolymeshTolerance());
}

// Merges across all polygons at once, so that neighbouring faces share the vertices on their
// common edges. The second pass must visit the loops exactly as the first did: outer loop, then
// holes, polygon by polygon.
PolymeshData_t MergePolygonVertices(const std::vector<PolygonWithHoles_c>& polygons) {
    std::vector<Vector_c> points;
    const auto collect = [&](const Polygon_c& loop) { points.insert(points.end(), loop.points.begin(), loop.points.end()); };
    for (const PolygonWithHoles_c& polygon : polygons) {
        collect(polygon.outer);
        std::ranges::for_each(polygon.holes, collect);
    }
    MergedPoints_t merged = mergePoints(points, GetPolymeshTolerance());

    PolymeshData_t data{std::move(merged.vertices), {}, {}};
    auto next = merged.vertexOf.begin();  // the loops come in the order in which their points were collected
    const auto take = [&](const Polygon_c& loop) {
        // Hands out the old position and moves on by the length of the loop: after an outer loop
        // of 4 points, a hole of 3 takes the entries 4 to 6.
        const auto first = std::exchange(next, next + static_cast<std::ptrdiff_t>(loop.points.size()));
        return PolymeshLoop_t(first, next);
    };
    for (const PolygonWithHoles_c& polygon : polygons) {
        PolymeshFace_t& face = data.faces.emplace_back(PolymeshFace_t{take(polygon.outer), {}});
        for (const Polygon_c& hole : polygon.holes) face.innerLoops.push_back(take(hole));
    }
    return data;
}

PolymeshData_t MergeDuplicateVertices(const std::vector<Vector_c>& vertices, const std::vector<PolymeshFace_t>& faces,
                                      const std::vector<PolymeshEdge_t>& edges, double tolerance) {
    const MergedPoints_t merged = mergePoints(vertices, tolerance);
    const auto move = [&](uint32_t& index) {
        // An invalid index has no entry in vertexOf. The largest value keeps it invalid, so that
        // the constructor still refuses it.
        index = index < vertices.size() ? merged.vertexOf[index] : std::numeric_limits<uint32_t>::max();
    };
    PolymeshData_t data{merged.vertices, faces, edges};
    for (PolymeshFace_t& face : data.faces) {
        std::ranges::for_each(face.outerLoop, move);
        for (PolymeshLoop_t& loop : face.innerLoops) std::ranges::for_each(loop, move);
    }
    for (PolymeshEdge_t& edge : data.edges) {
        move(edge.first);
        move(edge.second);
    }
    return data;
}

// Works in two passes: first polygons of one plane are brought together, then the row is cut into
// groups wherever two neighbours do not belong together. The groups hold copies of the polygons.
std::vector<std::vector<PolygonWithHoles_c>> GroupCoplanarPolygons(const std::vector<PolygonWithHoles_c>& polygons,
                                                                   geoCoplanarGrouping_e mode) {
    std::vector<Plane_t> planes;
    for (const PolygonWithHoles_c& polygon : polygons) planes.push_back(planeOf(polygon));
    // Moves all polygons in the plane of the first one right behind it and goes on after them:
    // planes A, B, A, C, B become A, A, B, B, C. The order within a plane stays that of the input.
    for (auto first = planes.begin(); first != planes.end();)
        first =
            std::stable_partition(first + 1, planes.end(), [plane = *first](const Plane_t& other) { return isSamePlane(plane, other); });

    // By plane, the plane alone decides. The other modes also ask for matching outlines, and
    // geoGroupByLoops for matching holes too.
    const auto belongTogether = [mode](const Plane_t& a, const Plane_t& b) {
        return isSamePlane(a, b) && (mode == geoGroupByPlane || LoopsMatch(a.polygon->outer.points, b.polygon->outer.points)) &&
               (mode != geoGroupByLoops || hasSameHoles(*a.polygon, *b.polygon));
    };
    std::vector<std::vector<PolygonWithHoles_c>> groups;
    for (size_t i = 0; i < planes.size(); ++i) {
        if (i == 0 || !belongTogether(planes[i - 1], planes[i])) groups.emplace_back();
        groups.back().push_back(*planes[i].polygon);
    }
    return groups;
}

std::vector<PolygonWithHoles_c> MergeCoplanarPolygons(const std::vector<PolygonWithHoles_c>& polygons) {
    std::vector<PolygonWithHoles_c> merged;
    for (const auto& group : GroupCoplanarPolygons(polygons)) {
        const std::vector<PolygonWithHoles_c> united = UniteCoplanarPolygons(group);
        // When the union yields nothing, the group goes on as it was, so that its polygons are not
        // lost.
        const auto& kept = united.empty() ? group : united;
        merged.insert(merged.end(), kept.begin(), kept.end());
    }
    return merged;
}

}  // namespace geometry
