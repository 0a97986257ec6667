/*
 * Takes a name and a folder from a dialog and saves the open model there. cmdSaveModelAs builds
 * the database path and chooses between three ways: asking about an existing target, asking for a
 * save comment first, or saving at once. Each way that saves directly ends in cmdSaveModelTo,
 * which refuses a target that is open elsewhere, leaves the work to cmdSaveModelToNewFolder and
 * remembers the new model as the last one.
 */
#include "model/lifecycle/save_as.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/tools/dstring.h"
#include "corpa/model/model.h"
#include "corpa/model/open_elsewhere.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/questions/save_comment.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "model/lifecycle/model_paths.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/save_to_folder.h"
#include "model/lifecycle/warnings.h"
#include "view/space/view_state.h"

namespace {

std::string savedAt(const std::string& database) {
    optOptions_c& options = optOptions_c::Get();
    return tools::get_date_time_string_without_seconds(tool_get_file_modification_time(database), options.IsImperialDate(),
                                                       options.IsImperialTime());
}

std::string cmdBuildOverwriteQuestion(std::string_view name, const std::string& database) {
    std::string text = diaGetLabelText("albl_Overwrite_confirm_question");
    StdStringReplaceAll(text, "[MODEL]", name);
    StdStringReplaceAll(text, "[DATE1]", savedAt(database));
    // The second date is that of the open model's own file, so that the user can compare which of
    // the two is older.
    StdStringReplaceAll(text, "[DATE2]", savedAt(db_get_full_modelname()));
    return text;
}

bool cmdConfirmOverwrite(std::string_view name, const std::string& database) {
    // 1 is the first button, Replace. Any other answer leaves the target as it is.
    if (cmdAskWarning("albl_Saveas", cmdBuildOverwriteQuestion(name, database), "albl_Replace", "albl__Cancel") != 1) return false;
    return cmdSaveModelTo(database, true);
}

bool cmdSaveAsExistingTarget(std::string_view name, const std::string& database) {
    // The open model's own folder is told apart first, because replacing it would remove the files
    // that the save copies from.
    if (!cmdIsCurrentModelFolder(database)) return cmdConfirmOverwrite(name, database);
    msgShowByMode("saveas", "cur_dir", msgPromptAndBell);
    cmdShowWarning("albl_Saveas", diaGetLabelText("albl_Save_model_under_new_name"));
    return false;
}

bool cmdSaveModelAs(std::string_view name, std::string_view folder, bool quiet) {
    kit_daf_refreshframe("main_frame");
    // Name and folder are simply joined, so the folder must end with a separator: /jobs/ and Hall
    // give /jobs/Hall, while /jobs would give /jobsHall.
    const std::string model = cmdModelFolderPath(std::string(folder).append(name));
    logPrintf(1, "Selected database: %s\n", model.c_str());
    const std::string database = cmdDatabasePathOfFolder(model);
    wrld_reload_load_limits();

    bool isSaved = false;
    if (tool_exist_file(database)) {
        // Without questions an existing target can't be confirmed, so the result stays false and
        // nothing is written.
        isSaved = !quiet && cmdSaveAsExistingTarget(name, database);
    } else if (!quiet && cmdNeedsSaveComment()) {
        diaAskSaveCommentBeforeOpen(database.c_str());
        isSaved = true;  // after the comment
    } else {
        isSaved = cmdSaveModelTo(database, !quiet);
    }

    diaUpdateStatusBar();
    // This is done after a failure as well, since the attempt may have changed which folders exist
    // and which one is current.
    model::Model_i::Get()->ResetFolderState();
    model::Model_i::Get()->ResetPathCaches();
    model::Model_i::Get()->RefreshFolder();
    return isSaved;
}

}  // namespace

bool cmdSaveModelTo(const std::string& database, bool interactive) {
    // The lock of the target is looked at before anything is copied or replaced there.
    if (model::IsOpenElsewhere(PathDirectoryOf(database))) {
        msgShowMessageDialog("dialog_err", "database_locked");
        return false;
    }
    if (!cmdSaveModelToNewFolder(database, interactive)) {
        cmdShowInvalidModelNameMessage("albl_Saveas");
        return false;
    }
    // The path is asked for anew rather than taken from the parameter: when the new folder
    // couldn't be moved into its place, the model stays in the temporary one.
    cmdRememberLastModel(db_get_full_modelname());
    return true;
}

bool cmdSaveModel_ci::cmdSaveModelAsFlag0(std::string_view name, std::string_view folder) { return cmdSaveModelAs(name, folder, false); }
bool cmdSaveModel_ci::cmdSaveModelAsFlag1(std::string_view name, std::string_view folder) { return cmdSaveModelAs(name, folder, true); }

int cmdShowInvalidModelNameMessage(const char* title) {
    cmdShowWarning(title, std::string(diaGetLabelText("albl_Name_of_the_model_is_not_valid")) + " " +
                              diaGetLabelText("albl_Check_that_you_have_permission_to_write"));
    return 1;
}
