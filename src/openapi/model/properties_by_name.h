#pragma once

// Values of objects by name: user-defined attributes, and what reports know of an object ("WEIGHT", "ASSEMBLY.MAINPART.PROFILE").

#include <optional>
#include <string>

#include "openapi/model/record.h"

class DString_c;

enum dotValueType_e : int32_t { DOT_INTEGER = 0, DOT_DOUBLE = 1, DOT_TEXT = 2 };

struct dotPropertyQuery_t {
    char names[10][80];  // of attributes the first 19 characters
    int32_t type;        // dotValueType_e
    int32_t mode;        // 0 attributes by name, 1 report values by name, 2 all attributes of the type, ten at a time
    int32_t id;
    int32_t reserved[17];
    int32_t isFirst;  // mode 2: begins anew
    int32_t count;    // of names; mode 2: how many were delivered
    int32_t found[10];
    int32_t integers[10];
    double doubles[10];
    char texts[10][80];
};
static_assert(sizeof(dotPropertyQuery_t) == 1848);

struct dotPropertyEntry_t {
    char name[80];
    int32_t type, gap;
    int32_t id, sub;  // sub: of an object inside it, which then gets the attribute
    char reserved[64];
    int32_t integer, gap2;
    double number;
    char text[80];
};
static_assert(sizeof(dotPropertyEntry_t) == 256);

// What an attribute of this name gets when a program writes one of these, by the type. Nothing: it can't hold that, and the caller was
// told.
std::optional<model::Value_t> dotAttributeValue(const std::string& name, int type, int32_t integer, double number, const std::string& text);
int dotSetAttribute(int id, const std::string& name, const model::Value_t&);  // with what follows from it; 2: it was so already

VG_EXPORT int dotExportGetProperties(dotPropertyQuery_t*);  // whether there was one
VG_EXPORT int dotExportGetProperty(int id, const char* name, int kind, int type, DString_c* text, double* number,
                                   int* integer);         // kind: 0, 1
VG_EXPORT int dotExportSetProperty(dotPropertyEntry_t*);  // 2: it was so already
