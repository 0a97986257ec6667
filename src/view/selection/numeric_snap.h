#pragma once

#include "geometry/plain.h"

// Typed coordinates, locks and right angles applied to a picked point; previous: the pick before, null for none.
bool selt_apply_numeric_snap(int view, const Vector_c* previous, Vector_c& point, bool isModelView, bool isLocal);
bool selt_release_numeric_locks(bool isModelView);  // after a pick that used them

// After the switch has changed: the same position is shown from the base, or from the origin.
void selt_numeric_relative_on();
void selt_numeric_relative_off();
