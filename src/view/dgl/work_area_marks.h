#pragma once

// What a 3-D view shows of itself. Not 0: drawn.

int dglDrawWorkAreaInView();  // these two: into the current one
int dglDrawOriginInView();
int wpRedrawWorkPlaneSymbol(int view);
