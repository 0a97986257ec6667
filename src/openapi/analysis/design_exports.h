#pragma once

// Design codes of an analysis model, their parameters, and rigid diaphragms. Material classes: 1 steel, 2 concrete, 5 timber.

#include "openapi/analysis/bar_exports.h"

// Whose parameter: for Select in head.owner2Kind 1 of the model's design code, 2 of a part (its identifier in the building in owner2; owner
// is not 0), 3 bar (owner), 4 area (owner), 6 member (owner2); for Modify in head.ownerKind 0 of the design code, 2 part, 3 bar, or member
// where owner2Kind is 6, 4 area. Bars, members and areas share the values of their part.
struct dotAdDesignParameterRecord {
    dotAdHead_t head;  // object: the parameter
    int32_t materialClass;
    int32_t valueKind;  // 1 number, 2 length in m, 3 factor, 4 coded text, 5 strength, 6 to 8 lists
    char text[80];
    int32_t flags;
    union {
        double value;
        int32_t count;  // of the Multi exports, which work on lists of parts
    };
    double values[dotAdListSize];
};
static_assert(offsetof(dotAdDesignParameterRecord, value) == 400 && offsetof(dotAdDesignParameterRecord, values) == 408);

struct dotAdModelDesignCode_t {
    char name[80];  // told by the model
    dotIdentifier_t code;
    int32_t materialClass;
};
struct dotAdDesignPropertiesRecord {
    char modelName[80];
    dotAdModelDesignCode_t steel, concrete, timber;
    int32_t methods[3];
};
static_assert(sizeof(dotAdDesignPropertiesRecord) == 560);

struct dotAdRigidDiaphragmRecord {
    dotAdHead_t head;
    int32_t gap;
    Vector_c low, high;  // corners of its box
    dotIdentifier_t master;
    int32_t nodeCount, nodes[dotAdListSize];
    int32_t partCount, parts[dotAdListSize];
};
static_assert(offsetof(dotAdRigidDiaphragmRecord, parts) == 836);

VG_EXPORT int DotAnalysisExportSelectAnalysisDesignParameter(dotAdDesignParameterRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisDesignParameter(dotAdDesignParameterRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisDesignParameterMulti(dotAdDesignParameterRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisDesignParameterMulti(dotAdDesignParameterRecord*);  // as many values as there are
VG_EXPORT int DotAnalysisExportSelectAnalysisModelDesignProperties(dotAdDesignPropertiesRecord*);
VG_EXPORT int DotAnalysisExportModifyAnalysisModelDesignProperties(dotAdDesignPropertiesRecord*);
VG_EXPORT int DotAnalysisExportSelectAnalysisRigidDiaphragm(dotAdRigidDiaphragmRecord*);
