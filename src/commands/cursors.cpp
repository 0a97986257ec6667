/*
 * Keeps the cursor of the running command: its points, where the pointer snaps, and the segment
 * that shows them. Kit events enter through the callbacks at the end and pass through handleEvent,
 * which sorts them into moving, erasing and panning; a move ends in acmd_cursor_move, which finds
 * the view, snaps, completes the position and draws anew. Functions that change the points erase
 * the picture first, as it shows the old ones. lastEvent lets acmd_cursor_refresh repeat the last
 * move, and pan carries a middle-button pan from its steps to its end. Moves in 3-D views take a
 * separate path through acmd_handle_tolerated_event.
 */
#include "commands/cursors.h"

#include <algorithm>
#include <optional>
#include <string_view>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/groups.h"
#include "commands/acmd_command_stack.h"
#include "commands/acmd_pick.h"
#include "commands/acmd_pick_commands.h"
#include "commands/cursor_picture.h"
#include "commands/model/pick_helpers.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "model/operations/view_commands.h"
#include "plana/drawings.h"
#include "view/libio/pick_objects.h"
#include "view/mouse3d/cursor_graphics.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/toleration.h"
#include "view/selection/pick_state.h"
#include "view/snapping/snap_toolbar.h"
#include "view/windows/interaction.h"

namespace {

acmd_event_t lastEvent;

bool isInputParameter(std::string_view text) {
    const char* parameter = acmd_stack_get_input_parameter();
    return parameter && parameter == text;
}

}  // namespace

// --- The picture

void acmd_cursor_erase(acmd_cursor_t& cursor) {
    if (dxksegment_s* picture = cursor.picture.Take()) kit_dxs_deletesegment(picture, 1);
}

void acmd_cursor_redraw(acmd_cursor_t& cursor) {
    acmd_cursor_erase(cursor);
    if (cursor.world) cursor.picture = acmd_draw_cursor(cursor);
}

void acmd_cursor_move(acmd_cursor_t& cursor, const fnk_event_t& event, bool isPlain) {
    constexpr int firstDrawingView = 10;
    if (event.count < 1 || !event.world || !event.workarea) return;
    int world = acmd_world_at_position(event);
    const bool isDrawing = world >= firstDrawingView;
    // The view must be of the kind the input is for, drawing or model. Otherwise the cursor stays
    // as it was, picture included.
    if (!world || isDrawing != acmd_is_drawing_input()) return;
    if (isDrawing && cursor.world && !cursor.points.empty()) world = cursor.world;

    ToleratedPoint_t snap;
    const bool showsSnap = IsSnapModeActive() || (!isPlain && IsSnapSymbolDisplayOn());
    if (!isDrawing || showsSnap) {
        if (!acmd_snap_free_position(nullptr, event, 0, snap)) return;
        // With a band begun in view 12 and the pointer over view 14, world is 12 and pointedAt 14,
        // so the snapped point is converted from 14 to 12 to fit the other points.
        const int pointedAt = acmd_world_at_position(event);
        if (isDrawing && pointedAt != world) drawings::Drawings_i::Get()->ConvertPoint(pointedAt, world, snap.point);
    } else if (const drawings::ViewScope view(world); view) {
        drawings::Drawings_i& plana = *drawings::Drawings_i::Get();
        snap.point = plana.UnprojectPoint(plana.SheetToGroup({event.x[0], event.y[0], 0}));
    }
    acmd_complete_position(world, snap.point);  // as the pick will; a typed distance runs there
    cursor.world = world;
    cursor.worldName = event.world;
    cursor.workarea = event.workarea;
    cursor.snap = snap;
    cursor.isPlain = isPlain;
    acmd_cursor_redraw(cursor);
}

// --- Points

namespace {

// Changes the points of a cursor, which then is drawn again if it was.
template <class Function>
void change(acmd_cursor_t& cursor, Function function) {
    // Asked before the erasing, since afterwards nothing tells whether the cursor was shown. A
    // hidden one stays hidden.
    const bool isDrawn{cursor.picture};
    acmd_cursor_erase(cursor);
    function(cursor.points);
    if (isDrawn) acmd_cursor_redraw(cursor);
}

}  // namespace

void acmd_cursor_add_point(acmd_cursor_t& cursor, const Vector_c& point) {
    // Unlike the functions that take points away, this one leaves the cursor erased until the next
    // move or redraw.
    acmd_cursor_erase(cursor);
    cursor.points.push_back(point);
    acmd_stack_clear_last_pick_id();
}

void acmd_cursor_remove_points(acmd_cursor_t& cursor, int count) {
    // The count is held between 0 and the number of points: of 3 points, a count of 5 removes all
    // and -2 none. Otherwise the unsigned subtraction could wrap around.
    change(cursor, [&](auto& points) { points.resize(points.size() - std::clamp<size_t>(std::max(count, 0), 0, points.size())); });
}

void acmd_cursor_truncate(acmd_cursor_t& cursor, int index) {
    // With 4 points, -1 becomes 4 and the first 3 are kept. With no points it becomes 0, which
    // changes nothing below.
    if (index == -1) index = static_cast<int>(cursor.points.size());
    change(cursor, [&](auto& points) {
        // Index 3 of 5 points keeps 2. The minimum prevents an index past the end from making the
        // list longer.
        if (index > 0) points.resize(std::min<size_t>(index - 1, points.size()));
    });
}

void acmd_cursor_clear(acmd_cursor_t& cursor) {
    // The segment is deleted while the cursor still holds it; the assignment then resets the rest,
    // the view included.
    acmd_cursor_erase(cursor);
    cursor = acmd_cursor_t();
    if (glIsMouseOverGlView()) glRefreshDimensionCursors();
}

// --- Which cursor

std::string acmd_cursor_kind(const char* command) {
    static constexpr struct {
        std::string_view command, parameter, kind;  // without a parameter: any
    } kinds[] = {
#include "commands/cursor_kinds.inc"
    };
    const std::string_view name = command ? command : "";
    const char* text = das_getcommandparameter();
    const std::string_view parameter = text ? text : "";
    // The first fitting row wins and one without a parameter fits any, so in the table a row with
    // a parameter must stand before the general row of the same command.
    const auto found = std::ranges::find_if(
        kinds, [&](const auto& row) { return row.command == name && (row.parameter.empty() || row.parameter == parameter); });
    return found == std::end(kinds) ? "" : std::string(found->kind);
}

// A tolerance of 8 pixels at 0.25 units per pixel gives 2 units, in the work area of the last
// event.
double acmd_cursor_tolerance() { return selt_get_pick_tolerance() * selt_get_workarea_pixel_size(lastEvent.workarea.c_str()); }

void acmd_cursor_set_last_event(const fnk_event_t& event) { lastEvent = acmd_event_t(event); }

void acmd_cursor_refresh() {
    // A 3-D view shows its snap point itself. Elsewhere only a cursor that is drawn is moved
    // again, so that its snap is found under the new settings.
    if (glGetViewUnderMouse()) return void(glTolerateSnapPointShow(0, 0));
    const acmd_stack_frame_t* top = acmd_stack_get_top();
    acmd_cursor_t* cursor = top ? top->context->cursor.get() : nullptr;
    if (cursor && cursor->picture) acmd_cursor_move(*cursor, lastEvent.Get(), cursor->isPlain);
}

// --- Events

namespace {

constexpr int shiftKey = 16;

struct Pan_s {  // of the view, with the middle button
    bool isRunning = false, isInView = false;
} pan;

void stepPan(const fnk_event_t& event) {
    int isInView = 0;
    kit_dam_getcheckvalue("middle_button_pan", &isInView);
    // Shift reverses the option: the pan stays in the view with the option on and Shift up, or
    // with it off and Shift down.
    pan = {true, (isInView != 0) != tools::getasynckeystate(shiftKey)};
    if (pan.isInView) dau_setinpan(1);
    cmd_scroll_or_pan(&event, "");
}

void endPan(const fnk_event_t& event) {
    // Cancel and hide events come here without a pan too; then no STOP may be sent.
    if (!pan.isRunning) return;
    if (pan.isInView) dau_setinpan(0);
    cmd_scroll_or_pan(&event, "STOP");
    pan = {};
}

// What the next pick may snap to, while the cursor looks for it.
class SnapRules_c {
public:
    // Pick types and snap override are settings outside this object. What is changed here is
    // remembered, and the destructor puts back just that, whichever way the move returns.
    SnapRules_c() {
        if (isInputParameter("PICK_REFERENCE_POINT")) {
            typesBefore = io_get_pick_types();
            io_set_pick_types(acmd_parse_pick_types(acmd_stack_get_top()->state.subcommandParameter.c_str()));
            overrideBefore = diaSetCommandSnapOverride(GR_HIT_REFERENCE | GR_HIT_END);
        } else if (isInputParameter("PICK_FREE_POSITION")) {
            overrideBefore = diaSetCommandSnapOverride(GR_HIT_FREE);
        }
    }
    ~SnapRules_c() {
        if (typesBefore) io_set_pick_types(*typesBefore);
        if (overrideBefore) diaSetCommandSnapOverride(*overrideBefore);
    }
    // A copy would put the old settings back a second time, perhaps over newer ones.
    SnapRules_c(const SnapRules_c&) = delete;
    SnapRules_c& operator=(const SnapRules_c&) = delete;

private:
    std::optional<std::vector<int>> typesBefore;
    std::optional<int> overrideBefore;
};

void move(acmd_cursor_t& cursor, const fnk_event_t& event, bool isPlain) {
    if (event.count < 1) return;
    const SnapRules_c rules;
    acmd_set_cursor_x(event.x[event.count - 1]);
    acmd_set_cursor_y(event.y[event.count - 1]);
    // Snapping starts from an adjusted copy, while the position set above stays that of the
    // pointer, around which the tolerance circle is drawn.
    acmd_event_t at(event);
    at.x[0] = acmd_get_snap_cursor_x(at.x[0]);
    at.y[0] = acmd_get_snap_cursor_y(at.y[0]);
    acmd_cursor_move(cursor, at.Get(), isPlain);
}

int handleEvent(acmd_context_t* context, const fnk_event_t* event, bool isDrawing, bool isPlain = false) {
    static bool isBusy = false;
    acmd_set_drawing_input(isDrawing);
    // An event that comes in while another is being handled is dropped, so it can't change the
    // cursor halfway through a move.
    if (isBusy || !event || !context || !context->cursor) return 0;
    isBusy = true;
    acmd_cursor_set_last_event(*event);
    // A command that only allows scrolling and panning has its cursor neither moved nor erased
    // here, but a pan still runs and ends.
    const bool isShown = !isInputParameter("SCROLL_PAN_ONLY");
    switch (event->type) {
        case FNK_EVENT_DOWN1:
        case FNK_EVENT_DOWN2:
        case FNK_EVENT_DRAG1:
        case FNK_EVENT_UP1:
        case FNK_EVENT_SELECT: break;
        case FNK_EVENT_DRAG2: stepPan(*event); break;
        case FNK_EVENT_UP2: endPan(*event); break;
        case FNK_EVENT_CANCEL:
        case FNK_EVENT_HIDE:
            if (isShown) acmd_cursor_erase(*context->cursor);
            endPan(*event);
            break;
        case FNK_EVENT_SHOW:
        case FNK_EVENT_MOVE:
            if (isShown) move(*context->cursor, *event, isPlain);
            break;
        default: logPrintf(1, "Unknown reason '%s' (acmd_cursor)\n", acmd_event_name(event->type));
    }
    isBusy = false;
    return 0;
}

int acmd_cursor(acmd_context_t* context, void*, const fnk_event_t* event) { return handleEvent(context, event, false); }
int acmd_gr_cursor(acmd_context_t* context, void*, const fnk_event_t* event) { return handleEvent(context, event, true); }

int acmd_gr_copy_cursor(acmd_context_t* context, void*, const fnk_event_t* event) {
    return handleEvent(context, event, true, !isInputParameter("CURSOR_BY_COMMAND"));
}

int acmd_init_cursor(acmd_context_t* context) {
    if (context && context->cursor) acmd_cursor_clear(*context->cursor);
    return 0;
}

}  // namespace

void acmd_handle_tolerated_event(const fnk_event_t& event) {
    const bool isDrag = glIsDragActive();
    // Outside a drag only moves count, and only while a pick is awaited; otherwise the sign is
    // taken away.
    if (!isDrag && (event.type != FNK_EVENT_MOVE || isInputParameter("SCROLL_PAN_ONLY"))) return glDrawSnapSymbol(GR_HIT_TYPE_NONE);
    acmd_set_drawing_input(false);
    acmd_cursor_set_last_event(event);
    acmd_set_cursor_x(event.x[0]);
    acmd_set_cursor_y(event.y[0]);
    // The last pick is filled in before the outer call runs, and the answer tells whether there is
    // one. During a drag the reference point is left alone.
    if (Vector_c last; !isDrag) glSetSnappingReferencePoint(&last, acmd_stack_get_last_pick(last));
    const SnapRules_c rules;
    ToleratedPoint_t snap;
    if (!acmd_snap_free_position(nullptr, event, 0, snap)) return glDrawSnapSymbol(GR_HIT_TYPE_NONE);
    acmd_complete_position(acmd_world_at_position(event), snap.point);
    glSetLastToleratedPoint(snap.point);
    glSetPickedPoint(snap.point);
    glSetPickPointPair(snap.hasLine ? snap.line : nullptr);
    glDrawSnapSymbol(snap.HitType);
}

DA_CALLBACK(acmd_cursor);
DA_CALLBACK(acmd_gr_cursor);
DA_CALLBACK(acmd_gr_copy_cursor);
DA_CALLBACK(acmd_init_cursor);
