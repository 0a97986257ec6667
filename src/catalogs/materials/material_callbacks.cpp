#include "catalogs/materials/material_callbacks.h"

#include <memory>
#include <string>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/replace_question.h"
#include "base/tools/tool_scan.h"
#include "catalogs/materials/material_common.h"
#include "catalogs/materials/material_dialogs.h"
#include "catalogs/materials/material_files.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_selection.h"
#include "dialogs/framework/dialog_commands.h"
#include "dialogs/framework/dialog_manager.h"
#include "fenestra/binding.h"
#include "fundora/directory.h"

// Each turns an event of the kit into a command of the dialog that it belongs to. They answer 0 when the dialog took it, else 8.

namespace {

// --- Files

constexpr const char* exportTitle = "albl_Export_material_catalog";

int exportTo(const char* path) {
    if (!path || !*path) return FNK_ERROR_REFUSED;
    std::string name = path;
    if (!name.ends_with(".lis")) name += ".lis";
    if (!diaMayReplaceFile(name, diaGetLabelText(exportTitle))) return FNK_ERROR_OK;
    return diaSendValue(diaMaterialEditorName, "EXPORT", name.c_str());
}

int importFrom(const char* path) {
    if (!path || !*path || !diaMaterials()) return FNK_ERROR_REFUSED;
    diaSend(diaMaterialEditorName, "SELECT_CURRENT_MATERIAL");  // offers to store what was typed
    if (std::make_shared<diaMaterialImport_c>(diaMaterials())->ImportFile(path)) diaSend(diaMaterialEditorName, "SET_DATABASE_UPDATED");
    return FNK_ERROR_OK;
}

int chooseFile(std::string_view mode) {
    const bool isExport = mode == "mdbExport";
    if (!isExport && mode != "mdbImport") return FNK_ERROR_REFUSED;
    diaFileSelection box;
    box.SetTitleKey(isExport ? exportTitle : "albl_Import_material_catalog");
    box.SetFolder(db_get_project_directory_name().c_str());
    box.filter = "*.lis|*.lis||";
    box.extension = "lis";
    box.Show(isExport ? exportTo : importFrom);
    return FNK_ERROR_OK;
}

int exportAs(const char* dialog, const char* mode) {
    return diaSendValue(dialog, "SET_EXPORT_MODE", mode) ? FNK_ERROR_REFUSED : chooseFile("mdbExport");
}
int exportFromMenu(const char* parameter, const char* mode) {
    std::string dialog;
    return parameter && tool_get_key_value(parameter, "DialogName", dialog) ? exportAs(dialog.c_str(), mode) : FNK_ERROR_REFUSED;
}

int diaExportMaterialItemCB(const char* parameter) { return exportFromMenu(parameter, "EXPORT_MATERIAL_ITEM"); }
int diaDisplayExportDialogBCB(const char* dialog) { return exportAs(dialog, "EXPORT_DATABASE"); }
int diaDisplayImportDialogBCB(const char*, const char*, const char* mode) { return chooseFile(mode ? mode : ""); }

int diaSaveMaterialDbToFileBCB(const char* dialog) {
    const std::string question = dialog ? dialog : "";
    if (const int refused = diaSend(question.c_str(), "SAVE_MATERIAL_DATABASE")) return refused;
    diaCloseDialogByName(question.c_str());
    diaCloseDialogByName(diaMaterialEditorName);
    diaSend(diaMaterialSelectionName, "FILTER_MATERIAL_ITEMS");
    return FNK_ERROR_OK;
}

// --- The editor and the selection

int diaMaterialOkBCB(const char* dialog) {
    const std::string name = dialog ? dialog : "";
    if (const int refused = diaSend(name.c_str(), "COMMAND_OK")) return refused;
    if (name == diaMaterialSelectionName) diaCloseDialogByName(diaMaterialSelectionName);  // the editor may have to ask first
    return FNK_ERROR_OK;
}

const void* formatBy(const char* command, const char* dialog, const char* column, int type, const char* value) {
    diaCellFormat_s cell{type, column, value};
    if (column && value) diaSendData(dialog, command, &cell);
    return cell.result;
}
const void* formatValue(const char* dialog, const char* column, int type, const char* value) {
    return formatBy("FORMAT_VALUE_COLUMN_CELL", dialog, column, type, value);
}

// --- Property definitions, of materials and of profiles

int diaModifyMaterialPropertiesBCB() {
    constexpr char dialog[] = "diaMaterialPropertyDefinitions";
    const bool isOpen = diaIsDialogDisplayed(dialog), isShown = diaMaterials() && diaShowDialogByName(dialog);
    if (isOpen) return FNK_ERROR_OK;
    return isShown && diaMaterials()->BeginPropertyDefinitionEditing() ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

int sortDefinitions(const char* dialog, const char*, int, const int* column) {
    DString_c name;
    if (!column || !diaGetObjectName(name, *column)) return FNK_ERROR_REFUSED;
    std::string clicked = name.String();
    return diaSendData(dialog, "SORT_PROPERTY_TABLE", &clicked);
}

const void* formatDefinition(const char* dialog, const char* column, int type, const char* value) {
    return formatBy("FORMAT_PROPERTY_DEFINITION_CELL", dialog, column, type, value);
}

}  // namespace

int diaAddMaterialItemCB(const char* parameter) { return diaSendsFromMenu<"ADDED_MATERIAL_ITEM">(parameter); }
int diaExportMaterialsCB(const char* parameter) { return exportFromMenu(parameter, "EXPORT_TREE_BRANCH"); }
int diaAddMaterialTypeToTreeCB(const char* parameter) {
    std::string dialog, type;
    const bool isKnown =
        parameter && tool_get_key_value(parameter, "DialogName", dialog) && tool_get_key_value(parameter, "MaterialType", type);
    return isKnown ? diaSendValue(dialog.c_str(), "ADDED_MATERIAL_TYPE", type.c_str()) : FNK_ERROR_REFUSED;
}

DA_CALLBACK(diaAddMaterialItemCB);
DA_CALLBACK_AS(diaCopyMaterialItemCB, diaSendsFromMenu<"COPY_MATERIAL_ITEM">);
DA_CALLBACK_AS(diaDeleteMaterialItemCB, diaSendsFromMenu<"DELETE_MATERIAL_ITEM">);
DA_CALLBACK(diaExportMaterialItemCB);
DA_CALLBACK_AS(diaRenameMaterialItemECB, diaSendsField<"RENAME_MATERIAL_ITEM">);
DA_CALLBACK_AS(diaRenameMaterialItemEditECB, diaSendsField<"RENAME_MATERIAL_ITEM">);
DA_CALLBACK_AS(diaMaterialOkACB, diaSendsAndCloses<"APPLY">);
DA_CALLBACK_AS(diaFilterMaterialItemsBCB, diaSends<"FILTER_MATERIAL_ITEMS">);
DA_CALLBACK_AS(diaFilterMaterialItemsActivBCB, diaSends<"FILTER_MATERIAL_ITEMS">);
DA_CALLBACK_AS(diaSetAliasNamesVisibilityCB, diaSends<"SET_ALIASNAME_VISIBILITY">);
DA_CALLBACK_AS(diaTextFieldValueChangedCB, diaSends<"TEXT_FIELD_VALUE_CHANGED">);
DA_CALLBACK_AS(diaChangeActiveDesignCodeCB, diaSendsField<"CHANGE_ACTIVE_DESIGN_CODE">);
DA_CALLBACK_AS(diaFormatValueColumnCellFCB, formatValue);
DA_CALLBACK(diaModifyMaterialPropertiesBCB);
DA_CALLBACK_AS(diaUpdateMaterialItemBCB, diaSends<"UPDATE_MATERIAL_ITEM">);
DA_CALLBACK(diaMaterialOkBCB);
DA_CALLBACK(diaDisplayExportDialogBCB);
DA_CALLBACK(diaDisplayImportDialogBCB);
DA_CALLBACK(diaSaveMaterialDbToFileBCB);
DA_CALLBACK_AS(diaMaterialReplaceBCB, diaSends<"REPLACE_ITEM">);
DA_CALLBACK_AS(diaMaterialMergeBCB, diaSends<"MERGE_ITEM">);
DA_CALLBACK_AS(diaMaterialLeaveBCB, diaSends<"LEAVE_ITEM">);
DA_CALLBACK_AS(diaMaterialPropertyDefinitionSCB, sortDefinitions);
DA_CALLBACK_AS(diaProfilePropertyDefinitionSCB, sortDefinitions);
DA_CALLBACK_AS(diaMaterialPropertyDefinitionFCB, formatDefinition);
DA_CALLBACK_AS(diaProfilePropertyDefinitionFCB, formatDefinition);
DA_CALLBACK_AS(diaAddPropertyDefinitionBCB, diaSends<"ADD_PROPERTY_DEFINITION">);
DA_CALLBACK_AS(diaAddProfilePropertyDefinitionBCB, diaSends<"ADD_PROPERTY_DEFINITION">);
