#pragma once

// Members: the pieces of bars between their nodes.

#include "openapi/analysis/bar_exports.h"

struct dotAdMemberRecord {
    dotAdHead_t head;
    int32_t gap;
    dotAdMaterialRecord material;  // told by the model; of sections only the names can be changed
    dotAdLabel_t label;
    int32_t gap2;
    dotAdCrossSectionRecord startSection;
    Vector_c start;
    dotAdRestraint_t startRelease;
    dotAdCrossSectionRecord endSection;
    Vector_c end;
    dotAdRestraint_t endRelease;
    double values[4];
    int32_t extraFlag;
    char extraText[80];
    int32_t gap3;
    double extraValues[11];
    dotAdDesignCode_t designCode;
    int32_t materialType;
};
static_assert(offsetof(dotAdMemberRecord, startSection.name) == 1140 && offsetof(dotAdMemberRecord, startRelease) == 1360);
static_assert(offsetof(dotAdMemberRecord, endSection.name) == 1740 && offsetof(dotAdMemberRecord, endRelease) == 1960);
static_assert(offsetof(dotAdMemberRecord, extraValues) == 2152 && offsetof(dotAdMemberRecord, materialType) == 2392);

VG_EXPORT int DotAnalysisExportSelectAnalysisMember(dotAdMemberRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisMember(dotAdMemberRecord*);  // a new section is that of the whole part
