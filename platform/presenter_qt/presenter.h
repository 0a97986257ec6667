#pragma once

// What the host calls, by name, in libvorskgirdex_presenter.so. The presenter shows what the dialog kit holds and has no feature of its
// own.

#define PRESENTER_EXPORT extern "C" __attribute__((visibility("default")))

// From now on the kit's event loop serves windows. Offscreen ones need no display and answer no questions. 0 when no display answers.
PRESENTER_EXPORT int presenterStart(int isOffscreen);
PRESENTER_EXPORT void presenterStop();

PRESENTER_EXPORT int presenterShowDialog(const char* definition);  // without its record, only to look at it; "all" for each. 0: unknown

// FRAME.png for each window, FRAME-2.png … for further tabs. Tells each file and the size that its content asks for. 0: one failed.
PRESENTER_EXPORT int presenterSavePictures(const char* folder, void (*print)(const char* text));
