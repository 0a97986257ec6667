/*
 * Finds the first selected view and moves the plane of a view. A move is worked out on a copy of
 * the view's row; once that is stored, the view is modified with the modify flag at 0, and the
 * flag gets its former value back.
 */
#include "view/world/view_moves.h"

#include <algorithm>

#include "corpa/records/types.h"
#include "geometry/geo_transformation.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "view/selection/operation_lists.h"
#include "view/space/view_state.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/world/world_views.h"

int viewGetSelectedViewId() {
    const drSelection_t rows = sel_get_selected_rows();
    const auto found = std::ranges::find(rows, SEL_VIEW, &drSelected_s::type);
    return found == rows.end() ? 0 : found->id;
}

namespace {

double shownDepth(const applView_t& row) {  // of the work area
    const geometry::Extrema_c area = geometry::TransformBox(row.view_system.toLocal, {row.box_min, row.box_max});
    return std::min(area.max.z, row.depth_up) - std::max(area.min.z, -row.depth_down);
}

}  // namespace

int wrld_move_view(int view, const Vector_c& by) {
    applView_t row;
    // A vector that is not finite would spoil both matrices, so it is refused before anything
    // changes.
    if (!std::isfinite(geometry::Length(by)) || !applGetViewRecord(row, view)) return 0;
    const Vector_c global = geometry::DirectionToGlobal(by);
    const double depthBefore = shownDepth(row);
    row.view_system.toGlobal.t += global;
    // toLocal is the inverse of toGlobal: when the origin moves by a vector, the inverse loses
    // that vector turned into the view's axes. Changing one without the other would break the
    // pair.
    row.view_system.toLocal.t -= geometry::TransformDirection(row.view_system.toLocal, global);
    // Take a plane at height 2500 with depths of 500 and an area from 0 to 3000: 1000 is shown.
    // Moved up by 1000, nothing would be left, so the area is extended to 4000. A loss of up to 1
    // is ignored.
    if (shownDepth(row) < depthBefore - 1) {  // it ended where the view did: now it reaches there, too
        geometry::Extrema_c area{row.box_min, row.box_max};
        area.Add(row.box_min + global);
        area.Add(row.box_max + global);
        row.box_min = area.min;
        row.box_max = area.max;
    }
    row.display_system = row.view_system;
    if (row.projection == 1) geo_make_view_transformation(row.display_system);
    if (!applUpdateViewRow(row)) return 0;
    const int before = wrld_get_view_modify_flag();
    wrld_set_view_modify_flag(0);
    wrld_modify_view(row);
    wrld_set_view_modify_flag(before);
    return 1;
}
