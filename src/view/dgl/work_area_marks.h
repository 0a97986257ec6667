#pragma once

#include "geometry/plain.h"

// What a 3-D view shows of itself. Not 0: drawn.

int dglDrawWorkAreaInView();  // these two: into the current one
int dglDrawOriginInView();
int drShowTargetPoint(int view, const Vector_c&);  // what it turns about; global
int wpRedrawWorkPlaneSymbol(int view);
