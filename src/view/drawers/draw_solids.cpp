#include "view/drawers/draw_solids.h"

#include <vector>

#include "base/model_library.h"
#include "corpa/records/types.h"
#include "fundora/cancel.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_draw_database.h"
#include "view/libio/draw_views.h"

int drDrawSolidsInView(std::span<const int> objects, int view) {
    const ioViewScope_c restored;
    if (!io_activate_view(view)) return 0;
    const std::vector<int> ids = objects.empty() ? drListObjectsOfView(view) : std::vector(objects.begin(), objects.end());
    cncl_display_cancel_dialog(2000);
    int result = 1;
    for (const int id : ids) {
        if (cncl_cancel_pressed()) break;
        const int type = models().dbGetObjectType(id);
        if (type != DB_PART && type != DB_SCREW && type != DB_WELDING && type != DB_SURFACING) continue;
        io_unplot_object_part_in_view(view, id, 0, false);
        result &= io_plot_object_in_view(view, id, nullptr, DGL_EXACT_PARTS | DGL_EXACT_WELDS);
    }
    cncl_delete_cancel_dialog();
    return result;
}
