/*
 * Finds the position that a pointer means: it picks objects, gathers snap candidates on them,
 * chooses one and corrects it. Pick_c does so for one event, in the display system of the view;
 * Position tries objects first, then a free point, and in 3-D goes on to extension, ortho and
 * creation step. Its points are local, so they must be made global while the Pick_c still lives.
 * io_get_snap_points does without Pick_c: it starts from hits that the caller has, works in the
 * current system and returns the whole list of candidates.
 */
#include "view/libio/pick_position.h"

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "commands/acmd_command_stack.h"
#include "geometry/current_system.h"
#include "view/drawers/dr_drawer_factory.h"
#include "view/libio/pick_kinds.h"
#include "view/mouse3d/toleration.h"
#include "view/selection/hit_lists.h"
#include "view/selection/pick_state.h"
#include "view/selection/select_switches.h"
#include "view/snapping/extension_snap.h"
#include "view/snapping/model_provider.h"
#include "view/snapping/object_lines.h"
#include "view/snapping/snap_corrections.h"
#include "view/snapping/snap_planes.h"
#include "view/snapping/snap_toolbar.h"
#include "view/table/view_table.h"

using geometry::ToGlobal, geometry::ToLocal;

namespace {

uint32_t maskOf(const diaSnapSettings_t& settings, bool isIn3d) { return io_get_snap_mask(&settings, &sel_get_select_switches(), isIn3d); }
// NEAR is added after the clearing, so it is set whatever the mask held. Classes that are neither
// on objects nor extensions stay.
uint32_t onlyNearest(uint32_t mask) { return (mask & ~(snapsOnObjects | GR_HIT_EXTENSION)) | GR_HIT_NEAR; }

// Parts meet inside each other, and are picked there. A bar that lies in concrete can't be seen, nor can what stands behind a wall.
bool isCovered(const glSnapPoint_t& snap) {
    constexpr double skin = 1, withinJoint = 1000;
    return glIsCovered(ToGlobal(snap.point), models().dbGetObjectType(snap.objectId) == DB_REBAR ? skin : withinJoint);
}

// reference is global and is made local here. When a plane to project onto is given, candidates
// that are cut away or covered are not dropped.
std::vector<glSnapPoint_t> io_find_snap_candidates(const seltSnapQuery_t& query, uint32_t mask, const Vector_c* reference, int snapIndex,
                                                   int view, const std::optional<geoTransformation_t>& onto = {}) {
    ioPickObjectsProvider_ci provider(view, onto);
    const auto isSeen = [&](const Vector_c& point) { return onto || !provider.IsCutAway(point); };
    seltSnapRules_t rules{mask, reference ? std::optional(ToLocal(*reference)) : std::nullopt, snapIndex, io_snap_pair_filter, isSeen};
    if (applGetViewType(view) == DR_VIEW_3D && !onto) rules.isCovered = isCovered;
    // The list is current only during the search. It must be null again before returning, because
    // the hits belong to the caller and may die soon after.
    io_set_current_pick_list(query.hits);
    auto found = selt_find_snap_candidates(query, rules, provider);
    io_set_current_pick_list(nullptr);
    return found;
}

// A picked line that touches the last pick goes on from there.
std::optional<ToleratedPoint_t> choose(const std::vector<glSnapPoint_t>& found, int snapIndex) {
    const glSnapPoint_t* chosen = selt_get_snap_result(found, snapIndex);
    if (!chosen) return {};
    // Copies the ToleratedPoint_t part of the candidate, so the swap below leaves the list
    // untouched.
    ToleratedPoint_t snap = *chosen;
    // The last pick is global, the line local. If its end [1] lies on the last pick, the ends
    // change places and the line starts there; if [0] does, it is right already.
    if (Vector_c last; snap.hasLine && acmd_stack_get_last_pick(last) && geometry::Distance(ToLocal(last), snap.line[1]) <= 0.0001)
        std::swap(snap.line[0], snap.line[1]);
    return snap;
}

geoTransformation_t displaySystemOf(int view) {
    // Starting from the current system means that a view without a display transformation changes
    // nothing.
    geoTransformation_t system = geometry::Current();
    applGetViewDisplayTransformation(view, system);
    return system;
}

class Pick_c {  // while it lives the view's display system is current, and picks have no other effect
public:
    Pick_c(const char* world, const char* workarea, double x, double y, const Vector_c* reference, int snapIndex)
        : view(applGetViewNumberFromName(world, x, y)),
          isIn3d(selt_is_3d_view(world)),
          world(world),
          workarea(workarea),
          at{x, y, 0},
          reference(reference),
          snapIndex(snapIndex) {
        selt_set_hit_list_filter(nullptr);
        selt_set_hit_action(nullptr);
    }

    std::optional<ToleratedPoint_t> OnObjects(std::span<const int> types, uint32_t mask,
                                              const std::optional<geoTransformation_t>& onto) const {
        // View 0 means that the name and point belong to no view. Without kinds to pick there is
        // no search either.
        if (!view || !io_set_snap_pick_kinds(types, mask)) return {};
        kit_daw_setcurrentworld(world);
        const seltHitList_c hits = selt_pick_hits_at_point(world, workarea, at.x, at.y);
        const double tolerance = isIn3d ? glGetWorldPickTolerance() : selt_get_world_pick_tolerance(workarea);
        // The query borrows hits, which lives to the end of this call.
        return choose(io_find_snap_candidates({at, tolerance, &hits}, mask, reference, snapIndex, view, onto), snapIndex);
    }

    std::optional<ToleratedPoint_t> Position(const diaSnapSettings_t& settings) const {
        const uint32_t mask = maskOf(settings, isIn3d);
        // Repeats the pick with other classes of snap; the extension snap below uses it a second
        // time.
        const auto onAnything = [&](uint32_t kinds) {
            return OnObjects(io_get_pick_types(), kinds, io_get_projection_plane(view, settings));
        };
        Vector_c last;
        const Vector_c* base = acmd_stack_get_last_pick(last) ? &last : nullptr;
        const auto cursor = io_get_cursor_position(view, at.x, at.y, reference);

        // Objects are not searched at all if the mask has none of their classes.
        auto found = mask & snapsOnObjects ? onAnything(mask) : std::nullopt;
        if (found)
            found->point = io_project_to_snap_plane(found->point, view, settings);
        else if (cursor && (io_allows_free_snap(settings) || (isIn3d && base && io_is_ortho_on())))
            found = Free(*cursor, settings);
        // Flat views are done here; the corrections below are for 3-D and need the cursor.
        if (!isIn3d || !cursor) return found;

        bool isFound = found.has_value();
        ToleratedPoint_t snap = found.value_or(ToleratedPoint_t());
        // With snapIndex 0, or with a snap that is not on an object, the extension may still
        // replace the result.
        if (!snapIndex || !(snap.HitType & snapsOnObjects))  // what the user has stepped to stays
            io_extension_snap(
                settings, view, *cursor, [&] { return onAnything(onlyNearest(mask)); }, snap, isFound);
        const bool isCorrected = isFound && io_apply_ortho_snap(base, settings, snap, isFound);
        if (!isFound) return {};
        // Last of the corrections, and told whether ortho has already moved the point.
        io_apply_creation_step(base, settings, view, isCorrected, snap);
        return snap;
    }

private:
    // point comes by value, so rounding to the grid leaves the caller's cursor alone. Only a
    // free_tb of exactly 1 rounds; the -1 of io_pick_position_with_free_snap gives a free point.
    ToleratedPoint_t Free(Vector_c point, const diaSnapSettings_t& settings) const {
        const bool isOnGrid = settings.free_tb == 1 && io_snap_to_grid(point, view);
        ToleratedPoint_t snap;
        snap.point = io_project_to_snap_plane(point, view, settings);
        snap.HitType = isOnGrid ? GR_HIT_GRID : GR_HIT_FREE;
        return snap;
    }

    // Members are built in this order: view comes first because isIn3d onwards follow it and
    // system is made from it.
    const int view;
    const bool isIn3d;
    const char *const world, *const workarea;
    const Vector_c at, *const reference;
    const int snapIndex;
    const geometry::SystemScope system{displaySystemOf(view)};
    // Built before the constructor's body clears the filter and the action, so that it holds the
    // state from before.
    const seltPickStateScope_c state;
};

// Takes the pick by reference because its system must still be current here: ToGlobal converts
// from that. On failure found is reset to an empty point.
bool pickPosition(const Pick_c& pick, const diaSnapSettings_t& settings, ToleratedPoint_t& found) {
    const auto snap = pick.Position(settings);
    found = snap.value_or(ToleratedPoint_t());
    if (!snap) return false;
    found.point = ToGlobal(found.point);
    for (Vector_c& point : std::span(found.additionalPoints, found.nAdditionalPoint)) point = ToGlobal(point);
    // Without a line the span is empty, and what the array holds is not touched.
    for (Vector_c& point : std::span(found.line, found.hasLine ? 2 : 0)) point = ToGlobal(point);
    return true;
}

}  // namespace

bool io_pick_position(const char* world, const char* workarea, double x, double y, const Vector_c* reference, int snapIndex,
                      ToleratedPoint_t& found) {
    // The braces build a Pick_c that lives until the call returns; the earlier system is current
    // again afterwards.
    return pickPosition({world, workarea, x, y, reference, snapIndex}, diaGetSnapSettings(), found);
}

bool io_pick_position_with_free_snap(const char* world, const char* workarea, double x, double y, const Vector_c* reference, int snapIndex,
                                     ToleratedPoint_t& found) {
    // A copy, so that forcing free snap doesn't change the user's settings.
    diaSnapSettings_t settings = diaGetSnapSettings();
    const bool isForced = !settings.free_tb;
    if (isForced) settings.free_tb = -1;  // on, but not so much that the grid would round
    const bool isFound = pickPosition({world, workarea, x, y, reference, snapIndex}, settings, found);
    // A point that is free only because it was forced is reported as no type, though the answer is
    // still true. This must precede the next line: otherwise a corrected point would turn into a
    // free one and then into none.
    if (isForced && found.HitType == GR_HIT_FREE) found.HitType = GR_HIT_TYPE_NONE;
    if (found.HitType == GR_HIT_CORRECTED) found.HitType = GR_HIT_FREE;
    return isFound;
}

bool io_pick_object_point(std::span<const int> types, const char* world, const char* workarea, double x, double y,
                          const Vector_c* reference, int snapIndex, ioObjectPoint_t& found) {
    // No settings are given, so the select switches alone decide on the classes. Reference points
    // and ends are added below in any case.
    const uint32_t classes = io_get_snap_mask(nullptr, &sel_get_select_switches(), false) & ~uint32_t(GR_HIT_BASE);
    const Pick_c pick(world, workarea, x, y, reference, snapIndex);
    const auto snap = pick.OnObjects(types, classes | GR_HIT_REFERENCE | GR_HIT_END, {});
    // A snap that belongs to no object is no answer here.
    if (!snap || !snap->objectId) return false;
    const int id = snap->objectId;
    // The index is looked up with the local point, while the system of pick is still current; only
    // the returned point is global.
    found = {id, io_get_reference_point_index(id, models().dbGetObjectType(id), snap->point), ToGlobal(snap->point)};
    return true;
}

std::vector<glSnapPoint_t> io_get_snap_points(const seltHitList_c& candidates, double tolerance, const Vector_c& onPlane,
                                              const Vector_c& near, int nearestObject, const Vector_c* reference, int snapIndex, int view) {
    const diaSnapSettings_t settings = diaGetSnapSettings();
    const uint32_t mask = maskOf(settings, true);
    const auto find = [&](uint32_t kinds) {
        return io_find_snap_candidates({onPlane, tolerance, &candidates}, kinds, reference, snapIndex, view);
    };
    std::vector<glSnapPoint_t> points = find(mask);
    // The free point is a last resort, for an empty list only. It carries the nearest object, so
    // that the caller still learns what was near.
    if (points.empty() && (settings.free_tb || settings.override == GR_HIT_FREE)) {
        glSnapPoint_t& free = points.emplace_back();
        free.objectId = nearestObject;
        free.point = near;
        free.tolerance = tolerance;
        free.HitType = GR_HIT_OBJECT | GR_HIT_GEOMETRY | GR_HIT_FREE;
    }
    // Only a point that shares a bit with the override carries it; the others get 0.
    for (glSnapPoint_t& point : points) point.overrideHit = point.HitType & settings.override ? settings.override : 0;

    bool isFound = !points.empty();
    // If no candidate is chosen, the corrections start from near.
    ToleratedPoint_t snap = choose(points, snapIndex).value_or(ToleratedPoint_t{.point = near});
    io_extension_snap(
        settings, view, near, [&] { return choose(find(onlyNearest(mask)), 0); }, snap, isFound);
    if (io_apply_ortho_snap(reference, settings, snap, isFound)) {
        // The array has a fixed size, so the reference is added only while there is room. It is
        // made local like the other points.
        if (reference && snap.nAdditionalPoint < std::ssize(snap.additionalPoints))
            snap.additionalPoints[snap.nAdditionalPoint++] = ToLocal(*reference);
        snap.HitType |= GR_HIT_CORRECTED;
    }
    if (snap.HitType & (GR_HIT_CORRECTED | GR_HIT_EXTENSION))
        static_cast<ToleratedPoint_t&>(points.empty() ? points.emplace_back() : points[0]) = snap;
    return points;
}
