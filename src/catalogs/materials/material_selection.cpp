#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/tool_scan.h"
#include "catalogs/materials/material_common.h"
#include "catalogs/materials/material_dialogs.h"
#include "catalogs/materials/material_tree.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/object_dialogs.h"

namespace {

struct Remembered_s {  // a check box whose state outlives the session
    const char *field, *key;

    bool Read() const {
        int value = 0;
        return diaGetRegistryInt("GUI", key, "Visible", &value) && value;
    }
    void Write(bool isOn) const { diaSetRegistryInt("GUI", key, "Visible", isOn); }
};
constexpr Remembered_s details{"chkButShowDetails", "MaterialSelectionDialogDetails"};
constexpr Remembered_s aliases{"chkButShowAliases", "MaterialSelectionDialogAliases"};

std::string materialOf(const std::string& rowText) {  // an alias stands for its material
    std::string name;
    return !rowText.empty() && diaMaterials() && diaMaterials()->FindMaterialName(rowText, name) ? name : std::string();
}

class diaMaterialSelect_ci : public diaMaterialCommon_ci {
public:
    diaMaterialSelect_ci(const DString_c& name, const DString_c& definition);
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommand(const DString_c& command) override;

private:
    bool ShowDetails();
    bool ShowAliases();
    bool ShowSelected();
    bool ShowCallersMaterial();
    bool GiveToCaller();

    DString_c caller, textField, enableField;
};

diaMaterialSelect_ci::diaMaterialSelect_ci(const DString_c& name, const DString_c& definition)
    : diaMaterialCommon_ci(name, definition, "albl_Select_material") {
    for (const char* field : {"butExport", "butImport", "butUpdate", "butDesignDefinitions", "butUserAttributeDefinitions"})
        diaFieldSetAttribute1(field, false);
    SetValuesSensitive(false);
    ClearFields();
    diaFieldSetInt(details.field, details.Read());
    ShowDetails();
    diaFieldSetInt(aliases.field, aliases.Read());
    ShowAliases();
}

bool diaMaterialSelect_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "SET_PART_DIALOG_NAME") {
        caller = value;
        return true;
    }
    if (command == "SET_PART_DIALOG_TEXT_FIELD_NAME") {
        textField = value;
        ShowCallersMaterial();
        return true;
    }
    if (command == "SET_PART_DIALOG_ENABLE_FIELD_NAME") {
        enableField = value;
        return true;
    }
    if (command != "SET_PART_MATERIAL_TYPE") return diaMaterialCommon_ci::OnCommandValue(command, value);
    if (const auto selected = Selected(); !selected || selected->text.empty()) tree->ExpandRow(diaMaterialTypeOfKeyword(value.String()));
    return true;
}

bool diaMaterialSelect_ci::OnCommand(const DString_c& command) {
    if (command == "COMMAND_APPLY" || command == "COMMAND_OK" || command == "APPLY") return GiveToCaller();
    if (command == "SET_DETAILS_VISIBILITY") return ShowDetails();
    if (command == "SET_ALIASNAME_VISIBILITY") return ShowAliases();
    if (command == "TREE_ROW_SELECTED") return ShowSelected();
    return diaMaterialCommon_ci::OnCommand(command);
}

bool diaMaterialSelect_ci::ShowDetails() {
    const bool isOn = diaIsCheckBoxOn(details.field);
    details.Write(isOn);
    if (!diaFieldSetAttribute1("contTabbedItems", isOn)) return false;
    int width = 0, height = 0;
    if (!isOn && GetFrameSize(&width, &height)) SetFrameSize(10, height);  // as narrow as the rest allows
    return true;
}

bool diaMaterialSelect_ci::ShowAliases() {
    hasAliasRows = diaIsCheckBoxOn(aliases.field);
    aliases.Write(hasAliasRows);
    const auto selected = Selected();
    if (!ResetFilter() || !RefreshTree()) return false;
    if (!selected || SelectMaterial(materialOf(selected->text))) return true;
    tree->SelectRow(selected->type);
    ClearFields();
    return true;
}

bool diaMaterialSelect_ci::ShowSelected() {
    const auto selected = Selected();
    const bool isMaterial = selected && !selected->text.empty();
    for (const char* menu : {"optMnuDesignCode1", "optMnuDesignCode2"}) diaFieldSetAttribute0(menu, isMaterial);
    if (isMaterial) return ShowMaterial(materialOf(selected->text));
    ClearFields();
    return true;
}

bool diaMaterialSelect_ci::ShowCallersMaterial() {
    std::string name;
    if (const diaCurrentDialogScope_c scope{caller}; !scope || !diaFieldGetString(textField, name)) return false;
    return SelectMaterial(materialOf(name));
}

bool diaMaterialSelect_ci::GiveToCaller() {
    const auto selected = Selected();
    const std::string name = selected ? materialOf(selected->text) : "";
    if (name.empty()) return false;
    const diaCurrentDialogScope_c scope{caller};
    std::string now;
    if (!scope || !diaFieldGetString(textField, now)) return false;
    diaEnableOnCB(nullptr, textField, enableField);
    if (now == name) return true;
    if (od_is_other_object_dialog(caller)) od_set_attribute_mark(caller, textField);
    return diaFieldSetString(textField, name.c_str());
}

int selectForField(const char* dialog, const char*, const char* parameter) {
    diaOpenMaterialSelection(dialog, parameter);
    return 0;
}

}  // namespace

int diaOpenMaterialSelection(const char* callingDialog, const char* parameter) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    std::string textField, checkButton, type;
    if (!manager || !callingDialog || !parameter || !tool_get_key_value(parameter, "TextField", textField)) return 0;
    tool_get_key_value(parameter, "CheckButton", checkButton);  // some fields have none
    const DString_c name = diaMaterialSelectionName;
    const bool isReady = manager->ShowDialog(name, "diaMaterialManager") &&
                         manager->SendCommandValue(name, "SET_PART_DIALOG_NAME", callingDialog) &&
                         manager->SendCommandValue(name, "SET_PART_DIALOG_TEXT_FIELD_NAME", textField.c_str()) &&
                         manager->SendCommandValue(name, "SET_PART_DIALOG_ENABLE_FIELD_NAME", checkButton.c_str());
    if (isReady && tool_get_key_value(parameter, "MaterialType", type))
        manager->SendCommandValue(name, "SET_PART_MATERIAL_TYPE", type.c_str());
    return isReady;
}

DIA_FACTORY(diaMaterialSelect_ci);
DA_CALLBACK_AS(dia_part_attr_select_mat_cb, selectForField);
DA_CALLBACK_AS(dia_column_attr_select_mat_cb, selectForField);
DA_CALLBACK_AS(dia_crosssect_attr_select_mat_cb, selectForField);
