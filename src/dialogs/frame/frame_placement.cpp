#include "dialogs/frame/frame_placement.h"

#include <algorithm>

#include "base/kit/fenestra_interface.h"

bool diaCentreFrame(const char* frame, const char* over) {
    constexpr int displayed = 3;
    if (!frame) return false;
    const auto place = [&](int x, int y) { return kit_daf_setframelocation(frame, x, y) == FNK_ERROR_OK; };
    int width = 0, height = 0, outerWidth = 0, outerHeight = 0;
    kit_daf_getframesize(frame, &width, &height);
    width = std::max(width, 0);
    height = std::max(height, 0);
    if (over && kit_daf_getframesize(over, &outerWidth, &outerHeight) == FNK_ERROR_OK)
        return place((outerWidth - width) / 2, (outerHeight - height) / 2);

    dau_getscreensize(&outerWidth, &outerHeight);
    if (outerWidth > 2 * outerHeight) outerWidth /= 2;
    const int x = (outerWidth - width) / 2, y = (outerHeight - height) / 2;
    if (daf_getframestate("main_frame") != displayed) return place(x - 1, y + 8);
    int mainX = 0, mainY = 0;  // places count from inside the main frame then
    kit_daf_getframelocation("main_frame", &mainX, &mainY);
    return place(x - 4 - mainX, y - 34 - mainY);
}
