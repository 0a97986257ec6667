#include "openapi/drawings/plugins/presentation_plugins.h"

#include <string>
#include <utility>

#include "base/kit/callback.h"
#include "base/options/opt_options.h"
#include "base/tools/dll_loader.h"
#include "commands/kit/kit_drawer.h"
#include "drawings/attributes/custom_presentations.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/timer.h"
#include "plana/drawer.h"
#include "plana/drawings.h"
#include "reports/content/graphic_fields.h"

namespace {

constexpr const char* library = "DrawingPresentationPlugin.dll";
grprPresentationPluginCaller_c* caller = nullptr;  // the library's own

using Construct_t = grprPresentationPluginCaller_c* (*)(bool isDeveloperMode);
using Destruct_t = void (*)(grprPresentationPluginCaller_c**);

template <class Function>
Function find(const char* name) {
    const auto function = reinterpret_cast<Function>(dllLoaderGetProcAddress(library, name));
    if (!function) logPrintf(2, "Failed to find function address from %s\n", library);
    return function;
}

bool load() {
    if (dllLoaderLoad(library)) return true;
    logPrintf(2, "Failed to load %s\n", library);
    return false;
}

grprPresentationPluginCaller_c* construct() {
    logPrintf(1, "Loading...%s\n", library);
    const auto make = load() ? find<Construct_t>("ConstructPresentationPluginCaller") : nullptr;
    if (!make) return nullptr;
    grprPresentationPluginCaller_c* const made = make(optOptions_c::Get().GetBool("QZ_PLUGIN_DEVELOPER_MODE"));
    logPrintf(1, "Successfully loaded %s\n", library);
    return made;
}

std::string pluginFolder() {
    std::string folder = optOptions_c::Get().GetString("QZBIN");
    for (const char* name : {"plugins", "Vorsk", "Drawings", "presentation"}) folder = tool_create_full_filename(folder, name);
    return folder;
}

void acmdUnloadDrawingPresentationPlugins() { grprUnloadPresentationPluginManager(); }

}  // namespace

DA_CALLBACK(acmdUnloadDrawingPresentationPlugins);

void grprLoadPresentationPluginManager() {
    const tools::Timer_c timer("PluginLoadTimer");
    if (!caller) {
        if ((caller = construct())) {
            caller->SetPluginFolder(pluginFolder().c_str());
            caller->SetDrawer(&KitDrawerInstance());
        }
        drawings::Drawings_i::Get()->SetDrawingPresentationPluginCaller(caller);
        SetPresentationPluginCaller(caller);
        SetOptionMenuPresentations(caller);
        if (!caller) return;
    }
    logPrintf(1, "Drawing presentation plugin manager loaded in %d ms.\n", static_cast<int>(timer.Milliseconds()));
}

void grprUnloadPresentationPluginManager() {
    logPrintf(1, "Unloading %s...\n", library);
    if (!load()) return;
    drawings::Drawings_i::Get()->SetDrawingPresentationPluginCaller(nullptr);
    SetPresentationPluginCaller(nullptr);
    SetOptionMenuPresentations(nullptr);
    if (const auto destruct = caller ? find<Destruct_t>("DestructPresentationPluginCaller") : nullptr) destruct(&caller);
    const bool wasLoaded = std::exchange(caller, nullptr);
    dllLoaderFree(library);
    if (wasLoaded) dllLoaderFree(library);  // that of the start
}
