#pragma once

// A few services of the program for .NET code that drives it: undo, clicks, ready-made picks, zoom, snap grid, options.

#include "openapi/model/record.h"

enum dotGrCoreCall_e : int32_t {
    DOT_GR_PICK_POINT = 486299,  // answers the client's pick with (100, 200), as the next ones do
    DOT_GR_UNDO = 487301,
    DOT_GR_REDO = 487302,
    DOT_GR_MOUSE_EVENT = 487303,
    DOT_GR_CURSOR_EVENT = 487304,
    DOT_GR_PICK_TWO_POINTS = 487305,  // and (100, 300)
    DOT_GR_PICK_PART = 487306,        // and the first part of the drawing
    DOT_GR_IS_IDLE = 487307,          // answers whether no pick is running in a drawing
    DOT_GR_INTERRUPT = 487308,
    DOT_GR_ZOOM = 487309,  // the active work area, by the value
    DOT_GR_SNAP_GRID = 487310,
    DOT_GR_SET_OPTION = 487312,
};

struct dotGrCoreCallRecord {
    int32_t reserved[2];
    int32_t call, gap;
    int32_t event;  // fnk_event_e
    char workarea[1024], world[1024];
    int32_t gap2[2];
    int32_t pointCount;  // at most 51
    int32_t delta, button;
    int32_t gap3[4];
    double x[53], y[51];
    double value;        // zoom factor or option
    int32_t optionType;  // 1 text, 2 integer, 3 double, 4 boolean: 1 is true
    char gap4[196];
    char optionName[1024], optionText[1024];
    double snapGrid[6];  // spacing x y z, origin x y z
    int32_t isSnapGridOn, gap5;
};
static_assert(offsetof(dotGrCoreCallRecord, pointCount) == 2076 && offsetof(dotGrCoreCallRecord, x) == 2104);
static_assert(offsetof(dotGrCoreCallRecord, y) == 2528 && offsetof(dotGrCoreCallRecord, value) == 2936);
static_assert(offsetof(dotGrCoreCallRecord, optionName) == 3144 && offsetof(dotGrCoreCallRecord, snapGrid) == 5192);

VG_EXPORT uint32_t dotGrExportCoreInternalCallsHandler(dotGrCoreCallRecord*);  // 0 done; 1 there is no such call, or it can't be done
