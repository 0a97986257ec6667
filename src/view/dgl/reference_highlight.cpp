/*
 * Marks referenced models, or parts of them, as selected or pointed at in a 3-D view, and takes
 * the marks off again. The current hierarchic level decides what a pick stands for: a set of
 * pieces with a box around them, or, without such a pick, the piece itself or the whole model with
 * those nested in it. What a selection marked is remembered, because the level may have changed by
 * the time it is undone.
 */
#include "view/dgl/reference_highlight.h"

#include <map>
#include <set>
#include <utility>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/records/types.h"
#include "geometry/current_system.h"
#include "view/dgl/extrema_boxes.h"
#include "view/dgl/figures.h"
#include "view/dgl/object_highlight.h"
#include "view/mouse3d/highlight_states.h"
#include "view/scene/graphics_objects.h"
#include "view/scene/scene_tables.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/select_switches.h"

namespace {

using Piece_t = std::pair<int, int>;

std::map<std::array<int, 3>, std::set<Piece_t>> selected;  // by world, object and piece: what was marked for it, at the level of that time
bool hasStatusText = false;

int stateOf(int mode) { return mode == DGL_SELECTED || mode == DGL_POINTED_AT ? mode : DGL_NORMAL; }

void deleteBox(int id, int sub, int world) {
    if (GlLayerRow* layer = glSelectLayerRow(GL_LAYER_VIEW_LIBRARY, world)) dglDeleteFigure(*layer, id, sub, 1);
}

// Goes on after a failure, so that one missing piece does not leave the others in their old state.
bool markAll(const auto& pieces, int world, int type, int mode) {
    bool isDone = true;
    for (const auto& [id, sub] : pieces) {
        isDone &= glHighlightObject(stateOf(mode), id, sub, world, type);
        if (stateOf(mode) == DGL_NORMAL) deleteBox(id, sub, world);
    }
    return isDone;
}

bool markWithNested(int id, int world, int type, int mode) {
    const bool isDone = glHighlightViewObjects(world, id, type, stateOf(mode));
    // Nested models go through the whole choice again and may have a pick of their own. Their
    // answers are not counted.
    for (const int nested : models().GetChildren(id, DB_FOREIGN_OBJECT)) dglHighlightReferenceObject(nested, 0, world, type, mode);
    return isDone;
}

}  // namespace

bool dglHighlightReferenceObject(int id, int sub, int world, int type, int mode) {
    const auto pick = model::GetReferencePick(id, sub, sel_get_hierarchic_level(), sel_get_select_switches().sel_objects_in_joints);
    if (!pick) return sub ? markAll(std::array{Piece_t(id, sub)}, world, type, mode) : markWithNested(id, world, type, mode);

    if (mode == DGL_NORMAL) {
        // The stored pieces are put back, not those of the present pick. Only selecting stores
        // something; with nothing stored, removing the box is enough.
        const auto marked = selected.extract({world, id, sub});
        deleteBox(id, sub, world);
        return marked.empty() || markAll(marked.mapped(), world, type, mode);
    }
    // Modes other than the three known ones change nothing here.
    if (stateOf(mode) == DGL_NORMAL) return true;

    const geometry::SystemScope global{geoTransformation_t()};
    dglDrawExtremaBox(id, sub, SEL_REFERENCE, mode == DGL_SELECTED ? DGL_BOX_ATTACHED : DGL_BOX_TEMPORARY, pick->box);
    if (mode == DGL_SELECTED) {
        // Selections add up. Pieces 1 and 2 at one level and 2 and 3 at another leave 1, 2 and 3
        // to be put back.
        selected[{world, id, sub}].insert(pick->pieces.begin(), pick->pieces.end());
    } else {
        kit_daf_setstatusbartext("main_frame", "status_text_1", pick->entity.c_str());
        hasStatusText = true;
    }
    return markAll(pick->pieces, world, type, mode);
}

void dglClearReferenceStatusText() {
    // The text is emptied only if it was set here, and only once, so that texts of others stay.
    if (std::exchange(hasStatusText, false)) kit_daf_setstatusbartext("main_frame", "status_text_1", "");
}
