/*
 * Turns the name of a library into a list of files and hands them to the dynamic loader one after
 * the other. LoadModule and FindModule share that list, so an existing file that FindModule
 * returns is the first that LoadModule tries.
 */
#include "os/library.h"

#include <dlfcn.h>
#include <link.h>

#include <filesystem>
#include <vector>

#include "os/environment.h"
#include "os/path.h"
#include "os/text.h"

namespace {

// What a library may be called here
std::vector<std::string> fileNames(const std::string& name) {
    // A name such as "libz.so.1" is complete and is tried as it stands.
    if (name.find(".so") != std::string::npos) return {name};
    const bool foreign = name.size() > 4 && os::CompareNoCase(std::string_view(name).substr(name.size() - 4), ".dll") == 0;
    const std::string stem = foreign ? name.substr(0, name.size() - 4) : name;
    // "Audio.DLL" becomes "libAudio.so", then "Audio.so".
    return {"lib" + stem + ".so", stem + ".so"};
}

// The files to try, in order: full paths of existing ones, and plain names for the system's rules
std::vector<std::string> candidates(std::string_view name) {
    const std::filesystem::path path = os::NativePath(name);
    std::vector<std::string> files;
    if (path.filename().empty()) return files;
    const auto folder = path.has_parent_path() ? path.parent_path() : std::filesystem::path(os::ExecutablePath()).parent_path();
    const std::vector<std::string> names = fileNames(path.filename().string());
    for (const std::string& file : names)
        if (auto found = os::FindPath((folder / file).string())) files.push_back(*found);
    // Without a slash dlopen searches the system's folders. A name that came with a folder must
    // not end up there.
    if (!path.has_parent_path()) files.insert(files.end(), names.begin(), names.end());
    return files;
}

void* load(std::string_view name, int mode, std::string& error) {
    error = "no such library: " + std::string(name);
    for (const std::string& file : candidates(name)) {
        if (void* module = dlopen(file.c_str(), mode | RTLD_LOCAL)) return module;
        const char* reason = dlerror();
        // The last existing file that fails gives the reason; a failed plain name keeps the
        // general text.
        if (reason && file.find('/') != std::string::npos) error = reason;  // it is there, but does not load
    }
    return nullptr;
}

}  // namespace

void* os::LoadModule(std::string_view name, std::string* error) {
    std::string reason;
    void* module = load(name, RTLD_NOW, reason);
    if (!module && error) *error = reason;
    return module;
}

void os::FreeModule(void* module) {
    if (module) dlclose(module);
}

void* os::FindFunction(void* module, const char* name) { return module && name ? dlsym(module, name) : nullptr; }

std::string os::FindModule(std::string_view name) {
    for (const std::string& file : candidates(name))
        if (file.find('/') != std::string::npos) return file;
    // Only the loader knows the system's rules.
    std::string ignored;
    // This really loads the library, so its initialisers run.
    void* module = load(name, RTLD_LAZY, ignored);
    const link_map* map = nullptr;
    const std::string file = module && dlinfo(module, RTLD_DI_LINKMAP, &map) == 0 ? map->l_name : "";
    // The map belongs to the loader: its text has to be copied before the module is freed.
    FreeModule(module);
    return file;
}
