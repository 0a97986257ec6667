#pragma once

// Handles: the squares at the points by which a selected object is dragged, in both types of view. Each is a piece of its object.

#include "geometry/plain.h"

void drDrawHandle(int object, int piece, int segmentClass, bool isSelected, int colour, const Vector_c&);  // in the current view and system
int drDeleteObjectSegmentsById(int object);  // its handles and corners in the current 2-D view; see drDeletePartSegments

// Told of each object that a 2-D view has drawn from its record.
using drAfterDraw2d_t = void (*)(int object, int);
void drSetAfterDraw2dCallback(drAfterDraw2d_t);
drAfterDraw2d_t drGetAfterDraw2dCallback();  // null: none
