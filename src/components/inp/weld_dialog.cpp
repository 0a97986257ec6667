/*
 * Turns the values of a welding line into a row of fields on the weld page of a component's
 * dialog, and adds the headings, buttons and picture of that page. read_welding_line collects the
 * values, accepts a full line or one of the shorter forms and hands them to build_weld_row, which
 * finds the default of each field by its place in the line. read_welding_picture only yields a
 * name. add_weld_picture places the picture below the extent that the dialog has at that moment,
 * so it belongs behind the rows.
 */
#include "components/inp/weld_dialog.h"

#include <vector>

#include "base/model_library.h"
#include "components/inp/fields.h"
#include "components/inp/tokens.h"
#include "dialogs/object/engine/buttons.h"
#include "fundora/text.h"

namespace {

enum Format_e { Plain, Length, Angle };

struct WeldField_s {
    const char* suffix;
    int valueType, unitKind;
    int x, dy, width;
    size_t position;  // of its default in the line, from 1; 0: it begins at 0
    Format_e format;
    void (*addOptions)(int initial);
};
constexpr WeldField_s weldFields[] = {
#include "components/inp/weld_fields.inc"
};

struct Heading_s {
    const char *name, *label;
    int x, width;
};
constexpr Heading_s headings[] = {
#include "components/inp/weld_headings.inc"
};

constexpr size_t valuesOfAFullLine = 23, longestName = 19;

void create_weld_field(const WeldField_s& field, int index, const std::string& value) {
    // Row 0 gives names that begin with "w1_", row 1 with "w2_"; the name of the field itself is
    // cut to 19 characters.
    const std::string number = std::to_string(index + 1), prefix = 'w' + number + '_';
    // Compared by address: the field must be passed by reference out of the table, as a copy would
    // never count as the first.
    const bool isFirst = &field == weldFields;
    const InpLabel_s label{isFirst ? number : "", field.valueType == OD_FLOAT ? 50 : field.valueType == OD_INTEGER ? 30 : 0};
    // Rows are 58 apart: with a dy of 0, row 0 lies at 54 and row 1 at 112. The calls below name
    // no field, so they have to follow this one directly.
    inp_add_field(field.valueType, field.unitKind, (prefix + field.suffix).substr(0, longestName),
                  {field.x, 58 * index + 54 + field.dy, field.width}, {prefix + "en", isFirst}, label);
    if (field.valueType == OD_FLOAT) od_set_attribute_value(atof_or_unset(value));
    if (field.valueType == OD_STRING) od_set_attribute_value(od_cut_text(value, 23));
    if (field.valueType == OD_INTEGER || field.addOptions == weld_intermittent_options) od_set_attribute_value(atoi_or_unset(value));
    if (field.valueType == OD_OPTION && value.empty()) od_set_attribute_value(OD_UNSET_INTEGER);  // the component's own
    if (field.format == Length) inp_format_as_length();
    if (field.format == Angle) inp_format_as_angle();
    if (field.addOptions) field.addOptions(atoi_or_unset(value));
}

void build_weld_row(int index, const std::vector<std::string>& values) {
    inp_set_page(OD_WELD_BOARD);
    // Position 3 takes values[2]. A field that a shorter line doesn't reach starts from "0", while
    // a value left empty between commas stays empty and becomes unset.
    for (const WeldField_s& field : weldFields)
        create_weld_field(field, index, field.position && field.position <= values.size() ? values[field.position - 1] : "0");
    if (index == 0) inp_add_button("weld_0_help", "jd_Help___", {980, 0, 80}, da_bind<od_component_help_cb>);
}

bool isShorterForm(size_t count) {
    if (count == 9) {
        inp_reject("Missing comma ,\n");
        inp_reject("Warning: welding angle and finish parameters are missing.\n");
    }
    if (count == 13) inp_reject("Warning: rft parameter is missing.\n");
    return count == 9 || count == 13 || count == 14 || count == 15 || count == 17 || count == 22;
}

std::string pictureOfComponent(const od_object_s& object) {
    constexpr int macroOffset = 1'000'000;
    const int number = object.number;
    if (object.objectDialog->name == "macro")
        return models().GetComponentNumber(number) > macroOffset ? "mac_wpic_S" + std::to_string(number - macroOffset)
                                                                 : "mac_wpic_" + std::to_string(number);
    // A base number of 5 gives "jw_d5"; a number 14 without one gives "jw_j14".
    const int detail = models().GetDetailBaseNumber(number);
    return detail ? "jw_d" + std::to_string(detail) : "jw_j" + std::to_string(number);
}

}  // namespace

bool read_welding_line(int index) {
    std::vector<std::string> values;
    InpToken_s token;
    do {
        // A failure here leaves the page without any field of this row, since the row is built
        // only from a complete line.
        if (!inp_read_token(token)) return false;
        values.emplace_back(tools::Trimmed(token.text));
    } while (token.delimiter == ',' && values.size() < valuesOfAFullLine);
    if (values.size() < 14) inp_reject("Missing comma ,\n");
    // The bracket is tested before the count, so the warnings of isShorterForm appear only for a
    // line that is closed. A full line ends the loop at its 23rd value whatever delimiter follows.
    if (values.size() < valuesOfAFullLine && !(token.delimiter == ')' && isShorterForm(values.size()))) return false;
    build_weld_row(index, values);
    return true;
}

bool read_welding_picture(std::string& name) {
    InpToken_s token;
    if (!inp_read_item(token, InpMissing_e::Bracket)) return false;
    name = od_cut_text(token.text, 75);
    return true;
}

void add_weld_picture(std::string name) {
    const od_object_s& object = *od_current_object();
    if (name.empty() && object.number < 10'000'000) name = pictureOfComponent(object);
    // Number 0 gets no picture, even when a name was given.
    if (object.number == 0 || name.empty()) return;
    inp_set_page(OD_WELD_BOARD);
    inp_add_label(name + "_lb", name + ".xbm", {100, inp_group_extent(INP_WELD_DIALOG).bottom + 20, 255, 180}, 255);
}

void build_weld_dialog_frame() {
    inp_set_page(OD_WELD_BOARD);
    for (const Heading_s& heading : headings) inp_add_label(heading.name, heading.label, {heading.x, 30, heading.width});
    inp_add_sub_dialog_buttons("weld", INP_WELD_DIALOG);
}
