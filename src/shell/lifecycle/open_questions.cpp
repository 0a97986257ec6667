#include "shell/lifecycle/open_questions.h"

#include <filesystem>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/refusals.h"
#include "base/process/appl_path.h"
#include "components/editor/save_component.h"
#include "corpa/model/open_elsewhere.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/save_comment.h"
#include "drawings/editor/drawing_session.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "indexa/profile_manager.h"
#include "model/components/component_editor.h"
#include "model/lifecycle/left_behind.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/warnings.h"
#include "plana/drawings.h"
#include "shell/lifecycle/exit_program.h"
#include "shell/lifecycle/open_model.h"
#include "shell/views/user_setup.h"
#include "testing/outside_call.h"
#include "view/libio/autosave.h"

namespace {

std::string pendingOperation;  // "open" or "new"
std::string pendingModel;      // its database

std::filesystem::file_time_type autosaveLeftBehind;  // when it was written

bool showPendingDialog() { return cmdShowModelDialog(pendingOperation); }

std::filesystem::file_time_type autosavedAt() {
    std::error_code thereIsNone;
    return std::filesystem::last_write_time(db_auto_save_target(db_get_full_modelname()), thereIsNone);
}

void forgetChanges() {
    io_finish_autosave();
    gr_close_drawing_and_editor();
    cmdForgetAutosaveOfLostWork();
}

bool isAllSaved() {  // a user who is asked for nothing learns to ignore the question
    return !models().HasUnsavedChanges() && !cmdHasUnsavedEdits();
}

// The model keeps its lock, and its drawing stays open: the user may still change his mind in the dialog.
bool cmdContinuePendingModelOperation() {
    io_finish_autosave();
    db_remove_auto_save_files();
    return showPendingDialog();
}

bool leaveForOtherModel(std::string_view answer) {
    if (answer == "forget") {
        forgetChanges();
        return showPendingDialog();
    }
    if (answer != "save") return false;
    if (cmdNeedsSaveComment()) {  // that of the model, which is saved when it has been given
        if (!gr_save_drawing_changes()) return false;
        diaSetOpenAfterSave(1);
        diaAskSaveComment();
        return false;
    }
    return gr_save_drawing_and_model() && cmdContinuePendingModelOperation();
}

bool leaveProgram(std::string_view answer) {
    if (answer != "save") {
        forgetChanges();
        cmdExitSequence();
        return true;
    }
    if (!models().IsMultiUser() || !cmdNeedsSaveComment()) return cmdSaveAndExit();
    if (!gr_save_drawing_changes()) return false;
    diaSetRemoveAutosaveAfterSave(1);
    diaAskSaveComment();
    gr_close_drawing_and_editor();
    return false;
}

struct Version_s {  // of a model, as the question tells it
    explicit Version_s(const std::string& path)
        : time(tools::ctime(tool_get_file_modification_time(path))), size(std::to_string(tool_get_file_size(path))) {}
    std::string time, size;
};

std::string autosaveQuestion(const Version_s& autosaved, const Version_s& saved) {
    std::string text = msgGetText("dialog_err", "load_autosave");
    if (text.find("%s") == std::string::npos)  // a translation without places
        text = "Autosaved version of the model:( %s %s bytes)\nLast saved version of the model:( %s %s bytes).\n";
    size_t position = 0;
    for (const std::string& argument : {autosaved.time, autosaved.size, saved.time, saved.size}) msgPutArgument(text, position, argument);
    return text;
}

}  // namespace

// --- The open model

bool cmdHasUnsavedEdits() {
    catalogs::ProfileManager_i* const profiles = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    return drawings::Drawings_i::Get()->HasUnsavedChanges() || (profiles && profiles->HasUnsavedChanges()) ||
           jointIsCustomComponentEditorOpen();
}

bool cmdOpenModel_ci::cmdConfirmCloseBeforeOpen(std::string_view operation) {
    const std::string next(operation);
    if (jointIsCustomComponentEditorOpen()) diaDisplayCloseCustomObjectEditorDialog(next.c_str());
    if (jointIsCustomComponentEditorOpen()) return false;  // the user stays there
    if (!models().IsModelOpen()) return true;
    if (isAllSaved()) {
        io_finish_autosave();
        cmdRemoveOwnAutosave();
        applWriteViewSetup();  // a switch makes no model unsaved
        return true;
    }
    pendingOperation = next;
    cmdShowCloseConfirmDialog(operation);
    return false;
}

bool cmdShowCloseConfirmDialog(std::string_view operation) {
    if (operation != "open" && operation != "new") return false;
    return diaShowCloseConfirmDialog(std::string(operation).c_str()) == FNK_ERROR_OK;
}

bool cmdOpenModel_ci::cmdOpenModelCloseConfirm(const char*, std::string_view answer) {
    if (kit_dad_getdialogstate("close_confirm_dialog") == 3) kit_dad_deletedialog("close_confirm_dialog");
    if (answer != "save" && qztWouldLoseWork()) return dotRefuseToClient(qztWorkOfOthers);
    return diaGetCloseConfirmMode() == 1 ? leaveForOtherModel(answer) : leaveProgram(answer);
}

bool cmdShowModelDialog(const std::string& operation) {
    const bool isNew = operation == "new";
    if (!isNew && operation != "open") return false;
    return diaShowDialogByName(isNew ? "NewModelDialog" : "OpenModelDialog");
}

bool cmdOpenModelDialogOk() { return cmdContinuePendingModelOperation(); }

// --- An autosaved version of the next one

bool cmdCheckAutosaveFile(const char* database, std::string& autosaved) {
    if (!database) return false;
    const std::string path = NormalizePathSeparators(database);
    if (path.find(".db1") == std::string::npos) {
        msgShowByMode("initjob", "invdbname", msgPromptAndBell);
        return false;
    }
    if (path[0] != '/' && path.find(":/") == std::string::npos) {
        msgShowByMode("initjob", "invpathname", msgPromptAndBell);
        return false;
    }
    autosaved = db_get_auto_save_full_dbname(path, false);
    return !autosaved.empty();
}

bool cmdAskLoadAutosave(const char* database, const std::string& autosaved) {
    if (!database) return false;
    cmdSetModelPathBuffer(database);
    const Version_s versions[]{Version_s(autosaved), Version_s(database)};
    logPrintf(1, "Autosaved version of the model found:\n %s %s %s bytes\n", autosaved.c_str(), versions[0].time.c_str(),
              versions[0].size.c_str());
    logPrintf(1, "Last saved version of the model:\n %s %s %s bytes\n", database, versions[1].time.c_str(), versions[1].size.c_str());
    if (kit_dad_displaydialog("dia_load_autosave_confirm", "dia_load_autosave_confirm", nullptr) != FNK_ERROR_OK) return true;
    kit_dad_labeltext("load_autosave_text", autosaveQuestion(versions[0], versions[1]).c_str());
    models().SetAutosaveQuestionHandled(true);
    return true;
}

int cmdAskVersionNow(const std::string& database, const std::string& autosaved) {
    return cmdAskWarning("albl_Open_model", autosaveQuestion(Version_s(autosaved), Version_s(database)), "albl_Open_autosaved_version",
                         "albl_Open_last_saved_version", "albl__Cancel");
}

const char cmdAutosavedVersionWaits[] =
    "it has an autosaved version with work that was never saved; somebody has to choose between this and the last saved one";

bool cmdOpenModel_ci::cmdAutosaveDialog(const char* dialog, std::string_view answer) {
    if (dialog) kit_dad_deletedialog(dialog);
    if (answer == "load_autosave_yes" || answer == "load_autosave_no") {
        models().SetAutosave(answer == "load_autosave_yes");
        models().SetAutosaveQuestionHandled(true);
        cmdOpenModelMain(PathDirectoryOf(pendingModel), pendingModel);
    }
    models().SetAutosave(false);
    models().SetAutosaveQuestionHandled(false);
    return true;
}

// What a broken session has left may be the only copy of lost work, and that of another window of this user, which has taken over the
// model, is in use.
void cmdRemoveOwnAutosave() {
    constexpr int sameUser = 2;
    const std::string folder = db_get_jobname().folder;
    const bool isOfOtherWindow = models().CheckLock(folder) == sameUser && model::IsOpenElsewhere(folder);
    if (autosavedAt() == autosaveLeftBehind || isOfOtherWindow) return;
    db_remove_auto_save_files();
    cmdReturnLeftBehind(folder);
}

void cmdForgetAutosaveOfLostWork() {
    if (!io_get_autosaved_flag() && !optOptions_c::Get().GetBool("QZ_KEEP_AUTOSAVE_FILES_ON_EXIT_WHEN_NOT_SAVING")) cmdRemoveOwnAutosave();
}

void cmdNoteAutosaveLeftBehind() { autosaveLeftBehind = models().IsAutosaveOn() ? std::filesystem::file_time_type() : autosavedAt(); }
void cmdSetModelPathBuffer(const char* database) { pendingModel = NormalizePathSeparators(database ? database : ""); }
