#pragma once

// Groups of settings of an analysis model, also of the part defaults.

#include "openapi/analysis/analysis_records.h"

struct dotAdModelName_t {
    char modelName[80];
};

struct dotAdJobPropertiesRecord {
    dotAdModelName_t head;
    // JobName, Client, JobNumber, PartNumber, ReferenceNumber, JobComment, EngineerName, EngineerDate, CheckerName, CheckerDate,
    // ApproverName, ApproverDate
    char texts[12][80];
    char decimalMark[2];  // told by Modify
};
static_assert(offsetof(dotAdJobPropertiesRecord, decimalMark) == 1040);

struct dotAdModalPropertiesRecord {
    dotAdModelName_t head;
    int32_t model, count;
    double maxFrequency;
    int32_t selfWeightMass;  // X 4, Y 2, Z 1
    int32_t groupCount, groups[dotAdListSize];
    int32_t factorCount;
    double factors[dotAdListSize];
    int32_t directionCount, directions[dotAdListSize];
};
static_assert(offsetof(dotAdModalPropertiesRecord, factors) == 504 && offsetof(dotAdModalPropertiesRecord, directions) == 1300);

struct dotAdOutputPropertiesRecord {
    dotAdModelName_t head;
    // JointCoordinates, MemberInformation, ElementInformation, MemberProperties, MaterialProperties, SupportInformation,
    // JointDisplacements, MemberForces, AnalysisResults, MemberSectionForces, MemberStresses, ElementJointStresses, ElementForces,
    // ElementJointStressesSolid, ModeShapes, SupportReactions, EntireSteelTable, StoryDrift
    int32_t flags[18];
};

struct dotAdSeismicPropertiesRecord {
    dotAdModelName_t head;
    int32_t valueCount, gap;
    double values[dotAdListSize];
    int32_t selfWeightMass;
    int32_t groupCount, groups[dotAdListSize];
    int32_t factorCount;
    double factors[dotAdListSize];
};
static_assert(offsetof(dotAdSeismicPropertiesRecord, groups) == 888 && offsetof(dotAdSeismicPropertiesRecord, factors) == 1288);

struct dotAdSpectrumList_t {
    int32_t count, gap;
    double values[dotAdListSize];
};
struct dotAdSpectrumPropertiesRecord {
    dotAdModelName_t head;
    int32_t modeCount, combination, spectrum, interpolation, xEnabled, yEnabled, zEnabled, damping, missingMassEnabled, dampingKind;
    double x, y, z, factor, scale, missingMass, f1, f2, dampingA, dampingB;
    dotAdSpectrumList_t periods, values, modalRatios;
    int32_t pointCount, points[dotAdListSize];
    dotAdSpectrumList_t ratiosX, ratiosY, ratiosZ;
};
static_assert(offsetof(dotAdSpectrumPropertiesRecord, periods) == 200 && offsetof(dotAdSpectrumPropertiesRecord, ratiosX) == 3000);

// 1 when there is such a model
VG_EXPORT int DotAnalysisExportSelectAnalysisModelJobProperties(dotAdJobPropertiesRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisModelJobProperties(dotAdJobPropertiesRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisModelModalAnalysisProperties(dotAdModalPropertiesRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisModelModalAnalysisProperties(dotAdModalPropertiesRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisModelOutputProperties(dotAdOutputPropertiesRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisModelOutputProperties(dotAdOutputPropertiesRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisModelSeismicProperties(dotAdSeismicPropertiesRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisModelSeismicProperties(dotAdSeismicPropertiesRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisModelSpectrumProperties(dotAdSpectrumPropertiesRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisModelSpectrumProperties(dotAdSpectrumPropertiesRecord*);
