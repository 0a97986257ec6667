#pragma once

// What lies under the pointer, judged by the boxes of objects as a view sees them. Commands and the selection both ask here, until views
// draw their objects and can be asked themselves. The cost grows with what is near the pointer, not with the model.

#include <vector>

#include "plana/selection.h"

struct ioPickArea_t {  // in the display system of a view
    double x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    double tolerance = 0;       // how far beside the area an object may lie
    bool wholeObjects = false;  // only what lies inside altogether
};

// Of the kinds that the view shows and within its depth. With their selection types, the likeliest first: what is met before what is near,
// small before large. A line of a grid is a piece of the grid and comes last.
drSelection_t io_find_hits(int view, const ioPickArea_t&);
