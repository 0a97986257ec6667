#pragma once

// Analysis models as a whole: which one is active, its settings and its parts.

#include "openapi/analysis/analysis_records.h"

struct dotAdModelRecord {  // with an empty name head.object tells the model
    dotAdHead_t head;
    int32_t creationMethod;  // 1 all, 2 work area, 3 selected parts, 4 and 11 selected parts and loads
    char modelFilter[80];
    int32_t analysisMethod;  // 1 first order, 2 P-delta, 3 non-linear
    char engine[80];
    int32_t modelMerge;  // read only
    int32_t iterationCount, integerSetting;
    double iterationAccuracy;
    int32_t transferValue;  // told by the model
    int32_t status;         // the same: 1 empty, 3 out of date, 4 not calculated, 5 calculated
    char problem[80];       // the same: why the last run has no results
    int32_t resultsFrozen, physicalFrozen, secondaryAutodetect;
    char secondaryFilter[80];
    int32_t secondaryKeepAxis;
    double doubleSetting1, doubleSetting2;
    int32_t curvedMode, twinProfiles, memberAxisLocation, releaseByAutoJoint;
};
static_assert(offsetof(dotAdModelRecord, problem) == 504 && sizeof(dotAdModelRecord) == 712);

struct dotAdModelObjectOperationRecord {
    dotAdHead_t head;
    dotIdentifier_t member;  // a part or load of the building model
    int32_t operation;       // 1 add, 2 remove
};
static_assert(offsetof(dotAdModelObjectOperationRecord, operation) == 380);

struct dotAdConnectivityRuleRecord {
    dotAdHead_t head;  // object: the position of the rule, from 0 on
    char group1[60], group2[60];
    int32_t status;
    double distance;
    int32_t linkage1, linkage2;
};
static_assert(sizeof(dotAdConnectivityRuleRecord) == 448);

VG_EXPORT int DotAnalysisExportGetActiveAnalysisModel(dotAdHead_t*);  // into head.object
VG_EXPORT int DotAnalysisExportSetActiveAnalysisModel(dotAdHead_t*);
VG_EXPORT int DotAnalysisExportSelectAnalysisModel(dotAdModelRecord*);  // brings the model up to date first
VG_EXPORT int DotAnalysisExportInsertAnalysisModel(dotAdModelRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisModel(dotAdModelRecord*);
VG_EXPORT int DotAnalysisExportDeleteAnalysisModel(dotAdHead_t*);  // by its name
VG_EXPORT int DotAnalysisExportAnalysisModelObjectOperation(dotAdModelObjectOperationRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisModelConnectivityRule(dotAdConnectivityRuleRecord*);
