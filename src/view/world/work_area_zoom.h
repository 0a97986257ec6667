#pragma once

// Zooming and panning work areas. A null name means the active work area. In 3-D views the camera does it, about the pointer. Answers are 1
// when done, 0 when not.

#include "fenestra/commands.h"
#include "geometry/plain.h"

struct waPoint_t {  // a point of a work area, in world units
    Vector_c at;
    const char* workarea = nullptr;
};

// One step about a point, which then stays where it is unless the user has "Zoom centered" on. Null: where the pointer was last.
int waZoomIn(const waPoint_t*);
int waZoomOut(const waPoint_t*);
int waZoomWheel(int delta, const waPoint_t*);  // 120 for each notch of a mouse wheel
int waZoomWheelCentered(int delta, const waPoint_t*, int centred);

int waZoomCenter(const waPoint_t*);               // it comes into the middle
int waZoomAreaIn(const waPoint_t (&corners)[2]);  // the rectangle fills the work area
int waZoomAreaOut(const waPoint_t (&corners)[2]);
int waZoomNewWindow(const waPoint_t& first, const waPoint_t* second);  // the rectangle, or one step, in a window of its own
int waZoomOriginal(const char* workarea);
int waZoomPrevious(const char* workarea);  // twice: back again
int waMagnifierFollow(const char* magnifier, const waPoint_t&);

// While the mouse drags: the left button takes the view along. So does the middle one with "Middle button pan" on, or Shift, but not both;
// else the view moves towards the pointer until "STOP".
int waPanHandler(const fnk_event_t* event, const char* action);

void waRememberPointer(const fnk_event_t&);

double waGetUnitsPerPixel(const char* workarea);                     // 0: it is no 2-D work area
int waSetUnitsPerPixel(const char* workarea, double pixelsPerUnit);  // its lower left corner stays
int waLowerFrame(const char* workarea);

int wrld_get_workarea_kind(const char* workarea);  // 1 shows a 2-D world, 2 a 3-D view; 5 and 6 the same in a zoom window; 0 none
int wrld_get_view_of_workarea(const char* workarea);
int wrld_query_value_or_default(const char* menuSwitch, int standard);
