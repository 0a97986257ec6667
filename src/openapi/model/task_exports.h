#pragma once

// Tasks of the schedule, what they wait for, their work types and objects, for .NET code. Times are in seconds since 1970, wall clock.

#include "openapi/model/object_records.h"

struct dotTask_t {
    dotObjectHead_t head;
    char name[256];
    int32_t completeness;
    int32_t isCritical, isLocal;  // 1: yes
    int32_t workType;             // 0 none
    char description[1024], contractor[256];
    int32_t plannedStart, plannedEnd;
    double plannedWork;
    int32_t actualStart, actualEnd;
    double actualWork;
};
static_assert(sizeof(dotTask_t) == 1752);

struct dotTaskDependency_t {
    dotObjectHead_t head;
    int32_t first, second;
    int32_t kind, lag, isLocal;
};
static_assert(sizeof(dotTaskDependency_t) == 188);

struct dotTaskWorktype_t {
    dotObjectHead_t head;
    char name[256];
};

struct dotTaskObjectAttach_t {
    dotObjectHead_t head;  // the task
    int32_t operation;     // 0 attach, 1 detach
    int32_t count, objects[2048];
};

VG_EXPORT int dotExportCreateTask(dotTask_t*);
VG_EXPORT int dotExportModifyTask(dotTask_t*);
VG_EXPORT int dotExportSelectTask(dotTask_t*);
VG_EXPORT int dotExportCreateTaskDependency(dotTaskDependency_t*);  // 0 also when tasks would wait for each other
VG_EXPORT int dotExportModifyTaskDependency(dotTaskDependency_t*);
VG_EXPORT int dotExportSelectTaskDependency(dotTaskDependency_t*);
VG_EXPORT int dotExportCreateTaskWorktype(dotTaskWorktype_t*);
VG_EXPORT int dotExportModifyTaskWorktype(dotTaskWorktype_t*);
VG_EXPORT int dotExportSelectTaskWorktype(dotTaskWorktype_t*);
VG_EXPORT int dotExportTaskObjectAttach(dotTaskObjectAttach_t*);
