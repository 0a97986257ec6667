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
#include "view/drawers/dr_grafo_drawers.h"
#include "view/drawers/dr_handles.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_label_drawer.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers3d/dr_gl_drawers.h"
#include "view/libio/autosave.h"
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
int grpSetFilterFromObjects(std::span<const int>, std::span<const int>) { return pendingCall("grpSetFilterFromObjects"), 0; }
int drwSetViewFilterFromObjects(std::span<const int>, std::span<const int>) { return pendingCall("drwSetViewFilterFromObjects"), 0; }

// The mouse in 3-D views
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
bool glRefreshDimensionCursors() { return pendingCall("glRefreshDimensionCursors"), false; }
bool selt_get_tolerated_point(const char*, const char*, int, double, double, const Vector_c*, int, ToleratedPoint_t*) {
    return pendingCall("selt_get_tolerated_point"), false;
}
bool selt_get_tolerated_position(const char*, const char*, int, double x, double y, const Vector_c*, int, ToleratedPoint_t* found) {
    return pendingCall("selt_get_tolerated_position"), found->point = {x, y, 0}, true;
}

bool sel_reset_filters() { return pendingCall("sel_reset_filters"), true; }
std::unique_ptr<selViewFilter_c> sel_create_view_filter() { return pendingCall("sel_create_view_filter"), nullptr; }
selViewFilter_c* sel_get_view_filter(const applView_t&) { return pendingCall("sel_get_view_filter"), nullptr; }
void sel_set_default_rule_table(const std::string&) { pendingCall("sel_set_default_rule_table"); }
bool sel_set_view_filter(applView_t&, const selViewFilter_c&) { return pendingCall("sel_set_view_filter"), false; }
std::unique_ptr<selFilter_c> sel_create_select_filter() { return pendingCall("sel_create_select_filter"), nullptr; }
std::unique_ptr<selFilter_c> sel_create_drawing_filter() { return pendingCall("sel_create_drawing_filter"), nullptr; }
bool sel_view_filter_text_from_model_record(const model::LegacyViewFilter_s&, std::string&) {
    return pendingCall("sel_view_filter_text_from_model_record"), false;
}
int selt_get_snap_pick_point(Vector_c&) { return pendingCall("selt_get_snap_pick_point"), 1; }
void sel_apply_select_filter_to_picks(drSelection_t&) { pendingCall("sel_apply_select_filter_to_picks"); }
int glRemoveClosedModelRows() { return pendingCall("glRemoveClosedModelRows"), 0; }
