#pragma once

// Folders, file names, search paths and the folder of the open model. (Search by regular expression: "fundora/find_files.h".)
// Paths are native, with '/'; arguments may contain '\' and differ from existing names in the case of letters.
// A folder list is a text separated by ';'.

#include <span>
#include <string>
#include <string_view>
#include <vector>

class ToolFile_c;

// Names ------------------------------------------------------------------------------------------------------------------------------

std::string tool_create_full_filename(std::string_view folder, std::string_view name);  // an absolute name is returned as it is
inline std::string tool_create_full_file_name(std::string_view folder, std::string_view name) {
    return tool_create_full_filename(folder, name);
}
std::string tool_get_dir_from_filename(std::string_view path);  // without the last separator; "/" for a file in the root
std::string toolStripExtension(std::string_view path);
bool tool_is_valid_filename(std::string_view name);  // on every system that models are carried to

namespace tools {
std::string GetFileName(std::string_view path);           // the last component
std::string GetFileNameExtension(std::string_view path);  // with its dot; empty when there is none
}  // namespace tools

// Folders ----------------------------------------------------------------------------------------------------------------------------

bool tool_exist_directory(std::string_view path);
bool tool_exist_file_in_directory(std::string_view folder, std::string_view name);
bool tool_exist_file_in_subdirectory(std::string_view folder, std::string_view subfolder, std::string_view name);
bool tool_file_is_subdirectory(std::string_view folder, std::string_view name);

bool tool_mkdir(std::string_view path, bool withParents = true);  // true when this call made it; false also when it existed
bool tool_rmdir(std::string_view path, bool recursive);           // true when gone; refuses "/", the home folder, links, very short paths

// Names without their folder, in natural order ("b2" before "b10"). Patterns know '*' and '?'; the case of letters is ignored.
std::vector<std::string> tool_get_dir_files(std::string_view folder, std::string_view pattern = "*");       // files and folders
std::vector<std::string> tool_get_files_from_dir(std::string_view folder, std::string_view pattern = "*");  // files only
std::vector<std::string> tool_get_dir_subdirs(std::string_view folder);
int tool_get_dir_nfiles(std::string_view pattern, std::string_view folder);  // the pattern first

// prefix + number + extension, a name that did not exist; made at once, so that no other process takes it.
std::string tool_create_unique_filename(std::string_view prefix, std::string_view extension, int digits = 12, bool create = true);

// Search paths -----------------------------------------------------------------------------------------------------------------------

namespace tools {

std::string LocateFile(std::string_view folderList, std::string_view name);  // full path of the first hit, else empty

class CachedFileSystem_c {  // listings of folders, kept until the folder changes
public:
    static std::vector<std::string> GetSystemFiles(std::string_view folder, std::string_view suffix, std::string_view prefix = {});
    static std::string GetFileFullPath(std::span<const std::string> folders, std::string_view name);  // the first hit, else empty
    static void Clear();
};

}  // namespace tools

class sysSystemDirectories_c {  // texts without a last separator
public:
    static std::string GetModelDirectory();  // of the open model
    static std::string GetProjectDirectory();
    static std::string GetFirmDirectory();
    static void SetQzSystemDirectories(std::string_view folderList);
    static void SetFirmDirectory(std::string_view folder);
    static void SetProjectDirectory(std::string_view folder);

    // Where settings are looked for: model, project, firm, system. With a subfolder, the model's joined folder only, and for each other
    // first the joined folder, when it exists, then the folder itself, because shared settings stand in either.
    static std::vector<std::string> GetSystemDirectories(std::string_view subfolder = {});
};

// The open model and its autosaved copy ----------------------------------------------------------------------------------------------

struct JobName_s {
    std::string folder, name;  // both empty without a model
};
bool db_initjobname(std::string_view path);                           // a model folder or its .db1 file; the current folder stays
bool db_set_jobname(std::string_view folder, std::string_view name);  // as they are
JobName_s db_get_jobname();
std::string db_get_project_directory_name();  // the model folder
std::string db_get_full_modelname();          // the .db1 file
std::string db_get_current_model_name();
std::string db_get_username();  // fit for file names

void dbSetAutosaveDirectory(std::string_view folder);                                          // empty: autosave beside the model
std::string db_get_auto_save_jobname(std::string_view modelFolder, bool create = true);        // the folder of autosaved files
std::string db_get_auto_save_full_dbname(std::string_view databasePath, bool unused = false);  // only when the file exists
std::string db_auto_save_target(std::string_view databasePath);                                // the same name, existing or not
bool db_remove_auto_save_files();                                                              // of the open model and this user

ToolFile_c* db_uopen_file(std::string_view folder, std::string_view name, std::string_view mode);
