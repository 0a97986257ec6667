#include "geometry/geo_restored_boolean.h"

#include <algorithm>
#include <limits>
#include <numeric>

#include "geometry/geo_box_index.h"
#include "geometry/geo_distance.h"
#include "geometry/geo_line_plane.h"
#include "geometry/geo_offset.h"
#include "geometry/geo_polyboolean.h"

namespace geometry {

namespace {

struct Edge_t {
    Vector_c ends[2];
};

void forEachLoop(const geo_area_list_a* list, auto&& visit) {  // visit(points, inner); false skips the rest of the area
    std::vector<Vector_c> points;
    for (auto cursor = geo_area_cursor_new(list); geo_area_cursor_next_area(cursor);)
        for (bool inner = false; geo_area_cursor_next_loop(cursor, points) && visit(points, inner);) inner = true;
}

class InputEdges_c {
public:
    InputEdges_c(const geo_area_list_a* a, const geo_area_list_a* b, double tolerance)
        : tolerance(tolerance), edges(Collect(a, b)), index(BoxesOf(edges)) {}

    Vector_c Restore(const Vector_c& point) const {
        const std::vector<uint32_t> near = index.FindAround(point, tolerance);
        const Vector_c* vertex = nullptr;
        double nearest = tolerance;
        for (const uint32_t i : near)
            for (const Vector_c& end : edges[i].ends)
                if (const double distance = Distance(end, point); distance < nearest) nearest = distance, vertex = &end;
        return vertex ? *vertex : PutOnEdges(point, near);
    }

private:
    static std::vector<Edge_t> Collect(const geo_area_list_a* a, const geo_area_list_a* b) {
        std::vector<Edge_t> edges;
        for (const geo_area_list_a* list : {a, b})
            forEachLoop(list, [&](const std::vector<Vector_c>& points, bool) {
                for (size_t i = 0; i + 1 < points.size(); ++i) edges.push_back({{points[i], points[i + 1]}});
                edges.push_back({{points.front(), points.back()}});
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

    Vector_c PutOnEdges(const Vector_c& point, const std::vector<uint32_t>& near) const {
        const Edge_t* first = nullptr;
        bool single = true;
        for (const uint32_t i : near) {
            const Edge_t& edge = edges[i];
            if (!(geo_point_segment_distance(edge.ends, point) < tolerance)) continue;
            if (!first) {
                first = &edge;
                continue;
            }
            single = false;
            // Edges that run nearly side by side cross far away, or nowhere: the point then belongs to another pair.
            Vector_c crossing;
            if (geo_line_intersect_line_in_plan(crossing, first->ends, edge.ends) && geo_distance_2d(crossing, point) < tolerance)
                return crossing;
        }
        Vector_c foot;
        return first && single && geo_project_point_to_line(&foot, first->ends[0], first->ends[1], point) ? foot : point;
    }

    double tolerance;
    std::vector<Edge_t> edges;
    geoBoxIndex_c index;
};

void removeRepeatedPoints(std::vector<Vector_c>& points) {  // the first of equal ones stays, wherever in the loop the others are
    constexpr double tolerance = 0.0001;
    std::vector<uint32_t> byX(points.size());
    std::iota(byX.begin(), byX.end(), 0u);
    std::ranges::sort(byX, {}, [&](uint32_t i) { return points[i].x; });
    std::vector<bool> repeated(points.size());
    for (size_t i = 0; i < byX.size(); ++i) {
        const Vector_c& p = points[byX[i]];
        for (size_t j = i + 1; j < byX.size() && points[byX[j]].x - p.x < tolerance; ++j) {
            const Vector_c& q = points[byX[j]];
            if (std::abs(q.y - p.y) < tolerance && std::abs(q.z - p.z) < tolerance) repeated[std::max(byX[i], byX[j])] = true;
        }
    }
    size_t kept = 0;
    for (size_t i = 0; i < points.size(); ++i)
        if (!repeated[i]) points[kept++] = points[i];
    points.resize(kept);
}

}  // namespace

geoAreaList_t RestoreInputVertices(const geo_area_list_a* a, const geo_area_list_a* b, const geo_area_list_a* kitResult, double tolerance) {
    if (!kitResult) return nullptr;
    const InputEdges_c input(a, b, tolerance);
    geoAreaList_t out = geo_area_list_new();
    geo_area_a* area = nullptr;
    forEachLoop(kitResult, [&](std::vector<Vector_c>& points, bool inner) {
        for (Vector_c& p : points) p = input.Restore(p);
        removeRepeatedPoints(points);
        if (points.size() < 3) return inner;  // without its outline an area is gone
        if (!inner) area = geo_area_new(*out);
        return geo_loop_add_points(*geo_loop_new(*area, inner), static_cast<int>(points.size()), points.data());
    });
    if (!geo_area_list_update_extrema(*out)) out.reset();
    return out;
}

bool AreaListBooleanByPolyBooleanRestored(geo_area_list_a* a, geo_area_list_a* b, geoAreaList_t& out, double tolerance, int operation) {
    geoAreaList_t result;
    if (!AreaListBooleanByPolyBoolean(a, b, result, operation)) return false;
    if (result) out = RestoreInputVertices(a, b, result.get(), tolerance);
    return true;
}

bool IntersectAreaListsByPolyBoolean(geoAreaList_t& a, geoAreaList_t& b, double tolerance) {
    geoAreaList_t result;
    if (AreaListBooleanByPolyBoolean(a.get(), b.get(), result, geoIntersection)) {
        b = RestoreInputVertices(a.get(), b.get(), result.get(), tolerance);
        return true;
    }
    if (!AreaListBoolean(a, b, result, geoIntersection)) return false;
    b = std::move(result);
    return true;
}

bool UniteIntoAreaListByPolyBoolean(geo_area_list_a* addend, geoAreaList_t& accumulator, double tolerance) {
    if (!addend) return false;
    geoAreaList_t result;
    if (AreaListBooleanByPolyBoolean(addend, accumulator.get(), result, geoUnion)) {
        accumulator = RestoreInputVertices(addend, accumulator.get(), result.get(), tolerance);
        return true;
    }
    forEachLoop(addend, [&](const std::vector<Vector_c>& points, bool inner) {
        geo_area_list_add_polygon(accumulator, static_cast<int>(points.size()), points.data(), inner ? geoDifference : geoUnion);
        return true;
    });
    return true;
}

void AddPolygonToAreaList(const PolygonWithHoles_c& polygon, geo_area_list_a& list) {
    geo_area_a* area = geo_area_new(list);
    const auto add = [area](const Polygon_c& loop, bool inner) {
        geo_loop_add_points(*geo_loop_new(*area, inner), static_cast<int>(loop.points.size()), loop.points.data());
    };
    add(polygon.outer, false);
    for (const Polygon_c& hole : polygon.holes) add(hole, true);
}

std::vector<PolygonWithHoles_c> AreaListToPolygons(const geo_area_list_a* list) {
    std::vector<PolygonWithHoles_c> polygons;
    forEachLoop(list, [&](const std::vector<Vector_c>& points, bool inner) {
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
    Vector_c y = Cross(normal, edge);
    if (!geoSetLength(normal) || !geoSetLength(y)) return {};
    const geoTransformation_t plane = CoordinateSystem(first.points.front(), Cross(y, normal), y);

    constexpr double tolerance = 0.25;
    geoAreaList_t united = geo_area_list_new(), others = geo_area_list_new();
    AddPolygonToAreaList(polygons.front(), *united);
    for (auto polygon = polygons.begin() + 1; polygon != polygons.end(); ++polygon)
        if (polygon->outer.points.size() >= 3) AddPolygonToAreaList(*polygon, *others);
    geo_area_list_transform(*united, plane.toLocal);
    geo_area_list_transform(*others, plane.toLocal);
    UniteIntoAreaListByPolyBoolean(others.get(), united, tolerance);
    if (!united) return {};
    geo_area_list_transform(*united, plane.toGlobal);
    return AreaListToPolygons(united.get());
}

}  // namespace geometry
