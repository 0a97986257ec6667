#pragma once

#include "geometry/plain.h"

// Windows of 3-D views. Answers are 1 when done, 0 when not.

int glCreateGlWindow(const char* workarea, int view, int row, const int (&placement)[4], const char* title);  // x, y, width, height
int glInvalidateWindow(int view);
int glSetWindowRenderingSwitch(int view, int on);     // it looks selected
int glHasWindowForDrawingView(const char* workarea);  // 1: a 3-D view is shown there
int glCloseViewContent(int view, int keepLayers);
int glApplyViewRepresentation(int view);                // shows parts and components as its record says
int glSetWorldPoint(const Vector_c& centre, int view);  // turns once about it
int glStartContinuousSpin(const Vector_c& centre, int view);
