/*
 * Keeps the number of the current world, converts points between the systems of views, and changes
 * how views are projected. A change copies the view's record, alters projection and angles in the
 * copy and hands it to writeAndApply, which writes the row before wrld_modify_view sets display
 * system, depth range and angles. Record lookups share a cache that holds one view at a time.
 * Helpers that need another coordinate system for a while put the caller's back afterwards.
 */
#include "view/world/world_views.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "corpa/model/model.h"
#include "fundora/log.h"
#include "geometry/geo_transformation.h"
#include "plana/drawings.h"
#include "view/libio/draw_views.h"
#include "view/snapping/snap_toolbar.h"
#include "view/space/view_state.h"
#include "view/table/application_view.h"
#include "view/table/application_window.h"
#include "view/table/e3_view.h"
#include "view/table/looking.h"
#include "view/world/current_world.h"
#include "view/world/work_area_zoom.h"

namespace {

// Stored as numbers in the projection field of view records, so existing values must keep their
// meaning.
enum Projection_e { InItsPlane = 0, Turned = 1, OnWorkPlane = 2, TurnedFromWorkPlane = 12 };

int currentWorld = 0;

// Takes the points from the current system into the given one. That system becomes current on the
// way, and the scope undoes this, so only the points change.
int toSystem(const geoTransformation_t& system, std::span<Vector_c> points) {
    const geometry::SystemScope restored(geometry::Current());
    geo_change_transformation(system, static_cast<int>(points.size()), points.data());
    return 1;
}

int fromSystem(const geoTransformation_t& system, std::span<Vector_c> points) {
    {
        // The inner block matters: the points become global while the given system is current, and
        // its end brings the caller's system back, into which they are then converted.
        const geometry::SystemScope there(system);
        geo_transform_points_to_global(static_cast<int>(points.size()), points.data());
    }
    geo_transform_points_to_local(static_cast<int>(points.size()), points.data());
    return 1;
}

// The horizontal direction and the vertical one of a view that is seen from these angles, as points of its system.
bool makeAngleSystem(double aboutZ, double aboutX, geoTransformation_t& system) {
    // Adds one turn at most, so -90 becomes 270 and the tests for right angles below need only one
    // value each.
    const auto positive = [](double degrees) { return degrees < 0 ? degrees + 360 : degrees; };
    const auto isNear = [](double degrees, double wanted) { return std::abs(degrees - wanted) < 0.05; };
    const double a = positive(aboutZ), b = positive(aboutX), toRadians = std::numbers::pi / 180;
    const double cosA = std::cos(a * toRadians), sinA = std::sin(a * toRadians);
    const double cosB = std::cos(b * toRadians), sinB = std::sin(b * toRadians);

    const geometry::SystemScope restored(geometry::Current());
    geo_reset_transformation_to_global();
    // Points along (cos a, -sin a) and gets shorter towards a right angle: 60 degrees give (250,
    // -433, 0). At 90 and 270 nothing would be left to define an axis, so the next lines set y by
    // hand.
    Vector_c x{1000 * std::abs(cosA) * cosA, -1000 * std::abs(cosA) * sinA, 0}, y{0, 0, 1000};
    if (isNear(a, 90)) x.y = -1000;
    if (isNear(a, 270)) x.y = 1000;
    // A first, upright system from the horizontal direction and global z. In it y is tilted by b:
    // 0 leaves it upright, 90 lays it along the negative local z.
    if (geo_set_transformation_by_three_points_only({}, x, y)) {
        y = {0, 1000 * cosB, -1000 * sinB};
        if (isNear(b, 90)) y.z = -1000;
        if (isNear(b, 270)) y.z = 1000;
        geo_transform_point_to_global(y);
        // Both points are global by now, so the final system has to be built from the global one
        // again.
        geo_reset_transformation_to_global();
    }
    if (!geo_set_transformation_by_three_points_only({}, x, y)) return false;
    // Copied out before the scope puts the caller's system back.
    system = geometry::Current();
    return true;
}

int writeAndApply(const applView_t& view) {
    model::Model_i& library = *model::Model_i::Get();
    const applLookingScope_c looking;
    // The earlier value is put back whether or not the update succeeds. If the row can't be
    // written, the view isn't changed either.
    const int before = library.SetViewUpdateSwitch(1);  // the view follows, whatever runs
    const int result = applUpdateViewRow(view) && wrld_modify_view(view);
    library.SetViewUpdateSwitch(before);
    return result;
}

}  // namespace

int wrld_get_current_world() { return currentWorld; }
int wrld_set_current_world(int world) {
    // Set before the call so that questions asked during it get the new number; a failure puts the
    // old one back below.
    const int before = std::exchange(currentWorld, world);  // the drawing library asks back meanwhile
    if (applSetCurrentView(world)) return 1;
    if (world == 10 || (world > 10 && drawings::Drawings_i::Get(0)->GetIdentifierOfWorld(world)))
        return 1;  // a sheet without a window of ours
    currentWorld = before;
    return 0;
}

int wrld_follow_active_view() {
    const int view = wrld_get_view_of_workarea(nullptr);
    // Happens even when the current world stays as it is. The answer is 1 only if the world really
    // changed, so 0 also means that the view was current already.
    model::Model_i::Get()->SetCursorView(view);
    return view != currentWorld && applIsModelViewIndex(view) && applIsViewOpen(view) && wrld_set_current_world(view);
}

// ---- Records

int wrld_get_view_record(int world, applView_t& record) {
    const applView_t* cached = wrld_get_cached_view_record();
    if ((!cached || cached->view_number != world) && !wrld_load_view_record(world)) return 0;
    record = *wrld_get_cached_view_record();
    return 1;
}

int wrld_load_view_record(int world) {
    const applView_t* record = applFindViewRecord(world);
    if (record) return wrld_put_view_record_cache(*record);
    // A failed search empties the cache, so the record of an earlier view can't be taken for this
    // one.
    wrld_invalidate_view_record_cache();
    return 0;
}
int wrld_reload_current_view_record() { return wrld_load_view_record(currentWorld); }

int wrld_get_view_depths(int world, double& up, double& down) {
    applView_t record;
    const int isThere = wrld_get_view_record(world, record);
    up = isThere ? record.depth_up : 0;
    down = isThere ? record.depth_down : 0;
    return isThere;
}

int wrld_get_view_scale(int world, double& value, int& flag) {
    applView_t record;
    const int isThere = wrld_get_view_record(world, record);
    // Without a record the caller still gets usable values, 100 and 1, along with the answer 0.
    value = isThere ? record.text_value : 100;
    flag = isThere ? record.point_type : 1;
    return isThere;
}

int wrld_get_current_view_box(Vector_c& min, Vector_c& max) {
    Vector_c low, high;
    if (!applGetViewCamera(currentWorld, low, high)) return 0;
    geometry::Extrema_c box;
    // The bits of the number choose low or high for x, y and z: corner 5 is high x, low y, high z.
    // Eight corners are needed because the current system may be turned against the box, and two
    // opposite ones would then not give its extremes.
    for (int corner = 0; corner < 8; ++corner)
        box.Add(geometry::ToLocal({corner & 1 ? high.x : low.x, corner & 2 ? high.y : low.y, corner & 4 ? high.z : low.z}));
    min = box.min;
    max = box.max;
    return 1;
}

// ---- Coordinate systems

int wrld_get_view_transformation(int world, geoTransformation_t& system) { return applGetViewTransformation(world, system); }
int wrld_get_view_display_transformation(int world, geoTransformation_t& system) { return applGetViewDisplayTransformation(world, system); }

int wrld_points_to_view_coordinates(int world, std::span<Vector_c> points) {
    geoTransformation_t system;
    // Without a system for the view the points stay untouched, as in the three functions that
    // follow.
    return wrld_get_view_transformation(world, system) && toSystem(system, points);
}
int wrld_points_from_view_coordinates(int world, std::span<Vector_c> points) {
    geoTransformation_t system;
    return wrld_get_view_transformation(world, system) && fromSystem(system, points);
}
int wrld_points_to_view_display_coordinates(int world, std::span<Vector_c> points) {
    geoTransformation_t system;
    return wrld_get_view_display_transformation(world, system) && toSystem(system, points);
}
int wrld_points_from_view_display_coordinates(int world, std::span<Vector_c> points) {
    geoTransformation_t system;
    return wrld_get_view_display_transformation(world, system) && fromSystem(system, points);
}

int wrld_remember_view_display_transformation(int world) {
    geoTransformation_t system;
    // The cache keeps the world's number with the system; wrld_points_to_stored_world_coordinates
    // converts only if that number matches. It therefore works with the system as it was
    // remembered, even if the view has been turned since.
    return wrld_get_view_display_transformation(world, system) && wrld_set_display_system_cache(world, system);
}
int wrld_points_to_stored_world_coordinates(int world, std::span<Vector_c> points) {
    geoTransformation_t system;
    return world && wrld_get_display_system_cache(system) == world && toSystem(system, points);
}

int wrld_points_to_work_plane(std::span<Vector_c> points) {
    geoTransformation_t system;
    wrld_get_work_plane(system);
    return toSystem(system, points);
}

// Follows the line of sight through each displayed point to the plane z = 0 of the system that is
// current at the call. Answers 1 if at least one point could be projected; the others keep their
// old values.
int wrld_project_points_to_work_plane(int world, std::span<Vector_c> points) {
    applView_t view;
    if (points.empty() || !wrld_get_view_record(world, view)) return 0;
    // Such a view isn't turned, so its points are left as they are.
    if (view.projection == 0) return 1;
    int result = 0;
    for (Vector_c& point : points) {
        // Two points on the line of sight, one in the display plane and one 1000 behind or before
        // it.
        Vector_c line[2] = {{point.x, point.y, 0}, {point.x, point.y, 1000}};
        fromSystem(view.display_system, line);
        const double rise = line[1].z - line[0].z;
        if (std::abs(rise) < 1e-6) continue;  // the plane is seen from its side
        // The share of the line at which z becomes 0. From (0, 0, 50) to (0, 100, -50) the rise is
        // -100 and t is 0.5, which gives (0, 50, 0).
        const double t = -line[0].z / rise;
        point = {line[0].x + t * (line[1].x - line[0].x), line[0].y + t * (line[1].y - line[0].y), 0};
        result = 1;
    }
    return result;
}

bool wrld_view_plane_is_work_plane(int world) {
    geoTransformation_t view, plane;
    wrld_get_work_plane(plane);
    return wrld_get_view_transformation(world, view) && geo_transformations_equal(view, plane);
}

// ---- Changes

int wrld_modify_view(const applView_t& view) {
    qzAssert(view.visibility, "view->visibility");
    const int world = view.view_number;
    int result = 1;
    if (world > 0) applSetViewWindowTitle(world, applGetViewWindowName(world));
    if (view.view_type == 1) {
        drawings::Drawings_i::Get(0)->DisplayChanged();
        wrld_put_view_record_cache(view);
    } else {
        const geometry::SystemScope restored(geometry::Current());
        if (world > 0) {
            wrld_set_draw_world(world);
            geoTransformation_t system;
            // Asked before the work plane may overwrite system, so that a view without a system of
            // its own doesn't get a display system here.
            const bool isThere = wrld_get_view_transformation(world, system);
            if (view.projection == OnWorkPlane) wrld_get_work_plane(system);
            if (isThere) result = applSetViewDisplayTransformation(world, system);
            applSetViewRange(world, view.depth_up, view.depth_down);
            const bool isTurned = view.projection == Turned || view.projection == TurnedFromWorkPlane;
            // Has to come after the display system has been set, since the angles replace it. It
            // doesn't redraw, because DisplayChanged follows at once.
            if (isTurned) wrld_set_view_angles(world, view.rotate_z, view.rotate_x, false);
            drawings::Drawings_i::Get(0)->DisplayChanged();
        }
    }
    io_draw_axis_symbol(world);
    return result;
}

// The angles are absolute and replace the present display system; adding to earlier angles is left
// to wrld_rotate_view.
int wrld_set_view_angles(int world, double aboutZ, double aboutX, bool redraw) {
    geoTransformation_t system;
    if (!world || !makeAngleSystem(aboutZ, aboutX, system) || !applSetViewDisplayTransformation(world, system)) return 0;
    if (redraw) drawings::Drawings_i::Get(0)->DisplayChanged();
    return 1;
}

int wrld_rotate_view(int world, double aboutZ, double aboutX) {
    applView_t view;
    if (!wrld_get_view_record(world, view) || !wrld_set_current_world(world)) return 0;
    // A view still lying in a plane has no angles to add to, so they start afresh. The 90 added to
    // aboutX is the tilt that makeAngleSystem takes for a view from above: turning by (30, 0)
    // stores 30 and 90.
    if (view.projection == InItsPlane || view.projection == OnWorkPlane) {
        view.projection = view.projection == InItsPlane ? Turned : TurnedFromWorkPlane;
        view.rotate_z = aboutZ;
        view.rotate_x = aboutX + 90;
    } else {
        view.rotate_z += aboutZ;
        view.rotate_x += aboutX;
    }
    // Keeps repeated turns within one turn: 350 + 20 becomes 10. The sign stays, so -370 becomes
    // -10, which makeAngleSystem reads as 350.
    view.rotate_z = std::fmod(view.rotate_z, 360);
    view.rotate_x = std::fmod(view.rotate_x, 360);
    return writeAndApply(view);
}

int wrld_cycle_projection(int world) {
    applView_t view;
    if (!applIsModelViewIndex(world) || !wrld_get_view_record(world, view)) return 0;
    constexpr int workPlane = 4;
    switch (view.projection) {
        case InItsPlane: view.projection = Turned; break;
        case OnWorkPlane: view.projection = TurnedFromWorkPlane; break;
        case Turned:
        // The way back depends on the snap plane chosen now, not on the plane from which the view
        // was turned.
        case TurnedFromWorkPlane: view.projection = diaGetSnapPlane() == workPlane ? OnWorkPlane : InItsPlane; break;
        // An unknown projection stays as it is, but the record is still written and applied.
        default: break;
    }
    return writeAndApply(view);
}
