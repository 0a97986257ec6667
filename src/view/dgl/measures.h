#pragma once

// Measures drawn in the current 3-D view, until that is drawn anew. Points are in the current coordinate system.
// 1 when done, also when the points leave nothing to draw; 0 without a view.

#include <span>
#include <string>

#include "geometry/plain.h"

// Kinds: "x" and "y" along that axis of the view; "f" and "b" from point to point, with the differences of their coordinates.
int dglMeasureDistance(const char* kind, const Vector_c& start, const Vector_c& end, const Vector_c& place);
double dglAngleBetween(const Vector_c& centre, const Vector_c& from, const Vector_c& to);  // degrees; up to 360 in the XY plane, else 180
int dglMeasureAngle(const Vector_c& centre, const Vector_c& from, const Vector_c& to);
int dglMeasureArc(const Vector_c& start, const Vector_c& between, const Vector_c& end, double& radius, double& length);
int dglMeasureBolts(int bolts, int part);  // their spacings in the work plane

// Values: the measure; then perhaps the three differences in the view's system; then perhaps those in the work plane's.
std::string dglMeasureText(std::span<const double> values, int quantity = 10);
