#pragma once

// Lists of points as wholes: compared, brought into place, measured, sorted.

#include <vector>

#include "base/tools/tool_array_template.h"
#include "geometry/geo_matrix.h"

using geoPointArray_t = toolArray_c<Vector_c>;

bool geo_point_array_contains(const Vector_c& point, const geoPointArray_t&, double tolerance);
// As many points, and each has a partner in the other array, in any order.
bool geo_point_arrays_match(const geoPointArray_t& a, const geoPointArray_t& b, double tolerance);
bool geo_point_array_lists_match(const toolArray_c<geoPointArray_t>& a, const toolArray_c<geoPointArray_t>& b, double tolerance);
bool geo_points_differ(int n, const Vector_c* a, const Vector_c* b);         // by more than 0.01; false without points
bool geo_points_differ_cyclic(int n, const Vector_c* a, const Vector_c* b);  // whichever point comes first; true without points

// The same shape, wherever it lies and however it is turned: both are compared in their canonical placement, which starts at the origin
// and runs along the x axis.
bool geo_point_arrays_congruent(const geoPointArray_t& a, const geoPointArray_t& b, double tolerance);
bool geo_point_array_to_canonical(geoPointArray_t&);  // false without points
bool geo_point_array_to_system(const Vector_c& origin, const Vector_c& x, const Vector_c& y, geoPointArray_t&);
bool geo_point_array_to_line_system(const Vector_c& p0, const Vector_c& p1, geoPointArray_t&);
bool geo_point_array_move_to_origin(const Vector_c& origin, geoPointArray_t&);

bool geo_extents_2d(int n, const Vector_c* points, geometry::Extrema_c& box);  // writes x and y only; false without points
geometry::Extrema_c geo_point_vector_extents(const std::vector<Vector_c>&);
bool geo_point_array_corners(const geoPointArray_t&, double margin, Vector_c& lowerLeft, Vector_c& lowerRight, Vector_c& upperRight,
                             Vector_c& upperLeft);  // of the box; the upper two are at its top
bool geo_nearest_point_index_2d(int n, const Vector_c* points, const Vector_c& point, int& index);  // a later point must be 0.01 nearer
bool geo_corner_point_indices(int n, const Vector_c* points, int* indices, int k);  // nearest to the box corners ++, --, -+, +-; up to k
void geo_sort_points_by_distance(Vector_c* points, int n, const Vector_c& from);    // farthest first
int geo_remove_point(int index, int& n, Vector_c* points);                          // -1 is the last one; answers the new count

// Plain lists that grow: points are collected, compared in their order, measured.
inline int geo_point_array_add(const Vector_c& point, std::vector<Vector_c>& points) {  // answers the new count, as its sister does
    points.push_back(point);
    return static_cast<int>(points.size());
}
int geo_point_array_add_many(int n, const Vector_c* added, std::vector<Vector_c>& points);
inline void geo_point_array_free(std::vector<Vector_c>& points) { std::vector<Vector_c>().swap(points); }
bool geo_point_array_remove(std::vector<Vector_c>& points, int index);
// The difference of the counts, else the sign of the first coordinate that differs by more than the tolerance, else 0.
int geo_point_array_compare(int n1, const Vector_c* a, int n2, const Vector_c* b, double tolerance);
enum geoPointArrayExtreme_e { geoPointsMinimum = 1, geoPointsMaximum = 2, geoPointsAverage = 3 };
void geo_point_array_extreme(Vector_c& out, int mode, int n, const Vector_c* points);  // zero without points
bool geo_point_array_any_within(const Vector_c& point, int n, const Vector_c* points, double distance);
