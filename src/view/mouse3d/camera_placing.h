#pragma once

// Putting the camera of a 3-D view where its view record says. Global millimetres; true when done.

#include "geometry/plain.h"

struct GlWindowRow;

bool glPanWindow(const GlWindowRow&, double right, double up);
// Along the view's display system, from 10 m more than the distance. With offset the target appears where it does now, else in the middle.
bool glLookAtFromDistance(const GlWindowRow&, const Vector_c& target, double distance, bool withOffset);
bool glRecenterView(const GlWindowRow&, bool withOffset);      // the same at the centre of rotation, from beyond the work area
bool glSetViewProjection(const GlWindowRow&, int projection);  // glProjection_e
int glOnViewCameraChanged(int glWorld, int glWindow);          // called by the kit
