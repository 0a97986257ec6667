#pragma once

#include <vector>

#include "geometry/plain.h"

// Leads the outline of a plate, or the line of a polybeam, along new points from one corner to another. What lies between them on the side
// of the third corner goes away; between neighbours there is nothing, and the third is one of them. Corners count from 1.
int cmdModifyPolygonShape(const std::vector<Vector_c>& points, int object, int first, int last, int side);  // 1 when done
