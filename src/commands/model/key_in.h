#pragma once

#include "geometry/plain.h"

bool acmdKeyInAdjustAlongLine(Vector_c& point);  // to the typed distance from the first pick; false when it lies on that
