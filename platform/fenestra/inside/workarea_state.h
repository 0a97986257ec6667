#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "fenestra/inside/tree.h"
#include "fenestra/workareas.h"

namespace fenestra {

using Area_t = std::array<double, 4>;  // x1 y1 x2 y2

struct ScrollBar_s {
    int position = 0, range = 0, page = 0;
    double minimum = 0;
};

struct WorkArea_s : State_s {
    dxkwindow_s* window = nullptr;  // null for external ones
    bool isExternal = false, isGoing = false;
    int width = 1000, height = 700;  // pixels
    Area_t area{0, 0, 1000, 700}, original = area, previous = area;
    ScrollBar_s horizontal, vertical;
};

Object_s* FindWorkArea(std::string_view name);         // also one that is not displayed yet
WorkArea_s* DisplayedWorkArea(std::string_view name);  // null when it is not displayed
void ActivateWorkArea(const std::string& name);
void TellScreen(const std::string& workarea, int reason);  // the system's screen handler, never nested
fnk_error ResizeWorkArea(std::string_view name, int width, int height);

// External frames: their events, and the painting that waits.
IDawEventHandler* EventHandlerOf(int object);
void ForgetExternalFrame(int object);  // tells its handler
void ResizeExternalFrame(int object);
bool PaintExternalFrames();  // true when something was painted

}  // namespace fenestra
