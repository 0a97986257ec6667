#pragma once

// Dimensions that measures leave in 2-D views until these are drawn anew. Points as the view shows them.

#include "geometry/plain.h"

bool drHelpDimension(const char* kind, const Vector_c& start, const Vector_c& end, const Vector_c& place, int colour, bool withText);
bool drHelpAngleDimension(const Vector_c& centre, const Vector_c& from, const Vector_c& to);
bool drMeasureArc(const Vector_c& start, const Vector_c& between, const Vector_c& end, double& radius, double& length);
bool drBoltGroupDimensions(int bolts, int part);  // edge distances in that part
