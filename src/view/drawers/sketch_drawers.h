#pragma once

// The cross-section sketch that is being edited, in the current 2-D view: its outline, lines, constraints and dimensions.

#include <span>

#include "geometry/plain.h"

class coViewSpace_c;

bool drIsSketchDrawingOn();  // off while several items are picked in a row
void drSetSketchDrawingOn(bool);

// Each in place of what was shown of it.
void drDrawSketch(int sketch);  // the outline of what is closed, with its chamfers
void drDrawSketchItems(int sketch);
void drDrawSketchWithItems(int sketch);
void drDrawSketchItemById(int item, int sketch);

void drRegisterSketchDrawer();  // from now on the picture follows the items of the current sketch
void drUnregisterSketchDrawer();

void drDrawPolyline(coViewSpace_c&, std::span<const Vector_c>);  // each edge a line of its own

// A handle at each point that defines the object, in either type of view. 0: it has none.
int drDrawObjectHandles(int object);
int drEraseObjectHandles(int object);
