/*
 * Takes objects out of the active view, or dims them, without changing the model. The three
 * commands find the view and build a Hiding_c for it, which walks from each object to what belongs
 * to it and collects what has gone. Its destructor then reports the collection to the visibility
 * status and plots the affected reference models anew, so the work is complete only when it goes
 * out of scope. Reference models are handled by piece, where piece 0 is the whole. What has been
 * hidden by the time the user cancels is reported in the same way.
 */
#include "model/operations/hide_objects.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "corpa/inquire/content_value.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/records/grid.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fundora/cancel.h"
#include "fundora/process.h"
#include "fundora/search_tree.h"
#include "geometry/current_system.h"
#include "model/operations/selected_objects.h"
#include "tables/numbered.h"
#include "view/dgl/temporary_materials.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/dr_drawer_factory.h"
#include "view/drawers/visibility_status.h"
#include "view/libio/draw_views.h"
#include "view/libio/redraw_progress.h"
#include "view/scene/graphics_primitives.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/object_kinds.h"
#include "view/selection/operation_lists.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"
#include "view/world/world_views.h"

namespace {

constexpr int shiftKey = 16, ctrlKey = 17;

int activeView() {
    const int view = applGetViewNumberFromName(dau_getactiveworkareaname());
    return applIsModelViewIndex(view) ? view : 0;
}

using Pieces_t = std::set<drObjectPiece_t>;

// What is marked of reference models when this is selected: one of them as a whole, which is its piece 0, or some of its pieces.
Pieces_t piecesOf(int id, int piece) {
    if (models().dbGetObjectType(id) != DB_FOREIGN_OBJECT) return {};
    // Without a pick the answer is the whole model, {id, 0}. An empty set thus means that the
    // object is no reference model.
    const auto pick = model::GetReferencePick(id, piece, sel_get_hierarchic_level(), sel_get_select_switches().sel_objects_in_joints);
    return pick ? Pieces_t(pick->pieces.begin(), pick->pieces.end()) : Pieces_t{{id, 0}};
}

// The set is ordered by model and then by piece, so the first entry from {model, 0} on decides.
// With {5, 2} and {7, 3} in it, 7 finds {7, 3} and is in; 6 finds {7, 3} as well, but that is
// another model.
bool areIn(const Pieces_t& pieces, int referenceModel) {
    const auto first = pieces.lower_bound({referenceModel, 0});
    return first != pieces.end() && first->first == referenceModel;
}

class Hiding_c {  // in one view
public:
    Hiding_c(int view, bool withRelated) : view(view), withRelated(withRelated), isActive(io_activate_view(view)) {}
    // Pieces have only been noted so far, not unplotted. They leave the picture when their model
    // is plotted again, so the visibility status has to know them before that. A set of models is
    // used because many pieces may share one, which needs a single redraw.
    ~Hiding_c() {
        wrld_invalidate_view_record_cache();
        std::set<int> inPieces;
        for (const auto& [id, piece] : hidden)
            if (piece) inPieces.insert(id);
        if (!hidden.empty() && drVisibilityStatusIsEnabled()) drVisibilityStatusObjectsHidden(view, hidden);
        for (const int id : inPieces) io_plot_object_in_view(view, id, nullptr, 0);
    }
    Hiding_c(const Hiding_c&) = delete;
    Hiding_c& operator=(const Hiding_c&) = delete;

    // Pieces come first and bypass the set of seen objects, or a second piece of the same model
    // would be skipped. For the rest, that set stops duplicates and relations that lead back to an
    // object already visited.
    void Hide(int id, int piece = 0) {
        if (hidePieces(id, piece) || drIsDefiningPoint(id) || !seen.Insert(id)) return;
        const int type = models().dbGetObjectType(id);
        // An assembly isn't unplotted itself, only its members are. The walk goes on to members
        // and children even if nothing was unplotted here, since they may be drawn while the
        // object isn't.
        if (type != DB_ASSEMBLY && isActive && io_unplot_object_in_active_view(id, false)) hidden.emplace_back(id, 0);
        if (type == DB_ASSEMBLY)
            for (const int member : model::GetListedMembers(id)) Hide(member);  // with its bolts and welds
        if (type == DB_TASK)
            for (const int object : models().GetRelated(id, DB_TASK)) Hide(object);
        if (withRelated || type == DB_JOINT || type == DB_MACRO)  // a component is seen by what it has made
            for (const int child : models().GetChildren(id)) Hide(child);
    }
    // With {7, 2} kept and four pieces in model 7, this hides pieces 1, 3 and 4. True means that
    // the model has been dealt with, even if those were hidden before.
    bool HideBeside(int referenceModel, const Pieces_t& kept) {  // false: none of these is in it, or all of it is kept
        if (!areIn(kept, referenceModel) || kept.contains({referenceModel, 0})) return false;
        for (int piece = 1, count = model::GetReferencePieceCount(referenceModel); piece <= count; ++piece)
            if (!kept.contains({referenceModel, piece})) hidePiece({referenceModel, piece});
        return true;
    }
    bool HasHidden() const { return !hidden.empty(); }

private:
    void hidePiece(const drObjectPiece_t& piece) {
        // Pieces that are hidden already aren't collected, so they don't count as a change in the
        // command's answer.
        if (!drVisibilityStatusIsHidden(view, piece.first, piece.second)) hidden.push_back(piece);
    }
    bool hidePieces(int id, int piece) {  // false: it is another object, or a whole reference model
        const Pieces_t pieces = piecesOf(id, piece);
        // Piece 0 sorts first, so looking at the first entry is enough to recognise a whole model.
        // That one goes on through Hide() like any other object.
        if (pieces.empty() || !pieces.begin()->second) return false;
        for (const drObjectPiece_t& one : pieces) hidePiece(one);
        return true;
    }

    // Declared before isActive, so it is constructed before the view is activated. It is also
    // destroyed last, after the destructor's body has redrawn.
    const ioViewScope_c restored;
    int view;
    bool withRelated, isActive;
    tables::Numbers_c seen;
    std::vector<drObjectPiece_t> hidden;
};

bool isSelected(int id) {  // as a whole, a piece of it, or what it belongs to
    return selt_is_object_selected(id, 0, 0) || selt_is_object_selected(id, -1, 0) || selt_is_held_by_selected(id);
}

std::unordered_set<int> contentOfSelectedTasks() {
    Ids_t content;
    for (const int task : mopGetSelectedObjects({SEL_TASK}))
        std::ranges::copy(models().GetRelated(task, DB_TASK), std::back_inserter(content));
    std::unordered_set<int> seen;
    // The list grows while it is read, hence an index and no iterator. If assembly 10 lists 11 and
    // 11 lists 12, then 12 is appended when the loop gets to 11. Each assembly is opened once, so
    // nesting in a circle ends too.
    for (size_t i = 0; i < content.size(); ++i)
        if (seen.insert(content[i]).second && models().dbGetObjectType(content[i]) == DB_ASSEMBLY)
            std::ranges::copy(model::GetListedMembers(content[i]), std::back_inserter(content));
    content = models().WithMembers(content);
    return {content.begin(), content.end()};
}

ReferenceModelDisplayListener_t referenceListener;

// Only while reference models are picked as a whole.
void tellReferenceModels(const std::set<int>& ids, int state) {
    const sel_select_filter_t& switches = sel_get_select_switches();
    const bool isWhole = switches.sel_reference_models && !switches.select_assemblies && !switches.select_objects_in_assemblies &&
                         !switches.sel_objects_in_joints;
    // The call goes through a copy, so the listener may set another one or none while it runs.
    if (const auto listener = referenceListener; listener && isWhole && !ids.empty()) listener(ids, state);
}

std::vector<int> objectsWithABox() {
    const geometry::SystemScope global{geoTransformation_t()};  // boxes are looked for in the current one
    geometry::Extrema_c everything;
    std::vector<int> objects;
    if (gettreeminmax(everything)) srchGetObjectsFromSearchTree(everything, objects);
    return objects;
}

bool isLineOfGrid(int id) {
    const auto* plane = model::store::Db().Get<db_plane_s>(id);
    return plane && plane->grid;
}

bool isOnlyInTheWay(int type) {  // of no use as a shadow of itself
    return type == DB_LINE || type == DB_CIRCLE || type == DB_FITTING || type == DB_WELDING || type == DB_ANTIMATERIAL;
}

}  // namespace

void SetReferenceModelDisplayListener(ReferenceModelDisplayListener_t listener) { referenceListener = std::move(listener); }

int HideObjectList(const Ids_t& objects) {
    const int view = activeView();
    if (!view) return 0;
    Hiding_c hiding(view, !tools::getasynckeystate(shiftKey));
    for (const int id : objects) hiding.Hide(id);
    return hiding.HasHidden();
}

int HideSelectedObjects() {
    // A copy, taken before the selection is cleared, as the loop below still needs the rows. The
    // selection is gone afterwards even if no model view is active.
    const drSelection_t selected = sel_get_selected_rows();
    if (selected.empty()) return 0;
    selt_unselect_all();
    sel_notify_listeners();
    const int view = activeView();
    if (!view) return 0;
    Hiding_c hiding(view, !tools::getasynckeystate(shiftKey));
    const ioRedrawProgress_c progress(selected.size(), IO_MAY_CANCEL);
    for (size_t i = 0; i < selected.size() && !cncl_cancel_pressed(); ++i) {  // what is hidden by then stays so
        progress.Tell(i);
        hiding.Hide(selected[i].id, selected[i].sub);
    }
    return hiding.HasHidden();
}

int HideUnselectedObjects() {
    const int view = activeView();
    if (!view) return 0;
    std::vector<int> objects = objectsWithABox();
    for (const int id : models().GetReferenceModels())  // which the search may not find
        if (std::ranges::find(objects, id) == objects.end()) objects.push_back(id);
    if (objects.empty()) return 0;
    const bool isCtrlHeld = tools::getasynckeystate(ctrlKey), is3d = applGetViewType(view) == DR_VIEW_3D;
    // A view that isn't 3-D has no shadows here, so everything unselected is hidden there without
    // a key. Shift has another role than in the two commands above: it chooses hiding over
    // dimming, and what hangs on the objects depends on Ctrl alone.
    const bool hidesAll = isCtrlHeld || tools::getasynckeystate(shiftKey) || !is3d;
    Hiding_c hiding(view, isCtrlHeld);
    const std::unordered_set<int> inTasks = contentOfSelectedTasks();
    Pieces_t kept;
    for (const drSelected_s& row : sel_get_selected_rows()) kept.merge(piecesOf(row.id, row.sub));
    std::set<int> dimmed, restored;  // reference models
    bool hasShadows = false;
    const ioRedrawProgress_c progress(objects.size(), IO_MAY_CANCEL);
    for (size_t i = 0; i < objects.size() && !cncl_cancel_pressed(); ++i) {
        progress.Tell(i);
        const int id = objects[i], type = models().dbGetObjectType(id);
        if (type == DB_RASTER || isLineOfGrid(id)) continue;  // which tells where things are
        const bool isReference = type == DB_FOREIGN_OBJECT;
        if (isReference && models().GetOwner(type, id)) continue;  // which decides for its content
        // Only a model of which some pieces are kept ends here. When dimming, the same model goes
        // on to the next test and is shown whole.
        if (isReference && hidesAll && hiding.HideBeside(id, kept)) continue;
        // What stays is also freed of the shadow and temporary material that an earlier run may
        // have given it. The command can thus be repeated with another selection.
        if (isSelected(id) || inTasks.contains(id) || (isReference && areIn(kept, id))) {
            glShowAsShadow(id, view, false);
            dglClearTemporaryMaterial(id, 0);
            if (isReference) restored.insert(id);
        } else if (hidesAll || isOnlyInTheWay(type)) {
            hiding.Hide(id);
        } else if (isReference || glHasVisiblePart(id, sel_get_object_select_type(id), view)) {  // reference models are shown in pieces
            glShowAsShadow(id, view, true);
            hasShadows = true;
            if (isReference) dimmed.insert(id);
        }
    }
    // Told after the loop, in one call for each state. After a cancel the sets hold just the
    // models that were reached.
    tellReferenceModels(dimmed, 2);
    tellReferenceModels(restored, 0);
    return hiding.HasHidden() || hasShadows;
}
