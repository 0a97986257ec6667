/*
 * Opens model views in steps and closes them again. A world is made from a definition whose plane
 * points are global, then it gets a window, is posted as open, and messages are delivered; some
 * ways of opening also zoom. Closing clears the graphics before the view is deleted. Two shared
 * values steer calls that come in meanwhile: canDelete at 0 turns closing requests into no-ops,
 * and undrawnView names a view that gets no drawing.
 */
#include "view/world/view_worlds.h"

#include <algorithm>
#include <string>
#include <utility>

#include "base/options/opt_options.h"
#include "base/undo_steps.h"
#include "corpa/model/model.h"
#include "dialogs/views/view_lists.h"
#include "dialogs/views/view_settings.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "plana/drawings.h"
#include "view/libio/draw_views.h"
#include "view/selection/selection_table.h"
#include "view/space/view_state.h"
#include "view/table/application_view.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/view_extents.h"
#include "view/world/work_planes.h"
#include "view/world/world_views.h"

namespace {

int canDelete = 1;
int undrawnView = 0;  // one that is only stored: nobody sees what it would show

void deliverMessages() { drawings::Drawings_i::Get()->DispatchEvents(); }

// --- Windows

struct Window_s {
    int placement[4];  // x, y, width, height
    double area[4] = {0, 0, 1000, 1000};
};

Window_s windowOfOptions(const std::string& prefix, int usualSize) {
    const auto option = [&](const char* name) { return optOptions_c::Get().GetInt(prefix + name); };
    // A size below 10 counts as not set and gives way to the usual one; positions are taken as
    // they are.
    const auto size = [&](const char* name) { return option(name) < 10 ? usualSize : option(name); };
    return {{option("POSITION_X"), option("POSITION_Y"), size("WIDTH"), size("HEIGHT")}};
}

bool addWindow(int view, Window_s window) {
    return applAddViewWindow(view, 0, window.area, window.placement, applGetViewWindowName(view)) > 0;
}

bool addCascadedWindow(int view) {
    Window_s window = windowOfOptions("QZ_VIEW_", 500);
    // View 1 lies at the place from the options, view 4 is 66 pixels further in x and in y, so
    // windows do not cover each other fully.
    for (const int i : {0, 1}) window.placement[i] += 22 * (view - 1);
    return addWindow(view, window);
}

// --- Worlds

int createWorld(const dia_view1_dialog_t& definition) {  // the view, still without a window; 0 none
    // The three points are global, so they are set while the global system is current. The plane
    // is then read back as a transformation, and the global system is restored before the view is
    // made. Points that give no plane end this before a view exists.
    const geometry::SystemScope global{geoTransformation_t()};
    if (!geo_set_transformation_by_three_points_only(definition.plane[0], definition.plane[1], definition.plane[2])) return 0;
    const geoTransformation_t plane = geometry::Current();
    geo_reset_transformation_to_global();
    wrld_invalidate_view_record_cache();
    const int view = applCreateModelView(0);
    if (view < 1) return 0;
    deliverMessages();
    wrld_set_draw_world(view);
    const bool isSet = applSetViewTransformation(view, plane) && applSetViewDisplayTransformation(view, plane) &&
                       applSetViewRange(view, definition.v1_depth_up, definition.v1_depth_down) &&
                       (!definition.v1_perspective || wrld_set_view_angles(view, definition.v1_rotate_z, definition.v1_rotate_x, false));
    return isSet ? view : 0;
}

int draw(int view) {
    applPostOpenView(view);
    deliverMessages();
    return view;
}

int openOnPlane(const Vector_c (&points)[3], int* view) {  // in the current system
    // A copy, so the plane set in the next line does not get into the shared settings.
    dia_view1_dialog_t definition = diaSharedViewSettings();
    std::ranges::transform(points, definition.plane, geometry::ToGlobal);
    // Asked before opening, since the new view may take the last free number; asked afterwards, a
    // view that did open could be reported as one too many.
    const bool isFull = !applGetFreeModelViewNumber();
    const int result = wrld_open_view(definition, view);
    diaRefreshViewLists();
    if (isFull) diaReportTooManyViews();
    return result;
}

}  // namespace

// --- Opening

int wrld_open_view(const dia_view1_dialog_t& definition, int* number) {
    const int view = createWorld(definition);
    // Handed out before the window is added, so the caller has the number even when a later step
    // fails.
    if (number) *number = view;
    return view && addCascadedWindow(view) && draw(view) && wrld_zoom_view_to_workarea(view);
}

int wrld_open_view_from_dialog() {
    int view = 0;
    wrld_open_view(diaSharedViewSettings(), &view);
    return view;
}

int wrld_open_basic_view(const dia_view1_dialog_t& definition, int placement, const double (&area)[4], int leastWidth, int leastHeight,
                         const char* toolbar) {
    // Read at the first call and kept: a later change of the option has no effect while the
    // program runs.
    static const bool isInParent = optOptions_c::Get().GetBool("QZ_MDIBASICVIEWPARENT");
    const int view = createWorld(definition);
    if (!view) return 0;
    Window_s window = windowOfOptions("QZ_BASICVIEW_", 375);
    std::ranges::copy(area, window.area);
    window.placement[2] = std::max(window.placement[2], leastWidth);
    window.placement[3] = std::max(window.placement[3], leastHeight);
    // The offsets use the final size, so the least sizes must be applied before. A window of 375
    // by 375 at 100, 100 goes to y = 504 for placement 2, to x = 485 for 3, and to both for 4.
    if (placement == 2 || placement == 4) window.placement[1] += window.placement[3] + 29;
    if (placement == 3 || placement == 4) window.placement[0] += window.placement[2] + 10;
    // Toolbar and MDI mode are settings shared by all windows. They are changed just for this one
    // and put back whether or not it could be added.
    const std::string toolbarBefore = applExchangeWindowToolbar(toolbar ? toolbar : "");
    const bool before = applSetMdiMode(isInParent), isAdded = addWindow(view, window);
    applSetMdiMode(before);
    applExchangeWindowToolbar(toolbarBefore);
    return isAdded ? draw(view) : 0;
}

int wrld_open_basic_view_at(const dia_view1_dialog_t& definition, int placement, const double (&area)[4]) {
    return wrld_open_basic_view(definition, placement, area, 0, 0, nullptr);
}

int wrld_create_view(const Vector_c (&points)[3], dia_view1_dialog_t definition, bool open) {
    std::ranges::transform(points, definition.plane, geometry::ToGlobal);
    if (open) return wrld_open_view(definition, nullptr);
    const int current = wrld_get_current_world();
    // Must be set before createWorld, which delivers messages itself: if one of them leads to
    // wrld_open_view_window, the number is already known there and the drawing is left out.
    undrawnView = applGetFreeModelViewNumber();
    const int view = createWorld(definition);
    if (view) {
        deliverMessages();
        wrld_close_modelling_world(view);
        // Making the view has changed the current world; commands go on in the one they had.
        wrld_set_current_world(current);
    }
    undrawnView = 0;
    return view != 0;
}

int wrld_create_and_open_view(const Vector_c (&points)[3]) { return openOnPlane(points, nullptr); }
int wrld_open_view_on_work_plane() { return openOnPlane({{0, 0, 0}, {1000, 0, 0}, {0, 1000, 0}}, nullptr); }

int wrld_open_view_on_object_plane(int object, int plane, int* view) {
    // While the global system is current, ToGlobal in openOnPlane leaves the points as they are.
    const geometry::SystemScope global{geoTransformation_t()};
    Vector_c points[3];
    return wrld_get_object_plane(object, plane, 0, points) && openOnPlane(points, view);
}

int wrld_open_view_window(int view, int open, applReach_e reach) {
    wrld_invalidate_view_record_cache();
    if (view > 0) wrld_set_draw_world(view);
    if (open && !addCascadedWindow(view)) return 0;
    if (open && applGetViewType(view) == 0) wrld_zoom_view_to_workarea(view);  // a 3-D view follows when it has its projection
    wrld_set_current_world(view);  // the view that the user sees last is the one that commands work in
    if (view == undrawnView) return 1;
    // If the view has no display transformation to give, this stays the current system and the
    // view is drawn in that.
    geoTransformation_t display = geometry::Current();
    wrld_get_view_display_transformation(view, display);
    // The scope lasts for this if statement: the objects are drawn with the display system
    // current, and the axis symbol below with the caller's system again. For an unchanged reach
    // the view is refreshed, otherwise it is told whether the reach became smaller.
    if (const geometry::SystemScope there(display);
        !(reach == APPL_REACH_SAME ? io_refresh_view(view, 0) : io_follow_reach(view, reach == APPL_REACH_SMALLER)))
        return 0;
    io_draw_axis_symbol(view);
    return 1;
}

// --- Closing

int wrld_set_world_deletion(int on) { return std::exchange(canDelete, on); }
int wrld_clear_view_graphics(int view, int keep) { return applClearViewGraphics(view, keep); }

int wrld_delete_view(int view) {
    if (applIsViewOpen(view)) selt_unselect_object(view, 0);
    wrld_clear_view_graphics(view, 0);
    const int result = gr_delete_view(view);
    drawings::Drawings_i::Get(0)->DisplayChanged();
    deliverMessages();  // with which its number is free again
    return result;
}

int wrld_close_modelling_world(int view) {
    // Counts as done, so a window that closes during a deletion does not report a failure.
    if (!canDelete) return 1;
    const int before = wrld_set_world_deletion(0);  // its windows close meanwhile
    const int result = wrld_delete_view(view);
    // Puts back the former value and not simply 1, in keeping with what the caller had set.
    wrld_set_world_deletion(before);
    return result;
}

int wrld_delete_modelling_world(int view) {
    // Tested here as well, or a call that deletes nothing would still close the undo step and
    // refresh the lists.
    if (!canDelete) return 1;
    const int result = wrld_close_modelling_world(view);
    cmdCloseUndoStep();
    diaRefreshViewLists();
    return result;
}

int wrld_delete_view_record(int view) {
    // Unlike the two above, this answers 0 while deletion is off, because the row is still there.
    if (!canDelete || !applDeleteViewRow(view)) return 0;
    drawings::Drawings_i::Get(0)->DisplayChanged();
    return 1;
}
