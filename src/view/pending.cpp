#include "commands/callback.h"
#include "fenestra/binding.h"
#include "fundora/pending_call.h"
#include "view/dgl/view_colors.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/pick_state.h"
#include "view/selection/selection_table.h"
#include "view/selection/view_filters.h"
#include "view/windows/current_face.h"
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
