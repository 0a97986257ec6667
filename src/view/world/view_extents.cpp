#include "view/world/view_extents.h"

#include "fundora/search_tree.h"
#include "geometry/current_system.h"
#include "shell/views/view_table.h"
#include "view/world/current_world.h"

int wrld_get_model_extents(geometry::Extrema_c& box) {
    const geometry::SystemScope global{geoTransformation_t()};
    const bool hasObjects = gettreeminmax(box);
    if (!hasObjects) box = {{-1000, -1000, -1000}, {100000, 100000, 100000}};
    box.Grow(1000);
    return hasObjects;
}

geometry::Extrema_c wrld_get_current_workarea() {
    const int view = wrld_get_current_world();
    geometry::Extrema_c box;
    if (!applIsModelViewIndex(view) || !applIsViewOpen(view) || !applGetViewCamera(view, box.min, box.max)) wrld_get_model_extents(box);
    return box;
}
