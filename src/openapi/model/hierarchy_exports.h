#pragma once

// Trees over the objects of the model, such as places or types, for .NET code: definitions tell which levels there are, nodes are at them.
// Children of a node are objects and the nodes below it.

#include "openapi/model/object_records.h"

enum dotHierarchicOperation_e : int32_t { DOT_HIERARCHIC_CREATE = 0, DOT_HIERARCHIC_MODIFY = 1, DOT_HIERARCHIC_SELECT = 2 };

struct dotHierarchicDefinition_t {
    dotObjectHead_t head;
    int32_t operation;
    char name[80], text[80], text2[40];
    int32_t kind, flag;
    int32_t father;  // 0 none
    int32_t count, objects[2048];
};
static_assert(offsetof(dotHierarchicDefinition_t, count) == 384);

struct dotHierarchicObject_t {
    dotObjectHead_t head;
    int32_t operation;
    char name[80], reserved[4];
    int32_t definition, father;  // 0 none
    int32_t count, children[2048];
};
static_assert(offsetof(dotHierarchicObject_t, count) == 264);

struct dotHierarchicChildren_t {
    dotObjectHead_t head;  // of the node or definition
    int32_t operation;     // 0 add, 2 list, 3 remove
    int32_t reserved;
    int32_t count, children[2048];
};

VG_EXPORT int dotExportHierarchicDefinition(dotHierarchicDefinition_t*);
VG_EXPORT int dotExportHierarchicObject(dotHierarchicObject_t*);  // modifying without children leaves them as they are
VG_EXPORT int dotExportHierarchicObjectChildrenOperation(dotHierarchicChildren_t*);
