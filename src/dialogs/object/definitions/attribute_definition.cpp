/*
 * Compares two definitions of an attribute, words their differences for the user, and gives the
 * options of one the numbers that they have in the other. IsSameDefinition gives a plain verdict,
 * while GetDifferences collects lines of text; both rest on the same test of the defaults.
 * Renumbering has to come before a comparison, since options are compared by number and not by
 * text. The hash condenses a definition to one number, by which a later session can tell whether
 * it has changed.
 */
#include "dialogs/object/definitions/attribute_definition.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <ranges>

#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/value_types.h"
#include "fundora/text.h"

namespace {

// The other two defaults are ignored, as they mean nothing for this type. With a type that is none
// of the three, the defaults count as the same.
bool hasSameDefault(const diaObjectDBAttribute_c& a, const diaObjectDBAttribute_c& b) {  // of the first one's type
    if (a.valueType == OD_KIND_INTEGER) return a.defaultInteger == b.defaultInteger;
    if (a.valueType == OD_KIND_DOUBLE) return std::abs(a.defaultFloat - b.defaultFloat) <= 1e-7;
    return a.valueType != OD_KIND_TEXT || a.defaultString == b.defaultString;
}

// A label is found by the place of its number, and there may be fewer labels than options. With
// options 0 and 5 and the single label None, 0 gives "None" in quotes and 5 gives the bare number.
std::string optionText(const diaObjectDBAttribute_c& definition, int value) {
    const size_t place = std::ranges::find(definition.integerOptions, value) - definition.integerOptions.begin();
    const bool isNamed = place < definition.integerOptions.size() && place < definition.optionLabels.size();
    return isNamed ? '"' + definition.optionLabels[place] + '"' : std::to_string(value);
}

std::string defaultText(const diaObjectDBAttribute_c& definition, int valueType) {
    if (valueType == OD_KIND_INTEGER) return optionText(definition, definition.defaultInteger);
    return valueType == OD_KIND_DOUBLE ? tools::FormatText("%.3f", definition.defaultFloat) : definition.defaultString;
}

std::string typeText(int type) {
    constexpr const char* words[] = {"integer", "float", "string"};
    return type >= 0 && type < std::ssize(words) ? words[type] : std::to_string(type);
}

std::string integerListText(const diaObjectDBAttribute_c& definition) {
    std::string text;
    for (const int option : definition.integerOptions) text += (text.empty() ? "" : " ") + optionText(definition, option);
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

// Integer options count as a set of numbers here: 0 1 2 equals 2 0 1.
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
    // The flag must mean something on both sides, or a difference would be shown that has no
    // effect.
    if (!diaAttributeHasNoNumbering(objectType, name) && !diaAttributeHasNoNumbering(other.objectType, other.name))
        compare("numbering", word(numbering), word(other.numbering));
    if (!diaAttributeHasNoUniqueness(objectType) && !diaAttributeHasNoUniqueness(other.objectType))
        compare("unique", word(unique), word(other.unique));
    compare("hidden", std::to_string(hidden), std::to_string(other.hidden));
    // Both are worded in this definition's type, even when the other has a different one, because
    // hasSameDefault has compared them so.
    if (!hasSameDefault(*this, other)) lines.push_back({"default", defaultText(*this, valueType), defaultText(other, valueType)});
    if (!std::ranges::is_permutation(integerOptions, other.integerOptions))
        lines.push_back({"options", integerListText(*this), integerListText(other)});
    if (!std::ranges::is_permutation(stringOptions, other.stringOptions))
        lines.push_back({"options", listText(stringOptions), listText(other.stringOptions)});
    // A label counts here, so definitions that IsSameDefinition takes as equal can still yield a
    // line.
    compare("label", label, other.label);
    return lines.size() == before;
}

int diaObjectDBAttribute_c::GetDialogFieldType() const {
    if (valueType == OD_KIND_INTEGER && !integerOptions.empty()) return OD_OPTION;
    return valueType == OD_KIND_TEXT && !stringOptions.empty() ? OD_STRING_OPTION : valueType;
}

void diaObjectDBAttribute_c::TakeOptionNumbersOf(const diaObjectDBAttribute_c& other, bool mayBeTranslated) {
    // The old numbers are copied, because integerOptions is overwritten while later passes still
    // compare with them.
    const std::vector<int> own = integerOptions, &others = other.integerOptions;
    const bool areNamed = optionLabels.size() == own.size() && other.optionLabels.size() == others.size();
    if (own.empty() || others.empty() || !areNamed) return;

    std::vector<bool> isNumbered(own.size()), isTaken(others.size());
    // Each option is paired at most once, and a negative number only with a negative one. The
    // passes go from strict to loose, so an exact match is never lost to a weaker one. Say the
    // other has 0 None, 1 Shop, 2 Site and this one 0 None, 1 Site, 2 Paint: None keeps 0, Site
    // gets 2, and Paint finds no partner.
    const auto pair = [&](auto isSame) {
        for (size_t i = 0; i < own.size(); ++i)
            for (size_t j = 0; j < others.size() && !isNumbered[i]; ++j)
                if (!isTaken[j] && (own[i] < 0) == (others[j] < 0) && isSame(i, j)) {
                    integerOptions[i] = others[j];
                    isNumbered[i] = isTaken[j] = true;
                }
    };
    const auto hasSameText = [&](size_t i, size_t j) { return optionLabels[i] == other.optionLabels[j]; };
    const auto hasSameNumber = [&](size_t i, size_t j) { return own[i] == others[j]; };
    pair([&](size_t i, size_t j) { return hasSameText(i, j) && hasSameNumber(i, j); });
    pair(hasSameText);
    if (mayBeTranslated) pair(hasSameNumber);
    // New options count on from the other's highest number, so Paint above gets 3. If the other
    // has just negative numbers, counting starts at 0. A negative option without a partner keeps
    // its number.
    for (int next = std::max(std::ranges::max(others), -1); size_t i : std::views::iota(size_t(0), own.size()))
        if (!isNumbered[i] && own[i] >= 0) integerOptions[i] = ++next;
    // The default follows its option: 1, which meant Site, becomes 2. One that is not among the
    // options stays.
    if (const auto standard = std::ranges::find(own, defaultInteger); standard != own.end())
        defaultInteger = integerOptions[standard - own.begin()];
}

int diaObjectUIAttribute_c::GetDefinitionHash() const {
    // Converting a float outside the range of int32_t is undefined, so such values, and NaN, share
    // one substitute. Others lose their fraction: 2.2 and 2.7 hash alike.
    const bool fits = defaultFloat > INT32_MIN && defaultFloat < 2147483648.0;
    // The layout and the limits below must stay as they are, or the numbers in users' files would
    // no longer match.
    std::array<int32_t, 43> words{valueType, dialogFieldType, defaultInteger, fits ? int32_t(defaultFloat) : INT32_MIN};
    // Four characters go into a word, the first lowest: "AB" gives 0x4241. Going through uint8_t
    // keeps a character above 127 from spilling over its neighbours.
    for (size_t i = 0; i < std::min<size_t>(defaultString.size(), 19); ++i)
        words[4 + i / 4] |= int32_t(uint32_t(uint8_t(defaultString[i])) << i % 4 * 8);
    words[9] = numbering;
    words[10] = unique;
    words[11] = hidden;
    std::copy_n(integerOptions.begin(), std::min<size_t>(integerOptions.size(), 30), words.begin() + 12);
    words[42] = int32_t(stringOptions.size());

    uint32_t hash = 0;
    for (const int32_t word : words) hash = (uint32_t(word) ^ hash) * 69069 + 1;
    // The remainder is taken first, because the absolute value of INT32_MIN does not fit; that one
    // gives 2.
    return std::abs(int32_t(hash) % 2147483646);
}
