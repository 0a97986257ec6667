/*
 * Handles the named sets of values that a component dialog can load and save. The choice in
 * "get_menu" is either a built-in entry, which clears the fields, applies automatic defaults or
 * copies the selected component, or the name of an attribute file. One file holds the values of
 * the main dialog and of dialogs 2 and 3, so loading and saving go through all three. Loading
 * fills the dialog layer, while saving passes through the applied layer for a moment.
 */
#include "dialogs/object/connections/component_sets.h"

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "components/autoconnection/rule_roots.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/object/connections/component_dialogs.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/connections/connection_transfer.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/engine/object_files.h"
#include "fundora/text.h"
#include "view/selection/selection_table.h"

namespace {

// These texts are both shown in the menu and compared with what was chosen, so filling and reading
// must obtain them from the same functions. A file with one of these names cannot be chosen as a
// file.
std::string defaultsEntry() { return msgGetTextOrDefault("j_d", "jd_defaults", "< Defaults >"); }
std::string automaticEntry() { return msgGetTextOrDefault("j_d", "jd_zovevurazoru", "< ZoveVurazoru >"); }
std::string externalEntry() { return diaGetLabelText("albl_External_design"); }

int fillRootMenu(const char* field, int kind) {
    // A dialog without the field is no failure.
    if (!kit_dad_existfield(field)) return 1;
    const std::vector<std::string> roots = diaGetRuleRootNames(kind);
    std::vector<const char*> values{"albl_no_root"};
    for (const std::string& root : roots) values.push_back(root.c_str());
    std::vector<const char*> labels = values;
    // Only the label of the first entry is translated. Its value stays the key "albl_no_root",
    // which is also what the field is set to below.
    labels[0] = diaGetLabelText(values[0]);
    diaSetOptionMenuStrings(field, labels.data(), values.data(), int(values.size()));
    diaSetFieldValue(field, values[0]);
    return 1;
}

}  // namespace

bool od_is_built_in_set(const std::string& name) { return name == defaultsEntry() || name == automaticEntry() || name == externalEntry(); }

int od_fill_component_get_menu(const std::string& extension) {
    const grNames_t builtIn{defaultsEntry(), automaticEntry(), externalEntry()};
    FillAttributeFileFieldEx("get_menu", extension.c_str(), 0, builtIn, {"standard", builtIn[0], builtIn[1]});
    return 1;
}

int od_fill_get_menu_external_design(const std::string& extension) {
    FillAttributeFileFieldEx("get_menu", extension.c_str(), 0, {externalEntry()}, {"standard"});
    return 1;
}

int od_component_get_menu_selected(const char* kitDialog) {
    if (!diaSetCurrentDialog(kitDialog) || !od_select_class_of_kit_dialog(kitDialog)) return 0;
    const std::string chosen = od_read_text_field("get_menu").value_or("");
    std::string saveAs;
    // Only the last branch sets the name to save as. Choosing "standard" puts "standard" into
    // "saveas_file", whereas a built-in entry leaves that field empty.
    if (chosen == defaultsEntry())
        for (const int subDialog : jointSubDialogs(1)) od_clear_sub_dialog_fields(od_current_kit_dialog(subDialog), subDialog);
    else if (chosen == automaticEntry())
        joint_apply_automatic_defaults();
    else if (chosen == externalEntry())
        od_get_selected_component();
    else if (!od_load_component_attribute_set(SanitizeAttributeFileName(od_get_attribute_file_extension(), saveAs = chosen)))
        msgShowInfoText("info", "settings_not_read", chosen);
    // The branches work on other kit dialogs too, so this one is made current again before its two
    // fields are written.
    diaSetCurrentDialog(kitDialog);
    od_write_field("get_menu", chosen);
    od_write_field("saveas_file", saveAs);
    return 1;
}

int od_get_selected_component() {
    const Ids_t selected = selt_get_selected_ids();
    // Only the first selected object counts. With an empty selection the type is 0, which leads to
    // the message below.
    const int type = selected.empty() ? 0 : models().dbGetObjectType(selected[0]);
    if (type == DB_JOINT) return joint_get_selected_into_dialog(selected[0], od_get_current_object_index());
    if (type == DB_MACRO) return dia_get_macro_values_cb(selected[0], od_get_current_object_index());
    jointTellInStatusBar(selected.empty() ? "albl_You_must_select_object" : "albl_Wrong_object_type_selected");
    return 0;
}

bool od_load_component_attribute_set(const std::string& name) {
    ToolFile_c* const whole = OpenAttributeFileByName(name, "r");
    // The file is parsed once before any dialog is touched, so a missing or empty one leaves the
    // values as they are.
    const bool hasValues = whole && !od_parse_attribute_file(whole).empty();
    CloseAttributeFileByName(whole, name, "r");
    if (!hasValues) return false;
    for (const int subDialog : jointSubDialogs(1)) {
        // Each dialog reads the file from its beginning, which takes a new opening: four in all
        // with the check above.
        ToolFile_c* file = OpenAttributeFileByName(name, "r");
        if (!file) return false;
        const std::string dialog = od_current_kit_dialog(subDialog);
        od_read_attribute_file(file, subDialog, dialog.c_str(), OD_DIALOG_LAYER);
        CloseAttributeFileByName(file, name, "r");
        od_set_toggles_to_applied_and_dial_attr(subDialog, 1);
        // Fields exist only in dialogs that are open. For the others the dialog layer alone is
        // filled.
        if (const diaCurrentDialogScope_c isOpen{dialog.c_str()}) od_set_row_toggle_fields(subDialog, 1, od_current_object_dialog());
    }
    diaSetCurrentDialog(od_current_kit_dialog().c_str());
    return true;
}

void od_apply_attribute_file_to_object(ToolFile_c* file, int subDialog, const od_value_setter_t& set) {
    // The file has values for all three dialogs; those of the others are skipped.
    for (const auto& [attribute, value] : od_parse_attribute_file(file))
        if (attribute->subDialog == subDialog) set(attribute->name, attribute->Kind(), value, attribute->fieldCallback.parameter);
}

int od_save_component_attributes(const char* kitDialog, const std::string& name) {
    constexpr int operations = 901, granted = 4;
    // Names that begin with "standard" in any case, such as "Standard_A", need a privilege. A
    // shorter one like "stand" is compared as a whole and does not.
    const bool isStandard = tools::EqualIgnoringCase(name.substr(0, 8), "standard");
    if (!kitDialog || name.empty() || (isStandard && models().GetPrivilege(operations, "SaveStandard") != granted)) return 0;
    ToolFile_c* file = OpenAttributeFile(name, "w");
    if (!file) {
        diaAskContinueAfterFailedSave();
        return 0;
    }
    od_write_attribute_file(file, 1, kitDialog);
    for (const int subDialog : {2, 3}) od_write_attribute_file(file, subDialog, od_current_kit_dialog(subDialog).c_str());
    diaSetCurrentDialog(kitDialog);
    // The set counts as saved only when closing succeeds, too. A failed opening and a failed
    // closing put the same question to the user.
    if (CloseAttributeFile(file, name, "w")) return 1;
    diaAskContinueAfterFailedSave();
    return 0;
}

int od_save_dialog_values(const char* kitDialog, const std::string& name) {
    // Of dialogs that are closed the applied values are saved, which have to stay what they are.
    std::vector<std::pair<od_attribute_s*, od_value_s>> applied;
    // The file is written from the applied layer, so the dialog values take its place meanwhile.
    // The old values return below whether or not the saving worked.
    for (od_attribute_s* attribute : od_attributes()) {
        applied.emplace_back(attribute, attribute->applied);
        attribute->applied = attribute->dialog;
    }
    const int isSaved = od_save_component_attributes(kitDialog, name);
    for (auto& [attribute, value] : applied) attribute->applied = std::move(value);
    return isSaved;
}

int od_save_selected_component_attributes(const char* kitDialog, const std::string& name) {
    const diaCurrentDialogScope_c restoring;
    // With a selection, the values of its first object are fetched into the dialog before saving,
    // and if that fails nothing is saved. Without one, the dialog is saved as it stands.
    if (!kitDialog || (selt_has_rows() && !od_get_selected_component())) return 0;
    return od_save_dialog_values(kitDialog, name);
}

// The two menus differ in their field and in the kind of rule roots they list.
int od_fill_ac_root_menu() { return fillRootMenu("ac_root", 1); }
int od_fill_ad_root_menu() { return fillRootMenu("ad_root", 2); }
