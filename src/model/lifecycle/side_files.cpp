#include "model/lifecycle/side_files.h"

#include "ambra/attributes.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "model/lifecycle/save_transactions.h"
#include "model/sharing/sharing_state.h"
#include "shell/settings/appl_property.h"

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

}  // namespace

std::string cmdGetEnvironmentFile(const std::string& modelFolder) {
    return models().IsPerUser() ? userCopyOfEnvironment(modelFolder) : applJoinPath(modelFolder, "environment.db");
}

bool cmdSaveSideFiles(bool systemSave) {
    cmdSaveTransactions_c transactions;
    const bool isSaved =
        cmdPrepareEnvironmentDbSave(systemSave, transactions) && applSaveModelSettings(systemSave, transactions) && transactions.Commit();
    return isSaved || !shrIsSharedModelWithRuntimeIds();  // the database is worth more than they are
}

void cmdRemoveUserLocalCopies() {
    const std::string file = userCopyOfEnvironment(db_get_jobname().folder);
    tool_remove_file(file);
    applRemoveUserModelOptionFiles(PathDirectoryOf(file).c_str());
}
