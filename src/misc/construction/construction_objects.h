#pragma once

// Construction lines and circles, with the attributes of their dialogs. The new object; 0 refused. The caller completes the change.

#include "geometry/plain.h"

int cnst_create_construction_line(const Vector_c& start, const Vector_c& end);
int cnst_create_construction_circle(const Vector_c& centre, const Vector_c& onCircle, int view);  // in the plane of the view
int cnst_create_construction_circle_by_3_points(const Vector_c& a, const Vector_c& b, const Vector_c& c);
