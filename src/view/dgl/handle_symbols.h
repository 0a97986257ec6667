#pragma once

// Handles in the current 3-D view; see view/drawers/dr_handles.h.

#include "geometry/plain.h"

int dglDrawHandle(int object, int piece, int selectType, bool isSelected, const Vector_c&, int colour);
int dglEraseHandle(int object, int piece, int selectType);
int dglEraseEndHandles(int object, int selectType);    // 1: both are gone
bool dglIsListedCornerHandle(int object, int handle);  // of a plate or a polybeam
