/*
 * Loads the Qt presenter at run time and calls its functions by name, so that the host works
 * without it until windows or pictures are wanted. Open and SavePictures both go through Start,
 * and the destructor stops a presenter that was loaded.
 */
#include "screen.h"

#include <dlfcn.h>

#include <cstdlib>

#include "presenter_qt/presenter.h"

#define PRESENTER(name) reinterpret_cast<decltype(&name)>(dlsym(presenter, #name))

Screen_c::~Screen_c() {
    if (presenter) PRESENTER(presenterStop)();
}

bool Screen_c::Start(bool isOffscreen) {
    dlopen(library.c_str(), RTLD_NOW | RTLD_NOLOAD | RTLD_GLOBAL);  // so that the presenter finds the kit in it
    presenter = dlopen((library.parent_path() / "libvorskgirdex_presenter.so").c_str(), RTLD_NOW);
    const std::string problem = !presenter ? dlerror() : !PRESENTER(presenterStart)(isOffscreen) ? "the display does not answer" : "";
    if (!problem.empty()) print(("No windows: " + problem + ".\n").c_str());
    return problem.empty();
}

bool Screen_c::Open() {
    const auto isSet = [](const char* name) { return std::getenv(name) && *std::getenv(name); };
    // A variable that is set but empty counts as missing, and then nothing is loaded or told.
    return (isSet("DISPLAY") || isSet("QT_QPA_PLATFORM")) && Start(false);
}

bool Screen_c::SavePictures(const std::string& folder, const std::vector<std::string>& dialogs) {
    if (!Start(true)) return false;
    // The dialogs must be shown before the pictures are taken; the first unknown name ends this
    // with none saved.
    for (const std::string& dialog : dialogs)
        if (!PRESENTER(presenterShowDialog)(dialog.c_str())) {
            print(("There is no dialog \"" + dialog + "\".\n").c_str());
            return false;
        }
    return PRESENTER(presenterSavePictures)(folder.c_str(), print);
}
