/*
 * Holds the pointer, the pick modifier and the wish to stop in variables of the file, so they
 * outlast a single command. Moving the pointer can end the stepping through snap points; until
 * then the snap origin is given out in its place. The end of a drag is first turned into a vector,
 * by which either whole objects or one handle are moved. The callbacks at the end let a running
 * command go on by setting its transition case.
 */
#include "commands/model/pick_helpers.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <string>
#include <string_view>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "commands/cursors.h"
#include "commands/model/picks.h"
#include "commands/model/user_commands.h"
#include "corpa/objects/moved_bars.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/object_dialogs.h"
#include "dialogs/views/copy_move_dialogs.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "misc/interaction/cursor_shapes.h"
#include "model/operations/copy_move.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/world/world_coordinates.h"

namespace {

int pickModifier = 0;
double cursorX = 0, cursorY = 0;

// Ends the stepping once the pointer is farther from the origin than the tolerance. Each axis is
// tested alone: with a tolerance of 5, a move by 4 in x and 4 in y keeps it.
void endSkippingAwayFrom(double position, double origin) {
    if (acmd_get_snap_skip_count() && std::abs(position - origin) > acmd_cursor_tolerance()) acmd_reset_snap_skip_count();
}

}  // namespace

int acmd_is_double_start(const char* command, const char* parameter) {
    static std::chrono::steady_clock::time_point last;
    static std::pair<std::string, std::string> started;
    const auto now = std::chrono::steady_clock::now(), before = std::exchange(last, now);
    const std::pair<std::string, std::string> start(command ? command : "", parameter ? parameter : "");
    const bool isQuick = now - before < std::chrono::milliseconds(dau_getdoubleclicktime());
    // Command and parameter must both match, where null counts as empty. The one command named
    // here never counts as a double start, however quick it is.
    if (isQuick && start == started && start.first != "ail_create_user_joint") {
        // Forgetting the start makes a third quick one count as new: three in a row answer 0, 1,
        // 0.
        started = {};
        return 1;
    }
    started = start;
    return 0;
}

bool acmd_is_pick_object_command(const char* input) {
    constexpr std::string_view inputs[] = {"ail_pick_obj",         "ail_dm_pick_obj",
                                           "pick_object_or_area",  "pick_object_or_area_sequence",
                                           "pick_object_sequence", "macro_pick_object"};
    // Compares text, not pointers, because the array holds string views. The input must not be
    // null.
    return std::ranges::find(inputs, input) != std::end(inputs);
}

int acmd_get_pick_modifier() { return pickModifier; }
int acmd_set_pick_modifier(int value) { return std::exchange(pickModifier, value); }

double acmd_get_cursor_x() { return cursorX; }
double acmd_get_cursor_y() { return cursorY; }
// The position is stored before the test, so it is up to date even when the stepping ends here.
void acmd_set_cursor_x(double x) { endSkippingAwayFrom(cursorX = x, acmd_get_snap_skip_origin_x()); }
void acmd_set_cursor_y(double y) { endSkippingAwayFrom(cursorY = y, acmd_get_snap_skip_origin_y()); }
double acmd_get_snap_cursor_x(double x) { return acmd_get_snap_skip_count() ? acmd_get_snap_skip_origin_x() : x; }
double acmd_get_snap_cursor_y(double y) { return acmd_get_snap_skip_count() ? acmd_get_snap_skip_origin_y() : y; }

// --- Dragging ------------------------------------------------------------------------------------

void acmd_draw_arc_preview(unsigned flags, std::span<const Vector_c> points) {
    constexpr int colour = 64;
    const bool isStrong = flags & 0x10;
    drawings::Drawings_i& graphics = *drawings::Drawings_i::Get();
    // Takes three points at a time. One or two left over draw nothing: 7 points give two arcs.
    for (; points.size() >= 3; points = points.subspan(3)) {
        graphics.SetPen(colour, isStrong ? 5 : 3, isStrong ? 3 : 2);
        drArcThroughThreePoints(points[0], points[1], points[2]);
        graphics.ResetPen();
    }
}

// Answers whether the drag gave a vector, not whether something moved: a selection without whole
// objects also gives true.
bool acmd_drag_move_selected_objects(const char* world, const char* workarea, double pressX, double pressY, double releaseX,
                                     double releaseY) {
    Vector_c by;
    if (!cmdGetDragVector(world, workarea, pressX, pressY, releaseX, releaseY, by)) return false;
    Ids_t ids, subs, types, whole;
    selt_get_selected_arrays(ids, subs, types);
    // The three arrays run parallel. An entry with a sub stands for a part of an object and is
    // left out.
    for (size_t i = 0; i < ids.size(); ++i)
        if (!subs[i]) whole.push_back(ids[i]);
    if (!whole.empty()) model::Model_i::Get()->MoveObjects(whole, by);
    return true;
}

bool acmd_drag_move_object(const char* world, const char* workarea, double pressX, double pressY, double releaseX, double releaseY,
                           int object, int sub) {
    Vector_c by;
    if (!cmdGetDragVector(world, workarea, pressX, pressY, releaseX, releaseY, by)) return false;
    if (!sub) return model::Model_i::Get()->MoveObjects({object}, by);
    Ids_t ids, subs, types;
    selt_get_selected_arrays(ids, subs, types);
    // The handle to move is settled from the grabbed one and the vector. The selection is still
    // searched for the grabbed one, since its entry supplies the type that MoveSubObject needs.
    const int meant = model::objects::MeantHandle(object, sub, by);
    for (size_t i = 0; i < ids.size(); ++i)
        if (ids[i] == object && subs[i] == sub && model::Model_i::Get()->MoveSubObject(object, meant, types[i], by)) {
            // Reached only after the move has succeeded; after a failed one the search goes on,
            // and ends with false.
            model::objects::BeginAtHandle(object, meant);
            return true;
        }
    return false;
}

// --- What is selected ----------------------------------------------------------------------------

static bool isAnySelected(std::initializer_list<int> wanted) {
    Ids_t ids, subs, types;
    selt_get_selected_arrays(ids, subs, types);
    // One match is enough, and an empty selection gives false.
    return std::ranges::any_of(types, [&](int type) { return std::ranges::count(wanted, type) != 0; });
}

bool acmd_selection_has_copyable_objects() { return isAnySelected({4, 96, 64, 63, 3, 14, 5, 87, 86, 91, 95}); }
// The copyable types and, beyond them, 97, 51, 52 and 53. The lists are separate, so a type added
// to one doesn't reach the other.
bool acmd_selection_has_movable_objects() { return isAnySelected({4, 97, 96, 64, 63, 3, 14, 5, 87, 86, 91, 95, 51, 52, 53}); }

// --- Answers to running commands -----------------------------------------------------------------

namespace {

// Set by one callback and used up by the other, so the wish waits until a command checks for it.
bool isStopping = false;

int acmd_set_stop_command() {
    isStopping = true;
    return 0;
}

int acmd_check_stop_command() {
    // Reading also resets the flag: one request gives READY once.
    if (std::exchange(isStopping, false)) kit_das_settransitioncase("READY");
    return 0;
}

int acmd_check_rotate_point_number(acmd_context_t* context, void*, const char* dialog) {
    // With a count of 2, the second input gives READY, and so does any check after it.
    if (acmd_context_count(context) >= dia_copy_rotate_point_count(dialog)) kit_das_settransitioncase("READY");
    return 0;
}

// As the second button does.
int acmdFinishPolygonInput() {
    das_sendmessage("CLICK2");
    return 0;
}

}  // namespace

int acmd_open_component_dialog_and_start(int component) {
    // The component is set first, because the dialog is then opened by the name "macro" alone.
    // Component 12 starts the action "Macro 12".
    dia_set_object_dialog_class("macro", component);
    dia_open_object_dialog_by_name("macro");
    return kit_das_startaction(("Macro " + std::to_string(component)).c_str());
}

// The callbacks have internal linkage and nothing else in the file uses them, so a new one needs a
// line here to be reached.
DA_CALLBACK(acmd_set_stop_command);
DA_CALLBACK(acmd_check_stop_command);
DA_CALLBACK(acmd_check_rotate_point_number);
DA_CALLBACK(acmdFinishPolygonInput);
