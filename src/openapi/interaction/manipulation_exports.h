#pragma once

// What handlers of direct manipulation ask for while their event runs, and how they answer; see view/manipulation/notices.h. A handler that
// has taken a command, a key or typed values over says so, and the system leaves them alone.

#include "openapi/model/record.h"
#include "view/mouse3d/picker.h"

struct dotCursorData_s {  // the pointer's ray, global
    Vector_c point, direction, up;
    int32_t window[2];  // unused
    int32_t view, projection, x, y, width, height;
    int32_t modifiers, gap;  // glModifier_e
    double tolerance;
    int32_t viewAgain, gap2;
};
static_assert(offsetof(dotCursorData_s, tolerance) == 112 && sizeof(dotCursorData_s) == 128);
dotCursorData_s dotWriteCursorData(const glPickerData&, int modifiers);
glPickerData dmCursorDataToPickerData(const dotCursorData_s&);

struct dotToleratedPoint_s {
    int32_t id, sub, type, gap;
    Vector_c point;
};
struct dotToleratedLine_s {
    int32_t id, sub, type, gap;
    Vector_c start, end, nearest;
};
struct dotToleratedPlane_s {
    int32_t id, sub, type, gap;
    Vector_c point, normal;
    int32_t kind, gap2;
};
struct dotSnapCandidate_s {
    int32_t id, gap;
    Vector_c point;
    int32_t kind;  // bits of HitType_e
    int32_t modelId;
    Vector_c direction;  // of the line on which it was found
    Vector_c from;       // of a free point that was moved into a right angle: the reference point
};
struct dotTolerationData_s {  // what is under the pointer, the nearest first; in the current system
    int32_t handle, gap;
    dotCursorData_s cursor;
    int32_t pointCount, gap2;
    dotToleratedPoint_s points[10];
    int32_t lineCount, gap3;
    dotToleratedLine_s lines[10];
    int32_t planeCount, gap4;
    dotToleratedPlane_s planes[10];
    int32_t candidateCount, gap5;
    dotSnapCandidate_s candidates[20];
    int32_t chosen;  // of the candidates
    int32_t mode;    // picks lie 3 in the work plane, 2 in the view's, 1 anywhere
};
static_assert(offsetof(dotTolerationData_s, candidates) == 2168 && sizeof(dotTolerationData_s) == 3936);

struct dotPickedObjects_s {
    int32_t kind;  // dmPickKind_e
    int32_t count, ids[50];
    int32_t pointCount, gap;
    Vector_c points[50];
};
static_assert(sizeof(dotPickedObjects_s) == 1416);

struct dotCommandName_s {
    int32_t isLasting;  // no short one, such as a zoom
    char name[80], parameter[80];
};
struct dotDMPlugin_s {
    int32_t number;
    char name[80];
    int32_t words[2];
};
struct dotNumericInput_s {  // see dmNumericInput_t
    double values[3], angle;
    int32_t isSingle, repeatCount, isPolar, mode, repeatKind;
};
struct dotToleratedPickedPoint_s {
    int32_t reserved, gap;
    Vector_c point;
    int32_t kind;
};
struct dotToleration_s {
    Vector_c point;
    int32_t word;
};

// Asking
VG_EXPORT int dotExportGetCommandName(dotCommandName_s*);     // that begins
VG_EXPORT int dotExportGetEndCommandName(dotCommandName_s*);  // that has ended
VG_EXPORT int dotExportGetPickerCommand(dotCommandName_s*);
VG_EXPORT int dotExportGetDMPlugin(dotDMPlugin_s*);
VG_EXPORT int dotExportGetPickedObjects(dotPickedObjects_s*);  // of the last pick, also later
VG_EXPORT int dotExportGetNumericInputValues(dotNumericInput_s*);
VG_EXPORT int dotExportGetPressedKey(int32_t*);
VG_EXPORT int dotExportGetHandleCursorData(dotTolerationData_s*);
VG_EXPORT int dotExportGetHandleTolerationData(dotTolerationData_s*);
VG_EXPORT int dotExportGetTolerationData(dotTolerationData_s*);
VG_EXPORT int dotExportGetToleratedPickedPoint(dotToleratedPickedPoint_s*);
VG_EXPORT int dotExportGetDMBrepTypeID(char* out);  // 0: there is none

// Answering
VG_EXPORT int dotExportSetToleratedPickedPoint(dotToleratedPickedPoint_s*);  // the pick goes there
VG_EXPORT int dotExportSetHitDmHandleId(int handle);
VG_EXPORT int dotExportSetCommandConsumed();
VG_EXPORT int dotExportSetDeleteSelectedObjectsConsumed(int);
VG_EXPORT int dotExportNumericInputRequestConsumed(int);
VG_EXPORT int dotExportNumericInputConsumed(int);
VG_EXPORT int dotExportPopupMenuRequestConsumed(int);
VG_EXPORT int dotExportConsumeKeyPressedEvent();
VG_EXPORT int dotExportConsumeTolerationEvent();

VG_EXPORT int dotExportRegisterToleration(dotToleration_s*);  // OnDMTolerationChange comes from now on; 0
VG_EXPORT int dotExportSetDrawTSHandles(int isOn);            // the system's own handles; 1 when that is a change
