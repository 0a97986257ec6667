/*
 * Turns a numbered navigation request into pointer, drag mode, cursor callback and mouse state. A
 * request is first prepared for the window concerned, which may refuse it; then the graphics of
 * the request being left are cleared, the kit is set up from a table, and the new state is stored.
 * The current request, the one before it and the last that counts as a command's are remembered,
 * so that glResumePreviousNavigation and glRestNavigation can go back to them. The state can also
 * be set directly, without a request.
 */
#include "view/mouse3d/navigation.h"

#include <array>
#include <utility>

#include "view/dgl/snap_symbols.h"
#include "view/kit/dzx_interactor.h"
#include "view/mouse3d/camera_placing.h"
#include "view/mouse3d/cursor_graphics.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/pick_regions.h"
#include "view/mouse3d/toleration.h"
#include "view/mouse3d/view_events.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/selection/view_switches.h"
#include "view/windows/interaction.h"
#include "view/windows/view_camera.h"
#include "view/world/current_world.h"

namespace {

struct Request_s {
    int pointerType, dragMode, state;
    dzxChangeCallback_t* cursor = nullptr;  // null: as it is
};

constexpr auto pickCursor = glTolerateSnapPointShow, freeCursor = glTolerateSnapPointNotify;
// The index is the request number, so a row has to stand at the place of its number in
// glNavigationRequest_e. A row without a cursor leaves the callback of an earlier request
// installed.
constexpr std::array<Request_s, 19> requests{{
    {GL_POINTER_ARROW, GL_DRAG_NOTHING, GL_STATE_IDLE, pickCursor},
    {2, GL_DRAG_NOTHING, GL_STATE_IDLE},
    {3, GL_DRAG_NOTHING, GL_STATE_PICKING},
    {GL_POINTER_GUIDES, GL_DRAG_NOTHING, GL_STATE_GUIDED},
    {GL_POINTER_RUBBER_BAND, GL_DRAG_NOTHING, GL_STATE_PICKING},
    {GL_POINTER_RUBBER_BAND, GL_DRAG_NOTHING, GL_STATE_PICKING},
    {GL_POINTER_GUIDES, GL_DRAG_NOTHING, GL_STATE_PICKING, pickCursor},
    {GL_POINTER_GUIDES, GL_DRAG_NOTHING, GL_STATE_PICKING, pickCursor},
    {GL_POINTER_HAND, GL_DRAG_NOTHING, GL_STATE_PANNING},
    {GL_POINTER_FIST, GL_DRAG_PANS, GL_STATE_PANNING},
    {GL_POINTER_FIST, GL_DRAG_PANS, GL_STATE_PANNING_ONCE},
    {7, GL_DRAG_SCROLLS, GL_STATE_SCROLLING},
    {GL_POINTER_HAND, GL_DRAG_NOTHING, GL_STATE_ROTATE_COMMAND, freeCursor},
    {GL_POINTER_HAND, GL_DRAG_NOTHING, GL_STATE_ROTATING, freeCursor},
    {GL_POINTER_HAND, GL_DRAG_NOTHING, GL_STATE_LOOKING_AROUND, freeCursor},
    {9, GL_DRAG_FLIES, GL_STATE_FLYING},
    {9, GL_DRAG_FLIES, GL_STATE_FLYING},
    {GL_POINTER_GUIDES, GL_DRAG_NOTHING, GL_STATE_CREATING_CLIP_PLANE, pickCursor},
    {GL_POINTER_GUIDES, GL_DRAG_NOTHING, GL_STATE_IDLE, freeCursor},
}};

int state = GL_STATE_IDLE;
// Set when another state replaces GL_STATE_DRAGGING_HANDLE, so that the next return to idle
// resumes the drag.
bool isHandleDragSuspended = false;
int current = GL_REQUEST_IDLE, previous = GL_REQUEST_IDLE;
int ofCommand = GL_REQUEST_PICK;  // the last of those that commands ask for
bool isExternal = false;

bool showsPickCursor(int request) { return request == 6 || request == GL_REQUEST_PICK; }
bool isOfCommand(int request) {
    return showsPickCursor(request) || request == GL_REQUEST_PAN_COMMAND || request == GL_REQUEST_ROTATE_COMMAND ||
           request == GL_REQUEST_FLY || request == GL_REQUEST_CLIP_PLANE;
}
bool isPerspective(const GlWindowRow* window) { return window && glGetCamera(*window).value_or(glCamera_t()).projection == GL_PERSPECTIVE; }

void setCentreOfRotation(const GlWindowRow& window) {
    // Shift inverts the option: with it on, holding Shift keeps the centre, and with it off, Shift
    // takes the point under the pointer.
    const auto pointed = glAutoRotationCentreOn() != glIsShiftHeld() ? glTolerateViewPoint(window, false) : std::nullopt;
    if (pointed && pointed->status != GL_ON_RAY) glSetActiveRotationCentre(pointed->point);
    glCameraSetRotationCentre(window, window.Centre);
}

bool prepare(int request) {  // false: not in this view
    const GlWindowRow* under = glFindPointerWindow();
    switch (request) {
        case GL_REQUEST_IDLE:
            glEndGesture();
            glSyncActiveViewAndNotify();
            break;
        case GL_REQUEST_PAN:
        case 10:
            if (isPerspective(under)) glSetNavigationScaleAtCursor(*under);
            break;
        case GL_REQUEST_SCROLL:
            if (isPerspective(under)) glSetPerspectiveNavigationScale(*under);
            break;
        case GL_REQUEST_ROTATE_COMMAND:  // the windows share the kit's centre
            if (const GlWindowRow* active = glGetActiveWindow()) glCameraSetRotationCentre(*active, active->Centre);
            break;
        case GL_REQUEST_ROTATE:
            if (const GlWindowRow* active = glGetActiveWindow()) setCentreOfRotation(*active);
            break;
        case GL_REQUEST_LOOK_AROUND:
            // The centre goes to the start of the pointer's ray, so the view turns about that
            // point and not about the window's Centre.
            if (const auto ray = under ? glGetPointerRay(*under) : std::nullopt) glCameraSetRotationCentre(*under, ray->origin);
            break;
        case GL_REQUEST_STEER:
        // A refusal here leaves the interactor, the state and the remembered requests as they
        // were.
        case GL_REQUEST_FLY: return isPerspective(glGetActiveWindow());
    }
    return true;
}

}  // namespace

int glGetInteractionState() { return state; }

void glSetInteractionState(int next) {
    if (next == GL_STATE_IDLE) {
        // From state 14, panning sets 4 and the flag; the next idle gives 14 again, and the idle
        // after that gives 0.
        state = std::exchange(isHandleDragSuspended, false) ? GL_STATE_DRAGGING_HANDLE : GL_STATE_IDLE;
    } else {
        isHandleDragSuspended = state == GL_STATE_DRAGGING_HANDLE;
        state = next;
    }
}

bool glSetInteractor(int pointerType, int dragMode) {
    const GlWorldRow* world = glGetCurrentWorld();
    // The kit's calls return 0 on success. If the pointer type fails, the drag mode isn't tried.
    return world && !dzx_interactorsetnavigation(world->GlWorld, world->GlInteractor, pointerType) &&
           !dzx_interactorsetmode(world->GlWorld, world->GlInteractor, dragMode);
}

int glGetInteractorType() {
    int type = 0;
    if (const GlWorldRow* world = glGetCurrentWorld()) dzx_interactorgetnavigation(world->GlWorld, world->GlInteractor, &type);
    return type ? type : GL_POINTER_ARROW;
}

void glSetViewNavigationMode(int request) {
    const GlWorldRow* world = glGetCurrentWorld();
    // The range is tested before the table is indexed, and prepare comes last because it already
    // changes centres and scales or ends a gesture.
    if (!world || request < 0 || request >= std::ssize(requests) || !prepare(request)) return;
    // Both clean-ups depend on the request being left, so they must run before current changes.
    if (showsPickCursor(current) && request != current) dglClearSnapSymbol(wrld_get_current_world());
    if (requests[current].cursor == freeCursor && request != current) glRemoveCursorGraphics();
    const Request_s& wanted = requests[request];
    glSetInteractor(wanted.pointerType, wanted.dragMode);
    if (wanted.cursor) dzx_interactorsetchangecallback(world->GlWorld, world->GlInteractor, wanted.cursor);
    glSetInteractionState(request == GL_REQUEST_EXTERNAL && isExternal ? GL_STATE_EXTERNAL : wanted.state);
    // Going from 7 to 9 leaves 7 in previous; resuming then makes current 7 and previous 9, so a
    // second resumption goes back to 9.
    previous = std::exchange(current, request);
    if (isOfCommand(request)) ofCommand = request;
}

void glResumePreviousNavigation() { glSetViewNavigationMode(previous); }

void glRestNavigation() {
    glEndGesture();
    glSetViewNavigationMode(glIsStateActive() ? ofCommand : isExternal ? GL_REQUEST_EXTERNAL : GL_REQUEST_IDLE);
}

void glSetExternalInteractorType(int type) {
    // Set before the request, because glSetViewNavigationMode reads it: request 18 gives
    // GL_STATE_EXTERNAL with the flag and idle without it.
    isExternal = type == 1;
    glSetViewNavigationMode(isExternal ? GL_REQUEST_EXTERNAL : GL_REQUEST_IDLE);
}
