#include "base/kit/callback.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/editor/copy_move_dialogs.h"
#include "drawings/editor/drawing_commands.h"
#include "drawings/editor/test_commands.h"
#include "drawings/layout/layout_dialog.h"
#include "drawings/properties/open_drawing_attributes.h"
#include "drawings/properties/rebar_location.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/view_attributes.h"
#include "drawings/properties/view_dialog.h"
#include "drawings/properties/view_style.h"
#include "drawings/selection/picture_tables.h"
#include "drawings/selection/selection_info.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/pending_call.h"
#include "model/lifecycle/save_model.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"

// Attribute dialog handlers
PENDING_CALLBACK(grDisplaySelectedDrawingUDAs);
PENDING_CALLBACK(gr_free_attr_cb);
PENDING_CALLBACK(grRebarDimensionsNeededCB);

// Layout dialog and layout switching
PENDING_CALLBACK(gr_pl_attr_delete_dialog_cb);
PENDING_CALLBACK(gr_layout_list_cb);
PENDING_CALLBACK(gr_add_layout_cb);
PENDING_CALLBACK(gr_delete_layout_cb);
PENDING_CALLBACK(gr_ml_sheet_cb);
PENDING_CALLBACK(gr_ml_fixed_cb);
PENDING_CALLBACK(gr_ml_calc_cb);
PENDING_CALLBACK(gr_layout_apply_cb);
PENDING_CALLBACK(gr_query_callback);

// Fixed and calculated sheet sizes
PENDING_CALLBACK(gr_calc_size_commit_cb);
PENDING_CALLBACK(gr_fixed_size_list_cb);
PENDING_CALLBACK(gr_add_fixed_size_cb);
PENDING_CALLBACK(gr_delete_fixed_size_cb);
PENDING_CALLBACK(gr_fixed_size_apply_cb);

// Sheet dialog
PENDING_CALLBACK(gr_sheet_list_cb);
PENDING_CALLBACK(gr_add_sheet_cb);
PENDING_CALLBACK(gr_delete_sheet_cb);
PENDING_CALLBACK(gr_tables_cb);
PENDING_CALLBACK(gr_sheet_commit_cb);

// Sheet-table dialog and key plans
PENDING_CALLBACK(grAddKeyPlanToTableACB);
PENDING_CALLBACK(grAddKeyPlanToTable);
PENDING_CALLBACK(grSheetTableDoubleClickACB);
PENDING_CALLBACK(gr_table_add_cb);
PENDING_CALLBACK(gr_table_delete_cb);
PENDING_CALLBACK(gr_table_choosen_list_cb);
PENDING_CALLBACK(gr_table_apply_cb);
PENDING_CALLBACK(gr_table_ref_cb);
PENDING_CALLBACK(gr_table_cur_cb);
PENDING_CALLBACK(grTableOkCB);
PENDING_CALLBACK(gr_table_commit_cb);

// Attribute dialog modify dispatch
PENDING_CALLBACK(grSelectObjectsCb);

// Move and copy with rotation or mirroring
PENDING_CALLBACK(grCopyOrMoveMirrorCB);
PENDING_CALLBACK(grClearCopyMoveDialogFieldsCB);
PENDING_CALLBACK(grCopyOrMoveRotateCB);

// Symbol selection and the layout sheet list
PENDING_CALLBACK(gr_create_symbol_table_cb);
PENDING_CALLBACK(gr_format_symbol_io_callback);
PENDING_CALLBACK(gr_symbol_number_callback);
PENDING_CALLBACK(gr_mldr_layout_cb);

// Snapshot preview window
PENDING_CALLBACK(grdrShowPreviewDrawingCB);

// View filters and neighbour-part filters
PENDING_CALLBACK(gratDisplayViewFilterAttribCB);

// View reference mark content
PENDING_CALLBACK(grViewReferenceMarkContentCB);

// Grid and grid line properties
PENDING_CALLBACK(grGridOnChangeCB);

// View filter panels
PENDING_CALLBACK(gratPanelNeighborPartFilterAddCB);
PENDING_CALLBACK(gratPanelNeighborPartFilterDeleteCB);
PENDING_CALLBACK(gratPanelNeighborPartFilterDeleteAllCB);

// View mark panels and their mark content support
PENDING_CALLBACK(gratPanelPartMarkChangeTabPageCB);
PENDING_CALLBACK(gratPanelBoltMarkChangeTabPageCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkChangeTabPageCB);
PENDING_CALLBACK(gratPanelReinforcementMarkChangeTabPageCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkChangeTabPageCB);

// View mark panel content editing
PENDING_CALLBACK(grShowPartMarkPlacingDialogCB);
PENDING_CALLBACK(grShowBoltMarkPlacingDialogCB);
PENDING_CALLBACK(grShowNeighborPartMarkPlacingDialogCB);
PENDING_CALLBACK(grShowSurfaceTreatmentMarkPlacingDialogCB);
PENDING_CALLBACK(grShowConnectionMarkPlacingDialogCB);
PENDING_CALLBACK(grShowWeldMarkPlacingDialogCB);
PENDING_CALLBACK(grRebarMarkLeaderLineTypeChangedCB);
PENDING_CALLBACK(grShowReinforcementMarkPlacingDialogCB);
PENDING_CALLBACK(grNeighborRebarMarkLeaderLineTypeChangedCB);
PENDING_CALLBACK(grShowNeighborReinforcementMarkPlacingDialogCB);

// Ordered rule tables
PENDING_CALLBACK(grGroupDimRuleSelectCB);
PENDING_CALLBACK(grAddRowToObjectGroupDimRuleCB);
PENDING_CALLBACK(grDelRowFromObjGroupDimRuleCB);
PENDING_CALLBACK(grMoveSelectedRuleUpCB);
PENDING_CALLBACK(grMoveSelectedRuleDownCB);

// View properties field callbacks
PENDING_CALLBACK(gratMarkPanelPromptOkCB);
PENDING_CALLBACK(gratMarkPanelPromptModifyCB);
PENDING_CALLBACK(gratMarkPanelPromptCancelCB);
PENDING_CALLBACK(gratUpdateDimensioningPanelRuleOptionMenus);
PENDING_CALLBACK(gratDimensioningPanelRuleMoveUpCB);
PENDING_CALLBACK(gratDimensioningPanelRuleMoveDownCB);
PENDING_CALLBACK(gratDimensioningPanelRuleDeleteCB);
PENDING_CALLBACK(gratDimensioningPanelRuleAddCB);
PENDING_CALLBACK(gratDimensioningPanelRuleEditCB);
PENDING_CALLBACK(gratFilterSelectionChangedCB);
PENDING_CALLBACK(gratFilterPanelTableCB);
PENDING_CALLBACK(gratFilterPanelTableChangeCB);
PENDING_CALLBACK(gratFilterPanelCategoryColumnCB);
PENDING_CALLBACK(gratFilterPanelPropertyColumnCB);
PENDING_CALLBACK(gratFilterPanelConditionColumnCB);
PENDING_CALLBACK(gratFilterPanelSelectValuesCB);
PENDING_CALLBACK(gratFilterPanelAddCB);
PENDING_CALLBACK(gratFilterPanelDeleteCB);
PENDING_CALLBACK(gratFilterPanelMoveUpCB);
PENDING_CALLBACK(gratFilterPanelMoveDownCB);
PENDING_CALLBACK(gratFilterPanelDeleteAllCB);
PENDING_CALLBACK(gratPanelNeighborPartFilterSelectionChangedCB);
PENDING_CALLBACK(gratPanelNeighborPartFilterTableCB);
PENDING_CALLBACK(gratPanelNeighborPartFilterTableChangeCB);
PENDING_CALLBACK(gratPanelNeighborPartFilterCategoryColumnCB);
PENDING_CALLBACK(gratPanelNeighborPartFilterPropertyColumnCB);
PENDING_CALLBACK(gratPanelNeighborPartFilterConditionColumnCB);
PENDING_CALLBACK(gratPanelNeighborPartFilterSelectValuesCB);
PENDING_CALLBACK(gratPanelNeighborPartFilterMoveUpCB);
PENDING_CALLBACK(gratPanelNeighborPartFilterMoveDownCB);
PENDING_CALLBACK(gratPanelPartMarkSelectFontCB);
PENDING_CALLBACK(gratPanelSelectBoltMarkFontCB);
PENDING_CALLBACK(gratPanelSelectNeighborPartMarkFontCB);
PENDING_CALLBACK(gratPanelSelectSurfaceTreatmentMarkFontCB);
PENDING_CALLBACK(gratPanelConnectionMarkSelectFontCB);
PENDING_CALLBACK(gratPanelReinforcementMarkFontCB);
PENDING_CALLBACK(gratPanelReinforcementMergeSelectMarkElementCB);
PENDING_CALLBACK(gratPanelReinforcementMergeElementTableDoubleClickAddCB);
PENDING_CALLBACK(gratPanelReinforcementMergeSelectContentCB);
PENDING_CALLBACK(gratPanelReinforcementMergeTableDoubleClickModifyCB);
PENDING_CALLBACK(gratPanelReinforcementMergeModifyFrameCB);
PENDING_CALLBACK(gratPanelReinforcementMergeModifyFontCB);
PENDING_CALLBACK(gratPanelReinforcementMergeMarkMoveElementUpCB);
PENDING_CALLBACK(gratPanelReinforcementMergeMarkMoveElementDownCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkSelectMarkElementCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkContentTableDoubleClickModifyCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkSelectFontCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMergeTableDoubleClickModifyCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkModifyMergeFrameCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkModifyMergeFontCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMergeMarkMoveElementUpCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMergeMarkMoveElementDownCB);
PENDING_CALLBACK(gratRebarRepresentationChangeCB);
PENDING_CALLBACK(gratRebarMeshRepresentationChangeCB);
PENDING_CALLBACK(gratViewNeighborRebarRepresentationChangedCB);
PENDING_CALLBACK(gratViewNeighborMeshRepresentationChangedCB);
PENDING_CALLBACK(gratSwitchGridEnablesOnChangeCB);

// Drawing view attributes and their dialogs
PENDING_CALLBACK(grAnchorPlanOnChangeCB);
PENDING_CALLBACK(grIncluded3dAttribChanged);

// Revision dialog
PENDING_CALLBACK(gr_revh_number_optionm_cb);

// Reference objects table
PENDING_CALLBACK(grVReferenceObjectListSortCB);
PENDING_CALLBACK(grVReferenceObjectListVisibilityCB);

// Others
PENDING_CALLBACK(gratPanelPartMarkSelectMarkElementCB);
PENDING_CALLBACK(gratPanelPartMarkElementTableDoubleClickAddCB);
PENDING_CALLBACK(gratPanelPartMarkContentTableAddCB);
PENDING_CALLBACK(gratPanelPartMarkContentTableDeleteCB);
PENDING_CALLBACK(gratPanelPartMarkSelectContentCB);
PENDING_CALLBACK(gratPanelPartMarkContentTableDoubleClickModifyCB);
PENDING_CALLBACK(gratPanelPartMarkContentTableAddFrameCB);
PENDING_CALLBACK(gratPanelPartMarkModifyFrameCB);
PENDING_CALLBACK(gratPanelPartMarkModifyFontCB);
PENDING_CALLBACK(gratPanelPartMarkModifyUnitCB);
PENDING_CALLBACK(gratPanelPartMarkMoveElementUpCB);
PENDING_CALLBACK(gratPanelPartMarkMoveElementDownCB);
PENDING_CALLBACK(gratPanelBoltMarkSelectMarkElementCB);
PENDING_CALLBACK(gratPanelBoltMarkElementTableDoubleClickAddCB);
PENDING_CALLBACK(gratPanelBoltMarkContentTableAddCB);
PENDING_CALLBACK(gratPanelBoltMarkContentTableDeleteCB);
PENDING_CALLBACK(gratPanelBoltMarkSelectContentCB);
PENDING_CALLBACK(gratPanelBoltMarkContentTableDoubleClickModifyCB);
PENDING_CALLBACK(gratPanelBoltMarkContentTableAddFrameCB);
PENDING_CALLBACK(gratPanelBoltMarkModifyFrameCB);
PENDING_CALLBACK(gratPanelBoltMarkModifyFontCB);
PENDING_CALLBACK(gratPanelBoltMarkModifyUnitCB);
PENDING_CALLBACK(gratPanelBoltMarkMoveElementUpCB);
PENDING_CALLBACK(gratPanelBoltMarkMoveElementDownCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkSelectMarkElementCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkElementTableDoubleClickAddCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkContentTableAddCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkContentTableDeleteCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkSelectContentCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkContentTableDoubleClickModifyCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkContentTableAddFrameCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkModifyFrameCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkModifyFontCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkModifyUnitCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkMoveElementUpCB);
PENDING_CALLBACK(gratPanelNeighborPartMarkMoveElementDownCB);
PENDING_CALLBACK(gratPanelSurfaceTreatmentMarkSelectMarkElementCB);
PENDING_CALLBACK(gratPanelSurfaceTreatmentMarkElementTableDoubleClickAddCB);
PENDING_CALLBACK(gratPanelSurfaceTreatmentMarkContentTableAddCB);
PENDING_CALLBACK(gratPanelSurfaceTreatmentMarkContentTableDeleteCB);
PENDING_CALLBACK(gratPanelSurfaceTreatmentMarkSelectContentCB);
PENDING_CALLBACK(gratPanelSurfaceTreatmentMarkContentTableDoubleClickModifyCB);
PENDING_CALLBACK(gratPanelSurfaceTreatmentMarkContentTableAddFrameCB);
PENDING_CALLBACK(gratPanelSurfaceTreatmentMarkModifyFrameCB);
PENDING_CALLBACK(gratPanelSurfaceTreatmentMarkModifyFontCB);
PENDING_CALLBACK(gratPanelSurfaceTreatmentMarkModifyUnitCB);
PENDING_CALLBACK(gratPanelSurfaceTreatmentMarkMoveElementUpCB);
PENDING_CALLBACK(gratPanelSurfaceTreatmentMarkMoveElementDownCB);
PENDING_CALLBACK(gratPanelConnectionMarkSelectMarkElementCB);
PENDING_CALLBACK(gratPanelConnectionMarkElementTableDoubleClickAddCB);
PENDING_CALLBACK(gratPanelConnectionMarkContentTableAddCB);
PENDING_CALLBACK(gratPanelConnectionMarkContentTableDeleteCB);
PENDING_CALLBACK(gratPanelConnectionMarkSelectContentCB);
PENDING_CALLBACK(gratPanelConnectionMarkContentTableDoubleClickModifyCB);
PENDING_CALLBACK(gratPanelConnectionMarkContentTableAddFrameCB);
PENDING_CALLBACK(gratPanelConnectionMarkModifyFrameCB);
PENDING_CALLBACK(gratPanelConnectionMarkModifyFontCB);
PENDING_CALLBACK(gratPanelConnectionMarkModifyUnitCB);
PENDING_CALLBACK(gratPanelConnectionMarkMoveElementUpCB);
PENDING_CALLBACK(gratPanelConnectionMarkMoveElementDownCB);
PENDING_CALLBACK(gratPanelReinforcementMarkSelectMarkElementCB);
PENDING_CALLBACK(gratPanelReinforcementMarkElementTableDoubleClickAddCB);
PENDING_CALLBACK(gratPanelReinforcementMarkContentTableAddCB);
PENDING_CALLBACK(gratPanelReinforcementMarkContentTableDeleteCB);
PENDING_CALLBACK(gratPanelReinforcementMarkSelectContentCB);
PENDING_CALLBACK(gratPanelReinforcementMarkContentTableDoubleClickModifyCB);
PENDING_CALLBACK(gratPanelReinforcementMarkContentTableAddFrameCB);
PENDING_CALLBACK(gratPanelReinforcementMarkModifyFrameCB);
PENDING_CALLBACK(gratPanelReinforcementMarkModifyFontCB);
PENDING_CALLBACK(gratPanelReinforcementMarkModifyUnitCB);
PENDING_CALLBACK(gratPanelReinforcementMarkMoveElementUpCB);
PENDING_CALLBACK(gratPanelReinforcementMarkMoveElementDownCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkElementTableDoubleClickAddCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkContentTableAddCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkContentTableDeleteCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkSelectContentCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkContentTableAddFrameCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkModifyFrameCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkModifyFontCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkModifyUnitCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkMoveElementUpCB);
PENDING_CALLBACK(gratPanelNeighborReinforcementMarkMoveElementDownCB);

// Reinforcement presentation dialogs
PENDING_CALLBACK(grRebarRepChangedCB);
PENDING_CALLBACK(grRebarMeshRepChangedCB);
PENDING_CALLBACK(grViewRebarRepChangedCB);
PENDING_CALLBACK(grViewRebarMeshRepChangedCB);

// Hatch selection and hatch attributes
PENDING_CALLBACK(grCreateHatchTableCB);
PENDING_CALLBACK(grHatchAutomaticChangeCB);
PENDING_CALLBACK(gratPanelHatchNameChangeCB);
PENDING_CALLBACK(gratPanelHatchAutomaticChangeCB);
PENDING_CALLBACK(gratPanelPartHatchScaleXChangeCB);
PENDING_CALLBACK(gratPanelPartHatchScaleYChangeCB);
PENDING_CALLBACK(gratPanelSectionHatchScaleXChangeCB);

// View-set dimensioning rule table
PENDING_CALLBACK(gratDimensioningRuleSelectCB);
PENDING_CALLBACK(gratUpdateDimensioningRuleOptionMenus);
PENDING_CALLBACK(gratDimensioningRuleMoveUpCB);
PENDING_CALLBACK(gratDimensioningRuleMoveDownCB);
PENDING_CALLBACK(gratDimensioningRuleDeleteCB);
PENDING_CALLBACK(gratDimensioningRuleAddCB);
PENDING_CALLBACK(gratDimensioningRuleEditCB);

// Mark dialog details
PENDING_CALLBACK(grScaleTypeChangedCB);
PENDING_CALLBACK(grLeaderLineTypeChangedCB);

// Dimension grouping table of the dimensioning dialogs
PENDING_CALLBACK(grDimGroupingTableSelectCB);
PENDING_CALLBACK(grDimElementTableSelectCB);
PENDING_CALLBACK(grDimElementTableDoubleClickCB);
PENDING_CALLBACK(grDimElementTableAddCB);
PENDING_CALLBACK(grDimElementTableRemoveCB);
PENDING_CALLBACK(grDimSelElementTableSelectCB);
PENDING_CALLBACK(grDimSelElementTableDblClickCB);
PENDING_CALLBACK(grDimElementMoveElementUpCB);
PENDING_CALLBACK(grDimElementMoveElementDownCB);

// Mark content templates and symbol file choosers
PENDING_CALLBACK(gratFileTableDoubleClickCB);
PENDING_CALLBACK(gratRefreshFileTableCB);
PENDING_CALLBACK(gratDisplaySymbolFileDialogCB);

// Dimension mark dialogs
PENDING_CALLBACK(grDisplayDimensionMarkDialogCB);

// Others
PENDING_CALLBACK(gratSymbolFilePromptOkCB);

int gr_select_symbol_at(const char*, const char*, double, double) { return pendingCall("gr_select_symbol_at"), 0; }
int gr_hatch_area_clicked(const char*, double, double) { return pendingCall("gr_hatch_area_clicked"), 0; }
int dia_view_set_values(std::span<const int>, std::span<const int>) { return pendingCall("dia_view_set_values"), 0; }
int grcmdTestSaveTestData(const char*) { return pendingCall("grcmdTestSaveTestData"), 0; }
int grcmdTestCompareTestData() { return pendingCall("grcmdTestCompareTestData"), 0; }
int grcmdTestGenerateAllReports() { return pendingCall("grcmdTestGenerateAllReports"), 0; }
int grcmdTestWriteRowCountFiles() { return pendingCall("grcmdTestWriteRowCountFiles"), 0; }
int grcmdTestLogRowCounts() { return pendingCall("grcmdTestLogRowCounts"), 0; }
int grcmdTestDeleteAllMarks() { return pendingCall("grcmdTestDeleteAllMarks"), 0; }
int grcmdTestTakeScreenshot() { return pendingCall("grcmdTestTakeScreenshot"), 0; }
bool grcmdTestCheckDrawingDatabase() { return pendingCall("grcmdTestCheckDrawingDatabase"), false; }
int grcmdTestLogViewSummary() { return pendingCall("grcmdTestLogViewSummary"), 0; }
int grcmdTestLogViewLinks() { return pendingCall("grcmdTestLogViewLinks"), 0; }
int grcmdTestShowSelectedObject() { return pendingCall("grcmdTestShowSelectedObject"), 0; }
int grcmdTestPluginSummary() { return pendingCall("grcmdTestPluginSummary"), 0; }
int gr_show_layout_dialog() { return pendingCall("gr_show_layout_dialog"), 0; }
void gr_view_remove_style(int) { pendingCall("gr_view_remove_style"); }
int grDisplayCopyMirrorDialog() { return pendingCall("grDisplayCopyMirrorDialog"), 0; }
int grDisplayCopyRotateDialog() { return pendingCall("grDisplayCopyRotateDialog"), 0; }
int grDisplayMoveMirrorDialog() { return pendingCall("grDisplayMoveMirrorDialog"), 0; }
int grDisplayMoveRotateDialog() { return pendingCall("grDisplayMoveRotateDialog"), 0; }
int gr_move_copy_rotate_mirror(const Vector_c&, int, const Vector_c*, int, const char*) {
    return pendingCall("gr_move_copy_rotate_mirror"), 0;
}
int gr_customize_rebar_location(const Vector_c&, const char*) { return pendingCall("gr_customize_rebar_location"), 0; }
bool gr_plot_file_name_cb(int, const std::string&, std::string&, bool) { return pendingCall("gr_plot_file_name_cb"), false; }
