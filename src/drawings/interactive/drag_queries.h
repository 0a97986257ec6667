#pragma once

// May a drag begin at this point? Also asked for model views.
bool grcmdQueryMove(const char* world, const char* workarea, double x, double y);
bool grcmdQueryResizeOrRotate(const char* world, const char* workarea, double x, double y);
