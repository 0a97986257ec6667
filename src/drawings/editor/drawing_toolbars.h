#pragma once

// Toolbars, menus and popup menus of the two ways of working. Each keeps the toolbars, switches and snap settings that the user left there.

void grdrSwitchToDrawingUI();
void grdrSwitchToModelingUI();
bool grdrIsDrawingUI();  // also while one drawing takes the place of another

void grdrHideDrawingToolbars();
void grdrShowDefaultDrawingToolbars();
void grdrResetDrawingToolbars();
bool grdrIsDefaultDrawingLayout();
void grdrUpdateDefaultToolbarsCheck();                             // the tick in the menu
int grdrCheckToolbarAllowed(const char* toolbar);                  // 0 and a message: it belongs to the other way of working
void grdrShowDrawingToolbar(const char* toolbar, bool isVisible);  // and remembers it
void grdrSetViewCommandsForDrawing(int drawing);                   // what its kind allows
