#pragma once

#include "geometry/plain.h"

// The cameras of 3-D views. Answers are 1 when done, 0 when not, also for a view that is no 3-D view.

int glApplyViewRecordToWindow(int view);  // the angles of its record
int glApplyViewProjection(int view);      // perspective or orthogonal
int glResetWindowCamera(int view);        // all of it from the record
int glResetRotationCentre(int keep);      // of the active view

int glPanViewSteps(int view, double right, double up);        // in eighths of the window
int glRotateView(int view, double aboutZ, double aboutSide);  // degrees; only one of them at a time
int glChangeFieldOfView(int view, double degrees);
int glSetActiveRotationCentre(const Vector_c&);
int glStopFly();  // stands still, ready to fly on; 0: the view isn't in perspective
int glBeginPerspectiveNavigation();
int glZoomView(double factor, int view, int flags);  // above 1: shows more; 16 about the middle, else about the pointer
int glZoomArea(int out);                             // the rectangle that was dragged fills the window, or the window the rectangle
int glZoomPrevious();                                // twice: back again
int glCentreViewOnPointer();
int glZoomToBox(int view, const geometry::Extrema_c&);  // in the current system

// After the work area has changed
int glSetViewCentreFromWorkArea(int view);
int glSetOrbitFromWorkArea(int view);
int glSetWorkAreaBox(int view);
