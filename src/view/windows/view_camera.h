#pragma once

// The cameras of 3-D views. Answers are 1 when done, 0 when not, also for a view that is no 3-D view. What the user moves is written to
// the view's record afterwards.

#include "geometry/plain.h"

struct GlWindowRow;

GlWindowRow* glGetActiveWindow();    // of the active work area; its view becomes the current one. Null: it is no 3-D view
GlWindowRow* glFindPointerWindow();  // under the pointer
int glGetCurrentView();              // the same; 0 none
int glGetViewRayDirection(const Vector_c& point, Vector_c& direction);  // of the line of sight through it, in that window

int glApplyViewRecordToWindow(int view);  // the angles of its record
int glApplyViewProjection(int view);      // perspective or orthogonal
int glResetWindowCamera(int view);        // all of it from the record
int glResetRotationCentre(int keep);      // of the active view

int glPanViewSteps(int view, double right, double up);        // in eighths of the window
int glRotateView(int view, double aboutZ, double aboutSide);  // degrees; only one of them at a time
int glRotateViewAboutZ(int view, double degrees);             // these two leave the record alone
int glRotateViewAboutSide(int view, double degrees);
int glChangeFieldOfView(int view, double degrees);
int glSetActiveRotationCentre(const Vector_c&);
int glSetActiveEyeUpright(const Vector_c& eye);
int glChangeFlySpeed(int direction);  // 1 forward, -1 backward
int glStopFly();                      // stands still, ready to fly on; 0: the view isn't in perspective
int glBeginPerspectiveNavigation();
int glZoomView(double factor, int view, int flags);  // above 1: shows more; 16 about the middle, else about the pointer
int glZoomArea(int out);                             // the rectangle that was dragged fills the window, or the window the rectangle
int glZoomPrevious();                                // twice: back again
int glCentreViewOnPointer();
int glZoomToBox(int view, const geometry::Extrema_c&);  // in the current system

// A window that shows its work area goes on doing so when its size changes, until the user looks elsewhere.
int glFrameRectangle(int view, const double (&area)[4]);  // of the work area in the display system: x1, y1, x2, y2
bool glWasFramed(int view);
bool glIsStillFramed(int view);
void glForgetFraming(int view);

// After the work area has changed
int glSetViewCentreFromWorkArea(int view);
int glSetOrbitFromWorkArea(int view);
int glSetWorkAreaBox(int view);

// After the camera has moved. The first three answer whether the view's display system has changed.
int glSyncViewWithCamera(int view);
int glSyncViewAndNotify(int view);
int glSyncActiveViewAndNotify();
int glFitOrthogonalEye(const GlWindowRow&);  // stands in front of all that there is
int glUpdateGridAndAxes(int view);

int glSetWindowEye(const GlWindowRow&, const Vector_c&);  // and forgets the mark
double glGetNearDistanceMark();                           // of the picking code: how far the nearest thing is
void glSetNearDistanceMark(double);
double glGetMaxClipDistance();
Vector_c glRotateVectorAboutAxis(const Vector_c&, const Vector_c& unitAxis, double degrees);
