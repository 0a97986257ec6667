#pragma once

// Welds for .NET code. The points of a polygon weld wait in the client's list: "openapi/model/list_handlers.h".

#include "openapi/model/list_handlers.h"
#include "openapi/model/object_records.h"

struct dotWeld_t {
    dotObjectHead_t head;  // DOT_WELD or DOT_POLYGON_WELD
    dotObjectHead_t main, secondary;
    double sizeAbove;
    int32_t typeAbove, gap;
    double angleAbove;
    int32_t contourAbove, finishAbove;
    double lengthAbove, pitchAbove;
    int32_t incrementsAbove, gap2;
    double sizeBelow;
    int32_t typeBelow, gap3;
    double angleBelow;
    int32_t contourBelow, finishBelow;
    double lengthBelow, pitchBelow;
    int32_t incrementsBelow;
    char reference[81], gap4[3];
    int32_t shop, around;
    double rootOpeningAbove;
    int32_t position, gap5;  // 1 +x, 2 -x, 3 +y, 4 -y, 5 +z, 6 and 0 -z
    Vector_c direction;      // when it is none of these
    int32_t isStitched, gap6;
    double rootFaceAbove, throatAbove;
    char prefixAbove[21], prefixBelow[21];
    char text[80], gap7[2];
    int32_t electrodeClass;
    double electrodeStrength, electrodeCoefficient;
    int32_t process, inspection;
    int32_t linked[99];  // welds that it joins, up to the first 0
    int32_t reserved;
    int32_t code;
    char text2[80];
    int32_t connectAssemblies;
    int32_t onlyLinked, gap8;  // the linked weld when there is just one; only told
    double rootOpeningBelow, rootFaceBelow, throatBelow;
    int32_t shape;  // 0 continuous, 1 chain, 2 staggered
    int32_t placement, preparation;
    dotClientId_t client;
    int32_t gap9;
};
static_assert(offsetof(dotWeld_t, linked) == 920 && offsetof(dotWeld_t, client) == 1452 && sizeof(dotWeld_t) == 1464);

struct dotWeldGeometry_t {  // in pieces: as many points of one polygon as the caller wants, until there are no more
    dotIdentifier_t object;
    int32_t seam;  // 1 above the line, 2 below it
    int32_t polygonCount, polygon;
    int32_t point, hasMore;
    int32_t capacity, returned;
    int32_t gap;
    dotPointColumns_t points;
};
static_assert(sizeof(dotWeldGeometry_t) == 2480);

VG_EXPORT int dotExportCreateWeld(dotWeld_t*);
VG_EXPORT int dotExportModifyWeld(dotWeld_t*);
VG_EXPORT int dotExportSelectWeld(dotWeld_t*);
VG_EXPORT int dotExportGetWeldGeometry(dotWeldGeometry_t*);
