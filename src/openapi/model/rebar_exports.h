#pragma once

// Single bars, groups of bars, strands and splices for .NET code. A bar of a group, and a section of strands, is a polygon; all of one
// record have as many points. If there are more than it has room for, they are in the client's list of points, one polygon after the other.

#include "openapi/model/rebar_records.h"

struct dotSingleRebar_t {
    dotReinforcement_t base;
    dotRebarHook_t startHook, endHook;
    int32_t pointCount, gap;
    dotPointColumns_t points;
};
static_assert(sizeof(dotSingleRebar_t) == 4776);

struct dotRebarGroup_t {
    dotReinforcement_t base;
    dotRebarHook_t startHook, endHook;
    int32_t exclude;  // 1 no bar, 2 the first, 3 the last, 4 both
    int32_t polygonCount, pointCount, gap;
    double x[990], y[990], z[990];  // 99 for each polygon
    int32_t spacingType;            // 1 a list, 2 the number of bars, else one distance
    int32_t spacingCount, repeats[99], gap2;
    double spacings[99];
    int32_t form, gap3;   // 1 spiral, of one polygon; 2 curved taper, of three
    Vector_c start, end;  // the line along which the bars of one polygon stand
    int32_t kind, gap4;   // 1 straight, 4 curved, 5 circular
};
static_assert(offsetof(dotRebarGroup_t, spacings) == 26576 && sizeof(dotRebarGroup_t) == 27432);

struct dotRebarStrand_t {
    dotReinforcement_t base;
    double tension;
    int32_t polygonCount, pointCount;
    double x[1980], y[1980], z[1980];  // polygons follow each other without gaps
    int32_t unbondingCount, strands[99];
    double fromStart[99], middleToStart[99], middleToEnd[99], fromEnd[99];  // lengths without bond
    Vector_c start, end;
};
static_assert(sizeof(dotRebarStrand_t) == 53480);

struct dotRebarSplice_t {
    dotObjectHead_t head;
    dotReinforcement_t first, second;  // only their identifiers count
    int32_t type, gap;
    double lapLength, offset;
    char reserved[8];
    int32_t barPositions, gap2;
};
static_assert(sizeof(dotRebarSplice_t) == 4864);

VG_EXPORT int dotExportCreateSingleRebar(dotSingleRebar_t*);
VG_EXPORT int dotExportModifySingleRebar(dotSingleRebar_t*);
VG_EXPORT int dotExportSelectSingleRebar(dotSingleRebar_t*);
VG_EXPORT int dotExportSelectSingleRebarApliedAttributes(dotSingleRebar_t*);  // what the next bar of the user would have
VG_EXPORT int dotExportCreateRebarGroup(dotRebarGroup_t*);
VG_EXPORT int dotExportModifyRebarGroup(dotRebarGroup_t*);  // afterwards all points are in the client's list
VG_EXPORT int dotExportSelectRebarGroup(dotRebarGroup_t*);
VG_EXPORT int dotExportCreateRebarStrand(dotRebarStrand_t*);
VG_EXPORT int dotExportModifyRebarStrand(dotRebarStrand_t*);  // it needs a father
VG_EXPORT int dotExportSelectRebarStrand(dotRebarStrand_t*);
VG_EXPORT int dotExportCreateRebarSplice(dotRebarSplice_t*);
VG_EXPORT int dotExportModifyRebarSplice(dotRebarSplice_t*);
VG_EXPORT int dotExportSelectRebarSplice(dotRebarSplice_t*);
