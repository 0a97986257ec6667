#pragma once

#include <functional>

void cmdCloseUndoStep();  // after a direct edit: what was changed since the last one can be taken back at once

// No deed of the user: undo and redo pass over it. A save makes one for the places of windows, a list one for the pours that it counts.
inline constexpr char cmdPassedStep[] = "passed";
void cmdChangeBesideSteps(const std::function<void()>& change);  // what was undone can still be repeated afterwards
