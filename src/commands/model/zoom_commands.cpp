// States of commands that zoom, pan, turn and fly through views. The work-area tools (view/world/work_area_zoom.h) do the work.

#include <cstring>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "commands/model/picks.h"
#include "commands/model/user_commands.h"
#include "fundora/process.h"
#include "geometry/current_system.h"
#include "view/table/view_table.h"
#include "view/windows/interaction.h"
#include "view/windows/view_camera.h"
#include "view/windows/view_windows.h"
#include "view/world/current_world.h"
#include "view/world/work_area_zoom.h"

// What was clicked or dragged. The dialog kit makes one of zeros for each zoom command.
struct acmd_zoom_context_t {
    // takeArea sets it to 0, 1 or 2, and the zoom steps do nothing at 0.
    int count;  // of points: 1 clicked, 2 corners of a rectangle
    double x[2], y[2];
    char workarea[128], magnifier[128];
    int isContinuous;

    waPoint_t Point(int i) const { return {{x[i], y[i], 0}, workarea}; }
};

namespace {

using Zoom_t = acmd_zoom_context_t;

constexpr int accepted = 0, refused = -1;
constexpr int plane = 1, zoomWindow = 4;  // wrld_get_workarea_kind

// Makes a null text an empty one, so that the comparisons below need no check of their own.
std::string_view textOf(const char* text) { return text ? text : ""; }

// Copies at most N - 1 characters, 127 for the names above, and clears what is left of them after
// a shorter text. The last byte is never written, so the array must already end in a zero, as a
// zeroed context does.
template <size_t N>
void keep(char (&name)[N], const char* text) {
    std::strncpy(name, text ? text : "", N - 1);
}

// --- What is zoomed ------------------------------------------------------------------------------

int acmdBeginZoom(void*, Zoom_t* zoom) {
    if (zoom) *zoom = {};
    return 0;
}

int acmdZoomInit(void*, Zoom_t* zoom) {
    // The flag has to outlive the clearing: acmdSetContinuousFlag may have set it before this
    // step, and acmdSetContinuous reads it later.
    const int isContinuous = zoom ? zoom->isContinuous : 0;
    if (zoom) {
        *zoom = {};
        zoom->isContinuous = isContinuous;
    }
    return 0;
}

// Keeps only the name of the work area. A refused event leaves the context as it was.
int takeView(Zoom_t* zoom, const fnk_event_t* event) {
    if (!zoom || !event || !event->workarea) return refused;
    keep(zoom->workarea, event->workarea);
    return accepted;
}

// Keeps the work area and the points. The work area is stored before the points are judged, so it
// has changed even when the event is then refused for its type.
int takeArea(Zoom_t* zoom, const fnk_event_t* event) {
    if (takeView(zoom, event) == refused) return refused;
    // A drag gives 2, a click 1 and any other event 0, which is refused below.
    zoom->count = event->type == FNK_EVENT_DRAG1 ? 2 : event->type == FNK_EVENT_CLICK1;
    // An event with fewer points than its type needs counts as none: a drag that brings 1 point
    // ends at 0 instead of reading a missing corner.
    if (zoom->count > event->count) zoom->count = 0;
    for (int i = 0; i < zoom->count; ++i) {
        zoom->x[i] = event->x[i];
        zoom->y[i] = event->y[i];
    }
    return zoom->count ? accepted : refused;
}

int acmdZoomInputCB(void*, Zoom_t* zoom, const fnk_event_t* event) { return takeArea(zoom, event); }
int acmdPickZoomInputCB(void*, Zoom_t* zoom, const fnk_event_t* event) { return takeView(zoom, event); }

// Lets takeArea and takeView serve picks in 3-D views too, by turning the pick description into
// the event they expect. The event lives only during the call, so a taker must copy what it needs,
// as both do.
template <auto take>
int takeFrom3dView(void*, Zoom_t* zoom) {
    acmd_event_t pick;
    glGetPickDescription(pick);
    const fnk_event_t event = pick.Get();
    return take(zoom, &event);
}

int acmdSetContinuousFlag(void*, Zoom_t* zoom) {
    if (zoom) zoom->isContinuous = 1;
    return 0;
}

int acmdSetContinuous(void*, const Zoom_t* zoom, const char* parameter) {
    if (!zoom || !parameter) return 0;
    // The comparison and the flag are joined before the choice, so either one selects the
    // continuous case; with neither, null is set. A null parameter has already returned and leaves
    // the case untouched, whatever the flag says.
    kit_das_settransitioncase(textOf(parameter) == "CONTINUOUS" || zoom->isContinuous ? "CONTINUOUS" : nullptr);
    return 0;
}

// --- Zooming -------------------------------------------------------------------------------------

template <auto area, auto point>
int zoomBy(void*, const Zoom_t* zoom) {
    if (!zoom || !zoom->count) return 0;
    // Both points are built even for a click, where the point function is meant for the first
    // alone.
    const waPoint_t points[] = {zoom->Point(0), zoom->Point(1)};
    zoom->count == 2 ? area(points) : point(points);
    return 0;
}

constexpr auto acmdZoomIn = zoomBy<waZoomAreaIn, waZoomIn>;
constexpr auto acmdZoomOut = zoomBy<waZoomAreaOut, waZoomOut>;
// Differs from zooming in only for a click; a rectangle is handled the same way.
constexpr auto acmdZoomCenter = zoomBy<waZoomAreaIn, waZoomCenter>;

int acmdZoomCreateWindow(void*, const Zoom_t* zoom) {
    if (!zoom || !zoom->count) return 0;
    // The kind is a set of bits, so a zoom window, 1 + 4 = 5, passes here as well as a plain plane
    // view.
    if (!(wrld_get_workarea_kind(zoom->workarea) & plane)) {
        acmd_interrupt();
        msgShowInfo("info", "zoom_windows_need_2d_view");
        return 0;
    }
    // Must live until the call below has returned, as its address is passed. Null there means a
    // click, without a second corner.
    const waPoint_t second = zoom->Point(1);
    waZoomNewWindow(zoom->Point(0), zoom->count == 2 ? &second : nullptr);
    return 0;
}

// Shared by the command that picks a view and the one that takes the current frame. An action
// other than these three does nothing, and only MAGNIFIER needs the context.
void doZoomAction(const char* workarea, std::string_view action, Zoom_t* zoom) {
    if (action == "MAGNIFIER" && zoom) keep(zoom->magnifier, workarea);
    if (action == "PREVIOUS") waZoomPrevious(workarea);
    if (action == "ORIGINAL") waZoomOriginal(workarea);
}

int acmdHandleZoomAction(void*, Zoom_t* zoom, const char* action) {
    if (!zoom) return 0;
    // Stricter than the test for a new window: both bits and no others must be set, so kind 5
    // passes and 1 or 4 is refused.
    if (textOf(action) == "MAGNIFIER" && wrld_get_workarea_kind(zoom->workarea) != (plane | zoomWindow)) {
        acmd_interrupt();
        msgShowInfo("info", "magnifier_needs_zoom_window");
        return 0;
    }
    doZoomAction(zoom->workarea, textOf(action), zoom);
    return 0;
}

const char* currentView() {  // null when another frame is current
    const char* frame = daf_getcurrentframe();
    // Only the start of the frame's name decides. Without a frame the text is empty, matches
    // neither word and gives null.
    return textOf(frame).starts_with("View") || textOf(frame).starts_with("Zoom") ? frame : nullptr;
}

// Acts at once on the current frame if it is a view, without a work area from an event. Otherwise
// nothing is done and the transition case becomes NORMAL.
int acmdCheckFrameType(void*, Zoom_t* zoom, const char* action) {
    const char* view = currentView();
    if (view) doZoomAction(view, textOf(action), zoom);
    kit_das_settransitioncase(view ? nullptr : "NORMAL");
    return 0;
}

int acmdMagnifierDrawerCB(void*, const Zoom_t* zoom, const fnk_event_t* event) {
    // An event without points has no position to follow, and x[0] is read below.
    if (!zoom || !event || !event->count) return 0;
    if (event->type != FNK_EVENT_HIDE && event->type != FNK_EVENT_SHOW && event->type != FNK_EVENT_CANCEL)
        waMagnifierFollow(zoom->magnifier, {{event->x[0], event->y[0], 0}, event->workarea});
    return 0;
}

// --- Panning -------------------------------------------------------------------------------------

int acmdPanInit() {
    // Stored before panning starts, while the view still stands where it was. With another frame
    // current there is nothing to store, but panning begins all the same.
    if (const char* view = currentView()) daw_storeprevious(view);
    dau_setinpan(1);
    return 0;
}

int acmdPanDrawerCB(void*, void*, const fnk_event_t* event, const char* action) {
    constexpr int middleButton = 4;
    // The pan command names its action; under any other action a drag pans only while the middle
    // button is down.
    if (textOf(action) == "PAN" || tools::getasynckeystate(middleButton)) waPanHandler(event, action);
    return 0;
}

// Takes back the pan state that acmdPanInit set, so a command that starts with that step has to
// end with this one.
int acmdEndZoom() {
    dau_setinpan(0);
    return 0;
}

// --- Moving through 3-D views: they take the mouse themselves ------------------------------------

int acmdSetGlFlyState() {
    // One result decides both things: whether the command goes on and which message the user gets.
    const bool canFly = glStopFly();
    if (!canFly) acmd_interrupt();
    msgShowByMode("info", canFly ? "fly_instructions" : "fly_available_in_perspective_view", msgPrompt);
    return 0;
}

int acmdSetGlRotateState() {
    glBeginPerspectiveNavigation();
    return 0;
}

int ringBell() {
    msgBell();
    return 0;
}

// The point is read before the kind of view is tested, because Clear drops the picks. In a view
// that isn't 3-D the bell rings and Spin is not called; otherwise it gets the point in global
// coordinates.
template <int (*Spin)(const Vector_c&, int)>
int spinAbout(acmd_context_t* context) {
    constexpr int in3d = 1;
    Picks_c picks(context);
    const Vector_c centre = picks.Point(1);
    const int view = wrld_get_current_world();
    if (applGetViewType(view) != in3d) {
        picks.Clear();
        return ringBell();
    }
    return picks.Do([&] { return Spin(geometry::ToGlobal(centre), view); });
}

}  // namespace

DA_CALLBACK(acmdBeginZoom);
DA_CALLBACK(acmdZoomInit);
DA_CALLBACK(acmdZoomInputCB);
DA_CALLBACK_AS(acmdZoomInputGL, takeFrom3dView<takeArea>);
DA_CALLBACK(acmdPickZoomInputCB);
DA_CALLBACK_AS(acmdPickZoomInputGL, takeFrom3dView<takeView>);
DA_CALLBACK(acmdSetContinuousFlag);
DA_CALLBACK(acmdSetContinuous);
DA_CALLBACK(acmdZoomIn);
DA_CALLBACK(acmdZoomOut);
DA_CALLBACK(acmdZoomCenter);
DA_CALLBACK(acmdZoomCreateWindow);
DA_CALLBACK(acmdHandleZoomAction);
DA_CALLBACK(acmdCheckFrameType);
DA_CALLBACK(acmdMagnifierDrawerCB);
DA_CALLBACK(acmdPanInit);
DA_CALLBACK(acmdPanDrawerCB);
DA_CALLBACK(acmdEndZoom);
DA_CALLBACK(acmdSetGlFlyState);
DA_CALLBACK(acmdSetGlRotateState);
// These three inputs share the bell: the views handle the mouse, so input that arrives here has no
// other effect.
DA_CALLBACK_AS(acmdRotateInputCB, ringBell);
DA_CALLBACK_AS(acmdFlyInputCB, ringBell);
DA_CALLBACK_AS(acmdFlyMovieInputCB, ringBell);
DA_CALLBACK_AS(acmdAutoRotate, spinAbout<glSetWorldPoint>);
DA_CALLBACK_AS(acmdDemoMode, spinAbout<glStartContinuousSpin>);
