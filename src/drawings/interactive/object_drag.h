#pragma once

// What the mouse drags in the drawing window: the selected objects, or the handles of them that are selected, follow it until it is
// released. One drag at a time. Points lie on the sheet.

#include <memory>
#include <vector>

#include "geometry/plain.h"

class drObject_c;
struct ToleratedPoint_t;

enum grcmdMouseEvent_e { GRCMD_START, GRCMD_MOVE, GRCMD_RELEASE, GRCMD_CANCEL };
enum grcmdOperationMode_e { GRCMD_MOVE_OBJECTS, GRCMD_MOVE_UNRESTRICTED, GRCMD_COPY_OBJECTS };

// Null points at the end. True while something is being dragged.
bool grcmdDispatchMouseOperation(grcmdMouseEvent_e, grcmdOperationMode_e, const Vector_c* start, const Vector_c* current, int view,
                                 const ToleratedPoint_t* snap);

// The selected objects, each once: of a dimension set its dimensions, of a leader line what it belongs to.
std::vector<std::unique_ptr<drObject_c>> grcmdCollectDragObjects();
