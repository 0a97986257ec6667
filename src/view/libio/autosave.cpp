/*
 * Counts commands and committed changes in one counter and saves the model once the count reaches
 * the user's interval. Counting either saves at once through saveByWorker or leaves
 * saveWhenPossible as an idle function, which tries again when no operation is open and the worker
 * has finished. The outcome of a worker's save is collected later, by io_finish_autosave. A
 * program without an event loop has its own path, since neither idle nor posted calls can help it.
 */
#include "view/libio/autosave.h"

#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_idlehandler.h"
#include "corpa/model/autosave_worker.h"
#include "corpa/store/store.h"
#include "fenestra/drive.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "model/lifecycle/save_model.h"

namespace {

int commandCount = 0;        // and changes
bool isNextCounted = false;  // the first change of a command has been counted with it
int isAutosaved = 0;

// The counter starts again before the save, so a failed autosave is not tried at every following
// command but after another full interval.
bool save() {
    commandCount = 0;
    msgShowInPassing(msgSavingAutomatically);
    models().SetAutosave(true);
    const bool isSaved = cmdSaveModelDefault();
    models().SetAutosave(false);
    return isSaved;
}

// Which shows its progress, or asks.
bool isWithinOperation() { return diaIsDialogDisplayed("progress_dialog") || model::store::Db().Journal().HasOpenChanges(); }

// An interval of 0 or 1 never leads to a save. With 20, the twentieth count is due, as count adds
// before it asks.
bool isDue() {
    if (!models().IsModelOpen() || models().IsAutosaveRefused() || !optOptions_c::Get().GetBool("QZ_AUTOSAVE_ENABLED")) return false;
    const int interval = optOptions_c::Get().GetInt("QZ_AUTOSAVE_INTERVAL");
    return interval > 1 && commandCount >= interval;
}

void saveWhenPossible();

void saveByWorker() {
    const model::AutosaveByWorker_c byWorker;
    if (save()) applAddIdleFunction(1, saveWhenPossible);
}

// Tells how the worker has fared. What came while it wrote, or within an operation, is saved now, as nobody may give another command today.
void saveWhenPossible() {
    // Leaving here keeps the idle function registered, as only io_finish_autosave below removes
    // it.
    if (model::IsAutosaveBeingWritten() || isWithinOperation()) return;
    io_finish_autosave();
    if (isDue()) saveByWorker();
}

void count(bool maySave) {
    ++commandCount;
    if (!isDue()) return;
    if (maySave && !model::IsAutosaveBeingWritten()) return saveByWorker();
    // Removed first, so that it is registered once however many counts arrive while a save is due.
    applRemoveIdleFunction(saveWhenPossible);
    applAddIdleFunction(1, saveWhenPossible);
}

}  // namespace

void io_autosave_on_command() {
    isNextCounted = true;
    count(true);
}

int io_autosave_on_commit() {
    static bool isWaiting = false;  // an operation may commit more than once
    // Commits that arrive before the posted call has run are covered by it and add nothing. Those
    // made while autosave is on don't reach the exchange, so they leave isWaiting alone.
    if (models().IsAutosaveOn() || std::exchange(isWaiting, true)) return 0;
    fenestra::drive::Post([] {
        isWaiting = false;
        // A command with two separately posted changes counts 2: one for itself, none for the
        // first change, one for the second.
        if (!std::exchange(isNextCounted, false)) count(!isWithinOperation());
    });
    return 0;
}

void io_autosave_by_guest() {
    if (!model::IsAutosaveBeingWritten()) io_finish_autosave();
    const bool isEverSaved = tool_exist_file(db_get_full_modelname());
    if (isEverSaved) return count(true);
    ++commandCount;
    if (isDue() && cmdSaveModelDefault()) commandCount = 0;  // beside no model nobody would find its autosaved version
}

void io_finish_autosave() {
    applRemoveIdleFunction(saveWhenPossible);
    const auto outcome = model::TakeAutosaveOutcome();
    if (outcome && outcome->isSaved)
        msgShowInPassing(msgSavedAutomatically);
    else if (outcome)
        msgShowMessageDialogWithArgument("Autosave failed", "dialog_err", "autosave_failed", outcome->reason, msgError);
}

int io_autosave_now() {
    const bool isSaved = save();
    if (isSaved) msgShowInPassing(msgSavedAutomatically);
    return isSaved;
}

int io_autosave_requested() {
    if (models().IsAutosaveRefused()) return 0;
    const int isSaved = io_autosave_now();
    // Set whether or not the save succeeded: it records the request.
    isAutosaved = 1;
    return isSaved;
}

int io_get_autosaved_flag() { return isAutosaved; }
int io_clear_autosaved_flag() { return isAutosaved = 0; }

int io_set_autosave_counter(int commands) {
    commandCount = commands;
    return 1;
}
