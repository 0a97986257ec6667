#pragma once

// The six dialogs that copy or move the selection: by an offset, mirrored, or rotated. Their places are in the work plane.

#include "geometry/plain.h"

int diaShowCopyDialog();
int diaShowCopyMirrorDialog();
int diaShowCopyRotateDialog();
int diaShowMoveDialog();
int diaShowMoveMirrorDialog();
int diaShowMoveRotateDialog();

// Picked points for their fields. Commands name a dialog by its case: "COPY_CASE", "COPY_MIRROR", "COPY_ROTATE", and the same with "MOVE".
int dia_copy_rotate_point_count(const char* caseName);  // that have to be picked: 1 for a vertical axis, else 2
void dia_set_copy_fields_from_points(const Vector_c& first, const Vector_c& second, const char* caseName);

bool dia_copy_confirm_zero_translation();  // does the user want copies in the place of the objects themselves?
