#pragma once

// The view that a window name belongs to ("View_01 window_1"), or the drawing view at a point of the drawing editor; 0 for none.
int applGetViewNumberFromName(const char* name, double x = 0, double y = 0);
