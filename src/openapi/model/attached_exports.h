#pragma once

// What belongs to a part, for .NET code: parts that cut it or are added to it, fittings, plane cuts, chamfers of edges, surface
// treatments.

#include "openapi/model/object_records.h"

struct dotBooleanPart_t {
    dotObjectHead_t head, father;
    int32_t operation;  // 1 add, 2 cut
    int32_t reserved;
    dotObjectHead_t operative;  // the part that does it; it stays beside its copy. Only read, when the object is created
};
static_assert(sizeof(dotBooleanPart_t) == 512);

struct dotFittingOrCutPlane_t {
    dotObjectHead_t head;
    dotIdentifier_t father;
    int32_t fatherType;
    char reserved[92];
    Vector_c points[3];
    int32_t type, gap;  // DOT_FITTING or DOT_CUT_PLANE
};
static_assert(sizeof(dotFittingOrCutPlane_t) == 416);

struct dotEdgeChamfer_t {
    dotObjectHead_t head;
    dotIdentifier_t father;
    int32_t fatherType;
    char reserved[92];
    double x, y;
    int32_t type;  // 1 line, 2 rounding
    char reserved2[20];
    Vector_c first, second;  // ends of the edge
    int32_t firstEndType, gap;
    double firstEndSize;
    int32_t secondEndType, gap2;
    double secondEndSize;
    char name[80];
};
static_assert(sizeof(dotEdgeChamfer_t) == 536);

struct dotSurfaceTreatment_t {
    dotObjectHead_t head;
    int32_t type;  // 1 concrete finish, 2 special mix, 3 tile surface, 4 steel finish; 0 is 1
    int32_t colour;
    char material[80];
    double planeOffset, depthOffset;
    char reserved[8];
    int32_t plane, depth;
    char reserved2[8];
    dotContour_t polygon;
    Vector_c start, end;  // told: the first edge of the polygon
    int32_t father;
    char reserved3[1820];
    double thickness;
    char name[80], group[80], finish[60];
    int32_t isCutByFatherCuts;
};
static_assert(offsetof(dotSurfaceTreatment_t, father) == 6296 && sizeof(dotSurfaceTreatment_t) == 8352);

VG_EXPORT int dotExportCreateBooleanPart(dotBooleanPart_t*);
VG_EXPORT int dotExportModifyBooleanPart(dotBooleanPart_t*);  // another father
VG_EXPORT int dotExportSelectBooleanPart(dotBooleanPart_t*);
VG_EXPORT int dotExportCreateFittingOrCutPlane(dotFittingOrCutPlane_t*);
VG_EXPORT int dotExportModifyFittingOrCutPlane(dotFittingOrCutPlane_t*);  // other points
VG_EXPORT int dotExportSelectFittingOrCutPlane(dotFittingOrCutPlane_t*);
VG_EXPORT int dotExportCreateEdgeChamfer(dotEdgeChamfer_t*);
VG_EXPORT int dotExportModifyEdgeChamfer(dotEdgeChamfer_t*);
VG_EXPORT int dotExportSelectEdgeChamfer(dotEdgeChamfer_t*);
VG_EXPORT int dotExportCreateSurfaceTreatment(dotSurfaceTreatment_t*);
VG_EXPORT int dotExportModifySurfaceTreatment(dotSurfaceTreatment_t*);  // all but its father
VG_EXPORT int dotExportSelectSurfaceTreatment(dotSurfaceTreatment_t*);
