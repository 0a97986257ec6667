/*
 * Puts points of a 3-D view into events for commands and for the selector. Both ways go through
 * one shared pick description: describe fills it with coordinates of the view's display system, it
 * is read out or a message is sent, and then it is cleared. The keys and the kind of drag choose
 * the event code.
 */
#include "view/mouse3d/view_events.h"

#include "commands/acmd_selector.h"
#include "fundora/process.h"
#include "geometry/vector_math.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/view_coordinates.h"
#include "view/table/view_table.h"
#include "view/windows/interaction.h"

namespace {

// On false the point is unchanged; view 0 counts as no view.
bool toSystemOfView(bool (*systemOf)(int, geoTransformation_t&), int view, Vector_c& point) {
    geoTransformation_t system;
    if (!view || !systemOf(view, system)) return false;
    point = geometry::TransformPoint(system.toLocal, point);
    return true;
}

// The points are copies, as they are transformed in place. If the view has no display system they
// go out as global ones.
void describe(int view, int code, Vector_c first, const Vector_c* second) {
    Vector_c last = second ? *second : first;
    toSystemOfView(applGetViewDisplayTransformation, view, first);
    toSystemOfView(applGetViewDisplayTransformation, view, last);
    // A second point counts only during a rectangle or a drag; otherwise the description says one
    // point.
    const bool hasTwo = second && (glIsAreaSelectionActive() || glIsDragActive());
    glSetPickDescription(view, 1, code, hasTwo ? 2 : 1, first.x, first.y, last.x, last.y);
}

}  // namespace

bool glPointToViewDisplayCoordinates(Vector_c& point) {
    return toSystemOfView(applGetViewDisplayTransformation, glGetViewUnderMouse(), point);
}
bool glPointToViewCoordinates(Vector_c& point) { return toSystemOfView(applGetViewTransformation, glGetViewUnderMouse(), point); }

acmd_event_t glMakeViewEvent(int view, int code, const Vector_c& first, const Vector_c* second) {
    acmd_event_t event;
    describe(view, code, first, second);
    glGetPickDescription(event);
    glClearPickDescription();
    return event;
}

bool glPostToSelector(int view, int code, const Vector_c& first, const Vector_c* second) {
    acmd_event_t copy = glMakeViewEvent(view, code, first, second);
    const fnk_event_t event = copy.Get();
    return acmd_selector_filter(&event, "");
}

// The description is cleared only after the message has been sent, so that it can be read while
// the command handles it.
void glPostToCommand(const char* message, int view, int code, const Vector_c& first, const Vector_c* second) {
    describe(view, code, first, second);
    das_sendmessage(message);
    glClearPickDescription();
}

bool glIsShiftHeld() { return tools::getasynckeystate(16); }
bool glIsControlHeld() { return tools::getasynckeystate(17); }

// A drag comes before the keys, and Control before Shift: with both held in a rectangle the code
// is FNK_EVENT_MULTITOGGLE.
int glSelectionEventCode() {
    const bool isArea = glIsAreaSelectionActive();
    if (glIsDragActive()) return glIsControlHeld() ? FNK_EVENT_ROTATE : FNK_EVENT_MOVE;
    if (glIsControlHeld()) return isArea ? FNK_EVENT_MULTITOGGLE : FNK_EVENT_TOGGLE;
    if (glIsShiftHeld()) return isArea ? FNK_EVENT_MULTIEXTEND : FNK_EVENT_EXTEND;
    return isArea ? FNK_EVENT_MULTISELECT : FNK_EVENT_SELECT;
}
