#pragma once

// Results of the active analysis model: those of its last calculation, or of another program, which brings them.

#include "openapi/analysis/analysis_records.h"

enum dotAdResult_e : int32_t {
    DOT_AD_AXIAL = 1,  // of members, in their own axes
    DOT_AD_SHEAR_Y,
    DOT_AD_SHEAR_Z,
    DOT_AD_TORSION,
    DOT_AD_BENDING_Y,
    DOT_AD_BENDING_Z,
    DOT_AD_MOVED_X = 11,     // of nodes: to 13 ways, to 16 turns
    DOT_AD_UTILITY = 23,     // of members
    DOT_AD_REACTION_X = 31,  // of nodes with a support: to 33 forces, to 36 moments
};

struct dotAdResultRecord {
    char text[128];
    int32_t objectKind, object;  // DOT_AD_NODE or DOT_AD_MEMBER
    int32_t loadCase;            // a load group, or a combination with its number negative. 0: the first; Query tells which
    int32_t positionCount;       // told by GetPositions
    Vector_c at;                 // on a member; the result at the nearest position counts, and Query tells where that is
    double tolerance;            // 0: as far away as it may be
    double value;
    int32_t valueType;  // dotAdResult_e
    char unit[36];      // told by Query
    double x[20], y[20], z[20];
};
static_assert(offsetof(dotAdResultRecord, value) == 176 && offsetof(dotAdResultRecord, x) == 224);

VG_EXPORT int DotExportDeleteAnalysisResults(dotAdResultRecord*);  // of an object; 0: all. How many
VG_EXPORT int DotExportGetAnalysisResultPositions(dotAdResultRecord*);
VG_EXPORT int DotExportInsertAnalysisResult(dotAdResultRecord*);
VG_EXPORT int DotExportQueryAnalysisResult(dotAdResultRecord*);
