#pragma once

// Drawings and drawing objects for .NET code, 500 at a time. A first call, with start 0, collects the set; the next ones take it up behind
// the rows they already have, until there are no more.

#include "openapi/drawings/object_handler.h"

enum dotGrEnumeratorKind_e : int32_t {  // without parent and drawing | with one of them
    DOT_GR_ENUMERATE_SELECTED = 1,      // drawings selected in the list | objects selected in the open drawing
    DOT_GR_ENUMERATE_ALL = 2,           // drawings of the list | objects of the parent: of a view, the sheet, a set, a grid …
    DOT_GR_ENUMERATE_PICKED = 6,        // what the client's last pick returned
    DOT_GR_ENUMERATE_RELATED = 8,       // to the parent
};

struct dotGrEnumeratorRecord {
    int32_t hasMore, count;
    int32_t kind;
    int32_t isAll;  // 1: of the sheet everything in the drawing, of a view also what its dimension sets and grids consist of
    int32_t start;
    int32_t ids[500], types[500];  // dotGrType_e; of drawings their type
    dotIdentifier_t parent, drawing;
    char reserved[80];
    dotClientId_t client;  // the last list of integers that it has sent: the types it wants; none or an empty one: all
};
static_assert(offsetof(dotGrEnumeratorRecord, drawing) == 4092 && offsetof(dotGrEnumeratorRecord, client) == 4244);

VG_EXPORT uint32_t dotGrExportEnumeratorHandler(dotGrEnumeratorRecord*);  // 0: there is no such set, or nothing in it
