#include <string>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "catalogs/components/entries_in_use.h"
#include "catalogs/materials/material_callbacks.h"
#include "catalogs/materials/material_common.h"
#include "catalogs/materials/material_dialogs.h"
#include "catalogs/materials/material_files.h"
#include "catalogs/materials/material_tree.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/popup_menu_control.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/question.h"

namespace {

class diaMaterialModify_ci : public diaMaterialCommon_ci {
public:
    diaMaterialModify_ci(const DString_c& name, const DString_c& definition);
    ~diaMaterialModify_ci() override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommand(const DString_c& command) override;

private:
    bool Add();
    bool Copy();
    bool Rename(std::string_view field);
    bool Update();
    bool Delete();
    bool AddBranch(const char* keyword);
    bool ShowSelected();
    bool Finish();
    bool Export(const std::string& path);
    bool FillPopupMenu();

    void OfferUpdate(bool dropsRefused);
    bool ShowNew(const std::string& name);
    void SetSensitive(bool isOn);

    std::string exportMode = "EXPORT_DATABASE";
    bool isChanged = false;  // the catalog, since the editor was opened
};

diaMaterialModify_ci::diaMaterialModify_ci(const DString_c& name, const DString_c& definition)
    : diaMaterialCommon_ci(name, definition, "albl_Modify_material_catalog") {
    for (const char* field : {"contSelectOptions", "butApply"}) diaFieldSetAttribute1(field, false);
    ResetFilter();
    RefreshTree();
    ClearFields();
    SetSensitive(false);
    if (diaMaterials()) diaMaterials()->BeginMaterialEditing();
}

diaMaterialModify_ci::~diaMaterialModify_ci() {
    diaCloseMaterialImportConfirmations();
    if (!diaMaterials()) return;
    diaMaterials()->RestoreMaterialEditing();
    diaMaterials()->EndMaterialEditing();
}

bool diaMaterialModify_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "ADDED_MATERIAL_TYPE") return AddBranch(value);
    if (command == "RENAME_MATERIAL_ITEM") return Rename(value.String());
    if (command == "EXPORT") return Export(value.String());
    if (command == "SET_EXPORT_MODE") {
        exportMode = value.String();
        return true;
    }
    return diaMaterialCommon_ci::OnCommandValue(command, value);
}

bool diaMaterialModify_ci::OnCommand(const DString_c& command) {
    if (command == "SELECT_POPUP_MENU") return FillPopupMenu();
    if (command == "TEXT_FIELD_VALUE_CHANGED") return isEdited = true;
    if (command == "ADDED_MATERIAL_ITEM") return Add();
    if (command == "COPY_MATERIAL_ITEM") return Copy();
    if (command == "UPDATE_MATERIAL_ITEM") return Update();
    if (command == "DELETE_MATERIAL_ITEM") return Delete();
    if (command == "SET_DATABASE_UPDATED") return isChanged = true;
    if (command == "TREE_ROW_SELECTED") return ShowSelected();
    if (command == "COMMAND_OK") return Finish();
    if (command == "FILTER_MATERIAL_ITEMS") {  // also after an import, which may have changed the material that is shown
        if (!diaMaterialCommon_ci::OnCommand(command)) return false;
        const auto selected = Selected();
        if (selected && !isEdited) ShowMaterial(selected->text);
        return true;
    }
    if (command == "SELECT_CURRENT_MATERIAL") {
        OfferUpdate(true);
        const auto selected = Selected();
        return selected && ShowMaterial(selected->text);
    }
    return diaMaterialCommon_ci::OnCommand(command);
}

// --- Materials

void diaMaterialModify_ci::SetSensitive(bool isOn) {
    SetValuesSensitive(isOn);
    for (const char* field : {"textName", "butUpdate"}) diaFieldSetAttribute0(field, isOn);
    tree->SetEditable(isOn);
}

bool diaMaterialModify_ci::ShowNew(const std::string& name) {  // after the catalog has changed
    isChanged = true;
    isEdited = false;
    ResetFilter();
    RefreshTree();
    SetSensitive(true);
    return SelectMaterial(name);
}

bool diaMaterialModify_ci::Add() {
    const auto selected = Selected();
    std::string created;
    if (!diaMaterials() || !selected) return false;
    OfferUpdate(true);
    return diaMaterials()->AddMaterialItem(diaGetLabelText("albl_Material"), selected->type, created) && ShowNew(created);
}

bool diaMaterialModify_ci::Copy() {
    const auto selected = Selected();
    if (!diaMaterials() || !selected || selected->text.empty()) return false;
    OfferUpdate(true);
    std::string label = diaGetLabelText("albl_Copy");
    const std::string base = selected->text + " " + diaUpperCaseIfOption(label.data());
    std::string name = base;
    for (int i = 2; diaMaterials()->MaterialExists(name); ++i) name = base + " (" + std::to_string(i) + ")";
    if (!diaMaterials()->IsMaterialNameOk(name)) {
        msgShowMessage1Dialog("info", "material_name_maximum_length_is_number_characters", "31", msgWarning);
        return false;
    }
    return diaMaterials()->CopyMaterialItem(selected->text, name) && ShowNew(name);
}

bool diaMaterialModify_ci::Rename(std::string_view field) {
    const bool isInTree = field == "treeMaterialControl";
    std::string name;
    if (!diaMaterials() || !item || !(isInTree ? tree->GetSelectedRowString(name) : diaFieldGetString("textName", name)) || name.empty())
        return false;
    const std::string before = item->GetName();
    if (name == before) return true;
    const auto refuse = [&](const char* message, const std::string& argument) {
        msgShowMessage1Dialog("info", message, argument, msgWarning);
        return false;
    };
    const bool isDone = diaMaterials()->MaterialExists(name)      ? refuse("material_name_already_exists_in_database", '"' + name + '"')
                        : !diaMaterials()->IsMaterialNameOk(name) ? refuse("material_name_maximum_length_is_number_characters", "31")
                                                                  : diaMaterials()->RenameMaterialItem(before, name);
    if (isDone) {
        if (isEdited && TakeValues()) {  // what was typed and not stored yet goes along
            item->SetName(name);
            diaMaterials()->UpdateMaterialItem(*item);
        }
        const bool isShown = ShowNew(name);
        catalogTellOfLostMaterial(before);
        return isShown;
    }
    int row = 0;
    DString_c text;
    if (!isInTree)
        diaFieldSetString("textName", before.c_str());
    else if (tree->GetSelectedRow(nullptr, &row, nullptr, text))
        tree->SetRow(0, row, FNK_BY_KEY, before.c_str());
    return false;
}

bool diaMaterialModify_ci::Update() {
    if (!diaMaterials() || !TakeValues() || !diaMaterials()->UpdateMaterialItem(*item)) return false;
    isEdited = false;
    isChanged = true;
    return ShowMaterial(item->GetName());
}

bool diaMaterialModify_ci::Delete() {
    const auto selected = Selected();
    if (!diaMaterials() || !selected || selected->text.empty() || !diaMaterials()->DeleteMaterialItem(selected->text)) return false;
    isChanged = true;
    RefreshTree();
    tree->ExpandRow(selected->type);
    ClearFields();
    SetSensitive(false);
    catalogTellOfLostMaterial(selected->text);
    return true;
}

bool diaMaterialModify_ci::ShowSelected() {
    OfferUpdate(true);
    const auto selected = Selected();
    if (!selected) return false;
    const bool isMaterial = !selected->text.empty();
    if (!isMaterial)
        ClearFields();
    else if (!ShowMaterial(selected->text))
        return false;
    SetSensitive(isMaterial);
    return true;
}

// Values that were typed and not stored. Those that the user doesn't want are dropped, or stay while he may still go back to them.
void diaMaterialModify_ci::OfferUpdate(bool dropsRefused) {
    if (!isEdited || !item) return;
    diaQuestion_c question;
    question.SetTitle("albl_Update_confirmation");
    question.SetMessage((diaGetLabelText("albl_Update") + std::string(" ") + item->GetName() + "?").c_str());
    question.SetSecondText(m_Name);
    question.SetThirdText("win_question");
    question.SetButton1("albl_Yes", 1);
    question.SetButton2("albl_No", 2);
    if (question.Ask() == 1)
        Update();
    else if (dropsRefused)
        isEdited = false;
}

bool diaMaterialModify_ci::Finish() {
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager) return false;
    OfferUpdate(false);
    constexpr char question[] = "diaMaterialDatabaseSave";
    if (!isChanged)
        manager->CloseDialog(m_Name);
    else if (manager->ShowDialogByName(question))
        manager->SendCommandValue(question, "SET_PARENT_DIALOG_NAME", m_Name);
    return true;
}

// --- Types and files

bool diaMaterialModify_ci::AddBranch(const char* keyword) {
    const int type = diaMaterialTypeOfKeyword(keyword);
    DString_c text;
    return type && !tree->GetRowText(type, text) && InsertBranch(type) && tree->SelectRow(type) && ShowSelected();
}

bool diaMaterialModify_ci::Export(const std::string& path) {
    const diaMaterialExport_c exporter(diaMaterials());
    if (exportMode == "EXPORT_DATABASE") return exporter.ExportCatalog(path);
    const auto selected = Selected();
    if (!selected) return false;
    if (exportMode == "EXPORT_MATERIAL_ITEM") return !selected->text.empty() && exporter.ExportItem(path, selected->text);
    return exportMode == "EXPORT_TREE_BRANCH" && selected->text.empty() && exporter.ExportBranch(path, selected->type);
}

bool diaMaterialModify_ci::FillPopupMenu() {
    const auto selected = Selected();
    if (selected && !selected->text.empty()) return tree->SetPopupMenu("material_tree_material_item_popup");
    constexpr char name[] = "material_tree_empty_popup";
    diaCommonPopupMenuControl_ci menu(name);
    menu.Clear();
    if (selected) {
        const std::string dialog = std::string("DialogName = ") + diaMaterialEditorName;
        const auto add = [&](const char* label, const char* entry, const std::string& parameter, da_handler_t callback,
                             const char* called) {
            menu.SetItemLabelKey(label);
            menu.SetItemName(entry);
            menu.SetCallbackParameter(parameter.c_str());
            return menu.AddItem(callback, called);
        };
        add("albl_Add_grade", "subOptAddMaterialItem", dialog, da_bind<diaAddMaterialItemCB>, "diaAddMaterialItemCB");
        constexpr const char* branches[][2] = {{"albl_Add_steel_branch", "subOptionSteelType"},
                                               {"albl_Add_concrete_branch", "subOptionConcreteType"},
                                               {"albl_Add_reinforcement_bar_branch", "subOptionRebarType"},
                                               {"albl_Add_reinforcement_mesh_branch", "subOptionRebarMeshType"},
                                               {"albl_Add_timber_branch", "subOptionTimberType"},
                                               {"albl_Add_miscellaneous_branch", "subOptionMiscType"}};
        int first = 0;
        for (int type = 1; type <= 6; ++type) {
            DString_c text;
            if (tree->GetRowText(type, text)) continue;
            const int added = add(branches[type - 1][0], branches[type - 1][1], dialog + "; MaterialType = " + diaMaterialTypeKeyword(type),
                                  da_bind<diaAddMaterialTypeToTreeCB>, "diaAddMaterialTypeToTreeCB");
            if (!first) first = added;
        }
        if (first) menu.AddSeparator(first);
        menu.AddSeparator();
        add("albl_Export_grades", "subOptionExportMaterials", dialog, da_bind<diaExportMaterialsCB>, "diaExportMaterialsCB");
    }
    return tree->SetPopupMenu(name);
}

}  // namespace

DIA_FACTORY(diaMaterialModify_ci);

int diaShowMaterialManager(const char* dialog) {
    return dialog && *dialog && diaGetDialogManager() && diaGetDialogManager()->ShowDialog(dialog, "diaMaterialManager");
}
