#pragma once

// Windows of 3-D views: a work area of the dialog kit in which the rendering kit draws. Answers are 1 when done, 0 when not.

#include <array>

#include "geometry/plain.h"
#include "view/kit/dzx_types.h"

int glCreateGlWindow(const char* workarea, int view, int row, const int (&placement)[4], const char* title);  // x, y, width, height
int glDeleteGlWindow(int view);  // all but the work area, which goes with applDeleteWindow
int glCloseViewContent(int view, int keepLayers);

int glInvalidateWindow(int view);
int glSetWindowRenderingSwitch(int view, int on);     // it looks selected. View 0: all
int glHasWindowForDrawingView(const char* workarea);  // 1: a 3-D view is shown there
int glGetWindowSize(int view, int& width, int& height);
int glApplyViewRepresentation(int view);                                                   // shows parts and components as its record says
int glOnWindowResized(int glWorld, int glWindow, int glView, int width, int height, int);  // called by the kit

int glSetWorldPoint(const Vector_c& centre, int view);  // turns once about it
int glStartContinuousSpin(const Vector_c& centre, int view);
int glStopSpin();

std::array<dzxColour_s, 4> glGetBackgroundColours();  // of the corners, row by row
void glFollowColourOptions();                         // in the open windows: background and grids
bool glIsHardwareAccelerationAllowed();
