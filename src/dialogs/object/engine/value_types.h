#pragma once

// The types and the values of attributes in object dialogs.

#include <cstdint>
#include <string>
#include <string_view>

#include "corpa/store/record.h"

enum od_value_type_e : int {
    OD_INTEGER,
    OD_FLOAT,
    OD_STRING,
    OD_OPTION,
    OD_STRING_OPTION,
    OD_PUSHBUTTON,
    OD_LABEL,
    OD_TOGGLE,
    OD_TAB_PAGE,
    OD_LABEL_2,  // from here on only in definitions, but for OD_OPTION_FLOAT: the attribute gets the plain type
    OD_LABEL_3,
    OD_INTEGER_NO_TOGGLE,
    OD_FLOAT_NO_TOGGLE,
    OD_STRING_NO_TOGGLE,
    OD_TOGGLE_NO_TOGGLE,
    OD_OPTION_FLOAT,
    OD_STRING_NOT_MODIFIABLE = 17,
};

enum od_unit_kind_e : int {
#define UNIT_KIND(name) OD_UNIT_##name,
#include "dialogs/object/engine/unit_kinds.inc"
#undef UNIT_KIND
};

enum od_kind_e { OD_KIND_NONE = -1, OD_KIND_INTEGER, OD_KIND_DOUBLE, OD_KIND_TEXT };  // as the alternatives of Value_t
enum od_state_e { OD_ONE_VALUE, OD_SECOND_STATE, OD_VALUES_DIFFER };                  // the last is neither shown nor written

constexpr int OD_UNSET_INTEGER = INT32_MIN;
constexpr double OD_UNSET_DOUBLE = -2147483648.0;  // an unset text is empty

struct od_value_s {  // one layer of an attribute, whose kind tells which of the three values counts
    int toggle = 0;  // enabled
    int in_use = 1;
    od_state_e state = OD_ONE_VALUE;
    int integer = 0;
    double real = 0;
    std::string text;

    model::store::Value_t Get(od_kind_e) const;
    void Set(od_kind_e, const model::store::Value_t&);  // numbers convert, a text is cut to 79 bytes; text for number gives unset, and back
    void Unset();
};

od_kind_e od_storage_kind(int valueType);
bool od_is_label_type(int valueType);
bool od_is_menu_type(int valueType);
bool od_is_unset(const model::store::Value_t&);
std::string od_cut_text(std::string_view text, size_t bytes = 79);  // between two letters

std::string od_value_type_name(int valueType);  // "FLOAT", "UNKNOWN_16"
std::string od_unit_kind_name(int unitKind);
int od_unit_code(int unitKind, int valueType);  // the quantity, for the units library
