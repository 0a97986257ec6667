#pragma once

// Area lists taken onto the integer grid of the polygon kit and back, and the kit's Boolean operations on them. What comes back is rounded
// to the grid; geo_restored_boolean.h puts the vertices where they were.

#include "geometry/geo_boolean.h"
#include "polyboolean/polyboolean.h"

namespace geometry {

using PolyBooleanAreas_t = std::unique_ptr<polyboolean::AreaRing_s>;  // null: no area

struct PolyBooleanGrid_t {  // where a plane's coordinates lie on the grid; as made it only rounds them
    Vector_c offset;
    double scaleX = 1, scaleY = 1;
};

// As fine as these extrema allow. False, and a grid that only rounds, for a width below 0.0001 or beyond 200 m.
bool ComputePolyBooleanGridScaling(const Extrema_c&, PolyBooleanGrid_t&);
bool IsInPolyBooleanRange(const Vector_c& gridPoint);

// Points in grid units, in either direction; an inner loop is a hole of the area that was added last. A loop without an area is left out:
// false. `failed`: a point lies beyond the grid, or the hole beyond its outline.
bool AddOuterLoopToPolyBoolean(int n, const Vector_c* points, PolyBooleanAreas_t&, bool& failed);
bool AddInnerLoopToPolyBoolean(int n, const Vector_c* points, PolyBooleanAreas_t&, bool& failed);
bool AddRectangleToPolyBoolean(const Extrema_c&, PolyBooleanAreas_t&);

bool AreaListToPolyBoolean(const geo_area_list_a*, PolyBooleanAreas_t&, const PolyBooleanGrid_t&);     // false, and null, unless all fits
bool PolyBooleanToAreaList(const polyboolean::AreaRing_s*, geoAreaList_t&, const PolyBooleanGrid_t&);  // added as new areas
void PolyBooleanContourToPointArray(const polyboolean::Contour_s&, std::vector<Vector_c>& points, const PolyBooleanGrid_t&);

double PolyBooleanAreaSize(const polyboolean::AreaRing_s*, const PolyBooleanGrid_t&);  // without the holes
bool GetPolyBooleanExtrema(const polyboolean::AreaRing_s*, Extrema_c&);                // in grid units, empty in z; false without an area
void PrintPolyBooleanAreas(const polyboolean::AreaRing_s*);                            // to the standard output, for debugging

// The operations are those of geoBooleanOperation_e.
constexpr int ToPolyBooleanOperation(int operation) { return operation == geoIntersection ? 1 : operation == geoDifference ? 2 : 0; }
bool PolyBooleanOperation(const polyboolean::AreaRing_s* a, const polyboolean::AreaRing_s* b, PolyBooleanAreas_t& result, int operation);
Extrema_c GetAreaListsExtrema(geo_area_list_a* a, geo_area_list_a* b);  // zero when both are null
// False when the kit can't do it: an operand is empty or does not fit. An empty result is null.
bool AreaListBooleanByPolyBoolean(geo_area_list_a* a, geo_area_list_a* b, geoAreaList_t& result, int operation);

}  // namespace geometry
