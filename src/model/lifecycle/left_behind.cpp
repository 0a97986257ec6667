/*
 * Sets aside a user's autosaved databases, the component dialogs and the profile file in a folder
 * of his own within the autosave place, and brings them back on request. Keeping fills that
 * folder, returning puts the databases back beside it, taking writes dialogs and profiles into the
 * model folder and then empties it. Whether the kept set belongs to the present autosave is judged
 * by the size and time of the database file, so both must survive every way of copying here.
 */
#include "model/lifecycle/left_behind.h"

#include <filesystem>

#include "base/model_library.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "model/lifecycle/session_files.h"
#include "os/new_file.h"

namespace fs = std::filesystem;

namespace {

constexpr const char *dialogs = "CustomComponentDialogFiles", *profiles = "profdb.bin";

fs::path placeIn(const std::string& modelFolder) {
    return fs::path(db_get_auto_save_jobname(modelFolder)) / (".session_left_" + db_get_username());
}

// Size and time stand in for the content: a hard link shares both with its source, and keep() sets
// the time on a copy. A file missing on either side gives false.
bool isSame(const fs::path& a, const fs::path& b) {
    std::error_code error;
    return fs::exists(a, error) && fs::exists(b, error) && fs::file_size(a, error) == fs::file_size(b, error) &&
           fs::last_write_time(a, error) == fs::last_write_time(b, error);
}

// Autosaved files are only ever replaced, so a second name keeps one. Where there are no links it is copied, with its time.
void keep(const fs::path& from, const fs::path& to) {
    std::error_code error;
    // Neither a new link nor this copy_file replaces an existing target, so the old one has to go
    // first.
    fs::remove(to, error);
    fs::create_hard_link(from, to, error);
    if (!error) return;
    fs::copy_file(from, to, error);
    fs::last_write_time(to, fs::last_write_time(from, error), error);
}

void keepAll(const fs::path& from, const fs::path& to) {  // databases of this user: "hall.db1_eva", "options_model.db_eva"
    std::error_code error;
    // A folder that can't be opened gives an end iterator, so the loop just doesn't run. For eva,
    // "hall.db1_eva" passes and "hall.db1" doesn't.
    for (const auto& entry : fs::directory_iterator(from, error))
        if (const std::string name = entry.path().filename().string();
            entry.is_regular_file(error) && name.find(".db") != name.npos && name.ends_with("_" + db_get_username()))
            keep(entry.path(), to / name);
}

bool isOf(const fs::path& place, const fs::path& autosaved) { return isSame(place / autosaved.filename(), autosaved); }

}  // namespace

void cmdKeepLeftBehind(const std::string& database) {
    const fs::path autosaved = db_get_auto_save_full_dbname(database), folder = fs::path(database).parent_path(), place = placeIn(folder);
    // A set that already matches this autosave is left alone, since filling it again would replace
    // the dialogs of that session with those of today.
    if (autosaved.empty() || isOf(place, autosaved) || models().IsMultiUserFolder(folder.string())) return;
    std::error_code error;
    fs::remove_all(place, error);
    fs::create_directories(place, error);
    keepAll(autosaved.parent_path(), place);
    fs::copy(folder / dialogs, place / dialogs, fs::copy_options::recursive | fs::copy_options::copy_symlinks, error);  // there may be none
    const std::string session = tools::LoadFile((folder / ".session/items.json").string()).value_or("");
    if (session.find(profiles) != session.npos) fs::copy_file(folder / profiles, place / profiles, error);
}

void cmdReturnLeftBehind(const std::string& modelFolder) {
    const fs::path place = placeIn(modelFolder);
    // The files put back have the kept size and time, so isOf() recognizes them when the autosaved
    // version is taken later. The place itself stays, as it still holds the dialogs and profiles.
    keepAll(place, place.parent_path());
}

void cmdTakeLeftBehind(const std::string& database) {
    const fs::path autosaved = db_get_auto_save_full_dbname(database), folder = fs::path(database).parent_path(), place = placeIn(folder);
    if (autosaved.empty() || !isOf(place, autosaved)) return;
    cmdSessionFileRestoreRollback(folder.c_str());  // sessions since then were not saved
    cmdSessionFileRestore(folder.c_str());
    std::error_code error;
    const auto take = [&](const fs::path& file, const fs::path& target) {
        // Equal files are neither registered nor written again.
        if (tools::LoadFile(target.string()) == tools::LoadFile(file.string())) return;
        cmdSessionFileRestoreAddItem(target.c_str());
        os::CopyFile(file, target);
    };
    for (const auto& entry : fs::directory_iterator(place / dialogs, error)) take(entry.path(), folder / dialogs / entry.path().filename());
    if (fs::exists(place / profiles, error)) take(place / profiles, folder / profiles);
    // Comes last because the dialogs and profiles are read from this folder until here.
    fs::remove_all(place, error);
}

void cmdForgetLeftBehind(const std::string& modelFolder) {
    std::error_code error;
    fs::remove_all(placeIn(modelFolder), error);
}
