#pragma once

// Zooming work areas. A null name means the active work area. Answers are 1 when done, 0 when not.

#include "geometry/plain.h"

struct waPoint_t {  // a point of a work area, in world units
    Vector_c at;
    const char* workarea = nullptr;
};

int waZoomWheel(int delta, const waPoint_t* point);  // 120 for each notch of a mouse wheel; null: where the pointer was last
int waZoomWheelCentered(int delta, const waPoint_t* point, int centred);
int waZoomOriginal(const char* workarea);

int wrld_get_workarea_kind(const char* workarea);  // 1 shows a 2-D world, 2 a 3-D view; 5 and 6 the same in a zoom window; 0 none
int wrld_get_view_of_workarea(const char* workarea);
