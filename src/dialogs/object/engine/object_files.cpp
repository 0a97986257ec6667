#include "dialogs/object/engine/object_files.h"

#include <algorithm>
#include <cmath>

#include "ambra/attributes.h"
#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_format.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/object/connections/component_sets.h"
#include "dialogs/object/connections/restraints.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/field_rules.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/engine/kit_dialogs.h"
#include "fundora/file.h"
#include "fundora/misc.h"

namespace {

std::optional<od_file_value_s> parseLine(std::string_view line, bool isWhole) {
    std::string name, text;
    int integer = 0;
    double real = 0;
    const int kind = tools::ParseAttributeLine(line, name, integer, real, text);
    od_attribute_s* attribute = kind == OD_KIND_NONE ? nullptr : od_find_attribute(name);
    if (!attribute || attribute->Kind() == OD_KIND_NONE || (kind == OD_KIND_TEXT) != (attribute->Kind() == OD_KIND_TEXT)) return {};
    if (kind == OD_KIND_INTEGER) real = integer;
    const bool fits = attribute->Kind() != OD_KIND_INTEGER || (real == std::floor(real) && real >= INT32_MIN && real <= INT32_MAX);
    if (kind != OD_KIND_TEXT && !(isWhole && fits)) return {};
    od_file_value_s read{attribute, {}};
    kind == OD_KIND_TEXT ? read.value.Set(OD_KIND_TEXT, text) : read.value.Set(attribute->Kind(), real);
    return read;
}

// Models may have other numbers for the options of an own list, so that its text stands on a line behind the number: COAT/text "red".
// -----------------------------------------------------------------------------------------------------------------------------------

constexpr std::string_view behindName = "/text";

const od_option_s* ownOption(const od_attribute_s& attribute, int value) {
    const environment::envAttributes_c* own = environment::Attributes();
    if (attribute.value_type != OD_OPTION || !od_is_model_object_dialog((*od_current_object_dialog())->name) || !own ||
        !own->Exists(attribute.name) || attribute.name == "OBJECT_LOCKED")
        return nullptr;
    const auto found = std::ranges::find(attribute.options, value + attribute.optionOffset, &od_option_s::value);
    return found == attribute.options.end() ? nullptr : &*found;
}

void takeOptionText(std::string_view line, od_file_value_s& before) {
    std::string name, text;
    int integer = 0;
    double real = 0;
    const od_attribute_s& menu = *before.attribute;
    if (tools::ParseAttributeLine(line, name, integer, real, text) != OD_KIND_TEXT || name != menu.name + std::string(behindName)) return;
    const auto found = std::ranges::find(menu.options, text, &od_option_s::label);
    if (menu.value_type == OD_OPTION && found != menu.options.end()) before.value.Set(OD_KIND_INTEGER, found->value - menu.optionOffset);
}

std::optional<std::vector<od_file_value_s>> parseFile(const std::string& name) {
    ToolFile_c* file = OpenAttributeFileByName(name, "r");
    if (!file) return {};
    std::vector<od_file_value_s> values = od_parse_attribute_file(file);
    CloseAttributeFileByName(file, name, "r");
    return values;
}

void store(const od_file_value_s& read, od_value_s& slot) { slot.Set(read.attribute->Kind(), read.value.Get(read.attribute->Kind())); }

void enable(const od_file_value_s& read, od_value_s& slot) {
    store(read, slot);
    slot.in_use = slot.toggle = 1;
}

std::string fileOf(const std::string& name) { return SanitizeAttributeFileName(od_get_attribute_file_extension(), name); }

void showRead(const od_file_value_s& read) {
    // The fields behind this one show the values of the part that it chooses.
    if (read.attribute->name == "restraints_sec") od_current_restraint_section = std::max(read.value.integer, 0);
    od_show_value(*read.attribute, read.value);
}

od_value_s shownValue(const od_attribute_s& attribute) {
    if (attribute.unitKind == OD_UNIT_ANALYSIS_RESTRAINT) return attribute.name == "restraints_sec" ? od_value_s() : attribute.dialog;
    od_value_s value = od_field_value(attribute);
    if (attribute.value_type == OD_OPTION_FLOAT && value.real == 0) value.Unset();
    return value;
}

}  // namespace

std::vector<od_file_value_s> od_parse_attribute_file(ToolFile_c* file) {
    std::string text;
    char buffer[4096];
    while (const size_t count = file ? tool_fread(buffer, sizeof buffer, file) : 0) text.append(buffer, count);
    std::vector<od_file_value_s> values;
    for (std::string_view rest = text; !rest.empty();) {
        const size_t end = rest.find('\n');
        if (auto read = parseLine(rest.substr(0, end), end != rest.npos))
            values.push_back(std::move(*read));
        else if (!values.empty())
            takeOptionText(rest.substr(0, end), values.back());
        rest.remove_prefix(end == rest.npos ? rest.size() : end + 1);
    }
    if (IsLastAttributeFileOfModel())
        for (const od_file_value_s& read : values) NoteTextOfModel(read.value.text);
    return values;
}

int od_load_attribute_file(const std::string& file) {
    const auto values = parseFile(file);
    if (!values) return 0;
    for (const od_file_value_s& read : *values) {
        enable(read, read.attribute->applied);
        const int subDialog = read.attribute->subDialog;
        if (const diaCurrentDialogScope_c scope{od_current_kit_dialog(subDialog == 2 || subDialog == 3 ? subDialog : 1).c_str()})
            showRead(read);
    }
    return !values->empty();
}

int od_load_named_attribute_file(const std::string& name) { return od_load_attribute_file(fileOf(name)); }

int od_read_attribute_file_to_dial(const std::string& file) {
    const auto values = parseFile(file);
    if (!values) return 0;
    for (const od_file_value_s& read : *values) enable(read, read.attribute->dialog);
    return !values->empty();
}

int od_read_attribute_file_with_callback(const std::string& name, int subDialog, const od_value_setter_t& set) {
    const auto values = parseFile(fileOf(name));
    if (!values) return 0;
    for (const auto& [attribute, value] : *values)
        if (attribute->subDialog == subDialog) set(attribute->name, attribute->Kind(), value, attribute->fieldCallback.parameter);
    return 1;
}

void od_read_attribute_file(ToolFile_c* file, int subDialog, const char* kitDialog, od_layer_e layer) {
    const diaCurrentDialogScope_c isOpen{kitDialog};
    for (const od_file_value_s& read : od_parse_attribute_file(file)) {
        od_attribute_s& attribute = *read.attribute;
        if (attribute.subDialog != subDialog || attribute.dialog.state != OD_ONE_VALUE) continue;
        od_value_s& slot = layer == OD_DIALOG_LAYER ? attribute.dialog : attribute.applied;
        if (!isOpen) {
            store(read, slot);
            continue;
        }
        slot.in_use = 1;
        showRead(read);
        if (subDialog != 1 || attribute.unitKind == OD_UNIT_ANALYSIS_RESTRAINT) store(read, attribute.dialog);
    }
    if (!isOpen) return;
    od_run_rules();
    od_refresh_restraint_fields();
}

void od_write_attribute_file(ToolFile_c* file, int subDialog, const char* kitDialog) {
    const diaCurrentDialogScope_c isOpen{kitDialog};
    const std::string owner = (*od_current_object_dialog() ? (*od_current_object_dialog())->name : "") + "_attributes.";
    for (const od_attribute_s* attribute : od_attributes(subDialog)) {
        if (attribute->Kind() == OD_KIND_NONE || !attribute->dialog.in_use || attribute->dialog.state == OD_VALUES_DIFFER) continue;
        const od_value_s value = isOpen ? shownValue(*attribute) : attribute->applied;
        tool_fprintf(file, "%s%s ", owner.c_str(), attribute->name.c_str());
        if (attribute->Kind() == OD_KIND_INTEGER) tool_fprintf(file, "%d\n", value.integer);
        if (attribute->Kind() == OD_KIND_DOUBLE) tool_fprintf(file, "%s\n", FormatAttributeNumber(value.real).c_str());
        if (attribute->Kind() == OD_KIND_TEXT) tool_fprintf(file, "\"%s\"\n", value.text.c_str());
        if (const od_option_s* chosen = ownOption(*attribute, value.integer))
            tool_fprintf(file, "%s%s%s \"%s\"\n", owner.c_str(), attribute->name.c_str(), behindName.data(), chosen->label.c_str());
    }
}

int od_save_attributes_common(const char* kitDialog, bool isSaveAs) {
    const diaCurrentDialogScope_c scope{kitDialog};
    if (!scope || !od_select_object_dialog_for_dialog(kitDialog)) return 0;
    const std::string name = od_read_text_field(isSaveAs ? "saveas_file" : "get_menu").value_or("");
    if (!diaIsSetNamed(od_is_built_in_set(name) ? "" : name) || name[0] == ' ') return 0;
    const std::string file = fileOf(name), extension = od_get_attribute_file_extension();
    if (!od_save_dialog_values(kitDialog, file)) return 0;
    od_refresh_get_menu();
    od_write_field("get_menu", file.ends_with(extension) ? file.substr(0, file.size() - extension.size()) : file);  // as the menu has it
    return 1;
}
