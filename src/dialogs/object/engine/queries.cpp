#include "dialogs/object/engine/queries.h"

#include <set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/component.h"
#include "corpa/records/types.h"
#include "dialogs/object/attribute_texts.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/records.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/user_attribute_values.h"
#include "fundora/date.h"
#include "fundora/log.h"
#include "view/selection/selection_table.h"

namespace {

od_attribute_info_s infoOf(const od_attribute_s& attribute) {
    od_attribute_info_s info{
        attribute.name,       attribute.label, "", od_unit_code(attribute.unitKind, attribute.value_type), attribute.unitKind,
        attribute.value_type, attribute.flagA, {}};
    for (const od_option_s& option : attribute.options) info.options.emplace_back(option.value, option.label);
    return info;
}

od_attribute_infos_t describe(const std::string& objectDialog, bool (*isWanted)(const od_attribute_s&)) {
    const diaObjectDialogScope_c scope{objectDialog.c_str()};
    if (!scope) return {};
    std::map<int, std::string> tabs;
    for (const od_attribute_s* page : od_attributes())
        if (page->value_type == OD_TAB_PAGE) tabs.emplace(page->tab, page->label);
    od_attribute_infos_t infos;
    for (const od_attribute_s* attribute : od_attributes())
        if (isWanted(*attribute)) infos.emplace_back(infoOf(*attribute)).tabLabel = tabs[attribute->tab];
    return infos;
}

od_attribute_s* fieldOf(const char* dialog, const char* field) {
    if (!dialog || !field) return nullptr;
    const diaObjectDialogScope_c restoring(nullptr);
    return od_select_class_of_kit_dialog(dialog) ? od_find_attribute(field) : nullptr;
}

od_attribute_s* partnerOf(const char* dialog, std::string_view field) {  // prefix and start number are set on an assembly together
    if (!od_is_assembly_dialog_name(od_get_object_dialog_name(dialog))) return nullptr;
    return fieldOf(dialog, field == "AssemblyPrefix" ? "AssemblyStartNumber" : field == "AssemblyStartNumber" ? "AssemblyPrefix" : nullptr);
}

const od_attribute_s* attributeOfType(int objectType, const std::string& name) {
    const diaObjectDialogScope_c restoring(nullptr);
    for (const std::string& dialog : uda_dialogs_of_object_type(objectType))
        if (const od_attribute_s* attribute = od_select_object_dialog(dialog) ? od_find_attribute(name) : nullptr) return attribute;
    return nullptr;
}

}  // namespace

// --- Lists

od_attribute_infos_t od_describe_dialog_attributes(const std::string& objectDialog, bool inUpperCase) {
    od_attribute_infos_t infos = describe(
        objectDialog, [](const od_attribute_s& one) { return one.unitKind != OD_UNIT_NOTHING && one.value_type != OD_PUSHBUTTON; });
    if (inUpperCase)
        for (od_attribute_info_s& info : infos) diaUpperCaseIfOption(info.name.data());
    return infos;
}

od_attribute_infos_t od_attribute_tables(const std::string& objectDialog) {
    return describe(objectDialog, [](const od_attribute_s& one) { return one.Kind() != OD_KIND_NONE; });
}

od_attribute_infos_t od_list_all_part_attributes(bool inUpperCase) {
    od_attribute_infos_t all;
    std::set<std::string> names;
    for (const char* dialog : {"part", "beam", "beamortho", "column", "twinprofile", "contourplate", "concrete_beam", "concrete_column",
                               "pad_footing", "strip_footing", "concrete_panel", "concrete_slab"})
        for (od_attribute_info_s& info : od_describe_dialog_attributes(dialog, inUpperCase))
            if (names.insert(info.name).second) all.push_back(std::move(info));
    return all;
}

std::optional<od_attribute_info_s> od_describe_attribute(const std::string& name) {
    const od_attribute_s* attribute = od_find_attribute(name);
    return attribute ? std::optional(infoOf(*attribute)) : std::nullopt;
}

std::optional<od_attribute_info_s> od_find_part_attribute_info(const std::string& name) {
    const od_attribute_s* attribute = attributeOfType(DB_PART, name);
    return attribute ? std::optional(infoOf(*attribute)) : std::nullopt;
}

std::vector<std::pair<int, std::string>> od_list_macros() {
    std::vector<std::pair<int, std::string>> macros;
    if (const od_class_s* dialog = od_find_object_dialog("macro"))
        for (const auto& macro : dialog->objects)
            if (macro->flags & OD_LISTED_MACRO) macros.emplace_back(macro->number, macro->name);
    return macros;
}

std::optional<std::string> od_component_name(int number) {
    const diaObjectDialogScope_c scope{"joint"};
    const od_object_s* object = scope ? od_object_by_number(number) : nullptr;
    return object && object->number == number ? std::optional(object->name) : std::nullopt;
}

int od_find_selected_component_object(int wanted) {
    const auto isOfDialog = [](int id, auto record) {
        return models().ReadObjectRecord(id, record.type, record) && record.joint_no == od_get_current_object_index();
    };
    int found = 0;
    const int cursor = selt_open_select_cursor();
    for (int id, sub, type; !found && selt_fetch_row(cursor, &id, &sub, &type);) {
        if (type != wanted && type != wanted + 100) continue;
        const int component =
            type % 100 == SEL_GRID || type == SEL_REFERENCE ? models().GetFather(id) : id;  // these stand for what made them
        if (isOfDialog(component, db_joint_c_tag()) || isOfDialog(component, db_macro_c_tag())) found = component;
    }
    sel_close_cursor(cursor);
    return found;
}

bool od_attribute_affects_numbering(const std::string& name, int object) {
    return name == "FixedMainView" ? models().IsMainViewAttributeUsed(object) : numIsFreeODAttribute(name);
}

// --- Attributes of the current dialog object

bool od_attribute_is_option(const std::string& name) {
    const od_attribute_s* attribute = od_find_attribute(name);
    return attribute && (attribute->value_type == OD_OPTION || attribute->value_type == OD_STRING_OPTION);
}

std::optional<int> od_get_option_default(int value, const std::string& name) {
    const od_attribute_s* menu = value == OD_UNSET_INTEGER ? od_find_attribute(name) : nullptr;
    if (!menu || menu->value_type != OD_OPTION || (menu->defaultOption == -1 && menu->optionOffset)) return {};
    return menu->defaultOption == -1 ? 0 : menu->DefaultValue();
}

std::optional<od_value_s> od_copy_dialog_slot(const std::string& name) {
    const od_attribute_s* attribute = od_find_attribute(name);
    return attribute ? std::optional(attribute->dialog) : std::nullopt;
}

od_unit_kind_e od_get_attribute_unit_kind(const std::string& name) {
    const od_attribute_s* attribute = od_find_attribute(name);
    return attribute ? attribute->unitKind : OD_UNIT_NOTHING;
}

std::optional<std::string> od_get_toggle_field_name(int subDialog, const std::string& name) {
    const od_attribute_s* attribute = od_find_attribute(name);
    return attribute && attribute->subDialog == subDialog && attribute->OwnsToggle() ? std::optional(attribute->toggleName) : std::nullopt;
}

// --- Marks

int od_get_attribute_mark(const char* dialog, const char* field) {
    const od_attribute_s* attribute = fieldOf(dialog, field);
    return attribute ? attribute->dialog.in_use : 0;
}

int od_set_attribute_mark(const char* dialog, const char* field) {
    od_attribute_s* attribute = fieldOf(dialog, field);
    if (!attribute) return 0;
    if (od_attribute_s* partner = partnerOf(dialog, field)) partner->dialog.in_use = 1;  // or a saved set would hold half a series
    return attribute->dialog.in_use = 1;
}

int od_clear_attribute_mark(const char* dialog, const char* field) {
    if (od_attribute_s* attribute = fieldOf(dialog, field)) attribute->dialog.in_use = 0;
    return dialog && od_object_dialog_exists(od_get_object_dialog_name(dialog));
}

bool od_is_attribute_unmarked(const char* dialog, const char* field) {
    const od_attribute_s* attribute = fieldOf(dialog, field);
    if (!attribute || attribute->dialog.in_use) return false;
    const std::string name = od_get_object_dialog_name(dialog);
    const od_attribute_s* partner = partnerOf(dialog, field);
    return partner ? !partner->dialog.in_use
                   : od_is_assembly_dialog_name(name) || name == "pour_object" || od_is_other_object_dialog(dialog);
}

int od_release_attribute(const char* dialog, const char* field) {
    if (!dialog || !field) return 0;
    const std::string name = od_get_object_dialog_name(dialog);
    if (!od_is_assembly_dialog_name(name))
        return name == "pour_object" || (od_is_other_object_dialog(dialog) && od_get_attribute_mark(dialog, field));
    if (od_attribute_s* partner = partnerOf(dialog, field)) partner->dialog.in_use = 0;
    return od_clear_attribute_mark(dialog, field);
}

int od_unload_other_object_dialogs() {
    int any = 0;
    for (const auto& [name, dialog] : od_object_dialogs())
        if (!od_is_model_object_dialog(name))
            for (const auto& object : dialog->objects) {
                object->valuesLoaded = false;
                any = 1;
            }
    return any;
}

// --- Values as their dialog shows them

std::optional<std::string> od_get_option_value_label(int objectType, const std::string& name, int value, bool withNumber) {
    const od_attribute_s* menu = attributeOfType(objectType, name);
    if (!menu || !qzAssert(menu->value_type != OD_STRING_OPTION, "pAttribute->value_type != 4")) return {};
    for (const od_option_s& option : menu->options)
        if (option.value - menu->optionOffset == value) return (withNumber ? std::to_string(value) + ' ' : "") + option.label;
    return {};
}

std::optional<std::string> od_get_date_attribute_text(int objectType, const std::string& name, int value) {
    const od_attribute_s* date = attributeOfType(objectType, name);
    if (!date || date->unitKind < OD_UNIT_DATE || date->unitKind > OD_UNIT_DATE_TIME_MIN) return {};
    if (value == 0 || value == OD_UNSET_INTEGER) return "";
    optOptions_c& options = optOptions_c::Get();
    return tools::get_date_time_string_ex(value, {.withTime = date->unitKind != OD_UNIT_DATE,
                                                  .withSeconds = date->unitKind == OD_UNIT_DATE_TIME_SEC,
                                                  .imperialDate = options.IsImperialDate(),
                                                  .imperialTime = options.IsImperialTime()});
}

std::optional<std::string> od_format_attribute_value(int objectType, const std::string& name, const std::string& value) {
    const od_attribute_s* attribute = attributeOfType(objectType, name);
    if (!attribute || attribute->unitKind == OD_UNIT_DATE) return {};
    if (attribute->value_type == OD_STRING_OPTION) {
        const auto chosen = std::ranges::find(attribute->options, value, &od_option_s::text);
        return chosen == attribute->options.end() ? value : chosen->label;
    }
    const intptr_t text =
        da_call(attribute->formatCallback.function, DA_FORMAT,
                {intptr_t(""), intptr_t(""), attribute->value_type == OD_OPTION ? 3 : 1, intptr_t(value.c_str()), intptr_t("QZ_MACRO")});
    return text ? std::optional<std::string>(reinterpret_cast<const char*>(text)) : std::nullopt;
}
