#pragma once

// Meshes, and the bars that any reinforcement consists of, for .NET code.

#include "openapi/model/rebar_records.h"

struct dotRebarMesh_t {
    dotReinforcement_t base;  // its size is not used
    int32_t type, gap;        // 1 polygon, 2 rectangle, 3 bent
    int32_t pointCount, gap2;
    dotPointColumns_t points;
    int32_t spacingType;  // 0 the same distance everywhere, 1 a target, 2 lists
    int32_t longitudinalCount, longitudinalRepeats[99], gap3;
    double longitudinalSpacings[99];
    int32_t crossCount, crossRepeats[99];
    double crossSpacings[99];
    Vector_c start, end;  // a line along the longitudinal bars; of a bent mesh along the cross bars
    double crossLeft, longitudinalLeft, crossRight, longitudinalRight;  // overhangs
    char crossSize[1022], longitudinalSize[1022];
    int32_t gap4;
    double length, width;
    char catalogName[81], gap5[3];
    int32_t crossBarLocation, isCutByFatherCuts;
    int32_t gap6;
    dotRebarHook_t startHook, endHook;  // of a bent mesh
};
static_assert(offsetof(dotRebarMesh_t, length) == 9240 && sizeof(dotRebarMesh_t) == 9416);

struct dotRebarGeometries_t {
    dotIdentifier_t object;
    int32_t first, last;  // bars of this page. Both 0: the first page; unchanged: the next one
    int32_t hasMore;
    int32_t optionA, optionB;
    int32_t pointCounts[990];
    int32_t gap;
    Vector_c points[990];
    double radii[990];  // from the place of the bar's first point on
    double diameters[990];
    int32_t firstPoint;  // of each bar
    int32_t lastCount;   // points that the last bar has in full
};
static_assert(sizeof(dotRebarGeometries_t) == 43664);

VG_EXPORT int dotExportCreateRebarMesh(dotRebarMesh_t*);
VG_EXPORT int dotExportModifyRebarMesh(dotRebarMesh_t*);
VG_EXPORT int dotExportSelectRebarMesh(dotRebarMesh_t*);
// How a mesh with the values of the user's next one would stand in those points; it is not created. Its type is that of the record, or 0
// for the user's next one. The last two points are its line; a polygon has none.
VG_EXPORT int dotExportCreateRebarMeshFromInputValues(const Vector_c* points, int count, dotIdentifier_t* father, dotRebarMesh_t*);
VG_EXPORT int dotExportSelectRebarGeometries(dotRebarGeometries_t*);  // 0 also when some bar could not be told
