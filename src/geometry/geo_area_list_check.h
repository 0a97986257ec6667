#pragma once

// Area lists looked into: printed, checked, compared. For tests and debugging.

#include "geometry/geo_area_list.h"

void PrintAreaListInternals(const geo_area_list_a*);
// Whether all belongs together. Marks of a Boolean operation are errors unless they are allowed, and can be cleared on the way.
bool CheckAreaListInternals(geo_area_list_a*, bool marksAllowed, bool clearMarks, bool verbose);

// Loops are equal from whichever vertex they begin, within 0.01.
enum geoAreaListDifference_e {
    geoListUndecided = -1,  // nothing to compare; of areas also: other outer loops
    geoListEqual = 0,
    geoListOtherVertices = 2,
    geoListOtherCount = 3,
    geoListOtherLoops = 4,
    geoListOtherAreas = 5,
};
int geo_loop_points_compare(int n1, const Vector_c* a, int n2, const Vector_c* b);
int geo_area_list_compare_polygon(int n, const Vector_c* points, const geo_area_list_a*);  // with a list of just this polygon
int geo_area_compare(const geo_area_a*, const geo_area_a*);
int geo_area_list_compare(const geo_area_list_a*, const geo_area_list_a*);  // areas in any order
