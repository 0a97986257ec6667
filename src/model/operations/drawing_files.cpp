/*
 * Finds drawing files that no drawing needs and removes them with their snapshots and previews; it
 * also tells of drawings whose file is missing. Removal starts either after a save or by command,
 * and both ways share the same search and the same deletion. After a save young files are spared
 * and several users are asked first. The command takes files of any age, but demands a single-user
 * model and the privilege.
 */
#include "model/operations/drawing_files.h"

#include <ctime>
#include <set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "corpa/model/drawing_files.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "model/lifecycle/warnings.h"
#include "plana/records/list_entry.h"
#include "view/libio/autosave.h"

namespace {

std::string drawingsFolder() { return applJoinPath(db_get_project_directory_name(), "drawings"); }

bool isOldEnough(const std::string& path) {
    // Whole days, with the rest cut off. For a period of 3 a file aged 3 days and 23 hours stays,
    // and goes once it is 4 days old.
    const int64_t days = (std::time(nullptr) - tool_get_file_modification_time(path)) / 86400;
    return days > optOptions_c::Get().GetInt("QZ_DELETE_UNNECESSARY_DG_FILES_SAFETY_PERIOD");
}

bool removeAt(const std::string& folder, const std::string& name, bool isPeriodApplied) {
    const std::string path = applJoinPath(folder, name);
    // A file that is absent, too young or cannot be deleted answers false, and its snapshot and
    // preview are left alone.
    if (!tool_exist_file(path) || (isPeriodApplied && !isOldEnough(path)) || !tool_remove_file(path)) return false;
    logPrintf(1, "removed drawing file '%s' (non-existing drawing)\n", path.c_str());
    const std::string snapshot = applJoinPath(folder, "Snapshots/" + name + ".dpm");
    if (tool_exist_file(snapshot) && tool_remove_file(snapshot))
        logPrintf(1, "removed drawing snapshot file '%s.DPM' (non-existing drawing)\n", name.c_str());
    // The snapshot keeps the whole name, the preview loses the ending: "D12.dg" has
    // "Snapshots/D12.dg.dpm" and "Previews/D12.png". Whether a preview was there makes no
    // difference to the result.
    tool_remove_file(applJoinPath(folder, "Previews/" + name.substr(0, name.rfind('.')) + ".png"));
    return true;
}

int ask(const char* title, const char* text) {
    return kit_dad_displayquestiondialog(title, "main_frame", "win_question", text, diaGetLabelText("albl__Yes"),
                                         diaGetLabelText("albl__No"), nullptr, nullptr, nullptr, nullptr);
}

bool isWantedAfterSave() {
    // A single user is not asked. With several, the option must be set before the question appears
    // at all.
    if (!models().IsMultiUser()) return true;
    return optOptions_c::Get().GetBool("QZ_DELETE_UNNECESSARY_DG_FILES") &&
           ask(msgGetText("dialog", "ask_for_dg_deletion_title").c_str(), msgGetText("dialog", "ask_for_dg_deletion").c_str()) == 1;
}

}  // namespace

std::vector<std::string> CollectUnnecessaryDrawingFiles() {
    // Without a project directory there is no folder to search.
    if (db_get_project_directory_name().empty()) return {};
    std::vector<std::string> files = tool_get_files_from_dir(drawingsFolder(), "D*.dg");
    if (!files.empty()) model::DropNeededDrawingFiles(files);
    return files;
}

bool RemoveDrawingFile(const std::string& name, bool isPeriodApplied) {
    const bool isRemoved = removeAt(db_get_project_directory_name(), name, isPeriodApplied);
    // The removal stands before the "or", so that the drawings folder is dealt with even when the
    // file was already removed from the project directory. One success is enough for true.
    return removeAt(drawingsFolder(), name, isPeriodApplied) || isRemoved;
}

void cmdTellMissingDrawingFiles() {
    if (models().IsShared()) return;  // each user has his own drawings
    const std::vector<std::string> files = tool_get_files_from_dir(drawingsFolder(), "D*.dg");
    // A set, as the name of each existing drawing's file is looked up in it. Drawings that do not
    // exist or name no file are not reported.
    const std::set<std::string> present(files.begin(), files.end());
    std::vector<std::string> missing;
    const model::store::Store_c& model = model::store::Db(model::store::DB_MODEL);
    for (const int id : model.Ids(DB_DRAWING))
        if (const auto* drawing = model.Get<db_drawing_c_tag>(id);
            drawing && drawing->exists && !drawing->file.empty() && !present.contains(drawing->file))
            missing.push_back(drawing->key);
    if (!missing.empty()) msgShowMessage1Dialog("dialog_err", "drawing_files_missing", msgShortList(missing), msgMessage);
}

void CleanUpDrawingFilesAfterSave() {
    if (optOptions_c::Get().GetBool("QZ_DO_NOT_DELETE_UNNECESSARY_DG_FILES")) return;
    const std::vector<std::string> files = CollectUnnecessaryDrawingFiles();
    // The files are collected first, so that nobody is asked when there is nothing to remove.
    if (files.empty() || !isWantedAfterSave()) return;
    // Files within the safety period stay and can be taken after a later save.
    for (const std::string& file : files) RemoveDrawingFile(file, true);
}

bool RemoveUnnecessaryDrawingFiles() {
    if (models().IsMultiUser() || models().GetPrivilege(901, "RemoveUnnecessaryDrawingFiles") != 4) return false;
    io_finish_autosave();  // it may name a drawing file that nothing else names
    bool areAllRemoved = true;
    // The call stands before the "and", so one file that cannot be removed does not stop the
    // others. With no files the result is true.
    for (const std::string& file : CollectUnnecessaryDrawingFiles()) areAllRemoved = RemoveDrawingFile(file, false) && areAllRemoved;
    return areAllRemoved;
}

void cmdRemoveUnnecessaryDrawingFiles(bool silent) {
    if (!silent && ask(diaGetLabelText("albl_Confirm_removing_unnecessary_drawings"),
                       diaGetLabelText("albl_Are_you_sure_you_want_to_remove_unnecessary_drawings")) != 1)
        return;
    // False comes from a refusal as well as from a single file that stayed. In silent mode neither
    // the question nor this warning appears.
    if (!RemoveUnnecessaryDrawingFiles() && !silent)
        cmdShowWarning("albl_Vorsk_Girdex", diaGetLabelText("albl_Drawing_cannot_be_removed_multiuser_mode_or_not_enough_privileges"));
}
