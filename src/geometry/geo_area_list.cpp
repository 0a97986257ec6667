/*
 * Builds, copies, moves and measures areas made of loops of points, and tidies plain point arrays.
 * A list owns its areas, an area its loops and a loop its vertices, so deleting the list frees
 * them all. Areas and loops hang in chains whose head is the newest entry, with pPrev leading to
 * older ones; the vertices of a loop form a closed ring. Bounds are stored values: adding areas,
 * loops or vertices leaves them as they are, until one of the update calls or a transform renews
 * them.
 */
#include "geometry/geo_area_list.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "geometry/geo_offset.h"
#include "geometry/geo_polygon.h"

geo_loop_a::~geo_loop_a() {
    if (!pPolygon) return;
    // Opens the ring at its end, or the walk would come back to vertices already deleted. A single
    // vertex is its own neighbour, and this sets its own pNext to null.
    pPolygon->pPrev->pNext = nullptr;
    for (geo_vertex_a* vertex = pPolygon; vertex;) delete std::exchange(vertex, vertex->pNext);
}

geo_area_a::~geo_area_a() {
    while (pLoops) delete std::exchange(pLoops, pLoops->pPrev);
}

geo_area_list_a::~geo_area_list_a() {
    while (pAreas) delete std::exchange(pAreas, pAreas->pPrev);
}

geo_area_a* geo_area_new(geo_area_list_a& list) { return geoAddArea(list, std::make_unique<geo_area_a>()); }

// Takes ownership; the pointer returned stays valid only as long as the list keeps the area.
geo_area_a* geoAddArea(geo_area_list_a& list, geoArea_t owned) {
    geo_area_a* area = owned.release();
    area->pNext = nullptr;
    area->pPrev = list.pAreas;
    if (list.pAreas) list.pAreas->pNext = area;
    return list.pAreas = area;
}

namespace {

void linkLoop(geo_area_a& area, geo_loop_a* loop) {
    loop->pArea = &area;
    loop->pNext = nullptr;
    loop->pPrev = area.pLoops;
    if (area.pLoops) area.pLoops->pNext = loop;
    area.pLoops = loop;
}

// `before` must already be in a ring. Its old successor is read into the new vertex before the
// link to it is overwritten; in a ring of one, `before` is that successor too.
geo_vertex_a* linkVertex(geo_vertex_a* vertex, geo_vertex_a* before) {
    vertex->pPrev = before;
    vertex->pNext = before->pNext;
    vertex->pNext->pPrev = before->pNext = vertex;
    return vertex;
}

template <class Visit>
void forEachLoop(const geo_area_list_a& list, Visit visit) {
    for (const geo_area_a* area = list.pAreas; area; area = area->pPrev)
        for (geo_loop_a* loop = area->pLoops; loop; loop = loop->pPrev) visit(*loop);
}

}  // namespace

// The area owns the loop. A second outer loop takes over pOuterLoop, while the first stays in the
// chain and from then on counts like an inner one.
geo_loop_a* geo_loop_new(geo_area_a& area, bool inner, int type) {
    auto* loop = new geo_loop_a;
    loop->Type = type;
    linkLoop(area, loop);
    if (!inner) area.pOuterLoop = loop;
    return loop;
}

// pPolygon moves to the vertex just added, and its successor is the first one. A loop filled with
// A, B, C is therefore read back as C, A, B.
geo_vertex_a* geoAppendVertex(geo_loop_a& loop, const Vector_c& point, int type) {
    auto* vertex = new geo_vertex_a{type, &loop, point};
    if (loop.pPolygon)
        linkVertex(vertex, loop.pPolygon);
    else
        vertex->pNext = vertex->pPrev = vertex;
    return loop.pPolygon = vertex;
}

geo_vertex_a* geo_loop_fill(geo_loop_a& loop, int n, const Vector_c* points) {
    for (int i = 0; i < n; ++i) geoAppendVertex(loop, points[i]);
    return loop.pPolygon;
}

geo_vertex_a* geo_loop_fill_reversed(geo_loop_a& loop, int n, const Vector_c* points) {
    while (n > 0) geoAppendVertex(loop, points[--n]);
    return loop.pPolygon;
}

geoAreaList_t geo_area_list_from_polygon(int n, const Vector_c* points) {
    geoAreaList_t list = geo_area_list_new();
    geo_loop_fill(*geo_loop_new(*geo_area_new(*list), false), n, points);
    return list;
}

geoAreaList_t geo_area_list_from_polygon_reversed(int n, const Vector_c* points) {
    geoAreaList_t list = geo_area_list_new();
    geo_loop_fill_reversed(*geo_loop_new(*geo_area_new(*list), false), n, points);
    return list;
}

// Keeps the cyclic order of the points but not the entry: a loop read as C, A, B is read from its
// copy as B, C, A. The chain of loops is reversed as well. Types of loops and vertices aren't
// carried over, and the bounds are copied, not worked out again.
geoArea_t geo_area_copy(const geo_area_a& area) {
    auto copy = std::make_unique<geo_area_a>();
    std::vector<Vector_c> points;
    for (const geo_loop_a* loop = area.pLoops; loop; loop = loop->pPrev) {
        geo_loop_to_points(points, *loop);
        geo_loop_fill(*geo_loop_new(*copy, loop != area.pOuterLoop), static_cast<int>(points.size()), points.data());
    }
    copy->min = area.min;
    copy->max = area.max;
    return copy;
}

geoAreaList_t geo_area_list_from_area(geoArea_t area) {
    geoAreaList_t list = geo_area_list_new();
    geoAddArea(*list, std::move(area));
    return list;
}

// Moves the loop out of the area it belonged to, so that it never has two owners. If it was the
// outer loop there, that area is left without one.
bool geo_area_add_hole(geo_area_a& area, geo_loop_a& loop) {
    if (geo_area_a* from = loop.pArea) {
        if (loop.pNext) loop.pNext->pPrev = loop.pPrev;
        if (loop.pPrev) loop.pPrev->pNext = loop.pNext;
        if (from->pLoops == &loop) from->pLoops = loop.pPrev;
        if (from->pOuterLoop == &loop) from->pOuterLoop = nullptr;
    }
    linkLoop(area, &loop);
    return true;
}

// Compares x and y only; points above each other count as the same place.
bool geoAtSamePlace(const Vector_c& a, const Vector_c& b) {
    return std::abs(a.x - b.x) < geoSamePlace && std::abs(a.y - b.y) < geoSamePlace;
}

// May return a vertex that was there before, when the point coincides with this one or the next,
// so the caller can't take the result for a new one. A new vertex inherits type and loop from its
// predecessor.
geo_vertex_a* geo_vertex_insert_after(geo_vertex_a* vertex, const Vector_c& point) {
    if (geoAtSamePlace(vertex->point, point)) return vertex;
    if (geoAtSamePlace(vertex->pNext->point, point)) return vertex->pNext;
    return linkVertex(new geo_vertex_a{vertex->type, vertex->pLoop, point}, vertex);
}

// Steps from the oldest area to the newest, against the direction of the other walks here. Resets
// the loop, so that the loops of each area start with its outer one.
bool geo_area_cursor_next_area(geo_area_cursor_a& cursor) {
    cursor.pLoop = nullptr;
    if (cursor.pArea) {
        cursor.pArea = cursor.pArea->pNext;
    } else if (cursor.pList) {
        cursor.pArea = cursor.pList->pAreas;
        while (cursor.pArea && cursor.pArea->pPrev) cursor.pArea = cursor.pArea->pPrev;
    }
    if (!cursor.pArea) cursor.pList = nullptr;  // a further step doesn't begin again
    return cursor.pArea;
}

bool geo_area_cursor_next_loop(geo_area_cursor_a& cursor, std::vector<Vector_c>& points) {
    points.clear();
    if (!cursor.pArea) return false;
    geo_loop_a* const outer = cursor.pArea->pOuterLoop;
    // The outer loop first, then the chain from its head. With the outer loop O and holes H1 and
    // H2 added in this order, the steps give O, H2, H1; the next reaches O again, skips it below
    // and ends.
    geo_loop_a* next = !cursor.pLoop && outer ? outer : !cursor.pLoop || cursor.pLoop == outer ? cursor.pArea->pLoops : cursor.pLoop->pPrev;
    if (cursor.pLoop || !outer)
        while (next && next == outer) next = next->pPrev;
    if (!next) return false;
    cursor.pLoop = next;
    geo_loop_to_points(points, *next);
    return true;
}

// Starts at pPolygon and doesn't repeat the first point at the end. An empty loop gives no points.
void geo_loop_to_points(std::vector<Vector_c>& points, const geo_loop_a& loop) {
    points.clear();
    const geo_vertex_a* vertex = loop.pPolygon;
    if (vertex) do
            points.push_back(vertex->point);
        while ((vertex = vertex->pNext) != loop.pPolygon);
}

// Holes lie within the outer loop, so only that one is measured, with z taken as 0. Without outer
// points it returns false and leaves the old bounds.
bool geo_area_update_extrema(geo_area_a& area) {
    const geo_vertex_a* const entry = area.pOuterLoop ? area.pOuterLoop->pPolygon : nullptr;
    if (!entry) return false;
    geometry::Extrema_c box;
    const geo_vertex_a* vertex = entry;
    do box.Add(Vector_c{vertex->point.x, vertex->point.y, 0});
    while ((vertex = vertex->pNext) != entry);
    area.min = box.min;
    area.max = box.max;
    return true;
}

bool geo_area_list_update_extrema(geo_area_list_a& list) {
    geometry::Extrema_c box;
    for (geo_area_a* area = list.pAreas; area; area = area->pPrev)
        if (geo_area_update_extrema(*area)) box.Add({area->min, area->max});
    if (!box.IsEmpty()) {
        list.min = box.min;
        list.max = box.max;
    }
    // Tells whether there are areas at all, not whether bounds were found: if none has outer
    // points, min and max keep their old values.
    return list.pAreas;
}

bool geo_area_list_get_extrema(geo_area_list_a& list, geometry::Extrema_c& out) {
    const bool any = geo_area_list_update_extrema(list);
    out = {list.min, list.max};
    return any;
}

void geo_area_list_transform(geo_area_list_a& list, const geoMatrix4x3_t& matrix) {
    forEachLoop(list, [&](geo_loop_a& loop) {
        geo_vertex_a* vertex = loop.pPolygon;
        if (vertex) do
                vertex->point = geometry::TransformPoint(matrix, vertex->point);
            while ((vertex = vertex->pNext) != loop.pPolygon);
    });
    geo_area_list_update_extrema(list);
}

void geo_area_list_move(geo_area_list_a& list, const Vector_c& by) {
    geoMatrix4x3_t matrix;
    matrix.t = by;
    geo_area_list_transform(list, matrix);
}

double geo_loop_signed_area(const geo_loop_a& loop) {
    if (!loop.pPolygon) return 0;
    const Vector_c origin = loop.pPolygon->point;  // far from the global one the products would swallow the area
    double doubled = 0;
    // A fan of triangles around the first vertex, whose own edges add nothing. For 4,3 0,0 4,0 the
    // single product is 12, giving an area of 6, positive for counter-clockwise.
    for (const geo_vertex_a* v = loop.pPolygon->pNext; v != loop.pPolygon; v = v->pNext) {
        const Vector_c a = v->point - origin, b = v->pNext->point - origin;
        doubled += a.x * b.y - a.y * b.x;
    }
    return doubled / 2;
}

// Holes are subtracted only if they run against the outer loop: 100 x 100 counter-clockwise with a
// clockwise 20 x 20 gives 9600.
double geo_area_list_net_area(const geo_area_list_a& list) {
    double sum = 0;
    forEachLoop(list, [&](const geo_loop_a& loop) { sum += geo_loop_signed_area(loop); });
    return sum;
}

bool geo_loop_is_counter_clockwise(const geo_loop_a& loop) { return geo_loop_signed_area(loop) > 0; }

bool geo_points_on_inner_side(int n, const Vector_c* points, int nLoop, const Vector_c* loop, double tolerance) {
    Vector_c normal;
    // A loop without a normal rules no point out, and neither does an empty list of points.
    if (!geo_polygon_normal(nLoop, loop, normal)) return true;
    return std::all_of(points, points + std::max(n, 0),
                       [&](const Vector_c& point) { return geo_point_polygon_signed_distance(point, nLoop, loop, normal) >= -tolerance; });
}

bool geo_point_in_area(const Vector_c& point, const geo_area_a& area) {
    std::vector<Vector_c> points;
    const auto isInside = [&](const geo_loop_a& loop, double tolerance) {
        geo_loop_to_points(points, loop);
        return geo_points_on_inner_side(1, &point, static_cast<int>(points.size()), points.data(), tolerance);
    };
    // The tolerances differ in sign so that borders don't belong to the area: a point must lie
    // inside the outer loop by at least geoSamePlace, and one that close to a hole counts as in
    // it.
    if (!area.pOuterLoop || !isInside(*area.pOuterLoop, -geoSamePlace)) return false;
    for (const geo_loop_a* loop = area.pLoops; loop; loop = loop->pPrev)
        if (loop != area.pOuterLoop && isInside(*loop, geoSamePlace)) return false;
    return true;
}

bool geo_polygon_remove_duplicates(int& n, Vector_c* points) {
    constexpr double near = 0.1052592576;
    const auto same = [](const Vector_c& a, const Vector_c& b) { return std::abs(a.x - b.x) < near && std::abs(a.y - b.y) < near; };
    if (n < 1) return false;
    int kept = 1;
    Vector_c previous = points[0];  // in the list as it was
    for (int i = 1; i < n; ++i) {
        const Vector_c point = points[i];
        // Compares with the neighbour in the input, not with the last point kept, so a chain of
        // small steps shrinks to its first point: x = 0, 0.08, 0.16, 0.24 leaves only 0.
        if (!same(point, previous)) points[kept++] = point;
        previous = point;
    }
    // The ring closes from the last point to the first, so a repeated start is dropped too.
    if (kept > 1 && same(points[kept - 1], points[0])) --kept;
    return (n = kept) >= 3;
}

bool geo_polygon_remove_collinear(int& n, Vector_c* points) {
    if (n < 3) return false;
    const auto collinear = [](const Vector_c& a, const Vector_c& b, const Vector_c& c) {
        // The root of twice the triangle's area, so the limit depends on the lengths as well as on
        // the bend.
        return std::sqrt(std::abs((c.x - a.x) * (b.y - a.y) - (c.y - a.y) * (b.x - a.x))) < 0.01000123456;
    };
    int kept = 2;  // the last two of them are the first two of the triple
    for (int i = 2; i < n; ++i) {
        // Drops the middle point of the triple by writing the new one over it. From 0,0 5,0 10,0
        // 10,10 the point 5,0 goes and three are left.
        if (collinear(points[kept - 2], points[kept - 1], points[i])) --kept;
        points[kept++] = points[i];
    }
    if (kept > 2 && collinear(points[kept - 2], points[kept - 1], points[0])) --kept;
    // The first point may itself lie in the middle of an edge, as 5,0 between 0,0 and 10,0; the
    // rest then moves down by one place.
    if (kept > 2 && collinear(points[kept - 1], points[0], points[1])) std::copy(points + 1, points + kept--, points);
    return (n = kept) >= 3;
}

bool geo_polygon_clean(int& n, Vector_c* points) {
    // The result can be ignored: n is already updated, and with fewer than three points left the
    // next call returns false.
    geo_polygon_remove_duplicates(n, points);
    return geo_polygon_remove_collinear(n, points);
}
