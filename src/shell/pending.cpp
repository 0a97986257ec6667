#include "commands/callback.h"
#include "fundora/pending_call.h"
#include "shell/callbacks/registration.h"
#include "shell/views/appl_view.h"
#include "shell/views/application_view.h"
#include "shell/windows/application_window.h"
#include "shell/windows/drawing_commands.h"

bool applRegisterCommonLibrary() { return pendingCall("applRegisterCommonLibrary"), true; }
bool applRegisterModelLibrary() { return pendingCall("applRegisterModelLibrary"), true; }
bool applRegisterDrawingsLibrary() { return pendingCall("applRegisterDrawingsLibrary"), true; }
bool applRegisterAnalysisLibrary() { return pendingCall("applRegisterAnalysisLibrary"), true; }
int applGetViewNumberFromName(const char*, double, double) { return pendingCall("applGetViewNumberFromName"), 0; }
void applSyncViewWindows() { pendingCall("applSyncViewWindows"); }
int applRegisterViewCompactingCallbacks() { return pendingCall("applRegisterViewCompactingCallbacks"), 1; }
int applViewFrameMayClose(int) { return pendingCall("applViewFrameMayClose"), 1; }
int applViewFrameIsFree(int) { return pendingCall("applViewFrameIsFree"), 1; }
bool applSetMdiMode(bool) { return pendingCall("applSetMdiMode"), false; }
int acmd_close_drawing_editor(const char*) { return pendingCall("acmd_close_drawing_editor"), 0; }

// Application windows
PENDING_CALLBACK(applResetWindow);

// View commands
PENDING_CALLBACK(cmdCreatePourViewBySelectedObjectExtrema);
PENDING_CALLBACK(acmdCreateViewBySelectedObjectsExtrema);
PENDING_CALLBACK(acmdCreateSelectedAssemblyBasicView);
PENDING_CALLBACK(acmdCreateSelectedAssemblyBasicViews);
PENDING_CALLBACK(acmdCreateSelectedAssemblyUndeformedView);
PENDING_CALLBACK(acmdCreateViewOnSelectedAssemblyPlane);

// Drawing-editor command callbacks
PENDING_CALLBACK(acmd_inq_mem);
PENDING_CALLBACK(acmd_create_dim_part_drawings);
PENDING_CALLBACK(acmd_create_dim_assembly_drawings);
PENDING_CALLBACK(acmd_create_multi_assembly_drawing);
PENDING_CALLBACK(acmdCreateCastUnitDrawing);
PENDING_CALLBACK(acmd_create_dim_general_assembly_drawing);
PENDING_CALLBACK(acmd_update_marks_in_selected_drawings);
PENDING_CALLBACK(acmd_copy_drawing_to_new_sheet);
PENDING_CALLBACK(acmd_undo);
PENDING_CALLBACK(acmd_redo);
PENDING_CALLBACK(acmd_include_drawing_views);
PENDING_CALLBACK(amcdCreatePreviewImageCB);
PENDING_CALLBACK(acmd_create_drawings_auto);
PENDING_CALLBACK(acmd_display_attr_dialog);
PENDING_CALLBACK(acmd_display_layout_dialog);
PENDING_CALLBACK(acmdRenumberGADrawing);
PENDING_CALLBACK(acmd_save_database_edit_drawing);
PENDING_CALLBACK(acmd_combine_dims);
PENDING_CALLBACK(acmdDisplayAnyRevisionMarkAndStartCommand);
PENDING_CALLBACK(acmd_freeplace_selected);
PENDING_CALLBACK(acmdReFreeplaceSelected);
PENDING_CALLBACK(acmd_place_drawing_views);
PENDING_CALLBACK(acmd_update_drawing_weldings);
PENDING_CALLBACK(acmd_update_marks_selected);
PENDING_CALLBACK(acmd_update_marks_all);
PENDING_CALLBACK(acmd_create_marks_all);
PENDING_CALLBACK(acmd_create_marks_selected);
PENDING_CALLBACK(acmd_delete_selected_dr);
PENDING_CALLBACK(acmdRemoveAllDimPointClouds);
PENDING_CALLBACK(acmd_display_rotate_view_dialog);
PENDING_CALLBACK(acmd_display_selected_drawing_object_dialog);
PENDING_CALLBACK(acmd_display_part_attr);
PENDING_CALLBACK(acmdDisplayChamferAttr);
PENDING_CALLBACK(acmd_display_dr_attr);
PENDING_CALLBACK(acmdToggleProtectAreaDebugDrawer);
PENDING_CALLBACK(acmdRepairDrawingLinks);
PENDING_CALLBACK(acmd_display_rebar_attr);
PENDING_CALLBACK(acmdInsertAdditCastUnit);
PENDING_CALLBACK(acmdRemoveAdditCastUnit);
PENDING_CALLBACK(acmdLinkDimensionLines);
PENDING_CALLBACK(acmdUnlinkDimensionLines);
PENDING_CALLBACK(acmdRemoveAllMarkChangeSymbols);
PENDING_CALLBACK(acmdRemoveAllAssociativeNoteChangeSymbols);
PENDING_CALLBACK(acmdInitDebugLogByUser);
PENDING_CALLBACK(acmdSaveDrawingMessageLog);
PENDING_CALLBACK(acmdEnableAutomaticDrawingMessageLog);
PENDING_CALLBACK(acmdPrintIntelligenceForSelected);
PENDING_CALLBACK(acmdPrintViewSummary);
PENDING_CALLBACK(acmdPlaceSelectedViews);
PENDING_CALLBACK(acmdDisplayObjectSelectDialog);
PENDING_CALLBACK(acmdGetSelectedObjectsIdAndType);
PENDING_CALLBACK(acmdRefreshIntelligence);
PENDING_CALLBACK(acmdSetAssociativity);
PENDING_CALLBACK(acmdSetAssociativityForUpperLeftPoint);
PENDING_CALLBACK(acmdSetAssociativityForLowerRightPoint);
PENDING_CALLBACK(acmdSetAssociativityForZeroPoint);
PENDING_CALLBACK(acmdGenerateAllReportsForAllDrawings);
PENDING_CALLBACK(acmdPrintDrawingDatabaseRowCount);
PENDING_CALLBACK(acmdPrintDrawingViewsDrawingLinks);
PENDING_CALLBACK(acmdRedimensionDrawing);
PENDING_CALLBACK(acmdDisplayAnyLinkPropertiesAndStartCommand);
PENDING_CALLBACK(acmdTakeDrawingScreenshot);
PENDING_CALLBACK(acmdCheckDrawingDatabase);
PENDING_CALLBACK(acmdRenumberSectionViews);
PENDING_CALLBACK(acmdPrintSummaryOfPlugins);
PENDING_CALLBACK(acmdGAPartToGridDimensioning);
PENDING_CALLBACK(acmdSaveReferenceData);
PENDING_CALLBACK(acmdSaveComparisonData);
PENDING_CALLBACK(acmdCompareResults);
PENDING_CALLBACK(acmdRepairInvalidStrings);
PENDING_CALLBACK(acmdDeleteAllMarks);
PENDING_CALLBACK(acmd_close_drawing_editor);
PENDING_CALLBACK(acmdAdd3dView);
PENDING_CALLBACK(acmd_add_front_view);
PENDING_CALLBACK(acmd_add_up_view);
PENDING_CALLBACK(acmd_add_down_view);
PENDING_CALLBACK(acmd_add_back_view);
PENDING_CALLBACK(acmdDrawingHideObject);
PENDING_CALLBACK(acmdDrawingUnhideObject);
PENDING_CALLBACK(acmdCheckOptionCallback);
PENDING_CALLBACK(acmd_draw_protect);
PENDING_CALLBACK(acmd_set_draw_freeplace);
PENDING_CALLBACK(acmdToggleUsePartCuts);
PENDING_CALLBACK(acmdCreateSinglePartDrawingFromSelected);
PENDING_CALLBACK(acmdMoveToDrawing);
PENDING_CALLBACK(acmdMergeSelectedMarks);
PENDING_CALLBACK(acmdSplitSelectedMarks);
PENDING_CALLBACK(acmd_grInquireSelectedObject);
PENDING_CALLBACK(acmd_rotate_selected_views);
