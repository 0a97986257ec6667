// Callbacks of command states that wait for a pick. 0: picked, the command goes on.

#include "commands/acmd_pick_commands.h"

#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "commands/acmd_command_stack.h"
#include "commands/acmd_pick.h"
#include "commands/drawing/input_checks.h"
#include "commands/model/pick_helpers.h"
#include "commands/model/user_commands.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/process.h"
#include "view/windows/interaction.h"

namespace {

// Windows virtual-key codes, as tools::getasynckeystate takes them.
constexpr int shiftKey = 16, controlKey = 17;

// Shared with the picks in acmd_pick.cpp through the accessors at the end. The first flag keeps
// its value from one callback to the next, so a callback that depends on it must set it; the
// second is false only during the life of an AnyView_c.
bool isDrawingInput = false, isSameViewPick = true;

// Under the modifier the point picks add to no rubber band and mostly report failure, so the
// callback returns 1 and the state waits for the real pick. Without Ctrl the modifier keeps the
// value it had.
class ReferencePick_c {  // with Ctrl the pick is only the reference of the next one
public:
    ReferencePick_c() : before(acmd_get_pick_modifier()) {
        if (tools::getasynckeystate(controlKey)) acmd_set_pick_modifier(1);
    }
    // Puts back the earlier value instead of 0, so a modifier that was set before the callback
    // survives it.
    ~ReferencePick_c() { acmd_set_pick_modifier(before); }
    ReferencePick_c(const ReferencePick_c&) = delete;
    ReferencePick_c& operator=(const ReferencePick_c&) = delete;

private:
    const int before;
};

// While one exists firstViewOf gives 0, so a pick is neither searched nor recorded in the view of
// the first one. The destructor sets true without looking at the earlier value, so two of these
// must not be nested.
class AnyView_c {  // in drawings, where two points may lie in different views
public:
    AnyView_c() { isSameViewPick = false; }
    ~AnyView_c() { isSameViewPick = true; }
    AnyView_c(const AnyView_c&) = delete;
    AnyView_c& operator=(const AnyView_c&) = delete;
};

// event shares the coordinates held by copy, so the pointer from Event() is good only while this
// object lives. In the callbacks below the temporary lasts until the end of the whole return
// expression, which covers the pick; the pointer must not be kept longer. Creating one also
// switches to model input.
class ViewPick_c {  // 3-D views send a message and leave the event behind
public:
    ViewPick_c() {
        isDrawingInput = false;
        glGetPickDescription(copy);
        event = copy.Get();
    }
    const fnk_event_t* Event() const { return &event; }

private:
    acmd_event_t copy;
    fnk_event_t event;
};

enum Where_e { InModel, InDrawing };
using Pick_t = bool (*)(acmd_context_t*, const fnk_event_t*);

// The common path of the position callbacks. Modifier and drawing flag are in place before
// pickPoint runs, since snapping and the rubber band read them. It turns the bool of the pick into
// the 0 that lets the command go on.
int pick(Where_e where, Pick_t pickPoint, acmd_context_t* context, const fnk_event_t* event) {
    const ReferencePick_c reference;
    isDrawingInput = where == InDrawing;
    msgClearPrompt();
    return pickPoint(context, event) ? 0 : 1;
}

// Without an event the pick takes the typed values, which wait in dialogs/frame/numeric_snap.h.
int takeTyped(Where_e where, Pick_t pickPoint, acmd_context_t* context) {
    // The band is erased first, because typed values move its end without a mouse event.
    if (context && context->cursor) acmd_cursor_erase(*context->cursor);
    return pick(where, pickPoint, context, nullptr);
}

// Passes the result through and names the transition on failure. A reference pick with Ctrl also
// returns 1 and so takes this transition, although its point was stored.
int orNotFound(int result) {
    if (result) kit_das_settransitioncase("POSITION_NOT_FOUND");
    return result;
}

// --- Positions -----------------------------------------------------------------------------------

int acmdCheckNextPointAlreadyAdded(acmd_context_t* context) {
    // One click on a line can bring two points. With an advanceCount of 1 the state that waits for
    // the second is passed at once through "READY" and the count falls to 0; the next time it
    // waits for a real click.
    if (context && context->advanceCount > 0) {
        --context->advanceCount;
        kit_das_settransitioncase("READY");
    }
    return 0;
}

int acmd_pick_position(acmd_context_t* context, void*, const fnk_event_t* event) { return pick(InModel, acmd_pick_point, context, event); }

int acmd_pick_free_position(acmd_context_t* context, void*, const fnk_event_t* event) {
    return pick(InModel, acmd_pick_free_point, context, event);
}

int acmd_pick_polygon_position(acmd_context_t* context, void*, const fnk_event_t* event) {
    return pick(InModel, acmd_pick_polygon_point, context, event);
}

// The core calls the polygon pick directly and not through pick(), so the Ctrl guard has to stand
// here. It must exist before the core runs, which leaves out the corner search under the modifier.
int acmd_pick_polygon_corner(acmd_context_t* context, void*, const fnk_event_t* event, const char* type) {
    const ReferencePick_c reference;
    return acmd_pick_polygon_corner_core(context, event, type);
}

// The event is passed on to the ordinary callback, so clicks in 3-D views and in others follow the
// same rules from here on.
int acmd_pick_gl_position(acmd_context_t* context) { return orNotFound(acmd_pick_position(context, nullptr, ViewPick_c().Event())); }

int acmd_pick_free_gl_position(acmd_context_t* context) {
    return orNotFound(acmd_pick_free_position(context, nullptr, ViewPick_c().Event()));
}

int acmd_pick_gl_polygon_position(acmd_context_t* context) {
    return orNotFound(acmd_pick_polygon_position(context, nullptr, ViewPick_c().Event()));
}

int acmd_pick_gl_polygon_corner(acmd_context_t* context, void*, const char* type) {
    return orNotFound(acmd_pick_polygon_corner(context, nullptr, ViewPick_c().Event(), type));
}

int acmd_get_numeric_position(acmd_context_t* context) { return takeTyped(InModel, acmd_pick_point, context); }
int acmd_get_numeric_polygon_position(acmd_context_t* context) { return takeTyped(InModel, acmd_pick_polygon_point, context); }

// --- Positions in drawings -----------------------------------------------------------------------

int acmd_gr_pick_position(acmd_context_t* context, void*, const fnk_event_t* event, const char* parameter) {
    // Shift frees the pick only in states that pass exactly "SHIFT-FREE". A null parameter is read
    // as empty text, because a string_view must not be made from null.
    const bool isFree = std::string_view(parameter ? parameter : "") == "SHIFT-FREE" && tools::getasynckeystate(shiftKey);
    return pick(InDrawing, isFree ? acmd_pick_free_point : acmd_pick_point, context, event);
}

int acmd_gr_pick_free_position(acmd_context_t* context, void*, const fnk_event_t* event) {
    return pick(InDrawing, acmd_pick_free_point, context, event);
}

int acmd_gr_pick_polygon_position(acmd_context_t* context, void*, const fnk_event_t* event) {
    return pick(InDrawing, acmd_pick_polygon_point, context, event);
}

int acmd_gr_pick_copy_position(acmd_context_t* context, void*, const fnk_event_t* event) {
    // Must be created before pick(), since the view is chosen during snapping. The second point
    // may then lie in another view than the first, and its coordinates are not converted to the
    // sheet.
    const AnyView_c anyView;
    return pick(InDrawing, acmd_pick_point, context, event);
}

int acmd_gr_pick_free_copy_position(acmd_context_t* context, void*, const fnk_event_t* event) {
    const AnyView_c anyView;
    return pick(InDrawing, acmd_pick_free_point, context, event);
}

int acmd_gr_get_numeric_position(acmd_context_t* context, void* data, const char* parameter) {
    const int result = takeTyped(InDrawing, acmd_pick_point, context);
    // The number of points is checked whatever the pick returned, but the state gets the result of
    // the pick.
    acmd_check_fo_point_number(context, data, parameter);
    return result;
}

int acmd_gr_get_numeric_copy_position(acmd_context_t* context) {
    const AnyView_c anyView;
    return takeTyped(InDrawing, acmd_pick_point, context);
}

int acmd_gr_get_numpos_and_chk_poly_closed(acmd_context_t* context) {
    const int result = takeTyped(InDrawing, acmd_pick_polygon_point, context);
    // A pick that reports failure leaves the polygon as it is, so there is no closing to look for.
    if (result == 0) acmd_check_polygon_closed(context);
    return result;
}

// Needs an event: acmd_pick_level_point returns false without one and takes no typed values.
int acmd_PickLevelPosition(acmd_context_t* context, void*, const fnk_event_t* event) {
    return pick(InDrawing, acmd_pick_level_point, context, event);
}

// --- Objects -------------------------------------------------------------------------------------

std::vector<int> typesOfMacro(bool orAny) {
    std::vector<int> types = acmd_get_pick_object_types();
    if (orAny && types.empty()) types = {1001};
    return types;
}

// The same number as typeFace in acmd_pick.cpp, where a search for it alone sends no notice of
// picked objects. The two must stay equal.
constexpr int face[] = {1010};

// Leaves the drawing flag as it is. acmd_PickObjectAndPosition relies on that: it sets the flag,
// calls this and then snaps in the drawing.
int acmd_pick_object(acmd_context_t* context, void*, const fnk_event_t* event, const char* types) {
    return acmd_pick_objects(context, event, acmd_parse_pick_types(types));
}

int acmd_pick_object_sequence(acmd_context_t* context, void*, const fnk_event_t* event, const char* types) {
    return acmd_pick_object_sequence_core(context, event, acmd_parse_pick_types(types));
}

int acmd_pick_face_or_area(acmd_context_t* context, void*, const fnk_event_t* event) {
    isDrawingInput = false;
    return acmd_pick_objects(context, event, face);
}

int acmd_macro_pick_object(acmd_context_t* context, void*, const fnk_event_t* event) {
    return acmd_pick_objects(context, event, typesOfMacro(false));
}

int acmd_macro_pick_object_sequence(acmd_context_t* context, void*, const fnk_event_t* event) {
    return acmd_pick_object_sequence_core(context, event, typesOfMacro(true));
}

int acmdPickReferencePoint(acmd_context_t* context, void*, const fnk_event_t* event, const char* types) {
    isDrawingInput = false;
    // The core returns the object's id with 0 for none, the reverse of what a callback reports, so
    // it is turned round here.
    return acmd_pick_reference_point(context, event, acmd_parse_pick_types(types)) ? 0 : 1;
}

int acmdMacroPickReferencePoint(acmd_context_t* context, void*, const fnk_event_t* event) {
    isDrawingInput = false;
    return acmd_pick_reference_point(context, event, typesOfMacro(false)) ? 0 : 1;
}

int acmd_pick_gl_object(acmd_context_t* context, void*, const char* types) {
    return orNotFound(acmd_pick_object(context, nullptr, ViewPick_c().Event(), types));
}

// Unlike the single pick, a sequence takes no "POSITION_NOT_FOUND" transition; the result alone
// tells the state to keep waiting.
int acmd_pick_gl_object_sequence(acmd_context_t* context, void*, const char* types) {
    return acmd_pick_object_sequence(context, nullptr, ViewPick_c().Event(), types);
}

int acmd_pick_gl_face_or_area(acmd_context_t* context) {
    return orNotFound(acmd_pick_face_or_area(context, nullptr, ViewPick_c().Event()));
}

int acmd_macro_pick_gl_object(acmd_context_t* context) {
    return orNotFound(acmd_macro_pick_object(context, nullptr, ViewPick_c().Event()));
}

int acmd_macro_pick_gl_object_sequence(acmd_context_t* context) {
    return acmd_macro_pick_object_sequence(context, nullptr, ViewPick_c().Event());
}

int acmdMacroPickGLReferencePoint(acmd_context_t* context) {
    return orNotFound(acmdMacroPickReferencePoint(context, nullptr, ViewPick_c().Event()));
}

// Uses the filter of the drawing selector in place of a list of types. Both failures return 8, but
// only a missing event or a drag with the second button also sets a transition.
int acmdPickObjectWithType(acmd_context_t* context, void*, const fnk_event_t* event) {
    if (!event || event->type == FNK_EVENT_DRAG2) {
        kit_das_settransitioncase("OBJECT_NOT_VALID");
        return 8;
    }
    grsePickRecord_t hit;
    if (!context || event->count < 1 || !grsePickObjectWithFilter(event->world, event->workarea, event->x[0], event->y[0], hit)) return 8;
    acmd_add_hits_as_object_item(*context, *event, {{hit.id, hit.sub, hit.point}});
    return 0;
}

// Picks the object first and then refines its position. If nothing can be snapped there, the
// object still counts, with the point that the object search gave.
int acmd_PickObjectAndPosition(acmd_context_t* context, void*, const fnk_event_t* event, const char* types) {
    const ReferencePick_c reference;
    isDrawingInput = true;
    msgClearPrompt();
    const int result = acmd_pick_object(context, nullptr, event, types);
    ToleratedPoint_t snap;
    // The event is dereferenced without a test of its own: acmd_pick_object returns 0 only with a
    // context and an event that has a position. The test of result must therefore stay first.
    if (result == 0 && acmd_snap_position(context, *event, 0, snap)) {
        if (context->cursor) acmd_cursor_add_point(*context->cursor, snap.point);
        // The snapped point also goes on the stack of picks, from which later picks take their
        // reference.
        acmd_stack_add_pick(snap.point, 1);
        if (auto& entries = context->inputs.front().entries; !entries.empty()) entries[0].point = snap.point;
    }
    return result;
}

// --- Views ---------------------------------------------------------------------------------------

int acmd_pick_view(acmd_context_t* context, void*, const fnk_event_t* event) {
    msgClearPrompt();
    const int world = context && event && event->type != FNK_EVENT_DRAG2 && event->count > 0 ? acmd_world_at_position(*event) : 0;
    if (world) acmd_context_add_view(*context, world);
    return world ? 0 : 1;
}

int acmd_pick_gl_view(acmd_context_t* context) { return orNotFound(acmd_pick_view(context, nullptr, ViewPick_c().Event())); }

}  // namespace

bool acmd_is_drawing_input() { return isDrawingInput; }
// Called by acmd_pick_polygon_corner_core, which works in the model and doesn't come through
// pick().
void acmd_set_drawing_input(bool isDrawing) { isDrawingInput = isDrawing; }
bool acmd_is_same_view_pick() { return isSameViewPick; }

DA_CALLBACK(acmdCheckNextPointAlreadyAdded);
DA_CALLBACK(acmd_pick_position);
DA_CALLBACK(acmd_pick_free_position);
DA_CALLBACK(acmd_pick_polygon_position);
DA_CALLBACK(acmd_pick_polygon_corner);
DA_CALLBACK(acmd_pick_gl_position);
DA_CALLBACK(acmd_pick_free_gl_position);
DA_CALLBACK(acmd_pick_gl_polygon_position);
DA_CALLBACK(acmd_pick_gl_polygon_corner);
DA_CALLBACK(acmd_get_numeric_position);
DA_CALLBACK(acmd_get_numeric_polygon_position);
DA_CALLBACK(acmd_gr_pick_position);
DA_CALLBACK(acmd_gr_pick_free_position);
DA_CALLBACK(acmd_gr_pick_polygon_position);
DA_CALLBACK(acmd_gr_pick_copy_position);
DA_CALLBACK(acmd_gr_pick_free_copy_position);
DA_CALLBACK(acmd_gr_get_numeric_position);
DA_CALLBACK(acmd_gr_get_numeric_copy_position);
DA_CALLBACK(acmd_gr_get_numpos_and_chk_poly_closed);
DA_CALLBACK(acmd_PickLevelPosition);
DA_CALLBACK(acmd_pick_object);
// Two callback names share one function here, so a change to acmd_pick_object reaches the states
// that use either.
DA_CALLBACK_AS(acmd_pick_object_or_area, acmd_pick_object);
DA_CALLBACK(acmd_pick_object_sequence);
DA_CALLBACK(acmd_pick_face_or_area);
DA_CALLBACK(acmd_macro_pick_object);
DA_CALLBACK(acmd_macro_pick_object_sequence);
DA_CALLBACK(acmdPickReferencePoint);
DA_CALLBACK(acmdMacroPickReferencePoint);
DA_CALLBACK(acmd_pick_gl_object);
DA_CALLBACK_AS(acmd_pick_gl_object_or_area, acmd_pick_gl_object);
DA_CALLBACK(acmd_pick_gl_object_sequence);
DA_CALLBACK(acmd_pick_gl_face_or_area);
DA_CALLBACK(acmd_macro_pick_gl_object);
DA_CALLBACK(acmd_macro_pick_gl_object_sequence);
DA_CALLBACK(acmdMacroPickGLReferencePoint);
DA_CALLBACK(acmdPickObjectWithType);
DA_CALLBACK(acmd_PickObjectAndPosition);
DA_CALLBACK(acmd_pick_view);
DA_CALLBACK(acmd_pick_gl_view);
