#include "commands/callback.h"
#include "fundora/pending_call.h"
#include "shell/callbacks/registration.h"
#include "shell/views/appl_view.h"
#include "shell/views/application_view.h"
#include "shell/views/label_content.h"
#include "shell/views/model_views.h"
#include "shell/views/user_setup.h"
#include "shell/views/view_changes.h"
#include "shell/views/view_table.h"
#include "shell/windows/application_window.h"
#include "shell/windows/drawing_commands.h"
#include "shell/windows/e3_view.h"
#include "shell/windows/input_device.h"
#include "shell/windows/view_commands.h"

bool applRegisterAnalysisLibrary() { return pendingCall("applRegisterAnalysisLibrary"), true; }
int applGetViewNumberFromName(const char* name, double, double) {
    return pendingCall("applGetViewNumberFromName"), name && std::string_view(name).starts_with("View_") ? std::atoi(name + 5) : 0;
}
void applSyncViewWindows() { pendingCall("applSyncViewWindows"); }
bool applRegisterViewCompactingCallbacks() { return pendingCall("applRegisterViewCompactingCallbacks"), true; }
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

// Views and their windows
void applPostViewMessage(int, int, int, const int*) { pendingCall("applPostViewMessage"); }
void applPostOpenViewMessage(int, const applViewOpenData_t*) { pendingCall("applPostOpenViewMessage"); }
int applDispatchViewMessage(int, int, int, int, void*) { return pendingCall("applDispatchViewMessage"), 0; }
void applRedrawView(int, const int*) { pendingCall("applRedrawView"); }
void applPlotView(const applView_t&, int) { pendingCall("applPlotView"); }
void applDeleteViewWorld(int) { pendingCall("applDeleteViewWorld"); }
void applSetViewSegmentGroupOrigin(double, double, double, int) { pendingCall("applSetViewSegmentGroupOrigin"); }
int applNotifyViewChanged() { return pendingCall("applNotifyViewChanged"), 0; }
int applCreateModelView(int) { return pendingCall("applCreateModelView"), 0; }
int applCreateModelViewAndRedraw(int, int) { return pendingCall("applCreateModelViewAndRedraw"), 0; }
bool applCreateViewRow(int) { return pendingCall("applCreateViewRow"), false; }
void applInitViewCoordinateSystems(applView_t&) { pendingCall("applInitViewCoordinateSystems"); }
void applMakeViewNameUnique(applView_t&, int) { pendingCall("applMakeViewNameUnique"); }
void applShowView(const applView_t&) { pendingCall("applShowView"); }
void applHideView(const applView_t&) { pendingCall("applHideView"); }
int applPostOpenView(int) { return pendingCall("applPostOpenView"), 0; }
int applClearViewGraphics(int, int) { return pendingCall("applClearViewGraphics"), 0; }
int applSetCurrentView(int) { return pendingCall("applSetCurrentView"), 0; }
int gr_delete_view(int) { return pendingCall("gr_delete_view"), 0; }
int applDeleteAllViews() { return pendingCall("applDeleteAllViews"), 0; }
bool applDeleteViewRow(int) { return pendingCall("applDeleteViewRow"), false; }
int applSaveViewWindowGeometry(int, std::string&) { return pendingCall("applSaveViewWindowGeometry"), 0; }
void gr_attach_popupmenu(const char*, int) { pendingCall("gr_attach_popupmenu"); }
int applGetLabelText(int, std::string&) { return pendingCall("applGetLabelText"), 0; }
int applIsLabelContentObject(int, std::string&) { return pendingCall("applIsLabelContentObject"), 0; }
int applHasLabelContent(int, const std::string&) { return pendingCall("applHasLabelContent"), 0; }
int applSetLabelContent(int, const std::string&) { return pendingCall("applSetLabelContent"), 0; }
void applOpenModelViews() { pendingCall("applOpenModelViews"); }
int applReloadViews() { return pendingCall("applReloadViews"), 0; }
int applStoreViewGeometries() { return pendingCall("applStoreViewGeometries"), 0; }
void applCloseRemovedViews() { pendingCall("applCloseRemovedViews"); }
void applReapplyFlaggedViews() { pendingCall("applReapplyFlaggedViews"); }
int applReapplyView(applView_t) { return pendingCall("applReapplyView"), 0; }
int applReadViewSetup(std::vector<int>*) { return pendingCall("applReadViewSetup"), 0; }
void applWriteViewSetup() { pendingCall("applWriteViewSetup"); }
bool applUseUserDefaults() { return pendingCall("applUseUserDefaults"), false; }
void applApplyColorLine(std::string_view) { pendingCall("applApplyColorLine"); }
int applViewTableTrigger(const applView_t*, const applView_t*, int, int) { return pendingCall("applViewTableTrigger"), 0; }
int applGetViewRowId(int) { return pendingCall("applGetViewRowId"), 0; }
bool applGetViewRecord(applView_t&, int) { return pendingCall("applGetViewRecord"), false; }
bool applIsViewOpen(int) { return pendingCall("applIsViewOpen"), false; }
int applGetViewType(int) { return pendingCall("applGetViewType"), 0; }
std::string applGetViewName(int) { return pendingCall("applGetViewName"), std::string(); }
bool applViewNameExists(const std::string&) { return pendingCall("applViewNameExists"), false; }
bool applGetViewFlags(int, unsigned&) { return pendingCall("applGetViewFlags"), false; }
bool applGetViewTransformation(int, geoTransformation_t&) { return pendingCall("applGetViewTransformation"), false; }
bool applGetViewDisplayTransformation(int, geoTransformation_t&) { return pendingCall("applGetViewDisplayTransformation"), false; }
bool applGetViewCamera(int, Vector_c&, Vector_c&) { return pendingCall("applGetViewCamera"), false; }
bool applGetViewRange(int, double&, double&) { return pendingCall("applGetViewRange"), false; }
bool applGetViewPlaneData(int, applViewPlane_t&) { return pendingCall("applGetViewPlaneData"), false; }
bool applGetViewWindowGeometry(int, int (&)[4]) { return pendingCall("applGetViewWindowGeometry"), false; }
applViewPlane_t applCopyViewPlaneData(const applView_t&) { return pendingCall("applCopyViewPlaneData"), applViewPlane_t(); }
bool applSetViewDisplayed(int, int) { return pendingCall("applSetViewDisplayed"), false; }
bool applSetViewTransformation(int, const geoTransformation_t&) { return pendingCall("applSetViewTransformation"), false; }
bool applSetViewDisplayTransformation(int, const geoTransformation_t&) { return pendingCall("applSetViewDisplayTransformation"), false; }
bool applSetViewCamera(int, const Vector_c&, const Vector_c&) { return pendingCall("applSetViewCamera"), false; }
bool applSetViewRange(int, double, double) { return pendingCall("applSetViewRange"), false; }
bool applSetViewPlaneData(int, const applViewPlane_t&, unsigned) { return pendingCall("applSetViewPlaneData"), false; }
std::string applGetViewWindowName(int) { return pendingCall("applGetViewWindowName"), std::string(); }
int applGetFreeModelViewNumber() { return pendingCall("applGetFreeModelViewNumber"), 0; }
int applFindFreeViewNumber(int, int) { return pendingCall("applFindFreeViewNumber"), 0; }
std::vector<int> applGetOpenViewIds() { return pendingCall("applGetOpenViewIds"), std::vector<int>(); }
int applGetCurrentView() { return pendingCall("applGetCurrentView"), 0; }
void applSetCurrentViewNumber(int) { pendingCall("applSetCurrentViewNumber"); }
bool applGetViewDrawingData(int, int&) { return pendingCall("applGetViewDrawingData"), false; }
bool applSetViewDrawingData(int, int) { return pendingCall("applSetViewDrawingData"), false; }
int applGetViewModelContext(int) { return pendingCall("applGetViewModelContext"), 0; }
void applRebuildSegmentGroupCache() { pendingCall("applRebuildSegmentGroupCache"); }
int applGetDrawingViewForSegmentGroup(const dxkgroup_s*) { return pendingCall("applGetDrawingViewForSegmentGroup"), 0; }
int applClearViewRecordCache() { return pendingCall("applClearViewRecordCache"), 0; }
void applInvalidateViewRecordCache() { pendingCall("applInvalidateViewRecordCache"); }
int applSetViewTriggerEnabled(int) { return pendingCall("applSetViewTriggerEnabled"), 0; }
int applSetDeleteViewRowsOnClose(int) { return pendingCall("applSetDeleteViewRowsOnClose"), 0; }
int applSetDeleteTemporaryViewsOnClose(int) { return pendingCall("applSetDeleteTemporaryViewsOnClose"), 0; }
std::string gr_make_window_name(int, int) { return pendingCall("gr_make_window_name"), std::string(); }
std::string applGetViewIndexName(int, int) { return pendingCall("applGetViewIndexName"), std::string(); }
std::string applGetViewFirstWindowName(int) { return pendingCall("applGetViewFirstWindowName"), std::string(); }
std::vector<int> applGetViewWindowNumbers(int) { return pendingCall("applGetViewWindowNumbers"), std::vector<int>(); }
int applAddViewWindow(int, int, const double (&)[4], int (&)[4], const std::string&) { return pendingCall("applAddViewWindow"), 0; }
int applWindowRowChanged(const db_applwindow_s*, const db_applwindow_s*) { return pendingCall("applWindowRowChanged"), 0; }
void applShowWindow(const db_applwindow_s&) { pendingCall("applShowWindow"); }
void applDeleteWindow(int, int) { pendingCall("applDeleteWindow"); }
void applAttachViewPopupMenu(int, int) { pendingCall("applAttachViewPopupMenu"); }
std::string applMakeWindowTitle(const std::string&, int) { return pendingCall("applMakeWindowTitle"), std::string(); }
void applSetViewWindowTitle(int, const std::string&) { pendingCall("applSetViewWindowTitle"); }
bool applIsMdiMode() { return pendingCall("applIsMdiMode"), false; }
std::string applExchangeWindowToolbar(const std::string&) { return pendingCall("applExchangeWindowToolbar"), std::string(); }
void applSetDeletingWorkAreaName(const char*) { pendingCall("applSetDeletingWorkAreaName"); }
int applResetWindow() { return pendingCall("applResetWindow"), 0; }
bool applViewGeometryDiffers(const applView_t&, const applView_t&) { return pendingCall("applViewGeometryDiffers"), false; }
bool applViewDisplayFlagsDiffer(const applView_t&, const applView_t&) { return pendingCall("applViewDisplayFlagsDiffer"), false; }
bool applViewRepresentationDiffers(const applView_t&, const applView_t&) { return pendingCall("applViewRepresentationDiffers"), false; }
applViewOpenData_t applCompareViewRecords(const applView_t&, const applView_t&) {
    return pendingCall("applCompareViewRecords"), applViewOpenData_t();
}
bool applUpdateViewRow(const applView_t&) { return pendingCall("applUpdateViewRow"), false; }
bool applUpdateViewRowAndRedraw(const applView_t&) { return pendingCall("applUpdateViewRowAndRedraw"), false; }
bool applDeleteViewRowByKey(int) { return pendingCall("applDeleteViewRowByKey"), false; }
bool applPassViewRowToModel(const applView_t&) { return pendingCall("applPassViewRowToModel"), false; }
std::vector<applView_t> applReadAllViewRows() { return pendingCall("applReadAllViewRows"), std::vector<applView_t>(); }
void applOrderViewCorners(applView_t&) { pendingCall("applOrderViewCorners"); }
void applUpdateViewCornersFromDepth(applView_t&) { pendingCall("applUpdateViewCornersFromDepth"); }
void applLoadViewRepresentation(const char*) { pendingCall("applLoadViewRepresentation"); }
bool applReadColorFile() { return pendingCall("applReadColorFile"), false; }
bool applDirectInputInit() { return pendingCall("applDirectInputInit"), false; }
void applDirectInputPoll() { pendingCall("applDirectInputPoll"); }
void applDirectInputRelease() { pendingCall("applDirectInputRelease"); }
bool applDirectInputReadConfig() { return pendingCall("applDirectInputReadConfig"), false; }
int applRotateView(const char*) { return pendingCall("applRotateView"), 0; }
int applMoveView(const char*) { return pendingCall("applMoveView"), 0; }
int applAdjustViewFieldOfView(const char*) { return pendingCall("applAdjustViewFieldOfView"), 0; }
int applToggleViewPerspective() { return pendingCall("applToggleViewPerspective"), 0; }
int applUpdateView() { return pendingCall("applUpdateView"), 0; }
int applFitWorkArea() { return pendingCall("applFitWorkArea"), 0; }
int applFitWorkAreaByParts() { return pendingCall("applFitWorkAreaByParts"), 0; }
int applCreateClipPlane(const char*) { return pendingCall("applCreateClipPlane"), 0; }
int applRedrawAllViewsCmd() { return pendingCall("applRedrawAllViewsCmd"), 0; }
int applUpdateAllViews() { return pendingCall("applUpdateAllViews"), 0; }
int applFitWorkAreaAll() { return pendingCall("applFitWorkAreaAll"), 0; }
int applFitWorkAreaByPartsAll() { return pendingCall("applFitWorkAreaByPartsAll"), 0; }
int applCloseAllViews() { return pendingCall("applCloseAllViews"), 0; }
int applRedrawSelectedObjects() { return pendingCall("applRedrawSelectedObjects"), 0; }
int applDeleteSelectedViews() { return pendingCall("applDeleteSelectedViews"), 0; }
int applCreateViewToWorkplane() { return pendingCall("applCreateViewToWorkplane"), 0; }
int applChangeWorkPlaneOnPartPlane(int, const char*) { return pendingCall("applChangeWorkPlaneOnPartPlane"), 0; }
int applCreateViewOnPartPlane(int, const char*) { return pendingCall("applCreateViewOnPartPlane"), 0; }
int applCreatePartBasicView(int) { return pendingCall("applCreatePartBasicView"), 0; }
int applCreatePartBasicViews(int) { return pendingCall("applCreatePartBasicViews"), 0; }
int applCreatePartUndeformedView(int) { return pendingCall("applCreatePartUndeformedView"), 0; }
int applCreatePartUnfoldedView(int) { return pendingCall("applCreatePartUnfoldedView"), 0; }
int applCreateJointBasicView(int) { return pendingCall("applCreateJointBasicView"), 0; }
int applCreateJoint4Views(int) { return pendingCall("applCreateJoint4Views"), 0; }
int applCreateJointImaginaryView(int) { return pendingCall("applCreateJointImaginaryView"), 0; }
int applCreateUndeformedViewByThreePoints(const char*, const Vector_c (&)[3]) {
    return pendingCall("applCreateUndeformedViewByThreePoints"), 0;
}
int applCreateViewBySelectedObjectsExtrema() { return pendingCall("applCreateViewBySelectedObjectsExtrema"), 0; }
int applCreateViewOnSelectedPartPlane(const char*) { return pendingCall("applCreateViewOnSelectedPartPlane"), 0; }
int applCreateSelectedPartBasicView() { return pendingCall("applCreateSelectedPartBasicView"), 0; }
int applCreateSelectedPartBasicViews() { return pendingCall("applCreateSelectedPartBasicViews"), 0; }
int applCreateSelectedPartUndeformedView() { return pendingCall("applCreateSelectedPartUndeformedView"), 0; }
int applCreateSelectedJointBasicView() { return pendingCall("applCreateSelectedJointBasicView"), 0; }
int applCreateSelectedJoint4Views() { return pendingCall("applCreateSelectedJoint4Views"), 0; }
int applCreateSelectedAssemblyBasicView() { return pendingCall("applCreateSelectedAssemblyBasicView"), 0; }
int applCreateSelectedAssemblyBasicViews() { return pendingCall("applCreateSelectedAssemblyBasicViews"), 0; }
int applCreateSelectedAssemblyUndeformedView() { return pendingCall("applCreateSelectedAssemblyUndeformedView"), 0; }
int applCreateViewOnSelectedAssemblyPlane(const char*) { return pendingCall("applCreateViewOnSelectedAssemblyPlane"), 0; }
int applDrawHiddenLines(int) { return pendingCall("applDrawHiddenLines"), 0; }
int applDrawSolid(int) { return pendingCall("applDrawSolid"), 0; }
int applDrawSolidsExact(int, int) { return pendingCall("applDrawSolidsExact"), 0; }
int applSetWorkAreaByTwoPoints(const Vector_c&, const Vector_c&, int) { return pendingCall("applSetWorkAreaByTwoPoints"), 0; }
int applSetCurrentViewProperty(const char*) { return pendingCall("applSetCurrentViewProperty"), 0; }
int applToggleViewRotation() { return pendingCall("applToggleViewRotation"), 0; }
int applToggleDoubleBuffering() { return pendingCall("applToggleDoubleBuffering"), 0; }
int applToggleBell() { return pendingCall("applToggleBell"), 0; }
int applPrintUnfoldingData(int) { return pendingCall("applPrintUnfoldingData"), 0; }
int applRereadDirectInputConfig() { return pendingCall("applRereadDirectInputConfig"), 0; }
