#include "view/dgl/grouping_boxes.h"

#include "base/model_library.h"
#include "geometry/current_system.h"
#include "view/dgl/figures.h"
#include "view/dgl/object_symbols.h"
#include "view/libio/draw_views.h"
#include "view/scene/graphics_objects.h"
#include "view/scene/scene_tables.h"
#include "view/world/current_world.h"
#include "view/world/view_worlds.h"

namespace {

bool showBox(int id, int type, dglBoxMode_e mode, int mainMember, const Ids_t& members) {  // along the main member, where there is one
    const geometry::SystemScope restored{geoTransformation_t()};
    if (mainMember) models().MakeCurrent(mainMember);
    geometry::Extrema_c all;
    for (const int member : members)
        if (geometry::Extrema_c box; models().GetExtrema(member, 4, box)) all.Add(box.min), all.Add(box.max);
    if (!all.IsEmpty()) dglDrawExtremaBox(id, 0, type, mode, all);
    return !all.IsEmpty();
}

}  // namespace

bool dglShowGroupingBox97(int id, dglBoxMode_e mode) {
    return showBox(id, 97, mode, models().GetMainPart(id), models().GetAssemblyService()->GetAssemblyObjectsAll(id));
}
bool dglShowGroupingBox70(int id, dglBoxMode_e mode) { return showBox(id, 70, mode, 0, models().GetRelated(id, DB_TASK)); }
bool dglShowGroupingBox57(int id, dglBoxMode_e mode) { return showBox(id, 57, mode, 0, models().GetRelated(id, 87)); }

bool dglEraseGroupingBox97(int id) {
    if (GlLayerRow* layer = glSelectLayerRow(GL_LAYER_VIEW_LIBRARY, wrld_get_current_world())) dglDeleteFigure(*layer, id, 0, 2);
    return dglShowGroupingBox97(id, DGL_BOX_MARKED);
}

int dglRedrawTypedSymbol(int id, int, int type, bool isPointedAt, int world) {
    const ioViewScope_c restored;
    if (!wrld_set_current_world(world)) return 0;
    const auto show = type == 70 ? dglShowGroupingBox70 : type == 57 ? dglShowGroupingBox57 : dglShowGroupingBox97;
    return show(id, isPointedAt ? DGL_BOX_TEMPORARY : DGL_BOX_ATTACHED);
}
