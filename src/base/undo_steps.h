#pragma once

void cmdCloseUndoStep();  // after a direct edit: what was changed since the last one can be taken back at once

inline constexpr char cmdWindowPositionStep[] = "window positions";  // made by a save; undo and redo pass over it
