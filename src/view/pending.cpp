#include "commands/callback.h"
#include "fenestra/binding.h"
#include "fundora/pending_call.h"
#include "view/dgl/view_colors.h"
#include "view/selection/selection_table.h"

void selt_init() { pendingCall("selt_init"); }
std::function<void(bool)> dglMakeEightColorsListener() {
    return pendingCall("dglMakeEightColorsListener"), [](bool) {};
}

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
