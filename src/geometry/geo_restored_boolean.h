#pragma once

// Booleans of area lists by the polygon kit with the exact input vertices put back, and the union of coplanar polygons that they serve.
// Where the kit refuses, the library's own Boolean does the work.

#include "geometry/geo_boolean.h"
#include "geometry/geo_polygon_record.h"

namespace geometry {

// A copy of the kit's result in which every vertex within the tolerance of an input vertex lies on it, and every other one on the input
// edges that pass within the tolerance. Null for a null result.
geoAreaList_t RestoreInputVertices(const geo_area_list_a* a, const geo_area_list_a* b, const geo_area_list_a* kitResult, double tolerance);

// The kit alone. `out` stays as it is when the result is empty.
bool AreaListBooleanByPolyBooleanRestored(geo_area_list_a* a, geo_area_list_a* b, geoAreaList_t& out, double tolerance, int operation);

bool IntersectAreaListsByPolyBoolean(const geoAreaList_t& a, geoAreaList_t& b,
                                     double tolerance);  // into b, which becomes null when it is empty
bool UniteIntoAreaListByPolyBoolean(geo_area_list_a* addend, geoAreaList_t& accumulator, double tolerance);

bool AddPolygonToAreaList(const PolygonWithHoles_c&, geo_area_list_a&);  // as a new area, without loops of fewer than 3 points
std::vector<PolygonWithHoles_c> AreaListToPolygons(const geo_area_list_a*);

// In the plane of the first polygon, whose direction the result keeps. Empty when that has no plane.
std::vector<PolygonWithHoles_c> UniteCoplanarPolygons(const std::vector<PolygonWithHoles_c>&);

}  // namespace geometry
