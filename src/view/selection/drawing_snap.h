#pragma once

#include "view/selection/snap_records.h"

// A position in a drawing. view: the world of a drawing view, 0 for the one under the point. previous: the pick before, null for none.
// snapIndex: which of the points found there, the best one being 0.
bool selt_get_tolerated_point(const char* world, const char* workarea, int view, double x, double y, const Vector_c* previous,
                              int snapIndex, ToleratedPoint_t* found);
bool selt_get_tolerated_position(const char* world, const char* workarea, int view, double x, double y, const Vector_c* previous,
                                 int snapIndex, ToleratedPoint_t* found);  // the free position where there is nothing to snap to
bool selt_get_tolerated_line(const char* world, const char* workarea, int view, double x, double y, const Vector_c* previous, int snapIndex,
                             ToleratedPoint_t* found);  // also anywhere on an edge, an axis or a line, unless the user allows every place
int selt_get_snap_pick_point(Vector_c& point);          // of the search for lines that is running; 1
