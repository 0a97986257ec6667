#pragma once

// The objects that a command asks for, at a point or in a rectangle of a view.

#include <span>
#include <vector>

#include "geometry/plain.h"
#include "view/libio/pick_kinds.h"

struct ioPickedObjects_t {
    std::vector<int> ids, subIds;  // side by side; of a face the model library's handle
    double depth = 0;              // of the first
    Vector_c point;                // global in model views
};

// types: of the model library, of drawings, or ioPickType_e. points: 1 a click, which takes one object; 2 a rectangle. What is taken
// lights up; for the event of a resting pointer only as long as it rests. False: there is nothing.
bool io_pick_objects(std::span<const int> types, const char* world, const char* workarea, int points, double x1, double y1, double x2,
                     double y2, int event, ioPickedObjects_t& picked);

bool io_set_pick_object_filter(int object);  // corners of this object only; 0 = of all. Whether there is one
