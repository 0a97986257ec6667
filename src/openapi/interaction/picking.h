#pragma once

// .NET code lets the user pick, selects objects, and starts actions and commands. A pick takes two calls: the first one starts the command
// and returns; when the command is over the callback is called, and the second one fetches what was picked, 99 at a time.

#include "openapi/interaction/synchronization.h"
#include "openapi/model/object_records.h"

struct dotPickRecord_s {
    int32_t type;  // 0, 3, 5 positions; 1, 6 one object; 2 several; 4 both
    int32_t subKind;
    int32_t pointCount;  // goes up: the caller begins with 0
    char prompt[132];
    dotPointColumns_t points;
    int32_t isStart;
    int32_t hasMore;  // stays 1 once it is
    int32_t idCount, reserved;
    int32_t ids[99], types[99];
    dotSynchronization_t finished;
};
static_assert(offsetof(dotPickRecord_s, isStart) == 2520 && offsetof(dotPickRecord_s, finished) == 3328);

struct dotSelectRecord_s {
    int32_t mode;  // 0 nothing is selected any more, 1 keeps the rows for later, 2 selects them and those that were kept
    int32_t count;
    dotIdentifier_t rows[1];  // and on
};

VG_EXPORT int dotExportUIObjectPick(dotPickRecord_s*);
VG_EXPORT int dotExportUIObjectSelect(dotSelectRecord_s*);
VG_EXPORT int dotExportDasStartAction(const char* name, const char*);
VG_EXPORT int dotExportDasStartCommand(const char* name, const char* parameter, dotSynchronization_t finished);
