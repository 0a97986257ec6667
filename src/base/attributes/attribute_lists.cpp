#include "base/attributes/attribute_lists.h"

#include <algorithm>
#include <map>
#include <optional>
#include <ranges>
#include <set>

#include "base/kit/fenestra_interface.h"
#include "base/kit/option_menus.h"
#include "base/options/opt_options.h"
#include "fundora/directory.h"
#include "os/text.h"

namespace {

using Folders = sysSystemDirectories_c;

std::map<std::string, grNames_t> filesOfFolders;
std::optional<bool> isCacheOn;

bool isCacheWanted() { return !optOptions_c::Get().GetBool("QZ_DISABLE_SYSTEM_FILE_CACHE"); }

grNames_t filesOf(const std::string& folder) {
    if (!IsAttributeFileCacheOn()) return tool_get_files_from_dir(folder);
    const auto [entry, isNew] = filesOfFolders.try_emplace(folder);
    if (isNew) entry->second = tool_get_files_from_dir(folder);
    return entry->second;
}

// The same folders in which a file is looked for, so that a menu offers just what can be loaded.
grNames_t ListAttributeFilesInFolders(const std::string& subfolder) {
    grNames_t files;
    const auto add = [&](const std::string& folder) { std::ranges::move(filesOf(folder), std::back_inserter(files)); };
    for (const std::string& folder : Folders::GetSystemDirectories()) {
        const bool isModel = folder == Folders::GetModelDirectory();
        if (!isModel && folder != Folders::GetProjectDirectory() && folder != Folders::GetFirmDirectory()) isCacheOn = isCacheWanted();
        add(tool_create_full_filename(folder, subfolder));
        if (!isModel) add(folder);
    }
    return files;
}

bool isExcluded(std::string_view file, std::string_view pieces) {
    return std::ranges::any_of(std::views::split(pieces, ';'), [=](const auto& piece) {
        return !piece.empty() && file.find(std::string_view(piece.begin(), piece.end())) != file.npos;
    });
}

void addFiles(std::vector<grListItem_s>& items, const std::string& extension, const std::string& subfolder) {
    const std::string excluded = optOptions_c::Get().GetString("QZ_ATTRIBUTE_FILE_EXCLUDE_LIST"), ending = os::ToLower(extension);
    std::set<std::string> listed;
    for (const grListItem_s& item : items) listed.insert(item.name);
    for (const std::string& file : ListAttributeFilesInFolders(subfolder)) {
        if (file.size() <= ending.size() || file.size() > 256 || !os::ToLower(file).ends_with(ending) || isExcluded(file, excluded))
            continue;
        if (std::string name = file.substr(0, file.size() - ending.size()); listed.insert(name).second)
            items.push_back({int(items.size()) + 1, std::move(name)});
    }
}

void fillToolbarMenu(const char* field, const grNames_t& names) {
    const int toolbar = kit_dao_findobject(1, "toolbar", "qz_selecting_toolbar", 3);
    const int menu = toolbar ? kit_dao_findobject(toolbar, "optionmenu", field, 3) : 0;
    if (!menu) return;
    while (const int button = kit_dao_findobject(menu, "optionbutton", nullptr, 3)) kit_dao_deleteobject(button);
    for (const std::string& name : names)
        if (!kit_dao_findobject(menu, "optionbutton", name.c_str(), 3))
            dao_createobject(menu, "optionbutton", name.c_str(), 0, {{"LABEL", name.c_str()}, {"VALUESTRING", name.c_str()}});
    kit_daf_settooloptionvalue("main_frame", field, names.front().c_str());
}

void fillDialogMenu(const char* field, const grNames_t& names) {
    diaSetOptionMenuTexts(field, names);
    kit_dad_setfieldvalue(field, names.front().c_str());
}

}  // namespace

std::vector<grListItem_s> ListAttributeFiles(const std::string& extension, const grNames_t& extra, const grNames_t& pinned) {
    std::vector<grListItem_s> items;
    for (const std::string& name : extra) items.push_back({0, name});
    addFiles(items, extension, "attributes");
    if (items.empty()) items.push_back({0, " "});
    std::ranges::sort(items, {}, [&](const grListItem_s& item) {
        return std::tuple(std::ranges::find(pinned, item.name), item.name != "standard", std::string_view(item.name));
    });
    return items;
}

grNames_t ListAttributeFilesToVector(const std::string& extension, const grNames_t& extra, const grNames_t& pinned) {
    grNames_t names;
    for (grListItem_s& item : ListAttributeFiles(extension, extra, pinned)) names.push_back(std::move(item.name));
    return names;
}

std::vector<grListItem_s> ListAttributeFilesToArrays(const std::string& extension, const std::string& subfolder) {
    std::vector<grListItem_s> items;
    addFiles(items, extension, subfolder);
    return items;
}

void FillAttributeFileFieldEx(const char* field, const char* extension, int mode, const grNames_t& extra, const grNames_t& pinned) {
    if (mode == 1)
        fillToolbarMenu(field, ListAttributeFilesToVector(extension, extra, pinned));
    else if (kit_dad_existfield(field))
        fillDialogMenu(field, ListAttributeFilesToVector(extension, extra, pinned));
}

void FillAttributeFileField(const char* field, const char* extension, int mode) {
    FillAttributeFileFieldEx(field, extension, mode, {}, {});
}
void FillAttributeFileOptionMenu(const char* field, const char* extension) { FillAttributeFileField(field, extension, 0); }

void RefillAttributeFileOptionMenu(const char* field, const char* extension) {
    FillAttributeFileOptionMenu(field, extension);
    kit_dad_setfieldvalues();  // the kit refuses a name that is gone, and the first one stays chosen
    kit_dad_getfieldvalues();
}

void ClearAttributeFileCache() {
    filesOfFolders.clear();
    tools::CachedFileSystem_c::Clear();
}

bool IsAttributeFileCacheOn() {
    if (!isCacheOn) isCacheOn = isCacheWanted();
    return *isCacheOn;
}

void SetAttributeFileCacheOn(bool isOn) { isCacheOn = isOn; }
