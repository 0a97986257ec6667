#pragma once

// What can be done to objects of any kind: moving, copying, splitting, joining; what they cover; whether their numbers are up to date.

#include <memory>

#include "openapi/model/list_handlers.h"
#include "openapi/model/object_records.h"

enum dotManipulation_e : int32_t {
    DOT_MOVE = 0,  // by the first vector
    DOT_MOVE_BY_SYSTEMS = 1,
    DOT_COPY = 2,
    DOT_COPY_BY_SYSTEMS = 3,
    DOT_SPLIT =
        4,  // a part at the first vector, or with two points and more along their polygon; bars along the line of the first two vectors
    DOT_COMBINE_PARTS = 5,
    DOT_COMBINE_REBARS = 6,
    DOT_UNGROUP_REBARS = 7,  // the bars go into the client's list of integers
    DOT_GROUP_REBARS = 8,    // those in that list
};

struct dotManipulation_t {
    dotIdentifier_t object, partner;
    dotIdentifier_t result;  // the copy or the second piece
    int32_t operation, gap;
    Vector_c from[3], to[3];  // systems: origin, x axis, y axis
    int32_t count, gap2;
    dotPointColumns_t points;
    dotClientId_t client;
};
static_assert(sizeof(dotManipulation_t) == 2760);

struct dotShadowArea_t {  // the result waits in the client's lists: loops of each polygon, then points of each loop; and the points
    int32_t ids[2048];
    int32_t count, polygonCount;
    dotClientId_t client;
};
static_assert(sizeof(dotShadowArea_t) == 8208);

struct dotNumberingQuery_t {
    int32_t mode;  // 0 one object, 1 the whole model
    int32_t id;
};

VG_EXPORT int dotExportManipulateObject(dotManipulation_t*);
VG_EXPORT int dotExportShadowArea(dotShadowArea_t*);  // of the work plane, seen along its z axis
VG_EXPORT int dotExportShadowAreaComplement(dotShadowArea_t*);
VG_EXPORT int dotExportGetNumberingUpToDate(dotNumberingQuery_t*);
