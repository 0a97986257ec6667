#pragma once

// Union, intersection and difference of plane regions. Boundaries get a vertex wherever they meet, each edge is found to run inside,
// outside or along the other operand, and the wanted edges are walked, changing operands where they meet. Vertices within geoSamePlace of
// each other are one.

#include "geometry/geo_area_list.h"
#include "geometry/geo_extrema.h"

enum geoBooleanOperation_e { geoUnion = 1, geoIntersection = 2, geoDifference = 3 };  // the difference needs b built clockwise

// Answers 1, or -1 when a boundary could not be closed: the result then holds what was found until there. An empty result is null.
// The operands' extrema must be current; both gain vertices and marks.
int geo_boolean(geo_area_list_a* a, geo_area_list_a* b, int operation, geoAreaList_t& result);
int geo_boolean_status_get();  // of the last operation, 1 or -1
int geo_boolean_status_set(int status);

geoAreaSpatialRelation_e SolveAreaSpatialRelation(const geo_area_a& a, const geo_area_a& b);

namespace geometry {
// The same, taking the operands over: true when a result was stored. When the operation fails, they stay. Without a: true and a null
// result, which a union leaves alone; without b: no result, and true for an intersection.
bool AreaListBoolean(geoAreaList_t& a, geoAreaList_t& b, geoAreaList_t& result, int operation);
}  // namespace geometry

// A single polygon, in any direction, united with a list (a new one if it is null) or subtracted from it. False when nothing is left.
bool geo_area_list_add_polygon(geoAreaList_t& list, int n, const Vector_c* points, int operation);
bool geo_area_list_subtract_area(const geo_area_a&, geoAreaList_t& list);  // its outer loop
bool geo_area_list_append(geoAreaList_t& list, geoAreaList_t& other);      // whose areas stay as they are; false when one has none to give

geoAreaList_t geo_polygon_boolean(int n1, const Vector_c* points1, int n2, const Vector_c* points2, int operation);  // null when empty
std::vector<Vector_c> geo_polygon_intersection(const std::vector<Vector_c>& a, const std::vector<Vector_c>& b);      // its first outline
