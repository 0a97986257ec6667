/*
 * Answers whether a press of the mouse in the model can start a move, or a resize or rotation. The
 * hits under the mouse are turned into what a click would select, reduced to the types that can be
 * dragged, and compared with the selection. With "smart_select" on, asking can also change the
 * selection, so these queries have side effects.
 */
#include <algorithm>

#include "corpa/records/types.h"
#include "drawings/interactive/drag_queries.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/hit_lists.h"
#include "view/selection/pick_state.h"
#include "view/world/work_area_zoom.h"

namespace {

using Hits_t = std::vector<seltHit_t>;

constexpr int draggableTypes[] = {SEL_PART,  SEL_ASSEMBLY,    SEL_SURFACE,       SEL_CUT,           SEL_ADDED_PART,
                                  SEL_POINT, SEL_LINE,        SEL_JOINT,         SEL_REBAR,         SEL_COMPONENT,
                                  SEL_LOAD,  SEL_SKETCH_ITEM, SEL_ANALYSIS_PART, SEL_ANALYSIS_NODE, SEL_ANALYSIS_LINK},
              onlyMovedTypes[] = {SEL_WELD, SEL_BOLTS};

// A switch that has no value counts as off.
bool isOn(const char* menuSwitch) { return wrld_query_value_or_default(menuSwitch, 0); }
bool isDraggingOn() { return !selt_get_selectable_types().empty() && isOn("enable_drag"); }
// The list must not be empty, as the result of the search is dereferenced.
const seltHit_t& nearest(const Hits_t& hits) { return *std::ranges::min_element(hits, {}, &seltHit_t::distance); }

// A click would select its assembly, component or task, or by the select filter nothing. Handles and what is selected stand for themselves.
Hits_t asPicked(const seltHit_t& hit) {
    if (selt_is_sub_object_hit(hit) || selt_is_object_selected(hit.id, 0, 0)) return {hit};
    drSelection_t picked{hit};
    bool wantsOne = true;
    sel_filter_picked_list(picked, wantsOne, 0, 0, 0, 0);
    // Each entry starts as a copy of the hit, so that it keeps the distance by which nearest()
    // chooses. Only the selection fields are replaced, and only where the filter picked another
    // object. An empty list means no hit.
    Hits_t hits(picked.size(), hit);
    for (size_t i = 0; i < picked.size(); ++i)
        if (picked[i].id != hit.id) static_cast<drSelected_s&>(hits[i]) = picked[i];
    return hits;
}

Hits_t draggableAt(const char* world, const char* workarea, double x, double y, bool isMove) {
    const seltPickStateScope_c scope;
    selt_set_pick_types(selt_get_selectable_types());
    seltHitList_c all;
    selt_collect_hits(all, world, workarea, x, y, x, y, false);
    all.Sort();
    Hits_t hits;
    for (const seltHit_t& met : all)
        for (const seltHit_t& hit : asPicked(met))
            if (std::ranges::count(draggableTypes, hit.type) || (isMove && std::ranges::count(onlyMovedTypes, hit.type)))
                hits.push_back(hit);
    return hits;
}

// Takes a copy of the hits, because it drops those without a sub-object, and the caller still
// needs them for whole objects.
bool grcmdFindModelPartToDrag(Hits_t hits) {
    std::erase_if(hits, [](const seltHit_t& hit) { return !hit.sub; });
    if (std::ranges::any_of(hits, [](const seltHit_t& hit) { return selt_is_object_selected(hit.id, hit.sub, 0); })) return true;
    if (!hits.empty() && selt_count_selected(false) == 1 && isOn("smart_select")) {
        const seltHit_t& hit = nearest(hits);
        selt_unselect_all();
        selt_select_object(SELT_ADD, hit.id, hit.sub, hit.type);
        selt_select_object(SELT_ADD, hit.id, 0, hit.type);
        // Asked again, since the selection may not have accepted the part. If it didn't, the rows
        // of sub-objects are removed below before whole objects are tried.
        if (selt_is_object_selected(hit.id, hit.sub, 0)) return true;
    }
    selt_remove_sub_object_rows();
    return false;
}

bool grcmdFindModelObjectToDrag(const Hits_t& hits) {
    if (std::ranges::any_of(hits, [](const seltHit_t& hit) { return selt_is_object_selected(hit.id, 0, 0); })) return true;
    // With something else selected the answer is no, and that selection stays as it is.
    if (hits.empty() || selt_count_selected(false) || !isOn("smart_select")) return false;
    const seltHit_t& hit = nearest(hits);
    selt_unselect_all();
    selt_select_object(SELT_ADD, hit.id, hit.sub, hit.type);
    return selt_is_object_selected(hit.id, hit.sub, 0);
}

}  // namespace

bool grcmdQueryModelMove(const char* world, const char* workarea, double x, double y) {
    if (!isDraggingOn()) return false;
    const Hits_t hits = draggableAt(world, workarea, x, y, true);
    // Parts come first: a selected handle under the mouse wins over the object it belongs to.
    return grcmdFindModelPartToDrag(hits) || grcmdFindModelObjectToDrag(hits);
}

bool grcmdQueryModelResizeOrRotate(const char* world, const char* workarea, double x, double y) {
    // Welds and bolts are left out here, as they can be moved but not resized or rotated.
    return isDraggingOn() && grcmdFindModelObjectToDrag(draggableAt(world, workarea, x, y, false));
}
