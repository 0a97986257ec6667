#include "view/world/view_moves.h"

#include <algorithm>

#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"
#include "view/selection/operation_lists.h"
#include "view/space/view_state.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/world/world_views.h"

int viewGetSelectedViewId() {
    constexpr int view = 251;  // selection type
    const drSelection_t rows = sel_get_selected_rows();
    const auto found = std::ranges::find(rows, view, &drSelected_s::type);
    return found == rows.end() ? 0 : found->id;
}

int wrld_move_view(int view, const Vector_c& by) {
    applView_t row;
    if (!std::isfinite(geometry::Length(by)) || !applGetViewRecord(row, view)) return 0;
    const Vector_c global = geometry::DirectionToGlobal(by);
    row.view_system.toGlobal.t += global;
    row.view_system.toLocal.t -= geometry::TransformDirection(row.view_system.toLocal, global);
    row.display_system = row.view_system;
    if (row.projection == 1) geo_make_view_transformation(row.display_system);
    if (!applUpdateViewRow(row)) return 0;
    const int before = wrld_get_view_modify_flag();
    wrld_set_view_modify_flag(0);
    wrld_modify_view(row);
    wrld_set_view_modify_flag(before);
    return 1;
}
