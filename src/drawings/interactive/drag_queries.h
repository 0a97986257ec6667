#pragma once

// May a drag begin at this point? Also asked for model views.
bool grcmdQueryMove(const char* world, const char* workarea, double x, double y);
bool grcmdQueryResizeOrRotate(const char* world, const char* workarea, double x, double y);

// What those two ask outside the drawing editor: a drag begins on what is selected, or with "Smart select" on what it then selects.
bool grcmdQueryModelMove(const char* world, const char* workarea, double x, double y);
bool grcmdQueryModelResizeOrRotate(const char* world, const char* workarea, double x, double y);
