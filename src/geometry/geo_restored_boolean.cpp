/*
 * Runs area-list Booleans through the polygon kit and then moves the vertices of the result back
 * onto the input corners or edges they came from, since the kit rounds to a grid. A call goes to
 * combine, which asks the kit, settles the tolerance and hands the result to RestoreInputVertices;
 * there InputEdges_c looks up the input edges around a point, and loops that have collapsed are
 * dropped. Intersection and union turn to AreaListBoolean when the kit refuses. The union of
 * coplanar polygons moves them into a common plane, unites them as area lists and moves the result
 * back.
 */
#include "geometry/geo_restored_boolean.h"

#include <algorithm>

#include "geometry/geo_box_index.h"
#include "geometry/geo_distance.h"
#include "geometry/geo_line_plane.h"
#include "geometry/geo_offset.h"
#include "geometry/geo_polyboolean.h"
#include "geometry/geo_polygon.h"
#include "geometry/geo_polymesh_checks.h"

namespace geometry {

namespace {

struct Edge_t {
    Vector_c ends[2];
};

void forEachLoop(const geo_area_list_a* list, auto&& visit) {  // visit(points, inner); false skips the rest of the area
    // One buffer serves all loops, so a visitor may change the points freely but must copy those
    // it wants to keep.
    std::vector<Vector_c> points;
    for (auto cursor = geo_area_cursor_new(list); geo_area_cursor_next_area(cursor);)
        for (bool inner = false; geo_area_cursor_next_loop(cursor, points) && visit(points, inner);) inner = true;
}

class InputEdges_c {
public:
    InputEdges_c(const geo_area_list_a* a, const geo_area_list_a* b, double tolerance)
        : tolerance(tolerance), edges(Collect(a, b)), index(BoxesOf(edges)) {}

    // Corners win over edges: only when no edge end is nearer than the tolerance is the point put
    // on the edges. With a tolerance of 0.25 and ends at 0.2 and 0.1 from the point, the first is
    // taken and then replaced by the second. An end at exactly 0.25 does not count.
    Vector_c Restore(const Vector_c& point) const {
        const std::vector<uint32_t> near = index.FindAround(point, tolerance);
        const Vector_c* vertex = nullptr;
        double nearest = tolerance;
        for (const uint32_t i : near)
            for (const Vector_c& end : edges[i].ends)
                if (const double distance = Distance(end, point); distance < nearest) {
                    nearest = distance;
                    vertex = &end;
                }
        return vertex ? *vertex : PutOnEdges(point, near);
    }

private:
    // The edge from the last point to the first is added apart, because the loops come without it.
    // Without that edge, vertices on the closing side would find nothing to return to.
    static std::vector<Edge_t> Collect(const geo_area_list_a* a, const geo_area_list_a* b) {
        std::vector<Edge_t> edges;
        for (const geo_area_list_a* list : {a, b})
            forEachLoop(list, [&](const std::vector<Vector_c>& points, bool) {
                for (size_t i = 0; i + 1 < points.size(); ++i) edges.push_back({{points[i], points[i + 1]}});
                if (!points.empty()) edges.push_back({{points.front(), points.back()}});
                return true;
            });
        return edges;
    }

    static std::vector<Extrema_c> BoxesOf(const std::vector<Edge_t>& edges) {
        std::vector<Extrema_c> boxes(edges.size());
        for (size_t i = 0; i < edges.size(); ++i)
            for (const Vector_c& end : edges[i].ends) boxes[i].Add(end);
        return boxes;
    }

    // The first edge within the tolerance is the partner for the later ones. If one of them
    // crosses it near the point, the point was such a crossing and gets its exact place: for edges
    // along the x and y axes, (0.1, 0.1) becomes (0, 0). Otherwise the point drops onto the line
    // of the first edge, and without a near edge it stays where it is.
    Vector_c PutOnEdges(const Vector_c& point, const std::vector<uint32_t>& near) const {
        const Edge_t* first = nullptr;
        for (const uint32_t i : near) {
            const Edge_t& edge = edges[i];
            if (!(geo_point_segment_distance(edge.ends, point) < tolerance)) continue;
            // Edges that run nearly side by side cross far away, or nowhere: the point then belongs to another pair.
            Vector_c crossing;
            if (first && geo_line_intersect_line_in_plan(crossing, first->ends, edge.ends) && geo_distance_2d(crossing, point) < tolerance)
                return crossing;
            if (!first) first = &edge;
        }
        Vector_c foot;
        return first && geo_project_point_to_line(&foot, first->ends[0], first->ends[1], point) ? foot : point;
    }

    // Members are initialised in this order, and the index is built from the edges, so the edges
    // must stay declared before it.
    double tolerance;
    std::vector<Edge_t> edges;
    geoBoxIndex_c index;
};

// Points that have come to lie on their neighbours go, and so do the tips of what has become a line. A loop may still touch itself in a
// corner: that one belongs to it twice.
void removeRepeatedPoints(std::vector<Vector_c>& points) {
    const auto isSame = [](const Vector_c& a, const Vector_c& b) { return CompareVertices(a, b, vertexOrderTolerance) == 0; };
    std::vector<Vector_c> kept;
    for (const Vector_c& p : points) {
        if (!kept.empty() && isSame(kept.back(), p)) continue;
        // The path went out to a tip and came back: A, B, C, B, D loses C here and skips the
        // second B, which leaves A, B, D.
        if (kept.size() > 1 && isSame(kept[kept.size() - 2], p))
            kept.pop_back();
        else
            kept.push_back(p);
    }
    size_t first = 0;  // the same across the seam
    // The ends of the list are neighbours too. In A, B, C, D, B the last point equals the second,
    // so A is a tip and is passed over; then the last B repeats the first one and goes, leaving B,
    // C, D. Two points are left at the least, which isSliver then rejects.
    while (kept.size() - first > 2) {
        if (isSame(kept.back(), kept[first]) || isSame(kept[kept.size() - 2], kept[first]))
            kept.pop_back();
        else if (isSame(kept.back(), kept[first + 1]))
            ++first;
        else
            break;
    }
    points.assign(kept.begin() + static_cast<std::ptrdiff_t>(first), kept.end());
}

bool isSliver(const std::vector<Vector_c>& loop) {  // narrower than the distance of points that are one
    if (loop.size() < 3) return true;
    double length = 0;
    // The perimeter, closing edge included, so that the limit grows with the loop: a long strip
    // needs more size than a short one to count as an area.
    for (size_t i = 0; i < loop.size(); ++i) length += Distance(loop[i], loop[(i + 1) % loop.size()]);
    return geo_polygon_normal_and_size(loop).size < length * vertexOrderTolerance;
}

// Lets a Boolean work on a list that the caller only lends as const. Null gives null.
geoAreaList_t copyOf(const geo_area_list_a* list) {
    if (!list) return nullptr;
    geoAreaList_t copy = geo_area_list_new();
    for (auto cursor = geo_area_cursor_new(list); geo_area_cursor_next_area(cursor);) geoAddArea(*copy, geo_area_copy(*cursor.pArea));
    geo_area_list_update_extrema(*copy);
    return copy;
}

// The kit's result with the vertices put back. Over 200 m its grid is coarser than the tolerance.
bool combine(geo_area_list_a* a, geo_area_list_a* b, geoAreaList_t& out, double tolerance, int operation) {
    // False means that the kit refused, and then `out` is untouched. True with a null `out` means
    // an empty result.
    geoAreaList_t result;
    if (!AreaListBooleanByPolyBoolean(a, b, result, operation)) return false;
    constexpr double halfDiagonalOfACell = 0.71;
    PolyBooleanGrid_t grid;
    // Only the verdict counts here, the scaling itself is not used. On a coarse grid a vertex can
    // lie up to half a cell diagonal, about 0.707 for a cell of side 1, from its true place: a
    // tolerance of 0.25 is raised to 0.71, while one of 1 stays.
    if (!ComputePolyBooleanGridScaling(GetAreaListsExtrema(a, b), grid)) tolerance = std::max(tolerance, halfDiagonalOfACell);
    out = RestoreInputVertices(a, b, result.get(), tolerance);
    return true;
}

}  // namespace

geoAreaList_t RestoreInputVertices(const geo_area_list_a* a, const geo_area_list_a* b, const geo_area_list_a* kitResult, double tolerance) {
    if (!kitResult) return nullptr;
    const InputEdges_c input(a, b, tolerance);
    geoAreaList_t out = geo_area_list_new();
    geo_area_a* area = nullptr;
    // An outline sets `area`, and the holes that follow are added to it. The cleaning comes after
    // the restoring, as it is the restoring that makes neighbours coincide.
    forEachLoop(kitResult, [&](std::vector<Vector_c>& points, bool inner) {
        for (Vector_c& p : points) p = input.Restore(p);
        removeRepeatedPoints(points);
        // For an outline this returns false, so its holes are skipped and never land in the
        // previous area; for a hole it returns true and the next hole has its turn.
        if (isSliver(points)) return inner;  // without its outline an area is gone
        if (!inner) area = geo_area_new(*out);
        return geo_loop_add_points(*geo_loop_new(*area, inner), static_cast<int>(points.size()), points.data());
    });
    if (!geo_area_list_update_extrema(*out)) out.reset();
    return out;
}

bool AreaListBooleanByPolyBooleanRestored(geo_area_list_a* a, geo_area_list_a* b, geoAreaList_t& out, double tolerance, int operation) {
    geoAreaList_t result;
    if (!combine(a, b, result, tolerance, operation)) return false;
    if (result) out = std::move(result);
    return true;
}

bool IntersectAreaListsByPolyBoolean(const geoAreaList_t& a, geoAreaList_t& b, double tolerance) {
    geoAreaList_t result;
    if (!combine(a.get(), b.get(), result, tolerance, geoIntersection)) {
        // The list `a` belongs to the caller and must survive, so the library's Boolean works on a
        // copy.
        geoAreaList_t copy = copyOf(a.get());
        if (!AreaListBoolean(copy, b, result, geoIntersection) && b) return false;  // without a common part it takes b and says false
    }
    b = std::move(result);
    return true;
}

// The kit gets the whole addend at once. The fallback goes area by area and updates the
// accumulator after each, so a false from there can leave it with some areas already added.
bool UniteIntoAreaListByPolyBoolean(geo_area_list_a* addend, geoAreaList_t& accumulator, double tolerance) {
    if (!addend) return false;
    if (geoAreaList_t result; combine(addend, accumulator.get(), result, tolerance, geoUnion)) {
        accumulator = std::move(result);
        return true;
    }
    // An area gets its holes before it is added: they must not take away what is there already.
    std::vector<Vector_c> points;
    for (auto cursor = geo_area_cursor_new(addend); geo_area_cursor_next_area(cursor);) {
        geoAreaList_t area, united;
        // The first loop of an area is its outline and is united into the empty list; the loops
        // after it are holes and are subtracted.
        for (int operation = geoUnion; geo_area_cursor_next_loop(cursor, points); operation = geoDifference)
            geo_area_list_add_polygon(area, static_cast<int>(points.size()), points.data(), operation);
        if (!area) continue;
        if (accumulator && (!AreaListBoolean(accumulator, area, united, geoUnion) || geo_boolean_status_get() == -1)) return false;
        // With a null accumulator no Boolean has run and `united` is null, so the area itself
        // becomes the accumulator.
        accumulator = std::move(united ? united : area);
    }
    return true;
}

// An outline of fewer than 3 points gives false before anything is added to the list; holes that
// short are left out without a sign.
bool AddPolygonToAreaList(const PolygonWithHoles_c& polygon, geo_area_list_a& list) {
    if (polygon.outer.points.size() < 3) return false;
    geo_area_a* area = geo_area_new(list);
    const auto add = [area](const Polygon_c& loop, bool inner) {
        if (loop.points.size() < 3) return;
        geo_loop_add_points(*geo_loop_new(*area, inner), static_cast<int>(loop.points.size()), loop.points.data());
    };
    add(polygon.outer, false);
    for (const Polygon_c& hole : polygon.holes) add(hole, true);
    return true;
}

std::vector<PolygonWithHoles_c> AreaListToPolygons(const geo_area_list_a* list) {
    std::vector<PolygonWithHoles_c> polygons;
    forEachLoop(list, [&](const std::vector<Vector_c>& points, bool inner) {
        // The first loop of an area always comes with `inner` false and starts a polygon, so
        // back() exists by the time a hole arrives.
        if (inner)
            polygons.back().holes.emplace_back(points);
        else
            polygons.push_back({Polygon_c(points), {}});
        return true;
    });
    return polygons;
}

std::vector<PolygonWithHoles_c> UniteCoplanarPolygons(const std::vector<PolygonWithHoles_c>& polygons) {
    if (polygons.empty() || polygons.front().outer.points.size() < 3) return {};
    if (polygons.size() == 1) return polygons;

    // The x axis runs along the first polygon's longest edge, the z axis along its normal: it is counter-clockwise there.
    const Polygon_c& first = polygons.front().outer;
    Vector_c edge, normal = first.normal;
    for (size_t i = 0; i < first.points.size(); ++i)
        if (const Vector_c next = first.points[(i + 1) % first.points.size()] - first.points[i]; Dot(next, next) > Dot(edge, edge))
            edge = next;
    // For a normal along z and an edge along x this gives y, and y cross normal gives x again: a
    // right-handed system. A zero normal or edge leaves no plane, hence the empty result.
    Vector_c y = Cross(normal, edge);
    if (!geoSetLength(normal) || !geoSetLength(y)) return {};
    const geoTransformation_t plane = CoordinateSystem(first.points.front(), Cross(y, normal), y);

    constexpr double tolerance = 0.25;
    // The first polygon is the accumulator and the others form one addend, so a single union
    // covers them all.
    geoAreaList_t united = geo_area_list_new(), others = geo_area_list_new();
    AddPolygonToAreaList(polygons.front(), *united);
    for (auto polygon = polygons.begin() + 1; polygon != polygons.end(); ++polygon) AddPolygonToAreaList(*polygon, *others);
    geo_area_list_transform(*united, plane.toLocal);
    geo_area_list_transform(*others, plane.toLocal);
    if (!UniteIntoAreaListByPolyBoolean(others.get(), united, tolerance) || !united) return {};
    geo_area_list_transform(*united, plane.toGlobal);
    return AreaListToPolygons(united.get());
}

}  // namespace geometry
