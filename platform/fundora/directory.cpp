/*
 * Joins and splits path texts, looks into folders, searches files along lists of folders, and
 * keeps the folder and name of the open model together with the place of its autosaved copy. The
 * functions that return names share one helper that filters and sorts, and the existence tests
 * join folder and name before they ask the disk. Two static records hold the state: the open
 * model, behind a mutex, and the shared folders, which the setters must fill before the searches
 * and the autosave functions can use them. Failure shows in the result as false, an empty text or
 * an empty list.
 */
#include "fundora/directory.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <boost/uuid/detail/sha1.hpp>
#include <filesystem>
#include <mutex>

#include "fundora/file.h"
#include "fundora/find_files.h"
#include "fundora/text.h"
#include "fundora/text_order.h"
#include "os/environment.h"
#include "os/inside.h"
#include "os/listing.h"
#include "os/path.h"
#include "os/process.h"
#include "os/text.h"

namespace {

struct {
    std::mutex lock;  // files are opened by any thread, and some of them are looked up in the model folder
    // Folder and name change together under the lock and are read as one copy, so no reader gets
    // the folder of one model with the name of another.
    JobName_s job;
} model;

struct {
    std::vector<std::string> system;
    // An empty text means that the folder isn't set.
    std::string firm, project, autosave;
} folders;

// "models/a//" becomes "models/a", while "/" stays, because the size test keeps the last
// character. Without it the root would turn into an empty text, which elsewhere means no folder at
// all.
std::string withoutEndSeparator(std::string_view path) {
    std::string native = os::NativePath(path);
    while (native.size() > 1 && native.back() == '/') native.pop_back();
    return native;
}

std::vector<std::string> splitFolders(std::string_view list) {
    std::vector<std::string> parts;
    while (!list.empty()) {
        const std::string_view part = list.substr(0, list.find(';'));
        // The cut takes the ';' along, and std::min stops it at the end of the text for the last
        // part, which has none. From "a; ;b" the steps remove 2, 2 and 1 characters; the blank
        // part is dropped, and "a" and "b" remain.
        list.remove_prefix(std::min(part.size() + 1, list.size()));
        if (const auto name = tools::Trimmed(part); !name.empty()) parts.push_back(withoutEndSeparator(name));
    }
    return parts;
}

// Brackets in the names of files are no more than that.
std::string withPlainBrackets(std::string_view pattern) {
    std::string plain;
    // A '[' would open a set of characters in the pattern, so it is put into a set of its own:
    // "a[1]*" becomes "a[[]1]*", which fits "a[1].txt" and not "a1.txt". '*' and '?' keep their
    // meaning.
    for (const char c : pattern) c == '[' ? plain += "[[]" : plain += c;
    return plain;
}

// `wanted` sees each entry, with its name and whether it is a folder, and decides. An empty folder
// text stands for the current folder. A folder that can't be listed gives an empty list, so
// callers can't tell it from one without hits.
template <class Wanted>
std::vector<std::string> list(std::string_view folder, Wanted wanted) {
    std::vector<std::string> names;
    if (const auto listing = os::ListFolder(os::FindPath(folder.empty() ? "." : folder).value_or("")))
        for (const auto& entry : listing->entries)
            if (wanted(entry)) names.push_back(entry.name);
    std::ranges::sort(names, tools::NaturalLess);
    return names;
}

// stat follows links, so a link to a folder counts as a folder. That is why tool_rmdir tests for
// links itself.
bool isDirectory(const std::string& path) {
    struct stat state;
    return stat(path.c_str(), &state) == 0 && S_ISDIR(state.st_mode);
}

std::string modelNameOf(std::string_view databasePath) { return tools::GetFileName(toolStripExtension(databasePath)); }

// The padding with zeros gives at least eight digits. The text becomes part of the name of an
// autosave folder, so after a change here the copies saved earlier would no longer be found.
std::string beginOfSha1(const std::string& text) {
    boost::uuids::detail::sha1 hash;
    hash.process_bytes(text.data(), text.size());
    boost::uuids::detail::sha1::digest_type digest;
    hash.get_digest(digest);
    return tools::FormatText("%08x", digest[0]);
}

}  // namespace

// Names ------------------------------------------------------------------------------------------------------------------------------

std::string tool_create_full_filename(std::string_view folder, std::string_view name) {
    std::string file = os::NativePath(name);
    if (folder.empty() || file.starts_with('/')) return file;
    std::string path = withoutEndSeparator(folder);
    // Only the root still ends in '/' here: "/" and "a" give "/a", not "//a", and "m/" and "a"
    // give "m/a".
    if (path.back() != '/') path += '/';
    return path + file;
}

std::string tool_get_dir_from_filename(std::string_view path) {
    const std::string native = os::NativePath(path);
    const size_t separator = native.rfind('/');
    // "a/b" gives "a", and "b" gives an empty text. In "/b" the separator stands at 0, and the
    // lower limit of 1 keeps the "/"; otherwise a file in the root would look like one without a
    // folder.
    return separator == std::string::npos ? "" : native.substr(0, std::max<size_t>(separator, 1));
}

std::string tools::GetFileName(std::string_view path) {
    const size_t separator = path.find_last_of("/\\");
    // Without a separator npos + 1 wraps to 0, so the whole text is the name. "a/" gives an empty
    // name.
    return std::string(path.substr(separator + 1));
}

std::string tools::GetFileNameExtension(std::string_view path) {
    // Taking the last component first keeps the dots of folders out: "v1.2/model" has no
    // extension. "a.tar.gz" gives ".gz".
    const std::string name = GetFileName(path);
    const size_t dot = name.rfind('.');
    return dot == std::string::npos || dot == 0 ? "" : name.substr(dot);  // ".hidden" is a name
}

std::string toolStripExtension(std::string_view path) {
    return std::string(path.substr(0, path.size() - tools::GetFileNameExtension(path).size()));
}

bool tool_is_valid_filename(std::string_view name) {
    // The size counts bytes, not letters. The bytes are tested as unsigned char, because those of
    // UTF-8 letters beyond ASCII would be negative as signed char and fall below ' '.
    return !name.empty() && name.size() <= 255 && name != "." && name != ".." &&
           name.find_first_of("\\/:*?\"<>|") == std::string_view::npos &&
           std::ranges::none_of(name, [](unsigned char c) { return c < ' ' || c == 127; });
}

// Folders ----------------------------------------------------------------------------------------------------------------------------

bool tool_exist_directory(std::string_view path) {
    const auto found = os::FindPath(path);
    return found && isDirectory(*found);
}

bool tool_exist_file_in_directory(std::string_view folder, std::string_view name) {
    return !name.empty() && tool_exist_file(tool_create_full_filename(folder, name));
}

bool tool_exist_file_in_subdirectory(std::string_view folder, std::string_view subfolder, std::string_view name) {
    return tool_exist_file_in_directory(tool_create_full_filename(folder, subfolder), name);
}

bool tool_file_is_subdirectory(std::string_view folder, std::string_view name) {
    // An empty name would be joined to nothing but the folder and its separator, and the folder
    // would then be found as its own subfolder.
    return !name.empty() && tool_exist_directory(tool_create_full_filename(folder, name));
}

bool tool_mkdir(std::string_view path, bool withParents) {
    const std::string folder = withoutEndSeparator(path);
    if (folder.empty() || os::FindPath(folder)) return false;
    const std::string parent = tool_get_dir_from_filename(folder);
    // For "a/b/c" with only "a" present, the call for "a/b" comes first. Its result isn't used: if
    // the parent can't be made, mkdir below fails too, and if another process has just made it,
    // that is as good. The comparison with `folder` ends the recursion at the root.
    if (withParents && !parent.empty() && parent != folder && !os::FindPath(parent)) tool_mkdir(parent);
    return mkdir(os::PathForWriting(folder).c_str(), 0777) == 0;
}

bool tool_rmdir(std::string_view path, bool recursive) {
    const auto found = os::FindPath(withoutEndSeparator(path));
    // A folder that isn't there counts as removed, unless the path is empty or os::LeadsOut
    // answers true for it.
    if (!found) return !path.empty() && !os::LeadsOut(withoutEndSeparator(path));
    std::error_code failed;
    // Links are resolved in both paths, so the home folder is also recognized when it is reached
    // by a detour. If this fails, the text is empty and the size test below refuses.
    const std::string folder = std::filesystem::canonical(*found, failed).string();
    const std::string home = std::filesystem::weakly_canonical(os::KnownFolder(os::Folder_e::Home), failed).string();
    // The added '/' makes whole components compare: with the home "/home/u", both "/home" and
    // "/home/u" are refused, but not "/home/u2". The root needs its own test, since "//" isn't the
    // beginning of the home path.
    const bool holdsHome = folder == "/" || (home + "/").starts_with(folder + "/");
    if (path.size() < 4 || folder.size() < 4 || holdsHome || std::filesystem::is_symlink(*found, failed) || !isDirectory(*found))
        return false;
    if (recursive)
        std::filesystem::remove_all(*found, failed);  // removes links, never what they lead to
    else
        rmdir(found->c_str());
    // The disk is asked instead of the calls above. A folder that still holds something survives
    // rmdir, and one that remove_all emptied only in part is still there.
    return !isDirectory(*found);
}

std::vector<std::string> tool_get_dir_files(std::string_view folder, std::string_view pattern) {
    const std::string wanted = withPlainBrackets(pattern);
    return list(folder, [&](const auto& entry) { return tools::MatchesPattern(entry.name, wanted); });
}

std::vector<std::string> tool_get_files_from_dir(std::string_view folder, std::string_view pattern) {
    const std::string wanted = withPlainBrackets(pattern);
    return list(folder, [&](const auto& entry) { return !entry.isFolder && tools::MatchesPattern(entry.name, wanted); });
}

std::vector<std::string> tool_get_dir_subdirs(std::string_view folder) {
    return list(folder, [](const auto& entry) { return entry.isFolder; });
}

int tool_get_dir_nfiles(std::string_view pattern, std::string_view folder) {
    return static_cast<int>(tool_get_files_from_dir(folder, pattern).size());
}

std::string tool_create_unique_filename(std::string_view prefix, std::string_view extension, int digits, bool create) {
    const std::string begin = os::PathForWriting(prefix);
    const std::string folder = tool_get_dir_from_filename(begin);
    if (!isDirectory(folder.empty() ? "." : folder)) return {};
    // Behind the highest number that is there, so that a full folder takes no longer than an empty one
    int64_t number = 0;
    const std::string name = tools::GetFileName(begin);
    for (const std::string& file : tool_get_dir_files(folder, name + "*" + std::string(extension))) {
        // The pattern has matched, so name and extension don't overlap and the length can't fall
        // below zero. With "run" and ".log", "run007.log" leaves "007".
        const std::string_view middle = std::string_view(file).substr(name.size(), file.size() - name.size() - extension.size());
        // Up to 17 digits fit into int64_t with room for counting on; longer numbers and other
        // texts are passed over. The empty middle of "run.log" counts as 0.
        if (middle.size() < 18 && std::ranges::all_of(middle, [](char c) { return c >= '0' && c <= '9'; }))
            number = std::max<int64_t>(number, std::atoll(std::string(middle).c_str()));
    }
    for (;;) {
        // `digits` is only the least width: with 3, number 8 is written "008" and number 1000
        // "1000".
        const std::string path =
            begin + tools::FormatText("%0*lld", std::clamp(digits, 1, 18), static_cast<long long>(++number)) + std::string(extension);
        if (!create) {
            // The name is free at this moment only, as nothing is left behind to hold it.
            if (access(path.c_str(), F_OK) != 0) return path;
            continue;
        }
        // O_EXCL tests and creates in one step. If another process was faster, EEXIST leads to the
        // next number. Other errors, such as a folder without write permission, could return for
        // every number, so they end the search with an empty text.
        const int descriptor = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
        if (descriptor < 0 && errno != EEXIST) return {};
        if (descriptor < 0) continue;
        close(descriptor);
        return path;
    }
}

std::vector<std::string> tools::FindFilesInDirectory(std::string_view folder, const std::regex& pattern) {
    // regex_match wants the whole name: the expression "a" doesn't find "a.txt".
    return list(folder, [&](const auto& entry) { return !entry.isFolder && std::regex_match(entry.name, pattern); });
}

std::set<std::string> tools::FindFilesInDirectories(std::span<const std::string> where, const std::regex& pattern) {
    std::set<std::string> names;
    // A name that stands in several folders appears once, and the set orders by bytes, not
    // naturally as the single lists do.
    for (const std::string& folder : where)
        for (std::string& name : FindFilesInDirectory(folder, pattern)) names.insert(std::move(name));
    return names;
}

// Search paths -----------------------------------------------------------------------------------------------------------------------

std::string tools::LocateFile(std::string_view folderList, std::string_view name) {
    if (name.empty()) return {};
    // An absolute name that doesn't exist goes on to the search, but joining leaves it unchanged,
    // so no folder of the list can supply it.
    if (const std::string native = os::NativePath(name); native.starts_with('/') && tool_exist_file(native)) return *os::FindPath(native);
    return CachedFileSystem_c::GetFileFullPath(splitFolders(folderList), name);
}

std::vector<std::string> tools::CachedFileSystem_c::GetSystemFiles(std::string_view folder, std::string_view suffix,
                                                                   std::string_view prefix) {
    const std::string begin = os::ToLower(prefix), end = os::ToLower(suffix);
    return list(folder, [&](const auto& entry) {
        const std::string name = os::ToLower(entry.name);
        // The size test keeps prefix and suffix from sharing letters: "abc" doesn't fit the prefix
        // "ab" with the suffix "bc".
        return !entry.isFolder && name.size() >= begin.size() + end.size() && name.starts_with(begin) && name.ends_with(end);
    });
}

std::string tools::CachedFileSystem_c::GetFileFullPath(std::span<const std::string> where, std::string_view name) {
    // Earlier folders hide files of the same name in later ones, so the caller's order is the
    // precedence.
    for (const std::string& folder : where)
        if (const std::string path = tool_create_full_filename(folder, name); !name.empty() && tool_exist_file(path))
            return *os::FindPath(path);
    return {};
}

void tools::CachedFileSystem_c::Clear() { os::ForgetFolders(); }

std::string sysSystemDirectories_c::GetModelDirectory() { return db_get_jobname().folder; }
std::string sysSystemDirectories_c::GetProjectDirectory() { return folders.project; }
std::string sysSystemDirectories_c::GetFirmDirectory() { return folders.firm; }
void sysSystemDirectories_c::SetQzSystemDirectories(std::string_view folderList) { folders.system = splitFolders(folderList); }
void sysSystemDirectories_c::SetFirmDirectory(std::string_view folder) { folders.firm = withoutEndSeparator(folder); }
void sysSystemDirectories_c::SetProjectDirectory(std::string_view folder) { folders.project = withoutEndSeparator(folder); }

std::vector<std::string> sysSystemDirectories_c::GetSystemDirectories(std::string_view subfolder) {
    std::vector<std::string> found;
    // The model's folder is added without a look at the disk, so callers must expect that the
    // joined folder doesn't exist.
    if (const std::string folder = GetModelDirectory(); !folder.empty())
        found.push_back(subfolder.empty() ? folder : tool_create_full_filename(folder, subfolder));
    std::vector<std::string> shared = {folders.project, folders.firm};
    shared.insert(shared.end(), folders.system.begin(), folders.system.end());
    for (const std::string& folder : shared) {
        // Joined to an empty folder, the subfolder would be looked for in the current folder.
        if (folder.empty()) continue;
        if (const std::string below = tool_create_full_filename(folder, subfolder); !subfolder.empty() && tool_exist_directory(below))
            found.push_back(below);
        found.push_back(folder);
    }
    return found;
}

// The open model and its autosaved copy ----------------------------------------------------------------------------------------------

bool db_initjobname(std::string_view path) {
    const std::string native = withoutEndSeparator(path);
    if (native.empty()) return false;
    // A folder may itself be called "hall.db1", so the extension alone doesn't decide.
    // "/m/hall/hall.db1" and "/m/hall" both give the folder "/m/hall" and the name "hall".
    const bool isFile = os::ToLower(tools::GetFileNameExtension(native)) == ".db1" && !tool_exist_directory(native);
    return db_set_jobname(isFile ? tool_get_dir_from_filename(native) : native, isFile ? modelNameOf(native) : tools::GetFileName(native));
}

bool db_set_jobname(std::string_view folder, std::string_view name) {
    // This comes before the job is stored, so no thread can get the folder from db_get_jobname
    // before os has been told of it.
    os::DistrustFolder(std::string(folder));
    const std::lock_guard guard(model.lock);
    model.job = {std::string(folder), std::string(name)};
    return true;
}

JobName_s db_get_jobname() {
    const std::lock_guard guard(model.lock);
    return model.job;
}

std::string db_get_project_directory_name() { return db_get_jobname().folder; }

std::string db_get_full_modelname() {
    // One copy serves for both parts; two separate calls could mix two models when another thread
    // switches in between.
    const JobName_s job = db_get_jobname();
    return job.name.empty() ? "" : tool_create_full_filename(job.folder, job.name + ".db1");
}

std::string db_get_current_model_name() { return db_get_jobname().name; }

std::string db_get_username() {
    std::string name;
    for (const char* variable : {"USERNAME", "USER", "LOGNAME"})
        if (name.empty()) name = os::GetEnv(variable);
    // getlogin is asked only when the variables gave nothing, and it may return null, for example
    // without a terminal. The fixed name below then serves.
    if (const char* login = name.empty() ? getlogin() : nullptr) name = login;
    if (name.empty()) return "qz_client";
    for (char& c : name)
        if (!tool_is_valid_filename({&c, 1}) && c != '.') c = '_';
    return name;
}

void dbSetAutosaveDirectory(std::string_view folder) { folders.autosave = withoutEndSeparator(folder); }

std::string db_get_auto_save_jobname(std::string_view modelFolder, bool create) {
    const std::string folder = withoutEndSeparator(modelFolder);
    if (folders.autosave.empty() || folder.empty()) return folder;
    // Models of one name in different folders keep apart.
    std::error_code failed;
    // The checksum is taken of the absolute path, so "hall", asked for from within "/m", and
    // "/m/hall" lead to the same folder.
    const std::string full = std::filesystem::absolute(folder, failed).string();
    const std::string own = tool_create_full_filename(folders.autosave, tools::GetFileName(full) + "_" + beginOfSha1(full));
    // The result isn't used, since tool_mkdir also gives false for a folder that is already there.
    if (create) tool_mkdir(own);
    return own;
}

std::string db_auto_save_target(std::string_view databasePath) {
    if (databasePath.empty()) return {};
    // With no autosave folder set, "/m/hall.db1" and the user "u" give "/m/hall.db1_u". With one
    // set, even asking for the name makes the model's own folder there.
    return tool_create_full_filename(db_get_auto_save_jobname(tool_get_dir_from_filename(databasePath)),
                                     modelNameOf(databasePath) + ".db1_" + db_get_username());
}

std::string db_get_auto_save_full_dbname(std::string_view databasePath, bool) {
    const std::string file = db_auto_save_target(databasePath);
    return tool_exist_file(file) ? file : "";
}

bool db_remove_auto_save_files() {
    const std::string file = db_auto_save_target(db_get_full_modelname());
    if (file.empty()) return true;
    const std::string folder = tool_get_dir_from_filename(file), name = tools::GetFileName(file);
    bool removed = true;
    // Besides the copy itself, names that go on with a dot belong to it: "hall.db1_u.x" is
    // removed, "hall.db1_u2" stays. The removal stands before `&& removed`, so one failure doesn't
    // keep the others from being tried.
    for (const std::string& entry : tool_get_files_from_dir(folder))
        if (entry == name || entry.starts_with(name + ".")) removed = tool_remove_file(tool_create_full_filename(folder, entry)) && removed;
    return removed;
}

// The caller owns the result and closes it with tool_fclose. It is null when the file can't be
// opened.
ToolFile_c* db_uopen_file(std::string_view folder, std::string_view name, std::string_view mode) {
    return tool_fopen(tool_create_full_filename(folder, name), mode);
}
