#pragma once

// Parts for .NET code: beams, polybeams, contour plates and items. The record's points stand beside it: two of a beam or an item, else
// all corners with their chamfers.

#include "openapi/model/object_records.h"

struct dotPart_t {
    dotObjectHead_t head;  // its type is that of the part: DOT_BEAM, DOT_POLYBEAM, DOT_CONTOUR_PLATE or DOT_BREP
    double planeOffset, depthOffset, rotationOffset;
    int32_t plane, depth, rotation, gap;  // codes of the part dialogs; plates don't turn
    char profile[1024];                   // empty: as it is; of a new part that of the dialog
    char material[80];                    // empty: as it is
    char partPrefix[80];
    int32_t partStartNumber;
    char assemblyPrefix[80];
    int32_t assemblyStartNumber;
    double warping1, warping2, cambering, shortening;
    char name[80], group[80], finish[80];
    int32_t castUnitType;  // of concrete parts: 0 precast, 1 cast in place
    int32_t pourPhase;     // of parts cast in place
    Vector_c startOffset, endOffset;
    double radius;  // of a curved beam
    int32_t form;   // beam 0, panel 1, strip footing 2, pad footing 3, column 4; plate 1, slab 2
    int32_t gap2;
};
static_assert(sizeof(dotPart_t) == 1824);

struct dotPartLine_t {
    int32_t id;
    int32_t kind;  // 0 centre line, 1 reference line
    int32_t withCuts;
    int32_t count;
    Vector_c points[1000];
};
static_assert(sizeof(dotPartLine_t) == 24016);

// Create and select fill both records from the part.
VG_EXPORT int dotExportCreatePart(dotContour_t*, dotPart_t*);
VG_EXPORT int dotExportModifyPart(dotContour_t*, dotPart_t*);
VG_EXPORT int dotExportSelectPart(dotContour_t*, dotPart_t*);

VG_EXPORT int dotExportGetPartCoordinateSystem(int id, Vector_c* origin, Vector_c* x, Vector_c* y);
VG_EXPORT int dotExportGetPolybeamCoordinateSystem(int id, int leg, int option, Vector_c* origin, Vector_c* x, Vector_c* y);
VG_EXPORT int dotExportGetPartExtrema(int id, Vector_c* min, Vector_c* max);
VG_EXPORT int dotExportGetPartLine(dotPartLine_t*);

// What the dialog for such parts would give a new one.
VG_EXPORT int dotExportSelectPartAppliedAttributes(dotPart_t*, int isConcrete);
VG_EXPORT int dotExportSelectColumnAppliedLevels(int form, int isConcrete, double* bottom, double* top);
