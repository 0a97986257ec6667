#include "commands/acmd_command_stack.h"
#include "commands/callback.h"
#include "commands/kit/fenestra_interface.h"
#include "commands/model/key_in.h"
#include "commands/model/measure_text.h"
#include "commands/model/pick_helpers.h"
#include "commands/model/user_commands.h"
#include "commands/named_callbacks.h"
#include "fundora/pending_call.h"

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

// Rubber bands. Until they are built, nothing is drawn.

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
int cmdShowMeasureText(const char*, const Vector_c&, const Vector_c&, int) { return pendingCall("cmdShowMeasureText"), 0; }
