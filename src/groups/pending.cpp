/*
 * Answers calls about object representations by reporting the function's name through pendingCall
 * and returning a fixed result. Nothing is read, stored or displayed by these functions
 * themselves, and their arguments are ignored.
 */
#include "base/kit/callback.h"
#include "fundora/pending_call.h"
#include "groups/applied_representation.h"
#include "groups/object_colors.h"
#include "groups/schedule_date.h"

std::function<void(bool)> diaReprMakeEightColorsListener() {
    return pendingCall("diaReprMakeEightColorsListener"), [](bool) {};
}

// The comma runs pendingCall first and then yields the value behind it. The entry passed by
// reference is left as it was, so a caller may use it only after true.
bool diaGetObjectRepresentation(int, int, diaRepresentationEntry_t&) { return pendingCall("diaGetObjectRepresentation"), false; }

// Object representation dialog and table
PENDING_CALLBACK(diaObjectRepresentationTableSelectionCB);
PENDING_CALLBACK(diaObjectRepresentationTableEditCB);
PENDING_CALLBACK(diaObjectRepresentationColumnSelectionCB);
PENDING_CALLBACK(diaAddRowBCB);
PENDING_CALLBACK(diaDeleteRowBCB);
PENDING_CALLBACK(diaMoveRowUpBCB);
PENDING_CALLBACK(diaMoveRowDownBCB);
PENDING_CALLBACK(diaObjectRepresentationModifyGroupBCB);

bool diaApplySavedRepresentation(const char*) { return pendingCall("diaApplySavedRepresentation"), false; }
// The only one here that returns true, so its callers go on as after a success.
bool diaClearAppliedRepresentation() { return pendingCall("diaClearAppliedRepresentation"), true; }
void diaLoadUsedCustomColors() { pendingCall("diaLoadUsedCustomColors"); }
bool diaRepresentationReadFile(const std::string&) { return pendingCall("diaRepresentationReadFile"), false; }
bool diaRepresentationSaveFile(const std::string&) { return pendingCall("diaRepresentationSaveFile"), false; }
void diaSaveUsedCustomColors() { pendingCall("diaSaveUsedCustomColors"); }
bool diaShowObjectRepresentationDialog() { return pendingCall("diaShowObjectRepresentationDialog"), false; }
bool diaSetObjectRepresentationParent(const char*) { return pendingCall("diaSetObjectRepresentationParent"), false; }
// The date is not set either; with false the caller has to keep its own value.
bool diaGet4DCurrentDate(int64_t&) { return pendingCall("diaGet4DCurrentDate"), false; }
bool diaRepresentationUsesAttribute(const char*) { return pendingCall("diaRepresentationUsesAttribute"), false; }
