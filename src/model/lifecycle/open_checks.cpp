/*
 * Decides whether a model can be opened, and connects to or leaves a model server. The checks ask
 * the model library about server, version and lock, and turn to the user only where a lock held by
 * someone else leaves him a choice. Server name and multi-user mode are state of the library
 * shared by all these functions, so a failed connection has to put the former state back.
 */
#include "model/lifecycle/open_checks.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "dialogs/model/model_server.h"
#include "dialogs/questions/questions.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "model/lifecycle/warnings.h"
#include "shell/lifecycle/close_model.h"

namespace {

// For hall.db1 this is the first line of hall.db1.locked, cut before a carriage return from
// Windows line ends. It is empty if the file can't be opened.
std::string cmdReadLockOwner(const std::string& database) {
    std::string name;
    const ToolFilePtr file = tool_open(database + ".locked", "r");
    if (file) tool_read_line(file.get(), name);
    return name.substr(0, name.find('\r'));
}

bool cmdAskOpenLockedModel(const std::string& database) {
    logPrintf(1, "Error: Trying to open locked database in single user mode.\n");
    std::string text = diaGetLabelText("albl_Model_is_in_use_and_locked_by");
    size_t position = 0;
    // Both calls share one position, so the second goes on from where the first left it. If either
    // fails, the half-filled sentence is dropped and the question is asked with the general text
    // alone.
    if (!msgPutArgument(text, position, database) || !msgPutArgument(text, position, cmdReadLockOwner(database)))
        text.clear();  // a translation without places for both
    text += std::string("\n\n") + diaGetLabelText("albl_If_you_open_model_other_will_not_be_able_to_save") + "\n" +
            diaGetLabelText("albl_Drawings_disappear_if_two_using_the_same_single_user_model") + "\n" +
            diaGetLabelText("albl_If_you_know_that_nobody_else_will_use_model") + "\n\n" +
            diaGetLabelText("albl_Are_you_sure_you_want_to_open_model_");
    return cmdAskWarning("albl_Locked_model", text, "albl__Yes", "albl__No") == 1;
}

}  // namespace

int cmdCheckModelServer(const std::string& database) {
    const std::string folder = PathDirectoryOf(database);
    // The server is wrong only if the library is in multi-user mode, the folder is a multi-user
    // one and it doesn't belong to this server.
    if (!models().IsMultiUser() || models().BelongsToServer(folder) || !models().IsMultiUserFolder(folder)) return cmdGoAhead;
    logPrintf(1, "Error: Trying to open multiuser database with wrong server!!\n");
    return cmdWrongServer;
}

bool cmdCheckMultiUserVersion(const std::string& database) {
    if (!models().IsMultiUser() || cmdGetReopenState() != 0) return true;
    // The model name is fetched without a path, so the job name must be set first. It stays set
    // even when the answer is false.
    db_initjobname(database);
    int before = 0, after = 0;
    // Versions 3 and 4 give false, 4 and 4 true. Versions that can't be read don't prevent opening
    // either.
    return !models().GetDatabaseVersions(db_get_full_modelname(), before, after) || before >= after;
}

int cmdCheckModelLock(const std::string& database, bool& force) {
    force = false;
    switch (models().CheckLock(PathDirectoryOf(database))) {
        // One answer fills both: yes gives force true and the result 1, no gives false and 0.
        case 1: return force = cmdAskOpenLockedModel(database);
        case 2: return cmdNotClosedProperly;
        default: return cmdGoAhead;
    }
}

void cmdNoticeModelNotClosedProperly() {
    logPrintf(1, "Model is already locked by same user - allowing open\n");
    const char* parent = kit_dad_getdialogstate("OpenModelDialog") == 3 ? "OpenModelDialog" : "main_frame";
    diaAskQuestionRemembered(diaGetLabelText("albl_Open"), parent, "warning",
                             diaGetLabelText("albl_Model_not_closed_properly_or_already_open"), {diaGetLabelText("albl__OK")},
                             diaGetLabelText("albl_do_not_show_this_message_again"));
}

// Multi-user mode stays off until the connection stands and the request, if there is one, has
// succeeded. False means the new server wasn't taken, even when the former one is connected again.
bool cmdConnectModelServer(const std::string& server, const std::function<bool()>& request) {
    // Both are read before the lines below overwrite them, as the way back depends on them.
    const std::string lastServer = models().GetServerName();
    const bool wasMultiUser = models().IsMultiUser();
    const auto connect = [](const std::string& name) {
        models().SetServerName(name);
        return models().ConnectServer();
    };
    models().SetMultiUser(false);
    models().DisconnectServer();
    if (connect(server) && (!request || request())) {
        models().SetMultiUser(true);
        return true;
    }
    models().DisconnectServer();
    models().SetServerName(lastServer);
    // Only a former multi-user session is connected again. If that fails too, the library stays in
    // single-user mode with the former server's name set.
    if (wasMultiUser && connect(lastServer)) models().SetMultiUser(true);
    return false;
}

int cmdSwitchToSingleUser() {
    models().DisconnectServer();
    models().SetMultiUser(false);
    models().SetServerName({});
    return 1;
}
