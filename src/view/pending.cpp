#include <set>

#include "base/kit/callback.h"
#include "commands/acmd_command_stack.h"
#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "dialogs/frame/numeric_snap.h"
#include "fenestra/binding.h"
#include "fenestra/frames.h"
#include "fenestra/objects.h"
#include "fenestra/workareas.h"
#include "fundora/pending_call.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"
#include "view/dgl/bolt_groups.h"
#include "view/dgl/handle_symbols.h"
#include "view/dgl/object_symbols.h"
#include "view/dgl/reference_highlight.h"
#include "view/dgl/reinforcement.h"
#include "view/dgl/snap_symbols.h"
#include "view/dgl/symbols.h"
#include "view/dgl/work_area_marks.h"
#include "view/drawers/dr_grafo_drawers.h"
#include "view/drawers/dr_handles.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_label_drawer.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers3d/dr_gl_drawers.h"
#include "view/libio/autosave.h"
#include "view/libio/box_picker.h"
#include "view/libio/highlight.h"
#include "view/libio/pick_objects.h"
#include "view/libio/pick_position.h"
#include "view/libio/plot_buffer.h"
#include "view/mouse3d/clip_planes.h"
#include "view/mouse3d/cursor_graphics.h"
#include "view/mouse3d/highlight_states.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/mouse_manager.h"
#include "view/mouse3d/toleration.h"
#include "view/mouse3d/view_marks.h"
#include "view/selection/drawing_snap.h"
#include "view/selection/filter_classes.h"
#include "view/selection/filter_values.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/highlight_sets.h"
#include "view/selection/highlight_views.h"
#include "view/selection/legacy_filters.h"
#include "view/selection/model_selection.h"
#include "view/selection/numeric_snap.h"
#include "view/selection/object_kinds.h"
#include "view/selection/pick_state.h"
#include "view/selection/selection_table.h"
#include "view/selection/view_filters.h"
#include "view/space/view_state.h"
#include "view/table/application_view.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/segment_hash.h"
#include "view/world/view_worlds.h"
#include "view/world/work_area_handlers.h"
#include "view/world/work_area_zoom.h"
#include "view/world/world_coordinates.h"
#include "view/world/world_views.h"

bool selUpdateViewFilterMapIdsAfterCompactingCB(const IdMap_t&) { return pendingCall("selUpdateViewFilterMapIdsAfterCompactingCB"), true; }
void sel_highlight_sub_object_3d(int, int, int, int) { pendingCall("sel_highlight_sub_object_3d"); }
void sel_clear_3d_pick_highlight() { pendingCall("sel_clear_3d_pick_highlight"); }
int io_display_joint(int) { return pendingCall("io_display_joint"), 0; }
int io_show_joint_content(int) { return pendingCall("io_show_joint_content"), 0; }
int io_highlight_bolt_parts(int, bool) { return pendingCall("io_highlight_bolt_parts"), 0; }
int grpSetFilterFromObjects(std::span<const int>, std::span<const int>) { return pendingCall("grpSetFilterFromObjects"), 0; }
int drwSetViewFilterFromObjects(std::span<const int>, std::span<const int>) { return pendingCall("drwSetViewFilterFromObjects"), 0; }

// The mouse in 3-D views
int dglDrawSnapSymbol(int, const Vector_c&, const Vector_c*, int) { return pendingCall("dglDrawSnapSymbol"), 0; }
int dglClearSnapSymbol(int) { return pendingCall("dglClearSnapSymbol"), 0; }
std::vector<glSnapPoint_t> io_get_snap_points(const seltHitList_c&, double, const Vector_c&, const Vector_c&, int, const Vector_c*, int,
                                              int) {
    return pendingCall("io_get_snap_points"), std::vector<glSnapPoint_t>();
}
void glDrawPickCursor(const GlWindowRow&, const Vector_c&) { pendingCall("glDrawPickCursor"); }
void glDrawFreeCursor(const GlWindowRow&, const Vector_c&) { pendingCall("glDrawFreeCursor"); }
void glRemoveCursorGraphics() { pendingCall("glRemoveCursorGraphics"); }
bool glUpdateDimensionCursor(const GlWindowRow&) { return pendingCall("glUpdateDimensionCursor"), false; }
void glSetClipPlaneCursorMoveCallback(int (*)(const GlWindowRow&, const Vector_c&)) { pendingCall("glSetClipPlaneCursorMoveCallback"); }
void glSetClipPlaneCursorEndCallback(int (*)(bool)) { pendingCall("glSetClipPlaneCursorEndCallback"); }
void glNotifyClipPlaneCursorEnd(bool) { pendingCall("glNotifyClipPlaneCursorEnd"); }
int glRedrawView(int, unsigned, unsigned) { return pendingCall("glRedrawView"), 0; }
int glShowRotationCentreMarker(int, const Vector_c&) { return pendingCall("glShowRotationCentreMarker"), 0; }
glSnapIndicator_t& glSnapIndicator() {  // nobody draws it yet
    static glSnapIndicator_t indicator;
    return pendingCall("glSnapIndicator"), indicator;
}

// Others
PENDING_CALLBACK(glCloseLumoraCB);

// Symbols, bolts, bars and highlights in 3-D views
int dglDrawPointRecord(const db_point_s&, dglWorldContext_t&) { return pendingCall("dglDrawPointRecord"), 0; }
int dglDrawJointRecord(const db_object_s&, dglWorldContext_t&) { return pendingCall("dglDrawJointRecord"), 0; }
int dglDrawMacroRecord(const db_object_s&, dglWorldContext_t&) { return pendingCall("dglDrawMacroRecord"), 0; }
int dglDrawCutRecord(const db_cut_s&, dglWorldContext_t&) { return pendingCall("dglDrawCutRecord"), 0; }
int dglDrawPointById(int, int, int, int) { return pendingCall("dglDrawPointById"), 0; }
int dglDrawJointById(int, int, int, int, int) { return pendingCall("dglDrawJointById"), 0; }
int dglDrawMacroById(int, int, int) { return pendingCall("dglDrawMacroById"), 0; }
int dglDisplayWeld(int, int, int) { return pendingCall("dglDisplayWeld"), 0; }
int dglDisplayRebarSplice(int, int, int) { return pendingCall("dglDisplayRebarSplice"), 0; }
int dglCompileRebarSplice(coRebarSplice_c&, int, int) { return pendingCall("dglCompileRebarSplice"), 0; }
int dglDrawPourBreakSymbol(int, dglWorldContext_t&, int) { return pendingCall("dglDrawPourBreakSymbol"), 0; }
int dglRedrawTypedSymbol(int, int, int, bool, int) { return pendingCall("dglRedrawTypedSymbol"), 0; }
int dglDrawBoltGroup(const db_bolt_s&, dglWorldContext_t&) { return pendingCall("dglDrawBoltGroup"), 0; }
int dglDrawWorkAreaInView() { return pendingCall("dglDrawWorkAreaInView"), 0; }
int dglDrawOriginInView() { return pendingCall("dglDrawOriginInView"), 0; }
int wpRedrawWorkPlaneSymbol(int) { return pendingCall("wpRedrawWorkPlaneSymbol"), 0; }
int dglCompileReinforcement(coRebar_c&, int, dglDrawBars_t) { return pendingCall("dglCompileReinforcement"), 0; }
int dglDrawBarPolylines(coRebar_c&, glObject_t&, int) { return pendingCall("dglDrawBarPolylines"), 0; }
int dglAddBarPath(const BarLine_s&, int, int, glObject_t&) { return pendingCall("dglAddBarPath"), 0; }
int dglAddSymbol(glObject_t&, int, int, const dglSymbol_t&, const glPlacement_t&) { return pendingCall("dglAddSymbol"), 0; }
int dglAddMeshSymbol(glObject_t&, int, int, int, std::span<const dglMeshLoop_t>, int, int) { return pendingCall("dglAddMeshSymbol"), 0; }
bool dglHighlightReferenceObject(int, int, int, int, int) { return pendingCall("dglHighlightReferenceObject"), false; }
void dglClearReferenceStatusText() { pendingCall("dglClearReferenceStatusText"); }
void sel_remove_highlight_marks(int, int, int) { pendingCall("sel_remove_highlight_marks"); }

// Bolt groups in 3-D views
PENDING_CALLBACK(dglClashCheckBoltSolid);

// Picking and snapping. Until they are built, a pick in a 2-D view takes the point under the pointer.
static bool freePosition(const char* world, const char* workarea, double x, double y, ToleratedPoint_t& found) {
    found = ToleratedPoint_t();
    found.HitType = GR_HIT_FREE;
    if (!pio_project_screen_point(world, workarea, x, y, found.point)) found.point = geometry::ToGlobal({x, y, 0});
    return true;
}
bool io_pick_position(const char* world, const char* workarea, double x, double y, const Vector_c*, int, ToleratedPoint_t& found) {
    return pendingCall("io_pick_position"), freePosition(world, workarea, x, y, found);
}
bool io_pick_position_with_free_snap(const char* world, const char* workarea, double x, double y, const Vector_c*, int,
                                     ToleratedPoint_t& found) {
    return pendingCall("io_pick_position_with_free_snap"), freePosition(world, workarea, x, y, found);
}
bool io_pick_object_point(std::span<const int>, const char*, const char*, double, double, const Vector_c*, int, ioObjectPoint_t&) {
    return pendingCall("io_pick_object_point"), false;
}
bool io_pick_objects(std::span<const int> types, const char* world, const char* workarea, int points, double x1, double y1, double x2,
                     double y2, int, ioPickedObjects_t& picked) {  // by their boxes: the smallest one at a point, all in a rectangle
    pendingCall("io_pick_objects");
    picked = {};
    pio_project_screen_point(world, workarea, x1, y1, picked.point);
    if (points < 2) x2 = x1, y2 = y1;
    model::Model_i& library = *model::Model_i::Get();
    std::set<int> found;
    for (const drSelected_s& hit : io_find_hits(applGetViewNumberFromName(world), {x1, y1, x2, y2}))
        for (const int type : types) {
            int id = type == 1001 || type == library.dbGetObjectType(hit.id) ? hit.id : 0;
            if (!id && type == DB_ASSEMBLY) id = library.GetAssemblyOf(hit.id);
            if (!id && (type == DB_JOINT || type == DB_MACRO)) id = library.GetOwner(type, hit.id);
            if (!id && type == DB_PLANE) id = library.GetSubObject(hit.id, hit.sub);
            if (id && (points >= 2 || found.empty())) found.insert(id);
        }
    picked.ids.assign(found.begin(), found.end());
    picked.subIds.assign(picked.ids.size(), 0);
    return true;
}
bool io_set_pick_object_filter(int object) { return pendingCall("io_set_pick_object_filter"), object > 0; }
int io_highlight_objects(std::span<const int>, bool, int) { return pendingCall("io_highlight_objects"), 1; }
int io_redraw_highlighted() { return pendingCall("io_redraw_highlighted"), 1; }
bool glRefreshDimensionCursors() { return pendingCall("glRefreshDimensionCursors"), false; }
bool selt_get_tolerated_point(const char*, const char*, int, double, double, const Vector_c*, int, ToleratedPoint_t*) {
    return pendingCall("selt_get_tolerated_point"), false;
}
bool selt_get_tolerated_position(const char*, const char*, int, double x, double y, const Vector_c*, int, ToleratedPoint_t* found) {
    return pendingCall("selt_get_tolerated_position"), found->point = {x, y, 0}, true;
}
void sel_highlight_picker_object(int, int, int) { pendingCall("sel_highlight_picker_object"); }
int sel_unhighlight_picker_set() { return pendingCall("sel_unhighlight_picker_set"), 0; }

bool drGLWeldingDrawer_ci::Draw() { return pendingCall("drGLWeldingDrawer_ci"), false; }
bool drGLReferenceModelObjectDrawer_ci::Draw() { return pendingCall("drGLReferenceModelObjectDrawer_ci"), false; }
bool drGLPourObjectDrawer_ci::Draw() { return pendingCall("drGLPourObjectDrawer_ci"), false; }
bool drGLPourBreakDrawer_ci::Draw() { return pendingCall("drGLPourBreakDrawer_ci"), false; }
bool sel_reset_filters() { return pendingCall("sel_reset_filters"), true; }
bool sel_register_picker_highlight() { return pendingCall("sel_register_picker_highlight"), true; }
std::unique_ptr<selViewFilter_c> sel_create_view_filter() { return pendingCall("sel_create_view_filter"), nullptr; }
selViewFilter_c* sel_get_view_filter(const applView_t&) { return pendingCall("sel_get_view_filter"), nullptr; }
void sel_set_default_rule_table(const std::string&) { pendingCall("sel_set_default_rule_table"); }
bool sel_set_view_filter(applView_t&, const selViewFilter_c&) { return pendingCall("sel_set_view_filter"), false; }
int io_highlight_object(int, bool) { return pendingCall("io_highlight_object"), 1; }
std::unique_ptr<selFilter_c> sel_create_select_filter() { return pendingCall("sel_create_select_filter"), nullptr; }
std::unique_ptr<selFilter_c> sel_create_drawing_filter() { return pendingCall("sel_create_drawing_filter"), nullptr; }
bool sel_view_filter_text_from_model_record(const model::LegacyViewFilter_s&, std::string&) {
    return pendingCall("sel_view_filter_text_from_model_record"), false;
}
int selt_get_snap_pick_point(Vector_c&) { return pendingCall("selt_get_snap_pick_point"), 1; }
void sel_highlight_in_views(int, int, int) { pendingCall("sel_highlight_in_views"); }
void sel_unhighlight_in_views(int, int, int) { pendingCall("sel_unhighlight_in_views"); }
void sel_apply_select_filter_to_picks(drSelection_t&) { pendingCall("sel_apply_select_filter_to_picks"); }
int glRemoveClosedModelRows() { return pendingCall("glRemoveClosedModelRows"), 0; }
int selResetModelState() { return pendingCall("selResetModelState"), 1; }
int dglDrawHandle(int, int, int, bool, const Vector_c&, int) { return pendingCall("dglDrawHandle"), 0; }
int dglEraseHandle(int, int, int) { return pendingCall("dglEraseHandle"), 0; }
