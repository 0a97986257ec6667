#pragma once

#include "geometry/plain.h"

void glSetSnappingReferencePoint(const Vector_c* point, bool isSet);

struct glSnapIndicator_t {  // the sign that shows how a point has snapped
    int kind = 0;           // 0 none, 2 a right angle
    Vector_c points[6];     // global
};
glSnapIndicator_t& glSnapIndicator();
