#pragma once

#include <span>
#include <vector>

#include "view/selection/snap_records.h"

// A position in a model view ("View_01") at a point of its work area, snapped to what is there. reference: the pick before, null for none.
// snapIndex: which of the points found there, the best one being 0.
bool io_pick_position(const char* world, const char* workarea, double x, double y, const Vector_c* reference, int snapIndex,
                      ToleratedPoint_t& found);
bool io_pick_position_with_free_snap(const char* world, const char* workarea, double x, double y, const Vector_c* reference, int snapIndex,
                                     ToleratedPoint_t& found);  // the free position where there is nothing to snap to

struct ioObjectPoint_t {
    int object = 0;
    int number = 0;  // of the point among the object's reference points
    Vector_c point;
};
bool io_pick_object_point(std::span<const int> types, const char* world, const char* workarea, double x, double y,
                          const Vector_c* reference, int snapIndex, ioObjectPoint_t& found);

// For the picker of 3-D views, with the view's display system current: the best snapIndex + 1 points. onPlane is the pointer at depth 0,
// near what it is on; the reference is global.
class seltHitList_c;
std::vector<glSnapPoint_t> io_get_snap_points(const seltHitList_c& candidates, double tolerance, const Vector_c& onPlane,
                                              const Vector_c& near, int nearestObject, const Vector_c* reference, int snapIndex, int view);
