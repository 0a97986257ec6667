#include "dialogs/save_comment.h"

#include <cstring>
#include <optional>
#include <string>
#include <utility>

#include "base/messages/message.h"
#include "commands/callback.h"
#include "commands/kit/fenestra_interface.h"
#include "corpa/model/model.h"
#include "dialogs/dialog_kit_helpers.h"
#include "dialogs/dialog_manager.h"
#include "fundora/directory.h"
#include "model/lifecycle/exit_program.h"
#include "model/lifecycle/model_selection.h"
#include "model/lifecycle/numbering_commands.h"
#include "model/lifecycle/open_questions.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/save_to_folder.h"
#include "shell/startup/appl_path.h"

namespace {

model::Model_i& models() { return *model::Model_i::Get(); }

struct Pending_s {  // what waits for the comment
    std::string newDatabase;
    std::optional<int> numberingMode;
    bool isOpeningNext = false, isExiting = false;
};
Pending_s pending;

int closeConfirmMode = 0;

int showCommentDialog() {
    kit_dad_displaydialog("SaveComment", "SaveComment", nullptr);
    return 0;
}

std::string typed(const char* field) {
    char text[65 + 1] = {};
    kit_dad_getfieldvalue(field, text);
    return text;
}

bool diaRunPendingSaveAction(const Pending_s& action) {
    if (action.numberingMode) {
        numRunNumbering(*action.numberingMode, {});
        return models().CommitChanges(), true;
    }
    if (!action.newDatabase.empty()) return cmdSaveModelToNewFolder(action.newDatabase, true);
    if (!action.isExiting) cmdSetSaveCallbacksFlag(true);
    const bool isSaved = cmdSaveModelDefault();
    cmdSetSaveCallbacksFlag(false);
    return isSaved;
}

int diaSaveCommentCB(const char*, const char*, const char* answer) {
    const Pending_s action = std::exchange(pending, {});
    const bool isGiven = answer && std::string_view(answer) == "ok";
    if (isGiven) models().SetSaveComment(typed("text_comment"), typed("text_id"));
    kit_dad_deletedialog("SaveComment");
    if (!isGiven) return 0;

    cmdSetSavingOnExit(action.isExiting);
    const bool isDone = diaRunPendingSaveAction(action);
    if (isDone && action.isExiting) {
        db_remove_auto_save_files();
        cmdExitSequence();
    }
    cmdSetSavingOnExit(false);
    if (isDone && action.isOpeningNext) cmdOpenModelDialogOk();
    return 0;
}

std::string line(const char* id, const std::string& text, const std::string& more = {}) {  // a message with what belongs into it
    std::string message = msgGetText("dialog_err", id);
    if (text.empty()) return message;
    size_t position = 0;
    if (!msgPutArgument(message, position, text)) return message + " " + text;
    msgPutArgument(message, position, more);
    return message;
}

}  // namespace

DA_CALLBACK(diaSaveCommentCB);

int diaAskSaveComment() { return showCommentDialog(); }
int diaAskSaveCommentBeforeOpen(const char* database) { return pending.newDatabase = database ? database : "", showCommentDialog(); }
int diaAskSaveCommentBeforeNumbering(int mode) { return pending.numberingMode = mode, showCommentDialog(); }
int diaSetOpenAfterSave(int flag) { return pending.isOpeningNext = flag, 1; }
int diaSetRemoveAutosaveAfterSave(int flag) { return pending.isExiting = flag, 1; }

int diaShowCloseConfirmDialog(const char* next) {
    const fnk_error error = kit_dad_displaydialog("close_confirm_dialog", "close_confirm_dialog", nullptr);
    const std::string_view operation = next ? next : "";
    const std::string title = operation == "open"  ? msgGetTextOrDefault("dialog", "open_title", "Open model")
                              : operation == "new" ? msgGetTextOrDefault("dialog", "new_title", "New model")
                                                   : msgGetTextOrDefault("dialog", "exit_title", "Exit");
    kit_daf_setframetitle("close_confirm_dialog", title.c_str());
    closeConfirmMode = operation == "open" || operation == "new";
    return error;
}

int diaGetCloseConfirmMode() { return closeConfirmMode; }
int diaSetCloseConfirmMode(int mode) { return closeConfirmMode = mode, 1; }

int diaWarnMultiServerConflict(const char* database, const char* more) {
    const std::string path = NormalizePathSeparators(database ? database : ""), folder = PathDirectoryOf(path);
    std::string server, id;
    models().GetModelServer(folder, server, id);
    const std::string text = line("multi_server_conflict1", path, more ? more : "") + "\n\n" + line("multi_server_conflict2", server) +
                             "\n\n" + line("multi_server_conflict3", models().GetServerName()) + "\n" + line("multi_server_conflict4", {});
    const int answer =
        kit_dad_displayquestiondialog(diaGetLabelText("albl_Vorsk_Girdex"), "main_frame", "warning", text.c_str(),
                                      diaGetLabelText("albl__OK"), diaGetLabelText("albl__Cancel"), nullptr, nullptr, nullptr, nullptr);
    if (answer != 1) return 1;
    models().AcceptOtherServer(folder, 1, 0);
    models().RefreshModelServer(folder);
    cmdOpenModelDatabase(path.c_str());
    diaCloseDialogByName("OpenModelDialog");
    return 1;
}
