#pragma once

// The definitions of user-defined attributes for .NET code: what there is, of which object types, and changes of it. Their values:
// properties_by_name.h.

#include "openapi/model/record.h"

struct dotcatUserPropertyOption_t {  // the value that is of the definition's type counts
    int32_t integer, gap;
    double number;
    char text[80], label[30], gap2[2];
};
static_assert(sizeof(dotcatUserPropertyOption_t) == 128);

struct dotcatUserPropertyItem_t {
    char name[20], label[60];
    int32_t type;  // 0 integer, 1 double, 2 text; selecting: below 0 any
    uint32_t fieldType, tag;
    uint32_t isNumbering, isUnique, isHidden;
    int32_t integer, gap;
    double number;
    char text[80];
    uint32_t optionCount, gap2;
    dotcatUserPropertyOption_t options[50];
};
static_assert(sizeof(dotcatUserPropertyItem_t) == 6608);

struct dotcatUserPropertyList_t {
    uint32_t objectType;  // "attribute_definitions.cpp" has their codes; others: of all types
    int32_t hasMore, start, count;
    char names[500][20];
    uint32_t types[500];
    dotClientId_t client;
};
static_assert(sizeof(dotcatUserPropertyList_t) == 12024);

struct dotcatUserPropertyObjectTypes_t {
    char name[20];
    uint32_t count, types[100];
};

struct dotcatUserPropertyObjectTypeOperation_t {
    char name[20];
    uint32_t objectType, operation;  // 1 attach, 2 detach
};

VG_EXPORT int dotcatExportEnumerateUserProperties(dotcatUserPropertyList_t*);
VG_EXPORT int dotcatExportSelectUserPropertyItem(dotcatUserPropertyItem_t*);
VG_EXPORT int dotcatExportInsertUserPropertyItem(dotcatUserPropertyItem_t*);
VG_EXPORT int dotcatExportModifyUserPropertyItem(dotcatUserPropertyItem_t*);
VG_EXPORT int dotcatExportDeleteUserPropertyItem(const char* name);
VG_EXPORT int dotcatExportSelectUserPropertyItemObjectTypes(dotcatUserPropertyObjectTypes_t*);
VG_EXPORT int dotcatExportUserPropertyItemObjectTypeOperation(dotcatUserPropertyObjectTypeOperation_t*);
