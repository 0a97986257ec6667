/*
 * Saves the open model into another folder in such a way that the target is touched only at the
 * very end. saveAs first copies everything but the database into an unused folder beside the
 * target, then OtherFolder_c moves the running model there and cmdSaveModel writes the database.
 * After that the folder is renamed into its place, and the rest of the program is told of it. If a
 * step before the renaming fails, the model goes back to its old folder and the temporary one is
 * deleted.
 */
#include "model/lifecycle/save_to_folder.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <iterator>
#include <thread>

#include "analysis/manager/model_manager.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "base/process/appl_path.h"
#include "corpa/history/history.h"
#include "dialogs/model/model_description.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/property.h"
#include "indexa/catalogs.h"
#include "model/lifecycle/model_error_log.h"
#include "model/lifecycle/model_state.h"
#include "model/lifecycle/reference_files.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/session_files.h"
#include "model/lifecycle/warnings.h"
#include "os/inside.h"
#include "plana/drawings.h"
#include "shell/lifecycle/close_model.h"
#include "tables/memora.h"
#include "view/libio/autosave.h"

namespace fs = std::filesystem;

namespace {

drawings::Drawings_i& drawingLibrary() { return *drawings::Drawings_i::Get(0); }

// --- The folder with everything but the database, which the save writes

// A link that leads within the model leads there in the copy, too. Others are left out: what lies elsewhere is not the model's.
bool copy(const fs::path& model, const fs::directory_entry& entry, const fs::path& to) {
    std::error_code error;
    // Links have to be sorted out first, because is_directory and is_regular_file follow them. A
    // relative link to ../attributes/a.inp within the model is copied as a link, while one to
    // /firm/a.inp is skipped and still counts as success.
    if (entry.is_symlink()) {
        if (fs::read_symlink(entry, error).is_relative() && os::LiesInside(model, entry.path())) fs::copy_symlink(entry, to, error);
    } else if (entry.is_directory()) {
        fs::create_directories(to, error);
        // An error on opening or advancing ends the loop and stays in error, so the last line
        // reports a folder that was read only in part as a failure.
        for (fs::directory_iterator at(entry, error), end; !error && at != end; at.increment(error))
            if (!copy(model, *at, to / at->path().filename())) return false;
    } else if (entry.is_regular_file()) {
        fs::copy_file(entry, to, fs::copy_options::overwrite_existing, error);
    }
    return !error;
}

bool copyModelFiles(const fs::path& from, const JobName_s& job, const fs::path& to, const std::string& name) {
    std::error_code error;
    for (const fs::directory_entry& entry : fs::directory_iterator(from, error)) {
        std::string file = entry.path().filename().string();
        // Real folders are left to cmdCopyModelSubfolders. Links to folders are handled here,
        // since that function skips them.
        if (entry.is_directory() && !entry.is_symlink()) continue;
        // The names follow the model's: when Hall is saved as Barn, Hall.db1 and Hall.db1.bak stay
        // behind, and Hall.db2 becomes Barn.db2.
        if (file.starts_with(job.name + ".db1")) continue;     // with its lock, logs, backups and autosaves
        if (file.find(".db6.locked.") != file.npos) continue;  // who works on an analysis model of the old one
        if (file == job.name + ".db2") file = name + ".db2";
        if (!copy(from, entry, to / file)) return false;
    }
    return !error;
}

bool mayHoldFiles(const fs::path& folder) {
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        if (!entry->is_directory(error)) return true;
    // A folder that can't be read counts as holding files. It is then copied, and the failure
    // shows up there, instead of the folder being dropped in silence.
    return bool(error);
}

bool cmdCopyModelSubfolders(const fs::path& from, const fs::path& to) {
    const bool onlyNeeded = optOptions_c::Get().GetBool("QZ_DO_NOT_CREATE_MODEL_SUBDIRECTORIES");
    std::error_code error;
    for (const fs::directory_entry& entry : fs::directory_iterator(from, error)) {
        const fs::path name = entry.path().filename();
        // Sharing data and session folders belong to the old model and don't go along. Links were
        // already handled with the files.
        if (entry.is_symlink() || !entry.is_directory() || name == "ModelSharing" || name.string().starts_with(".session")) continue;
        // With this option set, folders that hold nothing but empty folders are not created in the
        // copy.
        if (onlyNeeded && !mayHoldFiles(entry.path())) continue;
        if (!copy(from, entry, to / name)) return false;
    }
    return !error;
}

bool cmdCopyModelFolder(const JobName_s& job, const std::string& temporary) {
    const std::string folder = PathDirectoryOf(temporary), name = PathRemoveExtension(tools::GetFileName(temporary));
    if (!cmdMakeModelFolder(temporary)) return false;
    // The save goes on with the database alone, since the model is still loaded and this may be
    // the only way to keep it.
    if (!tool_exist_directory(job.folder)) {  // its disk is gone, say
        msgShowMessageDialog("savejob", "projdirnotfnd");
        return true;
    }
    // The old folder must still be the project's here, because cmdCopyReferenceFiles resolves
    // relative names against it.
    if (cmdCopyModelFiles(job, {folder, name}) && cmdCopyReferenceFiles(folder)) return true;
    msgShowByMode("copyjob", "copyfail", msgPromptAndBell);
    return false;
}

// For /jobs/Hall this tries Hall_tmp, then Hall_tmp1, Hall_tmp2 and so on. A name beside the
// folder has the same parent, so moving between the two normally is a mere rename on one disk.
std::string unusedNameBeside(const std::string& folder) {  // never a folder that somebody else needs
    std::string name = folder + "_tmp";
    for (int number = 1; StdFsExists(name); ++number) name = folder + "_tmp" + std::to_string(number);
    return name;
}

std::string cmdTemporaryModelPath(const std::string& database) {
    return applJoinPath(unusedNameBeside(PathDirectoryOf(database)), tools::GetFileName(database));
}

// --- Into its place

// The folder is replaced with all that it holds. Only for a model has the user been asked about that.
bool mayBeReplaced(const std::string& database) {
    std::error_code unknown;
    // The trailing separator makes whole folder names count, so that /jobs/Hall2/ isn't taken for
    // something within /jobs/Hall/. A path that can't be resolved becomes empty, and as every
    // string starts with an empty one, it is refused below.
    const auto resolved = [&](const std::string& folder) { return (fs::weakly_canonical(folder, unknown) / "").string(); };
    const std::string target = resolved(tool_get_dir_from_filename(database)), current = resolved(db_get_jobname().folder);
    // Neither folder may contain the other or be the same: replacing the target would take the
    // open model with it, or put the copy inside its own source.
    if (target.starts_with(current) || current.starts_with(target)) return false;
    // A folder with other content but no database of this name is refused. It must hold that
    // model, be empty or not exist yet.
    return tool_exist_file(database) || !fs::exists(target, unknown) || fs::is_empty(target, unknown);
}

bool renameFolder(const std::string& from, const std::string& to) {
    for (int attempt = 1;; ++attempt) {  // another program may still look into it
        std::error_code error;
        fs::rename(from, to, error);
        if (!error) return true;
        // Eleven attempts with a second between them make about ten seconds of waiting. If the
        // source is gone, further attempts are pointless and it gives up at once.
        if (attempt == 11 || !tool_exist_directory(from)) return false;
        std::this_thread::sleep_for(std::chrono::seconds(1));
    }
}

bool cmdRenameModelFolder(const std::string& from, const std::string& to) {
    // The temporary folder usually has the name ending in _tmp already, so the old target is put
    // aside as _tmp1. It is deleted only when the new folder is in its place.
    const std::string replaced = unusedNameBeside(to);
    const bool isReplacing = tool_exist_directory(to);
    const bool isFree = !isReplacing || renameFolder(to, replaced);
    if (isFree && renameFolder(from, to)) {
        isReplacing&& tool_rmdir(replaced, true);
        return true;
    }
    // The old target was put aside but the new one couldn't take its place, so the old one gets
    // its name back.
    if (isReplacing && isFree) renameFolder(replaced, to);
    msgShowByMode("savejob", "rendirfail", msgPromptAndBell);
    logPrintf(1, "Cannot rename directory: \n");
    logPrintf(1, "From: %s\n", from.c_str());
    logPrintf(1, "To  : %s\n", to.c_str());
    return false;
}

// --- The model

class OtherFolder_c {  // while one lives, the model works in another folder; it goes back unless the model stays there
public:
    explicit OtherFolder_c(const std::string& database) {
        // The session files are let go before the folder changes. Both ways out connect them
        // again, the destructor for the old folder and Stay for the new one.
        cmdSessionFileRestoreDisconnect();
        enter(database);
        models().SetSaveAsMode(1);
    }
    ~OtherFolder_c() {
        // After Stay there is nothing to take back. Otherwise leaving the scope, by whatever
        // return, brings the model back to its old folder.
        if (isStaying) return;
        enter(applJoinPath(job.folder, job.name + ".db1"));
        models().SetSaveAsMode(0);
        cmdSessionFileRestore(job.folder.c_str());
    }
    void Stay(const std::string& database) {
        // job still names the old folder here, so its lock is released and its session files are
        // rolled back, while the last line connects those of the new folder.
        isStaying = true;
        enter(database);
        models().SetSaveAsMode(0);
        models().ReleaseLock(job.folder);
        cmdSessionFileRestoreRollback(job.folder.c_str());
        cmdSessionFileRestore(db_get_jobname().folder.c_str());
    }

private:
    static void enter(const std::string& database) {
        std::error_code ignored;
        // Job name, working directory and history folder have to change together, since different
        // parts of the program find the model through each of them.
        db_initjobname(database);
        fs::current_path(PathDirectoryOf(database), ignored);
        libhistory::HistoryManager_c::GetInstance()->SetFolder(PathDirectoryOf(database));
    }

    // Initialized before the body of the constructor runs, so it holds the folder from before
    // enter changes the job name.
    const JobName_s job = db_get_jobname();
    bool isStaying = false;
};

void tellOthersOfNewFolder() {
    // Read after Stay, so this is the folder where the model really ended up, even if that is the
    // temporary one.
    const std::string folder = db_get_jobname().folder;
    catalogs::ProfileCatalogs_i::Get()->ModelSavedAs();
    analysisOnModelSavedAs();
    diaWriteModelDescriptionFile(true);
    sysSetIniFile(sysModel, applJoinPath(folder, "options.ini"));
    cmdInitModelErrorLog(applJoinPath(folder, "logs").c_str());
    dotRaiseEvent("OnModelLoad");
    ReloadSiteTaskManager();
    cmdUpdateFrameTitle(nullptr);
}

void tellOfFirmsFiles() {  // others who get the copy lack them
    optOptions_c& options = optOptions_c::Get();
    const fs::path copy = db_get_jobname().folder, data = options.GetString("QZDATADIR");
    std::string told;
    const auto tell = [&](const fs::path& folder, const std::vector<std::string>& names, const std::vector<fs::path>& delivered) {
        std::vector<std::string> own;
        for (const std::string& name : names) {
            // A file is named in the warning if it can be read, the copy has none of that name at
            // its top level, and its content differs from each delivered version. An unchanged
            // standard file is therefore not mentioned.
            const auto content = tools::LoadFile((folder / name).string());
            const auto isAsIn = [&](const fs::path& other) { return tools::LoadFile((other / name).string()) == content; };
            if (content && !fs::exists(copy / name) && std::ranges::none_of(delivered, isAsIn)) own.push_back(name);
        }
        // Each folder adds one part, such as "a.tpl, b.inp (/firm)", and the parts are separated
        // by semicolons.
        if (!own.empty()) told += (told.empty() ? "" : "; ") + msgShortList(own) + " (" + folder.string() + ')';
    };
    tell(options.GetString("QZ_PROFDB"), {"profdb.bin", "matdb.bin", "screwdb.db", "assdb.db", "rebar_database.inp", "mesh_database.inp"},
         {data / "catalogs", data / "catalogs" / "imperial"});
    for (const char* const option : {"QZ_PROJECT", "QZ_FIRM"}) {  // title blocks and lists, with their pictures, and attributes
        const std::string folder = options.GetString(option);
        std::vector<std::string> names;
        for (const char* const kind : {"*.tpl", "*.inp", "*.lst", "*.png", "*.jpg", "*.bmp", "*.sym"})
            if (!folder.empty()) std::ranges::copy(tool_get_files_from_dir(folder, kind), std::back_inserter(names));
        tell(folder, names, {data / "templates", data / "environments/imperial/templates"});
    }
    if (!told.empty()) msgShowWarning("files_of_firm", told);
}

bool saveAs(const std::string& database, const std::string& temporary, bool interactive) {
    if (!cmdCopyModelFolder(db_get_jobname(), temporary)) return false;
    // The model's files are copied before this line, as they are found through the old job name.
    // From here on each return false brings the model back.
    OtherFolder_c other(temporary);
    if (!cmdSaveAsCheckDrawings(interactive)) {
        cmdShowWarning("albl_Saveas", diaGetLabelText("albl_Unable_to_save_model_check_log"));
        return false;
    }
    // As a save by the system it doesn't ask about a database upgrade.
    if (!cmdSaveModel({.isBySystem = true, .mayAsk = true})) return false;
    const bool isInPlace = cmdRenameModelFolder(PathDirectoryOf(temporary), PathDirectoryOf(database));
    // The model has already been written, so a failed renaming doesn't undo it: the model stays in
    // the temporary folder, and this counts as saved.
    other.Stay(isInPlace ? database : temporary);
    tellOthersOfNewFolder();
    if (interactive) tellOfFirmsFiles();
    return true;
}

}  // namespace

bool cmdSaveModelToNewFolder(const std::string& database, bool interactive) {
    io_finish_autosave();
    if (cmdIsCurrentModelFolder(database)) {
        msgShowByMode("saveas", "cur_dir", msgPromptAndBell);
        return false;
    }
    if (!mayBeReplaced(database)) return false;

    const std::string temporary = cmdTemporaryModelPath(database);
    // While this is set, conflicts with other users are told but not asked about. It must be
    // cleared on success and failure alike, or later saves by the user would no longer ask.
    cmdSetSaveCallbacksFlag(true);
    const bool isSaved = saveAs(database, temporary, interactive);
    cmdSetSaveCallbacksFlag(false);
    // By now the destructor in saveAs has led the process out of this folder, so it can be
    // deleted. After a success it must not be, since the model may have stayed there.
    if (!isSaved) tool_rmdir(PathDirectoryOf(temporary), true);
    return isSaved;
}

bool cmdSaveAsCheckDrawings(bool interactive) {
    bool Result = drawingLibrary().IsReadyForSaveAs();
    if (dbv::ModelSharingInterface_c::s_RuntimeIdEnabled) {
        Result = models().CanSaveAs();
        if (const std::vector<int> drawings = drawingLibrary().GetAllDrawingIds(); !drawings.empty()) {
            const int answer = cmdAskWarning("albl_Saveas", diaGetLabelText("albl_Model_contains_drawings_that_need_to_be_converted"),
                                             "albl_Continue", "albl__Ignore_drawings");
            const bool isConverted = answer == 1 && drawingLibrary().ConvertDrawings(drawings);
            // Ignoring the drawings doesn't stop the save; they are only marked, and Result keeps
            // the answer of CanSaveAs.
            if (answer != 1) drawingLibrary().MarkNotConverted();
            if (isConverted && Result) Result = drawingLibrary().ConversionResult();
        }
    }
    // PrepareSaveAs is called only if all checks before it have passed.
    Result = Result && models().PrepareSaveAs(interactive, cmdGetReopenState());
    return qzAssert(Result, "Result");
}

bool cmdIsCurrentModelFolder(const std::string& database) {
    // A bare name such as Hall.db1 names no folder. It is answered like the current folder, so
    // that callers refuse it, too.
    if (database.find_first_of("/\\") == std::string::npos) {
        msgShowByMode("initjob", "invdirname", msgPromptAndBell);
        return true;
    }
    std::error_code unknown;  // also by another name of the folder
    const std::string folder = PathDirectoryOf(database), current = db_get_project_directory_name();
    // The comparison of names comes first and needs no disk. If the target doesn't exist yet,
    // equivalent fails and gives false, which is right for a new folder.
    return folder == current || fs::equivalent(folder, current, unknown);
}

bool cmdCopyModelFiles(const JobName_s& from, const JobName_s& to) {
    return copyModelFiles(from.folder, from, to.folder, to.name) && cmdCopyModelSubfolders(from.folder, to.folder);
}

bool cmdMakeModelFolder(const std::string& database) {
    // A database that can already be written needs no new folder. Otherwise the folder is made and
    // the same test repeated, since a folder may exist and still not allow writing.
    if (tool_file_is_available(database, "w")) return true;
    const std::string folder = tool_get_dir_from_filename(database);
    if (folder.empty()) {
        msgShowByMode("initjob", "invdirname", msgPromptAndBell);
        return false;
    }
    const bool isMade = tool_mkdir(folder) && tool_file_is_available(database, "w");
    if (!isMade) msgShowByMode("initjob", "dircrefail", msgPromptAndBell);
    logPrintf(1, "result: %d\n", isMade);
    return isMade;
}

int cmdReplaceFile(const std::string& from, const std::string& to) {
    // Three results: -1 when there is nothing to move, and the target is then left alone, 0 when
    // it was moved, 1 when the renaming failed.
    if (!StdFsExists(from)) return -1;
    return tool_rename_file(from, to) ? 0 : 1;
}
