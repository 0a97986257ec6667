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
int waZoomIn(const waPoint_t*);  // one step about it; null: about the middle
int waZoomOut(const waPoint_t*);
int waZoomCenter(const waPoint_t*);
int waZoomAreaIn(const waPoint_t (&corners)[2]);  // the rectangle fills the work area
int waZoomAreaOut(const waPoint_t (&corners)[2]);
int waZoomNewWindow(const waPoint_t& first, const waPoint_t* second);
int waZoomPrevious(const char* workarea);
int waMagnifierFollow(const char* magnifier, const waPoint_t&);
int waPanHandler(const fnk_event_t* event, const char* action);
