/*
 * Creates one view for each chosen line of a grid along x, y or z. The lines come from the grid
 * object, and a box around them, the work area and the parts found there becomes the work area of
 * the views. View settings are loaded once, then copied for each line, given a free name and
 * deepened where leaning legs start at that line. The views are made one after another, so a
 * failure or a cancel ends the run with 0 and leaves those already made.
 */
#include "catalogs/binding/grid_views.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>
#include <vector>

#include "base/tools/tool_dstring.h"
#include "corpa/model/model.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/views_on_grid.h"
#include "corpa/records/types.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/views/grid_views_dialog.h"
#include "dialogs/views/view_dialogs.h"
#include "dialogs/views/view_settings.h"
#include "fundora/cancel.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/table/view_table.h"
#include "view/world/view_extents.h"
#include "view/world/view_worlds.h"

namespace {

// "GRID A", "GRID A-1", "GRID A-2" …
std::string dia_make_unique_view_name(const std::string& prefix, const std::string& label) {
    // With prefix and label both empty the name starts as "-" and goes on as "-1", "-2". A name
    // that ends in a dash gets no second one: "A-" is followed by "A-1", not "A--1".
    const std::string first = (prefix + label).empty() ? "-" : prefix + label;
    std::string name = first;  // which may be a level, "-3000"
    for (int n = 1; applViewNameExists(name); ++n) name = first + (first.ends_with('-') ? "" : "-") + std::to_string(n);
    return name;
}

// The points are written only when the plane could be opened, so use them only after true.
bool dia_get_grid_plane_view(const GridLine_s& line, Vector_c (&points)[3]) {
    const std::unique_ptr<coPlane_c> plane(model::GetCoCreatorInterface()->OpenPlane(line.plane));
    if (plane) std::ranges::copy(plane->Record().p, points);
    return plane != nullptr;
}

// The whole grid, also where the view in which the user works shows less of the building, and what begins there: a dock, a canopy
geometry::Extrema_c areaAround(const std::vector<GridLine_s>& lines) {
    constexpr double around = 1000;
    geometry::Extrema_c area;
    for (const GridLine_s& line : lines) {
        area.Add(line.a);
        area.Add(line.b);
    }
    if (!area.IsEmpty()) area.Grow(around);
    area.Add(wrld_get_current_workarea());
    constexpr int global = 3;
    geometry::Extrema_c whole = area;
    // The search uses the fixed area while the result grows in another box. A part that sticks out
    // is thus taken in whole, but does not draw in the parts beyond it.
    for (const int id : model::Model_i::Get()->ObjectsInBox(area))
        if (geometry::Extrema_c box;
            model::Model_i::Get()->dbGetObjectType(id) == DB_PART && model::Model_i::Get()->GetExtrema(id, global, box))
            whole.Add(box);
    return whole;
}

using Leg_t = std::pair<Vector_c, Vector_c>;

std::vector<Leg_t> leaningLegs(const geometry::Extrema_c& area) {
    constexpr double mostLean = 0.3, plumb = 1;
    std::vector<Leg_t> legs;
    for (const int id : model::Model_i::Get()->ObjectsInBox(area)) {
        // Of the objects found, only parts that are their own father count.
        if (model::Model_i::Get()->dbGetObjectType(id) != DB_PART || model::Model_i::Get()->GetFather(id) != id) continue;
        const std::vector<Vector_c> axis = model::Model_i::Get()->GetAxisPoints(id);
        if (axis.size() != 2) continue;
        const double out = std::hypot(axis[1].x - axis[0].x, axis[1].y - axis[0].y);
        // An axis that runs 500 sideways over a height of 4000 is a leg, as 500 lies between 1 and
        // 0.3 * 4000 = 1200. A plumb column fails the first test, a level beam the second, its
        // height being 0.
        if (out > plumb && out < mostLean * std::abs(axis[1].z - axis[0].z)) legs.emplace_back(axis[0], axis[1]);
    }
    return legs;
}

// Legs that begin on the line and lean away from it are shown whole, up to halfway to the next line.
void reachLegs(dia_view1_dialog_t& settings, const Vector_c (&plane)[3], const std::vector<GridLine_s>& lines,
               const std::vector<Leg_t>& legs) {
    constexpr double farthest = 5000, half = 250;
    const Vector_c normal = geometry::Normalised(geometry::Cross(plane[1] - plane[0], plane[2] - plane[0]));
    const auto outOf = [&](const Vector_c& p) { return geometry::Dot(p - plane[0], normal); };
    double up = farthest, down = farthest;
    for (const GridLine_s& line : lines) {
        const double out = outOf(line.a);
        if (out > 1) up = std::min(up, out / 2);
        if (out < -1) down = std::min(down, -out / 2);
    }
    for (const auto& [a, b] : legs) {
        const auto [low, high] = std::minmax({outOf(a), outOf(b)});
        // One end has to lie within 250 of the plane.
        if (std::min(std::abs(low), std::abs(high)) > half) continue;
        // A leg from 0 to 800 asks for 800 + 250 = 1050 upwards and 250 - 0 = 250 downwards. One
        // that would pass the limit leaves the depth on that side as it is. Depths only grow here,
        // so a deeper setting of the user stays.
        if (high + half < up) settings.v1_depth_up = std::max(settings.v1_depth_up, high + half);
        if (half - low < down) settings.v1_depth_down = std::max(settings.v1_depth_down, half - low);
    }
}

}  // namespace

int dia_create_grid_views(int direction, int id, const model::GridViewRequest_s& request) {
    const int axis = direction - 'x';
    const std::unique_ptr<grdGrid_c> grid(model::GetCoCreatorInterface()->OpenGrid(id));
    // The axis must be checked before it serves as an index into the three arrays below.
    if (!grid || axis < 0 || axis > 2) return 0;
    const int mode = std::array{request.x, request.y, request.z}[axis];
    const std::string prefix = std::array{request.xPrefix, request.yPrefix, request.zPrefix}[axis];
    const std::string set = std::array{request.xAttributes, request.yAttributes, request.zAttributes}[axis];

    std::vector<GridLine_s> lines = grid->GetLines();
    const geometry::SystemScope global{geoTransformation_t()};
    // Must come before the lines of the other axes are erased: the box is to span the grid in all
    // directions.
    const geometry::Extrema_c area = areaAround(lines);
    std::erase_if(lines, [&](const GridLine_s& line) { return line.axis != axis; });
    // Keeps the neighbours for reachLegs, even when the mode leaves only the first (1) or the last
    // (2) line to be shown.
    const std::vector<GridLine_s> all = lines;
    if (!lines.empty() && (mode == 1 || mode == 2)) lines = {mode == 1 ? lines.front() : lines.back()};

    const std::vector<Leg_t> legs = axis < 2 ? leaningLegs(area) : std::vector<Leg_t>();
    const diaViewSettingsScope_c restored;
    if (!diaMeansAppliedViewValues(set)) diaLoadAllAttributes(diaViewPropertiesDialog, set.c_str());
    dia_view1_dialog_t settings = diaSharedViewSettings();
    for (const GridLine_s& line : lines) {
        Vector_c plane[3];
        if (!dia_get_grid_plane_view(line, plane)) continue;
        tool_strncpy_safe(settings.v1_name, dia_make_unique_view_name(prefix, line.label).c_str(), sizeof settings.v1_name);
        // A fresh copy for each line, since reachLegs only raises depths and those of one line
        // would otherwise pass on to the next.
        dia_view1_dialog_t own = settings;
        reachLegs(own, plane, all, legs);
        diaSetViewSettings(&own);
        diaSharedViewSettings().work_area_min = area.min;
        diaSharedViewSettings().work_area_max = area.max;
        if (!wrld_create_view(plane, own, false) || cncl_cancel_pressed()) return 0;
        model::objects::NoteLineOfView(settings.v1_name, line.plane);
    }
    return 1;
}
