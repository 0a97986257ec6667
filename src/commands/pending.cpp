#include "commands/acmd_command_stack.h"
#include "commands/callback.h"
#include "commands/kit/fenestra_interface.h"
#include "commands/named_callbacks.h"
#include "fundora/pending_call.h"

// Analysis, model-sharing and tool-launch callbacks
PENDING_CALLBACK(acmdSynchronizationWriteOutCB);
PENDING_CALLBACK(acmdSynchronizationReadInCB);
PENDING_CALLBACK(acmdCreateBaselineCB);
PENDING_CALLBACK(acmdLaunchModelSharingActions);
PENDING_CALLBACK(acmdExcludeFromSharing);

// Menu callbacks: model views, selection, inquiry, numbering and model maintenance
PENDING_CALLBACK(acmd_reference_object_automatic_subdivide_cb);
PENDING_CALLBACK(acmdResetPlaneDrawer);
PENDING_CALLBACK(acmdUngroupSelectedRebarGroup);
PENDING_CALLBACK(acmd_reference_object_subdivide_cb);
PENDING_CALLBACK(acmd_zoom_in);
PENDING_CALLBACK(acmd_zoom_out);
PENDING_CALLBACK(acmd_zoom_previous);
PENDING_CALLBACK(acmd_center);
PENDING_CALLBACK(acmdSelectParentWithPopup);
