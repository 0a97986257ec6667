#pragma once

#include <span>

int drDrawSolidsInView(std::span<const int> objects, int view);  // with exact faces and edges; no objects: all that the view shows

// In a 2-D view, in place of what it shows of them: hidden lines dashed or left out, as the options say. Each hides what lies behind it.
// The number drawn; 0 also when the user cancels.
int drDrawHiddenLinesInView(std::span<const int> objects, int view);
