#pragma once

// Loads: their groups, how these are combined, and the pieces that act on single objects.

#include "openapi/analysis/analysis_records.h"

struct dotAdLoadGroupRecord {
    dotAdHead_t head;
    char reserved[72];
    int32_t type;        // by design code
    int32_t direction;   // 1 x, 2 y, 3 z, 4 -x, 5 -y, 6 -z, 0 none
    int32_t compatible;  // groups with the same number above 0 act together
    char name[80];
    int32_t incompatible;  // and never those
};
static_assert(offsetof(dotAdLoadGroupRecord, incompatible) == 472);

struct dotAdLoadFactors_t {
    int32_t count, gap;
    double values[dotAdListSize];
};
struct dotAdLoadCombinationRecord {
    dotAdHead_t head;
    int32_t groupCount, groups[dotAdListSize];
    char name[80];
    int32_t type;  // vamCombinationKind_e
    // For each group the three are multiplied. All counts are equal.
    dotAdLoadFactors_t reliability, combination, partialSafety;
};
static_assert(offsetof(dotAdLoadCombinationRecord, reliability) == 792 && offsetof(dotAdLoadCombinationRecord, partialSafety) == 2392);

struct dotAdDecomposedLoadHead_t {
    dotAdHead_t head;        // object: as it was listed
    dotIdentifier_t actsOn;  // and its kind
    int32_t kind;
    dotIdentifier_t load;   // of the building model
    dotIdentifier_t group;  // its load group
    int32_t component;      // bars and areas: 1 2 3 force along x y z, 4 5 6 moment about x y z; 0 all
};
static_assert(sizeof(dotAdDecomposedLoadHead_t) == 532);

struct dotAdNodeLoadRecord {
    dotAdDecomposedLoadHead_t head;
    int32_t gap;
    Vector_c force, moment;
};
struct dotAdBarLoadRecord {
    dotAdDecomposedLoadHead_t head;
    int32_t isConcentrated;  // a force at the first distance; else one for each mm between the two
    double start, end;       // values
    double startAt, endAt;   // distances from the start of the bar
};
struct dotAdTemperatureLoadRecord {
    dotAdDecomposedLoadHead_t head;
    int32_t gap;
    double change, sideToSide, topToBottom, strain;
};
struct dotAdAreaLoadRecord {
    dotAdDecomposedLoadHead_t head;
    int32_t valueCount, pointCount, gap;
    dotPointColumns_t points;
    double values[dotAdListSize];  // at the points, for each mm²
};
struct dotAdSelfWeightRecord {
    dotAdDecomposedLoadHead_t head;
    int32_t objectCount, valueCount;
    int32_t objects[dotAdListSize];
    double values[dotAdListSize];  // the force on them: x, y, z
};
static_assert(offsetof(dotAdBarLoadRecord, start) == 536 && offsetof(dotAdAreaLoadRecord, points) == 544);
static_assert(offsetof(dotAdAreaLoadRecord, values) == 2920 && offsetof(dotAdSelfWeightRecord, values) == 936);

VG_EXPORT int DotAnalysisExportSelectAnalysisLoadGroup(dotAdLoadGroupRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisLoadCombination(dotAdLoadCombinationRecord*);
VG_EXPORT int DotAnalysisExportInsertAnalysisLoadCombination(dotAdLoadCombinationRecord*);  // under the identifier that is given
VG_EXPORT int DotAnalysisExportModifyAnalysisLoadCombination(dotAdLoadCombinationRecord*);
VG_EXPORT int DotAnalysisExportDeleteAnalysisLoadCombination(dotAdLoadCombinationRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisDecomposedNodeLoad(dotAdNodeLoadRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisDecomposedBarLoad(dotAdBarLoadRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisDecomposedMemberLoad(dotAdBarLoadRecord*);  // the same loads
VG_EXPORT int DotAnalysisExportSelectAnalysisDecomposedAreaLoad(dotAdAreaLoadRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisDecomposedSelfweightLoad(dotAdSelfWeightRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisDecomposedTemperatureLoad(dotAdTemperatureLoadRecord*);
