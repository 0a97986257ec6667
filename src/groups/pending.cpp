#include "base/kit/callback.h"
#include "fundora/pending_call.h"
#include "groups/applied_representation.h"
#include "groups/object_colors.h"
#include "groups/object_group_dialog.h"
#include "groups/schedule_date.h"
#include "groups/selection_filter.h"

std::function<void(bool)> diaReprMakeEightColorsListener() {
    return pendingCall("diaReprMakeEightColorsListener"), [](bool) {};
}

bool diaGetObjectRepresentation(int, int, diaRepresentationEntry_t&) { return pendingCall("diaGetObjectRepresentation"), false; }

// Object-group callbacks, saving options and toolbars
PENDING_CALLBACK(diaLoadSelectedSelectObjectGroupCB);
PENDING_CALLBACK(diaObjectGroupSaveBCB);
PENDING_CALLBACK(diaObjectGroupToggleAdvancedSavingOptionsVisibilityBCB);
PENDING_CALLBACK(diaObjectGroupFilterSelectionChangedBCB);
PENDING_CALLBACK(diaObjectGroupTableCB);
PENDING_CALLBACK(diaObjectGroupTableChangeCB);
PENDING_CALLBACK(diaObjectGroupCategoryColumnCB);
PENDING_CALLBACK(diaObjectGroupPropertyColumnCB);
PENDING_CALLBACK(diaObjectGroupConditionColumnCB);
PENDING_CALLBACK(diaObjectGroupSelectValuesCB);
PENDING_CALLBACK(diaObjectGroupValueFormatCB);
PENDING_CALLBACK(diaObjectGroupAddBCB);
PENDING_CALLBACK(diaObjectGroupDeleteBCB);
PENDING_CALLBACK(diaObjectGroupMoveRowUpBCB);
PENDING_CALLBACK(diaObjectGroupMoveRowDownBCB);
PENDING_CALLBACK(diaObjectGroupDeleteAllBCB);
PENDING_CALLBACK(diaPresentationObjectGroupCloseBCB);
PENDING_CALLBACK(diaDisplayObjectGroupDialogCB);
PENDING_CALLBACK(diaDisplayObjectGroupDialogBCB);

// Object representation dialog and table
PENDING_CALLBACK(diaObjectRepresentationTableSelectionCB);
PENDING_CALLBACK(diaObjectRepresentationTableEditCB);
PENDING_CALLBACK(diaObjectRepresentationColumnSelectionCB);
PENDING_CALLBACK(diaAddRowBCB);
PENDING_CALLBACK(diaDeleteRowBCB);
PENDING_CALLBACK(diaMoveRowUpBCB);
PENDING_CALLBACK(diaMoveRowDownBCB);
PENDING_CALLBACK(diaObjectRepresentationModifyGroupBCB);

// Date value dialog
PENDING_CALLBACK(diaActivateDatePickerEnableCB);
PENDING_CALLBACK(diaActivateDaysEnableCB);
PENDING_CALLBACK(diaActivateDaysAgoEnableCB);
int SetValueFieldFromPicked(std::span<const int>, std::span<const int>) { return pendingCall("SetValueFieldFromPicked"), 0; }
bool diaApplySavedRepresentation(const char*) { return pendingCall("diaApplySavedRepresentation"), false; }
bool diaClearAppliedRepresentation() { return pendingCall("diaClearAppliedRepresentation"), true; }
void diaLoadUsedCustomColors() { pendingCall("diaLoadUsedCustomColors"); }
void diaObjectGroupRegisterAttributeFunctions() { pendingCall("diaObjectGroupRegisterAttributeFunctions"); }
bool diaRepresentationReadFile(const std::string&) { return pendingCall("diaRepresentationReadFile"), false; }
bool diaRepresentationSaveFile(const std::string&) { return pendingCall("diaRepresentationSaveFile"), false; }
void diaSaveUsedCustomColors() { pendingCall("diaSaveUsedCustomColors"); }
bool ResetSelectionFilterToStandard() { return pendingCall("ResetSelectionFilterToStandard"), true; }
bool diaShowObjectRepresentationDialog() { return pendingCall("diaShowObjectRepresentationDialog"), false; }
bool diaSetObjectRepresentationParent(const char*) { return pendingCall("diaSetObjectRepresentationParent"), false; }
bool diaGet4DCurrentDate(int64_t&) { return pendingCall("diaGet4DCurrentDate"), false; }
bool diaRepresentationUsesAttribute(const char*) { return pendingCall("diaRepresentationUsesAttribute"), false; }
void diaFillObjectGroupFilterList(const char*, std::initializer_list<const char*>) { pendingCall("diaFillObjectGroupFilterList"); }
