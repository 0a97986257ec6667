#include "base/kit/callback.h"
#include "fundora/pending_call.h"
#include "misc/construction/cross_sections.h"
#include "misc/interaction/small_dialogs.h"
#include "misc/maintenance/ascii_model.h"
#include "misc/maintenance/identifier_limits.h"
#include "misc/objects/adaptivity.h"
#include "misc/objects/cut_faces.h"
#include "misc/objects/rebar_commands.h"
#include "misc/objects/weld_commands.h"

void exp_cut_faces(int, int) { pendingCall("exp_cut_faces"); }
void idLimitShowDialog() { pendingCall("idLimitShowDialog"); }
void idLimitFindLargestBelow() { pendingCall("idLimitFindLargestBelow"); }
void idLimitFindSmallestAbove() { pendingCall("idLimitFindSmallestAbove"); }

// Small interface services
PENDING_CALLBACK(diaGetSelectedStringInListCB);
PENDING_CALLBACK(diaStringListACB);
PENDING_CALLBACK(diaStringListCB);

// MIS list export, shape catalog and connection browser dialogs
PENDING_CALLBACK(diaBrepPartAttrSelectShapeCB);
PENDING_CALLBACK(diaGetSelectedConnectionCB);
PENDING_CALLBACK(diaConnectionBrowserACB);
PENDING_CALLBACK(diaConnectionBrowserCB);

// Small model dialogs and queries
PENDING_CALLBACK(diaSettingsChangedCB);
PENDING_CALLBACK(diaMoveToSelectedModellingBCB);
PENDING_CALLBACK(diaMoveToAllModellingBCB);
PENDING_CALLBACK(diaModellingListSelectionCB);
PENDING_CALLBACK(diaMoveToSelectedDrawingsBCB);
PENDING_CALLBACK(diaMoveToAllDrawingsBCB);
PENDING_CALLBACK(diaDrawingsListSelectionCB);
PENDING_CALLBACK(diaMoveToSelectedOtherBCB);
PENDING_CALLBACK(diaMoveToAllOtherBCB);
PENDING_CALLBACK(diaOtherListSelectionCB);
PENDING_CALLBACK(diaRefreshProbeListsBCB);
PENDING_CALLBACK(diaPresentationSetupVCB);
PENDING_CALLBACK(diaPresentationSetupPCB);
PENDING_CALLBACK(diaImportModelCB);
PENDING_CALLBACK(diaSetTestOrganization);
PENDING_CALLBACK(diaImportModelFileCB);
bool diaShowShapeCatalog(const char*) { return pendingCall("diaShowShapeCatalog"), false; }
