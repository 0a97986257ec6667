#pragma once

#include <span>
#include <vector>

#include "geometry/plain.h"
#include "view/libio/pick_kinds.h"

struct ioPickedObjects_t {
    std::vector<int> ids, subIds;  // side by side
    double depth = 0;              // of the first
    Vector_c point;
};

// The objects of the listed types at a point (points 1) or in a rectangle (2) of a view. 1001 any object, 1005 corners of polygons, 1010
// faces.
bool io_pick_objects(std::span<const int> types, const char* world, const char* workarea, int points, double x1, double y1, double x2,
                     double y2, int event, ioPickedObjects_t& picked);

bool io_set_pick_object_filter(int object);  // corners of this object only; 0 = of all
