/*
 * Turns the kit's mouse events into selections, drags and pans, both for the model and for an open
 * drawing. Two callbacks share the work: acmd_selector_filter answers whether a drag may begin,
 * selects, and starts and finishes drags, while acmd_selector_cursor shows each step of a drag and
 * pans with the middle button. Before handling a gesture, both note whether it lies in a drawing,
 * and the snapping and feedback code reads that note instead of asking again. The start point and
 * the flags of a drag are globals here, set when it begins and read by its later events, so one
 * drag runs at a time.
 */
#include "commands/acmd_selector.h"

#include <algorithm>
#include <memory>
#include <optional>

#include "base/kit/bitmap_selector.h"
#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/undo_steps.h"
#include "commands/acmd_command_stack.h"
#include "commands/acmd_pick.h"
#include "commands/acmd_pick_commands.h"
#include "commands/model/pick_helpers.h"
#include "commands/model/user_commands.h"
#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "dialogs/frame/numeric_snap.h"
#include "dialogs/frame/status_bar.h"
#include "drawings/interactive/drag_queries.h"
#include "drawings/interactive/object_drag.h"
#include "drawings/selection/picture_tables.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "geometry/vector_math.h"
#include "lineara/pick.h"
#include "lineara/segments.h"
#include "model/components/steel_beside.h"
#include "model/copy_move/bars_in_openings.h"
#include "model/copy_move/movement.h"
#include "model/operations/copy_move.h"
#include "model/operations/view_commands.h"
#include "plana/drawings.h"
#include "plana/selected_views.h"
#include "plana/types.h"
#include "view/mouse3d/cursor_graphics.h"
#include "view/selection/model_selection.h"
#include "view/selection/operation_lists.h"
#include "view/selection/pick_state.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/windows/interaction.h"

namespace {

constexpr int middleButton = 2;
// The mask for resetting the numeric snap after a move or resize. The ortho bit is left out, so
// that reset does not name it.
constexpr int ofDrag = diaSnapAll & ~diaSnapOrtho;

struct Position_s {
    double x = 0, y = 0;
};

// The default handler. The casts carry the numbers over unchanged, so the values of acmdDrag_e and
// acmdDragKind_e must agree with those of the two grcmd enums.
bool dragInDrawing(acmdDrag_e phase, acmdDragKind_e kind, const Vector_c* start, const Vector_c* current, int view,
                   const ToleratedPoint_t* snap) {
    return grcmdDispatchMouseOperation(static_cast<grcmdMouseEvent_e>(phase), static_cast<grcmdOperationMode_e>(kind), start, current, view,
                                       snap);
}

acmdDragHandler_t dragHandler = dragInDrawing;
// The first point of the running drag, in the coordinates of the event. beginDrag sets it after
// snapping, and the steps and the end of the drag measure from it.
Position_s dragStart;
bool isDragRefused = false;  // it began with the middle button, which pans
bool hasOperation = false;   // the drawing editor moves objects by itself

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }
bool isDrawingEditor() { return plana().GetEditorMode() == drawings::EDITOR_DRAWING; }

// An event without points gives 0, 0 instead of reading its arrays, so callers that need a real
// position must check the count themselves.
Position_s firstOf(const fnk_event_t& event) { return event.count > 0 ? Position_s{event.x[0], event.y[0]} : Position_s(); }

// With two points this is index 1, the pointer during a drag; with one point it equals firstOf.
Position_s lastOf(const fnk_event_t& event) {
    return event.count > 0 ? Position_s{event.x[event.count - 1], event.y[event.count - 1]} : Position_s();
}

void announceDrag(bool isRunning) { diaNumericSnapSetFieldStates(isRunning, plana().GetEditorMode()); }

}  // namespace

// Null brings back the default, so dragHandler is never null and is called without a check.
void acmd_set_drawing_drag_handler(acmdDragHandler_t handler) { dragHandler = handler ? handler : dragInDrawing; }

// World 9 counts as the model and world 10 as a drawing. Call this before anything that reads
// acmd_is_drawing_input for the same event.
void acmd_set_drawing_input_by_event(const fnk_event_t& event) { acmd_set_drawing_input(acmd_world_at_position(event) >= 10); }

// Snaps one point of the event and writes the result back into the event's own coordinate arrays,
// even though the event is const: only the pointers are constant, not what they point to. Callers
// rely on this, since firstOf and lastOf then return the snapped position. When it returns false,
// the point and the event's coordinates are unchanged.
bool acmd_snap_event(const fnk_event_t& event, int index, const acmd_snap_options_t& options, Vector_c& point, ToleratedPoint_t& snap) {
    // Without isForced, nothing is snapped while the snap mode is off. The drags below that ask
    // only for isFree then go on with the raw pointer position.
    if (!event.world || index >= event.count || !(options.isForced || IsSnapModeActive())) return false;
    if (!(options.isFree ? acmd_snap_free_position : acmd_snap_position)(nullptr, event, index, snap)) return false;
    const int world = acmd_world_at_position(event, index);
    if (options.isCompleted) acmd_complete_position(world, snap.point);
    point = snap.point;
    // The snapped point is in model coordinates, but the event holds what the view shows: local
    // coordinates of a model view, or sheet coordinates in a drawing. If neither conversion is
    // available, the model coordinates are written as they are.
    Vector_c shown = point;
    if (!acmd_is_drawing_input()) {
        if (geoTransformation_t system; applGetViewDisplayTransformation(world, system))
            shown = geometry::TransformPoint(system.toLocal, point);
    } else if (const drawings::ViewScope view(world); view) {
        shown = plana().GroupToSheet(plana().ProjectPoint(point));
    }
    event.x[index] = shown.x;
    event.y[index] = shown.y;
    return true;
}

// The pick is recorded whether or not it snapped. If it did not, the point that the caller passed
// in is what goes on the stack.
bool acmd_snap_event_and_record_pick(const fnk_event_t& event, int index, const acmd_snap_options_t& options, Vector_c& point) {
    ToleratedPoint_t snap;
    const bool isSnapped = acmd_snap_event(event, index, options, point, snap);
    acmd_stack_add_pick(point, 1);
    return isSnapped;
}

// --- What a drag shows ---------------------------------------------------------------------------

namespace {

acmd_cursor_t feedback;  // a rubber band from the start
// Set only once the start point has been added. If snapping the start fails, the flag stays false
// and the next step tries again.
bool isFeedbackShown = false;

void beginFeedback(const fnk_event_t& event) {
    feedback.world = acmd_world_at_position(event);
    const Position_s start = firstOf(event);
    // The raw start serves as a fallback in a drawing: it is replaced by the model point behind it
    // only if the view can be entered. In the model a start that cannot be snapped gives no rubber
    // band.
    ToleratedPoint_t snap{.point = {start.x, start.y, 0}};
    if (!acmd_is_drawing_input()) {
        if (!acmd_snap_free_position(nullptr, event, 0, snap)) return;
    } else if (const drawings::ViewScope view(feedback.world); view) {
        snap.point = plana().UnprojectPoint(plana().SheetToGroup(snap.point));
    }
    acmd_cursor_add_point(feedback, snap.point);
    isFeedbackShown = true;
}

void endFeedback() {
    acmd_cursor_clear(feedback);
    model::Model_i::Get()->EndCursorFeedback();
    isFeedbackShown = false;
}

// An event without points ends the feedback, and one with a single point has no start yet, so the
// next event with two points begins the band anew.
void acmd_drag_feedback(const fnk_event_t& event) {
    if (event.count < 1) return endFeedback();
    if (event.count < 2)
        isFeedbackShown = false;
    else if (!isFeedbackShown)
        beginFeedback(event);
    acmd_cursor_set_last_event(event);
    const Position_s pointer = lastOf(event);
    // Works on a copy reduced to one point, the snapped cursor, so the event of the caller keeps
    // both its start and its pointer.
    acmd_event_t at(event);
    at.x = {acmd_get_snap_cursor_x(pointer.x)};
    at.y = {acmd_get_snap_cursor_y(pointer.y)};
    acmd_cursor_move(feedback, at.Get(), true);
}

// True also outside the drawing editor, whose objects nobody moves step by step.
bool acmd_drawing_drag_step(const fnk_event_t& event, acmdDrag_e phase, acmdDragKind_e kind, const ToleratedPoint_t* snap) {
    if (!isDrawingEditor()) return true;
    if (!qzAssert(event.x && event.y, "Reason.x && Reason.y")) return false;
    const int view = acmd_world_at_position(event);
    // Done at the beginning only; the later steps keep the cursor in the view where the drag
    // started.
    if (phase == ACMD_DRAG_BEGIN) model::Model_i::Get()->SetCursorView(view);
    const Position_s pointer = lastOf(event);
    // The start comes from dragStart and not from the event, so beginDrag must have set it before
    // it sends the first phase.
    const Vector_c start{dragStart.x, dragStart.y, 0}, current{acmd_get_snap_cursor_x(pointer.x), acmd_get_snap_cursor_y(pointer.y), 0};
    return dragHandler(phase, kind, &start, &current, view, snap);
}

// --- Selecting -----------------------------------------------------------------------------------

class WaitCursor_c {
public:
    // Bound to a scope, so that the early returns of the selecting functions also switch the wait
    // cursor off.
    WaitCursor_c() { das_setwaitcursor(1); }
    ~WaitCursor_c() { das_setwaitcursor(0); }
    // A copy would switch the wait cursor off when it goes, while the first object still needs it.
    WaitCursor_c(const WaitCursor_c&) = delete;
    WaitCursor_c& operator=(const WaitCursor_c&) = delete;
};

bool isAltHeld() { return tools::getasynckeystate(18); }
// Ten pixels in the units of the work area, so that the reach on the screen is the same at any
// zoom: a pixel size of 2.5 gives 25.
double pickTolerance(const fnk_event_t& event) { return 10 * selt_get_workarea_pixel_size(event.workarea); }

void selectInModel(const fnk_event_t& event) {
    const Position_s first = firstOf(event), last = lastOf(event);
    selt_model_select(event.world, event.workarea, event.type, first.x, first.y, last.x, last.y);
}

// While a drawing is open, menus and properties are its own.
bool isInModelBesideDrawing() {
    const bool isBeside = isDrawingEditor() && !acmd_is_drawing_input();
    if (isBeside) msgShowInfo("info", "drawing_is_open");
    return isBeside;
}

// Tries the targets in a fixed order: symbols and hatches of a selection window first, then the
// model or the drawing. The first two tests have effects of their own, and the hatch is asked only
// if no symbol was hit.
void selectAtPoint(const fnk_event_t& event) {
    const bool isActivated = event.type == FNK_EVENT_ACTIVATE;
    // Optional, because an activation over a 3-D view goes without the wait cursor; held out here
    // so that it lasts until the function returns.
    std::optional<WaitCursor_c> wait;
    if (!isActivated || !glIsMouseOverGlView()) wait.emplace();
    const Position_s at = firstOf(event);
    if (gr_select_symbol_at(event.world, event.workarea, at.x, at.y) || gr_hatch_area_clicked(event.workarea, at.x, at.y)) {
        if (isActivated) daw_deleteworkarea(std::string(event.workarea).c_str());  // chosen
    } else if (isInModelBesideDrawing()) {
        return;
    } else if (!isDrawingEditor()) {
        selectInModel(event);
    } else if (grseUISelector_c* selector = grseUISelector_ci::Instance()) {
        selector->SelectAtPoint(acmd_world_at_position(event), {at.x, at.y}, isActivated, event.type == FNK_EVENT_EXTEND,
                                event.type == FNK_EVENT_TOGGLE, false, pickTolerance(event), isAltHeld());
    }
    diaSetSelectedCountStatus(0);
}

void selectInArea(const fnk_event_t& event) {
    const WaitCursor_c wait;
    if (isInModelBesideDrawing()) return;
    if (!isDrawingEditor()) {
        selectInModel(event);
    } else if (grseUISelector_c* selector = grseUISelector_ci::Instance()) {
        const Position_s first = firstOf(event), last = lastOf(event);
        // A toggle sets both flags, an extend only the first and a plain selection neither.
        // SelectAtPoint above differs: there a toggle leaves the extend flag false.
        selector->SelectInArea(acmd_world_at_position(event), {first.x, first.y, 0, last.x, last.y, 0}, event.type != FNK_EVENT_MULTISELECT,
                               event.type == FNK_EVENT_MULTITOGGLE, pickTolerance(event), isAltHeld());
    }
    diaSetSelectedCountStatus(0);
}

// --- Dragging ------------------------------------------------------------------------------------

// A drag of a handle begins exactly in its middle.
void centreOnHandle(const fnk_event_t& event) {
    drSelection_t selected;
    grseGetSelectedItems(selected);
    dxkwindow_s* window = selected.empty() || event.count < 1 ? nullptr : kit_daw_getworkareapointer(event.workarea);
    if (!window) return;
    // Starts a pick whose hits the loop below fetches one at a time, until ziv_p_nextpic returns
    // -1.
    dxp_pick_window(window, nullptr, 0, event.x[0], event.y[0], pickTolerance(event));
    int kind, pickId;
    dxksegment_s* segment;
    for (double distance; ziv_p_nextpic(&kind, &pickId, &segment, &distance) != -1;) {
        const int owner = dxs_getsegmentpickid(segment);
        // Only handles of the object selected last count. A hit whose pick id equals its owner is
        // the object itself and is passed over.
        if (owner != selected.back().id || pickId == owner) continue;
        double box[4];
        if (dxs_getsegmentboundingbox(segment, &box[0], &box[1], &box[2], &box[3]) != 0) return;
        // A box from 10, 20 to 14, 26 gives 12, 23. It is written into the event's array, so the
        // caller sees the new start.
        event.x[0] = (box[0] + box[2]) / 2;
        event.y[0] = (box[1] + box[3]) / 2;
        return;
    }
}

// Answers the kit's question whether a drag may begin: true when not.
bool refusesDrag(const fnk_event_t& event) {
    // Let through so that the pan can run in acmd_selector_cursor; beginDrag then marks the drag
    // as refused and moves nothing.
    if (event.button == middleButton) return false;
    const bool isMove = event.type == FNK_EVENT_QUERYMOVE, isRotation = event.type == FNK_EVENT_QUERYROTATE;
    const Position_s at = firstOf(event);
    // Asked with the position as picked, which was read before centreOnHandle may shift it.
    const bool isPossible = (isMove ? grcmdQueryMove : grcmdQueryResizeOrRotate)(event.world, event.workarea, at.x, at.y);
    if (isMove && acmd_is_drawing_input()) centreOnHandle(event);
    if (!isPossible) return true;
    Vector_c point;
    ToleratedPoint_t snap;
    // In a drawing the start counts as snapped without trying. In the model the snap is forced, so
    // a move or resize whose start finds no point is refused.
    const bool isSnapped = acmd_is_drawing_input() || acmd_snap_event(event, 0, {.isCompleted = !isMove, .isForced = true}, point, snap);
    // A rotation needs no snapped start and is not announced to the numeric snap, which is why
    // endDrag leaves the announcement out for it too.
    if (isRotation) return false;
    if (isSnapped) announceDrag(true);
    return !isSnapped;
}

void beginDrag(const fnk_event_t& event, acmdDragKind_e kind) {
    // Kept until the next drag begins or a cancel clears it, so that endDrag also ignores this
    // one.
    isDragRefused = event.button == middleButton;
    if (isDragRefused) return;
    if (kind == ACMD_DRAG_MOVE) acmd_forget_last_pick_point();
    Vector_c point;
    ToleratedPoint_t snap;
    acmd_snap_event(event, 0, {.isCompleted = true, .isFree = true}, point, snap);
    // Read only after the snap above, which has moved the event's first point; taken earlier, the
    // drag would start at the raw pointer position.
    dragStart = firstOf(event);
    const bool isAccepted = acmd_drawing_drag_step(event, ACMD_DRAG_BEGIN, kind, &snap);
    // isAccepted is also true outside the drawing editor, so the editor has to be tested as well.
    hasOperation = isAccepted && isDrawingEditor();
    if (isAccepted || kind != ACMD_DRAG_MOVE) endFeedback();
    if (kind != ACMD_DRAG_MOVE) sel_notify_listeners();
}

void endDragInDrawing(const fnk_event_t& event, acmdDragKind_e kind) {
    // Comes before the selection is read, so the list below is the one that the editor's own
    // operation leaves behind.
    dragHandler(ACMD_DRAG_END, kind, nullptr, nullptr, 0, nullptr);
    drSelection_t selected;
    grseGetSelectedItems(selected);
    drawings::leaveToViews(selected);
    if (hasOperation && kind != ACMD_DRAG_ROTATE)  // which has stored some; copies are made here
        std::erase_if(selected, [kind](const drSelected_s& item) {
            const bool isLeft = item.type == GR_O_DIMENSION || item.type == GR_O_DIM_SET || item.type == GR_O_PLUGIN;
            return kind == ACMD_DRAG_MOVE ? !isLeft : item.type == GR_O_GRAPHIC_OBJECT;
        });
    hasOperation = false;
    const int view = acmd_world_at_position(event);
    // The scope lasts for the whole block, since both the conversions and the calls that change
    // the objects work in this view. With nothing left selected, only the update and the
    // highlighting remain.
    if (const drawings::ViewScope scope(view); !selected.empty()) {
        const auto toView = [](Position_s p) { return plana().UnprojectPoint(plana().SheetToGroup({p.x, p.y, 0})); };
        const Vector_c from = toView(dragStart), to = toView(lastOf(event));
        if (kind == ACMD_DRAG_MOVE) plana().MoveDragged(from, to, view, selected);
        if (kind == ACMD_DRAG_RESIZE) plana().ResizeDragged(from, to, view, selected);
        if (kind == ACMD_DRAG_ROTATE) plana().RotateDragged(from, to, view, selected);
    }
    plana().Update();
    grseHighlightSelection();
}

void endDragInModel(const fnk_event_t& event, acmdDragKind_e kind) {
    const Position_s end = lastOf(event);
    if (kind == ACMD_DRAG_MOVE) {
        // A move returns at once and so does not reach the cmdCloseUndoStep at the end, which
        // serves rotation and resizing.
        cmdMoveByDrag(event.world, event.workarea, dragStart.x, dragStart.y, end.x, end.y);
        return;
    }
    if (kind == ACMD_DRAG_ROTATE) {
        acmd_drag_move_selected_objects(event.world, event.workarea, dragStart.x, dragStart.y, end.x, end.y);
    } else {
        std::vector<int> ids, subIds, types;
        const std::vector<int> selectable = selt_get_selectable_types();
        const int count = selt_get_selected_arrays(ids, subIds, types);
        // These are built from the selected rows before the loop changes any object, and their
        // Tell calls follow it. Moving either across the loop would give them the wrong state to
        // compare or report.
        const cmdBarsInOpenings_c barsInOpenings(sel_get_selected_rows());
        const cmdBarsOfParts_c barsOfParts(sel_get_selected_rows());
        const cmdChangedBars_c bars(sel_get_selected_rows());
        const cmdSteelBeside_c steel(cmdPartsOf(sel_get_selected_rows()), cmdSteelBeside_c::RESHAPED);
        cmdNoteContacts(sel_get_selected_rows());
        for (int i = 0; i < count; ++i)
            if (subIds[i] && std::ranges::count(selectable, types[i]))
                acmd_drag_move_object(event.world, event.workarea, dragStart.x, dragStart.y, end.x, end.y, ids[i], subIds[i]);
        barsInOpenings.Tell();
        barsOfParts.Tell();
        bars.Tell();
        steel.Tell();
    }
    cmdCloseUndoStep();
}

// The end point is snapped first, because endDragInDrawing and endDragInModel read it back from
// the event through lastOf.
void endDrag(const fnk_event_t& event, acmdDragKind_e kind) {
    if (isDragRefused) return;
    if (event.count > 0 && !glIsMouseOverGlView()) {  // 3-D views have snapped it; the kit has told the cursor in a copy
        Vector_c point;
        ToleratedPoint_t snap;
        acmd_snap_event(event, event.count - 1, {.isCompleted = true, .isFree = true}, point, snap);
    }
    (isDrawingEditor() ? endDragInDrawing : endDragInModel)(event, kind);
    if (kind == ACMD_DRAG_MOVE) sel_notify_listeners();
    if (kind != ACMD_DRAG_ROTATE) {
        announceDrag(false);
        diaNumericSnapResetValues(ofDrag, plana().GetEditorMode());
    }
    if (kind != ACMD_DRAG_RESIZE) glRefreshDimensionCursors();
}

// --- The callbacks -------------------------------------------------------------------------------

// 1: the event is dealt with.
int handleGesture(const fnk_event_t& event) {
    // Must come first: selecting, refusing and beginning a drag all depend on this state, which
    // would otherwise be that of an earlier event.
    acmd_set_drawing_input_by_event(event);
    switch (event.type) {
        case FNK_EVENT_EXPOSE: return 0;
        case FNK_EVENT_CANCEL:
            // A cancelled middle-button drag only has its flag cleared, as it showed no feedback
            // from here.
            if (!std::exchange(isDragRefused, false)) endFeedback();
            return 0;
        case FNK_EVENT_SELECT:
        case FNK_EVENT_EXTEND:
        case FNK_EVENT_TOGGLE:
        case FNK_EVENT_ACTIVATE: selectAtPoint(event); return 0;
        case FNK_EVENT_MULTISELECT:
        case FNK_EVENT_MULTIEXTEND:
        case FNK_EVENT_MULTITOGGLE: selectInArea(event); return 0;
        case FNK_EVENT_QUERYMOVE:
        case FNK_EVENT_QUERYRESIZE:
        // Refusal becomes 1, dealt with, which acmd_selector_filter turns into 0; a drag that may
        // begin gives 1 there.
        case FNK_EVENT_QUERYROTATE: return refusesDrag(event);
        case FNK_EVENT_STARTMOVE: beginDrag(event, ACMD_DRAG_MOVE); return 1;
        case FNK_EVENT_STARTRESIZE: beginDrag(event, ACMD_DRAG_RESIZE); return 1;
        case FNK_EVENT_STARTROTATE: beginDrag(event, ACMD_DRAG_ROTATE); return 1;
        case FNK_EVENT_MOVE: endDrag(event, ACMD_DRAG_MOVE); return 0;
        case FNK_EVENT_RESIZE: endDrag(event, ACMD_DRAG_RESIZE); return 0;
        case FNK_EVENT_ROTATE: endDrag(event, ACMD_DRAG_ROTATE); return 0;
        case FNK_EVENT_MIDDLEDOUBLE:
            if (acmd_is_double_start("MiddleButtonDoubleClick", "") &&
                optOptions_c::Get().GetBool("QZ_ENABLE_MIDDLE_BUTTON_DOUBLE_CLICK_ZOOM_ORIGINAL"))
                acmd_zoom_original();
            return 0;
        case FNK_EVENT_ROLLOVER:
            if (isDrawingEditor()) return 0;
            selectInModel(event);
            return 0;
    }
    // Reached only by types without a case above; they are logged and otherwise count as not dealt
    // with.
    logPrintf(1, "Warning: Unhandled event %d '%s' (selector_filter)\n", event.type, acmd_event_name(event.type));
    return 0;
}

// isInView has a meaning only while isRunning is true, since beginPan leaves it as it was for
// other buttons.
struct Pan_s {
    bool isRunning = false, isInView = false;
} pan;

void beginPan(const fnk_event_t& event) {
    pan.isRunning = event.button == middleButton;
    if (!pan.isRunning) return;
    int inView = 0;
    kit_dam_getcheckvalue("middle_button_pan", &inView);
    // A resize gesture reverses the setting. With the check value 1, a move pans in the view and a
    // resize does not; with 0 it is the other way round.
    pan.isInView = (inView != 0) != (event.type == FNK_EVENT_STARTRESIZE);
    if (pan.isInView) dau_setinpan(1);
}

void endPan(const fnk_event_t& event) {
    if (pan.isInView) dau_setinpan(0);
    cmd_scroll_or_pan(&event, "STOP");
    pan.isRunning = false;
}

// The cursor position and last event are stored before the snap, so they start from the raw
// pointer. The snap then rewrites point 1 of the event, which the step and the feedback read as
// their current position. An event with fewer than two points is not snapped.
void stepDrag(const fnk_event_t& event, acmdDragKind_e kind, bool isEnd) {
    const Position_s pointer = lastOf(event);
    acmd_set_cursor_x(pointer.x);
    acmd_set_cursor_y(pointer.y);
    acmd_cursor_set_last_event(event);
    Vector_c point;
    ToleratedPoint_t snap;
    acmd_snap_event(event, 1, {.isCompleted = true, .isFree = true}, point, snap);
    if (isEnd)
        endFeedback();
    else if (acmd_drawing_drag_step(event, ACMD_DRAG_STEP, kind, &snap))
        acmd_drag_feedback(event);
}

}  // namespace

int acmd_selector_filter(const fnk_event_t* event, const char* parameter) {
    if (!event) return 1;
    // Both handlers return nonzero for an event they have dealt with, and the kit gets the
    // opposite: STARTMOVE gives 1 inside and 0 here, while a selection gives 0 inside and 1 here.
    return !(IsKitBitmapSelectorWorkArea(event->workarea) ? KitBitmapSelectorHandleEvent(event, parameter) : handleGesture(*event));
}

int acmd_selector_cursor(const fnk_event_t* event, const char*) {
    if (!event) return 0;
    acmd_set_drawing_input_by_event(*event);
    // A running pan takes every step and the end for itself, so that no drag step reaches the
    // drawing editor or the rubber band meanwhile.
    const auto step = [&](acmdDragKind_e kind, bool isEnd) {
        if (!pan.isRunning)
            stepDrag(*event, kind, isEnd);
        else if (isEnd)
            endPan(*event);
        else
            cmd_scroll_or_pan(event, "");
        return 0;
    };
    switch (event->type) {
        case FNK_EVENT_CANCEL:
            // Cancelling a pan stops here; the drag handler is not told, because no drag was begun
            // for it.
            if (pan.isRunning) {
                endPan(*event);
                return 0;
            }
            if (isDrawingEditor()) dragHandler(ACMD_DRAG_CANCEL, ACMD_DRAG_MOVE, nullptr, nullptr, 0, nullptr);
            endFeedback();
            return 0;
        case FNK_EVENT_STARTMOVE:
        case FNK_EVENT_STARTRESIZE:
        case FNK_EVENT_STARTROTATE: beginPan(*event); return 1;
        case FNK_EVENT_INMOVE: return step(ACMD_DRAG_MOVE, false);
        case FNK_EVENT_INRESIZE: return step(ACMD_DRAG_RESIZE, false);
        case FNK_EVENT_INROTATE: return step(ACMD_DRAG_ROTATE, false);
        case FNK_EVENT_MOVE: return step(ACMD_DRAG_MOVE, true);
        case FNK_EVENT_RESIZE: return step(ACMD_DRAG_RESIZE, true);
        case FNK_EVENT_ROTATE: return step(ACMD_DRAG_ROTATE, true);
    }
    return 0;
}

DA_CALLBACK(acmd_selector_filter);
DA_CALLBACK(acmd_selector_cursor);
