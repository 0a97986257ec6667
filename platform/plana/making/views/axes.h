#pragma once

// How a view lies in the model. For the sources of this folder.

#include "plana/records.h"

namespace drawings {

struct Axes_s {
    Vector_c x, y, z;
};

// axes.cpp
drCoordinateSystem_s systemWith(const Vector_c& origin, const Vector_c& x, const Vector_c& y);
Axes_s axesOf(const drCoordinateSystem_s&);
void turn(Vector_c& a, Vector_c& b, double degrees);  // in their plane

// lying.cpp
bool isPadFooting(int id);
bool isCastWhereItStands(int id);  // a column whose formwork is upright

}  // namespace drawings
