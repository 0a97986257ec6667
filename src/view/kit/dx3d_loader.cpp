/*
 * Starts and stops the rendering kit and keeps its library, root object and services for the whole
 * program. Starting creates the table service and the runtime first, because the library's
 * initialisation takes both. Stopping goes the other way, from the root back to the services.
 */
#include "view/kit/dx3d_loader.h"

#include <string>
#include <utility>

#include "base/messages/message_dialogs.h"
#include "lumora/root.h"
#include "os/library.h"
#include "view/kit/dx3d_runtime.h"
#include "view/kit/dx3d_tables.h"

namespace {

const std::string ourVersion = "lumora-200 ABI Version 2";

void* kitLibrary = nullptr;
IDxRoot* kitRoot = nullptr;
IDxTabraDb* tableService = nullptr;
IDxRuntimeMemInspector* globalInspector = nullptr;  // with the memory check

int refuse(const std::string& text) {
    msgShowDialogText("lumora", text.substr(0, 511), msgError);
    return 1;
}

}  // namespace

int dx3dLoadRenderer(IDxRoot** root, IDxCRT* runtime, IDxTabraDb* tables, const char* name) {
    *root = nullptr;
    void* library = os::LoadModule(name);
    auto* initialize = reinterpret_cast<initializeLumora_t*>(os::FindFunction(library, "initializeLumora"));
    auto* version = reinterpret_cast<getLumoraVersion_t*>(os::FindFunction(library, "getLumoraVersion"));
    // The shutdown function is not needed yet, but dx3dUnloadRenderer calls it later without a
    // check.
    if (!initialize || !version || !os::FindFunction(library, "shutdownLumora"))
        return refuse("Failed to load " + std::string(name) + ", missing exports or file not found");
    // The version must match to the letter, as a text.
    if (version() != ourVersion)
        return refuse("Failed to load lumora-dll, abi version error: (dll) " + std::string(version()) + " vs. (lib) " + ourVersion);
    // Remembered only after the checks, so a refused library never becomes the one that
    // dx3dFindExport searches.
    kitLibrary = library;
    *root = initialize(runtime, tables);
    return *root ? 0 : 1;
}

int dx3dUnloadRenderer(IDxRoot* root) {
    if (root) reinterpret_cast<shutdownLumora_t*>(dx3dFindExport("shutdownLumora"))(root);
    return 0;
}

int dx3dStartRendering(bool checksMemory, bool hasTimers, IMemoryHandler* memory) {
    tableService = dx3dCreateTabraService(checksMemory);
    IDxCRT& runtime = dx3dConfigureRuntime(checksMemory, hasTimers, memory);
    if (checksMemory) {
        globalInspector = runtime.createMemInspector();
        globalInspector->setTitle("Global memory dump:\n");
    }
    return dx3dLoadRenderer(&kitRoot, &runtime, tableService);
}

void dx3dStopRendering() {
    dx3dUnloadRenderer(std::exchange(kitRoot, nullptr));
    // The report comes after the renderer has shut down, so that it isn't counting memory the
    // renderer still has in use, and before the runtime that made the inspector is released.
    if (globalInspector) std::exchange(globalInspector, nullptr)->report();
    dx3dReleaseRuntime();
    dx3dStopTabraService(std::exchange(tableService, nullptr));
}

IDxRoot* dx3dRoot() { return kitRoot; }

void* dx3dFindExport(const char* name) { return os::FindFunction(kitLibrary, name); }
