#include "base/process/appl_resources.h"

#include <algorithm>
#include <map>
#include <memory>
#include <vector>

#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "fenestra/services.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "os/environment.h"

namespace {

const char* const applicationLibrary = "vorskgirdex_application.dll";

std::vector<std::string> libraries;                           // the last one is current
std::map<std::string, std::unique_ptr<std::string>> modules;  // their folders; null for those that were not found
applResourceModule_t current = nullptr;
applAddResourceDllCallback_t libraryAdded = nullptr;
std::string applicationFile;

std::string grResolveResourcePath(const std::string& name) {
    return name.find_first_of("\\/") == std::string::npos ? applJoinPath(optOptions_c::Get().GetString("QZBIN"), name) : name;
}

void grActivateResourceDLL(const std::string& name) {
    if (name.empty()) return void(current = nullptr);
    const auto [module, isNew] = modules.try_emplace(name);
    if (isNew) {
        const std::string file = grResolveResourcePath(name);
        if (std::string folder = PathRemoveExtension(file); tool_exist_directory(folder))
            module->second = std::make_unique<std::string>(std::move(folder));
        else
            logPrintf(2, "Error: no resources in %s\n", folder.c_str());
        dau_addresourcefile(grResolveResourcePath(applicationLibrary).c_str());
        dau_addresourcefile(file.c_str());
    }
    current = module->second.get();
}

}  // namespace

int grSetResourceDLL(const char* name) {
    libraries.push_back(name ? name : "");
    grActivateResourceDLL(libraries.back());
    if (libraryAdded) libraryAdded(libraries.back().c_str(), grResourceModule());
    return 1;
}

int grResetResourceDLL() {
    if (libraries.empty()) {
        logPrintf(1, "Error: grResetResourceDLL - stack empty\n");
        return 0;
    }
    libraries.pop_back();
    grActivateResourceDLL(libraries.empty() ? "" : libraries.back());
    return 1;
}

applResourceModule_t grResourceModule() { return current ? current : dau_gethinstance(); }

std::string grResourceFolder() { return current ? *static_cast<const std::string*>(current) : ""; }

int grAddResourceDirectory(const std::string& folder) {
    static std::vector<std::string> folders;
    if (std::ranges::count(folders, folder)) return 1;
    folders.push_back(folder);
    return dau_addresourcedirectory(folder.c_str()) == FNK_ERROR_OK;
}

applAddResourceDllCallback_t vgSetAddResourceDllCallback(applAddResourceDllCallback_t callback) { return libraryAdded = callback; }

const std::string& applGetApplicationFileName() {
    if (applicationFile.empty()) {
        // Another program may have loaded the library, such as a .NET runtime. The settings of its own host program lie beside it.
        const std::string library = os::ModulePath(reinterpret_cast<const void*>(&applGetApplicationFileName));
        const std::string host = tool_get_dir_from_filename(library) + "/VorskGirdex";
        applicationFile = tool_exist_file(host + ".ini") ? host : os::ExecutablePath();
    }
    return applicationFile;
}

const std::string& applGetApplicationFolder() {
    static std::string folder;
    return folder = tool_get_dir_from_filename(applGetApplicationFileName());
}

void applSetApplicationFileName(const std::string& path) { applicationFile = path; }
