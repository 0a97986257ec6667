#pragma once

// A polygon cut in two by a polyline.

#include "geometry/geo_area_list.h"
#include "geometry/geo_point_array.h"

namespace geometry {

// The region that the polyline encloses, its ends joined, cuts the polygon: the part inside it comes first in the result, then the part
// outside. False when the closing segment would cut as well, or when one of the parts is empty: the result is then the part inside, or
// null.
bool SplitPolygonByLine(int nPolygon, const Vector_c* polygon, int nLine, const Vector_c* line, geoAreaList_t& result);
bool SplitPolygonByLineArrays(const geoPointArray_t& polygon, const geoPointArray_t& line, geoAreaList_t& result);
bool IsCuttingLineRejected(const geoPointArray_t& polygon, const Vector_c& start, const Vector_c& end);  // by its closing segment

}  // namespace geometry
