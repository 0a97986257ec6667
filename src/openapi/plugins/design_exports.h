#pragma once

// What .NET code asks while it designs a component, beside named values ("openapi/model/core_interface.h"). At other times all answer 0.

#include "openapi/model/record.h"

struct dotJointStructure_t {
    int32_t component;  // or another object that is designed: then the rest is empty, and the number -1
    int32_t primary;
    int32_t secondaryCount, secondaries[10];
    int32_t group;
    int32_t flags;  // 1 a component of the system, 0x100 a plug-in
    int32_t number;
    Vector_c up;
};
static_assert(sizeof(dotJointStructure_t) == 88);

struct dotPrimaryFramingCondition_t {
    int32_t part, secondaryCount;
    char profile[80];
    int32_t framing;  // model::objects::Framing_e; 0 none of them
};
static_assert(sizeof(dotPrimaryFramingCondition_t) == 92);

struct dotSecondaryFramingCondition_t {
    int32_t part, framing;
    char profile[80];
    int32_t gap[2];
    double skew, slope, cant;     // degrees
    double offset;                // between the tops of both parts
    double shear, axial, moment;  // of the end that is connected
    int32_t end, gap2;            // 1 start, 2 end of the part
    double reserved;
    char material[80];
    int32_t reserved2;
};

struct dotAnalysisResult_t {
    char guid[128];
    int32_t type, object, loadCase, reserved;
    double position;  // along the member; the nearest one answers
    Vector_c point;
    double value;
    int32_t valueType, reserved2;
};
static_assert(offsetof(dotAnalysisResult_t, value) == 176);

VG_EXPORT int dotExportGetComponentName(int id, char* name);  // 82 bytes
VG_EXPORT int dotExportGetJointStructure(dotJointStructure_t*);
VG_EXPORT int dotExportGetJointPrimaryFramingCondition(dotPrimaryFramingCondition_t*);
VG_EXPORT int dotExportGetJointSecondaryFramingCondition(int index, dotSecondaryFramingCondition_t*);
VG_EXPORT int dotExportCommitExcelChanges();  // 0, also when it has stored the values
VG_EXPORT int dotExportExcelQueryAnalysisResult(dotAnalysisResult_t*);
