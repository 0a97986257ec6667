#pragma once

// Dimensions that measures leave in 2-D views until these are drawn anew. Points as the view shows them.

#include "geometry/plain.h"

// Kinds: "x" and "y" along that axis, "o" from point to point, others the same with the three differences. Mode 0 a dimension line through
// the place, 1 an arrow. The format takes the place of the number's own. False: there is nothing to measure.
bool drHelpDimension(const char* kind, const Vector_c& start, const Vector_c& end, const Vector_c& place, int colour, bool withText,
                     const char* textFormat = nullptr, int mode = 0);
bool drHelpAngleDimension(const Vector_c& centre, const Vector_c& from, const Vector_c& to, const char* textFormat = nullptr);
bool drMeasureArc(const Vector_c& start, const Vector_c& between, const Vector_c& end, double& radius, double& length);
bool drBoltGroupDimensions(int bolts, int part);  // edge distances in that part
