#pragma once

// What a drag does in 3-D views. Requests set up the kit's interactor, which all windows share, and put the mouse into a state.

struct GlWindowRow;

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
void glSetViewNavigationMode(int request);   // 0 to 18
void glResumePreviousNavigation();           // after a drag of the middle button
void glRestNavigation();                     // after a gesture: as the running command has asked for it, else idle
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
    GL_STATE_DRAGGING_HANDLE = 14,  // outlasts a navigation
    GL_STATE_CONSUMED = 15,
    GL_STATE_EXTERNAL = 16,
};
int glGetInteractionState();
void glSetInteractionState(int);

// For the length of a gesture, without a request. Numbers as in view/kit/dzx_interactor.h.
enum glPointerType_e {
    GL_POINTER_ARROW = 1,
    GL_POINTER_HAND = 4,
    GL_POINTER_FIST = 5,
    GL_POINTER_RUBBER_BAND = 10,
    GL_POINTER_GUIDES = 11
};
enum glDragMode_e { GL_DRAG_NOTHING = 1, GL_DRAG_PANS, GL_DRAG_SCROLLS, GL_DRAG_ROTATES, GL_DRAG_FLIES = 6 };
bool glSetInteractor(int pointerType, int dragMode);
int glGetInteractorType();
