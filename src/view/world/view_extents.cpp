/*
 * Works out boxes around the model, the selection or two picked corners, and makes them the work
 * area or the shown part of a view. Work areas are stored as global boxes; zooming carries such a
 * box into the view's display system, where its x and y give the window's rectangle. Views of type
 * 1 then take it through the gl calls, others as coordinates of the kit's work area. Several
 * functions read or switch the current system, so the order of conversions and scopes matters.
 */
#include "view/world/view_extents.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <string>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "corpa/model/model.h"
#include "corpa/records/types.h"
#include "fundora/search_tree.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "view/selection/object_kinds.h"
#include "view/selection/operation_lists.h"
#include "view/table/application_window.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"
#include "view/world/current_world.h"
#include "view/world/world_views.h"

using geometry::Extrema_c;

namespace {

bool isWithinReach(const Extrema_c& box) {  // else nothing would be seen of it, nor of what lies with it
    constexpr double reach = 1e10;
    const auto isNear = [](const Vector_c& p) { return std::abs(p.x) < reach && std::abs(p.y) < reach && std::abs(p.z) < reach; };
    return isNear(box.min) && isNear(box.max);
}

// --- Selected objects, by their selection type

bool isOneOf(int type, std::initializer_list<int> types) { return std::ranges::count(types, type); }
bool isGrid(int type) { return isOneOf(type, {SEL_GRID, SEL_GRID_INSIDE}); }
bool isComponent(int type) { return isOneOf(type, {SEL_JOINT, SEL_MACRO, SEL_JOINT_INSIDE, SEL_MACRO_INSIDE}); }
bool hasBody(int type) {
    return isOneOf(type, {SEL_PART, SEL_POUR_BREAK, SEL_BOLTS, SEL_REBAR, SEL_REFERENCE, SEL_SURFACE, SEL_PART_INSIDE, SEL_POUR,
                          SEL_POUR_PART, SEL_BOLTS_INSIDE, SEL_REBAR_INSIDE, SEL_SURFACE_INSIDE});
}

// A task has the union of the boxes of what is related to it, found by calling this again. Only
// the numbers of those members are known, so their selection types are looked up first.
Extrema_c boxOf(const drSelected_s& object) {  // in the current system; empty: it has none
    constexpr int alone = 2, withMembers = 4;
    model::Model_i& library = *model::Model_i::Get();
    Extrema_c box;
    if (object.type == SEL_VIEW) return box;  // its number is no object
    if (object.type == SEL_TASK) {
        for (const int member : library.GetRelated(object.id, DB_TASK)) box.Add(boxOf({member, 0, sel_get_object_select_type(member)}));
        return box;
    }
    const bool hasMembers = isGrid(object.type) || isComponent(object.type) || object.type == SEL_ASSEMBLY;
    if (library.GetExtrema(object.id, hasMembers ? withMembers : alone, box)) {
        // Types without a body can have a box that is flat in some direction; growing it gives it
        // some thickness.
        if (!hasMembers && !hasBody(object.type)) box.Grow(1);  // points and lines
    } else if (Vector_c points[3]; isComponent(object.type) && library.GetPoints(object.id, points)) {
        // A component for which the library has no extrema is placed by the first of its points.
        box.Add(points[0]);
        box.Grow(350);  // its symbol
    }
    return box;
}

// --- Windows

void adaptToWindow(const char* window, double (&area)[4]) {  // x1, y1, x2, y2
    int pixelsWide = 0, pixelsHigh = 0;
    kit_daw_getworkareasize(window, &pixelsWide, &pixelsHigh);
    // A window without a size counts as square, which also avoids dividing by zero.
    const double ratio = pixelsWide && pixelsHigh ? double(pixelsWide) / pixelsHigh : 1;
    const double width = area[2] - area[0], height = area[3] - area[1];
    // Widens one axis about its middle until the area has the window's proportions; nothing is cut
    // off. In a window of 800 by 400 pixels the ratio is 2: an area of 100 by 100 gets 100 more in
    // x, 50 on either side, and one of 400 by 100 gets 100 more in y.
    const auto widen = [&](int axis, double by) {
        area[axis] -= by / 2;
        area[axis + 2] += by / 2;
    };
    // Tested first because the next branch divides by the height. Such a flat area is left as it
    // is, and the user is told.
    if (height <= 0.1)
        msgShowNumbered(msgWindowTooSmall, msgPromptAndBell);
    else if (ratio > width / height)
        widen(0, ratio * height - width);
    else
        widen(1, width / ratio - height);
}

}  // namespace

// --- Extents

int wrld_get_model_extents(Extrema_c& box) {
    const geometry::SystemScope global{geoTransformation_t()};
    const bool hasObjects = gettreeminmax(box);
    // Objects beyond reach lead to the same substitute box as an empty model, but the answer is
    // still 1 then: it tells whether there are objects, not whose box it is.
    if (!hasObjects || !isWithinReach(box)) box = {{-1000, -1000, -1000}, {100000, 100000, 100000}};
    box.Grow(1000);
    return hasObjects;
}

int wrld_get_selection_extrema(Extrema_c& box, double margin, bool global) {
    const geometry::SystemScope system(global ? geoTransformation_t() : geometry::Current());
    Extrema_c grid;
    box = {};
    for (const drSelected_s& object : sel_get_selected_rows()) {
        const Extrema_c own = boxOf(object);
        // An object without a usable box is reported on the standard output and skipped; the
        // others still count.
        if (own.IsEmpty() || !isWithinReach(own))
            std::printf("Error in object Extrema, id %d\n", object.id);
        else if (isGrid(object.type))
            grid = own;
        else
            box.Add(own);
    }
    if (box.IsEmpty()) box = grid;
    const bool isFound = !box.IsEmpty();
    if (!isFound) {
        // Gives the empty box a place, the origin of the system in use, so that growing it works
        // and the caller gets a valid box along with the answer 0.
        box.Add(Vector_c());
        msgShowNumbered(msgSelectObjectsFirst, msgPromptAndBell);
    }
    box.Grow(margin);
    return isFound;
}

Extrema_c wrld_get_current_workarea() {
    const int view = wrld_get_current_world();
    Extrema_c box;
    // The tests run from left to right: the camera is asked for only when the number belongs to an
    // open model view. If it cannot be had either, the model's extents fill the box, so the caller
    // gets one in any case.
    if (!applIsModelViewIndex(view) || !applIsViewOpen(view) || !applGetViewCamera(view, box.min, box.max)) wrld_get_model_extents(box);
    return box;
}

// --- Work areas

int wrld_set_view_workarea_box(int view, const Vector_c& first, const Vector_c& second) {
    applView_t row;
    Vector_c corners[] = {first, second};
    if (!applGetViewRecord(row, view) || !wrld_points_to_view_coordinates(view, corners)) return 0;
    Extrema_c box;
    // The picks give x and y, the view gives z. Depths are distances from the plane, so with 500
    // down and 1000 up the box reaches from z = -500 to z = 1000.
    box.Add(Vector_c{corners[0].x, corners[0].y, -row.depth_down});
    box.Add(Vector_c{corners[1].x, corners[1].y, row.depth_up});
    constexpr double least = 1;
    if (box.max.x - box.min.x < least || box.max.y - box.min.y < least) {  // two picks above each other: nothing would be seen
        msgShowNumbered(msgWindowTooSmall, msgPromptAndBell);
        return 0;
    }
    // Work areas lie along the global axes. For a view at an angle to them, the global box around
    // the turned one can be larger than what was picked.
    box = geometry::TransformBox(row.view_system.toGlobal, box);
    return applSetViewCamera(view, box.min, box.max);
}

// Brings the global area into the view's system and tests whether its whole z range lies between
// the view's two depths.
static bool isDeepAs(const applView_t& view, const Extrema_c& area) {
    const Extrema_c box = geometry::TransformBox(view.view_system.toLocal, area);
    return box.min.z >= -view.depth_down && box.max.z <= view.depth_up;
}

// A view that has shown all of its work area, and no storey or line of it, does so afterwards.
static void deepenTo(int view, const Extrema_c& area) {
    applView_t row;
    if (!applGetViewRecord(row, view) || isDeepAs(row, area)) return;
    const Extrema_c box = geometry::TransformBox(row.view_system.toLocal, area);
    // Depths grow here and do not shrink. With depth_down at 500 and a box down to z = -2000 it
    // becomes 2000; with a box down to -300 it stays 500.
    row.depth_down = std::max(row.depth_down, -box.min.z);
    row.depth_up = std::max(row.depth_up, box.max.z);
    applUpdateViewRow(row);
}

int wrld_fit_workarea(int view, int selectedOnly) {
    Extrema_c box;
    if (!applIsModelViewIndex(view) || (selectedOnly && !wrld_get_selection_extrema(box, 100, true))) return 0;
    if (!selectedOnly) wrld_get_model_extents(box);
    applView_t before;
    // Must be read before applSetViewCamera replaces the stored box. It tells whether the view was
    // deep enough for its old work area; a view that cut off part of it keeps its depths below.
    const bool isWhole = applGetViewRecord(before, view) && isDeepAs(before, {before.box_min, before.box_max});
    if (!applSetViewCamera(view, box.min, box.max)) return 0;
    if (isWhole) deepenTo(view, box);
    drawings::Drawings_i::Get()->DispatchEvents();  // the view is drawn anew
    // The view is made current for the zoom and stays so afterwards.
    if (wrld_set_current_world(view)) wrld_zoom_to_workarea();
    return 1;
}

// --- Zooming

int wrld_zoom_to_workarea() { return wrld_zoom_view_to_workarea(wrld_get_current_world()); }

int wrld_zoom_view_to_workarea(int view) {
    geoTransformation_t display;
    Extrema_c box;
    if (!wrld_get_view_display_transformation(view, display) || !applGetViewCamera(view, box.min, box.max)) return 0;
    const bool is3d = applGetViewType(view) == 1;
    if (is3d) glSetViewCentreFromWorkArea(view);

    const auto [min, max] = geometry::TransformBox(display.toLocal, box);
    const Vector_c percent = (max - min) * 0.01;
    // One percent is left free at the left, right and bottom, and four at the top. A box of 1000
    // by 500 gets 10 on either side, 5 below and 20 above, before the window's proportions widen
    // it.
    double area[] = {min.x - percent.x, min.y - percent.y, max.x + percent.x, max.y + 4 * percent.y};
    const std::string window = applGetViewFirstWindowName(view);
    adaptToWindow(window.c_str(), area);
    // Set after the fitting, so the area to come back to already has the proportions of the
    // window.
    daw_setoriginal(window.c_str(), area);
    if (is3d) {
        glFrameRectangle(view, area);
        glSetOrbitFromWorkArea(view);
        glSetWorkAreaBox(view);
    } else {
        kit_daw_setworkareacoordinates(window.c_str(), area);
    }
    kit_daf_refreshframe(window.c_str());
    return 1;
}

int wrld_zoom_view_to_box(int view, Extrema_c box) {
    geoTransformation_t display;
    if (box.IsEmpty() || !wrld_get_view_display_transformation(view, display)) return 0;
    box.Grow(1);
    // This step needs the caller's system, so it must come before the scope makes the display
    // system the current one. From global the box then goes on into the display system, in which
    // glZoomToBox gets it.
    box = geometry::TransformBox(geometry::Current().toGlobal, box);
    const geometry::SystemScope there(display);
    return glZoomToBox(view, geometry::TransformBox(display.toLocal, box));
}

int wrld_zoom_current_view_to_box(const Extrema_c& box) { return wrld_zoom_view_to_box(wrld_get_current_world(), box); }

int wrld_zoom_view_to_selection() {
    const int view = wrld_get_current_world();
    geoTransformation_t display;
    if (!wrld_get_view_display_transformation(view, display)) return 0;
    // With the display system current, the extrema of the selection come out along the axes of the
    // view, and x and y can be used for the window directly.
    const geometry::SystemScope there(display);
    Extrema_c box;
    if (!wrld_get_selection_extrema(box, 0, false)) return 0;
    constexpr double pointSize = 10, surroundings = 250;
    if (geometry::Distance(box.min, box.max) < pointSize) box.Grow(surroundings);  // alone, a point or a splice would fill the view
    if (applGetViewType(view) == 1) return glZoomToBox(view, box);

    // Five percent of the longer side, on all four sides: 100 for a box of 2000 by 500. The 1
    // keeps the margin above zero.
    const double margin = std::max({box.max.x - box.min.x, box.max.y - box.min.y, 1.}) * 0.05;
    double area[] = {box.min.x - margin, box.min.y - margin, box.max.x + margin, box.max.y + margin};
    const std::string window = applGetViewFirstWindowName(view);
    adaptToWindow(window.c_str(), area);
    // Has to precede the new coordinates, while the window still has its former area.
    daw_storeprevious(window.c_str());
    kit_daw_setworkareacoordinates(window.c_str(), area);
    return kit_daf_refreshframe(window.c_str()) == FNK_ERROR_OK;
}
