#include "view/world/view_moves.h"

#include <algorithm>

#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "shell/views/view_table.h"
#include "shell/windows/e3_view.h"
#include "view/selection/operation_lists.h"

int viewGetSelectedViewId() {
    constexpr int view = 251;  // selection type
    const drSelection_t rows = sel_get_selected_rows();
    const auto found = std::ranges::find(rows, view, &drSelected_s::type);
    return found == rows.end() ? 0 : found->id;
}

bool viewMoveByVector(int view, const Vector_c& by) {
    applView_t row;
    if (!std::isfinite(geometry::Length(by)) || !applGetViewRecord(row, view)) return false;
    const Vector_c global = geometry::DirectionToGlobal(by);
    for (geoTransformation_t* system : {&row.view_system, &row.display_system}) {
        system->toGlobal.t += global;
        system->toLocal.t -= geometry::TransformDirection(system->toLocal, global);
    }
    return applUpdateViewRow(row);
}
