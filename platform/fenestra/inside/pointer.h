#pragma once

#include <string>

#include "fenestra/drive.h"

// What the mouse does in work areas: raw input becomes events for the waiting command, or gestures for the selector.

namespace fenestra {

struct WorldPoint_s {
    double x, y;
};

bool MovePointer(const std::string& workarea, WorldPoint_s point, int keys);
bool PressPointer(const std::string& workarea, WorldPoint_s point, int button, int keys, bool isDouble = false);
bool ReleasePointer(const std::string& workarea, WorldPoint_s point, int button, int keys);
bool TurnWheel(const std::string& workarea, WorldPoint_s point, int delta, int keys);
bool LeavePointer(const std::string& workarea);
bool CancelDrag();      // Esc; false when nothing is dragged
void ReleaseButtons();  // without the events of a release
std::vector<std::string> OpenPopupAt(std::string_view place, std::string_view field, WorldPoint_s* clicked);  // null: by no pointer
bool PointerInExternalFrame(const std::string& workarea, const drive::PointerInput_s& input);
WorldPoint_s ToWorld(const std::string& workarea, int x, int y);

class HeldKeys {  // Shift and Ctrl are down as told while the callbacks run
public:
    explicit HeldKeys(int keys);
    ~HeldKeys();

private:
    bool shift, control;
};

}  // namespace fenestra
