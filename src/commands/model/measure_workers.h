#pragma once

// Measures between picked points: drawn in 2-D views, told in the status line. 1 when done.

#include "geometry/plain.h"

// Kinds "x", "y" and "b", the shortest way. The third point is where the dimension line goes.
int cmdMeasure(const char* kind, const Vector_c& start, const Vector_c& end, const Vector_c& place, int view);
int cmdAngleMeasure(const Vector_c& centre, const Vector_c& from, const Vector_c& to, int view);
int cmdArcMeasure(const Vector_c& start, const Vector_c& between, const Vector_c& end, double& radius, double& length, int view);
int cmdScrewMeasure(int bolts, int part, int view);

void cmdShowAngleMeasure(const Vector_c& centre, const Vector_c& from, const Vector_c& to);
void cmdShowArcMeasure(double radius, double length);
