#pragma once

#include <chrono>
#include <string_view>

// Whole gestures of the mouse in a 3-D view, at its pixels and at any speed. As in drive.h, false means that nothing was done.

namespace fenestra::drive {

struct Pixel_s {
    int x, y;
};
bool DoubleClickPixel(std::string_view workarea, Pixel_s);
bool DragPixels(std::string_view workarea, Pixel_s from, Pixel_s to, int button, int keys);

// When the next press was made, by the screen's clock. A double click then stays one however long its first click keeps the program busy.
void TimeNextPress(std::chrono::milliseconds);

}  // namespace fenestra::drive
