#include "base/process/appl_path.h"

#include <algorithm>

#include "base/options/opt_options.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "os/path.h"

std::string NormalizePathSeparators(std::string_view path) { return os::NativePath(path); }
std::string applJoinPath(std::string_view folder, std::string_view name) { return tool_create_full_filename(folder, name); }

std::string PathEnsureExtension(std::string_view name, std::string_view extension) {
    const std::string ending = "." + std::string(extension);
    return std::string(name) + (name.ends_with(ending) ? "" : ending);
}

std::string PathRemoveExtension(std::string_view path) {
    const size_t dot = path.rfind('.'), separator = path.find_last_of("/\\");
    const bool isInName = dot != std::string_view::npos && (separator == std::string_view::npos || dot > separator);
    return std::string(isInName ? path.substr(0, dot) : path);
}

std::string PathDirectoryOf(std::string_view path) {
    const bool isFolder = path.find_first_of("/\\") == std::string_view::npos || tool_exist_directory(path);
    return isFolder ? std::string(path) : tool_get_dir_from_filename(path);
}

DString_c DStringParentFolder(const DString_c& path) {
    std::string native = os::NativePath(path);
    while (native.ends_with('/')) native.pop_back();
    return tool_get_dir_from_filename(native);
}

std::string StdPathFilenameOrEmpty(std::string_view path) {
    const std::string name = tools::GetFileName(path);
    return name == "." ? "" : name;
}

bool DStringAppendPathComponent(DString_c& path, const char* component, char separator) {
    if (!component || !*component || !separator) return false;
    if (path.HasText()) path += separator;
    path += component;
    return true;
}

bool applSplitQuoted(std::string_view text, std::vector<std::string>& items, char delimiter) {
    const auto found = StdStringSplitQuoted(text, delimiter);
    items.insert(items.end(), found.begin(), found.end());
    return !found.empty();
}

std::vector<std::string> applSplitAtSeparator(std::string_view text, char separator) { return StdStringSplit(text, separator, false); }

DString_c applFileDateTimeText(std::string_view file) {
    optOptions_c& options = optOptions_c::Get();
    return tools::get_date_time_string(tool_get_file_modification_time(file), options.IsImperialDate(), options.IsImperialTime());
}

bool StdFsExists(std::string_view path) { return os::FindPath(path).has_value(); }
bool StdFsRemove(std::string_view path) { return tool_exist_file(path) && tool_remove_file(path); }
int StdFsCreateDirectory(std::string_view path) { return !StdFsExists(path) && tool_mkdir(path, false); }

std::string applFindInFolders(const std::vector<std::string>& folders, std::string_view name) {
    for (const std::string& folder : folders)
        if (const auto found = os::FindPath(applJoinPath(folder, name))) return *found;
    return {};
}
