/*
 * Turns the toolbar's switches into the mask of what a pick may snap to, and places positions in a
 * view's plane or on the grid. io_get_snap_plane chooses the plane, io_get_projection_plane
 * decides whether picks drop into it, and io_project_to_snap_plane drops them. Points come and go
 * in the current system while planes map to and from global, so a trip through a plane is enclosed
 * by ToGlobal and ToLocal.
 */
#include "view/snapping/snap_planes.h"

#include <string>

#include "base/options/opt_options.h"
#include "geometry/current_system.h"
#include "plana/drawings.h"
#include "view/libio/draw_views.h"
#include "view/mouse3d/mouse_events.h"
#include "view/selection/select_switches.h"
#include "view/selection/snap_records.h"
#include "view/snapping/direction_guides.h"
#include "view/snapping/snap_geometry.h"
#include "view/snapping/snap_toolbar.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"

using namespace snapping;
using geometry::ToGlobal, geometry::ToLocal;

namespace {

constexpr int inViewPlane = 0, inWorkPlane = 2;  // mode words of views

// Drawings and models keep separate grids: "GRID_SPACING_X" is read as
// "QZ_DRAWING_SNAP_GRID_SPACING_X" in the drawing editor and as "QZ_SNAP_GRID_SPACING_X"
// elsewhere.
std::string gridOption(const char* name) {
    return (drawings::Drawings_i::Get()->GetEditorMode() == drawings::EDITOR_DRAWING ? "QZ_DRAWING_SNAP_" : "QZ_SNAP_") + std::string(name);
}
bool isGridOn() { return optOptions_c::Get().GetBool(gridOption("ACTIVATE_GRID")); }

uint32_t when(int isOn, uint32_t kind) { return isOn ? kind : 0; }

}  // namespace

uint32_t io_get_switched_snap_kinds(const diaSnapSettings_t& s) {
    uint32_t kinds = when(isGridOn(), GR_HIT_GRID);
    for (const snapKind_t& kind : snapKinds) kinds |= when(s.*kind.isOn, kind.bit);
    return kinds;
}

uint32_t io_get_snap_mask(const diaSnapSettings_t* settings, const sel_select_filter_t* switches, bool isIn3d) {
    uint32_t mask = GR_HIT_BASE;
    if (switches) mask |= GR_HIT_OBJECT | when(switches->sel_objects_in_joints || switches->sel_custom_objects, GR_HIT_COMPONENT);
    if (!settings) return mask;
    // Free alone also shuts out references and geometry, which other overrides leave as switched.
    if (settings->commandOverride == GR_HIT_FREE) return mask | GR_HIT_FREE;
    const uint32_t switched = io_get_switched_snap_kinds(*settings) | (isIn3d ? settings->commandAddition : 0);
    // A command's override beats the user's. Either replaces the switched kinds and the grid, but
    // not the sources: GR_HIT_END with only reference_tb on gives 0x20 | 0x8 beside the base and
    // owner bits.
    if (const uint32_t only = settings->commandOverride ? settings->commandOverride : settings->override)
        return mask | only | (switched & (GR_HIT_REFERENCE | GR_HIT_GEOMETRY));
    // Only switched kinds are filtered by view; an override above passes as it is.
    return mask | (switched & ~uint32_t(isIn3d ? GR_HIT_EXTENSION : GR_HIT_LINE));
}

bool io_allows_free_snap(const diaSnapSettings_t& settings) {
    return settings.override ? settings.override & GR_HIT_FREE : settings.free_tb;
}

geoTransformation_t io_get_snap_plane(int view) {
    geoTransformation_t plane;
    if (diaGetSnapPlane() == diaSnapWorkPlane || !applGetViewTransformation(view, plane)) wrld_get_work_plane(plane);
    return plane;
}

std::optional<geoTransformation_t> io_get_projection_plane(int view, const diaSnapSettings_t& settings) {
    const int depth = settings.depth_position_om, flatMode = settings.type_plane == diaSnapWorkPlane ? inWorkPlane : inViewPlane;
    // Automatic depth drops picks only while the view's mode matches the chosen plane: with the
    // work plane chosen, mode 2 drops and mode 0 doesn't.
    const bool drops =
        depth == diaSnapOnPlane || depth == diaSnapViewDepth || (depth == diaSnapAutoDepth && io_get_view_mode_word(view) == flatMode);
    return drops ? std::optional(io_get_snap_plane(view)) : std::nullopt;
}

Vector_c io_project_to_snap_plane(const Vector_c& point, int view, const diaSnapSettings_t& settings) {
    const auto plane = io_get_projection_plane(view, settings);
    return plane ? ToLocal(outOf(*plane, seen(into(*plane, ToGlobal(point))))) : point;
}

// Not the opposite of dropping: under automatic depth with the work plane chosen, a view in mode 0
// neither drops nor snaps in space.
bool io_snaps_in_space(int view, const diaSnapSettings_t& settings) {
    const int mode = io_get_view_mode_word(view);
    return settings.depth_position_om == diaSnapInSpace ||
           (settings.depth_position_om == diaSnapAutoDepth && mode != inViewPlane && mode != inWorkPlane);
}

std::optional<Vector_c> io_get_cursor_position(int view, double x, double y, const Vector_c* reference) {
    if (!view) return {};
    const geoTransformation_t plane = io_get_snap_plane(view);
    // The plane is moved parallel to itself through the reference, or stays at its own origin
    // without one.
    const auto carried = [&](const Line_t& sight) { return piercing(sight, reference ? *reference : outOf(plane, {}), normalOf(plane)); };
    if (applGetViewType(view) == 1) {  // a 3-D view has found it already
        const Vector_c point = glGetCursorPoint();
        // Without a reference, or with a sight parallel to the plane, the point found by the 3-D
        // view stands.
        const auto sight = reference ? glGetLineOfSight(view, point) : std::nullopt;
        return ToLocal(sight ? carried(*sight).value_or(point) : point);
    }
    if (!io_view_mode_word_set(view)) return Vector_c{x, y, 0};
    // The two heights only give the direction of sight, since piercing takes the line as endless.
    const auto point = carried({ToGlobal({x, y, 0}), ToGlobal({x, y, 1000})});
    return point ? std::optional(ToLocal(*point)) : std::nullopt;
}

bool selt_snap_to_grid(Vector_c& point) {
    const auto round = [](double& value, const char* spacingName, const char* originName) {
        const double spacing = optOptions_c::Get().GetDouble(gridOption(spacingName));
        const double origin = optOptions_c::Get().GetDouble(gridOption(originName));
        // Too small a spacing leaves its axis alone and avoids a division by zero. With spacing 50
        // and origin 10, 97 becomes 10 + 50 * round(1.74) = 110.
        if (spacing > 0.0001) value = origin + spacing * std::round((value - origin) / spacing);
    };
    if (!isGridOn()) return false;
    round(point.x, "GRID_SPACING_X", "GRID_DELTA_DX");
    round(point.y, "GRID_SPACING_Y", "GRID_DELTA_DY");
    return true;
}

bool io_snap_to_grid(Vector_c& point, int view) {
    geoTransformation_t plane;
    if (!applGetViewTransformation(view, plane)) return false;
    Vector_c inView = into(plane, ToGlobal(point));
    // Rounded on a copy, so the caller's point is untouched when the grid is off; its depth in the
    // view is kept.
    if (!selt_snap_to_grid(inView)) return false;
    point = ToLocal(outOf(plane, inView));
    return true;
}
