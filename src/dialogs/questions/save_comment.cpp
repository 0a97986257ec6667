/*
 * Puts off a save or a numbering until the user has given a comment, then carries it out from the
 * dialog's callback. What is to happen waits in one shared record, which the ask functions
 * replace, the two flag setters adjust and the callback empties. After a successful save the
 * callback may end the program or open the dialog for another model. The close question and the
 * warning about another server stand apart from this and don't use the record.
 */
#include "dialogs/questions/save_comment.h"

#include <optional>
#include <string>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/directory.h"
#include "model/lifecycle/save_as.h"
#include "model/lifecycle/save_model.h"
#include "model/numbering/number_objects.h"
#include "shell/lifecycle/exit_program.h"
#include "shell/lifecycle/model_selection.h"
#include "shell/lifecycle/open_questions.h"

namespace {

// At most one main action runs: numbering comes first, then saving to newDatabase, else an
// ordinary save. The two flags tell what follows when it succeeds.
struct Pending_s {  // what waits for the comment
    std::string newDatabase{};
    std::optional<int> numberingMode{};
    bool isOpeningNext = false, isExiting = false;
};
Pending_s pending;

int closeConfirmMode = 0;

// Filled by the dialog through commentFields; each text has room for 64 characters and the
// terminating zero.
struct diaSaveCommentRecord_t {
    char text_comment[65], text_id[65];
} diaSaveCommentRecord;  // the next dialog begins with it
constexpr da_field_t commentFields[] = {
    DA_FIELD(diaSaveCommentRecord_t, "text_comment", text_comment), DA_FIELD(diaSaveCommentRecord_t, "text_id", text_id), {}};

int askFor(Pending_s action) {  // in place of one that is still waiting
    pending = std::move(action);
    diaShowKitDialog("SaveComment", "SaveComment", &diaSaveCommentRecord);
    return 0;
}

// Tells whether the action succeeded, which decides if the program may end or go on to another
// model. Numbering counts as done whatever it came to.
bool diaRunPendingSaveAction(const Pending_s& action) {
    if (action.numberingMode) {
        numNumberModel(*action.numberingMode);
        return true;
    }
    if (!action.newDatabase.empty()) return cmdSaveModelTo(action.newDatabase, true);
    // The flag is on for this one save and is cleared after it, whether it succeeded or not. A
    // save before leaving the program goes without it.
    if (!action.isExiting) cmdSetSaveCallbacksFlag(true);
    const bool isSaved = cmdSaveModelDefault();
    cmdSetSaveCallbacksFlag(false);
    return isSaved;
}

int diaSaveCommentCB(const char*, const char*, const char* answer) {
    // Taken out before anything runs, so a cancelled dialog leaves no old action behind for the
    // next question, and one asked while this action runs isn't lost.
    const Pending_s action = std::exchange(pending, {});
    const bool isGiven = answer && std::string_view(answer) == "ok";
    // The comment must reach the model library before the save or numbering below.
    if (isGiven) models().SetSaveComment(diaSaveCommentRecord.text_comment, diaSaveCommentRecord.text_id);
    kit_dad_deletedialog("SaveComment");
    if (!isGiven) return 0;

    cmdSetSavingOnExit(action.isExiting);
    const bool isDone = diaRunPendingSaveAction(action);
    // A failed save keeps both the program and its auto-save files.
    if (isDone && action.isExiting) {
        db_remove_auto_save_files();
        cmdExitSequence();
    }
    cmdSetSavingOnExit(false);
    if (isDone && action.isOpeningNext) cmdOpenModelDialogOk();
    return 0;
}

// Without a text the message stays as it is. If it has no place for the text, the text is put
// behind it: "Server" and "A" give "Server A". Otherwise position moves on, and more goes into the
// next place.
std::string line(const char* id, const std::string& text, const std::string& more = {}) {  // a message with what belongs into it
    std::string message = msgGetText("dialog_err", id);
    if (text.empty()) return message;
    size_t position = 0;
    if (!msgPutArgument(message, position, text)) return message + " " + text;
    msgPutArgument(message, position, more);
    return message;
}

}  // namespace

DA_RECORD(diaSaveCommentRecord_t);
DA_DIALOG(SaveComment, commentFields);
DA_CALLBACK(diaSaveCommentCB);

// Keeps the flags set beforehand, while the two questions below start with both cleared.
int diaAskSaveComment() { return askFor({.isOpeningNext = pending.isOpeningNext, .isExiting = pending.isExiting}); }
// A null or empty name falls back to an ordinary save of the open model.
int diaAskSaveCommentBeforeOpen(const char* database) { return askFor({.newDatabase = database ? database : ""}); }
int diaAskSaveCommentBeforeNumbering(int mode) { return askFor({.numberingMode = mode}); }

int diaSetOpenAfterSave(int flag) {
    pending.isOpeningNext = flag;
    return 1;
}

int diaSetRemoveAutosaveAfterSave(int flag) {
    pending.isExiting = flag;
    return 1;
}

int diaShowCloseConfirmDialog(const char* next) {
    const fnk_error error = kit_dad_displaydialog("close_confirm_dialog", "close_confirm_dialog", nullptr);
    const std::string_view operation = next ? next : "";
    const std::string title = operation == "open"  ? msgGetTextOrDefault("dialog", "open_title", "Open model")
                              : operation == "new" ? msgGetTextOrDefault("dialog", "new_title", "New model")
                                                   : msgGetTextOrDefault("dialog", "exit_title", "Exit");
    kit_daf_setframetitle("close_confirm_dialog", title.c_str());
    // Set even if the dialog could not be displayed. Null or an unknown word counts as leaving the
    // program, which gives 0.
    closeConfirmMode = operation == "open" || operation == "new";
    return error;
}

int diaGetCloseConfirmMode() { return closeConfirmMode; }

int diaSetCloseConfirmMode(int mode) {
    closeConfirmMode = mode;
    return 1;
}

// Names the model, its server and the server in use here, and opens the model when the user
// presses OK. Cancel and closing change nothing, and the result is 1 in each case.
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
    // The other server is accepted for the folder before the model is opened from it.
    models().AcceptOtherServer(folder);
    models().RefreshModelServer(folder);
    cmdOpenModelDatabase(path.c_str());
    diaCloseDialogByName("OpenModelDialog");
    return 1;
}
