#include "base/kit/callback.h"
#include "fundora/pending_call.h"
#include "misc/construction/cross_sections.h"
#include "misc/interaction/site_tasks.h"
#include "misc/interaction/small_dialogs.h"
#include "misc/interaction/user_feedback.h"
#include "misc/maintenance/ascii_model.h"
#include "misc/maintenance/database_dump.h"
#include "misc/maintenance/identifier_limits.h"
#include "misc/objects/adaptivity.h"
#include "misc/objects/cut_faces.h"
#include "misc/objects/rebar_commands.h"
#include "misc/objects/weld_commands.h"

bool uxpStartupStep() { return pendingCall("uxpStartupStep"), false; }
void exp_cut_faces(int, int) { pendingCall("exp_cut_faces"); }
void idLimitShowDialog() { pendingCall("idLimitShowDialog"); }
void idLimitFindLargestBelow() { pendingCall("idLimitFindLargestBelow"); }
void idLimitFindSmallestAbove() { pendingCall("idLimitFindSmallestAbove"); }

// User-experience feedback program
PENDING_CALLBACK(uxpParticipationRadioButtonBCB);
PENDING_CALLBACK(uxpViewCollectedDataSinceLastSendBCB);
PENDING_CALLBACK(uxpDataSendingOkBCB);
PENDING_CALLBACK(uxpDataSendingMoreInformationBCB);

// Rebar, adaptivity, top-in-form and pour-break commands
PENDING_CALLBACK(testCreateTaskBySelectedObjects);
PENDING_CALLBACK(testShowTaskObjects);
PENDING_CALLBACK(testAddDependencyBetweenSelectedTasks);
PENDING_CALLBACK(testShowDependenciesOfSelectedTask);

// Small interface services
PENDING_CALLBACK(diaGetSelectedStringInListCB);
PENDING_CALLBACK(diaStringListACB);
PENDING_CALLBACK(diaStringListCB);

// DWG and DGN import dialogs
PENDING_CALLBACK(dia_import_dgn_list_cb);
PENDING_CALLBACK(dia_import_dgn_attrib_cb);
PENDING_CALLBACK(dia_import_dgn_insert_cb);
PENDING_CALLBACK(dia_import_dgn_delete_cb);
PENDING_CALLBACK(dia_import_dgn_ok_cb);
PENDING_CALLBACK(dia_browse_import_file_cb);
PENDING_CALLBACK(dia_import_file_cb);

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
void uxpExitStep() { pendingCall("uxpExitStep"); }
int dump_command(const char*) { return pendingCall("dump_command"), 0; }
int test_model_sharing(const char*) { return pendingCall("test_model_sharing"), 0; }
int log_print_separator() { return pendingCall("log_print_separator"), 0; }
int task_create() { return pendingCall("task_create"), 0; }
int task_add_selected() { return pendingCall("task_add_selected"), 0; }
int task_remove_selected() { return pendingCall("task_remove_selected"), 0; }
int task_select_related() { return pendingCall("task_select_related"), 0; }
int dia_import_dwg_open() { return pendingCall("dia_import_dwg_open"), 0; }
bool diaShowShapeCatalog(const char*) { return pendingCall("diaShowShapeCatalog"), false; }
int uxpShowUserExperienceDialog() { return pendingCall("uxpShowUserExperienceDialog"), 0; }
