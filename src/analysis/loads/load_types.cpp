/*
 * Knows the types of load, which design code each belongs to, and how types and codes appear in
 * dialogs. Two tables carry it: the included list of types with their names, and the codes with
 * their menu place and default type. codeOf links them through the number of a type. Names are
 * label texts, so finding a type by name compares the texts as they are shown now.
 */
#include "analysis/loads/load_types.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "calvix/analysis.h"
#include "dialogs/questions/error_dialogs.h"

namespace {

constexpr struct TypeName_s {
    int type;
    const char *option, *key;
} typeNames[] = {
#include "analysis/loads/load_types.inc"
};

// Each default type must be one that codeOf assigns to the same code. There is no code 3, and the
// menu has its own order.
constexpr struct Code_s {
    int code, menuIndex, defaultType;
} codes[] = {{1, 1, 1002}, {2, 2, 2002}, {4, 3, 3002}, {5, 5, 6001}, {6, 6, 7001}, {7, 4, 8001}, {8, 7, 9001}, {9, 8, 9101}};

int codeOf(int type) {
    // Has to come before the switch: 9101 / 1000 is 9 and would give code 8, while 9101 / 100 is
    // 91 and gives code 9.
    if (type / 100 == 91) return 9;
    switch (type / 1000) {
        case 1: return 1;
        case 2: return 2;
        // From here on the thousands are not the code itself: 3002 belongs to code 4, 6001 to code
        // 5.
        case 3: return 4;
        case 6: return 5;
        case 7: return 6;
        case 8: return 7;
        case 9: return 8;
        default: return 0;  // of all codes
    }
}

std::string nameOf(const TypeName_s& row) {
    // Where the row names an option, the option's value is the key of the label, so the name can
    // change with the options.
    return diaGetLabelText(*row.option ? optOptions_c::Get().GetString(row.option).c_str() : row.key);
}

int defaultTypeOf(int code, int otherwise) {
    const auto found = std::ranges::find(codes, code, &Code_s::code);
    if (found != std::end(codes)) return found->defaultType;
    constexpr int undefinedDesignCode = -2206;
    // An unknown code is shown to the user as an error, and the caller's own substitute is
    // returned.
    diaShowErrorDialog(undefinedDesignCode, nullptr, nullptr);
    return otherwise;
}

}  // namespace

std::string loadmLoadTypeName(int type) {
    const auto found = std::ranges::find(typeNames, type, &TypeName_s::type);
    return found == std::end(typeNames) ? "" : nameOf(*found);
}

int loadmLoadTypeFromName(const std::string& name) {
    if (name.empty()) return 0;
    const int code = loadmModelCode();
    // Only types of the model's code and those of all codes are searched, as different codes may
    // use the same name. The first match in the table counts.
    const auto found = std::ranges::find_if(
        typeNames, [&](const TypeName_s& row) { return (codeOf(row.type) == 0 || codeOf(row.type) == code) && nameOf(row) == name; });
    return found == std::end(typeNames) ? 0 : found->type;
}

bool loadmLoadTypeNameIs(const std::string& text, const char* option) {
    return option && text == diaGetLabelText(optOptions_c::Get().GetString(option).c_str());
}

std::vector<int> loadmTypesOfCode(int code) {
    std::vector<int> types;
    for (const TypeName_s& row : typeNames)
        if (codeOf(row.type) == code) types.push_back(row.type);
    // Of the types that belong to all codes only the undefined one is offered, at the end.
    types.push_back(LOAD_TYPE_UNDEFINED);
    return types;
}

bool loadmIsTypeOfCode(int type, int code) { return codeOf(type) == 0 || codeOf(type) == code; }

int loadmModelCode() { return analysis::Analysis_i::Get()->GetLoadModellingCode(); }
int loadmDefaultLoadType() { return defaultTypeOf(loadmModelCode(), 0); }
int loadmDefaultLoadTypeOfCode(int code) { return defaultTypeOf(code, 1002); }

int loadmAnalysisCodeOption() {
    const int code = optOptions_c::Get().GetInt("QZ_ANALYSISCODE");
    // A value that is not in the table, such as 3, falls back to code 1.
    return std::ranges::count(codes, code, &Code_s::code) ? code : 1;
}
bool loadmApplyAnalysisCode() { return analysis::Analysis_i::Get()->SetLoadModellingCode(loadmAnalysisCodeOption()); }

// Code 7 is at place 4 of the menu, and loadmMenuIndexToCode(4) gives 7 again. What is unknown
// becomes 1 in both directions.
int loadmCodeToMenuIndex(int code) {
    const auto found = std::ranges::find(codes, code, &Code_s::code);
    return found == std::end(codes) ? 1 : found->menuIndex;
}
int loadmMenuIndexToCode(int index) {
    const auto found = std::ranges::find(codes, index, &Code_s::menuIndex);
    return found == std::end(codes) ? 1 : found->code;
}

int loadmLockLoadTypeNameFields() {
    constexpr const char* fields[] = {
#include "analysis/loads/load_type_fields.inc"
    };
    for (const char* field : fields) diaSetFieldAttributeFlag(field, diaFieldSensitive, false);
    return 1;
}
