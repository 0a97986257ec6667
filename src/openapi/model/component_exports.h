#pragma once

// Connections, details, seams and other components for .NET code. Before a call that creates or changes one, the caller adds named values,
// which override those of the component's dialog, and for components that are no connections what they are placed by:
//     dotExportInitializeComponentStacks(), dotExportAddComponentAttributeToStack(&value)…, dotExportAddComponentInputToStack(&input)…
//     dotExportCreateComponent(&component), which forgets them all

#include "openapi/model/object_records.h"

struct dotComponentRecord_s {
    dotObjectHead_t head;  // DOT_CONNECTION, DOT_SEAM, DOT_DETAIL; DOT_COMPONENT, and DOT_CUSTOM_PART at one point or two
    char name[80];
    int32_t number;           // below 0 it is known by its name: -1 custom component, -100000 and -200000 plug-in
    char attributeFile[255];  // saved values that it is created with: a name without its ending
    char code[20], gap;       // "CodeFromAttrFile" leaves it
    Vector_c up;
    int32_t upType;  // 0 by the vector, 99 as it is, else automatic
    int32_t positionType, detailType, hasExactPositions;
    int32_t status;  // of its last run: 0 done, 1 warning, 2 error
    int32_t group;   // -100: as it is
    int32_t main, secondaryCount, secondaries[10];
    int32_t pointCount, gap2;
    dotPointColumns_t points;
    double planeOffset, depthOffset, rotationOffset;  // from here on only of custom parts
    int32_t plane, depth, rotation;                   // .NET's record ends here
};
static_assert(offsetof(dotComponentRecord_s, up) == 528 && offsetof(dotComponentRecord_s, rotation) == 3040);

struct dotComponentAttribute_s {
    char name[80];
    int32_t type;  // 0 integer, 1 double, 2 text
    int32_t integer;
    double number;
    char text[80];
};
static_assert(sizeof(dotComponentAttribute_s) == 176);

struct dotComponentInputRecord_s {
    int32_t type;  // 0 one point, 1 two points, 2 polygon, 3 one object, 4 objects
    int32_t pointCount;
    dotPointColumns_t points;
    int32_t objectCount, objects[99];
    int32_t component, index;  // only of a question: from 1
};
static_assert(sizeof(dotComponentInputRecord_s) == 2792);

VG_EXPORT int dotExportInitializeComponentStacks();
VG_EXPORT int dotExportAddComponentAttributeToStack(dotComponentAttribute_s*);
VG_EXPORT int dotExportAddComponentInputToStack(dotComponentInputRecord_s*);
VG_EXPORT int dotExportLoadComponentAttributes(dotComponentRecord_s*);  // from a file, in place of those added before

VG_EXPORT int dotExportCreateComponent(dotComponentRecord_s*);
VG_EXPORT int dotExportModifyComponent(dotComponentRecord_s*);
VG_EXPORT int dotExportSelectComponent(dotComponentRecord_s*);
VG_EXPORT int dotExportGetComponentAttribute(int32_t* id, dotComponentAttribute_s*);  // 0 also when it is of another type
VG_EXPORT int dotExportGetComponentInput(dotComponentInputRecord_s*);

VG_EXPORT int dotExportDisplayComponentHelp(dotComponentRecord_s*);  // 0
VG_EXPORT int dotExportDisplayZoveVurazorUettings(dotComponentRecord_s*);
