#pragma once

// Positions that the user types while a command waits for a pick: 1000,2000 or 500<45 or a distance alone. A prefix tells from where they
// count (options QZ_KEYIN_…): $ from the origin, @ from the last pick, ! from the global origin, # along the line to the pointer.

#include "geometry/plain.h"

bool acmdKeyInAdjustAlongLine(Vector_c& point);  // to the typed distance from the last pick; false when it lies on that
