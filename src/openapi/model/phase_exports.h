#pragma once

// Phases, and the options that components ask for, for .NET code.

#include "openapi/model/record.h"

struct dotObjectPhase_s {
    int32_t operation;  // get: 0 that of the object, 2 of its number. Set: 1 the object's, 3 create, 4 delete, 5 modify
    int32_t object;
    char reserved[68];
    int32_t number;
    char name[82], comment[80], gap[2];
    int32_t isCurrent;  // setting: it becomes the current one
    int32_t result;
};
static_assert(sizeof(dotObjectPhase_s) == 252);

struct dotPhaseNumbers_s {
    int32_t count;  // may be above the size of the list
    int32_t numbers[10000];
    int32_t result;
};

struct dotPhaseProperty_s {
    char name[24];
    int32_t type;  // 0 integer, 1 double, 2 text
    int32_t isWriting, number, integer;
    double real;
    char text[81];  // .NET's record ends here
};
static_assert(offsetof(dotPhaseProperty_s, text) == 48);

struct dotComponentOptions_s {
    char plateName[10], foldedPlateName[10], gap[4];
    double edgeDistanceFactor;
    int32_t edgeDistanceReference;
    char boltStandard[80], boltSize[20], material[20];
    char weldedMainNumber[20], weldedNumber[20], looseNumber[20], looseAssemblyNumber[20];
    int32_t isWriting;
};
static_assert(sizeof(dotComponentOptions_s) == 240);

VG_EXPORT int dotExportGetObjectPhase(dotObjectPhase_s*);
VG_EXPORT int dotExportSetObjectPhase(dotObjectPhase_s*);
VG_EXPORT int dotExportGetPhaseNumbers(dotPhaseNumbers_s*);
VG_EXPORT int dotExportSetGetPhaseProperty(dotPhaseProperty_s*);
VG_EXPORT int dotExportGetSetComponentOptions(dotComponentOptions_s*);
