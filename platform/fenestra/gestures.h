#pragma once

#include <array>
#include <chrono>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Whole gestures of the mouse in a 3-D view, at its pixels and at any speed. As in drive.h, false means that nothing was done.

namespace fenestra::drive {

struct Pixel_s {
    int x, y;
};
bool DoubleClickPixel(std::string_view workarea, Pixel_s);
bool DragPixels(std::string_view workarea, Pixel_s from, Pixel_s to, int button, int keys);

// The same at points of the model. Where a view shows them only the system knows, which tells it here; they may lie beside the window.
using ModelPoint_t = std::array<double, 3>;
using FindPixel_t = std::optional<Pixel_s> (*)(const std::string& workarea, const ModelPoint_t&);
void SetPixelFinder(FindPixel_t);
bool DoubleClickPoint(const std::string& workarea, const ModelPoint_t&);
bool DragPoints(const std::string& workarea, const ModelPoint_t& from, const ModelPoint_t& to, int button, int keys);

// 3-D views translate the mouse by themselves. For macros they tell what it means, before it is done: a pick, a doubleclick or a drag.
void RecordGesture(const char* verb, const std::string& workarea, const std::vector<ModelPoint_t>& points, int button = 1, int keys = 0);

void TellMissed();  // the click that was recorded last has met nothing: macros leave it out

// When the next press was made, by the screen's clock. A double click then stays one however long its first click keeps the program busy.
void TimeNextPress(std::chrono::milliseconds);

}  // namespace fenestra::drive
