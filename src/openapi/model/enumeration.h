#pragma once

// Sets of objects for .NET code, 500 at a time. A first call, with start 0, collects the set; the next ones take it up behind the rows they
// already have, until there are no more. What a client leaves half read waits for it until its next first call.

#include <string>
#include <utility>
#include <vector>

#include "openapi/model/object_records.h"

enum EnumerationKind {
    ENUMERATE_SELECTED = 1,
    ENUMERATE_ALL = 2,
    ENUMERATE_CHILDREN = 3,    // of `object`; parameter: 0 all, 1 cuts, 2 bolts, 3 welds, 4 bars, 5 treatments, 8 pour members, 9 pours
    ENUMERATE_FILTER = 4,      // what passes the selection filter
    ENUMERATE_COMPONENTS = 5,  // that use `object`
    ENUMERATE_BOX = 6,
    ENUMERATE_TYPES = 7,             // those in the column of types, up to the first 0
    ENUMERATE_REFERENCE = 8,         // one level of what is inside a reference model, below `object`
    ENUMERATE_MEMBERS = 9,           // objects of its own kind below `object`; parameter 7: those of a hierarchic object
    ENUMERATE_DEPENDANTS = 10,       // what follows a change of `object`
    ENUMERATE_CONNECTED = 11,        // what the selected objects connect
    ENUMERATE_CHANGED = 12,          // since the stamp; parameter: a type, 0 any. Their texts are GUIDs
    ENUMERATE_TYPE_AND_FILTER = 13,  // parameter: the type
    ENUMERATE_DELETED = 14,          // since the stamp, as 12
    ENUMERATE_BOX_IN_VIEW = 16,
};

struct dotEnumerateObjectsRecord_s {
    int32_t hasMore, count;
    int32_t kind, parameter, start;
    dotIdentifier_t rows[500];
    int32_t types[500];
    dotIdentifier_t object;
    char filter[84];
    Vector_c min, max;
    int32_t view;
    char stamp[40];
    dotClientId_t client;
    int32_t gap;
};
static_assert(offsetof(dotEnumerateObjectsRecord_s, min) == 38176 && offsetof(dotEnumerateObjectsRecord_s, client) == 38268);

VG_EXPORT int dotExportEnumerateObjects(dotEnumerateObjectsRecord_s*);  // 0: there is no such set

int dotEnumerateObjects(dotEnumerateObjectsRecord_s&);

// Stamps are numbers of commits as texts in the form of a GUID.
std::string EncodeStaticPairGuid(int first, int second);
bool DecodeStaticPairGuid(const std::string&, int& first, int& second);
std::pair<int, int> ModIdsFromStamp(const std::string&);  // 0 and 0 for an empty text, and for one that is no stamp
