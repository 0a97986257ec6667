/*
 * Tells the user that numbers are out of date, and reads back the boxes of the dialogs that offer
 * to renew them. When numbering isn't available, or an option turns the dialog off, there is just
 * a warning and the answer is 0. Once the dialog is open the answer is 1, and the caller may queue
 * its work.
 */
#include "model/numbering/numbering_check.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "corpa/model/model.h"
#include "model/lifecycle/warnings.h"

namespace {

constexpr int displayed = 3;

// The current dialog of the kit stays what it is.
int valueIn(const char* dialog, const char* field, int otherwise) {
    // The field is read just while the dialog is displayed. Otherwise the given value comes back:
    // -1 for the full box, 0 for the modified one.
    if (kit_dad_getdialogstate(dialog) != displayed) return otherwise;
    char* current = diaSaveCurrentDialog();
    int value = otherwise;
    kit_dad_setcurrentdialog(dialog);
    kit_dad_getfieldvalue(field, &value);
    diaRestoreCurrentDialog(&current);
    return value;
}

}  // namespace

int numCheckNumberingBeforeDrawing(int selected, int modified, const std::string& reason) {
    if (!model::Model_i::Get()->IsNumberingAvailable()) {
        cmdShowWarning("albl_Numbering_needed", diaGetLabelText("albl_Numbering_needed_but_not_available"));
        return 0;
    }
    if (!optOptions_c::Get().GetBool("QZ_SHOW_PERFORM_NUMBERING_MESSAGE")) {
        cmdShowWarning("albl_Run_numbering", reason.empty() ? diaGetLabelText("albl_Numbering_not_up_to_date_2") : reason.c_str());
        return 0;
    }
    const char* dialog = selected ? "run_numbering_selected" : "run_numbering";
    if (kit_dad_displaydialog(dialog, dialog, nullptr) != FNK_ERROR_OK) return 0;
    kit_dad_setcurrentdialog(dialog);
    kit_dad_labeltext("numbering_text", reason.empty() ? diaGetLabelText("albl_Numbering_not_up_to_date") : reason.c_str());
    // With modified 0 the box isn't written and keeps what the dialog holds.
    if (selected && modified) kit_dad_setfieldvalue("ModifiedNumberingCheckbutton", &modified);
    return 1;
}

bool numIsModifiedNumberingChecked() { return valueIn("run_numbering_selected", "ModifiedNumberingCheckbutton", 0) != 0; }
int numGetFullNumberingCheck() { return valueIn("run_numbering", "FullNumberingCheckbutton", -1); }
