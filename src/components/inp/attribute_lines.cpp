/*
 * Turns one "attribute" or "parameter" line into a field of the current dialog object. The items
 * are taken from the token reader strictly in order: the type word gives value type and unit kind,
 * the optional last items give the place and an enabling rule, and createField makes the field.
 * The calls after that act on the current attribute, the field made last, so they must come before
 * the next field is created. An attribute usually goes on with a block of values in braces, a
 * parameter does not. The row counters in InpLines_s carry the layout from line to line, and false
 * means that the line or block could not be read.
 */
#include "components/inp/attribute_lines.h"

#include <algorithm>
#include <optional>
#include <unordered_set>

#include "base/messages/message.h"
#include "components/inp/fields.h"
#include "components/inp/tokens.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/definition_check.h"
#include "dialogs/object/engine/field_rules.h"
#include "dialogs/object/engine/unit_kinds.h"

namespace {

using enum InpMissing_e;

// A label that starts at x 20 and is 354 wide ends at 374, where the fields begin.
constexpr int labelWidth = 354, fieldX = 374, usualTextLength = 19;

// A negative unit kind means that the word says nothing about it, and the caller's value stays.
struct TypeWord_s {
    const char* word;
    int valueType, unitKind;
};
constexpr TypeWord_s typeWords[] = {
#include "components/inp/type_words.inc"
};

// A width of 0 leaves the choice to createField. isRow tells that the place came from a row and
// not from coordinates, so a label may still be moved to the left edge.
struct Position_s {
    int x = 0, y = 0, width = 0;
    bool isRow = false;
    std::string rule{};
};

// Both lists grow together, so the same index gives the name and the label of one attribute.
std::vector<std::string> attributeNames, attributeLabels;

bool isOneOf(std::string_view word, std::initializer_list<std::string_view> words) { return std::ranges::count(words, word); }
bool isOneOf(int value, std::initializer_list<int> values) { return std::ranges::count(values, value); }
bool isInteger(int valueType) { return valueType == OD_INTEGER || valueType == OD_INTEGER_NO_TOGGLE; }
bool isReal(int valueType) { return valueType == OD_FLOAT || valueType == OD_FLOAT_NO_TOGGLE; }
std::string currentDialogName() { return od_get_current_class_name(od_current_object_dialog()); }

// Matches lwd1 to lwd10, lbd1 to lbd10 and dstv_type2 to dstv_type10 exactly. A name such as lwd11
// or a plain lwd is left to od_is_long_text_field.
bool isLongConnectionText(const std::string& name) {
    for (const std::string_view list : {"lwd", "lbd", "dstv_type"}) {
        if (!name.starts_with(list)) continue;
        for (int number = list == "dstv_type" ? 2 : 1; number <= 10; ++number)
            if (name.substr(list.size()) == std::to_string(number)) return true;
    }
    return od_is_long_text_field(name);
}

void rememberAttribute(const std::string& name, const std::string& label) {
    static std::unordered_set<std::string> known;
    const std::string dialog = currentDialogName();
    // The name is inserted last in this condition, so one that first turns up in a drawing or
    // project dialog can still be remembered from a later dialog. After that the first label
    // stays, as repeated names are dropped.
    if (dialog.find("drawing") != std::string::npos || dialog == "project" || !known.insert(name).second) return;
    const char* text = msgLookupTranslation("j_d", label);
    attributeNames.push_back(name);
    attributeLabels.push_back(label.empty() ? name : text ? od_cut_text(text) : label);
}

// Takes one number as a row, or x and y, then optionally a width, then optionally a rule. No value
// is returned when an item cannot be read.
std::optional<Position_s> read_parameter_xy_position(bool isLabelled, int index, bool isInTabPage) {
    InpToken_s token;
    if (!inp_read_item(token, BracketOrCommaAfter)) return {};
    if (token.delimiter == ')') {
        const int row = token.Place();
        // Here the number in the file is read but not used: labelled fields outside a tab page
        // simply follow each other by the running index.
        if (isLabelled && !isInTabPage) return Position_s{fieldX, 28 * index, 0, true};
        // Rows count from 1 and are 28 high. Without a label, row 3 gives x 480 and y 56, while
        // row 31 starts the other column at x 44 and y 0.
        return Position_s{isLabelled ? fieldX : row <= 30 ? 480 : 44, 28 * (row <= 30 ? row - 1 : row - 31), 0, true};
    }
    Position_s position{token.Place()};
    if (!inp_read_item(token, BracketOrCommaAfter)) return {};
    position.y = token.Place();
    if (token.delimiter == ',') {
        if (!inp_read_item(token, BracketOrCommaAfter)) return {};
        position.width = token.Place();
    }
    // The token is now the width, or still the y value if no width followed. A closing bracket
    // behind either of them means that there is no rule.
    if (token.delimiter == ',') {
        if (!inp_read_item(token, SpacedBracketAfter)) return {};
        position.rule = token.text;
    }
    return position;
}

void setEnableRule(const std::string& rule, bool isOnOption) {
    const size_t colon = rule.find(':');
    if (colon == std::string::npos || !(rule.starts_with("dia_enable_field_ocb") || rule.starts_with("toggle_field"))) return;
    // Only the part behind the colon goes to the callback, so "toggle_field:abc" passes "abc".
    // Rules with another beginning or without a colon are ignored.
    od_set_field_callback(isOnOption ? da_bind<od_enable_rules_cb> : da_bind<od_value_rules_cb>, rule.c_str() + colon + 1);
}

// Name, label, types and check box are given; the rest is filled in.
void createField(od_field_s& field, const Position_s& position) {
    field.labelWidth = field.label.empty() ? 0 : labelWidth;
    const od_object_s* const object = od_current_object();
    const bool isModified = !object || object->iconMenuNumber != 0;  // by the fields that are ticked
    field.hasToggle = isModified && !od_is_label_type(field.valueType);
    field.x = position.x;
    field.y = position.y;
    field.width = position.width >= 1 ? position.width : field.label.empty() ? 60 : 160;
    field.height = 24;
    // After a failure the current attribute would still be the field made before. Clearing it lets
    // the callers see that there is none, as read_string_option_value and inp_read_attribute do.
    if (!od_create_field(field)) *od_current_attribute() = nullptr;
    if (isInteger(field.valueType)) od_set_attribute_value(OD_UNSET_INTEGER);
    if (isReal(field.valueType)) od_set_attribute_value(OD_UNSET_DOUBLE);
    // Passing the usual length lets the rule by dialog, name and unit kind decide.
    inp_set_attribute_toggle_mode(currentDialogName(), field.name, field.unitKind, usualTextLength);
}

// Expects name, label, value type, an item that is not used, the numbering flag, the check switch,
// two more unused items and then, after a comma, the place. The check switch is tested for a known
// word but not stored.
bool inp_read_attribute_header(const InpLines_s& lines, od_field_s& field) {
    InpToken_s name, label, item;
    if (!inp_read_item(name, Comma) || !inp_read_item(label, Comma) || !inp_read_item(item, Comma)) return false;
    // Number is the unit kind for type words that do not name one themselves.
    field = {.unitKind = OD_UNIT_NUMBER, .name = name.text, .label = label.text};
    if (!inp_get_value_type(item.text, field.valueType, field.unitKind))
        return inp_reject("Unknown attribute value type '%s'\n", item.text.c_str());
    const bool isLabel = od_is_label_type(field.valueType);
    if (lines.level && !isLabel) rememberAttribute(field.name, field.label);

    if (!inp_read_item(item, Comma) || !inp_read_item(item, Comma)) return false;
    // Has to be set before createField runs further down. inp_read_attribute clears it again, also
    // when this function returns false.
    od_set_new_attribute_flag_a(item.text == "yes" || item.text == "1");  // affects numbering
    if (!inp_read_token(item)) return false;
    if (!isOneOf(item.text, {"none", "check_max", "check_min", "check_maxmin"}))
        return inp_reject("Unknown attribute check switch '%s'\n", item.text.c_str());
    if (!inp_expect(item, Comma) || !inp_read_item(item, Comma) || !inp_read_item(item, BracketOrCommaAfter)) return false;

    std::optional position = Position_s{field.label.empty() ? 480 : fieldX, 28 * lines.placed, 0, true};
    if (item.delimiter == ',') position = read_parameter_xy_position(!field.label.empty(), lines.placed, lines.isInTabPage);
    if (!position) return false;
    if (isLabel) {
        field.unitKind = OD_UNIT_NOTHING;
        position->width = labelWidth;
        if (position->isRow) position->x = 20;
    } else {
        field.toggleName = field.name + "_en";
    }
    createField(field, *position);
    if (!isLabel) od_set_attribute_formatter_by_unit_kind(field.valueType, field.unitKind);
    setEnableRule(position->rule, field.valueType == OD_OPTION);
    return true;
}

// What the switches behind the values of a list say: 1 marks the default line, 2 sets hasNone. If
// several lines have a 1, the last one counts.
struct Defaults_s {
    std::optional<int> position;
    bool hasNone = false;
};

bool readSwitch(int position, bool isOfOption, Defaults_s& defaults) {
    int value = 0;
    if (!read_nonnegative_int(value, ')', "Illegal default value switch")) return false;
    if (isOfOption && value == 1) defaults.position = position;
    if (isOfOption && value == 2) defaults.hasNone = true;
    return true;
}

// The position is the index of the line in its block and becomes the number of the option. For
// other types it has no effect, and their switch is read but ignored.
bool read_value_line(int position, int valueType, Defaults_s& defaults) {
    InpToken_s value;
    if (!inp_read_token(value)) return false;
    switch (valueType) {
        case OD_INTEGER: od_set_attribute_value(atoi_or_unset(value.text)); break;
        case OD_FLOAT: od_set_attribute_value(atof_or_unset(value.text)); break;
        case OD_STRING: od_set_attribute_value(value.text); break;
        case OD_OPTION: od_add_option_value(value.text, position); break;
    }
    return inp_expect(value, Comma) && readSwitch(position, valueType == OD_OPTION, defaults);
}

bool read_string_option_value(Defaults_s& defaults) {
    InpToken_s label, value;
    if (!inp_read_token(label) || !inp_read_token(value)) return false;
    // The line is read to its end even if the field was not created, so that the reader stays in
    // step with the file.
    if (*od_current_attribute()) od_add_option_text(label.text, value.text);
    return inp_expect(value, Comma) && readSwitch(0, true, defaults);
}

// With the switches 2, 0, 1 the default position is 2, the offset 1 and the default option 1, and
// the value starts unset. With 0, 1, 0 there is no offset, and both default option and value are
// 1. Without any switch the value is 0, the first option.
void storeDefaults(int valueType, const Defaults_s& defaults) {
    od_set_attribute_option_offset(defaults.hasNone);
    if (defaults.position) od_set_attribute_default_option(*defaults.position - defaults.hasNone);
    if (valueType == OD_OPTION) od_set_attribute_value(defaults.hasNone ? OD_UNSET_INTEGER : defaults.position.value_or(0));
}

bool readValueBlock(int valueType) {
    if (!inp_read_opening_brace()) return false;
    const bool isList = valueType == OD_OPTION || valueType == OD_STRING_OPTION;
    Defaults_s defaults;
    int count = 0;
    for (InpToken_s word; inp_read_keyword(word);) {
        if (word.delimiter == '}') {
            // The word can stand directly before the closing brace, and the options are then
            // filled in from the analysis applications.
            if (valueType == OD_STRING_OPTION && word.text == "analysis_link_values") inp_fill_analysis_application_options();
            if (isList) storeDefaults(valueType, defaults);
            return true;
        }
        if (!inp_expect(word, OpeningBracket)) return false;
        if (word.text != "value") continue;
        if (!isList && count >= 2) return inp_reject("More than 1 value lines defined\n");
        if (!(valueType == OD_STRING_OPTION ? read_string_option_value(defaults) : read_value_line(count++, valueType, defaults))) break;
    }
    return false;
}

// A list of distances without a check box is enabled with the number of bolts that it belongs to.
std::string enableNameOfParameter(const od_field_s& field) {
    // "lbd2" gives "nb2_en" and "lwd" gives "nw_en"; a name outside this rule just gets "_en"
    // appended.
    const bool isBoltList = field.valueType == OD_STRING_NO_TOGGLE && field.unitKind == OD_UNIT_TEXT_LIST_DISTANCE;
    if (isBoltList && field.name.starts_with("lbd")) return "nb" + field.name.substr(3) + "_en";
    if (isBoltList && field.name.starts_with("lwd")) return "nw" + field.name.substr(3) + "_en";
    return field.name + "_en";
}

}  // namespace

bool inp_read_attribute(InpLines_s& lines, bool isUnique) {
    od_field_s field;
    // The field is created while the header is read, so the flag must be set before that. Both
    // flags are cleared straight afterwards, before the result is tested, so they cannot pass to a
    // later field.
    od_set_new_attribute_flag_b(isUnique);
    const bool isRead = inp_read_attribute_header(lines, field);
    od_set_new_attribute_flag_a(0);
    od_set_new_attribute_flag_b(0);
    if (!isRead) return false;
    // Labels and attributes with coordinates of their own also use up a row.
    ++lines.placed;

    // Attributes of these kinds have no block of values in the file, so no opening brace is
    // expected for them.
    const bool isFromCatalog =
        isOneOf(field.unitKind, {OD_UNIT_BOLT_STANDARD, OD_UNIT_BOLT_SIZE, OD_UNIT_STUD_STANDARD, OD_UNIT_STUD_SIZE, OD_UNIT_STUD_LENGTH});
    if (!od_is_label_type(field.valueType) && !isFromCatalog && !readValueBlock(field.valueType)) return false;
    if (isOneOf(field.valueType, {OD_STRING, OD_STRING_OPTION, OD_OPTION_FLOAT}))
        inp_fill_default_options(field.unitKind, field.name, field.x + field.width, field.y, OD_UNSET_INTEGER, false);
    if (*od_current_attribute()) od_check_current_attribute(lines.level);
    return true;
}

bool inp_read_parameter_line(InpLines_s& lines, int tab) {
    InpToken_s label, name, item;
    if (!inp_read_token(label)) return false;
    if (tab == INP_GENERAL_PAGE) return inp_reject("Illegal(=reserved) tab definition number %d \n", tab);
    inp_set_page(tab);
    if (!inp_expect(label, Comma) || !inp_read_token(name)) return false;
    if (name.text.empty()) return inp_reject("Illegal parameter name '%s'\n", name.text.c_str());
    if (!inp_expect(name, Comma) || !inp_read_token(item)) return false;
    // An empty label or one that begins with a blank counts as none, and the parameter is then
    // placed by the counter for unlabelled ones.
    const bool isLabelled = !label.text.empty() && label.text[0] != ' ';
    od_field_s field{.name = name.text, .label = isLabelled ? label.text : "", .toggleName = name.text + "_en"};
    if (!inp_get_value_type(item.text, field.valueType, field.unitKind))
        return inp_reject("Unknown parameter type '%s'\n", item.text.c_str());
    if (!inp_expect(item, Comma) || !inp_read_token(item)) return false;
    if (!isOneOf(item.text, {"number", "profile", "text_number", "text"}))
        return inp_reject("Unknown parameter check type '%s'\n", item.text.c_str());
    if (item.delimiter != ')' && item.delimiter != ',')
        return inp_reject("Missing bracket ) or comma   : '%s %c'\n", item.text.c_str(), item.delimiter);

    // A reference, so that the increment at the end moves the counter this parameter was placed
    // by. A line that fails leaves it unchanged.
    int& index = isLabelled ? lines.placed : lines.unlabelled;
    const bool isPlaced = item.delimiter == ',';
    // Without a place the rows are 24 high: index 3 gives y 72, while the same index in a labelled
    // line with a single number outside a tab page gives 28 * 3 = 84.
    const std::optional position =
        isPlaced ? read_parameter_xy_position(isLabelled, index, lines.isInTabPage) : Position_s{fieldX, 24 * index};
    if (!position) return false;
    if (isPlaced) field.toggleName = enableNameOfParameter(field);
    createField(field, *position);
    if (isPlaced || isInteger(field.valueType) || isReal(field.valueType))
        od_set_attribute_formatter_by_unit_kind(field.valueType, field.unitKind);
    if (isOneOf(field.valueType, {OD_STRING, OD_OPTION, OD_STRING_OPTION, OD_OPTION_FLOAT}))
        inp_fill_default_options(field.unitKind, field.name, field.x + field.width, field.y, 0, true);
    // A type that is stored as an integer but is not a number field is treated as an option. Lines
    // without a place have an empty rule, and nothing is set.
    setEnableRule(position->rule, od_storage_kind(field.valueType) == OD_KIND_INTEGER && !isInteger(field.valueType));
    ++index;
    return true;
}

// Set the unit kind before the call, since a word without one leaves it as it is. For an unknown
// word neither result is changed.
bool inp_get_value_type(std::string_view word, int& valueType, int& unitKind) {
    const auto found = std::ranges::find(typeWords, word, &TypeWord_s::word);
    if (found == std::end(typeWords)) return false;
    valueType = found->valueType;
    if (found->unitKind >= 0) unitKind = found->unitKind;
    return true;
}

// If several words share a value type, the first in the table is returned.
const char* inp_get_value_type_name(int valueType) {
    const auto found = std::ranges::find(typeWords, valueType, &TypeWord_s::valueType);
    return found == std::end(typeWords) || valueType == OD_OPTION_FLOAT ? nullptr : found->word;
}

// Any length but 19 is used as given. With 19, a joint gets 79 for the long connection texts and
// 19 otherwise, a macro 255 for file names and 79 otherwise, and other dialogs 59 for profiles and
// 79 otherwise. It acts on the current attribute, so the field must have been created.
void inp_set_attribute_toggle_mode(const std::string& dialog, const std::string& attribute, int unitKind, int length) {
    if (length == usualTextLength && dialog == "joint")
        length = isLongConnectionText(attribute) ? 79 : usualTextLength;
    else if (length == usualTextLength)
        length = dialog != "macro"                                        ? (unitKind == OD_UNIT_PROFILE ? 59 : 79)
                 : isOneOf(unitKind, {OD_UNIT_FILE_IN, OD_UNIT_FILE_OUT}) ? 255
                                                                          : 79;
    od_set_text_length(length);
}

const std::vector<std::string>& inp_user_attribute_names() { return attributeNames; }
const std::vector<std::string>& inp_user_attribute_labels() { return attributeLabels; }
