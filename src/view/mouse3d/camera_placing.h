#pragma once

// Putting the camera of a 3-D view where its view record says. Global millimetres; true when done.

#include "geometry/plain.h"

struct GlWindowRow;

bool glPanWindow(const GlWindowRow&, double right, double up);
// Along the view's display system, from 10 m more than the distance. With offset the target appears where it does now, else in the middle.
bool glLookAtFromDistance(const GlWindowRow&, const Vector_c& target, double distance, bool withOffset);
bool glRecenterView(const GlWindowRow&, bool withOffset);      // the same at the centre of rotation, from beyond the work area
bool glSetViewProjection(const GlWindowRow&, int projection);  // glProjection_e
bool glMoveViewCamera(const GlWindowRow&, double along, double up);
bool glZoomViewToRectangle(const GlWindowRow&, double x1, double y1, double x2, double y2);  // of its display system
bool glFitPerspectiveView(const GlWindowRow&);                                               // all of the work area is seen

// In perspective: how far a pixel pans, and how fast the view scrolls, by the depth of what the pointer is on.
bool glSetNavigationScaleAtCursor(const GlWindowRow&);
bool glSetPerspectiveNavigationScale(const GlWindowRow&);

// The size is the field of view in degrees, or in an orthogonal view the millimetres of a pixel.
bool glGetViewCamera(int view, Vector_c& eye, Vector_c& direction, Vector_c& up, double& size);
bool glSetViewCamera(int view, const Vector_c& eye, const Vector_c& direction, const Vector_c& up, double degrees, double pixelSize);

int glOnViewCameraChanged(int glWorld, int glWindow);  // called by the kit
