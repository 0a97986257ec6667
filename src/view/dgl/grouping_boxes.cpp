/*
 * Draws one box around all members of an assembly, a task or a hierarchy node, and renews the
 * boxes of selected ones when members change. The three show functions differ in how they collect
 * members; showBox joins the extents and passes them to dglDrawExtremaBox. That draws in the
 * current view, so dglRedrawTypedSymbol sets the wanted one first.
 */
#include "view/dgl/grouping_boxes.h"

#include <algorithm>
#include <set>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "geometry/current_system.h"
#include "view/dgl/figures.h"
#include "view/dgl/object_symbols.h"
#include "view/libio/draw_views.h"
#include "view/scene/graphics_objects.h"
#include "view/scene/scene_tables.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"
#include "view/world/current_world.h"
#include "view/world/view_worlds.h"

namespace {

bool showBox(int id, int type, dglBoxMode_e mode, int mainMember, const Ids_t& members) {  // along the main member, where there is one
    // Opened before MakeCurrent, so the caller's system comes back on return. Extents and drawing
    // must share one system, because the box is made of plain minima and maxima.
    const geometry::SystemScope restored{geoTransformation_t()};
    if (mainMember) models().MakeCurrent(mainMember);
    geometry::Extrema_c all;
    for (const int member : members)
        if (geometry::Extrema_c box; models().GetExtrema(member, 4, box)) {
            // Two opposite corners are enough, as all boxes lie along the same axes. Members
            // without extents are left out; if none has any, nothing is drawn and the result is
            // false.
            all.Add(box.min);
            all.Add(box.max);
        }
    if (!all.IsEmpty()) dglDrawExtremaBox(id, 0, type, mode, all);
    return !all.IsEmpty();
}

}  // namespace

bool dglShowGroupingBox97(int id, dglBoxMode_e mode) {
    return showBox(id, SEL_ASSEMBLY, mode, models().GetMainPart(id), models().GetAssemblyService()->GetAssemblyObjectsAll(id));
}
bool dglShowGroupingBox70(int id, dglBoxMode_e mode) { return showBox(id, SEL_TASK, mode, 0, models().GetRelated(id, DB_TASK)); }
bool dglShowGroupingBox57(int id, dglBoxMode_e mode) {
    return showBox(id, SEL_HIERARCHY_NODE, mode, 0, models().GetRelated(id, model::OBJECTS_OF_NODE));
}

bool dglEraseGroupingBox97(int id) {
    // Piece 2 is the marked box. It is drawn anew right after, from the present extents of the
    // members.
    if (GlLayerRow* layer = glSelectLayerRow(GL_LAYER_VIEW_LIBRARY, wrld_get_current_world())) dglDeleteFigure(*layer, id, 0, 2);
    return dglShowGroupingBox97(id, DGL_BOX_MARKED);
}

int dglRedrawTypedSymbol(int id, int, int type, bool isPointedAt, int world) {
    const ioViewScope_c restored;
    if (!wrld_set_current_world(world)) return 0;
    // Any type other than a task or a hierarchy node is treated as an assembly. A box for
    // something pointed at is temporary, so dglClearExtremaBoxes removes it.
    const auto show = type == SEL_TASK ? dglShowGroupingBox70 : type == SEL_HIERARCHY_NODE ? dglShowGroupingBox57 : dglShowGroupingBox97;
    return show(id, isPointedAt ? DGL_BOX_TEMPORARY : DGL_BOX_ATTACHED);
}

void dglDrawBoxesOfSelected(int view) {
    for (const int id : selt_get_selected_ids())
        if (const int type = models().dbGetObjectType(id); type == DB_ASSEMBLY || type == DB_TASK)
            dglRedrawTypedSymbol(id, 0, sel_get_object_select_type(id), false, view);
}

void dglRedrawBoxesOfSelected(std::span<const int> changed) {
    if (!selt_has_rows() || !glGetCurrentWorld()) return;
    // An assembly that holds many of the changed objects is still redrawn only once in each view.
    std::set<int> holders;
    // Climbs from the innermost assembly outward and collects each selected one, since a change
    // deep inside alters the outer boxes too. With 12 inside 30, both are tested. The climb ends
    // at 0, or when an assembly is returned as its own parent.
    for (const int id : changed)
        if (selt_is_held_by_selected(id))  // at once false while only parts are selected
            for (int assembly = models().GetAssemblyOf(id), below = 0; assembly && assembly != below;
                 assembly = models().GetAssemblyService()->GetParentAssembly(below = assembly))
                if (selt_is_object_selected(assembly, 0, 0)) holders.insert(assembly);
    for (const int task : productmodel::Structural().ObjectIds(DB_TASK))
        if (selt_is_object_selected(task, 0, 0) && std::ranges::any_of(models().GetRelated(task, DB_TASK), [&](int object) {
                // Needs the changed identifiers in ascending order; otherwise tasks are missed.
                return std::ranges::binary_search(changed, object);
            }))
            holders.insert(task);
    for (const int view : glListWindowViewNums())
        for (const int id : holders) {
            // The attached box, piece 1, is deleted first because showBox draws nothing when no
            // member has extents, and the old box would then stay.
            if (GlLayerRow* layer = glSelectLayerRow(GL_LAYER_VIEW_LIBRARY, view)) dglDeleteFigure(*layer, id, 0, 1);
            dglRedrawTypedSymbol(id, 0, sel_get_object_select_type(id), false, view);
        }
}
