/*
 * Gives objects a highlighted or normal look, in the current view or in each open one. inEveryView
 * goes through the views and activates each model view; the functions for one view then branch: a
 * 3-D view gets a code for the object, a 2-D view a changed segment, with pieces drawn beside it.
 * The highlight mode, immediate drawing and the two suppressions are shared by the whole file, so
 * code that changes one for a while has to put the old value back. The selection table is read
 * here but not changed.
 */
#include "view/selection/highlight_views.h"

#include <algorithm>
#include <array>
#include <initializer_list>
#include <iterator>
#include <optional>
#include <utility>

#include "base/kit/groups.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/grid_sections.h"
#include "corpa/records/component.h"
#include "lineara/segments.h"
#include "plana/drawings.h"
#include "plana/types.h"
#include "view/dgl/dimensions.h"
#include "view/dgl/object_highlight.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/dr_drawer_factory.h"
#include "view/drawers/dr_handles.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/drawers/grafo/part_pieces.h"
#include "view/drawers/sketch_drawers.h"
#include "view/libio/draw_views.h"
#include "view/mouse3d/highlight_states.h"
#include "view/scene/graphics_objects.h"
#include "view/scene/scene_tables.h"
#include "view/selection/chamfer_handles.h"
#include "view/selection/object_kinds.h"
#include "view/selection/operation_lists.h"
#include "view/selection/selection_table.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/segment_hash.h"
#include "view/world/selection_frames.h"

namespace {

enum Type_e {  // of the selection; 100 more inside a component
    POINT = 3,
    PART = 4,
    JOINT = 5,
    MACRO = 6,
    GRID = 54,
    GRID_LINE = 55,
    CUT = 64,
    BOLTS = 65,
    TASK = 70,
    SINGLE_BOLT = 81,
    REFERENCE = 88,
    DISTANCE = 93,
    SKETCH_ITEM = 95,
    SURFACE = 96,
    ASSEMBLY = 97
};
// With PART in the list, 4 and 104 match but 204 does not. A plain == elsewhere accepts the bare
// number alone.
bool is(int type, std::initializer_list<Type_e> plain) {
    return std::ranges::any_of(plain, [=](int one) { return type == one || type == one + 100; });
}

// drawsAtOnce holds back the handles of whole objects; a piece gets its handles even while it is
// 0.
int highlightMode = -1, drawsAtOnce = 1;
bool areDimensionsSuppressed = false, areHandlesSuppressed = false;

bool isCurrentView3d() { return applGetViewType(wrld_get_current_world()) == DR_VIEW_3D; }

// --- Handles

bool hasHandles(int type) { return !is(type, {POINT, GRID, GRID_LINE, TASK, REFERENCE, DISTANCE, ASSEMBLY}); }

void drawHandles(int id, int type) {
    if (hasHandles(type) && !areHandlesSuppressed) drDrawObjectHandles(id);
}

// --- Distances that bind an object show while it is highlighted

Ids_t distancesOf(int id, int type) {
    if (models().GetCurrentSketch()) return {};
    // A distance stands for itself, other objects bring those related to them. One that is
    // selected in its own right is dropped, so neither drawing nor erasing touches it; id itself
    // is kept even if it is selected.
    Ids_t distances = type == DISTANCE ? Ids_t{id} : models().GetRelated(id, DB_DISTANCE);
    std::erase_if(distances, [&](int distance) { return distance != id && selt_is_object_selected(distance, 0, 0); });  // it stays
    return distances;
}

// Each object is fetched into a unique_ptr, so it lives just long enough for its drawer to draw
// it.
void drawDistances(int id, int type) {
    const int view = wrld_get_current_world();
    for (const int distance : distancesOf(id, type))
        if (const std::unique_ptr<coCommonObject_c> object{models().GetObject(distance)})  // nothing else draws them
            if (drDrawerFactory_c* factory = GetDrawerFactory(applGetViewType(view), view))
                factory->CreateDistanceDrawer(object.get())->Draw();
}

void eraseDistances(int id, int type) {
    for (const int distance : distancesOf(id, type)) {
        const auto record = drReadRecord<db_distance_s>(distance);
        // Finds the other end of the distance. For id 7 with object 7 and plane 9 it is 9, and the
        // distance stays while 9 has rows in the selection. A record that can't be read gives 0,
        // and the distance is erased.
        const int other = !record ? 0 : record->object == id ? record->plane : record->object;
        if (other && other != id && !selt_get_object_rows(other).empty()) continue;  // which shows it, too
        if (isCurrentView3d())
            for (const int layer : {GL_LAYER_VIEW_OBJECTS, GL_LAYER_VIEW_CONTAINERS})
                glDeleteObjectFromWorlds(distance, 0, DISTANCE, wrld_get_current_world(), layer);
        else
            drDeleteObjectSegment(distance, 0);
    }
}

// --- 2-D views: an object is a segment, and each selected piece gets one of its own on top

void shiftTextColour(dxksegment_s* segment, bool on) {
    constexpr int shift = 200;
    const int colour = dxs_getrtextcolor(segment);
    // The colour itself tells whether it has been shifted, so marking twice does no harm: 5
    // becomes 205, stays 205 when marked again, and goes back to 5. Negative colours are left
    // alone.
    if (colour >= 0 && on != (colour >= shift)) dxs_setrtextcolor(segment, colour + (on ? shift : -shift));
}

void markSegment(dxksegment_s* segment, int type, bool on) {
    // Switched off, the look is 1, or 2 for the dimmed type. Switched on, a mode of 5 is passed as
    // it is, while 1 and 2 become -1.
    constexpr int normal = 1, halfTone = 2, width = 3, dimmedType = 900101;
    // As colours, 1 and 2 would mean to the kit that nothing is emphasised.
    const int look = !on                                                    ? (type == dimmedType ? halfTone : normal)
                     : highlightMode == normal || highlightMode == halfTone ? -1
                                                                            : highlightMode;
    ziv_s_sethpar(segment, look, width, -1, -1, -1, -1, -1, -1);
    shiftTextColour(segment, on);
    ziv_s_setvis(segment, 1);
}

void markMembers(int id, int type, bool on) {
    // Members light up without their handles. A component within a component comes back here
    // through sel_highlight_in_view; the inner call then saves and restores 0, and the outermost
    // one brings back the value from before.
    const int before = sel_set_immediate_draw(0);
    for (const int member : sel_get_highlighted_members(id, type))
        (on ? sel_highlight_in_view : sel_unhighlight_in_view)(member, 0, sel_get_object_select_type(member));
    sel_set_immediate_draw(before);
}

void drawGridLine(int id, int number, int type) {
    const geometry::SystemScope global{geoTransformation_t()};
    const auto grid = drReadRecord<db_grid_s>(id);
    if (!grid) return;
    for (const GridLine_s& line : model::GetGridLinesInPlane(*grid, wrld_get_cached_view_record()->view_system)) {
        if (line.number != number) continue;
        const drSegmentScope_c segment(id, number, type);
        drSetColour(1);
        kit_ziv_g_setlt(1);
        drDrawLine(std::array{line.a, line.b});
    }
    // Looked up after the loop, when the scope that drew the segment has closed. The line's number
    // serves as the piece, which is how the hash finds it.
    if (dxksegment_s* segment = wrld_segment_hash_find(id, number)) markSegment(segment, type, true);
}

void drawPiece(int id, int sub, int type) {
    if (is(type, {GRID})) return drawGridLine(id, sub, type);
    if (is(type, {PART, CUT, SURFACE}) && sel_chamfer_handle_mode() == 1) {
        kit_dxg_setlinewidth(3);
        drDrawSelectedPartPiece(id, sub, type);
        kit_dxg_setlinewidth(1);
    }
    // Bolts count from 1, so piece 3 is bolts[2], and a number beyond the list draws no bolt
    // handle. A single bolt is drawn under the type of its group: 81 becomes 65, 181 becomes 165.
    if (is(type, {BOLTS, SINGLE_BOLT}))
        if (const auto bolts = models().GetBoltPositions(id); sub >= 1 && size_t(sub) <= bolts.size())
            drDrawHandle(id, sub, is(type, {BOLTS}) ? type : type - SINGLE_BOLT + BOLTS, true, 1, bolts[sub - 1].at);
    drawHandles(id, type);
}

void highlightIn2dView(int id, int sub, int type) {
    drawDistances(id, type);
    dxksegment_s* segment = wrld_segment_hash_find(id, 0);
    // A piece is drawn only where the whole object has a segment; otherwise this view doesn't show
    // it.
    if (sub) return segment ? drawPiece(id, sub, type) : void();
    // Comes before the test of the segment, because a container may have none of its own here
    // while its members do.
    markMembers(id, type, true);
    if (!segment) return;
    markSegment(segment, type, true);
    sel_highlight_object_rows(id);
    if (drawsAtOnce) drawHandles(id, type);
}

void unhighlightIn2dView(int id, int sub, int type) {
    // Passes 0 even for a single piece, so the marks of all pieces go. Pieces that stay selected
    // lose theirs until they are drawn again.
    sel_remove_highlight_marks(id, 0);
    if (sub) return;
    if (dxksegment_s* segment = wrld_segment_hash_find(id, 0)) markSegment(segment, type, false);
    markMembers(id, type, false);
}

// --- 3-D views

void markIn3dView(int id, int sub, int type, int code) {
    const int view = wrld_get_current_world();
    dglHighlightObjectInWorld(id, sub, type, code, view);
    if (!sub) dglHighlightGroupRows(id, type, code, view);
}

void highlightIn3dView(int id, int sub, int type) {
    drawDistances(id, type);
    markIn3dView(id, sub, type, DGL_SELECTED);
    // A piece brings up handles even when immediate drawing is off, but suppression for large
    // selections holds for both.
    if ((sub || drawsAtOnce) && !areHandlesSuppressed && sel_is_shown_in_view(id, type)) drawHandles(id, type);
}

bool hasSymbolsIn(int view, int id) {  // handles among them; of many selected objects most have none
    return std::ranges::any_of(std::array{GL_LAYER_VIEW_LIBRARY, GL_LAYER_VIEW_SYMBOLS}, [&](int type) {
        const GlLayerRow* layer = glSelectLayerRow(type, view);
        return layer && glFirstObjectRow(*layer, id);
    });
}

void unhighlightIn3dView(int id, int sub, int type) {
    markIn3dView(id, sub, type, DGL_NORMAL);
    if (hasHandles(type) && hasSymbolsIn(wrld_get_current_world(), id)) drEraseObjectHandles(id);
}

// --- Drawings show an object of the model by objects of their own

void markInDrawingView(int view, int id, bool on) {
    drawings::Drawings_i& library = *drawings::Drawings_i::Get();
    // Only the drawing editor has a counterpart to look for; elsewhere part is 0 and nothing
    // happens. A counterpart that is selected itself keeps its look, whether on or off is asked
    // for.
    const int part = library.GetEditorMode() == drawings::EDITOR_DRAWING ? library.GetDrawingObjectOf(id, view) : 0;
    if (part && !selt_is_object_selected(part, 0, 0)) library.HighlightObject(part, 0, GR_O_DRAWING_PART, on);
}

template <class Work_t>
void inEveryView(int id, int type, bool on, Work_t work) {
    if (type == DB_VIEW) return wrld_draw_selection_frame(id, on);
    const ioViewScope_c restored;
    const applView_t* cached = wrld_get_cached_view_record();  // a drawing that is under way may have changed it for itself
    // Copied, not kept as a pointer, because the views activated below may overwrite the cache. If
    // nothing was cached, the cache is emptied afterwards.
    const auto record = cached ? std::optional(*cached) : std::nullopt;
    for (const int view : applGetOpenViewIds())
        if (applIsDrawingViewIndex(view))
            markInDrawingView(view, id, on);
        else if (io_activate_view(view))
            work(view);
    record ? wrld_put_view_record_cache(*record) : wrld_invalidate_view_record_cache();
}

}  // namespace

std::vector<int> sel_get_highlighted_members(int id, int type) {
    Ids_t members = is(type, {ASSEMBLY})       ? models().GetAssemblyService()->GetAssemblyObjects(id)
                    : is(type, {JOINT, MACRO}) ? models().GetChildren(id)
                    : type == TASK             ? models().GetRelated(id, DB_TASK)
                                               : Ids_t();
    // Nested assemblies and tasks go first, so the connectors of an assembly are sought among the
    // members that remain.
    std::erase_if(members, [](int member) { return is(sel_get_object_select_type(member), {ASSEMBLY, TASK}); });
    if (is(type, {ASSEMBLY})) std::ranges::copy(sel_get_connectors(Ids_t(members)), std::back_inserter(members));
    return members;
}

// ---- The current view

bool sel_is_shown_in_view(int id, int type) {
    const int whole = is(type, {SINGLE_BOLT}) ? type - SINGLE_BOLT + BOLTS : type;
    return isCurrentView3d() ? dglIsObjectShown(id, 0, whole, wrld_get_current_world()) : wrld_segment_hash_find(id, 0) != nullptr;
}

void sel_highlight_in_view(int id, int sub, int type) { (isCurrentView3d() ? highlightIn3dView : highlightIn2dView)(id, sub, type); }

void sel_unhighlight_in_view(int id, int sub, int type) {
    (isCurrentView3d() ? unhighlightIn3dView : unhighlightIn2dView)(id, sub, type);
    // While other pieces of the object have rows in the table, its distances stay. The row of the
    // last piece must therefore be gone before this call, or the distances remain.
    if (!sub || selt_get_object_rows(id).empty()) eraseDistances(id, type);
}

void sel_highlight_object_rows(int id) {
    // Skipping rows without a piece also prevents an endless loop: the 2-D highlighting of a whole
    // object calls this function, that of a piece does not.
    for (const drSelected_s& row : selt_get_object_rows(id))
        if (row.sub) sel_highlight_in_view(id, row.sub, row.type);
}

void sel_remove_highlight_marks(int id, int sub) {
    if (sub) return void(drDeleteObjectSegment(id, sub));
    for (const int piece : wrld_segment_hash_pieces(id)) drDeleteObjectSegment(id, piece);
}

void sel_highlight_sub_object_3d(int id, int sub, int type, int code) {
    if (isCurrentView3d()) markIn3dView(id, sub, type, code);
}

void sel_clear_3d_pick_highlight() {
    if (glGetCurrentWorld()) dglRestorePointedObjects();
}

// ---- All views

void sel_highlight_in_views(int id, int sub, int type) {
    inEveryView(id, type, true, [=](int view) {
        sel_highlight_in_view(id, sub, type);
        if (isCurrentView3d() && sel_show_dimensions_when_selecting()) dglShowSelectionDimension(id, sub, type, view);
    });
}

void sel_highlight_without_handles(int id, int sub, int type) {
    const int drewAtOnce = sel_set_immediate_draw(0);
    const bool wereSuppressed = std::exchange(areDimensionsSuppressed, true);
    sel_highlight_in_views(id, sub, type);
    areDimensionsSuppressed = wereSuppressed;
    sel_set_immediate_draw(drewAtOnce);
}

void sel_unhighlight_in_views(int id, int sub, int type) {
    inEveryView(id, type, false, [=](int view) {
        sel_unhighlight_in_view(id, sub, type);
        // Hides without asking whether dimensions are allowed now, so one shown before they were
        // suppressed goes too.
        if (isCurrentView3d()) dglHideSelectionDimension(id, sub, type, view);
    });
}

int sel_rehighlight_selection() {
    const drSelection_t rows = sel_get_selected_rows();
    const selDimensionsOfFew_c dimensions(rows.size());
    for (const drSelected_s& row : rows) sel_highlight_in_views(row.id, row.sub, row.type);
    return static_cast<int>(rows.size());
}

// ---- Settings

void sel_set_highlight_mode(int colour) { glSetHighlightOverride(highlightMode = colour); }
int sel_get_immediate_draw() { return drawsAtOnce; }
int sel_set_immediate_draw(int on) { return std::exchange(drawsAtOnce, on); }

void sel_suppress_selection_dimensions() { areDimensionsSuppressed = true; }
void sel_allow_selection_dimensions() { areDimensionsSuppressed = false; }
selDimensionsOfFew_c::selDimensionsOfFew_c(size_t count)
    : wereSuppressed(areDimensionsSuppressed), wereHandlesSuppressed(areHandlesSuppressed) {
    constexpr size_t few = 30;
    // With 30 objects dimensions still show, with 31 they don't; handles stop at 251. As |= can
    // only add a suppression, a small count inside a suppressed stretch doesn't lift it, and the
    // destructor brings back what was found. Guards must therefore end in the reverse order of
    // their making, as local variables do.
    areDimensionsSuppressed |= count > few;
    areHandlesSuppressed |= count > selMostWithHandles;
}
selDimensionsOfFew_c::~selDimensionsOfFew_c() {
    areDimensionsSuppressed = wereSuppressed;
    areHandlesSuppressed = wereHandlesSuppressed;
}
bool sel_show_dimensions_when_selecting() {
    return !areDimensionsSuppressed && optOptions_c::Get().GetBool("QZ_DISPLAY_DIMENSIONS_WHEN_SELECTING_OBJECTS");
}
