#pragma once

// Where the line of a dimension runs, on paper in the coordinates of its view: `distance` from the anchor, outwards.

#include "plana/records/dimensions.h"

struct drDimensionLine_s {
    Vector_c anchor, out;
    double distance = 0;
    Vector_c Place() const { return {anchor.x + out.x * distance, anchor.y + out.y * distance, 0}; }
};
drDimensionLine_s drLineOf(const drDimension_s&);
double drLeastDistance(const drDimension_s&);  // nearer to its centre no arc of an angle is drawn

std::vector<int> drDrawnAsOne(int dimension);  // it and its equal neighbours that are told together, "3x110=330"
double drToldLength(const drDimension_s&);  // of a straight one: rounded so that its chain adds up
