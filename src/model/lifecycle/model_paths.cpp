/*
 * Converts between model folders and the database files in them, and stores the folder of the last
 * model. A database is expected to bear the name of its folder, so the files are renamed after a
 * folder was.
 */
#include "model/lifecycle/model_paths.h"

#include <filesystem>

#include "base/kit/fenestra_interface.h"
#include "base/process/appl_path.h"
#include "dialogs/model/model_list.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "os/path.h"

std::string cmdModelFolderPath(std::string_view typed) {
    std::error_code noCurrentFolder;
    std::string path = std::filesystem::absolute(NormalizePathSeparators(typed), noCurrentFolder).lexically_normal();
    // A trailing slash survives lexically_normal(); a lone "/" must stay.
    if (path.size() > 1 && path.back() == '/') path.pop_back();
    return os::FindPath(path).value_or(path);
}

std::string cmdDatabasePathOfFolder(std::string_view folder) {
    std::string path = NormalizePathSeparators(folder);
    if (path.size() > 1 && path.back() == '/') path.pop_back();
    return applJoinPath(path, tools::GetFileName(path) + ".db1");
}

void cmdTakeNameOfFolder(const std::string& folder) {
    // If the database already bears the folder's name there is nothing to do, so a second call
    // changes nothing.
    const std::string former = tool_exist_file(cmdDatabasePathOfFolder(folder)) ? "" : diaFormerModelName(folder);
    if (former.empty()) return;
    std::error_code error;
    // With the former name Hall in the folder Bridge, Hall.db1_eva becomes Bridge.db1_eva: what
    // follows the former name is kept.
    for (const std::string& file : tool_get_dir_files(folder, former + ".db1*"))
        std::filesystem::rename(applJoinPath(folder, file), applJoinPath(folder, tools::GetFileName(folder) + file.substr(former.size())),
                                error);
}

void cmdRememberLastModel(const std::string& database) {
    kit_das_setregistryvalue("Options", "LastModel", 4, PathDirectoryOf(database).c_str());
}
