#pragma once

// Dialogs of the dimensions and chamfers of the edited sketch.

#include "geometry/plain.h"

bool diaOpenSketchItemDialog(int item);  // false: it has none
bool diaShowSketchError(const char* message);
bool diaShowNewSketchChamferDialog();
Vector_c diaGetNewSketchChamfer();  // for the next one: 10 bevel or 20 rounding, size, second size
