#pragma once

// Copies and moves by angles or about a line: "grCopyMirror", "grCopyRotate", "grMoveMirror", "grMoveRotate".

#include "geometry/plain.h"

int grDisplayCopyMoveDialog(const char* dialog);  // 1 shown
// Picked points into the dialog of the mode: "COPY_MIRROR" … The centre of a rotation has no second one.
int gr_move_copy_rotate_mirror(const Vector_c& point, int view, const Vector_c* second, int secondView, const char* mode);
