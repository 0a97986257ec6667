#pragma once

// The mouse in 3-D views. Presses, moves and releases become picks of the running command, events for the selector, moves of the camera,
// or calls of the mouse manager. Points are global millimetres.

#include <optional>

#include "geometry/plain.h"

struct GlWindowRow;

void glRegisterViewMouseCallbacks(int glWorld, int interactor);  // all but that of resizing
void glForgetMouseView(int view);                                // its window goes: a gesture in it ends without effect

enum glNavigationRequest_e {
    GL_REQUEST_IDLE = 0,
    GL_REQUEST_AREA = 5,
    GL_REQUEST_PICK = 7,
    GL_REQUEST_PAN_COMMAND = 8,
    GL_REQUEST_PAN = 9,
    GL_REQUEST_SCROLL = 11,
    GL_REQUEST_ROTATE_COMMAND = 12,
    GL_REQUEST_ROTATE = 13,
    GL_REQUEST_LOOK_AROUND = 14,
    GL_REQUEST_STEER = 15,
    GL_REQUEST_FLY = 16,
    GL_REQUEST_CLIP_PLANE = 17,
    GL_REQUEST_EXTERNAL = 18,
};
void glSetViewNavigationMode(int request);  // 0 to 18
bool glResetViewInteractor(const GlWindowRow&);
void glSetExternalInteractorType(int type);  // 1: the mouse belongs to a plug-in

enum glInteractionState_e {
    GL_STATE_IDLE = 0,
    GL_STATE_PICKING = 1,
    GL_STATE_SCROLLING = 2,
    GL_STATE_GUIDED = 3,
    GL_STATE_PANNING = 4,
    GL_STATE_PANNING_ONCE = 5,
    GL_STATE_ROTATE_COMMAND = 6,
    GL_STATE_ROTATING = 7,
    GL_STATE_LOOKING_AROUND = 8,
    GL_STATE_FLYING = 10,
    GL_STATE_CREATING_CLIP_PLANE = 11,
    GL_STATE_DRAGGING_CLIP_PLANE = 12,
    GL_STATE_HOLDING_HANDLE = 13,
    GL_STATE_DRAGGING_HANDLE = 14,
    GL_STATE_CONSUMED = 15,
    GL_STATE_EXTERNAL = 16,
};
int glGetInteractionState();
void glSetInteractionState(int);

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

void glPostHoverEvent(const GlWindowRow&);  // what a click would take lights up
bool glMouseManagerKeyPressed(int count);   // steps through what there is to snap to; whether a listener took the key
void glMouseManagerResetCycling();
