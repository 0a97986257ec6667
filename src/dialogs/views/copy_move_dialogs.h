#pragma once

#include "geometry/plain.h"

int diaShowCopyDialog();
int diaShowCopyMirrorDialog();
int diaShowCopyRotateDialog();
int diaShowMoveDialog();
int diaShowMoveMirrorDialog();
int diaShowMoveRotateDialog();

// Of the dialogs with the names "COPY_CASE", "MOVE_ROTATE" …
int dia_copy_rotate_point_count(const char* dialog);  // that have to be picked: 1, or 2 for an axis
void dia_set_copy_fields_from_points(const Vector_c& first, const Vector_c& second, const char* dialog);
