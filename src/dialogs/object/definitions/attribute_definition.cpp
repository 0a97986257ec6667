#include "dialogs/object/definitions/attribute_definition.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/value_types.h"
#include "fundora/text.h"

namespace {

bool hasSameDefault(const diaObjectDBAttribute_c& a, const diaObjectDBAttribute_c& b) {  // of the first one's type
    if (a.valueType == OD_KIND_INTEGER) return a.defaultInteger == b.defaultInteger;
    if (a.valueType == OD_KIND_DOUBLE) return std::abs(a.defaultFloat - b.defaultFloat) <= 1e-7;
    return a.valueType != OD_KIND_TEXT || a.defaultString == b.defaultString;
}

std::string defaultText(const diaObjectDBAttribute_c& definition, int valueType) {
    if (valueType == OD_KIND_INTEGER) return std::to_string(definition.defaultInteger);
    return valueType == OD_KIND_DOUBLE ? tools::FormatText("%.3f", definition.defaultFloat) : definition.defaultString;
}

std::string typeText(int type) {
    constexpr const char* words[] = {"integer", "float", "string"};
    return type >= 0 && type < std::ssize(words) ? words[type] : std::to_string(type);
}

std::string listText(const std::vector<int>& options) {
    std::string text;
    for (const int option : options) text += (text.empty() ? "" : " ") + std::to_string(option);
    return text;
}

std::string listText(const std::vector<std::string>& options) {
    std::string text;
    for (const std::string& option : options) text += ' ' + option;
    return text;
}

}  // namespace

bool diaAttributeHasNoNumbering(const std::string& objectType, const std::string& name) {
    return name == "FixedMainView" || od_is_drawing_dialog_name(objectType);
}

bool diaAttributeHasNoUniqueness(const std::string& objectType) { return od_is_drawing_dialog_name(objectType); }

bool diaObjectDBAttribute_c::IsSameDefinition(const diaObjectDBAttribute_c& other) const {
    return valueType == other.valueType && fieldType == other.fieldType && numbering == other.numbering && unique == other.unique &&
           hidden == other.hidden && std::ranges::is_permutation(integerOptions, other.integerOptions) &&
           std::ranges::is_permutation(stringOptions, other.stringOptions) && hasSameDefault(*this, other);
}

bool diaObjectDBAttribute_c::GetDifferences(const diaObjectDBAttribute_c& other, std::vector<diaObjectAttributeDifference_s>& lines) const {
    const size_t before = lines.size();
    const auto compare = [&](const char* property, const std::string& own, const std::string& others) {
        if (own != others) lines.push_back({property, own, others});
    };
    const auto word = [](bool flag) { return flag ? "yes" : "no"; };
    compare("type", typeText(valueType), typeText(other.valueType));
    compare("fieldtype", std::to_string(fieldType), std::to_string(other.fieldType));
    if (!diaAttributeHasNoNumbering(objectType, name) && !diaAttributeHasNoNumbering(other.objectType, other.name))
        compare("numbering", word(numbering), word(other.numbering));
    if (!diaAttributeHasNoUniqueness(objectType) && !diaAttributeHasNoUniqueness(other.objectType))
        compare("unique", word(unique), word(other.unique));
    compare("hidden", std::to_string(hidden), std::to_string(other.hidden));
    if (!hasSameDefault(*this, other)) lines.push_back({"default", defaultText(*this, valueType), defaultText(other, valueType)});
    if (!std::ranges::is_permutation(integerOptions, other.integerOptions))
        lines.push_back({"options", listText(integerOptions), listText(other.integerOptions)});
    if (!std::ranges::is_permutation(stringOptions, other.stringOptions))
        lines.push_back({"options", listText(stringOptions), listText(other.stringOptions)});
    compare("label", label, other.label);
    return lines.size() == before;
}

int diaObjectDBAttribute_c::GetDialogFieldType() const {
    if (valueType == OD_KIND_INTEGER && !integerOptions.empty()) return OD_OPTION;
    return valueType == OD_KIND_TEXT && !stringOptions.empty() ? OD_STRING_OPTION : valueType;
}

int diaObjectUIAttribute_c::GetDefinitionHash() const {
    const bool fits = defaultFloat > INT32_MIN && defaultFloat < 2147483648.0;
    std::array<int32_t, 43> words{valueType, dialogFieldType, defaultInteger, fits ? int32_t(defaultFloat) : INT32_MIN};
    for (size_t i = 0; i < std::min<size_t>(defaultString.size(), 19); ++i)
        words[4 + i / 4] |= int32_t(uint32_t(uint8_t(defaultString[i])) << i % 4 * 8);
    words[9] = numbering, words[10] = unique, words[11] = hidden;
    std::copy_n(integerOptions.begin(), std::min<size_t>(integerOptions.size(), 30), words.begin() + 12);
    words[42] = int32_t(stringOptions.size());

    uint32_t hash = 0;
    for (const int32_t word : words) hash = (uint32_t(word) ^ hash) * 69069 + 1;
    return std::abs(int32_t(hash) % 2147483646);
}
