#include "model/operations/top_in_form.h"

#include <algorithm>

#include "base/model_library.h"
#include "geometry/current_system.h"
#include "view/dgl/temporary_graphics.h"
#include "view/selection/selection_table.h"

int ShowTopInFormFaceOf(int part) {
    constexpr int allViews = -1;
    Vector_c corners[4];
    if (!models().GetTopInFormFace(part, corners)) return 0;
    for (Vector_c& corner : corners) corner = geometry::ToLocal(corner);
    dglTemporaryLook_t look;
    look.colour = {0.95, 0.5, 0.1};
    look.opacity = 0.5;
    return dglDrawTemporaryPolygonNewId(corners, look, allViews) != 0;
}

int ShowTopInFormFaceOfSelection() {
    return int(std::ranges::count_if(selt_get_selected_ids(), [](int id) { return ShowTopInFormFaceOf(id); }));
}
