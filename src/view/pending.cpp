#include "commands/acmd_command_stack.h"
#include "commands/callback.h"
#include "fenestra/binding.h"
#include "fundora/pending_call.h"
#include "geometry/geo_transformation.h"
#include "view/dgl/view_colors.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/libio/autosave.h"
#include "view/libio/highlight.h"
#include "view/libio/pick_objects.h"
#include "view/libio/pick_position.h"
#include "view/libio/plot_buffer.h"
#include "view/mouse3d/cursor_graphics.h"
#include "view/mouse3d/mouse_manager.h"
#include "view/mouse3d/toleration.h"
#include "view/mouse3d/view_coordinates.h"
#include "view/selection/drawing_snap.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/highlight_sets.h"
#include "view/selection/model_selection.h"
#include "view/selection/numeric_snap.h"
#include "view/selection/object_kinds.h"
#include "view/selection/pick_state.h"
#include "view/selection/selection_table.h"
#include "view/selection/view_filters.h"
#include "view/windows/current_face.h"
#include "view/windows/interaction.h"
#include "view/world/current_world.h"
#include "view/world/work_area_handlers.h"

void selt_init() { pendingCall("selt_init"); }
std::function<void(bool)> dglMakeEightColorsListener() {
    return pendingCall("dglMakeEightColorsListener"), [](bool) {};
}
int ndr_init_fonts() { return pendingCall("ndr_init_fonts"), 1; }
int drGetSegmentLevel() { return pendingCall("drGetSegmentLevel"), 5; }
void drSetSegmentLevel(int) { pendingCall("drSetSegmentLevel"); }
void PlotBufferInit() { pendingCall("PlotBufferInit"); }
int PlotBufferFlush() { return pendingCall("PlotBufferFlush"), 1; }
void selt_set_pick_tolerance(int) { pendingCall("selt_set_pick_tolerance"); }
bool selUpdateViewFilterMapIdsAfterCompactingCB(const IdMap_t&) { return pendingCall("selUpdateViewFilterMapIdsAfterCompactingCB"), true; }
bool glUpdatePlaneIdAfterCompacting(const IdMap_t&) { return pendingCall("glUpdatePlaneIdAfterCompacting"), true; }
int wrld_eventhandler(fnk_event_t*) { return pendingCall("wrld_eventhandler"), 0; }
int wrld_scrollhandler(const char*, int) { return pendingCall("wrld_scrollhandler"), 0; }
int sel_add_listener(void (*)()) { return pendingCall("sel_add_listener"), 1; }
int sel_add_preselection_listener(void (*)()) { return pendingCall("sel_add_preselection_listener"), 1; }

// 3-D view windows
PENDING_CALLBACK(glUseSoftwareAcceleration);

// Assembly information command
PENDING_CALLBACK(assPrintSelectedPartAssemblyInfo);

// Others
PENDING_CALLBACK(glDrawSolidEdgesCB);
PENDING_CALLBACK(glCloseLumoraCB);

// Colours and materials of 3-D views
PENDING_CALLBACK(dglUseJointBitmapYellowAndBlueShadeCB);

// Bolt groups in 3-D views
PENDING_CALLBACK(dglClashCheckBoltSolid);

// Parts in 3-D views
PENDING_CALLBACK(dglSetUnfolding);

// Mouse toleration in 3-D views
PENDING_CALLBACK(glShowMouseToleratePointCB);
int wrld_screenhandler(const char*, int) { return pendingCall("wrld_screenhandler"), 0; }

// Picking and snapping. Until they are built, a pick in a 2-D view takes the point under the pointer.
static bool freePosition(double x, double y, ToleratedPoint_t& found) {
    found = ToleratedPoint_t();
    found.point = {x, y, 0};
    found.HitType = GR_HIT_FREE;
    geo_transform_point_to_global(found.point);
    return true;
}
bool io_pick_position(const char*, const char*, double x, double y, const Vector_c*, int, ToleratedPoint_t& found) {
    return pendingCall("io_pick_position"), freePosition(x, y, found);
}
bool io_pick_position_with_free_snap(const char*, const char*, double x, double y, const Vector_c*, int, ToleratedPoint_t& found) {
    return pendingCall("io_pick_position_with_free_snap"), freePosition(x, y, found);
}
bool io_pick_object_point(std::span<const int>, const char*, const char*, double, double, const Vector_c*, int, ioObjectPoint_t&) {
    return pendingCall("io_pick_object_point"), false;
}
bool io_pick_objects(std::span<const int>, const char*, const char*, int, double, double, double, double, int, ioPickedObjects_t&) {
    return pendingCall("io_pick_objects"), false;
}
bool io_set_pick_object_filter(int object) { return pendingCall("io_set_pick_object_filter"), object > 0; }
int io_highlight_objects(std::span<const int>, bool, int) { return pendingCall("io_highlight_objects"), 1; }
int io_redraw_highlighted() { return pendingCall("io_redraw_highlighted"), 1; }
void io_autosave_on_command() { pendingCall("io_autosave_on_command"); }
glMouseManager_c* glGetMouseManager() { return pendingCall("glGetMouseManager"), nullptr; }
bool glRefreshDimensionCursors() { return pendingCall("glRefreshDimensionCursors"), false; }
void glSetSnappingReferencePoint(const Vector_c*, bool) { pendingCall("glSetSnappingReferencePoint"); }
bool glPointToViewDisplayCoordinates(Vector_c&) { return pendingCall("glPointToViewDisplayCoordinates"), false; }
int glSetState(const acmd_input_state_t*) { return pendingCall("glSetState"), 1; }
int glSetCommandFlags(const char*) { return pendingCall("glSetCommandFlags"), 0; }
int glSetInteractionSwitch(bool) { return pendingCall("glSetInteractionSwitch"), 1; }
int glIsMouseOverGlView() { return pendingCall("glIsMouseOverGlView"), 0; }
bool selt_get_tolerated_point(const char*, const char*, int, double, double, const Vector_c*, int, ToleratedPoint_t*) {
    return pendingCall("selt_get_tolerated_point"), false;
}
bool selt_get_tolerated_position(const char*, const char*, int, double x, double y, const Vector_c*, int, ToleratedPoint_t* found) {
    return pendingCall("selt_get_tolerated_position"), found->point = {x, y, 0}, true;
}
bool selt_apply_numeric_snap(int, const Vector_c*, Vector_c&, bool, bool) { return pendingCall("selt_apply_numeric_snap"), true; }
bool selt_release_numeric_locks(bool) { return pendingCall("selt_release_numeric_locks"), true; }
void selt_model_select(const char*, const char*, int, double, double, double, double) { pendingCall("selt_model_select"); }
double selt_get_workarea_pixel_size(const char*) { return pendingCall("selt_get_workarea_pixel_size"), 0; }
int selt_get_selected_arrays(std::vector<int>&, std::vector<int>&, std::vector<int>&) { return pendingCall("selt_get_selected_arrays"), 0; }
std::vector<int> selt_get_selectable_types() { return pendingCall("selt_get_selectable_types"), std::vector<int>(); }
void sel_notify_listeners() { pendingCall("sel_notify_listeners"); }
void sel_highlight_picker_object(int, int, int) { pendingCall("sel_highlight_picker_object"); }
int sel_unhighlight_picker_set() { return pendingCall("sel_unhighlight_picker_set"), 0; }
void sel_reset_hierarchic_level() { pendingCall("sel_reset_hierarchic_level"); }
int sel_get_object_select_type(int) { return pendingCall("sel_get_object_select_type"), 0; }

// The current view. Until it is built, a number is enough.
static int currentWorld = 0;
int wrld_set_current_world(int world) {
    pendingCall("wrld_set_current_world");
    const bool isThere = world > 0 && world < 100;
    if (isThere) currentWorld = world;
    return isThere;
}
int wrld_get_current_world() { return pendingCall("wrld_get_current_world"), currentWorld; }
