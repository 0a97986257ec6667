/*
 * Decides which files of the model's folder go into a packet, copies them there, and takes in
 * those that others have sent. All of it turns on a list of states by place: a file whose state
 * differs from the list was changed here and goes out, and one that comes doesn't overwrite it,
 * apart from dialogs and reference files. Writing only prepares the new states, so shrCommitFiles
 * has to follow once it's known whether the packet was sent.
 */
#include "sharing/shared_files.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "components/inp/input_definitions.h"
#include "corpa/model/namesakes.h"
#include "corpa/model/packets.h"
#include "dialogs/object/component_dialog_file.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "model/lifecycle/reference_files.h"
#include "os/new_file.h"
#include "sharing/known_list.h"
#include "sharing/sharing_log.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* componentDialogs = "CustomComponentDialogFiles";

std::string modelFolder() { return db_get_project_directory_name(); }
shrKnownList_c listIn(const std::string& folder) { return {folder, "files.txt"}; }  // by their places in it

// Size and time of the last change, such as "120,5", so that files needn't be read to see a
// change. Empty stands for a file that is missing or can't be asked.
std::string stateOf(const fs::path& file) {
    std::error_code error;
    const auto size = fs::file_size(file, error);
    const auto time = error ? fs::file_time_type() : fs::last_write_time(file, error);
    return error ? std::string() : std::to_string(size) + "," + std::to_string(time.time_since_epoch().count());
}

// Used for the model's own files and for those of a packet alike. Places that are absolute or hold
// ".." are refused before the first name counts, so "attributes/../x.inp" doesn't pass for an
// attribute file.
bool belongsToAll(const fs::path& place) {
    const std::string first = place.begin()->string(), extension = place.extension().string();
    if (std::ranges::find(place, fs::path("..")) != place.end() || place.is_absolute()) return false;
    if (first == "attributes") return place.begin() != std::prev(place.end());
    if (first == "References") return cmdMayBeReferenceFile(place);
    if (first == componentDialogs) return extension == ".inp" && std::distance(place.begin(), place.end()) == 2;
    return std::next(place.begin()) == place.end() && first != "rebar_database.inp" &&  // which goes with the catalogs
           (extension == ".inp" || extension == ".rpt" || extension == ".tpl");
}

std::vector<ModelFile_s> sharedFiles() {
    std::vector<ModelFile_s> files = cmdReferenceFiles();
    std::error_code error;
    const fs::path folder = modelFolder();
    const auto add = [&](const fs::directory_entry& entry) {
        const fs::path place = entry.path().lexically_relative(folder);
        if (entry.is_regular_file(error) && belongsToAll(place)) files.push_back({place.string(), entry.path().string()});
    };
    for (const fs::path& one : {folder, folder / componentDialogs})
        for (const auto& entry : fs::directory_iterator(one, error)) add(entry);
    for (const auto& entry : fs::recursive_directory_iterator(folder / "attributes", error)) add(entry);
    return files;
}

std::vector<ModelFile_s> changedFiles() {
    std::vector<ModelFile_s> files = sharedFiles();
    // A place that the list lacks counts as changed, while a file without a state is left out.
    // With "120,5" on the list, "130,9" goes out and "120,5" doesn't.
    std::erase_if(files, [known = listIn(modelFolder()).Read()](const ModelFile_s& file) {
        const std::string state = stateOf(file.source);
        const auto found = known.find(file.place);
        return state.empty() || (found != known.end() && found->second == state);
    });
    return files;
}

}  // namespace

bool shrHaveFilesChanged() { return !changedFiles().empty(); }

bool shrWriteFiles(const std::string& packetFolder) {
    const shrKnownList_c list = listIn(modelFolder());
    shrStates_t known = list.Read();
    // all_of ends at the first copy that fails, and the states are then not prepared, so the same
    // files are found changed at the next try.
    return std::ranges::all_of(changedFiles(),
                               [&](const ModelFile_s& file) {
                                   known[file.place] = stateOf(file.source);
                                   return os::CopyFile(file.source, fs::path(packetFolder) / "Files" / file.place);
                               }) &&
           list.Prepare(known);
}

void shrRememberFiles(const std::string& folder) {
    shrStates_t all;
    for (const ModelFile_s& file : sharedFiles()) all[file.place] = stateOf(file.source);
    listIn(folder).Keep(all);
}

void shrCommitFiles(bool isSent) { listIn(modelFolder()).Commit(isSent); }

void shrTakeBackFiles(const std::string& packetFolder) {
    shrStates_t known = listIn(modelFolder()).Read();
    const fs::path folder = fs::path(packetFolder) / "Files";
    std::error_code error;
    for (const auto& entry : fs::recursive_directory_iterator(folder, error)) known.erase(entry.path().lexically_relative(folder).string());
    listIn(modelFolder()).Keep(known);
}

shrReadFiles_s shrReadFiles(const std::string& packetFolder) {
    shrReadFiles_s read;
    bool areDialogsNew = !model::FormerNames().empty();
    shrStates_t known = listIn(modelFolder()).Read();
    const std::vector<ModelFile_s> ofReferences = cmdReferenceFiles(false);
    const fs::path folder = fs::path(packetFolder) / "Files";
    std::error_code error;
    // Components that got another name here need their dialog file under that name before the
    // packet's files are written, as one of those may replace the file under the former name.
    for (const auto& [id, former] : model::FormerNames())
        if (std::string name; models().GetCustomComponentName(models().GetDefinitionCode(id), name) && tool_is_valid_filename(name)) {
            const std::string file = componentDialogFilePath(name);
            if (!tool_exist_file(file)) os::CopyFile(componentDialogFilePath(former), file);  // there may be none
            componentRenameSavedSettings(former, name);                                       // before those of the other one come
        }
    for (const auto& entry : fs::recursive_directory_iterator(folder, error)) {
        const fs::path place = entry.path().lexically_relative(folder), target = fs::path(modelFolder()) / place;
        const auto reference = std::ranges::find(ofReferences, place.string(), &ModelFile_s::place);
        const bool isReference = reference != ofReferences.end();
        if (entry.is_symlink(error) || !entry.is_regular_file(error) || (!isReference && !belongsToAll(place))) continue;
        // The model has this reference file at another place, so the packet's copy isn't written,
        // and the state noted is that of the file in use.
        if (isReference && reference->source != target) {  // the file itself is within reach
            known[place.string()] = stateOf(reference->source);
            continue;
        }
        const std::string state = stateOf(target);
        const bool isSame = !state.empty() && fs::file_size(target, error) == entry.file_size(error) &&
                            tools::LoadFile(target.string()) == tools::LoadFile(entry.path().string());
        const bool isCopy = place.begin()->string() == "References", isDialog = place.begin()->string() == componentDialogs;
        // A dialog's file that differs is replaced only if its component has come, too; otherwise
        // it's passed over and appears in neither list.
        if (isDialog && !state.empty() && !isSame && !model::HasCome(models().FindDefinition(place.stem().string()))) continue;
        // A place that the list lacks gives an empty state, so an existing file that differs is
        // kept. Noted "120,5" and now "130,9": kept, and its old entry lets it go out later. Still
        // "120,5": the other's file replaces it.
        if (!state.empty() && !isSame && !isCopy && !isDialog && known[place.string()] != state) {
            read.kept.push_back(place.string());
            continue;
        }
        if (!isSame && !os::CopyFile(entry.path(), target)) {
            logger::LogPrintToFileInModelFolder(shrLogFile, "%s cannot be written\n", target.c_str());
            continue;
        }
        // Also for equal files, whose time may differ from the one noted: otherwise they would go
        // out as changed.
        known[place.string()] = stateOf(target);
        areDialogsNew |= isDialog && !isSame;
        if (!isSame && !state.empty() && !isCopy && !isDialog) read.changed.push_back(place.string());
    }
    listIn(modelFolder()).Keep(known);
    if (areDialogsNew) appl_refresh_product_components();
    models().LoadReferenceCache();  // their files may have come just now
    return read;
}
