/*
 * Turns mouse events and typed values into inputs of the running command's context. A position
 * goes through snapPosition, which branches into a drawing path and a model path, is then
 * completed with numeric locks, and ends up in the context and its rubber band. Objects are
 * searched by type number and appended as entries of an object input. The results depend on state
 * kept elsewhere: the pick modifier, the drawing-input and same-view flags, the last pick on the
 * command stack and the numeric snap values. Callers must therefore set the drawing flag and the
 * modifier before they call a pick.
 */
#include "commands/acmd_pick.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <string>
#include <string_view>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "commands/acmd_command_stack.h"
#include "commands/acmd_pick_commands.h"
#include "commands/acmd_selector.h"
#include "commands/model/pick_helpers.h"
#include "commands/model/user_commands.h"
#include "corpa/model/model.h"
#include "dialogs/frame/numeric_snap.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "view/libio/pick_objects.h"
#include "view/libio/pick_position.h"
#include "view/manipulation/notices.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/mouse_manager.h"
#include "view/mouse3d/toleration.h"
#include "view/selection/drawing_snap.h"
#include "view/selection/highlight_sets.h"
#include "view/selection/numeric_snap.h"
#include "view/selection/object_kinds.h"
#include "view/snapping/snap_toolbar.h"
#include "view/table/application_view.h"
#include "view/table/view_table.h"
#include "view/windows/interaction.h"
#include "view/world/current_world.h"

namespace {

// Kind numbers that acmd_pick_objects treats apart: a missed corner shows no message, and a search
// for just a face or just a plane sends no notice of picked objects.
constexpr int typeFace = 1010, typePolygonCorner = 1005, typePlane = 30;
constexpr int sheet = 10;  // the world of a drawing outside its views

// Accepts a null event, so callers can test the pointer and the coordinates in one go. x[0] and
// y[0] may be read only after this or an equal check of count.
bool hasPositions(const fnk_event_t* event) { return event && event->type != FNK_EVENT_DRAG2 && event->count > 0; }

// With the pick modifier set, a point is just a reference for the next pick, so it must not become
// a corner of the band. A context without a cursor has no band to extend.
void addToRubberBand(acmd_context_t& context, const Vector_c& point) {
    if (context.cursor && !acmd_get_pick_modifier()) acmd_cursor_add_point(*context.cursor, point);
}

// The model object wins when the snap names both; the other id is the fallback, and 0 remains when
// neither is known.
int objectOf(const ToleratedPoint_t& snap) { return snap.modelObjectId ? snap.modelObjectId : snap.objectId; }

// Does nothing in a context without inputs. A finished list is not continued: addOutlineLine
// starts afresh after it, and acmd_pick_object_sequence_core opens a new input.
void finishLastInput(acmd_context_t& context) {
    if (acmd_input_t* last = context.Last()) last->isFinished = true;
}

// --- Positions -----------------------------------------------------------------------------------

bool isMeasuring() {
    // Goes by the name of the running command, so a new command whose name ends with "_dimension"
    // gets the stricter rules at once: no reach from the sheet into a view, and no point where
    // nothing was snapped.
    const std::string_view command = acmd_stack_get_command_name();
    return command.ends_with("_dimension") || command == "ail_add_dim_point";
}

// Inputs are counted from 1 here. The 0 also comes back for model input and while AnyView_c has
// switched the same-view rule off, and then each pick keeps the view it was made in.
int firstViewOf(const acmd_context_t* context) {  // in whose coordinates all picks of a command are; 0: there is none yet
    return acmd_is_drawing_input() && acmd_is_same_view_pick() && acmd_context_count(context) ? acmd_context_get_world(context, 1) : 0;
}

// Once the first pick lies on the sheet, later ones are recorded there too, even with the pointer
// over a view. snapInDrawing converts their coordinates to match, so the two must agree on this
// condition.
int worldOfPick(const acmd_context_t* context, const fnk_event_t& event) {
    return firstViewOf(context) == sheet ? sheet : acmd_world_at_position(event);
}

// Tries the finders from the most specific to the least: a line for the level command, then a
// point, then the bare position. The first hit wins, so their order decides what a click means.
bool snapInDrawing(const acmd_context_t* context, const fnk_event_t& event, int index, const Vector_c* reference, bool isFree,
                   ToleratedPoint_t& snap) {
    // Example: the first pick was on the sheet, so view is 10, and the pointer is now over view 3.
    // Then reachesOverView is true, and what is found gets converted from 3 to 10. With a first
    // pick in view 3, view is 3 and nothing is converted.
    const int view = firstViewOf(context), pointedAt = acmd_world_at_position(event, index);
    const bool reachesOverView = view == sheet && pointedAt != sheet;
    if (reachesOverView && isMeasuring()) return false;
    // The reference point is withheld when reaching over a view, because the last pick is not in
    // the coordinates in which the search takes place.
    const auto isFound = [&](auto find) {
        if (!find(event.world, event.workarea, view, event.x[index], event.y[index], reachesOverView ? nullptr : reference,
                  acmd_get_snap_skip_count(), &snap))
            return false;
        // The ends of the line are converted along with the point, since acmd_pick_point and
        // addOutlineLine take their positions from line[0] and line[1] when hasLine is set.
        for (Vector_c* point : {&snap.point, &snap.line[0], &snap.line[1]})
            if (reachesOverView) drawings::Drawings_i::Get()->ConvertPoint(pointedAt, sheet, *point);  // it was found in that view
        return true;
    };
    const bool isTellingLevel = acmd_stack_get_command_name() == std::string_view("ail_create_level");
    if (isTellingLevel && isFound(selt_get_tolerated_line)) return true;  // that of the edge, not of the pointer beside it
    if (!isFree && isFound(selt_get_tolerated_point)) return true;
    // Most of a sheet is empty: where nothing is near, the place itself counts. A dimension would tell a length that nothing has.
    return (isFree || !isMeasuring()) && isFound(selt_get_tolerated_position);
}

// In the model three sources compete: the snap, an exact pick, which overrides it, and the mouse
// manager, which may refine it. Drawings leave before the cursor adjustment and work with the raw
// event coordinates.
bool snapPosition(const acmd_context_t* context, const fnk_event_t& event, int index, bool isFree, ToleratedPoint_t& snap) {
    Vector_c last;
    const Vector_c* reference = acmd_stack_get_last_pick(last) ? &last : nullptr;
    if (acmd_is_drawing_input()) return snapInDrawing(context, event, index, reference, isFree, snap);
    const double x = acmd_get_snap_cursor_x(event.x[index]), y = acmd_get_snap_cursor_y(event.y[index]);
    const auto find = isFree ? io_pick_position_with_free_snap : io_pick_position;
    const bool isFound = find(event.world, event.workarea, x, y, reference, acmd_get_snap_skip_count(), snap);
    // An exact pick succeeds even where the snap failed. The snap result is kept only if it is a
    // point within 0.001 of the exact one, so that its object id still fits; otherwise it is reset
    // and the hit counts as free.
    if (const auto exact = glGetExactPick()) {
        if (!isFound || snap.hasLine || geometry::Distance(snap.point, *exact) > 0.001) {
            snap = ToleratedPoint_t();
            snap.HitType = GR_HIT_FREE;
        }
        snap.point = *exact;
        return true;
    }
    // Both conditions are needed to refuse the click: the toleration status must belong to the
    // view of this event, and the snap must have hit nothing but free space. A real hit is good
    // even when the view sees its plane edge-on.
    const bool isNowhere = glGetViewUnderMouse() == acmd_world_at_position(event, index) && glGetLastTolerationStatus() == GL_ON_RAY;
    const bool isOnNothing = !snap.HitType || snap.HitType & GR_HIT_FREE;
    if (!isFound || (isNowhere && isOnNothing)) return false;  // the view sees its plane from the side
    // Free picks skip this step, since it would pull the point to something near the cursor. Point
    // and kind are worked on as copies and written back only when the manager accepts them, so a
    // refusal leaves the snap as it was.
    if (glMouseManager_c* manager = isFree ? nullptr : glGetMouseManager()) {
        Vector_c point = snap.point;
        uint32_t kind = snap.HitType;
        if (manager->TolerateAtCursor(point, kind, true) && kind & 1) {
            snap.point = point;
            snap.HitType = kind;
        }
    }
    return true;
}

// Typing has no pointer to tell the view. The current one is taken if it is open or if none is
// open, else the first open one: with views 4 and 7 open and 2 current, the result is 4.
int viewOfTypedPosition() {
    const int current = wrld_get_current_world();
    const auto open = applGetOpenViewIds();
    return open.empty() || std::ranges::count(open, current) ? current : open.front();
}

int drawingViewOfTypedPosition(const acmd_context_t& context) {  // that of the first pick; the first itself counts on the sheet
    const int first = acmd_context_get_world(&context, 1);
    return first ? first : sheet;
}

// The position that the user has typed, and the view that it is for.
bool takeTypedPosition(const acmd_context_t& context, int& world, Vector_c& point) {
    // The order is a precedence: the snap context outranks the first pick of a drawing and the
    // current view of the model. The point must be completed in the same world that is later
    // stored with it.
    world = model::Model_i::Get()->GetSnapContext();  // only a view with a coordinate system of its own
    if (!world) world = acmd_is_drawing_input() ? drawingViewOfTypedPosition(context) : viewOfTypedPosition();
    return acmd_complete_position(world, point);
}

// False also when the values can't be read. acmd_pick_point uses it to rescue a click that snapped
// to nothing, and completeClicked to know whether the locks have done their work.
bool isPositionLocked() {  // then it doesn't matter where the user clicks
    dia_snap_numeric_values_t values;
    return diaNumericSnapGetValues(&values) && diaNumericSnapPointDetermined(values, acmd_is_drawing_input() ? 2 : 1);
}

// When the typed values don't make a full position, nothing is added and the locks stay, so the
// user can go on typing. After success they are released, or the next pick would be bound to the
// same values.
bool acmd_pick_typed_position(acmd_context_t& context, bool isFree) {
    int world;
    Vector_c point;
    if (!takeTypedPosition(context, world, point)) return false;
    acmd_context_add_point(context, point, 0, world, isFree, 0, true);
    selt_release_numeric_locks(!acmd_is_drawing_input());
    addToRubberBand(context, point);
    return true;
}

}  // namespace

// Empty names and unknown ones are skipped, and null gives an empty list. For "DB_PART;;DB_POINT"
// the cuts are at 7, then at 0, which is skipped, and then at the end of the text, where the min
// calls keep the prefix within what is left.
std::vector<int> acmd_parse_pick_types(const char* names) {
    std::vector<int> types;
    for (std::string_view rest = names ? names : ""; !rest.empty();) {
        const size_t end = std::min(rest.find(';'), rest.size());
        if (const int type = end ? sel_parse_object_kind_name(std::string(rest.substr(0, end)).c_str()) : -1; type != -1)
            types.push_back(type);
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return types;
}

// An index past the count is asked for with 0, 0 instead of reading beyond the coordinates of the
// event.
int acmd_world_at_position(const fnk_event_t& event, int index) {
    const bool hasPosition = index < event.count;
    return applGetViewNumberFromName(event.workarea, hasPosition ? event.x[index] : 0, hasPosition ? event.y[index] : 0);
}

bool acmd_snap_position(const acmd_context_t* context, const fnk_event_t& event, int index, ToleratedPoint_t& snap) {
    return snapPosition(context, event, index, false, snap);
}

bool acmd_snap_free_position(const acmd_context_t* context, const fnk_event_t& event, int index, ToleratedPoint_t& snap) {
    return snapPosition(context, event, index, true, snap);
}

// Applies typed and locked values to the point, measured from the last pick if there is one. The
// point is changed in place, and the result tells whether the position is complete.
bool acmd_complete_position(int world, Vector_c& point) {
    Vector_c last;
    const Vector_c* reference = acmd_stack_get_last_pick(last) ? &last : nullptr;
    const bool isIn3d = glIsMouseOverGlView();  // 3-D views keep to right angles themselves
    dia_snap_numeric_values_t before;
    // The two right-angle locks are cleared just for the one call below and put back whether it
    // succeeds or not. An early return between the two calls would lose the user's settings.
    if (isIn3d) {
        diaNumericSnapGetValues(&before);
        dia_snap_numeric_values_t free = before;
        free.lock_ortho = free.lock_semi_ortho = 0;
        diaNumericSnapSetValues(diaSnapOrtho, &free);
    }
    const bool isComplete = selt_apply_numeric_snap(world, reference, point, !acmd_is_drawing_input(), false);
    if (isIn3d) diaNumericSnapSetValues(diaSnapOrtho, &before);
    return isComplete;
}

namespace {

// For these commands a snapped edge must not count as two picks, so acmd_pick_point reduces it to
// one of its ends.
constexpr std::string_view takingOnePosition[] = {"ail_create_column", "ail_create_crosssect", "ail_create_vertex_point"};

// The locks are examined before the point is completed and released after it. Locks that don't fix
// the whole position stay on for the next click.
void completeClicked(int world, Vector_c& point) {
    const bool isDecided = isPositionLocked();
    acmd_complete_position(world, point);
    if (isDecided) selt_release_numeric_locks(!acmd_is_drawing_input());  // else the next click would come to the same place
}

}  // namespace

// Sources are tried in turn: the typed position when there is no event, else the snap under the
// pointer, else a fully locked position. True means that the command can go on; a pick made under
// the modifier is added to the context but still gives false, so the state keeps waiting.
bool acmd_pick_point(acmd_context_t* context, const fnk_event_t* event) {
    if (!context) return false;
    bool isTaken = false;
    ToleratedPoint_t snap;
    if (!event) {
        isTaken = acmd_pick_typed_position(*context, false);
    } else if (hasPositions(event) && acmd_snap_position(context, *event, 0, snap)) {
        const int world = worldOfPick(context, *event);
        isTaken = true;
        if (snap.hasLine && std::ranges::count(takingOnePosition, acmd_stack_get_command_name())) {
            snap.hasLine = false;
            snap.point = snap.line[1];  // the end near the pointer
        }
        if (!snap.hasLine) {
            completeClicked(world, snap.point);
            acmd_context_add_point(*context, snap.point, objectOf(snap), world, false, 0, true);
            addToRubberBand(*context, snap.point);
        } else {  // both ends at once: the state that asks for the second finds it there
            // The numeric locks are not applied to a line, since its ends are already exact places
            // on an object. The index i tells the context which of the two ends it gets.
            for (int i : {0, 1}) {
                acmd_context_add_point(*context, snap.line[i], objectOf(snap), world, false, i, false);
                addToRubberBand(*context, snap.line[i]);
            }
            // The same object is named twice because the notice pairs ids with points, and there
            // are two points. It is held back for reference picks and while the snap is locked.
            const int ids[] = {objectOf(snap), objectOf(snap)};
            if (!acmd_get_pick_modifier() && !context->isSnapLocked) dmNotifyObjectsPicked(dmPickedPoints, ids, snap.line);
        }
    }
    // A click on nothing is no miss when the values already fix the position. Typed input has been
    // tried above, and hasPositions keeps it from being tried again here.
    if (!isTaken && hasPositions(event) && isPositionLocked()) isTaken = acmd_pick_typed_position(*context, false);
    if (!isTaken && !(event && event->type == FNK_EVENT_DRAG2)) msgShowNumbered(msgNoPositionHere, msgPromptAndBell);
    if (!isTaken) glTellMissedPick();
    return isTaken && !acmd_get_pick_modifier();
}

// Differs from acmd_pick_point in that empty space counts, a line is not split into its ends, and
// a miss shows no message. The view is the one under the pointer, even if the first pick was on
// the sheet.
bool acmd_pick_free_point(acmd_context_t* context, const fnk_event_t* event) {
    if (!qzAssert(context, "pContext")) return false;
    if (!event) return acmd_pick_typed_position(*context, true) && !acmd_get_pick_modifier();
    if (!hasPositions(event)) return false;
    const bool isInput = !acmd_get_pick_modifier();
    // The override is set after the early returns and has one place where it is restored, so a new
    // return in between must restore it too. Reference picks leave the user's snap setting alone.
    const int before = isInput ? diaSetCommandSnapOverride(GR_HIT_FREE) : 0;
    ToleratedPoint_t snap;
    const bool isFound = acmd_snap_free_position(context, *event, 0, snap);
    if (isFound) {
        const int world = acmd_world_at_position(*event);
        const acmd_input_t* last = context->Last();
        // Locked values are measured from the last pick, so they are applied only if that lies in
        // the same world or if this is the first input.
        if (!last || last->world == world) completeClicked(world, snap.point);
        acmd_context_add_point(*context, snap.point, objectOf(snap), world, true, 0, true);
        addToRubberBand(*context, snap.point);
    }
    if (isInput) diaSetCommandSnapOverride(before);
    return isFound && isInput;
}

// Typed and locked values are not applied, and without an event nothing is picked. The result is
// true even under the pick modifier, unlike that of the other point picks.
bool acmd_pick_level_point(acmd_context_t* context, const fnk_event_t* event) {
    ToleratedPoint_t snap;
    if (!context || !hasPositions(event) || !acmd_snap_free_position(context, *event, 0, snap)) return false;
    acmd_context_add_point(*context, snap.point, objectOf(snap), acmd_world_at_position(*event), true, 0, true);
    addToRubberBand(*context, snap.point);
    return true;
}

// --- Points of one list --------------------------------------------------------------------------

namespace {

// The second button ends these where their last point is; in others it picks one more.
constexpr std::string_view endWithoutPosition[] = {"ail_create_polygon_profile",
                                                   "ail_create_concrete_strip_footing",
                                                   "ail_create_concrete_panel",
                                                   "ail_create_concrete_slab",
                                                   "ail_create_contour_plate",
                                                   "ail_create_cut_with_polygon",
                                                   "ail_define_user_cross_sec",
                                                   "ail_create_surfacing",
                                                   "ail_create_single_rebar",
                                                   "ail_create_rebar_group",
                                                   "ail_create_curved_rebar",
                                                   "ail_create_circular_rebar",
                                                   "ail_create_strand_rebar",
                                                   "ail_create_rebar_mesh",
                                                   "ail_create_rebar_splice",
                                                   "ail_create_weld_cut_with_polygon",
                                                   "ail_define_weld_custom_cross_section",
                                                   "ail_split_member",
                                                   "ail_split_polygon_plate",
                                                   "ail_create_folded_plate",
                                                   "ail_create_common_object",
                                                   "ail_create_macro",
                                                   "ail_create_plugin",
                                                   "ail_create_custompart_plugin",
                                                   "ail_create_user_joint",
                                                   "ail_create_joint",
                                                   "ail_create_joint_by_one_sec",
                                                   "ail_create_joint_by_many_secs",
                                                   "ail_create_joint_plugin",
                                                   "ail_define_user_cross_sec_with_holes",
                                                   "ail_sketch_lines",
                                                   "ail_draw_polyline",
                                                   "ail_draw_polygon",
                                                   "ail_draw_cloud",
                                                   "ailPickUserInput",
                                                   "ailGrPickUserInput"};

// Context and rubber band get the point together, so that the band shows what the list holds.
void addPolygonPoint(acmd_context_t& context, const Vector_c& point, int id, int world, int advanceCount) {
    acmd_context_add_polygon_point(context, point, id, world, advanceCount);
    addToRubberBand(context, point);
}

// A line that was clicked goes on from the one before where they meet, whichever ends the clicks were near.
void addOutlineLine(acmd_context_t& context, const ToleratedPoint_t& snap, int world) {
    // Ends less than 0.1 apart count as the same corner.
    const auto isSame = [](const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < 0.1; };
    Vector_c from = snap.line[0], to = snap.line[1];
    const acmd_input_t* list = context.Last();
    if (list && list->IsPointList() && !list->isFinished && !list->entries.empty()) {
        std::vector<acmd_entry_t>& entries = context.Last()->entries;
        const auto meets = [&](const acmd_entry_t& entry) { return isSame(entry.point, from) || isSame(entry.point, to); };
        // Only a list of two points may still be turned round. Example: it holds (0,0), (1000,0)
        // and the clicked line runs from (0,0) to (0,500). The line meets the front and not the
        // back, so the list becomes (1000,0), (0,0) and then gets (0,500).
        if (entries.size() == 2 && meets(entries.front()) && !meets(entries.back())) std::swap(entries.front(), entries.back());
        // The clicked line may point the other way. Here it is turned so that its from end is the
        // one that touches the list, and just the far end is added.
        if (isSame(entries.back().point, to)) std::swap(from, to);
        if (isSame(entries.back().point, from)) return addPolygonPoint(context, to, objectOf(snap), world, 0);
    }
    // Without a common corner both ends are added. The second passes an advance count of 1 because
    // this one click brought two points.
    addPolygonPoint(context, from, objectOf(snap), world, 0);
    addPolygonPoint(context, to, objectOf(snap), world, 1);
}

}  // namespace

// The first button adds a point or a line. The second ends the list and, depending on the command,
// first adds a point of its own, for which free space is good enough.
bool acmd_pick_polygon_point(acmd_context_t* context, const fnk_event_t* event) {
    if (!context) return false;
    const bool isInput = !acmd_get_pick_modifier();
    if (!event) {
        int world;
        Vector_c point;
        if (takeTypedPosition(*context, world, point)) addPolygonPoint(*context, point, 0, world, 0);
        selt_release_numeric_locks(!acmd_is_drawing_input());
        return isInput;
    }
    if (!hasPositions(event) || (event->type != FNK_EVENT_CLICK1 && event->type != FNK_EVENT_CLICK2)) return false;

    const bool isEnd = event->type == FNK_EVENT_CLICK2;
    const bool needsPosition =
        !isEnd || std::ranges::find(endWithoutPosition, acmd_stack_get_command_name()) == std::end(endWithoutPosition);
    // Must be worked out before anything is added: afterwards the list would not be empty even if
    // this click had just begun it, and it would be ended at its first point.
    const bool endsList = isEnd && context->Last() && !context->Last()->entries.empty();
    ToleratedPoint_t snap;
    bool isTaken = !needsPosition;
    if (needsPosition && snapPosition(context, *event, 0, isEnd, snap)) {
        const int world = worldOfPick(context, *event);
        isTaken = true;
        if (!snap.hasLine) {
            completeClicked(world, snap.point);
            addPolygonPoint(*context, snap.point, objectOf(snap), world, 0);
        } else {
            addOutlineLine(*context, snap, world);
        }
    }
    if (endsList && !isTaken) {  // the view sees its plane from the side: the list ends where it was
        // The entry is copied, not referenced, because adding a point to the same list may move
        // its entries in memory.
        const acmd_entry_t last = context->Last()->entries.back();
        addPolygonPoint(*context, last.point, last.id, context->Last()->world, 0);
    }
    // The band goes, the list is closed against further points, and the transition tells the
    // command state that its input is complete.
    if (endsList) {
        if (context->cursor) acmd_cursor_clear(*context->cursor);
        finishLastInput(*context);
        kit_das_settransitioncase("READY");
    }
    if (!isTaken && !endsList) glTellMissedPick();
    if (!isTaken && !endsList)
        isMeasuring() ? msgShowByMode("info", "nothing_to_measure_here", msgPromptAndBell)
                      : msgShowNumbered(msgNoPositionHere, msgPromptAndBell);
    return isTaken || endsList;
}

// --- Objects -------------------------------------------------------------------------------------

namespace {

// The caller must have checked that count is at least 1. One position is passed as both corners,
// so 1 gives a search at a point, 2 a search between two corners, and further positions are
// ignored. Success without ids counts as nothing found.
bool findObjects(const fnk_event_t& event, std::span<const int> types, ioPickedObjects_t& picked) {
    const int second = event.count > 1 ? 1 : 0;
    return io_pick_objects(types, event.world, event.workarea, std::min(event.count, 2), event.x[0], event.y[0], event.x[second],
                           event.y[second], event.type, picked) &&
           !picked.ids.empty();
}

// subIds may be shorter than ids, and entries beyond its end get 0. All entries share the one
// picked point.
std::vector<acmd_entry_t> toEntries(const ioPickedObjects_t& picked) {
    std::vector<acmd_entry_t> entries;
    for (size_t i = 0; i < picked.ids.size(); ++i)
        entries.push_back({picked.ids[i], i < picked.subIds.size() ? picked.subIds[i] : 0, picked.point});
    return entries;
}

}  // namespace

// A single hit makes an ACMD_OBJECT input and two or more make ACMD_OBJECTS, so consumers must be
// ready for both. Unused inputs are dropped first, so that the new one follows the last real one.
void acmd_add_hits_as_object_item(acmd_context_t& context, const fnk_event_t& event, std::vector<acmd_entry_t> hits) {
    acmd_context_drop_unused(context);
    context.inputs.push_back({hits.size() < 2 ? ACMD_OBJECT : ACMD_OBJECTS, false, acmd_world_at_position(event), std::move(hits)});
}

int acmd_pick_objects(acmd_context_t* context, const fnk_event_t* event, std::span<const int> types, int onlyOf) {
    if (!context || !event || event->type == FNK_EVENT_DRAG2) return 1;
    ioPickedObjects_t picked;
    // The filter is state of the picker and outlives the call, so it is reset right after the
    // search and before any return. An onlyOf of 0 means no restriction.
    io_set_pick_object_filter(onlyOf);
    const bool isHit = event->count > 0 && findObjects(*event, types, picked);
    io_set_pick_object_filter(0);
    if (!isHit) {
        // A corner that was not found is no error yet: pickCorner searches a second time, and
        // acmd_pick_polygon_corner_core may take a plain point instead.
        if (types.empty() || types[0] != typePolygonCorner) msgShowNumbered(msgNoSuchObjectHere, msgPromptAndBell);
        return 1;
    }
    acmd_add_hits_as_object_item(*context, *event, toEntries(picked));
    if (types.size() != 1 || (types[0] != typeFace && types[0] != typePlane))
        dmNotifyObjectsPicked(dmPickedObjects, picked.ids, std::vector(picked.ids.size(), picked.point));
    return 0;
}

// Collects objects over several clicks or drags into one open input until the second button closes
// it. Nothing is compared with earlier entries, so an object clicked twice is listed twice.
int acmd_pick_object_sequence_core(acmd_context_t* context, const fnk_event_t* event, std::span<const int> types) {
    if (!context || !event) return 1;
    if (event->type == FNK_EVENT_CLICK2) {
        finishLastInput(*context);
        return 0;
    }
    if ((event->type != FNK_EVENT_DRAG1 && event->type != FNK_EVENT_CLICK1) || event->count < 1) return 1;
    ioPickedObjects_t picked;
    if (!findObjects(*event, types, picked)) {
        msgShowNumbered(msgNoSuchObjectHere, msgPromptAndBell);
        return 1;
    }
    acmd_context_drop_unused(*context);
    // The open input is continued, and its world stays that of the click which began it. Last() is
    // asked again below because push_back may have moved the inputs.
    if (const acmd_input_t* last = context->Last(); !last || last->type != ACMD_OBJECTS || last->isFinished)
        context->inputs.push_back({ACMD_OBJECTS, false, acmd_world_at_position(*event), {}});
    std::ranges::move(toEntries(picked), std::back_inserter(context->Last()->entries));
    return 0;
}

// Picks an object together with a snapped point on it and stores both in one entry. It returns the
// object's id, not the 0 for success that the other object picks give.
int acmd_pick_reference_point(acmd_context_t* context, const fnk_event_t* event, std::span<const int> types) {
    if (!context || !event || event->count < 1) return 0;
    Vector_c last;
    const Vector_c* reference = acmd_stack_get_last_pick(last) ? &last : nullptr;
    ioObjectPoint_t found;
    if (!io_pick_object_point(types, event->world, event->workarea, acmd_get_snap_cursor_x(event->x[0]),
                              acmd_get_snap_cursor_y(event->y[0]), reference, acmd_get_snap_skip_count(), found))
        return 0;
    acmd_add_hits_as_object_item(*context, *event, {{found.object, found.number, found.point}});
    sel_highlight_picker_object(found.object, 0, sel_get_object_select_type(found.object));
    return found.object;
}

// Leaves the context alone and shows no message, so it can be used to test a place before the real
// pick.
int acmd_probe_objects(const fnk_event_t& event, const char* types) {
    ioPickedObjects_t picked;
    return event.count > 0 && findObjects(event, acmd_parse_pick_types(types), picked) ? 0 : 1;
}

// --- Corners of a polygon ------------------------------------------------------------------------

namespace {

// Near the snapped position, else where the pointer was.
int pickCorner(acmd_context_t& context, const fnk_event_t& event, std::span<const int> types) {
    // snapped points into the coordinates held by copy, so copy must outlive both searches. The
    // second search takes the caller's event with its own coordinates.
    acmd_event_t copy(event);
    const fnk_event_t snapped = copy.Get();
    Vector_c point;
    ToleratedPoint_t snap;
    acmd_snap_event(snapped, 0, {.isCompleted = true, .isForced = true}, point, snap);
    const int polygon = acmd_context_get_single_object(&context);
    return acmd_pick_objects(&context, &snapped, types, polygon) == 0 ? 0 : acmd_pick_objects(&context, &event, types, polygon);
}

}  // namespace

// A click is tried as a corner first and falls back to a free polygon point. Holding Shift (key
// 16), the pick modifier or the second button skips the corner search.
int acmd_pick_polygon_corner_core(acmd_context_t* context, const fnk_event_t* event, const char* type) {
    acmd_set_drawing_input(false);
    if (!context || !event || event->type == FNK_EVENT_DRAG2) return 0;
    const std::vector<int> types = acmd_parse_pick_types(type);
    const auto pickPoint = [&] {
        msgClearPrompt();
        return acmd_pick_polygon_point(context, event) ? 0 : 1;
    };

    int result = 1;
    if (event->type == FNK_EVENT_CLICK1 && !acmd_get_pick_modifier() && !tools::getasynckeystate(16))
        result = pickCorner(*context, *event, types);
    // No corner here, but the context already has two inputs or more, so the click goes on as a
    // point and the transitions further down are not touched.
    if (result != 0 && context->inputs.size() > 1) return pickPoint();

    if (context->inputs.size() == 1) {
        result = pickPoint();
        finishLastInput(*context);
    } else if (context->inputs.size() > 1) {
        finishLastInput(*context);
        // Both names refer into inputs, to which pickCorner may add, so the comparison comes first
        // and they must not be used after it. Numbers 3 and 4 are neighbours, 3 and 5 are not.
        const auto &first = context->inputs.front().entries, &last = context->inputs.back().entries;
        const bool areNeighbours = !first.empty() && !last.empty() && std::abs(last[0].number - first[0].number) == 1;
        if (areNeighbours) result = pickCorner(*context, *event, types);
        kit_das_settransitioncase(areNeighbours ? "VERY_READY" : "READY");
    }
    return result;
}
