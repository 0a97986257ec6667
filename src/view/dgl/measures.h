#pragma once

// Measures drawn in 3-D views. 1 when done.

#include "geometry/plain.h"

int dglMeasureDistance(const char* kind, const Vector_c& start, const Vector_c& end, const Vector_c& place);
int dglMeasureAngle(const Vector_c& centre, const Vector_c& from, const Vector_c& to);
int dglMeasureArc(const Vector_c& start, const Vector_c& between, const Vector_c& end, double& radius, double& length);
int dglMeasureBolts(int bolts, int part);
