// The events of the profile dialogs, as commands to the dialog that they concern. The kit gets 0 when it has accepted, else 8.

#include <algorithm>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/tools/tool_scan.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/profiles/profile_preview.h"
#include "catalogs/profiles/profile_tree.h"
#include "catalogs/profiles/property_table.h"
#include "dialogs/controls/profile_format.h"
#include "dialogs/framework/dialog_manager.h"

namespace {

constexpr char modifyDialog[] = "diaModifyProfileDialog", selectDialog[] = "diaSelectProfileDialog";

template <size_t Size>
struct Text_s {
    constexpr Text_s(const char (&from)[Size]) { std::copy_n(from, Size, text); }
    char text[Size];
};

template <class Send>
int deliver(const char* dialog, Send send) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && dialog && *dialog && send(*manager) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

int command(const char* dialog, const char* text) {
    return deliver(dialog, [&](auto& manager) { return manager.SendCommand(dialog, text); });
}

int commandValue(const char* dialog, const char* text, const char* value) {
    return deliver(dialog, [&](auto& manager) { return value && manager.SendCommandValue(dialog, text, value); });
}

int commandData(const char* dialog, const char* text, void* data) {
    return deliver(dialog, [&](auto& manager) { return manager.SendCommandData(dialog, text, data); });
}

std::string parameterValue(const char* parameter, const char* key) {
    std::string value;
    return parameter && tool_get_key_value(parameter, key, value) ? value : "";
}

template <Text_s command_>
int send(const char* dialog) {
    return command(dialog, command_.text);
}

template <Text_s command_>
int sendFromMenu(const char* parameter) {  // "DialogName = …"
    return command(parameterValue(parameter, "DialogName").c_str(), command_.text);
}

template <Text_s command_>
int sendAndClose(const char* dialog) {
    const std::string name = dialog ? dialog : "";
    return command(name.c_str(), command_.text) ? FNK_ERROR_REFUSED : (diaCloseDialogByName(name.c_str()), FNK_ERROR_OK);
}

int addRule(const char* parameter) {
    const std::string level = parameterValue(parameter, "Level");
    if (level != "This" && level != "Next") return FNK_ERROR_REFUSED;
    return commandValue(parameterValue(parameter, "DialogName").c_str(), "ADD_PROFILE_RULE", level.c_str());
}

int accept(const char* dialog) {  // the dialog of the catalog closes by itself
    const std::string name = dialog ? dialog : "";
    if (command(name.c_str(), "COMMAND_OK")) return FNK_ERROR_REFUSED;
    if (name == selectDialog) diaCloseDialogByName(selectDialog);
    return FNK_ERROR_OK;
}

int saveCatalog(const char* dialog) {
    const std::string name = dialog ? dialog : "";
    if (command(name.c_str(), "SAVE_PROFILE_DATABASE")) return FNK_ERROR_REFUSED;
    diaCloseDialogByName(name.c_str());
    diaCloseDialogByName(modifyDialog);
    command(selectDialog, "FILTER_PROFILE_ITEMS");
    return FNK_ERROR_OK;
}

int selectMaterial(const char* button) {
    int isOn = 0;
    const std::string name = button ? button : "";
    if ((name != "RuleMaterialSteel" && name != "RuleMaterialConcrete") || !diaGetCheckValue(button, &isOn)) return FNK_ERROR_REFUSED;
    return commandData(modifyDialog, name == "RuleMaterialSteel" ? "SELECT_PROFILE_MATERIAL_STEEL" : "SELECT_PROFILE_MATERIAL_CONCRETE",
                       &isOn);
}

int showDefinitions() { return diaShowDialogByName("diaProfilePropertyDefinitions") ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }
int renameProfile(const char* dialog, const char* field) { return commandValue(dialog, "RENAME_PROFILE_ITEM", field); }
int openRow(const char* dialog, const char*, int row) { return commandValue(dialog, "TREE_ROW_OPENED", std::to_string(row).c_str()); }
int showLastUsed() { return commandValue(selectDialog, "SET_LAST_USED_PROFILE_NAME", ""); }

int chooseFile(const char* dialog, const char*, int, const char* kind) {
    return commandValue(dialog, "DISPLAY_FILE_SELECTION_DIALOG", kind);
}

template <Text_s command_>
const void* formatCell(const char* dialog, const char* column, int mode, const char* text) {
    static std::string result;  // the kit reads it after the call
    diaProfileCellRequest_t request{mode, column, text, {}};
    if (!column || !text || commandData(dialog, command_.text, &request)) return nullptr;
    return (result = request.result).c_str();
}

const void* formatName(const char* dialog, const char*, int mode, const char* text) {
    static std::string results[3];
    if (mode < 1 || mode > 3 || !text) return nullptr;
    std::string& result = results[mode - 1] = text;
    const diaFormatParamProfString_c formatter;
    DString_c stored;
    if (command(dialog, "IS_PARAMETRIC_PROFILE") == FNK_ERROR_OK) {
        if (mode == 1) formatter.ConvertToCurrentUnits(text, result);
        if (mode == 2 && formatter.ConvertFromCurrentUnits(text, stored)) result = stored.String();
    } else {
        diaUpperCaseIfOption(result.data());
    }
    return result.c_str();
}

}  // namespace

// --- Both dialogs

DA_CALLBACK_AS(diaFilterProfileItemsBCB, send<"FILTER_PROFILE_ITEMS">);
DA_CALLBACK_AS(diaFilterProfileItemsActivBCB, send<"FILTER_PROFILE_ITEMS">);
DA_CALLBACK_AS(diaPrfSetAllProfilesVisibilityCB, send<"SET_EMPTY_RULES_VISIBILITY">);
DA_CALLBACK_AS(diaPrfStandardValueTableCB, send<"FILL_STANDARD_VALUE_TABLE_MENUES">);
DA_CALLBACK_AS(diaPrfStandardValueTableECB, send<"EDIT_STANDARD_VALUE_TABLE">);
DA_CALLBACK_AS(diaPrfUseIndustryStdValuesCB, send<"USE_INDUSTRY_STANDARDIZED_VALUES">);
DA_CALLBACK_AS(diaProfileTypeChangedBCB, send<"PROFILE_TYPE_CHANGED">);
DA_CALLBACK_AS(diaProfileSubTypeChangedBCB, send<"PROFILE_SUBTYPE_CHANGED">);
DA_CALLBACK_AS(diaProfileCrossSectionNumberChangedBCB, send<"CROSS_SECTION_NUMBER_CHANGED">);
DA_CALLBACK_AS(diaPrfTreeRowSelectedCB, send<"TREE_ROW_SELECTED">);
DA_CALLBACK_AS(diaPrfTreeOpenNodeCB, openRow);
DA_CALLBACK_AS(diaPrfTreeACB, sendAndClose<"TREE_DOUBLE_CLICK">);
DA_CALLBACK_AS(diaProfileOkBCB, accept);
DA_CALLBACK_AS(diaProfileNameFCB, formatName);
DA_CALLBACK_AS(diaPrfFormatValueColumnCellFCB, formatCell<"FORMAT_VALUE_COLUMN_CELL">);
DA_CALLBACK_AS(diaPrfFormatUnitColumnCellFCB, formatCell<"FORMAT_UNIT_COLUMN_CELL">);

// --- Choosing a profile

DA_CALLBACK_AS(diaPrfSetDetailsVisibilityCB, send<"SET_DETAILS_VISIBILITY">);
DA_CALLBACK_AS(diaSetDetailsVisibilityCB, send<"SET_DETAILS_VISIBILITY">);
DA_CALLBACK_AS(diaProfileCategoryChangedBCB, send<"PROFILE_CATEGORY_CHANGED">);
DA_CALLBACK_AS(diaProfilePrefixChangedBCB, send<"PROFILE_PREFIX_CHANGED">);
DA_CALLBACK_AS(diaLastUsedProfNameChangedBCB, showLastUsed);

// --- Changing the catalog

DA_CALLBACK_AS(diaAddProfileItemCB, sendFromMenu<"ADD_PROFILE_ITEM">);
DA_CALLBACK_AS(diaCopyProfileItemCB, sendFromMenu<"COPY_PROFILE_ITEM">);
DA_CALLBACK_AS(diaDeleteProfileItemCB, sendFromMenu<"DELETE_PROFILE_ITEM">);
DA_CALLBACK_AS(diaEditProfileItemCB, sendFromMenu<"EDIT_PROFILE_ITEM">);
DA_CALLBACK_AS(diaDeleteProfileRuleCB, sendFromMenu<"DELETE_PROFILE_RULE">);
DA_CALLBACK_AS(diaEditProfileRuleCB, sendFromMenu<"EDIT_PROFILE_RULE">);
DA_CALLBACK_AS(diaMoveProfileRuleUpCB, sendFromMenu<"MOVE_PROFILE_RULE_UP">);
DA_CALLBACK_AS(diaMoveProfileRuleDownCB, sendFromMenu<"MOVE_PROFILE_RULE_DOWN">);
DA_CALLBACK_AS(diaExportSelectedCB, sendFromMenu<"EXPORT_SELECTED">);
DA_CALLBACK_AS(diaDisplayProfileExportDialogBCB, send<"EXPORT_DATABASE">);
DA_CALLBACK_AS(diaDisplayProfileImportDialogBCB, chooseFile);
DA_CALLBACK_AS(diaAddProfileRuleCB, addRule);
DA_CALLBACK_AS(diaSelectProfileRuleMaterialCB, selectMaterial);
DA_CALLBACK_AS(diaRenameProfileItemECB, renameProfile);
DA_CALLBACK_AS(diaUpdateProfileItemBCB, send<"UPDATE_PROFILE_ITEM">);
DA_CALLBACK_AS(diaEquivalentTypeChangedBCB, send<"EQUIVALENT_TYPE_CHANGED">);
DA_CALLBACK_AS(diaAddProfileCrossSectionBCB, send<"ADD_CROSS_SECTION">);
DA_CALLBACK_AS(diaDeleteProfileCrossSectionBCB, send<"DELETE_CROSS_SECTION">);
DA_CALLBACK_AS(diaProfileCrossSectionCoordinateChangedBCB, send<"CROSS_SECTION_COORDINATE_CHANGED">);
DA_CALLBACK_AS(diaSaveProfileDbToFileBCB, saveCatalog);
DA_CALLBACK_AS(diaModifyProfilePropertiesBCB, showDefinitions);
DA_CALLBACK_AS(diaUpdateProfilePropertyDefinitionsBCB, send<"UPDATE_PROPERTY_DEFINITIONS">);
DA_CALLBACK_AS(diaUpdatePropertyDefinitionsBCB, send<"UPDATE_PROPERTY_DEFINITIONS">);
DA_CALLBACK_AS(diaDeleteProfilePropertyDefinitionBCB, send<"DELETE_PROPERTY_DEFINITION">);
DA_CALLBACK_AS(diaDeletePropertyDefinitionBCB, send<"DELETE_PROPERTY_DEFINITION">);
DA_CALLBACK_AS(diaProfileReplaceBCB, sendAndClose<"REPLACE_ITEM">);
DA_CALLBACK_AS(diaProfileMergeBCB, sendAndClose<"MERGE_ITEM">);
DA_CALLBACK_AS(diaProfileLeaveBCB, sendAndClose<"LEAVE_ITEM">);

// --- Cross sections drawn in the model

DA_CALLBACK_AS(diaFilterCrossSectionNamesBCB, send<"FILTER_CROSS_SECTIONS">);
DA_CALLBACK_AS(diaFilterCrossSectionNamesActivBCB, send<"FILTER_CROSS_SECTIONS">);
DA_CALLBACK_AS(diaCrossSectionSelectedCB, send<"CROSS_SECTION_SELECTED">);
DA_CALLBACK_AS(diaDeleteCrossSectionBCB, send<"DELETE_CROSS_SECTION">);
DA_CALLBACK_AS(diaCrossSectionPointNumberChangedBCB, send<"POINT_NUMBER_CHANGED">);
DA_CALLBACK_AS(diaCrossSectionValueChangedBCB, send<"UPDATE_NEEDED">);
DA_CALLBACK_AS(diaUpdateCrossSectionPropertiesBCB, send<"UPDATE_CROSS_SECTION_PROPERTIES">);

int diaShowProfileManager(const char* dialog) {
    if (diaProfileIsCrossSectionEditOpen()) {  // both take changes back
        msgShowInfoLabel("albl_Close_the_profile_editor_first");
        return 0;
    }
    if (diaIsDialogDisplayed("diaModifyProfileCrossSection")) {
        msgShowInfoLabel("albl_Close_Modify_cross_sections_first");
        return 0;
    }
    diaProfileRuleTreeCache().material = "All";
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->ShowDialog(dialog && *dialog ? dialog : modifyDialog, "diaProfileManager");
}
