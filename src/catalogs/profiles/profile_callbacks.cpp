// The events of the profile dialogs, as commands to the dialog that they concern. The kit gets 0 when it has accepted, else 8.

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/tools/tool_scan.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/profiles/profile_preview.h"
#include "catalogs/profiles/profile_tree.h"
#include "catalogs/profiles/property_table.h"
#include "dialogs/controls/profile_format.h"
#include "dialogs/framework/dialog_commands.h"
#include "dialogs/framework/dialog_manager.h"

namespace {

// The second purpose of modifyDialog is to be the default of diaShowProfileManager when the caller
// names no dialog.
constexpr char modifyDialog[] = "diaModifyProfileDialog", selectDialog[] = "diaSelectProfileDialog";

// A null parameter and a key that is not found both give an empty text, so a caller needs one
// check only: addRule refuses an empty Level just as it refuses an unknown one.
std::string parameterValue(const char* parameter, const char* key) {
    std::string value;
    return parameter && tool_get_key_value(parameter, key, value) ? value : "";
}

// Level must be exactly "This" or "Next"; anything else is refused before the dialog hears of it.
// The result of the send goes back to the kit unchanged.
int addRule(const char* parameter) {
    const std::string level = parameterValue(parameter, "Level");
    if (level != "This" && level != "Next") return FNK_ERROR_REFUSED;
    return diaSendValue(parameterValue(parameter, "DialogName").c_str(), "ADD_PROFILE_RULE", level.c_str());
}

int accept(const char* dialog) {
    const std::string name = dialog ? dialog : "";
    // A nonzero result of diaSend means that the command was refused, here and in the functions
    // below. The dialog then stays open, and the kit hears of the refusal.
    if (diaSend(name.c_str(), "COMMAND_OK")) return FNK_ERROR_REFUSED;
    // The selection dialog is closed here, so the test below finds it gone and the kit gets 0. For
    // another dialog the result depends on whether it is still displayed once it has handled
    // COMMAND_OK.
    if (name == selectDialog) diaCloseDialogByName(selectDialog);
    return diaIsDialogDisplayed(name.c_str()) ? FNK_ERROR_REFUSED : FNK_ERROR_OK;  // a catalog waits behind the question whether to save it
}

int saveCatalog(const char* dialog) {
    const std::string name = dialog ? dialog : "";
    // Saving comes first: if it is refused, neither dialog is closed and the user can go on
    // editing.
    if (diaSend(name.c_str(), "SAVE_PROFILE_DATABASE")) return FNK_ERROR_REFUSED;
    diaCloseDialogByName(name.c_str());
    diaCloseDialogByName(modifyDialog);
    // The selection dialog, if it is open, filters its tree anew to show the saved catalog. The
    // result is ignored on purpose, since the catalog is saved whether or not that dialog takes
    // the command.
    diaSend(selectDialog, "FILTER_PROFILE_ITEMS");
    return FNK_ERROR_OK;
}

int selectMaterial(const char* button) {
    int isOn = 0;
    const std::string name = button ? button : "";
    // The name is tested before the button is read, so a null button, which became an empty name,
    // never reaches diaGetCheckValue.
    if ((name != "RuleMaterialSteel" && name != "RuleMaterialConcrete") || !diaGetCheckValue(button, &isOn)) return FNK_ERROR_REFUSED;
    // The material is part of the command and the state of the button is the data. The dialog gets
    // a pointer to a local variable, which is valid during the call only.
    return diaSendData(modifyDialog, name == "RuleMaterialSteel" ? "SELECT_PROFILE_MATERIAL_STEEL" : "SELECT_PROFILE_MATERIAL_CONCRETE",
                       &isOn);
}

int showDefinitions() { return diaShowDialogByName("diaProfilePropertyDefinitions") ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }
int renameProfile(const char* dialog, const char* field) { return diaSendValue(dialog, "RENAME_PROFILE_ITEM", field); }
// The row travels as text, for example 12 as "12", and OnCommandValue of the dialog turns it back
// into a number before it expands the rule.
int openRow(const char* dialog, const char*, int row) { return diaSendValue(dialog, "TREE_ROW_OPENED", std::to_string(row).c_str()); }
// The event always goes to the selection dialog, whichever dialog raised it.
int showLastUsed() { return diaSendValue(selectDialog, "SET_LAST_USED_PROFILE_NAME", ""); }

int chooseFile(const char* dialog, const char*, int, const char* kind) {
    return diaSendValue(dialog, "DISPLAY_FILE_SELECTION_DIALOG", kind);
}

// Each command makes its own instance with its own static buffer, so a formatted unit does not
// overwrite a formatted value. The next call with the same command does overwrite the text, so the
// pointer is good only until then.
template <diaCommandText_s command>
const void* formatCell(const char* dialog, const char* column, int mode, const char* text) {
    static std::string result;  // the kit reads it after the call
    // The dialog writes its answer into the last member of the request. FormatCell there reads
    // column without a check, which is why a null column or text is turned away on the next line,
    // before the send.
    diaProfileCellRequest_t request{mode, column, text, {}};
    if (!column || !text || diaSendData(dialog, command.text, &request)) return nullptr;
    return (result = request.result).c_str();
}

const void* formatName(const char* dialog, const char*, int mode, const char* text) {
    // One buffer for each mode, so the texts of modes 1, 2 and 3 can be in use at the same time. A
    // call with the same mode replaces its text.
    static std::string results[3];
    // Mode is the index plus one: 1 uses results[0] and 3 uses results[2]. Any other value would
    // reach outside the array.
    if (mode < 1 || mode > 3 || !text) return nullptr;
    std::string& result = results[mode - 1] = text;
    const diaFormatParamProfString_c formatter;
    DString_c stored;
    // Only parametric names hold dimensions that depend on units. OnCommand of the dialog answers
    // true for them, which arrives here as FNK_ERROR_OK.
    if (diaSend(dialog, "IS_PARAMETRIC_PROFILE") == FNK_ERROR_OK) {
        if (mode == 1) formatter.ConvertToCurrentUnits(text, result);
        // The text was copied into the result beforehand, so when this conversion fails the text
        // comes back as it was typed. Mode 3 converts nothing either.
        if (mode == 2 && formatter.ConvertFromCurrentUnits(text, stored)) result = stored.String();
    } else {
        // The change is made in place in the buffer of the string, so it can't make the text
        // longer.
        diaUpperCaseIfOption(result.data());
    }
    return result.c_str();
}

}  // namespace

// --- Both dialogs

DA_CALLBACK_AS(diaFilterProfileItemsBCB, diaSends<"FILTER_PROFILE_ITEMS">);
DA_CALLBACK_AS(diaFilterProfileItemsActivBCB, diaSends<"FILTER_PROFILE_ITEMS">);
DA_CALLBACK_AS(diaPrfSetAllProfilesVisibilityCB, diaSends<"SET_EMPTY_RULES_VISIBILITY">);
DA_CALLBACK_AS(diaPrfStandardValueTableCB, diaSends<"FILL_STANDARD_VALUE_TABLE_MENUES">);
DA_CALLBACK_AS(diaPrfStandardValueTableECB, diaSends<"EDIT_STANDARD_VALUE_TABLE">);
DA_CALLBACK_AS(diaPrfUseIndustryStdValuesCB, diaSends<"USE_INDUSTRY_STANDARDIZED_VALUES">);
DA_CALLBACK_AS(diaProfileTypeChangedBCB, diaSends<"PROFILE_TYPE_CHANGED">);
DA_CALLBACK_AS(diaProfileSubTypeChangedBCB, diaSends<"PROFILE_SUBTYPE_CHANGED">);
DA_CALLBACK_AS(diaProfileCrossSectionNumberChangedBCB, diaSends<"CROSS_SECTION_NUMBER_CHANGED">);
DA_CALLBACK_AS(diaPrfTreeRowSelectedCB, diaSends<"TREE_ROW_SELECTED">);
// The tree opens its branches on demand: this event ends in ExpandRule of the tree control.
DA_CALLBACK_AS(diaPrfTreeOpenNodeCB, openRow);
DA_CALLBACK_AS(diaPrfTreeACB, diaSendsAndCloses<"TREE_DOUBLE_CLICK">);
DA_CALLBACK_AS(diaProfileOkBCB, accept);
// This one returns a text to the kit instead of 0 or 8, as do the two cell formatters below; a
// null pointer stands for no text.
DA_CALLBACK_AS(diaProfileNameFCB, formatName);
DA_CALLBACK_AS(diaPrfFormatValueColumnCellFCB, formatCell<"FORMAT_VALUE_COLUMN_CELL">);
DA_CALLBACK_AS(diaPrfFormatUnitColumnCellFCB, formatCell<"FORMAT_UNIT_COLUMN_CELL">);

// --- Choosing a profile

DA_CALLBACK_AS(diaPrfSetDetailsVisibilityCB, diaSends<"SET_DETAILS_VISIBILITY">);
DA_CALLBACK_AS(diaSetDetailsVisibilityCB, diaSends<"SET_DETAILS_VISIBILITY">);
DA_CALLBACK_AS(diaProfileCategoryChangedBCB, diaSends<"PROFILE_CATEGORY_CHANGED">);
DA_CALLBACK_AS(diaProfilePrefixChangedBCB, diaSends<"PROFILE_PREFIX_CHANGED">);
DA_CALLBACK_AS(diaLastUsedProfNameChangedBCB, showLastUsed);

// --- Changing the catalog

DA_CALLBACK_AS(diaAddProfileItemCB, diaSendsFromMenu<"ADD_PROFILE_ITEM">);
DA_CALLBACK_AS(diaCopyProfileItemCB, diaSendsFromMenu<"COPY_PROFILE_ITEM">);
DA_CALLBACK_AS(diaDeleteProfileItemCB, diaSendsFromMenu<"DELETE_PROFILE_ITEM">);
DA_CALLBACK_AS(diaEditProfileItemCB, diaSendsFromMenu<"EDIT_PROFILE_ITEM">);
DA_CALLBACK_AS(diaDeleteProfileRuleCB, diaSendsFromMenu<"DELETE_PROFILE_RULE">);
DA_CALLBACK_AS(diaEditProfileRuleCB, diaSendsFromMenu<"EDIT_PROFILE_RULE">);
DA_CALLBACK_AS(diaMoveProfileRuleUpCB, diaSendsFromMenu<"MOVE_PROFILE_RULE_UP">);
DA_CALLBACK_AS(diaMoveProfileRuleDownCB, diaSendsFromMenu<"MOVE_PROFILE_RULE_DOWN">);
DA_CALLBACK_AS(diaExportSelectedCB, diaSendsFromMenu<"EXPORT_SELECTED">);
DA_CALLBACK_AS(diaDisplayProfileExportDialogBCB, diaSends<"EXPORT_DATABASE">);
DA_CALLBACK_AS(diaDisplayProfileImportDialogBCB, chooseFile);
DA_CALLBACK_AS(diaAddProfileRuleCB, addRule);
DA_CALLBACK_AS(diaSelectProfileRuleMaterialCB, selectMaterial);
DA_CALLBACK_AS(diaRenameProfileItemECB, renameProfile);
DA_CALLBACK_AS(diaUpdateProfileItemBCB, diaSends<"UPDATE_PROFILE_ITEM">);
DA_CALLBACK_AS(diaEquivalentTypeChangedBCB, diaSends<"EQUIVALENT_TYPE_CHANGED">);
DA_CALLBACK_AS(diaAddProfileCrossSectionBCB, diaSends<"ADD_CROSS_SECTION">);
DA_CALLBACK_AS(diaDeleteProfileCrossSectionBCB, diaSends<"DELETE_CROSS_SECTION">);
DA_CALLBACK_AS(diaProfileCrossSectionCoordinateChangedBCB, diaSends<"CROSS_SECTION_COORDINATE_CHANGED">);
DA_CALLBACK_AS(diaSaveProfileDbToFileBCB, saveCatalog);
DA_CALLBACK_AS(diaModifyProfilePropertiesBCB, showDefinitions);
DA_CALLBACK_AS(diaUpdateProfilePropertyDefinitionsBCB, diaSends<"UPDATE_PROPERTY_DEFINITIONS">);
// Shares its command with the callback above, as several pairs here do, so a change of the command
// text must be made in both.
DA_CALLBACK_AS(diaUpdatePropertyDefinitionsBCB, diaSends<"UPDATE_PROPERTY_DEFINITIONS">);
DA_CALLBACK_AS(diaDeleteProfilePropertyDefinitionBCB, diaSends<"DELETE_PROPERTY_DEFINITION">);
DA_CALLBACK_AS(diaDeletePropertyDefinitionBCB, diaSends<"DELETE_PROPERTY_DEFINITION">);
DA_CALLBACK_AS(diaProfileReplaceBCB, diaSendsAndCloses<"REPLACE_ITEM">);
DA_CALLBACK_AS(diaProfileMergeBCB, diaSendsAndCloses<"MERGE_ITEM">);
DA_CALLBACK_AS(diaProfileLeaveBCB, diaSendsAndCloses<"LEAVE_ITEM">);

// --- Cross sections drawn in the model

DA_CALLBACK_AS(diaFilterCrossSectionNamesBCB, diaSends<"FILTER_CROSS_SECTIONS">);
DA_CALLBACK_AS(diaFilterCrossSectionNamesActivBCB, diaSends<"FILTER_CROSS_SECTIONS">);
DA_CALLBACK_AS(diaCrossSectionSelectedCB, diaSends<"CROSS_SECTION_SELECTED">);
DA_CALLBACK_AS(diaDeleteCrossSectionBCB, diaSends<"DELETE_CROSS_SECTION">);
DA_CALLBACK_AS(diaCrossSectionPointNumberChangedBCB, diaSends<"POINT_NUMBER_CHANGED">);
DA_CALLBACK_AS(diaCrossSectionValueChangedBCB, diaSends<"UPDATE_NEEDED">);
DA_CALLBACK_AS(diaUpdateCrossSectionPropertiesBCB, diaSends<"UPDATE_CROSS_SECTION_PROPERTIES">);

// Unlike the callbacks above, this returns 0 when nothing was shown and 1 when the manager has
// shown the dialog.
int diaShowProfileManager(const char* dialog) {
    if (diaProfileIsCrossSectionEditOpen()) {  // both take changes back
        msgShowInfoLabel("albl_Close_the_profile_editor_first");
        return 0;
    }
    if (diaIsDialogDisplayed("diaModifyProfileCrossSection")) {
        msgShowInfoLabel("albl_Close_Modify_cross_sections_first");
        return 0;
    }
    // Must be set before the dialog is shown, because the constructor of diaProfileCommon_ci reads
    // the material and shows the empty rules too when it is "All".
    diaProfileRuleTreeCache().material = "All";
    diaDialogManager_c* const manager = diaGetDialogManager();
    // A null or an empty name both open the dialog for changing the catalog. The kit definition is
    // the same for each name.
    return manager && manager->ShowDialog(dialog && *dialog ? dialog : modifyDialog, "diaProfileManager");
}
