#pragma once

// The sign in a 3-D view that tells how a point has snapped (bits of HitType_e). Global millimetres.

#include "geometry/plain.h"

int dglDrawSnapSymbol(int symbol, const Vector_c& point, const Vector_c* reference, int world);
int dglClearSnapSymbol(int world);
