#pragma once

// The mouse in views while no command waits for a pick: selecting, and dragging what is selected. The dialog kit reports gestures to the
// filter, and to the cursor while a drag goes on; 3-D views and the programming interface call them with events of their own.

#include "commands/cursors.h"

int acmd_selector_filter(const fnk_event_t* event, const char* parameter);  // 1: the kit goes on; 0: done
int acmd_selector_cursor(const fnk_event_t* event, const char* parameter);  // 1 at the start of a drag

struct acmd_snap_options_t {
    bool isCompleted = false;  // with what the user has typed and locked
    bool isFree = false;       // also where there is nothing to snap to
    bool isForced = false;     // also while cursors don't show where they snap
};
// Moves a point of the event to where it snaps, and tells the snapped point.
bool acmd_snap_event(const fnk_event_t&, int index, const acmd_snap_options_t&, Vector_c& point, ToleratedPoint_t& snap);
bool acmd_snap_event_and_record_pick(const fnk_event_t&, int index, const acmd_snap_options_t&,
                                     Vector_c& point);  // for later picks to snap to
void acmd_set_drawing_input_by_event(const fnk_event_t&);

// Who moves the objects of a drawing; null: the drawing editor. Null points at the end; true while something is being dragged.
enum acmdDrag_e { ACMD_DRAG_BEGIN, ACMD_DRAG_STEP, ACMD_DRAG_END, ACMD_DRAG_CANCEL };
enum acmdDragKind_e { ACMD_DRAG_MOVE, ACMD_DRAG_RESIZE, ACMD_DRAG_ROTATE };
using acmdDragHandler_t = bool (*)(acmdDrag_e, acmdDragKind_e, const Vector_c* start, const Vector_c* current, int view,
                                   const ToleratedPoint_t* snap);
void acmd_set_drawing_drag_handler(acmdDragHandler_t);
