/*
 * Loads the drawing library on demand and counts the readers it has handed out, so that the module
 * is freed when the last one is deleted.
 */
#include "view/dwg/dwg_library.h"

#include <cstdlib>
#include <utility>

#include "base/messages/message_dialogs.h"
#include "fundora/text.h"
#include "os/library.h"

namespace {

constexpr const char *libraryName = "quillet-105.dll", *errorFrame = "**Error";

void* library = nullptr;
createInterface_t* createInterface = nullptr;
deleteInterface_t* deleteInterface = nullptr;
int liveInterfaces = 0;

}  // namespace

bool dwgImportLoadLibrary() {
    if (library) return true;
    library = os::LoadModule(libraryName);
    if (!library) {
        const char* path = std::getenv("PATH");
        const std::string text = tools::FormatText("failed to load %s: PATH = %s\n", libraryName, path ? path : "");
        msgShowDialogText(errorFrame, text.substr(0, 1023), msgError);
        return false;
    }
    createInterface = reinterpret_cast<createInterface_t*>(os::FindFunction(library, "createInterface"));
    deleteInterface = reinterpret_cast<deleteInterface_t*>(os::FindFunction(library, "deleteInterface"));
    // A module that lacks one of the two functions is dropped at once, and the return below then
    // gives false.
    if (!createInterface || !deleteInterface) dwgImportUnloadLibrary();
    return library;
}

bool dwgImportUnloadLibrary() {
    if (!library) return false;
    os::FreeModule(std::exchange(library, nullptr));
    createInterface = nullptr;
    deleteInterface = nullptr;
    return true;
}

dwgImportHolder_c::dwgImportHolder_c() {
    if (dwgImportLoadLibrary()) reader = createInterface();
    if (reader) ++liveInterfaces;
}

dwgImportHolder_c::~dwgImportHolder_c() {
    // The reader must be deleted while its module is still loaded, so unloading comes last. After
    // an unload by hand deleteInterface is null, and the reader is left alone.
    if (reader && deleteInterface && deleteInterface(reader) && --liveInterfaces == 0) dwgImportUnloadLibrary();
}
