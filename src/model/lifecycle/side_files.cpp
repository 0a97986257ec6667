/*
 * Saves the settings files that belong to a model and picks the ones to read. When saving, the
 * attribute definitions are written beside their place, the options join the same transactions,
 * and one commit moves them in. When reading, a damaged file or one lost in a broken save is
 * replaced from the ".bak" that such a commit leaves. Both halves therefore depend on the same
 * file names, and on whether the model has files per user.
 */
#include "model/lifecycle/side_files.h"

#include "ambra/attributes.h"
#include "ambra/whole_file.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "base/messages/told_once.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "corpa/records/crud.h"
#include "dialogs/options/appl_property.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "model/lifecycle/save_transactions.h"
#include "os/new_file.h"

namespace {

std::string userCopyOfEnvironment(const std::string& modelFolder) {
    return applJoinPath(db_get_auto_save_jobname(modelFolder), "environment.db_" + db_get_username());
}

// Writes the definitions under a temporary name and enters the steps that put them in place; the
// files in use are untouched until the caller commits.
bool cmdPrepareEnvironmentDbSave(bool systemSave, cmdSaveTransactions_c& transactions) {
    const std::string modelFolder = db_get_jobname().folder;
    if (modelFolder.empty()) {
        msgShowByMode("info", "invalid_path_or_filename", msgPromptAndBell);
        return false;
    }
    const std::string file = cmdGetEnvironmentFile(modelFolder), beside = os::NameBeside(file);
    const bool isPerUser = models().IsPerUser();
    const environment::envAttributes_c* attributes = environment::Attributes();
    const bool isWritten = attributes && attributes->Save(PathDirectoryOf(beside), tools::GetFileName(beside), models().HasUnsavedChanges(),
                                                          systemSave, isPerUser);
    if (!isWritten) return false;
    // Save can succeed without writing a file; then there is nothing to replace and the rest of
    // the save goes on.
    if (!tool_exist_file(beside)) return true;
    // The order matters: "environment.db" must first become "environment.db.bak", or the new file
    // would take its name while the old one is still there and no backup would remain.
    transactions.AddRename(file, file + ".bak");
    transactions.AddNew(beside, file);
    // A user's copy keeps no backup once the commit is through; until then the ".bak" is needed to
    // undo the renames.
    if (isPerUser) transactions.AddDelete(file + ".bak");
    return true;
}

// Did a save end between its two renames? Then the old file has gone, and the new one still stands beside its place.
bool isCutOff(const std::string& file) {
    return !tool_get_files_from_dir(PathDirectoryOf(file), tools::GetFileName(file) + "*.tmp").empty();
}

// A damaged file goes aside, so that no save takes it for the backup.
bool takeWhole(const std::string& file) {
    const std::string backup = file + ".bak";
    const bool isThere = tool_exist_file(file);
    // A file that exists but cannot be opened for reading is left alone and counts as usable,
    // since its content cannot be judged now.
    if (isThere && (!tool_file_is_available(file, "r") || environment::IsWholeFile(file))) return true;
    // Missing without a "*.tmp" beside it means no save broke off here, so an old backup is not
    // brought back.
    if (!isThere && !isCutOff(file)) return false;
    if (isThere) tool_rename_file(file, file + ".damaged");
    // The backup is copied rather than renamed, so it is still there afterwards, and it has to be
    // whole itself.
    const bool isRestored = environment::IsWholeFile(backup) && tool_copy_file_with_compression(backup, file, false);
    // A file restored after a broken save is not reported to the user; the messages below are for
    // damaged ones.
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
        // When the user's own file is neither usable nor restorable, the model's common one is
        // read instead.
        if (takeWhole(own)) return own;
    }
    const std::string common = applJoinPath(modelFolder, name);
    // The answer is not needed: the common path is returned even if no file is there, and the
    // caller has to expect that.
    takeWhole(common);
    return common;
}

void cmdTellMissingSideFiles() {
    const bool wasSaved = !productmodel::Structural().ObjectIds(DB_PART).empty();  // a new one has none of them yet
    if (models().IsPerUser() || !wasSaved) return;
    std::vector<std::string> missing;
    for (const char* name : {"environment.db", "options_model.db", "options_drawings.db"})
        if (!tool_exist_file(applJoinPath(db_get_jobname().folder, name))) missing.emplace_back(name);
    if (const std::string names = msgShortList(missing); msgIsNewsOfModel("MissingSideFiles", names))
        msgShowMessageDialogWithArgument("Missing settings", "dialog_err", "side_files_missing", names, msgMessage);
}

std::string cmdGetEnvironmentFile(const std::string& modelFolder) {
    return models().IsPerUser() ? userCopyOfEnvironment(modelFolder) : applJoinPath(modelFolder, "environment.db");
}

bool cmdSaveSideFiles(bool systemSave) {
    // If a step fails, the ones after it are not run, and the destructor of the transactions
    // removes the new files already written.
    cmdSaveTransactions_c transactions;
    return cmdPrepareEnvironmentDbSave(systemSave, transactions) && applSaveModelSettings(systemSave, transactions) &&
           transactions.Commit();
}

void cmdRemoveUserLocalCopies() {
    const std::string file = userCopyOfEnvironment(db_get_jobname().folder);
    tool_remove_file(file);
    // The option files are looked for in the same autosave folder as the user's definitions.
    applRemoveUserModelOptionFiles(PathDirectoryOf(file).c_str());
}
