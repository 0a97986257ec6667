/*
 * Decides how an attribute value is stored, and reads, converts and clears it accordingly.
 * od_storage_kind maps a value type to one of three kinds, and od_value_s::Get and Set then work
 * on the member of that kind alone. An unset value has a reserved form in each kind, which
 * od_is_unset recognizes without being told the kind. The name and code functions are lookups
 * without state that fall back to a default for numbers they don't know.
 */
#include "dialogs/object/engine/value_types.h"

#include <cmath>
#include <iterator>

#include "fundora/misc.h"

using model::store::Value_t;

// OD_KIND_NONE ends up at the integer too, so a caller that must tell "no value" apart has to look
// at the kind first.
Value_t od_value_s::Get(od_kind_e kind) const {
    return kind == OD_KIND_TEXT ? Value_t(text) : kind == OD_KIND_DOUBLE ? Value_t(real) : Value_t(integer);
}

// OD_KIND_NONE changes nothing, and the members of the other two kinds keep what they had.
void od_value_s::Set(od_kind_e kind, const Value_t& value) {
    const auto* given = std::get_if<std::string>(&value);
    // Both number kinds pass through a double, which holds every int32_t exactly. The two unset
    // numbers are equal as doubles, so unset stays unset in either direction.
    const double number = given ? OD_UNSET_DOUBLE : value.index() == OD_KIND_INTEGER ? std::get<int32_t>(value) : std::get<double>(value);
    if (kind == OD_KIND_TEXT) text = given ? od_cut_text(*given, 255) : "";
    if (kind == OD_KIND_DOUBLE) real = number;
    // The fraction is dropped: 2.9 gives 2 and -2.9 gives -2. 3e9, not-a-number and the unset
    // double fail the comparison and give the unset integer, which keeps the cast within range.
    if (kind == OD_KIND_INTEGER) integer = std::abs(number) <= INT32_MAX ? static_cast<int>(number) : OD_UNSET_INTEGER;
}

// Toggle, in_use and state stay as they are; just the three values are cleared.
void od_value_s::Unset() {
    integer = OD_UNSET_INTEGER;
    real = OD_UNSET_DOUBLE;
    text.clear();
}

// Buttons, labels, tab pages and unknown numbers hold no value and give OD_KIND_NONE.
od_kind_e od_storage_kind(int valueType) {
    switch (valueType) {
        case OD_INTEGER:
        case OD_OPTION:
        case OD_TOGGLE:
        case OD_INTEGER_NO_TOGGLE:
        case OD_TOGGLE_NO_TOGGLE: return OD_KIND_INTEGER;
        case OD_FLOAT:
        case OD_FLOAT_NO_TOGGLE:
        case OD_OPTION_FLOAT: return OD_KIND_DOUBLE;
        case OD_STRING:
        case OD_STRING_OPTION:
        case OD_STRING_NO_TOGGLE:
        case OD_STRING_NOT_MODIFIABLE: return OD_KIND_TEXT;
        default: return OD_KIND_NONE;
    }
}

bool od_is_label_type(int type) { return type == OD_LABEL || type == OD_LABEL_2 || type == OD_LABEL_3; }
bool od_is_menu_type(int type) { return type == OD_OPTION || type == OD_STRING_OPTION || type == OD_OPTION_FLOAT; }

// Variants are equal only when they hold the same alternative, so both unset numbers are compared.
// 0 counts as a set value.
bool od_is_unset(const Value_t& value) {
    const auto* text = std::get_if<std::string>(&value);
    return text ? text->empty() : value == Value_t(OD_UNSET_INTEGER) || value == Value_t(OD_UNSET_DOUBLE);
}

std::string od_cut_text(std::string_view text, size_t bytes) { return tools::CutUtf8(text, bytes); }

// The position in the table is the number in od_value_type_e; nullptr fills the gap at 16 so that
// 17 meets its name. Types 2 and 4 both give "STRING", so a name can't be turned back into its
// type.
std::string od_value_type_name(int type) {
    // clang-format off
    static constexpr const char* names[] = {
        "INTEGER", "FLOAT", "STRING", "OPTION", "STRING", "PUSHBUTTON", "LABEL", "TOGGLE", "TAB_PAGE", "LABEL_2", "LABEL_3",
        "INTEGER_NO_TOGGLE", "FLOAT_NO_TOGGLE", "STRING_NO_TOGGLE", "TOGGLE_NO_TOGGLE", "OPTION_FLOAT", nullptr, "STRING_NOT_MODIFIABLE"};
    // clang-format on
    return type >= 0 && type < std::ssize(names) && names[type] ? names[type] : "UNKNOWN_" + std::to_string(type);
}

// The enum is built from the same list, so a kind added there gets its number and its name
// together.
std::string od_unit_kind_name(int kind) {
    static constexpr const char* names[] = {
#define UNIT_KIND(name) #name,
#include "dialogs/object/engine/unit_kinds.inc"
#undef UNIT_KIND
    };
    return kind >= 0 && kind < std::ssize(names) ? names[kind] : "UNKNOWN_" + std::to_string(kind);
}

int od_unit_code(int unitKind, int valueType) {
    // A plain number is the one kind for which the value type matters. A distance gives 10 for a
    // float and a string alike.
    if (unitKind == OD_UNIT_NUMBER) return valueType == OD_INTEGER ? -2 : valueType == OD_FLOAT ? 400 : 0;
    switch (unitKind) {
        case OD_UNIT_YES_NO: return -2;
        case OD_UNIT_FACTOR: return 400;
        case OD_UNIT_TEXT:
        case OD_UNIT_PROFILE:
        case OD_UNIT_MATERIAL:
        case OD_UNIT_FILE_IN:
        case OD_UNIT_FILE_OUT:
        case OD_UNIT_BOLT_STANDARD:
        case OD_UNIT_STUD_STANDARD:
        case OD_UNIT_WELD_TYPE:
        case OD_UNIT_CHAMFER_TYPE:
        case OD_UNIT_WELDING_SITE:
        case OD_UNIT_BOLT_TYPE:
        case OD_UNIT_REBAR_GRADE:
        case OD_UNIT_REBAR_RADIUS: return -1;
        case OD_UNIT_DISTANCE:
        case OD_UNIT_TEXT_LIST_DISTANCE:
        case OD_UNIT_BOLT_SIZE:
        case OD_UNIT_STUD_SIZE:
        case OD_UNIT_STUD_LENGTH: return 10;
        case OD_UNIT_RATIO: return 1;
        case OD_UNIT_STRAIN: return 2;
        case OD_UNIT_ANGLE: return 5;
        case OD_UNIT_DEFORMATION: return 12;
        case OD_UNIT_DIMENSION: return 14;
        case OD_UNIT_RADIUSOFINERTIA: return 16;
        case OD_UNIT_AREA: return 20;
        case OD_UNIT_AREAPERLENGTH: return 23;
        case OD_UNIT_SECTIONMODULUS: return 31;
        case OD_UNIT_VOLUME: return 32;
        case OD_UNIT_MOMENTOFINERTIA: return 40;
        case OD_UNIT_TORSIONCONSTANT: return 41;
        case OD_UNIT_WARPINGCONSTANT: return 60;
        case OD_UNIT_FORCE: return 100;
        case OD_UNIT_WEIGHT: return 102;
        case OD_UNIT_DISTRIBLOAD: return 110;
        case OD_UNIT_SPRINGCONSTANT: return 112;
        case OD_UNIT_SURFACELOAD: return 120;
        case OD_UNIT_STRENGTH: return 122;
        case OD_UNIT_MODULUS: return 124;
        case OD_UNIT_DENSITY: return 131;
        case OD_UNIT_MOMENT: return 200;
        case OD_UNIT_DISTRIBMOMENT: return 205;
        case OD_UNIT_ROTSPRINGCONST: return 210;
        case OD_UNIT_TEMPERATURE: return 300;
        case OD_UNIT_THERMDILATCOEFF: return 310;
        case OD_UNIT_DATE: return 401;
        case OD_UNIT_DATE_TIME_MIN: return 402;
        case OD_UNIT_DATE_TIME_SEC: return 403;
        default: return 0;
    }
}
