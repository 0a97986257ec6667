/*
 * Shows the report of a numbering run and waits for the user to save or cancel, with a clock that
 * saves by itself. The lock handed in is held in a shared pointer from the moment of showing until
 * the dialog closes. Save and cancel both take a copy of it, close the dialog and then write the
 * results or open the model again. An idle function drives the clock, and stopping it leaves the
 * choice to the user without a limit.
 */
#include "dialogs/numbering/numbering_results_dialog.h"

#include <string>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_idlehandler.h"
#include "base/tools/dstring.h"
#include "fundora/date.h"
#include "model/lifecycle/warnings.h"
#include "model/numbering/numbering_results.h"
#include "plana/drawings.h"

namespace {

constexpr char dialogName[] = "qz_report", counter[] = "NumberingResults_Counter";

// Empty when no results wait for a decision; then save and cancel just close the dialog.
std::shared_ptr<numbering::Lock_s> pending;
int64_t shownAt = 0;  // milliseconds
int numberedStamp = 0;

int displayTime() { return optOptions_c::Get().GetInt("QZ_NUMBERING_RESULTS_DIALOG_DISPLAY_TIME"); }

template <class Change>
void inDialog(Change change) {  // another report may have taken its place
    if (const diaCurrentDialogScope_c scope{dialogName}; scope && kit_dad_existfield(counter)) change();
}

int m3NumberingResultsSave_cb() {
    // Copied first, because closing resets pending.
    const auto lock = pending;
    dia_close_numbering_results();
    if (lock) numWriteNumberingResults(lock, true);
    return 0;
}

void dia_numbering_results_tick() {
    // Whole seconds: of 30, with 12400 ms gone, 30 - 12 = 18 remain. Below 1 the results are
    // saved.
    const int64_t seconds = displayTime() - (tools::current_time_ms() - shownAt) / 1000;
    if (seconds < 1) return void(m3NumberingResultsSave_cb());
    std::string text = diaGetLabelText("albl_Saving_automatically_in_n_seconds");
    StdStringReplaceAll(text, "%d", std::to_string(seconds));
    inDialog([&] { kit_dad_labeltext(counter, text.c_str()); });
}

int m3NumberingResultsStopTimer_cb() {
    applRemoveIdleFunction(dia_numbering_results_tick);
    inDialog([] {
        for (const char* field : {counter, "TimerOverride_button"}) kit_dad_setfieldvisible(field, 0);
    });
    return 0;
}

int m3NumberingResultsCancel_cb() {
    // The clock is stopped before the question, so that it cannot save while the user is thinking.
    // It stays stopped if he decides against cancelling.
    m3NumberingResultsStopTimer_cb();
    // Work since the numbering shows as another change stamp in the model or as unsaved drawings.
    const bool hasWorkedOn = pending && (models().GetChangeStamp() != numberedStamp || drawings::Drawings_i::Get()->HasUnsavedChanges());
    if (hasWorkedOn &&
        cmdAskWarning("albl_Vorsk_Girdex", diaGetLabelText("albl_Changes_since_numbering_will_be_lost"), "albl__Yes", "albl__No") != 1)
        return 1;  // the dialog stays
    const auto lock = pending;
    dia_close_numbering_results();
    if (lock) numReopenAfterNumbering(lock);
    return 0;
}

}  // namespace

void dia_show_numbering_results(std::shared_ptr<numbering::Lock_s> lock) {
    // Committed before the stamp is taken, so that the changes of the numbering itself do not
    // count as later work.
    models().CommitChanges();
    numberedStamp = models().GetChangeStamp();
    shownAt = tools::current_time_ms();
    pending = std::move(lock);
    qzShowReportFileInListDialog("numberingresults.txt", true);
    diaBringMainFrameToFront();
    // A display time of 0 or less means no saving by itself: the counter and its button are
    // hidden.
    if (displayTime() < 1) return void(m3NumberingResultsStopTimer_cb());
    applAddIdleFunction(5, dia_numbering_results_tick);
    // Called once directly, so that the counter has its text from the start.
    dia_numbering_results_tick();
}

void dia_close_numbering_results() {
    pending.reset();
    applRemoveIdleFunction(dia_numbering_results_tick);
    inDialog([] { diaDeleteKitDialog(dialogName); });
}

DA_CALLBACK(m3NumberingResultsSave_cb);
DA_CALLBACK(m3NumberingResultsStopTimer_cb);
DA_CALLBACK(m3NumberingResultsCancel_cb);
