/*
 * Saves the open model and settles what depends on that. cmdSaveModel wraps the whole run:
 * saveModel asks its questions and prepares the analysis, cmdRunModelSave lets the model library
 * write the database together with the side files, and finishSave cleans up only after success.
 * The library asks back through cmdModelSaveCallbacks_c while it works, and its results become
 * messages in showResult. The flags at the top are shared by these steps and set from outside
 * before a save, so whoever sets one must also take it back.
 */
#include "model/lifecycle/save_model.h"

#include <algorithm>
#include <filesystem>
#include <vector>

#include "analysis/loads/current_load_group.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "base/process/appl_path.h"
#include "base/undo_steps.h"
#include "calvix/analysis.h"
#include "catalogs/profiles/catalog_files.h"
#include "corpa/model/autosave_worker.h"
#include "dialogs/model/model_description.h"
#include "dialogs/model/model_server.h"
#include "dialogs/questions/save_comment.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/process.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "model/lifecycle/left_behind.h"
#include "model/lifecycle/session_files.h"
#include "model/lifecycle/side_files.h"
#include "model/lifecycle/warnings.h"
#include "model/operations/drawing_files.h"
#include "plana/drawings.h"
#include "sharing/sharing_state.h"
#include "shell/lifecycle/close_model.h"
#include "shell/views/model_views.h"
#include "shell/views/user_setup.h"
#include "tables/memora.h"
#include "view/libio/autosave.h"

namespace {

bool isByCommand = false, isSavingOnExit = false, areSettingsSaved = true;
// The change manager's answer, which it leaves through cmdSetStoreState while RunChangeManager is
// at work. 1 allows the save and is the value between two saves.
int changeManagement = 1;
int savedStamp = 0;
std::vector<void (*)()> storeCallbacks;

// --- Before

bool cmdChangeManagementBeforeSave() {
    optOptions_c& options = optOptions_c::Get();
    if (models().IsPerUser() || options.GetBool("QZ_DISABLE_DOTNET_FEATURES") || !options.GetBool("QZ_CHANGE_MANAGEMENT_ENABLED"))
        return true;
    // Set before the call, so that a change manager that gives no answer allows the save. When
    // RunChangeManager itself returns false, the save goes on as well.
    changeManagement = 1;
    const bool isAllowed = !RunChangeManager("OnChangeManagementSave") || changeManagement != 0;
    changeManagement = 1;
    if (!isAllowed) msgShowByMode("message", "Change_Manager_canceled_save", msgPrompt);
    return isAllowed;
}

bool cmdAskDatabaseUpgrade() {
    // The text is put together from two or three paragraphs: the warning, a further one for a
    // shared model with runtime ids, and the question itself.
    std::string text = diaGetLabelText("albl_Database_version_upgrade_warning");
    if (shrIsSharedModelWithRuntimeIds()) text += std::string("\n\n") + diaGetLabelText("albl_Old_shared_model_save_message");
    text += std::string("\n\n") + diaGetLabelText("albl_Do_you_want_to_continue");
    return cmdAskWarning(msgExpandLabel("albl_PROGRAM___MODEL").c_str(), text, "albl__Yes", "albl__No") == 1;
}

// Where the windows stand belongs to the saved model, but not to what the user takes back or repeats.
void storeWindowPositions() {
    if (!models().IsPerUser()) cmdChangeBesideSteps(applStoreViewGeometries);
}

// --- The save of the model library, which asks here while it works

class cmdModelSaveCallbacks_c : public db::ModelSaveCallbacks_i {
    void WriteViewSetup() override { applWriteViewSetup(); }
    bool AskConflictReview() override {
        // When a command does the save, the question is skipped and the answer is false. The
        // message below appears in both cases.
        const bool isReviewWanted =
            !isByCommand && cmdAskWarning("albl_Vorsk_Girdex", diaGetLabelText("albl_Conflicting_changes_when_saving"), "albl_Review",
                                          "albl_Continue") == 1;
        msgShowMessage1Dialog("dialog_err", "db_write_conflicts", {}, msgMessage);
        return isReviewWanted;
    }
    void DeleteUnneededDrawingFiles() override { CleanUpDrawingFilesAfterSave(); }
    void ReopenModel(const char* path, bool flag) override { cmdReopenModel(path, flag); }
    bool RetryLockedModel(const char* owner, int64_t since, bool withoutAsking) override {
        return diaLockedModelRetryCallback(owner, since, withoutAsking);
    }
};

std::string withReason(const std::string& text) {
    // The reason is added in brackets on a line of its own, and left out when none is known.
    const std::string reason = model::LastFileProblem();
    return reason.empty() ? text : text + "\n(" + reason + ')';
}

void showNotWritten() { msgShowDialogText("Message dialog", withReason(msgGetText("dialog_err", "write_database_error")), msgWarning); }

void showWriteError(unsigned flags) {
    // More than one bit may be set, but only one message is shown, so the order of the tests is
    // the order of importance. With 0x11 the user hears of the lock and not of the failed write.
    // Flags that match no test end in the message about reading.
    if (flags & 0x10) return msgShowMessageDialog("dialog_err", "database_locked");
    if (flags & 0x1) return showNotWritten();
    if (flags & 0x2) return msgShowMessageDialog("dialog_err", "corrupted_database_write");
    if (flags & 0x4) return msgShowMessageDialog("dialog_err", "inconsistent_database");
    if (flags & 0x200) return cmdShowWarning("albl_Vorsk_Girdex", diaGetLabelText("albl_Unable_to_save_model__Reopen_without_Saving"));
    if (flags & 0x1000)
        return cmdShowWarning("albl_Vorsk_Girdex", std::string(diaGetLabelText("albl_Internal_error_merging_model_changes")) + "\n" +
                                                       diaGetLabelText("albl_Please_contact_Vorsk_Girdex_support"));
    msgShowMessageDialog("dialog_err", "read_database_error");
}

void showResult(const db::ModelSaveResult_s& result) {
    switch (result.kind) {
        case db::SAVE_DONE:
            if (models().IsAutosaveOn()) break;  // which tells of itself, and covers nothing
            msgClearInfo();
            msgShowNumbered(msgModelSaved, msgPrompt);
            break;
        case db::SAVE_WRITE_ERROR: showNotWritten(); break;
        case db::SAVE_LOCK_LOST:
            msgClearPrompt();
            msgShowMessage1Dialog("dialog_err", "database_lock_confirm_failed", {}, msgError);
            break;
        case db::SAVE_LOCKED: msgShowMessageDialog("dialog_err", "database_locked"); break;
        case db::SAVE_MODEL_LOCKED:
            // The kind says which type the result should have, and the cast confirms it. If the
            // type doesn't fit, no message is shown.
            if (const auto* lock = dynamic_cast<const db::ModelLocked_s*>(&result); lock && lock->singleUser)
                msgShowMessageDialog("dialog_err", "database_locked_single");
            else if (lock)
                cmdShowWarning("albl_Saveas", diaGetLabelText("albl_Model_is_set_to_read_only_when_saving"));
            break;
        case db::SAVE_USER_MODE:
            if (const auto* mode = dynamic_cast<const db::UserModeError_s*>(&result)) {
                std::string path = mode->path;
                // The path is shown with forward slashes, so jobs\Hall appears as jobs/Hall.
                std::ranges::replace(path, '\\', '/');
                if (mode->server)
                    msgShowMessage1Dialog("dialog_err", "multi_server_save_conflict", path, msgError);
                else
                    msgShowMessage1Dialog("dialog_err", "multi_single_save_conflict", path, msgError);
            }
            break;
        case db::SAVE_DB_ERROR:
            if (const auto* error = dynamic_cast<const db::DbWriteError_s*>(&result)) showWriteError(error->flags);
            break;
        case db::SAVE_SEE_LOG:
            cmdShowWarning("albl_Vorsk_Girdex", withReason(diaGetLabelText("albl_Unable_to_save_model_check_log")));
            break;
        default: break;
    }
}

void processResults(const model::ModelSaveResults_s& results) {
    // This has to come before the conflicts are shown: once the flag is cleared, the log opens in
    // a dialog of the program instead of through the shell.
    if (results.ClearsExitFlag()) isSavingOnExit = false;
    if (results.HasConflicts()) cmdShowConflictLog(isSavingOnExit);
    for (const auto& result : results.list) showResult(*result);
}

bool cmdRunModelSave(bool systemSave) {
    // Declared before the save object, so that it is destroyed after it; the save holds a pointer
    // to these callbacks.
    cmdModelSaveCallbacks_c callbacks;
    const auto save = models().SaveModel(systemSave, isSavingOnExit, cmdGetReopenState(), &callbacks);
    // Reset first, because the function below runs only if Commit calls it. Otherwise a false from
    // an earlier save would remain.
    areSettingsSaved = true;
    const bool isSaved = save->Commit([&] {
        areSettingsSaved = cmdSaveSideFiles(systemSave);
        // For a shared model with runtime ids, a failure of the side files is reported to Commit
        // as false. For other models Commit gets true, and the failure is only kept in
        // areSettingsSaved for the warning later on.
        return areSettingsSaved || !shrIsSharedModelWithRuntimeIds();  // the database is worth more than they are
    });
    processResults(save->Results());
    return isSaved;
}

// --- After

bool saveProfiles() {
    catalogs::ProfileManager_i* profiles = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    // Having nothing to write counts as success, so that no warning follows.
    if (!profiles || !profiles->HasUnsavedChanges()) return true;
    if (!diaCatalogFileActionForKind2(profiles, 1)) return false;
    if (profiles->MayImport()) profiles->NotifySaved();  // else a dialog may still take its changes back
    return true;
}

bool saveWeldCrossSections() {
    return model::catalogs::welds::crosssection::WriteToFile(
        applJoinPath(sysSystemDirectories_c::GetModelDirectory(), "attributes/UserDefinedWeldCrossSections.udwcs"));
}

void finishSave() {
    io_clear_autosaved_flag();
    // From here on everything concerns the model's own file. In this mode the saved stamp doesn't
    // move, the store callbacks don't run and the autosaves stay.
    if (models().IsPerUser()) return;  // the model itself still waits to be saved
    cmdNoteSavedStamp();
    diaWriteModelDescriptionFile();
    if (models().HasUnsavedChanges()) optOptions_c::Get().EndModelSettingsLoad(true);
    // The loop runs over a copy, so a callback may register or unregister functions without
    // upsetting it. Such a change takes effect at the next save; a function removed meanwhile is
    // still called this time.
    for (void (*function)() : std::vector(storeCallbacks)) function();
    // Asked again after the callbacks, since they may have changed the model. If they did, the
    // autosaves and local copies are kept.
    if (!models().HasUnsavedChanges()) {  // what was saved automatically is older now
        cmdRemoveUserLocalCopies();
        // This must be found out before the next line removes the files.
        const bool hadAutosave = !db_get_auto_save_full_dbname(db_get_full_modelname(), false).empty();
        db_remove_auto_save_files();
        cmdForgetLeftBehind(db_get_jobname().folder);
        if (hadAutosave && drawings::Drawings_i::Get()->HasUnsavedChanges()) io_autosave_now();  // it held those of the open drawing
    }
    cmdSessionFileRestoreClearAll();
}

// Returns false when the change manager or the user refuses, or when the database wasn't written.
// Side files, profiles or welds that couldn't be written only lead to a warning, and the result is
// still true.
bool saveModel(cmdSaving_s saving) {
    if (!cmdChangeManagementBeforeSave()) return false;
    diaLoadMStoreCurrentLoadGroup();
    models().PrepareSave();
    int before = 0, after = 0;
    const bool isUpgrade = models().GetDatabaseVersions(db_get_full_modelname(), before, after);
    // The versions are compared only if GetDatabaseVersions could tell them. From 3 to 4 the user
    // is asked, from 3 to 3 not. A save by the system doesn't ask, even with mayAsk set.
    if (isUpgrade && before != after && saving.mayAsk && !saving.isBySystem && !cmdAskDatabaseUpgrade()) return false;
    analysis::Analysis_i::Get()->BeforeSave();
    analysis::Analysis_i::Get()->FlushResults(saving.isBySystem);
    storeWindowPositions();
    if (!cmdRunModelSave(saving.isBySystem)) return false;
    // Done only once the save has succeeded, so a refused or failed upgrade leaves the sharing as
    // it was.
    if (isUpgrade && before < after) shrExcludeFromSharing(true);
    // Both are called before their results are combined, so that a failure of the profiles doesn't
    // keep the weld cross sections from being written.
    const bool areProfilesSaved = saveProfiles(), areWeldsSaved = saveWeldCrossSections();
    areSettingsSaved = areSettingsSaved && areProfilesSaved && areWeldsSaved;
    if (!areSettingsSaved && !models().IsPerUser()) cmdShowWarning("albl_Vorsk_Girdex", msgGetText("dialog_err", "side_files_not_written"));
    return true;
}

}  // namespace

int cmdSaveModel(cmdSaving_s saving) {
    // A running autosave is brought to its end before the save starts, so that the two don't work
    // on the model at the same time.
    io_finish_autosave();
    cncl_display_cancel_dialog(1000, "albl_Saving_model", {}, "cancel_button_hidden", {}, 1);
    const bool isSaved = saveModel(saving);
    cncl_delete_cancel_dialog();
    // The counter starts anew after a failed save, too. finishSave follows only after a successful
    // one, as it removes the autosaves that would otherwise still be needed.
    io_set_autosave_counter(0);
    if (isSaved) finishSave();
    return isSaved;
}

int cmdSaveModelDefault() { return cmdSaveModel({.mayAsk = true}); }
bool cmdAreSettingsSaved() { return areSettingsSaved; }

bool cmdNeedsSaveComment() {
    const JobName_s job = db_get_jobname();
    return models().NeedsSaveComment(job.folder, job.name);
}

void cmdSaveModelWithCommentCheck() {
    if (cmdNeedsSaveComment())
        diaAskSaveComment();
    else
        cmdSaveModelDefault();
}

void cmdNoteSavedStamp() { savedStamp = models().GetChangeStamp(); }
int cmdGetSavedStamp() { return savedStamp; }

int storeRegisterCallback(void (*function)()) {
    // Duplicates are not looked for: a function registered twice runs twice after a save, and has
    // to be unregistered twice. They run in the order of registration.
    if (function) storeCallbacks.push_back(function);
    return function != nullptr;
}

int storeUnregisterCallback(void (*function)()) {
    // Only the first entry that matches is removed. The others keep their order.
    const auto found = std::ranges::find(storeCallbacks, function);
    if (found == storeCallbacks.end()) return 0;
    storeCallbacks.erase(found);
    return 1;
}

void cmdSetSaveCallbacksFlag(bool flag) { isByCommand = flag; }
bool cmdIsSavingOnExit() { return isSavingOnExit; }
void cmdSetSavingOnExit(bool flag) { isSavingOnExit = flag; }
void cmdSetStoreState(int word) { changeManagement = word; }

void cmdShowConflictLog(bool throughShell) {
    // The log is looked for in the working directory of the process, which OtherFolder_c moves to
    // another folder during a save under a new name.
    const std::string file = applJoinPath(std::filesystem::current_path().string(), "conflict.log");
    if (throughShell)
        tools::OpenDocument(file);
    else
        qzShowReportInListDialog(file.c_str());
}
