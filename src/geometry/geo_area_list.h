#pragma once

// Plane regions with holes. A list holds areas, an area its outer loop and its holes, a loop a ring of vertices. Everything is decided in
// the XY plane; z is carried along and should be 0.
//
// - A list owns its areas, an area its loops, a loop its vertices.
// - New areas and loops come first in their chains; `pPrev` leads to the older ones. A cursor visits areas from the oldest on, and of
//   each the outer loop first.
// - A ring is entered at the vertex of the last point that was added: p1 … pn read back as pn, p1 … p(n-1).
// - Outer loops are counter-clockwise, holes clockwise; what a Boolean operation subtracts is built the other way round.
// - Extrema hold after geo_area_list_update_extrema; the functions that build lists leave that to their caller.

#include <memory>
#include <vector>

#include "geometry/geo_matrix.h"

struct geo_area_a;
struct geo_loop_a;

struct geo_vertex_a {
    int type = 1;
    geo_loop_a* pLoop = nullptr;
    Vector_c point;
    geo_vertex_a *pNext = nullptr, *pPrev = nullptr;
    // Scratch of a Boolean operation, else 0
    geo_vertex_a* pNeighbour = nullptr;  // the vertex of the other operand at the same place
    int Going = 0;                       // the edge from here runs 1 inside the other operand, 2 along its edge, 3 outside
    int Taken = 0;
};

struct geo_loop_a {
    int Type = 1;
    geo_vertex_a* pPolygon = nullptr;
    geo_area_a* pArea = nullptr;
    geo_loop_a *pNext = nullptr, *pPrev = nullptr;

    geo_loop_a() = default;
    geo_loop_a(const geo_loop_a&) = delete;
    geo_loop_a& operator=(const geo_loop_a&) = delete;
    ~geo_loop_a();
};

struct geo_area_a {
    geo_loop_a *pOuterLoop = nullptr, *pLoops = nullptr;  // the outer loop is one of the loops
    geo_area_a *pNext = nullptr, *pPrev = nullptr;
    Vector_c min, max;

    geo_area_a() = default;
    geo_area_a(const geo_area_a&) = delete;
    geo_area_a& operator=(const geo_area_a&) = delete;
    ~geo_area_a();
};

struct geo_area_list_a {
    geo_area_a* pAreas = nullptr;
    Vector_c min, max;

    geo_area_list_a() = default;
    geo_area_list_a(const geo_area_list_a&) = delete;
    geo_area_list_a& operator=(const geo_area_list_a&) = delete;
    ~geo_area_list_a();
};

using geoAreaList_t = std::unique_ptr<geo_area_list_a>;
using geoArea_t = std::unique_ptr<geo_area_a>;

// Building
inline geoAreaList_t geo_area_list_new() { return std::make_unique<geo_area_list_a>(); }
inline void geo_area_list_release(geoAreaList_t& list) { list.reset(); }
geo_area_a* geo_area_new(geo_area_list_a&);
geo_area_a* geoAddArea(geo_area_list_a&, geoArea_t);
geo_loop_a* geo_loop_new(geo_area_a&, bool inner, int type = 1);
geo_vertex_a* geoAppendVertex(geo_loop_a&, const Vector_c& point, int type = 1);
geo_vertex_a* geo_loop_fill(geo_loop_a&, int n, const Vector_c* points);  // the last vertex; null when there is none
geo_vertex_a* geo_loop_fill_reversed(geo_loop_a&, int n, const Vector_c* points);
inline bool geo_loop_add_points(geo_loop_a& loop, int n, const Vector_c* points) { return geo_loop_fill(loop, n, points); }
geoAreaList_t geo_area_list_from_polygon(int n, const Vector_c* points);
geoAreaList_t geo_area_list_from_polygon_reversed(int n, const Vector_c* points);
geoArea_t geo_area_copy(const geo_area_a&);  // with the same extrema
geoAreaList_t geo_area_list_from_area(geoArea_t);
bool geo_area_add_hole(geo_area_a&, geo_loop_a&);  // taken out of the area that it belonged to
// A new vertex, or the given one or its successor when it lies there.
geo_vertex_a* geo_vertex_insert_after(geo_vertex_a*, const Vector_c& point);
inline constexpr double geoSamePlace = 0.050123456;  // in x and in y
bool geoAtSamePlace(const Vector_c& a, const Vector_c& b);

// Reading
struct geo_area_cursor_a {
    const geo_area_list_a* pList = nullptr;
    geo_area_a* pArea = nullptr;  // null before the first step
    geo_loop_a* pLoop = nullptr;
};
inline geo_area_cursor_a geo_area_cursor_new(const geo_area_list_a* list) { return {list}; }
bool geo_area_cursor_next_area(geo_area_cursor_a&);
bool geo_area_cursor_next_loop(geo_area_cursor_a&, std::vector<Vector_c>& points);  // replaces the points; false: none are left
void geo_loop_to_points(std::vector<Vector_c>& points, const geo_loop_a&);

// Geometry
bool geo_area_update_extrema(geo_area_a&);            // of the outer loop; false without one
bool geo_area_list_update_extrema(geo_area_list_a&);  // false without an area
bool geo_area_list_get_extrema(geo_area_list_a&, geometry::Extrema_c& out);
void geo_area_list_transform(geo_area_list_a&, const geoMatrix4x3_t&);
void geo_area_list_move(geo_area_list_a&, const Vector_c& by);
double geo_loop_signed_area(const geo_loop_a&);
double geo_area_list_net_area(const geo_area_list_a&);  // without the holes
bool geo_loop_is_counter_clockwise(const geo_loop_a&);
// Every point lies inside the loop, or outside by no more than the tolerance. A loop without a plane has all points on its inner side.
bool geo_points_on_inner_side(int n, const Vector_c* points, int nLoop, const Vector_c* loop, double tolerance);
bool geo_point_in_area(const Vector_c& point, const geo_area_a&);  // what lies within geoSamePlace of a boundary is outside

// Outlines made fit for a list. True when 3 points or more are left.
bool geo_polygon_remove_duplicates(int& n, Vector_c* points);
bool geo_polygon_remove_collinear(int& n, Vector_c* points);
bool geo_polygon_clean(int& n, Vector_c* points);
