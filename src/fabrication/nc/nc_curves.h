#pragma once

// Finds the chains of chords in an outline that were curves. Polygons are closed: the last point repeats the first.

#include <vector>

#include "fabrication/nc/nc_bevels.h"

enum ncCurve_e { NC_STRAIGHT = 0, NC_INSIDE_CURVE = 1, NC_CURVE_END = 2 };

std::vector<int> NcFindCurves(std::vector<Vector_c>& polygon, const std::vector<ncEdgeBevel_t>&);  // may move ends of arcs onto them
double NcAngleAtCentre(const Vector_c& a, const Vector_c& b, const Vector_c& centre);              // degrees, 0 to 180
bool NcCircle(const Vector_c& a, const Vector_c& b, const Vector_c& c, Vector_c& centre);
