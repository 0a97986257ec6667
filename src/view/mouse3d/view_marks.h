/*
 * Declares functions that redraw a view and mark its rotation centre.
 */
#pragma once

#include "geometry/plain.h"

int glRedrawView(int view, unsigned on, unsigned off);  // kinds of objects
int glShowRotationCentreMarker(int view, const Vector_c&);
