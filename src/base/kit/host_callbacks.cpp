/*
 * Keeps the functions that a host program registers, and its main frame, in one record for the
 * whole process. A setter overwrites what was there without chaining to it, so the last
 * registration counts. The wrappers of the dialog kit read the record through the global variable.
 */
#include "base/kit/host_callbacks.h"

#include "fundora/log.h"

// Null before any dynamic initialisation runs, so a callback set by an early static initialiser
// isn't wiped out later.
constinit kitHostCallbacks_t kitHostCallbacks{};

namespace {
kitHostCallbacks_t& host = kitHostCallbacks;
void* mainFramePointer = nullptr;
}  // namespace

vgQuestionDialogCallback_t vgQuestionDialogCallback(vgQuestionDialogCallback_t callback) { return host.question = callback; }
vgToolbarCallback_t vgRegisterToolbarCallback(vgToolbarCallback_t callback) { return host.toolbar = callback; }
vgTwoNamesCallback_t vgSetChangeMenuCallback(vgTwoNamesCallback_t callback) { return host.menuChanged = callback; }
vgDialogValuesCallback_t vgSetDialogGetValuesCallback(vgDialogValuesCallback_t callback) { return host.getValues = callback; }
vgDialogValuesCallback_t vgSetDialogSetValuesCallback(vgDialogValuesCallback_t callback) { return host.setValues = callback; }
vgDisplayDialogCallback_t vgSetDisplayDialogCallback(vgDisplayDialogCallback_t callback) { return host.dialogDisplayed = callback; }
vgTwoNamesCallback_t vgSetFrameTitleChangedCallback(vgTwoNamesCallback_t callback) { return host.titleChanged = callback; }

// Both are replaced together: whoever wants to change one has to pass the other again, or it
// becomes null.
vgSetFieldValueCallback_t vgSetGetFieldValueCallback(vgGetFieldValueCallback_t getValue, vgSetFieldValueCallback_t setValue) {
    host.getFieldValue = getValue;
    return host.setFieldValue = setValue;
}

vgTwoNamesCallback_t vgSetMenuOptionDisableEnableCallback(vgTwoNamesCallback_t callback) { return host.actionEnabled = callback; }

vgOptionMenuIntCallback_t vgSetOptionMenuStringCallback(vgOptionMenuStringCallback_t ofTexts, vgOptionMenuIntCallback_t ofNumbers) {
    host.optionMenuString = ofTexts;
    return host.optionMenuInt = ofNumbers;
}

vgTwoNamesCallback_t vgSetStatusBarInfoChangedCallback(vgTwoNamesCallback_t callback) { return host.statusTextChanged = callback; }
vgToggleCallback_t vgSetToggleCallback(vgToggleCallback_t callback) { return host.toggled = callback; }

void* dauSetMainFramePtr(void* mainFrame) { return mainFramePointer = mainFrame; }

void* dauGetMainFramePtr() {
    // Reports and goes on: if the report returns, the caller gets null.
    if (!mainFramePointer) mainReportAssert("s_pMainFrame != nullptr", "Fenestra_interface", __LINE__);
    return mainFramePointer;
}
