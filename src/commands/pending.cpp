#include "commands/acmd_command_stack.h"
#include "commands/callback.h"
#include "commands/drawing/input_checks.h"
#include "commands/kit/bitmap_selector.h"
#include "commands/kit/fenestra_interface.h"
#include "commands/model/command_dialogs.h"
#include "commands/model/key_in.h"
#include "commands/model/pick_helpers.h"
#include "commands/model/user_commands.h"
#include "commands/named_callbacks.h"
#include "fundora/pending_call.h"

// Rubber-band cursors
PENDING_CALLBACK(acmd_cursor);
PENDING_CALLBACK(acmd_gr_cursor);
PENDING_CALLBACK(acmd_gr_copy_cursor);
PENDING_CALLBACK(acmd_init_cursor);

// Part, bolt, weld and cut creation commands
PENDING_CALLBACK(acmd_create_part_by_two_points);
PENDING_CALLBACK(acmd_create_part_by_three_points);
PENDING_CALLBACK(acmd_create_column);
PENDING_CALLBACK(acmd_create_crosssect);
PENDING_CALLBACK(acmd_create_polygon_plate);
PENDING_CALLBACK(acmd_create_polygon_profile);
PENDING_CALLBACK(acmd_create_folded_plate);
PENDING_CALLBACK(acmd_create_diagon);
PENDING_CALLBACK(acmd_create_screw);
PENDING_CALLBACK(acmd_create_bolt);
PENDING_CALLBACK(acmd_create_welding);
PENDING_CALLBACK(acmd_create_welding_with_polygon);
PENDING_CALLBACK(acmd_create_fitting);
PENDING_CALLBACK(acmd_create_plane_cut);
PENDING_CALLBACK(acmd_create_cut_with_part);
PENDING_CALLBACK(acmd_create_weld_cut);
PENDING_CALLBACK(acmd_convert_to_polygon_weld);
PENDING_CALLBACK(acmd_show_weld_custom_cross_section_view);
PENDING_CALLBACK(acmd_define_weld_custom_cross_section);
PENDING_CALLBACK(acmd_create_weld_cut_with_polygon);
PENDING_CALLBACK(acmd_create_cut_with_polygon);
PENDING_CALLBACK(acmd_modify_polygon_shape);
PENDING_CALLBACK(acmd_modify_screw_parts);
PENDING_CALLBACK(acmd_modify_selected_screw_parts);
PENDING_CALLBACK(acmd_define_user_cross_sec);
PENDING_CALLBACK(acmd_define_user_cross_sec_with_holes);
PENDING_CALLBACK(acmd_chamfer_polygon_vertex);
PENDING_CALLBACK(acmd_create_sequence);
PENDING_CALLBACK(acmdCreateAnalysisNode);
PENDING_CALLBACK(acmdCreateAnalysisNodeLink);
PENDING_CALLBACK(acmd_remove_weld_custom_cross_section);

// Construction-point and measure commands
PENDING_CALLBACK(acmd_create_projection_point);
PENDING_CALLBACK(acmd_create_line_line_intersection_point);
PENDING_CALLBACK(acmd_create_extension_point);
PENDING_CALLBACK(acmd_create_parallel_points);
PENDING_CALLBACK(acmd_create_divide_line_points);
PENDING_CALLBACK(acmd_create_plane_line_intersection_point);
PENDING_CALLBACK(acmd_create_part_line_intersection_points);
PENDING_CALLBACK(acmd_create_arc_points);
PENDING_CALLBACK(acmd_create_arc_points_by_three_points);
PENDING_CALLBACK(acmd_create_tangent_point);
PENDING_CALLBACK(acmd_create_circle_line_intersection_points);
PENDING_CALLBACK(acmd_create_axis_intersection_point);
PENDING_CALLBACK(acmd_create_screw_points);
PENDING_CALLBACK(acmd_create_vertex_point);
PENDING_CALLBACK(acmd_display_measure_text);
PENDING_CALLBACK(acmd_create_measure);
PENDING_CALLBACK(acmd_create_angle_measure);
PENDING_CALLBACK(acmdCreateArcMeasure);
PENDING_CALLBACK(acmd_create_screw_measure);
PENDING_CALLBACK(acmdSelectPointWithId);
PENDING_CALLBACK(acmdCreateDistancesAutomatically);
PENDING_CALLBACK(acmdCreateDistancesForSelectedObjects);
PENDING_CALLBACK(acmd_accept_reference_model_insert_point);
PENDING_CALLBACK(acmdDisplayPropertiesAndAddPointAlongExtension);
PENDING_CALLBACK(acmdDisplayPropertiesAndAddPointParallelToPoints);
PENDING_CALLBACK(acmdDisplayPropertiesAndAddPointOnLine);
PENDING_CALLBACK(acmdDisplayPropertiesAndAddPointAlongArcUsingCandAPoints);
PENDING_CALLBACK(acmdDisplayPropertiesAndAddPointAlongArcUsingThreeArcPoints);

// View, work-plane and display commands
PENDING_CALLBACK(acmd_workplane_to_view);
PENDING_CALLBACK(acmd_set_workfloor_by_points);
PENDING_CALLBACK(acmd_create_view_by_points);
PENDING_CALLBACK(acmd_create_view_on_part_plane);
PENDING_CALLBACK(acmd_change_work_plane_on_part_plane);
PENDING_CALLBACK(acmd_create_part_basic_view);
PENDING_CALLBACK(acmd_create_part_undeformed_view);
PENDING_CALLBACK(acmd_create_part_unfolded_view);
PENDING_CALLBACK(acmd_create_part_basic_views);
PENDING_CALLBACK(acmd_create_joint_basic_view);
PENDING_CALLBACK(acmd_create_joint_4_views);
PENDING_CALLBACK(acmdCreateJointImaginaryView);
PENDING_CALLBACK(acmd_pick_work_area);
PENDING_CALLBACK(acmdAutoShowEx);
PENDING_CALLBACK(acmdAutoShow);
PENDING_CALLBACK(acmd_origin_to_dialog);
PENDING_CALLBACK(acmdHideObject);
PENDING_CALLBACK(acmd_draw_hidden_lines);
PENDING_CALLBACK(acmd_draw_solid);
PENDING_CALLBACK(acmdAutoShowMultipleSelections);
PENDING_CALLBACK(acmdSetTopInFormFace);
PENDING_CALLBACK(acmdShowTopInFormFace);
PENDING_CALLBACK(acmdHidePlane);
PENDING_CALLBACK(acmdCreateClipPlane);
PENDING_CALLBACK(acmdCreateUndeformedViewByThreePoints);
PENDING_CALLBACK(acmdHideSelectedObjects);
PENDING_CALLBACK(acmdHideUnselectedObjects);
PENDING_CALLBACK(acmdViewTopInFormFace);
PENDING_CALLBACK(acmdDrawSelectedSolidsExact);
PENDING_CALLBACK(acmdDrawSolidEdges);
PENDING_CALLBACK(acmdAdjustViewFOV);
PENDING_CALLBACK(acmd_set_ucs_origin);
PENDING_CALLBACK(acmd_set_ucs_by_two_points);

// Component, macro, plug-in and common-object input commands
PENDING_CALLBACK(acmd_display_prompt);
PENDING_CALLBACK(acmdDisplayPickSecondaryPartsPrompt);
PENDING_CALLBACK(acmdDisplayAilPrompt);
PENDING_CALLBACK(acmd_set_current_joint_type);
PENDING_CALLBACK(acmd_current_joint_input_type);
PENDING_CALLBACK(acmdCurrentJointInputPolygon);
PENDING_CALLBACK(acmdNumberOfJointInputPoints);
PENDING_CALLBACK(acmd_explode_joint);
PENDING_CALLBACK(acmd_show_joint_content);
PENDING_CALLBACK(acmd_display_joint);
PENDING_CALLBACK(acmdCreateJointOrMacroUsingDirectManipulation);
PENDING_CALLBACK(acmd_create_joint);
PENDING_CALLBACK(acmd_create_details);
PENDING_CALLBACK(acmd_get_current_user_joint_type);
PENDING_CALLBACK(acmdDisplayConditionalPrompt);
PENDING_CALLBACK(acmd_create_user_joint);
PENDING_CALLBACK(acmdCreateSeamConnection);
PENDING_CALLBACK(acmd_initialize_macro_input);
PENDING_CALLBACK(acmd_create_user_macro);
PENDING_CALLBACK(acmdDeleteErrorMessage);
PENDING_CALLBACK(acmd_check_macro_continuous);
PENDING_CALLBACK(acmd_create_macro);
PENDING_CALLBACK(acmd_check_plugin_continuous);
PENDING_CALLBACK(acmd_dotStartPlugin);
PENDING_CALLBACK(acmd_dotInitializeJointPlugin);
PENDING_CALLBACK(acmd_initialize_common_object_input);
PENDING_CALLBACK(acmdCheckCommonObjectInput);
PENDING_CALLBACK(acmd_create_common_object);
PENDING_CALLBACK(acmd_display_sequencer_dialog);
PENDING_CALLBACK(acmdSelectCustomObjectPosition);
PENDING_CALLBACK(acmdSelectCustomObjectPositionOne);
PENDING_CALLBACK(acmdSelectCustomObjectPositionTwo);
PENDING_CALLBACK(acmdSelectCustomObjectTwoPositions);
PENDING_CALLBACK(acmdChangeJointTypeTo);
PENDING_CALLBACK(acmdEditLibraryConnection);
PENDING_CALLBACK(acmdEditCustomComponentDialogBox);
PENDING_CALLBACK(acmdDisplayConnectionDialog);
PENDING_CALLBACK(acmdDisplayComponentDialog);
PENDING_CALLBACK(acmdDeleteCustomComponent);
PENDING_CALLBACK(acmdOpenCustomComponentEditor);
PENDING_CALLBACK(acmdDeletePrompt);
PENDING_CALLBACK(acmdChangeJointTypeToCallback);
PENDING_CALLBACK(acmdEditSelectedLibraryConnection);
PENDING_CALLBACK(acmdEditSelectedCustomComponentDialogBox);
PENDING_CALLBACK(acmdPublishSelectedComponentInCatalog);
PENDING_CALLBACK(acmdDisplayPlateProfileMacroDialog);
PENDING_CALLBACK(acmdDisplayDWGProfileMacroDialog);
PENDING_CALLBACK(acmdDisplayWindLoadDialog);
PENDING_CALLBACK(acmdPrintAdjacencyMap);

// Pick protocol of user and external commands
PENDING_CALLBACK(acmdLineSnapLock);
PENDING_CALLBACK(acmdSetPlaneObjectType);
PENDING_CALLBACK(acmdSetAndGetMacroInput);
PENDING_CALLBACK(acmdUserGetCommandCB);
PENDING_CALLBACK(acmdUserInputCB);
PENDING_CALLBACK(acmdDisplayVorskDepotra);
PENDING_CALLBACK(acmdIncreaseSnapSkipCount);
PENDING_CALLBACK(acmdDecreaseSnapSkipCount);
PENDING_CALLBACK(acmdExternalActionCallback);

// Assembly, cast-unit, grouping, reinforcement and editing commands
PENDING_CALLBACK(acmdPrintUnfoldingData);
PENDING_CALLBACK(acmdCheckPartTypeForSplit);
PENDING_CALLBACK(acmdSplitMember);
PENDING_CALLBACK(acmdSplitPolygonPlate);
PENDING_CALLBACK(acmdSplitRebar);
PENDING_CALLBACK(acmdCombineMember);
PENDING_CALLBACK(acmdSelectParentWithPulldown);
PENDING_CALLBACK(acmdAttachToPart);
PENDING_CALLBACK(acmdDetachFromPart);
PENDING_CALLBACK(acmdExplodeParts);
PENDING_CALLBACK(acmdShowAddedMaterial);
PENDING_CALLBACK(acmd_inquire_object);
PENDING_CALLBACK(acmdGroupObjects);
PENDING_CALLBACK(acmdReleaseGroupedObjects);
PENDING_CALLBACK(acmd_inquire_assembly);
PENDING_CALLBACK(acmd_inquire_welding);
PENDING_CALLBACK(acmd_highlight_bolt_parts);
PENDING_CALLBACK(acmd_highlight_selected_bolt_parts);
PENDING_CALLBACK(acmdSelectObjectForSelectFilter);
PENDING_CALLBACK(acmdSelectObjectForSelectFilterPanel);
PENDING_CALLBACK(acmdCheckAnyValidObjectSelectedForCopyOrMove);
PENDING_CALLBACK(acmdCopyOrMoveWithoutDialog);
PENDING_CALLBACK(acmdCopyOrMoveToObject);
PENDING_CALLBACK(acmdCopyAllContentToAnotherObjectEditMenu);
PENDING_CALLBACK(acmdCopyAllContentToAnotherObject);
PENDING_CALLBACK(acmdCopyOrMoveP2P);
PENDING_CALLBACK(acmdSetFieldInCopyOrMoveDialog);
PENDING_CALLBACK(acmdGetRebarMeshType);
PENDING_CALLBACK(acmdAttachRebar);
PENDING_CALLBACK(acmdDetachRebar);
PENDING_CALLBACK(acmdUngroupRebarGroup);
PENDING_CALLBACK(acmdCreateCastUnit);
PENDING_CALLBACK(acmdMakeIntoAssembly);
PENDING_CALLBACK(acmdExplodeSubassembly);
PENDING_CALLBACK(acmdAddToCastUnit);
PENDING_CALLBACK(acmdAddToAssembly);
PENDING_CALLBACK(acmdRemoveFromCastUnit);
PENDING_CALLBACK(acmdRemoveFromAssemblyCB);
PENDING_CALLBACK(acmdExplodeCastUnit);
PENDING_CALLBACK(acmdExplodeAssembly);
PENDING_CALLBACK(acmdChangeMainObjectCB);
PENDING_CALLBACK(acmdSetLoadPanelDirection);
PENDING_CALLBACK(acmdSetPartDeformingAxis);
PENDING_CALLBACK(acmdClearPartDeformingAxis);
PENDING_CALLBACK(acmdSetSelectedPartsDeformingAxis);
PENDING_CALLBACK(acmdSetPartDeformingFather);
PENDING_CALLBACK(acmdDeletePartDeformingFather);
PENDING_CALLBACK(acmdMergeNodesToNode);
PENDING_CALLBACK(acmdPickAnalysisConnectivityPart);
PENDING_CALLBACK(acmdGroupSelectedRebars);
PENDING_CALLBACK(acmdGroupRebars);
PENDING_CALLBACK(acmdChangeMainObjectActionCB);
PENDING_CALLBACK(acmdRemoveFromAssemblyActionCB);
PENDING_CALLBACK(acmdRemoveSelectedObjectFromCastUnit);
PENDING_CALLBACK(acmdExplodeSelectedObjectsCastUnit);
PENDING_CALLBACK(acmdGroupSelectedObjects);
PENDING_CALLBACK(acmdMakeSelectedObjectsIntoSubassembly);
PENDING_CALLBACK(acmdCreateCastUnitFromSelectedObjects);
PENDING_CALLBACK(acmdInquireSelectedWeldParts);
PENDING_CALLBACK(acmdRemoveSelectedObjectFromAssembly);
PENDING_CALLBACK(acmdExplodeSelectedObjectsAssembly);
PENDING_CALLBACK(acmdExplodeSelectedSubassembly);
PENDING_CALLBACK(acmdDetachSelectedRebars);
PENDING_CALLBACK(acmdFindSmallestAboveLimitCB);
PENDING_CALLBACK(acmdFindLargestBelowLimitCB);
PENDING_CALLBACK(acmdMeasureSelectedParts);
PENDING_CALLBACK(acmdReleaseSelectedGroupedObjects);
PENDING_CALLBACK(acmdFindDistantObjects);
PENDING_CALLBACK(acmdInvertSelection);
PENDING_CALLBACK(acmdDisplayMinMaxIdsDialog);
PENDING_CALLBACK(acmdLockSelectedObjects);
PENDING_CALLBACK(acmdCheckLockForSelectedObjects);

// Developer test-tool callbacks and dialog-kit dumps
PENDING_CALLBACK(acmdZoomToObject);
PENDING_CALLBACK(acmdTestSelectViewByName);
PENDING_CALLBACK(acmdTestExecutePreparedMacros);
PENDING_CALLBACK(acmdTestExecuteMacroCode);
PENDING_CALLBACK(acmdTestSelectMacroToRun);
PENDING_CALLBACK(acmdTestShellExecute);
PENDING_CALLBACK(acmdTestDisplayDialog);
PENDING_CALLBACK(acmdTestDisplayObjectDialog);
PENDING_CALLBACK(acmdTestDumpClassObjectsToFile);
PENDING_CALLBACK(acmdTestDumpObjectDefToFile);
PENDING_CALLBACK(acmdTestWriteEntryInLog);
PENDING_CALLBACK(acmdTestChangeComponentNumber);
PENDING_CALLBACK(acmdTestSetActiveAnalysisModel);
PENDING_CALLBACK(acmdTestSetActiveAnalysisModel_v2);
PENDING_CALLBACK(acmdTestMinimizeModelComponents);
PENDING_CALLBACK(acmdTestOpenModel);
PENDING_CALLBACK(acmdTestOpenModel_v2);
PENDING_CALLBACK(acmdTestCreateReport);
PENDING_CALLBACK(acmdTestTorturePanoraMacros);
PENDING_CALLBACK(acmdTestTorturePanoraMacrosThreaded);
PENDING_CALLBACK(acmdTarvoExtendedCommand);
PENDING_CALLBACK(acmdDumpPropertiesToFile);

// Analysis, model-sharing and tool-launch callbacks
PENDING_CALLBACK(acmdDmModify);
PENDING_CALLBACK(acmdDmStartMeasureTool);
PENDING_CALLBACK(acmdDmCreatePourBreakBySelectingObjects);
PENDING_CALLBACK(acmdOptionsCheckoptionCallback);
PENDING_CALLBACK(acmdMakeModelShareableCB);
PENDING_CALLBACK(acmdAnalysisPartProperties);
PENDING_CALLBACK(acmdCheckCoverThickness);
PENDING_CALLBACK(acmdDisplayDrawingCloningDialog);
PENDING_CALLBACK(acmdCreateNewTask);
PENDING_CALLBACK(acmdAddSelectedPartsToTask);
PENDING_CALLBACK(acmdRemoveSelectedPartsFromTask);
PENDING_CALLBACK(acmdOpenThirdPartyLicenseFolder);
PENDING_CALLBACK(acmdAnalysisSetOptimiseSLSCB);
PENDING_CALLBACK(acmdDisplayCoverThicknessDialog);
PENDING_CALLBACK(acmdDiagnoseAttributeDefinitions);
PENDING_CALLBACK(acmdOpenCurrentWorkingFolder);
PENDING_CALLBACK(acmdDisplayClashCheckHistory);
PENDING_CALLBACK(acmdDisplayAutoConnectionDialog);
PENDING_CALLBACK(acmdCompareDatabases);
PENDING_CALLBACK(acmdDisplayAutoConnectionSetupDialog);
PENDING_CALLBACK(acmdDisplayZoveVurazoruSetupDialog);
PENDING_CALLBACK(acmdDisplayDrawingExportRulesDialog);
PENDING_CALLBACK(acmdDisplayCombinationFactorsDialog);
PENDING_CALLBACK(acmdAssignPositionNumber);
PENDING_CALLBACK(acmdAutomaticFeedbackProgram);
PENDING_CALLBACK(acmdDisplayAnalysisModelPropertiesDialog);
PENDING_CALLBACK(acmdAnalysisRecreateParts);
PENDING_CALLBACK(acmdAnalysisAppliedProperties);
PENDING_CALLBACK(acmdAnalysisMergedNodes);
PENDING_CALLBACK(acmdAnalysisConnectParts);
PENDING_CALLBACK(acmdAnalysisDisconnectParts);
PENDING_CALLBACK(acmdAnalysisConnectivity);
PENDING_CALLBACK(acmdDisplayNewAnalysisModelDialog);
PENDING_CALLBACK(acmdDisplayAnalysisModelsDialog);
PENDING_CALLBACK(acmdModifyAnalysisModel);
PENDING_CALLBACK(acmdOptimiseAnalysisModel);
PENDING_CALLBACK(acmdDisplayAnalysisResultConfigureDialog);
PENDING_CALLBACK(acmdDisplayAnalysisResultView);
PENDING_CALLBACK(acmdFreezeAnalysisResults);
PENDING_CALLBACK(acmdAnalysisModelProperties);
PENDING_CALLBACK(acmdLoadCombinations);
PENDING_CALLBACK(acmdAnalysisExport);
PENDING_CALLBACK(acmdAnalysisImport);
PENDING_CALLBACK(acmdAnalysisImportSelected);
PENDING_CALLBACK(acmdSynchronizationWriteOutCB);
PENDING_CALLBACK(acmdSynchronizationReadInCB);
PENDING_CALLBACK(acmdCreateBaselineCB);
PENDING_CALLBACK(acmdDrawingPDFPrinterCB);
PENDING_CALLBACK(acmdCreateSketchPartPositioningPlanes);
PENDING_CALLBACK(acmdCreateSketchConnectionPositioningPlanes);
PENDING_CALLBACK(acmdCreateGADrawingsFromAllViews);
PENDING_CALLBACK(acmdEnableEventLogger);
PENDING_CALLBACK(acmdRemoveAllUnnecessaryDGFiles);
PENDING_CALLBACK(acmdAnalysisWriteModelDbDump);
PENDING_CALLBACK(acmdAnalysisWriteGeometryDump);
PENDING_CALLBACK(acmdAnalysisGeometryDumpCompareWithRef);
PENDING_CALLBACK(acmdLaunchObjectConverter);
PENDING_CALLBACK(acmdImportFromVorskGliMoraCB);
PENDING_CALLBACK(acmdInsertPDFReferenceModelCB);
PENDING_CALLBACK(acmdImportFromVorskAnaformRunCB);
PENDING_CALLBACK(acmdExportToVorskAnaformRunCB);
PENDING_CALLBACK(acmdLaunchModelSharingActions);
PENDING_CALLBACK(acmdLaunchModelSharingChangeManager);
PENDING_CALLBACK(acmdExcludeFromSharing);
PENDING_CALLBACK(acmdExportSketchUpCB);
PENDING_CALLBACK(acmdRemoveUnnecessaryDrawingFiles);
PENDING_CALLBACK(acmdFixIdGaps);

// Drawing user input and input checks
PENDING_CALLBACK(acmd_check_fo_point_number);
PENDING_CALLBACK(acmdCheckEditMode);
PENDING_CALLBACK(acmd_check_text_point_number);
PENDING_CALLBACK(acmdUnselectCutViewIfNecessary);
PENDING_CALLBACK(acmdCheckCurveByThreePoints);
PENDING_CALLBACK(acmdCheckNoteInput);
PENDING_CALLBACK(acmd_end_command);
PENDING_CALLBACK(acmdSetUnselectCutViewPending);
PENDING_CALLBACK(acmdCheckIfCutViewCanBeCreatedToPickedView);
PENDING_CALLBACK(acmd_grGetDetailCursorType);
PENDING_CALLBACK(acmdDisplayUserPrompt);
PENDING_CALLBACK(acmdCheckPositionCount);
PENDING_CALLBACK(acmdBeginGrPickUserInput);
PENDING_CALLBACK(acmdEndGrPickUserInput);
PENDING_CALLBACK(acmdGrGetUserCommandCB);
PENDING_CALLBACK(acmdGrUserInputPickPointsCB);
PENDING_CALLBACK(acmdGrUserInputPickObjectsCB);

// Drawing creation and editing commands
PENDING_CALLBACK(acmd_grInquireObject);
PENDING_CALLBACK(acmdMasterDrawingCatalog);
PENDING_CALLBACK(acmdRunAlignmentMacro);
PENDING_CALLBACK(acmd_create_line);
PENDING_CALLBACK(acmd_create_polyline);
PENDING_CALLBACK(acmd_create_polygon);
PENDING_CALLBACK(acmd_create_cloud);
PENDING_CALLBACK(acmd_create_circle);
PENDING_CALLBACK(acmd_create_rectangle);
PENDING_CALLBACK(acmdCreatePatch);
PENDING_CALLBACK(acmdCreateLinePatch);
PENDING_CALLBACK(acmd_create_arc);
PENDING_CALLBACK(acmd_create_dimension);
PENDING_CALLBACK(acmd_clear_dimension_direction);
PENDING_CALLBACK(acmd_set_dimension_direction);
PENDING_CALLBACK(acmd_create_ortho_dimension);
PENDING_CALLBACK(acmd_create_curved_dimension);
PENDING_CALLBACK(acmd_create_angle_dimension);
PENDING_CALLBACK(acmd_create_radius_dimension);
PENDING_CALLBACK(acmd_create_mark);
PENDING_CALLBACK(acmd_create_revision);
PENDING_CALLBACK(acmd_create_wld);
PENDING_CALLBACK(acmd_create_view_from_model);
PENDING_CALLBACK(acmd_create_grid_dimensions);
PENDING_CALLBACK(acmd_create_view_from_model_by_area);
PENDING_CALLBACK(acmd_create_view_from_view);
PENDING_CALLBACK(acmdCreateCurvedCutView);
PENDING_CALLBACK(acmd_create_cut_view);
PENDING_CALLBACK(acmd_create_cut_arrows);
PENDING_CALLBACK(acmd_add_dim_point);
PENDING_CALLBACK(acmd_remove_dim_point);
PENDING_CALLBACK(acmdFlipOutsideDimension);
PENDING_CALLBACK(acmdRemoveDimPointCloud);
PENDING_CALLBACK(acmd_set_dim_zero_point);
PENDING_CALLBACK(acmdCustomizeRebarLocationInGroup);
PENDING_CALLBACK(acmdSelectPickedDrawingPart);
PENDING_CALLBACK(acmd_gr_move_objects_by_two_points);
PENDING_CALLBACK(acmd_grTrimObject);
PENDING_CALLBACK(acmd_grSplitObject);
PENDING_CALLBACK(acmd_grDivideCB);
PENDING_CALLBACK(acmd_grAlignViewVertical);
PENDING_CALLBACK(acmd_grAlignViewHorizontal);
PENDING_CALLBACK(acmd_gr_copy_objects_by_two_points);
PENDING_CALLBACK(acmd_gr_copy_objects_by_two_points_many_times);
PENDING_CALLBACK(acmd_grCreateDetailView);
PENDING_CALLBACK(acmd_grDisplayMoveMirrorDialog);
PENDING_CALLBACK(acmd_grUpdateCopyMoveMirrorDialog);
PENDING_CALLBACK(acmd_grDisplayCopyMirrorDialog);
PENDING_CALLBACK(acmd_grDisplayMoveRotateDialog);
PENDING_CALLBACK(acmd_grUpdateCopyMoveRotateDialog);
PENDING_CALLBACK(acmd_grDisplayCopyRotateDialog);
PENDING_CALLBACK(acmdRemoveMarkChangeSymbol);
PENDING_CALLBACK(acmdRemoveAssociativeNoteChangeSymbol);
PENDING_CALLBACK(acmdCreateDrawingPlugin);
PENDING_CALLBACK(acmdExplodeSelectedDrawingPlugins);
PENDING_CALLBACK(acmdDisplayDrawingPluginDialog);
PENDING_CALLBACK(acmdSelectObjectForDrawingFilter);
PENDING_CALLBACK(acmdSelectAssemblyForDrawingFilter);
PENDING_CALLBACK(acmdSelectObjectForDrawingFilterPanel);
PENDING_CALLBACK(acmdSelectAssemblyForDrawingFilterPanel);
PENDING_CALLBACK(acmdFlipOutsideDimensionSelected);
PENDING_CALLBACK(acmd_grDivideOKPCB);
PENDING_CALLBACK(acmd_grDivideApplyPCB);
PENDING_CALLBACK(acmdMoveSelectedViewToDrawing);

// Menu callbacks: dialog openers and the command dialog display
PENDING_CALLBACK(acmdToolBarDoubleClickCB);
PENDING_CALLBACK(acmd_display_basic_view_dialog);
PENDING_CALLBACK(acmd_display_named_views_dialog);
PENDING_CALLBACK(acmd_display_grid_dialog);
PENDING_CALLBACK(acmd_display_point_raster_dialog);
PENDING_CALLBACK(acmd_display_copy_dialog);
PENDING_CALLBACK(acmd_display_copy_rotate_dialog);
PENDING_CALLBACK(acmd_display_copy_mirror_dialog);
PENDING_CALLBACK(acmd_display_move_dialog);
PENDING_CALLBACK(acmd_display_move_rotate_dialog);
PENDING_CALLBACK(acmd_display_move_mirror_dialog);
PENDING_CALLBACK(acmd_display_plugin_dialog_CB);
PENDING_CALLBACK(acmd_display_common_object_dialog);
PENDING_CALLBACK(acmdDisplayItemDialog);
PENDING_CALLBACK(acmd_display_column_dialog);
PENDING_CALLBACK(acmdDisplayStripFootingDialog);
PENDING_CALLBACK(acmdDisplayConcreteBeamDialog);
PENDING_CALLBACK(acmdDisplayConcreteSlabDialog);
PENDING_CALLBACK(acmdDisplayConcretePanelDialog);
PENDING_CALLBACK(acmdDisplayConcreteItemDialog);
PENDING_CALLBACK(acmdOpenModelBrowser);
PENDING_CALLBACK(acmdDisplayGridViewsDialog);
PENDING_CALLBACK(acmdDisplaySiteManagerDialog);
PENDING_CALLBACK(acmd_display_partnumbers_set_options_activ);
PENDING_CALLBACK(dia_lotting_properties_cb);
PENDING_CALLBACK(acmdDisplayEnvironmentVariablesDialog);
PENDING_CALLBACK(acmd_display_plot_dialog);
PENDING_CALLBACK(acmdDisplayExportDrawingsDialog);
PENDING_CALLBACK(acmdDisplayProfileEditorStartFromMenuDialog);
PENDING_CALLBACK(acmdDisplayWeldNumberingDialog);
PENDING_CALLBACK(acmd_display_inquire_systems_dialog);
PENDING_CALLBACK(acmd_display_model_size_dialog);
PENDING_CALLBACK(acmdOpenClashCheckManager);
PENDING_CALLBACK(acmd4DTool);
PENDING_CALLBACK(acmdDisplayNewModelDialog);
PENDING_CALLBACK(acmdDisplayOpenModelDialog);
PENDING_CALLBACK(acmdDisplaySaveModelAsDialog);
PENDING_CALLBACK(acmd_display_print_report_dialog);
PENDING_CALLBACK(acmd_display_report_dialog);
PENDING_CALLBACK(acmd_change_workfloor);
PENDING_CALLBACK(acmd_display_nc_dialog);
PENDING_CALLBACK(acmdOpenCreateRoundTubeNC);
PENDING_CALLBACK(acmd_display_mis_dialog);
PENDING_CALLBACK(acmdDisplayCustomObjectCreateDialog);
PENDING_CALLBACK(acmdDisplayRebarShapeManagerDialog);
PENDING_CALLBACK(acmdDisplayLayoutManagerDialog);
PENDING_CALLBACK(acmdDisplaySaveAsModelTemplateDialog);
PENDING_CALLBACK(acmdDisplayHmsExportDialog);
PENDING_CALLBACK(acmdOpenConstructionManagement);
PENDING_CALLBACK(acmd_display_dialog);
PENDING_CALLBACK(acmd_display_part_attr_dialog);
PENDING_CALLBACK(acmd_display_crosssect_dialog);
PENDING_CALLBACK(acmd_display_diagon_attr_dialog);
PENDING_CALLBACK(acmd_display_contour_plate_dialog);
PENDING_CALLBACK(acmdDisplaySurfacingDialog);
PENDING_CALLBACK(acmd_display_folded_plate_dialog);
PENDING_CALLBACK(acmd_display_joint_dialog);
PENDING_CALLBACK(acmd_display_lot_attr_dialog);
PENDING_CALLBACK(acmd_display_screw_attr_dialog);
PENDING_CALLBACK(acmd_display_welding_attr_dialog);
PENDING_CALLBACK(acmd_display_chamfer_attr_dialog);
PENDING_CALLBACK(acmdDisplayChamferEdgeAttrDialog);
PENDING_CALLBACK(acmd_display_macro_list_dialog);
PENDING_CALLBACK(acmd_display_project_dialog);
PENDING_CALLBACK(acmd_display_sysnum_dialog);
PENDING_CALLBACK(acmd_display_import_dwg_dialog);
PENDING_CALLBACK(acmd_display_prof_dialog);
PENDING_CALLBACK(acmd_display_profcs_dialog);
PENDING_CALLBACK(acmd_display_screwdb_dialog);
PENDING_CALLBACK(acmd_display_ass_dialog);
PENDING_CALLBACK(acmd_display_mat_dialog);
PENDING_CALLBACK(acmdDisplayShapeCatalogDialog);
PENDING_CALLBACK(acmd_display_plotdb_dialog);
PENDING_CALLBACK(acmd_display_pick_grid_dialog);
PENDING_CALLBACK(acmd_display_active_system_dialog);
PENDING_CALLBACK(acmd_direct_modification_callback);
PENDING_CALLBACK(acmd_display_partnumbers_set_options);
PENDING_CALLBACK(acmdDisplayLoadGroupDialog);
PENDING_CALLBACK(acmdDisplayPointLoadDialog);
PENDING_CALLBACK(acmdDisplayLineLoadDialog);
PENDING_CALLBACK(acmdDisplayAreaLoadDialog);
PENDING_CALLBACK(acmdDisplayDistributedLoadDialog);
PENDING_CALLBACK(acmdDisplayTemperatureLoadDialog);
PENDING_CALLBACK(acmdDisplaySingleRebarDialog);
PENDING_CALLBACK(acmdDisplayRebarGroupDialog);
PENDING_CALLBACK(acmdDisplayCurvedRebarGroupDialog);
PENDING_CALLBACK(acmdDisplayCircularRebarGroupDialog);
PENDING_CALLBACK(acmdDisplayStrandPatternDialog);
PENDING_CALLBACK(acmdDisplayRebarMeshDialog);
PENDING_CALLBACK(acmdDisplayRebarSpliceDialog);
PENDING_CALLBACK(acmdDisplayParameterTableDialog);
PENDING_CALLBACK(acmdDisplayCustomComponentSettingsDialog);
PENDING_CALLBACK(acmdDisplayModelBrowser);
PENDING_CALLBACK(acmdDisplayEnvironmentVariablesDialogFromMenu);
PENDING_CALLBACK(acmdDisplayOptionSettingsDialog);
PENDING_CALLBACK(acmdDisplayLanguageSelectionDialog);
PENDING_CALLBACK(acmdDisplayObjectRepresentationDialog);
PENDING_CALLBACK(acmdDisplayImportCustomComponentDialog);
PENDING_CALLBACK(acmdDisplayExportCustomComponentDialog);
PENDING_CALLBACK(acmdDisplayActiveMultiusersDialog);
PENDING_CALLBACK(acmdDisplayEditSelectedCustomComponentDialog);
PENDING_CALLBACK(acmdCloseCustomComponentEditor);
PENDING_CALLBACK(acmdDisplayGridLinePropertiesDialog);
PENDING_CALLBACK(acmdDisplayPourBreakPropertiesDialog);
PENDING_CALLBACK(acmdDisplayGridPropertiesDialog);
PENDING_CALLBACK(acmd_display_gr_select_filter_dialog);

// Menu callbacks: model views, selection, inquiry, numbering and model maintenance
PENDING_CALLBACK(acmd_reference_object_automatic_subdivide_cb);
PENDING_CALLBACK(acmdResetPlaneDrawer);
PENDING_CALLBACK(acmd_disable_view_rotation);
PENDING_CALLBACK(acmd_convert_toolbar_visibility);
PENDING_CALLBACK(acmd_convert_dialog_visibility);
PENDING_CALLBACK(acmdDisplayWithExternalViewer);
PENDING_CALLBACK(acmd_checkoption_callback);
PENDING_CALLBACK(acmd_set_bell);
PENDING_CALLBACK(acmd_zoom_centered_callback);
PENDING_CALLBACK(acmd_basic_view_auto_rotate_callback);
PENDING_CALLBACK(acmdSharedModelsCleanupCB);
PENDING_CALLBACK(acmd_update_views);
PENDING_CALLBACK(acmd_lower_view);
PENDING_CALLBACK(acmd_clear_unused_memory);
PENDING_CALLBACK(acmd_set_double_buffering);
PENDING_CALLBACK(acmd_draw_gl_solids_cb);
PENDING_CALLBACK(acmd_help);
PENDING_CALLBACK(acmd_display_file);
PENDING_CALLBACK(acmd_display_selected_object_dialog);
PENDING_CALLBACK(acmd_inquire_selected_object);
PENDING_CALLBACK(acmd_inquire_selected_assembly);
PENDING_CALLBACK(acmd_inquire_selected_welding_by_part);
PENDING_CALLBACK(acmd_delete_selected_objects);
PENDING_CALLBACK(acmd_inquire_center_of_gravity);
PENDING_CALLBACK(acmd_draw_selected_hidden_lines);
PENDING_CALLBACK(acmd_fit_workarea_by_parts_all);
PENDING_CALLBACK(acmd_fit_workarea_by_parts);
PENDING_CALLBACK(acmd_create_selected_part_basic_view);
PENDING_CALLBACK(acmd_create_selected_part_basic_views);
PENDING_CALLBACK(acmd_create_selected_part_undeformed_view);
PENDING_CALLBACK(acmd_create_view_on_selected_part_plane);
PENDING_CALLBACK(acmdSelectRelatedTask);
PENDING_CALLBACK(acmd_compare_two_objects);
PENDING_CALLBACK(acmdSetObjectAdaptivity);
PENDING_CALLBACK(acmd_show_selected_joints_content);
PENDING_CALLBACK(acmd_display_selected_joints);
PENDING_CALLBACK(acmd_explode_selected_joints);
PENDING_CALLBACK(acmd_create_selected_joint_basic_view);
PENDING_CALLBACK(acmd_create_selected_joint_4_views);
PENDING_CALLBACK(acmd_fit_workarea);
PENDING_CALLBACK(acmd_redraw_selected_view);
PENDING_CALLBACK(acmdUngroupSelectedRebarGroup);
PENDING_CALLBACK(acmd_partnumbers_all_activ);
PENDING_CALLBACK(acmd_numbering_cancelled);
PENDING_CALLBACK(acmd_numbering);
PENDING_CALLBACK(acmd_browse_reference_object_cb);
PENDING_CALLBACK(acmd_browse_reference_object_old_cb);
PENDING_CALLBACK(acmd_reference_object_subdivide_cb);
PENDING_CALLBACK(dia_import_dgn_apply_cb);
PENDING_CALLBACK(acmd_redraw_views);
PENDING_CALLBACK(acmd_close_views);
PENDING_CALLBACK(acmdZoomToSelected);
PENDING_CALLBACK(acmd_zoom_in);
PENDING_CALLBACK(acmd_zoom_out);
PENDING_CALLBACK(acmd_zoom_original);
PENDING_CALLBACK(acmd_zoom_previous);
PENDING_CALLBACK(acmd_update_view);
PENDING_CALLBACK(acmd_custom_inquiry);
PENDING_CALLBACK(acmdStartMeasureTool);
PENDING_CALLBACK(acmd_lotting);
PENDING_CALLBACK(acmd_edit_symbols);
PENDING_CALLBACK(acmd_edit_templates);
PENDING_CALLBACK(acmd_check_database);
PENDING_CALLBACK(acmd_clear_undo_log);
PENDING_CALLBACK(acmd_partnumbers_all);
PENDING_CALLBACK(acmd_partnumbers_selected);
PENDING_CALLBACK(acmd_unnumber_selected_parts);
PENDING_CALLBACK(acmd_prelim_mark_selected);
PENDING_CALLBACK(acmd_display_file_scrolled_to_end);
PENDING_CALLBACK(acmd_display_analysis_log_file);
PENDING_CALLBACK(acmd_create_view_to_workplane);
PENDING_CALLBACK(acmd_delete_view);
PENDING_CALLBACK(acmd_fit_workarea_all);
PENDING_CALLBACK(acmd_create_selected_fitting_joints);
PENDING_CALLBACK(acmd_read_ascii_output);
PENDING_CALLBACK(acmd_open_plan);
PENDING_CALLBACK(acmd_read_dump);
PENDING_CALLBACK(acmd_create_ascii_output);
PENDING_CALLBACK(acmd_create_dump_output);
PENDING_CALLBACK(acmd_export_screw_database);
PENDING_CALLBACK(acmd_import_screw_database);
PENDING_CALLBACK(acmd_set_view_representation);
PENDING_CALLBACK(acmdRereadDirectInputConfigFile);
PENDING_CALLBACK(acmd_move_view);
PENDING_CALLBACK(acmd_rotate_view);
PENDING_CALLBACK(acmd_toggle_view_perspective);
PENDING_CALLBACK(acmd_center);
PENDING_CALLBACK(acmd_snap_toggle_lock_cb);
PENDING_CALLBACK(acmd_shellexecute_open);
PENDING_CALLBACK(acmd_display_selected_assembly);
PENDING_CALLBACK(acmd_redraw_view);
PENDING_CALLBACK(acmd_display_plan_info_dialog);
PENDING_CALLBACK(acmd_display_plan_setup_dialog);
PENDING_CALLBACK(acmd_close_plan);
PENDING_CALLBACK(acmd_do_selected_differences_to_model);
PENDING_CALLBACK(acmd_reject_selected_objects);
PENDING_CALLBACK(acmd_ignore_selected_objects);
PENDING_CALLBACK(acmd_unignore_selected_objects);
PENDING_CALLBACK(acmdRunAnalysis);
PENDING_CALLBACK(acmdGetAnalysisResults);
PENDING_CALLBACK(acmdSelectAnalysisModelMembers);
PENDING_CALLBACK(acmdSelectParentWithPopup);
PENDING_CALLBACK(acmdSelectAll);
PENDING_CALLBACK(acmdUnselectAll);
PENDING_CALLBACK(acmdSketchToolbar);
PENDING_CALLBACK(acmdTouchAllObjects);
PENDING_CALLBACK(acmdTouchSelectedObjects);
PENDING_CALLBACK(acmdToggleMiniToolbar);
PENDING_CALLBACK(acmdUnLockSelectedObjects);
PENDING_CALLBACK(acmdToggleBsnapState);
PENDING_CALLBACK(acmdRunPluginMethod);
PENDING_CALLBACK(acmdToggleDefaultDrawingToolbars);
PENDING_CALLBACK(acmd_plan_display_model);
PENDING_CALLBACK(acmd_reference_object_old_display_cb);

// Test and performance commands
PENDING_CALLBACK(acmdTestModelSharingCB);
PENDING_CALLBACK(acmdTestWriteDumpCB);
PENDING_CALLBACK(acmdTestDumpWriteGuidsCB);
PENDING_CALLBACK(acmdInitializePerformanceTesting);
PENDING_CALLBACK(acmdUninitializePerformanceTesting);
PENDING_CALLBACK(acmdDisplayPerformanceTestDialog);
PENDING_CALLBACK(acmdTestExportAllDrawings);
PENDING_CALLBACK(acmdTestUpdateAllDrawings);
PENDING_CALLBACK(acmdTestDeleteAllDrawings);
PENDING_CALLBACK(acmdTestOpenAllDrawings);
PENDING_CALLBACK(acmdTestOpenAndSaveAllDrawings);
PENDING_CALLBACK(acmdTestOpenAndSaveAllDrawingsWithRefreshAssociativity);
PENDING_CALLBACK(acmdTestOpenAndSaveAllDrawingsNoPresentation);
PENDING_CALLBACK(acmdTestOpenAndSaveAllDrawingsNoPresentationWithRefresh);
PENDING_CALLBACK(acmdTestEditCustomComponents);
PENDING_CALLBACK(acmdTestExportModelState);
PENDING_CALLBACK(acmdTestSetSelectionMode);
PENDING_CALLBACK(acmdTestClearDBHistory);
PENDING_CALLBACK(acmdTestDumpEnvironmentToLog);
PENDING_CALLBACK(acmdTestSaveSessionLog);
PENDING_CALLBACK(acmdTestClearSessionLog);
PENDING_CALLBACK(acmdTestSetSavePoint);
PENDING_CALLBACK(acmdTestRollbackToSavePoint);
PENDING_CALLBACK(acmdTestTortureAssert);
PENDING_CALLBACK(acmdTestTortureSmallAssert);
PENDING_CALLBACK(acmdTestTortureSleepForever);
PENDING_CALLBACK(acmdTestTortureUMR);
PENDING_CALLBACK(acmdTestTortureFreeBadMemory);
PENDING_CALLBACK(acmdTestFindMissingResources);
PENDING_CALLBACK(acmdTestDisableKeep);
PENDING_CALLBACK(acmdTestTortureHogAllMemory);
PENDING_CALLBACK(acmdTestTortureMemoryPeak);
PENDING_CALLBACK(acmdTestTortureMemoryLeak);
PENDING_CALLBACK(acmdTestLoopSimple);
PENDING_CALLBACK(acmdTestLoopSleep);
PENDING_CALLBACK(acmdTestLoopLogPrintf);
PENDING_CALLBACK(acmdTestLoopMessagePanel);
PENDING_CALLBACK(acmdTestLoopPrintf);
PENDING_CALLBACK(acmdTestDumpDialogDefsToFiles);
PENDING_CALLBACK(acmdTestSelectAllComponentHandles);
PENDING_CALLBACK(acmdTestRunAllAnalysisModels);
PENDING_CALLBACK(acmdTestSetActiveAnalysisModelEngine);
PENDING_CALLBACK(acmdTestSetActiveAnalysisModelDesignCodes);
PENDING_CALLBACK(acmdTestLoopMemory);
PENDING_CALLBACK(acmdTestLoopMemoryRandom);
PENDING_CALLBACK(acmdTestExit);
PENDING_CALLBACK(acmdTestWriteModelInfo);
PENDING_CALLBACK(acmdTestCloseAndCopyAnalysisLog);
PENDING_CALLBACK(acmdTestCreateAllReports);
PENDING_CALLBACK(acmdTestPerformanceCoAssemblyCreate);
PENDING_CALLBACK(acmdTestPerformanceCoPartCreate);
PENDING_CALLBACK(acmdTestPerformanceSelectPart);
PENDING_CALLBACK(acmdTestPerformanceSelectOnlyPart);
PENDING_CALLBACK(acmdTestPerformanceSelectPartVirtual);
PENDING_CALLBACK(acmdTestListMenuItems);
PENDING_CALLBACK(acmdTestPrintSeparatorInLog);

// Solid and model debug toggles
PENDING_CALLBACK(acmdPrintMessages);
PENDING_CALLBACK(solSetDrawSolidDebugTypeCB);
PENDING_CALLBACK(solDebugPrintSolidOperationsTreeCB);
PENDING_CALLBACK(solDebugPrintSolidOperationsXMLTreeCB);
PENDING_CALLBACK(solDebugPrintRawSolidCB);
PENDING_CALLBACK(solDebugDrawRawSolidCB);
PENDING_CALLBACK(solDebugExportRawSolidCB);
PENDING_CALLBACK(solDebugCollectCacheStatisticsCB);
PENDING_CALLBACK(solDebugPrintCacheStatisticsCB);
PENDING_CALLBACK(solDebugDumpCacheStatisticsToFileCB);
PENDING_CALLBACK(solDebugClearCacheStatisticsCB);
PENDING_CALLBACK(solDebugClearCacheCB);
PENDING_CALLBACK(solEnablePourCreationLoggingCB);
PENDING_CALLBACK(solUnfoldDrawGlTestLines);
PENDING_CALLBACK(solPrintUnfoldData);
PENDING_CALLBACK(solUseOldPolybeamSweepCB);
PENDING_CALLBACK(solAllow3DPolybeamsCB);
PENDING_CALLBACK(solAllow3DPolybeamUnfoldingCB);
PENDING_CALLBACK(solNoCurvingInNewPolybeamSweepCB);
PENDING_CALLBACK(solNoWarpingInNewPolybeamSweepCB);
PENDING_CALLBACK(solConnectInsteadOfGlueInNewPolybeamSweepCB);
PENDING_CALLBACK(solAllowConnectAsBackupInNewPolybeamSweepCB);
PENDING_CALLBACK(solDynamicUpVectorInNewPolybeamSweepCB);
PENDING_CALLBACK(solShowFakeCornersInFoldedPolybeamsCB);
PENDING_CALLBACK(solDebugWarpingCB);
PENDING_CALLBACK(solDontDeformSolidsCB);
PENDING_CALLBACK(solDeformingAxisIsCoordsysCB);
PENDING_CALLBACK(solDebugShowUnwrappedInUndeformedViewCB);
PENDING_CALLBACK(rmReadFullFileTestCB);
PENDING_CALLBACK(rmReadDiffFilesTestCB);

// Pick helpers: double start, pick modifier, snap-skip cursor and drag helpers
PENDING_CALLBACK(acmd_check_rotate_point_number);
PENDING_CALLBACK(acmd_check_stop_command);

// Command checks, input information and construction commands
PENDING_CALLBACK(acmd_set_stop_command);
PENDING_CALLBACK(acmd_create_construction_line);
PENDING_CALLBACK(acmd_create_construction_circle_by_3_points);
PENDING_CALLBACK(acmd_create_construction_circle);
PENDING_CALLBACK(acmd_snapshot_set_view);
PENDING_CALLBACK(acmd_create_sketch_item);
PENDING_CALLBACK(acmd_create_sketch_item_by_object);
PENDING_CALLBACK(dia_open_drawing_cb);
PENDING_CALLBACK(dia_open_drawing_activ_cb);
PENDING_CALLBACK(acmdDisplaySketchParameterTableDialog);
PENDING_CALLBACK(acmd_gr_is_selected_sth_to_move);
PENDING_CALLBACK(acmdgrIsSelectedSthToSplit);
PENDING_CALLBACK(acmdgrIsSelectedSthToDivide);
PENDING_CALLBACK(acmd_gr_is_selected_sth_to_copy);

// Zoom, pan, fly and rotate commands
PENDING_CALLBACK(acmdPickZoomInputCB);
PENDING_CALLBACK(acmdPanDrawerCB);
PENDING_CALLBACK(acmdRotateInputCB);
PENDING_CALLBACK(acmdFlyInputCB);
PENDING_CALLBACK(acmdFlyMovieInputCB);
PENDING_CALLBACK(acmdZoomInputCB);
PENDING_CALLBACK(acmdMagnifierDrawerCB);
PENDING_CALLBACK(acmdBeginZoom);
PENDING_CALLBACK(acmdEndZoom);
PENDING_CALLBACK(acmdZoomInputGL);
PENDING_CALLBACK(acmdPickZoomInputGL);
PENDING_CALLBACK(acmdSetContinuous);
PENDING_CALLBACK(acmdSetContinuousFlag);
PENDING_CALLBACK(acmdPanInit);
PENDING_CALLBACK(acmdZoomInit);
PENDING_CALLBACK(acmdAutoRotate);
PENDING_CALLBACK(acmdDemoMode);
PENDING_CALLBACK(acmdSetGlFlyState);
PENDING_CALLBACK(acmdCheckFrameType);
PENDING_CALLBACK(acmdHandleZoomAction);
PENDING_CALLBACK(acmdZoomIn);
PENDING_CALLBACK(acmdZoomOut);
PENDING_CALLBACK(acmdZoomCreateWindow);
PENDING_CALLBACK(acmdZoomCenter);
PENDING_CALLBACK(acmdSetGlRotateState);

// Coordinate key-in
PENDING_CALLBACK(acmdKeyInCB);
PENDING_CALLBACK(acmdKeyInOKPCB);
PENDING_CALLBACK(acmdKeyInCancelCB);

// Others
PENDING_CALLBACK(acmdTestTortureCrash);
PENDING_CALLBACK(acmdTestTortureLoopForever);

// Rubber bands. Until they are built, nothing is drawn.
void acmd_cursor_add_point(acmd_cursor_t& cursor, const Vector_c& point) {
    pendingCall("acmd_cursor_add_point"), cursor.points.push_back(point), acmd_stack_clear_last_pick_id();
}
void acmd_cursor_clear(acmd_cursor_t& cursor) { pendingCall("acmd_cursor_clear"), cursor.points.clear(), cursor.picks.clear(); }
void acmd_cursor_erase(acmd_cursor_t&, int) { pendingCall("acmd_cursor_erase"); }
void acmd_cursor_redraw(acmd_cursor_t&, int) { pendingCall("acmd_cursor_redraw"); }
void acmd_cursor_remove_points(acmd_cursor_t& cursor, int count) {
    pendingCall("acmd_cursor_remove_points"), cursor.points.resize(cursor.points.size() - std::min<size_t>(count, cursor.points.size()));
}
void acmd_cursor_truncate(acmd_cursor_t& cursor, int index) {
    pendingCall("acmd_cursor_truncate"), cursor.points.resize(std::min<size_t>(index - 1, cursor.points.size()));
}
void acmd_cursor_move(acmd_cursor_t&, const char*, double, double, const char*, const char*, int, bool) { pendingCall("acmd_cursor_move"); }
void acmd_cursor_refresh() { pendingCall("acmd_cursor_refresh"); }
void acmd_cursor_set_last_event(const fnk_event_t&) { pendingCall("acmd_cursor_set_last_event"); }
void acmd_cursor_set_last_parameter(const char*) { pendingCall("acmd_cursor_set_last_parameter"); }
const char* acmd_cursor_kind(const char*) { return pendingCall("acmd_cursor_kind"), ""; }
double acmd_cursor_tolerance() { return pendingCall("acmd_cursor_tolerance"), 0; }

bool IsKitBitmapSelectorWorkArea(const char* name) {
    return pendingCall("IsKitBitmapSelectorWorkArea"), name && std::string_view(name).starts_with("kbs workarea");
}
int KitBitmapSelectorHandleEvent(const fnk_event_t*, const char*) { return pendingCall("KitBitmapSelectorHandleEvent"), 0; }

int acmd_check_fo_point_number(acmd_context_t*, void*, const char*) { return pendingCall("acmd_check_fo_point_number"), 0; }
int acmd_display_command_dialog(const char*, const char*) { return pendingCall("acmd_display_command_dialog"), 0; }
bool acmdKeyInAdjustAlongLine(Vector_c&) { return pendingCall("acmdKeyInAdjustAlongLine"), true; }
bool acmd_drag_move_selected_objects(const char*, const char*, double, double, double, double) {
    return pendingCall("acmd_drag_move_selected_objects"), false;
}
bool acmd_drag_move_object(const char*, const char*, double, double, double, double, int, int) {
    return pendingCall("acmd_drag_move_object"), false;
}
int acmd_reset_tools_after_context() { return pendingCall("acmd_reset_tools_after_context"), 1; }
void acmd_notify_repeat_last_command() { pendingCall("acmd_notify_repeat_last_command"); }
std::vector<int> acmd_get_pick_object_types() { return pendingCall("acmd_get_pick_object_types"), std::vector<int>(); }
int acmd_get_snap_skip_count() { return pendingCall("acmd_get_snap_skip_count"), 0; }
double acmd_get_snap_skip_origin_x() { return pendingCall("acmd_get_snap_skip_origin_x"), 0; }
double acmd_get_snap_skip_origin_y() { return pendingCall("acmd_get_snap_skip_origin_y"), 0; }
int acmd_reset_snap_skip_count() { return pendingCall("acmd_reset_snap_skip_count"), 1; }
