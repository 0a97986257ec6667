#include "model/lifecycle/side_files.h"

#include "ambra/attributes.h"
#include "ambra/whole_file.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "dialogs/options/appl_property.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "model/lifecycle/save_transactions.h"

namespace {

std::string userCopyOfEnvironment(const std::string& modelFolder) {
    return applJoinPath(db_get_auto_save_jobname(modelFolder), "environment.db_" + db_get_username());
}

bool cmdPrepareEnvironmentDbSave(bool systemSave, cmdSaveTransactions_c& transactions) {
    const std::string modelFolder = db_get_jobname().folder;
    if (modelFolder.empty()) return msgShowByMode("info", "invalid_path_or_filename", msgPromptAndBell), false;
    const std::string file = cmdGetEnvironmentFile(modelFolder), beside = file + ".tmp";
    const bool isPerUser = models().IsPerUser();

    const bool isFree = tool_remove_file(beside);
    if (!isFree) {
        logPrintf(2, "Could not remove %s.\n   File read-only or no permission?\n", beside.c_str());
        qzAssert(false, "Could not remove file");
    }
    const environment::envAttributes_c* attributes = environment::Attributes();
    const bool isWritten = attributes && attributes->Save(PathDirectoryOf(beside), tools::GetFileName(beside), models().HasUnsavedChanges(),
                                                          systemSave, isPerUser);
    if (!isFree || !isWritten) return false;
    if (!tool_exist_file(beside)) return true;
    transactions.AddRename(file, file + ".bak");
    transactions.AddRename(beside, file);
    if (isPerUser) transactions.AddDelete(file + ".bak");
    return true;
}

// A damaged file goes aside, so that no save takes it for the backup.
bool takeWhole(const std::string& file) {
    const std::string backup = file + ".bak", fresh = file + ".tmp";
    const bool isThere = tool_exist_file(file);
    if (isThere && (!tool_file_is_available(file, "r") || environment::IsWholeFile(file))) return true;
    if (!isThere && !tool_exist_file(fresh)) return false;  // else a save was cut off between its two renames
    if (isThere) tool_rename_file(file, file + ".damaged");
    const bool isRestored =
        environment::IsWholeFile(backup) && tool_copy_file_with_compression(backup, fresh, false) && tool_rename_file(fresh, file);
    if (!isThere) return isRestored;
    logPrintf(2, "Error: %s is damaged%s\n", file.c_str(), isRestored ? "; its backup is taken" : "");
    if (isRestored)
        msgShowMessageDialogWithArgument("Damaged settings", "dialog_err", "side_file_restored", file, msgWarning);
    else
        msgShowMessageDialogWithArgument("Damaged settings", "dialog_err", "side_file_damaged", file, msgWarning);
    return isRestored;
}

}  // namespace

std::string cmdChooseSideFile(const std::string& modelFolder, const std::string& name) {
    if (models().IsPerUser()) {
        const std::string own = applJoinPath(db_get_auto_save_jobname(modelFolder), name + '_' + db_get_username());
        if (takeWhole(own)) return own;
    }
    const std::string common = applJoinPath(modelFolder, name);
    takeWhole(common);
    return common;
}

std::string cmdGetEnvironmentFile(const std::string& modelFolder) {
    return models().IsPerUser() ? userCopyOfEnvironment(modelFolder) : applJoinPath(modelFolder, "environment.db");
}

bool cmdSaveSideFiles(bool systemSave) {
    cmdSaveTransactions_c transactions;
    return cmdPrepareEnvironmentDbSave(systemSave, transactions) && applSaveModelSettings(systemSave, transactions) &&
           transactions.Commit();
}

void cmdRemoveUserLocalCopies() {
    const std::string file = userCopyOfEnvironment(db_get_jobname().folder);
    tool_remove_file(file);
    applRemoveUserModelOptionFiles(PathDirectoryOf(file).c_str());
}
