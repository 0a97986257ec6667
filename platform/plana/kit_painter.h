#pragma once

// Draws trees of primitives with the 2-D kit, for pages and pictures without a screen. The application's drawer shows drawings in its
// windows.

#include "plana/presentation.h"

void grprPaint(const grprPrimitive_c&);  // into the current group; segments become segments of the kit

// The hatch lines of an area, clipped to it. Loops are closed by themselves; the first one is the outline.
using grprLoops_t = std::vector<std::vector<Vector_c>>;
std::vector<std::pair<Vector_c, Vector_c>> grprHatchLines(const grprLoops_t&, const grprBrush_c&);
