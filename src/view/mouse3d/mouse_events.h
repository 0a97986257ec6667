#pragma once

// The mouse in 3-D views. Presses, moves and releases become picks of the running command, events for the selector, moves of the camera,
// or calls of the mouse manager. Points are global millimetres.

#include <initializer_list>
#include <optional>
#include <string>

#include "fenestra/gestures.h"
#include "geometry/plain.h"
#include "view/mouse3d/navigation.h"

struct GlWindowRow;

void glRegisterViewMouseCallbacks(int glWorld, int interactor);  // all but that of resizing
void glForgetMouseView(int view);                                // its window goes: a gesture in it ends without effect

bool glResetViewInteractor();
void glEndGesture();           // a rectangle or a drag is no longer under way
void glCancelAreaSelection();  // the button that is still held then does nothing

int glGetViewUnderMouse();  // 0: none
bool glIsButton1Down();
bool glIsButton2Down();
bool glIsDragActive();  // of what is selected
bool glIsAreaSelectionActive();
bool glIsAreaEnclosing();  // it is drawn to the right, and takes only what lies wholly inside
void glSetAreaSelectionActive(bool);
void glSetPressSeen(bool);                 // false: the release that follows selects nothing
bool glGetAreaCorners(int (&corners)[4]);  // x, y of the last press and of the last release, in pixels

bool glGetToleratedMousePosition(int state, Vector_c& point);  // of a drag: 0 where it went down, 1 up
bool glSetToleratedMousePosition(int state, const Vector_c& point);
void glSetCursorPoint(const Vector_c&);  // the last tolerated point
Vector_c glGetCursorPoint();
std::optional<Vector_c> glGetExactPick();  // while a script picks: the point that it means, whatever there is to snap to

// A click on a point of the model, for scripts and macros. 0 when done.
int glPickExactPoint(const char* workarea, const double point[3], int button, int keys);
std::optional<fenestra::drive::Pixel_s> glFindPixel(const std::string& workarea, const fenestra::drive::ModelPoint_t&);

void glTellMissedPick();  // the command has found nothing where the user has clicked

// For macros, before it is done; a script that picks has told already.
void glRecordGesture(const char* verb, int view, std::initializer_list<Vector_c> points, int button = 1);

void glPostHoverEvent(const GlWindowRow&);  // what a click would take lights up
bool glMouseManagerKeyPressed(int count);   // steps through what there is to snap to; whether a listener took the key
void glMouseManagerResetCycling();
