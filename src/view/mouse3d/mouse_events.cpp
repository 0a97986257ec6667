/*
 * Turns the kit's mouse callbacks into clicks, drags, area selections, navigation and hovering.
 * One shared record carries a gesture from the press through the motion to the release, and the
 * interaction state decides at each step what it means. While a command is active the result goes
 * to that command, otherwise to the selector; the mouse manager's listeners may take a press or a
 * move first. Presses count only after a view has been entered, which a motion also does. A pick
 * at an exact model point runs through the same press and release.
 */
#include "view/mouse3d/mouse_events.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/model_library.h"
#include "commands/acmd_pick.h"
#include "commands/acmd_selector.h"
#include "fenestra/drive.h"
#include "fenestra/workareas.h"
#include "fundora/log.h"
#include "view/containers/graphics_containers.h"
#include "view/kit/dzx_interactor.h"
#include "view/mouse3d/clip_planes.h"
#include "view/mouse3d/cursor_graphics.h"
#include "view/mouse3d/mouse_manager.h"
#include "view/mouse3d/pick_hits.h"
#include "view/mouse3d/pick_regions.h"
#include "view/mouse3d/toleration.h"
#include "view/mouse3d/view_events.h"
#include "view/mouse3d/wheel.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_startup.h"
#include "view/scene/scene_tables.h"
#include "view/selection/rollover.h"
#include "view/selection/selection_table.h"
#include "view/selection/view_switches.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/windows/interaction.h"
#include "view/windows/view_camera.h"
#include "view/world/current_world.h"
#include "view/world/work_area_zoom.h"

// Commands and the selector may close the window in which the event came: after a post only its number is used.

namespace {

constexpr int leftButton = 1, middleButton = 2;
// A move must be longer than this to count, so a hand that shakes a little still clicks.
constexpr double leastDrag = 6, leastNavigation = 3;  // pixels

struct Pixel_s {
    int x = 0, y = 0;
};

// There is one such record for all views; entering another view ends the gesture of the one
// before.
struct Mouse_s {
    int view = 0;  // under it; 0: it is outside
    // While false, the left button starts no area or drag and its release posts no click. The next
    // press of any button sets it again.
    bool isPressSeen = true;
    bool isLeftDown = false, isMiddleDown = false, isNavigating = false;
    bool isMiddleAgain = false;  // the second of two quick presses may begin to pan, but ends nothing a second time
    bool isArea = false, isAreaEnclosing = false, isDragging = false;
    // What the pointer was on at the press. The click is posted with this and not with the place
    // of the release.
    glToleration_t press;
    Pixel_s pressPixel, middlePixel, releasePixel;
    Vector_c anchor;  // of the rubber band, which stays on the model when the camera moves
    int pointerTypeAtPress = GL_POINTER_ARROW;
    int clipPlane = 0;                     // that is dragged
    std::optional<Vector_c> tolerated[2];  // where a drag went down and up
    // Set only while glPickExactPoint runs its press and release; it replaces the tolerated points
    // and keeps the gesture from being recorded.
    std::optional<Vector_c> exactPick;
    // Cleared just before a click is posted to a command, so that afterwards it tells about this
    // click alone.
    bool hasMissed = false;
} mouse;

glMouseManager_c& manager() { return *glGetMouseManager(); }
bool isOn(const char* menuSwitch) { return wrld_query_value_or_default(menuSwitch, 0); }
double distance(Pixel_s a, Pixel_s b) { return std::hypot(a.x - b.x, a.y - b.y); }

Pixel_s pointerIn(const GlWindowRow& window) {
    // Without a state from the kit this is pixel (0, 0).
    const glPointer_t pointer = glInteractorGetState(window).value_or(glPointer_t());
    return {pointer.x, pointer.y};
}

glPickerData eventIn(const GlWindowRow& window) { return glBuildPickerData(window).value_or(glPickerData()); }

glToleration_t tolerate(const GlWindowRow& window) {
    glToleration_t found = glTolerateViewPoint(window, true).value_or(glToleration_t());
    // Status and hits still come from the pixel under the pointer; only the point is replaced.
    if (mouse.exactPick) found.point = found.unsnapped = *mouse.exactPick;
    return found;
}

void updateDimensionCursor(int view) {
    if (const GlWindowRow* window = glSelectWindowRow(view)) glUpdateDimensionCursor(*window);
}

bool glPostSelectAtPoint(int view, Vector_c& point) {  // it is snapped
    glSyncActiveViewAndNotify();
    acmd_event_t event = glMakeViewEvent(view, glSelectionEventCode(), point);
    acmd_set_drawing_input_by_event(event.Get());
    return acmd_snap_event_and_record_pick(event.Get(), 0, {.isFree = true, .isForced = true}, point);
}

// ---- Entering and leaving

void dropGesture() {
    // The number is cleared as it is read, so the drag of a plane is ended once. Without this the
    // kit would go on dragging after the pointer has left.
    if (const int plane = std::exchange(mouse.clipPlane, 0)) dzx_clipplaneenddrag(plane);
    if (mouse.isDragging) glSetSnappingReferencePoint(nullptr, false);
    mouse.isLeftDown = mouse.isMiddleDown = mouse.isNavigating = false;
    glRestNavigation();
}

void leave() {
    // Makes a second leave harmless, and lets entering call this when no view was entered before.
    if (!mouse.view) return;
    dropGesture();
    mouse.view = 0;
    glRemoveCursorGraphics();
    selt_clear_rollover();
}

void enter(const GlWindowRow& window) {
    // Entering the same view again keeps its gesture; another view first ends the old one, while
    // its number is still known.
    if (mouse.view != window.ViewNum) leave();
    mouse.view = window.ViewNum;
    wrld_set_current_world(mouse.view);
    if (glGetInteractionState() == GL_STATE_CREATING_CLIP_PLANE) glInstallClipPlaneCallbacks();
    glUpdateDimensionCursor(window);
}

int glMouseEnterViewCB(int, int glWindow, int) {
    if (const GlWindowRow* window = glSelectWindowRowByGlWindow(glWindow)) enter(*window);
    return 0;
}

int glMouseLeaveViewCB(int, int, int glView) {
    // A leave that still names a view is ignored; only 0 ends the gesture.
    if (glView) return 0;
    leave();
    return 0;
}

// ---- Pressing

bool grabClipPlane(const GlWindowRow& window) {
    // Stays 0 when no plane is under the cursor, and then nothing else is touched.
    mouse.clipPlane = glClipPlaneUnderCursor(window);
    if (!mouse.clipPlane) return false;
    glClearClipPlaneMarks(window.ViewNum);
    selt_unselect_all();
    dzx_clipplanestartdrag(mouse.clipPlane, window.GlInteractor);
    // In this state motion goes to the plane, and the release ends its drag.
    glSetInteractionState(GL_STATE_DRAGGING_CLIP_PLANE);
    return true;
}

bool offerPressToManager(const GlWindowRow& window) {
    const glPickerData event = eventIn(window);
    // Handles can be grabbed only while no command is active. A grabbed one is merely held at
    // first: motion turns it into a drag, and a release before that selects it.
    if (const int handle = glIsStateActive() ? 0 : manager().HitTestHandles(event)) {
        glClearClipPlaneMarks(window.ViewNum);
        manager().SetGrabbedHandle(handle, event);
        glSetInteractionState(GL_STATE_HOLDING_HANDLE);
        return true;
    }
    manager().OnMouseMoveStore(event, glIsStateActive());
    if (!manager().IsEventConsumed()) return false;
    // Keeps the rest of this click away from the selector and the command; the release goes to the
    // manager instead.
    glSetInteractionState(GL_STATE_CONSUMED);
    return true;
}

void pressLeft(const GlWindowRow& window) {
    mouse.isLeftDown = true;
    // The order is the priority: clip plane, then handles and listeners, then the meaning that the
    // state gives. An exact pick skips the first two, as it is meant for the model.
    if (!mouse.exactPick && (grabClipPlane(window) || offerPressToManager(window))) return;
    switch (glGetInteractionState()) {
        case GL_STATE_IDLE:
        case GL_STATE_PICKING:
        case GL_STATE_CREATING_CLIP_PLANE:
            mouse.press = tolerate(window);
            if (glGetInteractionState() == GL_STATE_CREATING_CLIP_PLANE) glEditClipPlaneAtPointer();
            mouse.pressPixel = pointerIn(window);
            // A point on the pointer's ray, not on the model, so that it exists even over empty
            // space. It can be projected again after the camera has moved.
            mouse.anchor = glGetPointerRay(window).value_or(glRay_t()).At(1000);
            // Must be read before the rubber band replaces the pointer; a command that takes no
            // area gets it back on the next move.
            mouse.pointerTypeAtPress = glGetInteractorType();
            glSetInteractor(GL_POINTER_RUBBER_BAND, GL_DRAG_NOTHING);
            break;
        case GL_STATE_SCROLLING: glSetInteractor(7, GL_DRAG_SCROLLS); break;
        // For scrolling, panning and rotating the press only starts the camera's motion, so
        // nothing is tolerated.
        case GL_STATE_PANNING: glSetViewNavigationMode(GL_REQUEST_PAN); break;
        case GL_STATE_ROTATE_COMMAND:
            glCameraSetRotationCentre(window, window.Centre);
            glSetInteractor(GL_POINTER_FIST, GL_DRAG_ROTATES);
            break;
    }
}

void pressMiddle(const GlWindowRow& window) {
    mouse.isMiddleDown = true;
    // Each ordinary press clears this; the double click sets it after calling here.
    mouse.isMiddleAgain = false;
    mouse.middlePixel = pointerIn(window);
    // The release repeats this event to the listeners.
    manager().SetLastMouseEvent(eventIn(window));
    const int state = glGetInteractionState();
    // Only an active command gets a click of this button, so only then is the point needed.
    if (glIsStateActive() && (state == GL_STATE_IDLE || state == GL_STATE_PICKING || state == GL_STATE_ROTATE_COMMAND))
        mouse.press = tolerate(window);
    if (state == GL_STATE_FLYING) {
        glSetViewNavigationMode(GL_REQUEST_STEER);
        // Steering begins without any motion, and the flag makes the release end it instead of
        // clicking.
        mouse.isNavigating = true;
    }
}

int glMouseButtonPressCB(int, int glWindow, int, int button) {
    const GlWindowRow* window = glSelectWindowRowByGlWindow(glWindow);
    // Without an entered view a press does nothing.
    if (!window || !mouse.view) return 0;
    mouse.isPressSeen = true;
    if (button == leftButton) pressLeft(*window);
    if (button == middleButton) pressMiddle(*window);
    return 0;
}

// ---- Moving

void hover(const GlWindowRow& window) {
    const int state = glGetInteractionState();
    const bool isPicking = glIsStateActive();
    // Without a command, hovering matters only in the idle and external states; in the others the
    // pointer belongs to something else.
    if (!isPicking && state != GL_STATE_IDLE && state != GL_STATE_EXTERNAL) return;
    manager().OnMouseMove(eventIn(window), isPicking);
    // A listener may have closed the window during the call above, so the row is looked up again
    // by its number.
    const GlWindowRow* under = glSelectWindowRow(mouse.view);
    if (!under || state == GL_STATE_EXTERNAL || !sel_rollover_highlight_active()) return;
    if (!manager().IsEventConsumed())
        glPostHoverEvent(*under);
    else if (!isPicking)
        selt_clear_rollover();
}

void startNavigation(const GlWindowRow& window, Pixel_s at) {
    const int state = glGetInteractionState();
    // In these states the first motion starts it. Otherwise more than 3 pixels are needed: (3, 0)
    // from the press is not enough, (3, 1) with 3.16 is.
    const bool startsAtOnce = state == GL_STATE_SCROLLING || state == GL_STATE_PANNING || state == GL_STATE_ROTATE_COMMAND;
    if (!startsAtOnce && distance(at, mouse.middlePixel) <= leastNavigation) return;
    // Tells the release that this was navigation, so that no click is posted.
    mouse.isNavigating = true;
    if (!glIsControlHeld() || isOn("disable_view_rotation"))
        return glSetViewNavigationMode(isOn("middle_button_pan") != glIsShiftHeld() ? GL_REQUEST_PAN : GL_REQUEST_SCROLL);
    // Looking around needs a perspective view; in others Control with Shift rotates as Control
    // alone does.
    const bool looksAround = glIsShiftHeld() && glGetCamera(window).value_or(glCamera_t()).projection == GL_PERSPECTIVE;
    glSetViewNavigationMode(looksAround ? GL_REQUEST_LOOK_AROUND : GL_REQUEST_ROTATE);
    glSetInteractor(GL_POINTER_FIST, GL_DRAG_ROTATES);
}

bool startDragOfSelection() {
    // Copied first, because each post below may change the shared record.
    const int view = mouse.view;
    const Vector_c point = mouse.press.point;
    const bool isRotation = glIsControlHeld();
    Vector_c start = point;
    // False here or at the query below means that there is nothing to drag, and the caller then
    // begins an area.
    if (!isOn("enable_drag") || !glPostSelectAtPoint(view, start)) return false;
    // A picked handle gives the exact start; otherwise the snapped point is used. Macros and
    // commands read it back as the point where the button went down.
    mouse.tolerated[0] = start = glGetPickedHandlePosition().value_or(start);
    // The selector is asked before the drag is marked as running, so a refusal needs no undoing
    // except of the point above.
    if (!glPostToSelector(view, isRotation ? FNK_EVENT_QUERYROTATE : FNK_EVENT_QUERYMOVE, point)) return false;
    mouse.isDragging = true;
    // Snapping during the drag refers to the start; dropGesture takes the reference away.
    glSetSnappingReferencePoint(&start, true);
    glPostToSelector(view, isRotation ? FNK_EVENT_STARTROTATE : FNK_EVENT_STARTMOVE, point);
    glSetViewNavigationMode(GL_REQUEST_PICK);
    return true;
}

void moveWithLeft(const GlWindowRow& window, Pixel_s at) {
    const double moved = distance(at, mouse.pressPixel);
    switch (glGetInteractionState()) {
        case GL_STATE_DRAGGING_CLIP_PLANE: dzx_clipplanedrag(mouse.clipPlane); return;
        case GL_STATE_HOLDING_HANDLE:
            // Small moves near the press leave the handle held, so the release still selects it.
            if (const glPickerData event = eventIn(window); !manager().IsNearStoredEvent(event)) {
                glSetInteractionState(GL_STATE_DRAGGING_HANDLE);
                manager().OnHandleDragStart();
                // The motion that starts the drag is also its first step; otherwise the handle
                // would lag one event behind.
                manager().OnHandleDrag(event);
            }
            return;
        case GL_STATE_DRAGGING_HANDLE: return manager().OnHandleDrag(eventIn(window));
        case GL_STATE_IDLE:
        case GL_STATE_PICKING:
        case GL_STATE_CREATING_CLIP_PLANE: break;
        default: return;  // the kit moves the camera, or a listener has the click
    }
    // Once an area or a drag has begun, further motion needs no decision here. A cancelled press
    // begins neither.
    if (mouse.isArea || mouse.isDragging || !mouse.isPressSeen) return;
    if (!glIsStateActive()) {
        // The selection is tried only after more than 6 pixels; if it can't be dragged, the same
        // motion starts an area.
        mouse.isArea = moved > leastDrag && !startDragOfSelection();
    } else if (!glCursorEventsInclude54()) {
        // The command takes no area, so the rubber band gives way to the pointer from before the
        // press.
        glSetInteractor(mouse.pointerTypeAtPress, GL_DRAG_NOTHING);
    } else if (moved > GetPixelTolerance()) {
        // With a command the threshold is the pixel tolerance instead of 6.
        glSetViewNavigationMode(GL_REQUEST_AREA);
        mouse.isArea = true;
    }
}

void followPointer(int view) {
    const char* active = dau_getactiveworkareaname();
    // The name is compared first, so that a window already active isn't activated at each motion.
    if (isOn("Bramixmouse") && applGetViewNumberFromName(active) != view) daw_mdi_activate(applGetViewFirstWindowName(view).c_str());
}

int glMouseMotionCB(int, int glWindow, int, int x, int y) {
    const GlWindowRow* window = glSelectWindowRowByGlWindow(glWindow);
    if (!window) return 0;
    // A motion can arrive in a window that was never reported as entered.
    if (window->ViewNum != mouse.view) enter(*window);
    if (!mouse.isLeftDown && !mouse.isMiddleDown) {
        followPointer(mouse.view);
        hover(*window);
        return 0;
    }
    // While the left button is down the middle one navigates only if a handle is being dragged, so
    // the camera can be moved in the middle of such a drag.
    const bool mayNavigate = !mouse.isLeftDown || glGetInteractionState() == GL_STATE_DRAGGING_HANDLE;
    if (mouse.isMiddleDown && mayNavigate && !mouse.isNavigating) startNavigation(*window, {x, y});
    if (mouse.isLeftDown) moveWithLeft(*window, {x, y});
    // Dragging to the right encloses, to the left crosses: from 100, an x of 180 encloses and 60
    // doesn't. The crossing switch makes both directions cross.
    if (mouse.isArea) mouse.isAreaEnclosing = x >= mouse.pressPixel.x && !glCrossingSelectionOn();
    return 0;
}

int glRubberBandAnchorCB(int, int, int, int* x, int* y, int*, int*) {
    const GlWindowRow* window = glSelectWindowRow(mouse.view);
    Vector_c anchor = mouse.anchor;
    // Outside an area the kit's own corner is left as it is.
    if (!window || !mouse.isLeftDown || !mouse.isArea || !glModelPointToWindow(*window, anchor)) return 0;
    // The press pixel moves too, so direction and corners stay right after the camera has moved.
    // Half a pixel is taken off because a pixel's middle lies at .5: 100.5 gives 100.
    mouse.pressPixel = {dzx_roundtoint(anchor.x - 0.5), dzx_roundtoint(anchor.y - 0.5)};
    *x = mouse.pressPixel.x;
    *y = mouse.pressPixel.y;
    return 0;
}

// ---- Releasing

void releaseMiddle() {
    const int view = mouse.view, state = glGetInteractionState();
    // Navigation ends without a click, whatever state it has led to.
    if (std::exchange(mouse.isNavigating, false)) {
        glSyncActiveViewAndNotify();
        return glResumePreviousNavigation();
    }
    if (state != GL_STATE_IDLE && state != GL_STATE_PICKING) return;
    const bool isPicking = glIsStateActive();
    // The listeners see the last move again, with the button still in it, and may take the click.
    // If one does, they get the move once more without the button, so that they see it released.
    manager().RepeatMouseMove(isPicking);
    if (manager().IsEventConsumed()) {
        manager().RepeatMouseMoveNoSecondButton(isPicking);
        return glRestNavigation();
    }
    // Without a command this button has no click, and the second of two quick presses must not
    // finish a command again.
    if (!isPicking || mouse.isMiddleAgain) return;
    glSyncActiveViewAndNotify();
    // Recorded before the post, since the command may change the state that is recorded here.
    glRecordGesture("pick", view, {mouse.press.point}, middleButton);
    glPostToCommand("GL_CLICK2", view, FNK_EVENT_CLICK2, mouse.press.point);
    updateDimensionCursor(view);
}

// A corner of a rectangle, for a macro: as deep as what that has caught. From elsewhere a place beside the eye would enclose other parts.
Vector_c besideCaught(const GlWindowRow& window, const Vector_c& corner) {
    constexpr int globalBox = 3;
    const glCamera_t camera = glGetCamera(window).value_or(glCamera_t());
    // Without perspective the depth doesn't change which parts a corner bounds.
    if (camera.projection != GL_PERSPECTIVE) return corner;
    geometry::Extrema_c caught;
    for (const glPickHit_t& hit : glGetPickHits())
        if (geometry::Extrema_c box; models().GetExtrema(hit.id, globalBox, box)) caught.Add(box);
    if (caught.IsEmpty()) return corner;
    const auto depthOf = [&](const Vector_c& p) { return geometry::Dot(p - camera.eye, camera.direction); };
    const double depth = depthOf((caught.min + caught.max) / 2), own = depthOf(corner);
    // Slides the corner along its line of sight to the depth of the middle of the caught parts, so
    // it keeps its pixel. With own depth 1000 and caught depth 5000 the distance from the eye
    // grows fivefold. A depth that isn't in front of the eye leaves the corner alone.
    return depth > 0 && own > 0 ? camera.eye + (corner - camera.eye) * (depth / own) : corner;
}

void click(const GlWindowRow& window) {
    const int view = window.ViewNum;
    if (!glClipPlaneUnderCursor(window)) glClearClipPlaneMarks(view);
    // A cancelled area comes here with its release and must post nothing.
    if (!mouse.isPressSeen) return;
    const glToleration_t press = mouse.press;
    // Tolerating the release replaces the hits of the press, which a click needs; they come back
    // below.
    glSavePickHits();
    const glToleration_t release = tolerate(window);
    mouse.releasePixel = pointerIn(window);
    glSyncActiveViewAndNotify();
    if (mouse.isDragging && glGetSnapSymbolId())
        mouse.tolerated[1] = glGetPickedPoint();
    else if (Vector_c end = release.point; mouse.isDragging && release.status != GL_ON_RAY && glPostSelectAtPoint(view, end))
        mouse.tolerated[1] = end;
    mouse.isArea ? void(glTolerateSnapPoint(window)) : void(glRestorePickHits());  // a click means what the press was on
    glSetLastToleratedPoint(press.point);
    // Both corners lie 1000 along their rays, the same distance as the anchor.
    const Vector_c anchor = mouse.anchor, end = glGetPointerRay(window).value_or(glRay_t()).At(1000);
    // A pick on nothing is left out only while a command is active; to the selector it means that
    // the selection is cleared.
    const bool isRecorded = press.status != GL_ON_RAY || !glIsStateActive();
    mouse.hasMissed = false;
    // Needs the hits collected just above, so it must come before the post.
    if (mouse.isArea)
        glRecordGesture("drag", view, {besideCaught(window, anchor), besideCaught(window, end)});
    else if (mouse.isDragging)
        glRecordGesture("drag", view, {press.point, release.point});
    else if (isRecorded)
        glRecordGesture("pick", view, {press.status == GL_ON_RAY ? anchor : press.point});  // on nothing, to select nothing
    if (glIsStateActive()) {
        // The command gets the points before snapping, the selector the tolerated ones.
        glPostToCommand("GL_CLICK1", view, mouse.isArea ? FNK_EVENT_DRAG1 : FNK_EVENT_CLICK1, press.unsnapped, &release.unsnapped);
        updateDimensionCursor(view);
        // Read after the post, because the command reports a miss while it handles the click.
        if (isRecorded && mouse.hasMissed && !mouse.exactPick) fenestra::drive::TellMissed();
    } else {
        glPostToSelector(view, glSelectionEventCode(), press.point, &release.point);
    }
}

void releaseLeft(const GlWindowRow& window) {
    // Cases that break end the gesture and bring navigation to rest. Those that return keep their
    // mode, so the next press goes on scrolling, panning or rotating.
    switch (glGetInteractionState()) {
        case GL_STATE_IDLE:
        case GL_STATE_PICKING:
        case GL_STATE_CREATING_CLIP_PLANE: click(window); break;
        case GL_STATE_SCROLLING: glSetInteractor(6, GL_DRAG_NOTHING); return;
        case GL_STATE_PANNING: glSyncActiveViewAndNotify(); return glSetViewNavigationMode(GL_REQUEST_PAN_COMMAND);
        case GL_STATE_ROTATE_COMMAND:
            glSyncActiveViewAndNotify();
            glSetInteractor(GL_POINTER_HAND, GL_DRAG_NOTHING);
            return;
        case GL_STATE_FLYING:
        case GL_STATE_EXTERNAL: return;
        case GL_STATE_DRAGGING_CLIP_PLANE: dzx_clipplaneenddrag(std::exchange(mouse.clipPlane, 0)); break;
        // The handle was held but not moved far enough for a drag.
        case GL_STATE_HOLDING_HANDLE: manager().OnHandleSelect(eventIn(window)); break;
        case GL_STATE_DRAGGING_HANDLE: manager().OnHandleDragEnd(eventIn(window)); break;
        case GL_STATE_CONSUMED: manager().OnMouseMoveFinish(eventIn(window), glIsStateActive()); break;
        default: glSetInteractor(2, GL_DRAG_NOTHING); return;
    }
    glRestNavigation();
}

int glMouseButtonReleaseCB(int, int glWindow, int, int button) {
    // Without an entered view or a window nothing is carried out, but the flags below are still
    // cleared, so a button can't remain down.
    const GlWindowRow* window = mouse.view ? glSelectWindowRowByGlWindow(glWindow) : nullptr;
    if (button == leftButton) {
        if (window && mouse.isLeftDown) releaseLeft(*window);
        // Cleared after the release was handled, so that glIsButton1Down is true for those who ask
        // meanwhile.
        mouse.isLeftDown = false;
        glSetAreaSelectionActive(false);
    } else if (button == middleButton) {
        if (window && mouse.isMiddleDown) releaseMiddle();
        mouse.isMiddleDown = false;
    }
    return 0;
}

int glMouseDoubleClickCB(int kit, int glWindow, int glView, int button) {
    const GlWindowRow* window = glSelectWindowRowByGlWindow(glWindow);
    if (!window) return 0;
    if (button != leftButton) {
        glMouseButtonPressCB(kit, glWindow, glView, button);
        // Has to follow the press, which clears the flag.
        mouse.isMiddleAgain = button == middleButton;
        return 0;
    }
    if (glIsStateActive()) {
        // A command gets the second press of a double click as an ordinary click, so quick picks
        // aren't lost.
        glMouseButtonPressCB(kit, glWindow, glView, button);
        return glMouseButtonReleaseCB(kit, glWindow, glView, button);
    }
    // No press has been handled for this click, so the flag is set by hand for the time of the
    // post.
    mouse.isLeftDown = true;
    glSyncActiveViewAndNotify();
    const Vector_c point = tolerate(*window).point;
    glRecordGesture("doubleclick", window->ViewNum, {point});
    glPostToSelector(window->ViewNum, FNK_EVENT_ACTIVATE, point);
    mouse.isLeftDown = false;
    return 0;
}

bool isButtonState(int state, const char* caller) {
    if (state != 0 && state != 1) logPrintf(1, "WARNING! Unknown button state (%s)\n", caller);
    return state == 0 || state == 1;
}

}  // namespace

void glRegisterViewMouseCallbacks(int kit, int interactor) {
    // Forgets a gesture under way and the view under the mouse; the next enter or motion sets the
    // view again.
    mouse = {};
    dzx_interactorsetbutton1callback(kit, interactor, glMouseButtonPressCB);
    dzx_interactorsetbutton2callback(kit, interactor, glMouseButtonReleaseCB);
    dzx_interactorsetbutton3callback(kit, interactor, glMouseDoubleClickCB);
    dzx_interactorsetwheelcallback(kit, interactor, glMouseWheelCB);
    dzx_interactorsetmotioncallback(kit, interactor, glMouseMotionCB);
    dzx_interactorsetentercallback(kit, interactor, glMouseEnterViewCB);
    dzx_interactorsetleavecallback(kit, interactor, glMouseLeaveViewCB);
    dzx_interactorsetrectanglecallback(kit, interactor, glRubberBandAnchorCB);
    dzx_interactorsetchangecallback(kit, interactor, glTolerateSnapPointShow);
    dzx_interactorsetmode(kit, interactor, GL_DRAG_NOTHING);
}

void glForgetMouseView(int view) {
    if (view != mouse.view) return;
    // Cleared before the gesture is dropped, so that nothing called from there finds the view that
    // is going.
    mouse.view = 0;
    glClearPickHits();
    dropGesture();
}

bool glResetViewInteractor() {
    // The gesture's flags go first, so the idle state doesn't begin with an area or a drag.
    glEndGesture();
    glSyncActiveViewAndNotify();
    glSetInteractionState(GL_STATE_IDLE);
    return glSetInteractor(GL_POINTER_ARROW, GL_DRAG_NOTHING);
}

void glEndGesture() {
    glSetAreaSelectionActive(false);
    mouse.isDragging = false;
    // The down point is kept and only the up point is forgotten, so a drag without an end can't
    // return the end of an earlier one.
    mouse.tolerated[1].reset();
}

void glCancelAreaSelection() {
    // The button may still be down: this makes its further motion and its release do nothing.
    mouse.isPressSeen = false;
    glRestNavigation();
}

// Returns 0 when the press and release were sent, 1 when the point or the view can't be used.
int glPickExactPoint(const char* workarea, const double point[3], int button, int keys) {
    using Input_t = fenestra::drive::PointerInput_s;
    // Copied, like the window's number below, because the pick may close the window and nothing of
    // its row may be read afterwards.
    const std::string name = workarea;
    const GlWindowRow* window = glSelectWindowRow(applGetViewNumberFromName(workarea));
    const Vector_c exact{point[0], point[1], point[2]};
    Vector_c pixel = exact;
    if (!window || !std::isfinite(exact.x + exact.y + exact.z) || !glModelPointToWindow(*window, pixel)) return 1;
    const int glWindow = window->GlWindow;
    const bool wasInside = mouse.view == window->ViewNum;
    Input_t input{Input_t::Move, dzx_roundtoint(pixel.x - 0.5), dzx_roundtoint(pixel.y - 0.5), 0, keys};
    // The pointer is moved there first, so that the view is entered and the hits come from the
    // right pixel.
    if (!fenestra::drive::Pointer(name, input) || !mouse.view) return 1;
    mouse.exactPick = exact;
    glMouseButtonPressCB(0, glWindow, 0, button);
    glMouseButtonReleaseCB(0, glWindow, 0, button);
    // Must be cleared again, or later clicks of the user would land on this point and go
    // unrecorded.
    mouse.exactPick.reset();
    input.kind = Input_t::Leave;
    // The pointer is taken out only if it wasn't in this view before.
    if (!wasInside) fenestra::drive::Pointer(name, input);
    return 0;
}

std::optional<fenestra::drive::Pixel_s> glFindPixel(const std::string& workarea, const fenestra::drive::ModelPoint_t& at) {
    const GlWindowRow* window = glSelectWindowRow(applGetViewNumberFromName(workarea.c_str()));
    Vector_c point{at[0], at[1], at[2]};
    constexpr double farAway = 1e6;
    // Written as a negation so that NaN is refused too. The limit keeps the conversion to int in
    // range.
    if (!window || !glModelPointToWindow(*window, point) || !(std::hypot(point.x, point.y) < farAway)) return {};
    // Rounds down for pixels left of or above the window as well: -0.2 becomes -1, where a plain
    // cast would give 0.
    return fenestra::drive::Pixel_s{int(std::floor(point.x)), int(std::floor(point.y))};
}

void glRecordGesture(const char* verb, int view, std::initializer_list<Vector_c> points, int button) {
    // Such a pick comes from a caller with its own point, not from a gesture of the user.
    if (mouse.exactPick) return;
    std::vector<fenestra::drive::ModelPoint_t> plain;
    for (const Vector_c& p : points) plain.push_back({p.x, p.y, p.z});
    // Shift is 4 and Control 8, so both together are 12.
    const int keys = (glIsShiftHeld() ? 4 : 0) | (glIsControlHeld() ? 8 : 0);
    fenestra::drive::RecordGesture(verb, applGetViewFirstWindowName(view), plain, button, keys);
}

int glGetViewUnderMouse() { return mouse.view; }
bool glIsButton1Down() { return mouse.isLeftDown; }
bool glIsButton2Down() { return mouse.isMiddleDown; }
bool glIsDragActive() { return mouse.isDragging; }
bool glIsAreaSelectionActive() { return mouse.isArea; }
bool glIsAreaEnclosing() { return mouse.isArea && mouse.isAreaEnclosing; }
void glSetAreaSelectionActive(bool on) {
    mouse.isArea = on;
    // Starts as crossing; the next motion of the area decides by its direction.
    mouse.isAreaEnclosing = false;
}
void glSetPressSeen(bool on) { mouse.isPressSeen = on; }

bool glGetAreaCorners(int (&corners)[4]) {
    // Press x and y, then release x and y. They are copied even when the mouse is outside and the
    // result is false.
    std::ranges::copy(std::array{mouse.pressPixel.x, mouse.pressPixel.y, mouse.releasePixel.x, mouse.releasePixel.y}, corners);
    return mouse.view;
}

bool glGetToleratedMousePosition(int state, Vector_c& point) {
    if (!isButtonState(state, "glGetToleratedMousePosition")) return false;
    // Index 0 is where the button went down, 1 where it went up. An unset one is logged, and the
    // caller's point stays unchanged.
    if (!mouse.tolerated[state]) {
        logPrintf(1, "WARNING! Tolerated mouse %s point is not set\n", state ? "up" : "down");
        return false;
    }
    point = *mouse.tolerated[state];
    return true;
}

bool glSetToleratedMousePosition(int state, const Vector_c& point) {
    if (!isButtonState(state, "glSetToleratedMousePosition")) return false;
    mouse.tolerated[state] = point;
    return true;
}

void glSetCursorPoint(const Vector_c& point) { glSetLastToleratedPoint(point); }
Vector_c glGetCursorPoint() { return glGetLastToleratedPoint(); }
void glTellMissedPick() { mouse.hasMissed = true; }
std::optional<Vector_c> glGetExactPick() { return mouse.exactPick; }

void glPostHoverEvent(const GlWindowRow& window) {
    // The selector gets a rollover; a command only has the objects probed, and only while the
    // interaction switch is on.
    if (!glIsStateActive())
        glPostToSelector(window.ViewNum, FNK_EVENT_ROLLOVER, glGetLastToleratedPoint());
    else if (glGetInteractionSwitch())
        acmd_probe_objects(glMakeViewEvent(window.ViewNum, FNK_EVENT_ROLLOVER, glGetLastToleratedPoint()).Get(), glGetStateText().c_str());
}

bool glMouseManagerKeyPressed(int count) {
    const GlWindowRow* window = glSelectWindowRow(mouse.view);
    const auto event = window ? glBuildPickerData(*window) : std::nullopt;
    // Outside the views the manager isn't asked, and the key counts as not consumed.
    if (!event) return false;
    manager().OnKeyPressed(*event, count);
    return manager().IsEventConsumed();
}

void glMouseManagerResetCycling() { manager().ResetCycling(); }
