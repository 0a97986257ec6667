#pragma once

// Bolt groups for .NET code. The pattern stands in a record of its own: distances for arrays, coordinates for lists, number and diameter
// for circles.

#include "openapi/model/object_records.h"

struct dotBoltShape_t {
    int32_t xCount, gap;
    double x[100];
    int32_t yCount, gap2;
    double y[100];
    double boltCount, diameter;
};
static_assert(sizeof(dotBoltShape_t) == 1632);

struct dotBoltGroup_t {
    dotObjectHead_t head;  // its type tells the pattern: DOT_BOLT_ARRAY, DOT_BOLT_CIRCLE or DOT_BOLT_LIST; also for selecting
    double size;
    char standard[80];  // empty: as it is; of a new group that of the dialog
    int32_t site, threadInMaterial;
    double studLength;  // of studs, in place of the extra length
    double cutLength, extraLength;
    int32_t shape, gap;  // 0 list, 1 array, 2 circle: for a head without type
    double tolerance;
    int32_t holeType, gap2;  // 0 oversized, 1 slotted
    double slotX, slotY;
    int32_t rotateSlots, gap3;  // 0 odd, 1 even, 2 parallel
    double planeOffset, depthOffset, rotationOffset;
    int32_t plane, depth, rotation, gap4;  // codes of the bolt dialog
    Vector_c startOffset, endOffset;
    int32_t items[5];  // three washers, two nuts
    int32_t hasBolts;  // 0: only holes
    int32_t slotted[5];
    dotIdentifier_t boltedTo, toBeBolted;
    int32_t otherCount, others[100];
    Vector_c first, second;
    int32_t positionCount, gap5;  // of the bolts; only told
    double x[100], y[100], z[100];
    int32_t connectAssemblies, gap6;
};
static_assert(offsetof(dotBoltGroup_t, first) == 1016 && sizeof(dotBoltGroup_t) == 3480);

VG_EXPORT int dotExportCreateBoltGroup(dotBoltShape_t*, dotBoltGroup_t*);
VG_EXPORT int dotExportModifyBoltGroup(dotBoltShape_t*, dotBoltGroup_t*);
VG_EXPORT int dotExportSelectBoltGroup(dotBoltShape_t*, dotBoltGroup_t*);
