// What the buttons and cells of the object group dialogs call.

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/framework/dialog_manager.h"
#include "groups/dialogs/group_loading.h"
#include "groups/dialogs/object_group.h"
#include "groups/dialogs/rule_callbacks.h"
#include "groups/object_group_dialog.h"
#include "groups/object_group_files.h"
#include "groups/object_group_kinds.h"
#include "groups/rules/properties.h"

namespace {

// Object group dialogs and embedded panels are called directly, other dialogs through the manager.
// A null value chooses the command without a value, while an empty text still counts as one.
bool send(const char* dialog, const char* command, const char* value = nullptr) {
    if (diaFindObjectGroupDialog(dialog))
        return diaWithObjectGroup(
            dialog, [&](diaObjectGroup_ci& group) { return value ? group.OnCommandValue(command, value) : group.OnCommand(command); });
    diaDialogManager_c* manager = diaGetDialogManager();
    return dialog && manager && (value ? manager->SendCommandValue(dialog, command, value) : manager->SendCommand(dialog, command));
}

// Goes on after a refused command, unlike a chain of calls to send. The 0 tells the kit that the
// callback is done.
int sendAll(const char* dialog, std::initializer_list<const char*> commands) {
    for (const char* command : commands) send(dialog, command);
    return 0;
}

// Returns a copy, or a default row if there is no such dialog or no selection, so callers can
// compare its texts without a check.
ObjectGroupRule_s selectedRow(const char* dialog) {
    ObjectGroupRule_s row;
    diaWithObjectGroup(dialog, [&](diaObjectGroup_ci& group) {
        row = group.Table().SelectedRow().value_or(row);
        return true;
    });
    return row;
}

int endEdit(const char* dialog) {
    send(dialog, "TableChanged");
    diaFocusActiveWorkArea();
    return 0;
}

// Afterwards another row may be selected, so the menus are filled again as if the user had clicked
// on it.
int changeRows(const char* dialog, const char* command) {
    send(dialog, command);
    return diaObjectGroupTableCB(dialog);
}

const void* diaObjectGroupValueFormatCB(const char*, const char*, int type, const void* value) {
    constexpr int toText = 1;
    // The kit receives a bare pointer, so the text must outlive this call. It holds until the next
    // conversion overwrites it.
    static std::string shown;
    return type == toText && value ? (shown = diaRuleCellText(static_cast<const char*>(value))).c_str() : value;
}

}  // namespace

// ---- The table

int diaObjectGroupTableCB(const char* dialog) {
    // Works through the columns from left to right, so the condition and value menus come after
    // the property they belong to.
    return sendAll(dialog, {"FillCategoryOptionMenu", "FillPropertyOptionMenu", "SetPropertyEditability", "SetConditionMenu",
                            "FillValueOptionMenu", "SetDeleteButtonSensitivity"});
}

int diaObjectGroupTableChangeCB(const char* dialog) { return sendAll(dialog, {"TableChanged"}); }

int diaObjectGroupCategoryColumnCB(const char* dialog) {
    // The rest follows only if the property menu could be filled, but the table counts as changed
    // either way.
    if (send(dialog, "FillPropertyOptionMenu"))
        sendAll(dialog, {"SetConditionMenu", "FillValueOptionMenu", "RefreshSelectedRow", "SetPropertyEditability"});
    return endEdit(dialog);
}

int diaObjectGroupPropertyColumnCB(const char* dialog) {
    // A separator is no property. Refusing it here comes before the label is taken and before the
    // table is marked as changed.
    if (selectedRow(dialog).propertyText == diaSeparatorName) return FNK_ERROR_REFUSED;
    if (send(dialog, "SetPropertyLabel")) sendAll(dialog, {"SetConditionMenu", "SetConditionLabel", "FillValueOptionMenu"});
    return endEdit(dialog);
}

int diaObjectGroupConditionColumnCB(const char* dialog) {
    send(dialog, "SetConditionLabel");
    return endEdit(dialog);
}

int diaObjectGroupSelectValuesCB(const char* dialog) {
    // A copy, because the commands below may change the row.
    const std::string value = selectedRow(dialog).value;
    // The date dialog delivers its value later, on OK, and needs this name to know where to send
    // it.
    if (value == diaPickDate && diaShowDialogByName("diaSelectValuesList")) send("diaSelectValuesList", "SetParentName", dialog);
    if (value == diaPickDate || value == diaSeparatorName) return FNK_ERROR_REFUSED;  // the cell keeps its value
    // The value text is not used by the receiver; it is passed because these commands are handled
    // only in OnCommandValue.
    if (value == diaPickFromModel) send(dialog, "SelectFromModel", value.c_str());
    if (value == diaPickFromDrawing) send(dialog, "SelectFromDrawing", value.c_str());
    send(dialog, "UpdateValueOptionmenu", dialog);
    // Choosing a value also switches the rule on.
    return sendAll(dialog, {"SetEnabled", "TableChanged"});
}

// ---- Buttons

int diaObjectGroupAddBCB(const char* dialog) { return changeRows(dialog, "Add"); }
int diaObjectGroupDeleteBCB(const char* dialog) { return changeRows(dialog, "Delete"); }
int diaObjectGroupMoveRowUpBCB(const char* dialog) { return changeRows(dialog, "Move row up"); }
int diaObjectGroupMoveRowDownBCB(const char* dialog) { return changeRows(dialog, "Move row down"); }

namespace {

int diaObjectGroupDeleteAllBCB(const char* dialog) {
    // If the rows were not cleared, the file names in the fields stay.
    if (!send(dialog, "DeleteAll")) return 0;
    send(dialog, "SetSaveLoadField", "standard");
    // Has to come after SetSaveLoadField, which puts "standard" into the save-as field as well.
    send(dialog, "SetSaveAsField", GetNewObjectGroupName(GetObjectGroupExtension(dialog)).c_str());
    return 0;
}

int diaObjectGroupToggleAdvancedSavingOptionsVisibilityBCB(const char* dialog) {
    return sendAll(dialog, {"ToggleAdvancedSavingOptionsVisibility"});
}

int diaObjectGroupFilterSelectionChangedBCB(const char* dialog) { return sendAll(dialog, {"UpdateNoTypeSelectedWarningVisibility"}); }

int diaPresentationObjectGroupCloseBCB(const char* dialog) {
    const DString_c name = dialog;
    // Refused when the user chooses to save first; the dialog then stays open with its rules.
    if (!send(name, "CheckIfRulesChanged")) return FNK_ERROR_REFUSED;
    send(name, "COMMAND_CANCEL");
    diaCloseDialogByName(name);
    return 0;
}

void diaDisplayObjectGroupDialogBCB(const char*, const char*, const char* dialog) { diaDisplayObjectGroupDialogCB(dialog); }

}  // namespace

// The name "diaSelectObjectGroupNoApply" stands for the selection group dialog with a close button
// in place of OK, Apply and Cancel. Other names are shown as they are.
void diaDisplayObjectGroupDialogCB(const char* name) {
    const std::string_view wanted = name ? name : "";
    const bool isOnlyEdited = wanted == "diaSelectObjectGroupNoApply";
    const char* dialog = isOnlyEdited ? diaSelectGroupDialog : name;
    // Must be asked before the dialog is shown, for afterwards it would be found in either case.
    const bool wasOpen = dialog && diaFindObjectGroupDialog(dialog);
    if (!dialog || !diaShowDialogByName(dialog)) return;
    // Done even for a dialog that was open already, as it may have been shown in the other of its
    // two modes.
    if (isOnlyEdited || wanted == diaSelectGroupDialog) send(dialog, isOnlyEdited ? "HideOkApplyCancelButtons" : "HideCloseButton");
    if (wasOpen) return;  // what is being edited stays
    // The empty frame name loads the rules into the dialog without applying them as "main_frame"
    // would.
    if (isOnlyEdited || wanted == diaSelectGroupDialog) diaLoadSelectedSelectObjectGroupCB("");
    if (wanted == diaPresentationGroupDialog) send(dialog, "NewPresentationGroup");
    if (wanted == diaViewGroupDialog) send(dialog, "SetSaveLoadField", "standard");
    if (wanted == diaOrganizerGroupDialog) diaLoadAllAttributes(dialog, "standard");
}

DA_CALLBACK(diaObjectGroupTableCB);
DA_CALLBACK(diaObjectGroupTableChangeCB);
DA_CALLBACK(diaObjectGroupCategoryColumnCB);
DA_CALLBACK(diaObjectGroupPropertyColumnCB);
DA_CALLBACK(diaObjectGroupConditionColumnCB);
DA_CALLBACK(diaObjectGroupSelectValuesCB);
DA_CALLBACK(diaObjectGroupValueFormatCB);
DA_CALLBACK(diaObjectGroupAddBCB);
DA_CALLBACK(diaObjectGroupDeleteBCB);
DA_CALLBACK(diaObjectGroupMoveRowUpBCB);
DA_CALLBACK(diaObjectGroupMoveRowDownBCB);
DA_CALLBACK(diaObjectGroupDeleteAllBCB);
DA_CALLBACK(diaObjectGroupToggleAdvancedSavingOptionsVisibilityBCB);
DA_CALLBACK(diaObjectGroupFilterSelectionChangedBCB);
DA_CALLBACK(diaPresentationObjectGroupCloseBCB);
DA_CALLBACK(diaDisplayObjectGroupDialogCB);
DA_CALLBACK(diaDisplayObjectGroupDialogBCB);
