#include "shell/startup/appl_environments.h"

#include <algorithm>
#include <string>

#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "fundora/directory.h"
#include "os/text.h"

namespace {

constexpr std::string_view ending = ".ini";

int collectFiles(const std::string& folder, std::string_view prefix, tool_strlist_t* names, tool_strlist_t* paths) {
    const auto files = tools::CachedFileSystem_c::GetSystemFiles(folder, ending, prefix);
    for (const std::string& file : files) {
        std::string name = file.substr(prefix.size(), file.size() - prefix.size() - ending.size());
        std::ranges::replace(name, '_', ' ');
        if (paths) tool_strlist_add(paths, applJoinPath(folder, file).c_str());
        if (names) tool_strlist_add(names, name.c_str());
    }
    return static_cast<int>(files.size());
}

}  // namespace

int vgGetAvailableEnvironments(tool_strlist_t* names, tool_strlist_t* paths, int* commonFound) {
    const std::string all = applJoinPath(optOptions_c::Get().GetString("QZDATADIR"), "environments");
    for (const std::string& name : tool_get_dir_subdirs(all)) {
        if (os::CompareNoCase(name, "common") != 0)
            applCollectEnvironmentFiles(applJoinPath(all, name).c_str(), names, paths);
        else if (commonFound)
            *commonFound = 1;
    }
    if (!paths) return 0;
    const std::string usual = optOptions_c::Get().GetString("QZ_DEFAULT_ENVIRONMENT");  // who starts without a choice gets the first
    char** const found = std::find(paths->items, paths->items + paths->count, usual);
    if (const auto place = found - paths->items; place < paths->count)
        for (tool_strlist_t* list : {names, paths})
            if (list) std::rotate(list->items, list->items + place, list->items + place + 1);
    return paths->count;
}

void applCollectEnvironmentFiles(const char* folder, tool_strlist_t* names, tool_strlist_t* paths) {
    collectFiles(folder, "env_", names, paths);
}

int vgGetAvailableRoles(const char* environmentFile, tool_strlist_t* names, tool_strlist_t* paths) {
    return environmentFile && *environmentFile ? collectFiles(PathDirectoryOf(environmentFile), "role_", names, paths) : 0;
}

int vgFreeStringTable(tool_strlist_t* list) {
    if (!list) return 0;
    tool_strlist_free(list);
    return 1;
}

bool applEnvironmentHasRoles(const char* environmentFile) { return vgGetAvailableRoles(environmentFile, nullptr, nullptr) > 0; }
