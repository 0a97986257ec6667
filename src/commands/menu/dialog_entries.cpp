// Entries of menus and toolbars that show a dialog or start a program.

#include <string>

#include "analysis/dialogs/load_dialogs.h"
#include "analysis/loads/load_groups_dialog.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_log.h"
#include "base/plugins/dotnet_calls.h"
#include "catalogs/bolts/bolt_catalog.h"
#include "catalogs/browser/model_browser.h"
#include "catalogs/components/catalog_commands.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/materials/material_dialogs.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "clashcheck/clash_run.h"
#include "commands/acmd_context.h"
#include "commands/dialog_picks.h"
#include "commands/menu/menu_callback.h"
#include "commands/menu/toolbar_buttons.h"
#include "commands/model/command_dialogs.h"
#include "components/editor/editor_dialogs.h"
#include "components/editor/save_component.h"
#include "dialogs/frame/selection_switches.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/leave_model.h"
#include "dialogs/model/model_dialogs.h"
#include "dialogs/model/phase_manager.h"
#include "dialogs/model/save_as_dialog.h"
#include "dialogs/numbering/numbering_settings.h"
#include "dialogs/object/connector_dialogs.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/object_dialogs.h"
#include "dialogs/object/rebar_dialogs.h"
#include "dialogs/options/options_dialogs.h"
#include "dialogs/parts/corner_chamfer.h"
#include "dialogs/parts/edge_chamfer.h"
#include "dialogs/parts/part_dialogs.h"
#include "dialogs/views/copy_move_dialogs.h"
#include "dialogs/views/grid_dialogs.h"
#include "dialogs/views/point_dialogs.h"
#include "dialogs/views/snap_grid_dialog.h"
#include "dialogs/views/view_dialogs.h"
#include "drawings/output/output_dialogs.h"
#include "drawings/production/filter_dialogs.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "groups/applied_representation.h"
#include "misc/interaction/small_dialogs.h"
#include "misc/interaction/task_browser.h"
#include "model/operations/tool_launchers.h"
#include "reports/creators/report_dialog.h"
#include "reports/inquiry/totals.h"
#include "shell/startup/appl_login_dialog.h"

using menu::Text_s;

namespace {

// Show is a function without parameters, fixed at compile time, so that each dialog gets a
// function of its own that can be bound to a menu entry. The dialog is shown first; then the
// running command is ended with the name of that dialog. The answer is that of Show, not of the
// second call.
template <auto Show>
int showForPicks(const char* dialog) {
    const int isShown = Show();
    acmdEndCommandWithDialog(dialog);
    return isShown;
}

}  // namespace

MENU_CALLS(acmd_show_messages, diaShowMessagesOfCommands);

// Properties of objects
MENU_CALLS(acmd_display_part_attr_dialog, dia_display_object_dialog, Text_s("part_attrib"));
// The entries for items, beams, panels and footings share one function and differ only in the name
// of the dialog, so a new kind of object needs just another line with its name.
MENU_CALLS(acmdDisplayItemDialog, dia_display_object_dialog, Text_s("diaBrepPart"));
MENU_CALLS(acmdDisplayConcreteBeamDialog, dia_display_object_dialog, Text_s("diaConcreteBeam"));
MENU_CALLS(acmdDisplayConcreteItemDialog, dia_display_object_dialog, Text_s("diaConcreteBrepPart"));
MENU_CALLS(acmdDisplayConcretePanelDialog, dia_display_object_dialog, Text_s("diaConcretePanel"));
MENU_CALLS(acmdDisplayStripFootingDialog, dia_display_object_dialog, Text_s("diaConcreteStripFooting"));
// The slab goes with the contour and folded plates through the function for plates, unlike the
// other concrete parts above, which name their dialog to dia_display_object_dialog.
MENU_CALLS(acmdDisplayConcreteSlabDialog, dia_open_plate_dialog_for_command, Text_s("concrete_slab"));
MENU_CALLS(acmd_display_contour_plate_dialog, dia_open_plate_dialog_for_command, Text_s("contourplate"));
MENU_CALLS(acmd_display_folded_plate_dialog, dia_open_plate_dialog_for_command, Text_s("foldedplate"));
MENU_CALLS(acmd_display_column_dialog, dia_open_column_dialog_for_command);
MENU_CALLS(acmd_display_crosssect_dialog, dia_open_crosssection_dialog);
MENU_CALLS(acmd_display_diagon_attr_dialog, dia_open_twin_profile_dialog);
MENU_CALLS(acmd_display_chamfer_attr_dialog, dia_open_chamfer_dialog_for_command);
MENU_CALLS(acmdDisplayChamferEdgeAttrDialog, dia_chamfer_open_and_get);
MENU_CALLS(acmdDisplaySurfacingDialog, diaShowSurfacingDialog);
MENU_CALLS(acmd_display_screw_attr_dialog, dia_screw_open_dialog);
MENU_CALLS(acmd_display_welding_attr_dialog, dia_welding_open_dialog);
MENU_CALLS(acmdDisplayWeldNumberingDialog, dia_show_weld_numbering_dialog);
MENU_CALLS(acmdDisplayPourBreakPropertiesDialog, pourBreakShowProperties);
// Six entries share this function, and the number alone tells them apart: 0, 1, 3, 4, 5 and 6. No
// entry here uses 2, so the numbers can't be taken from the order of the lines.
MENU_CALLS(acmdDisplaySingleRebarDialog, diaDisplayRebarDialog, 0);
MENU_CALLS(acmdDisplayRebarGroupDialog, diaDisplayRebarDialog, 1);
MENU_CALLS(acmdDisplayStrandPatternDialog, diaDisplayRebarDialog, 3);
MENU_CALLS(acmdDisplayCurvedRebarGroupDialog, diaDisplayRebarDialog, 4);
MENU_CALLS(acmdDisplayCircularRebarGroupDialog, diaDisplayRebarDialog, 5);
MENU_CALLS(acmdDisplayRebarMeshDialog, diaDisplayRebarDialog, 6);
MENU_CALLS(acmdDisplayRebarSpliceDialog, diaShowRebarSpliceDialog);
MENU_ANSWERS(acmdDisplayPointLoadDialog, diaDisplayPointLoadDialog);
MENU_ANSWERS(acmdDisplayLineLoadDialog, diaDisplayLineLoadDialog);
MENU_ANSWERS(acmdDisplayAreaLoadDialog, diaDisplayAreaLoadDialog);
MENU_ANSWERS(acmdDisplayDistributedLoadDialog, diaDisplayUniformLoadDialog);
MENU_ANSWERS(acmdDisplayTemperatureLoadDialog, diaDisplayTemperatureLoadDialog);
MENU_ANSWERS(acmdDisplayLoadGroupDialog, diaDisplayLoadMLoadGroupDialog);
// Leads to the load dialogs in spite of its general name. It fixes no type here, whereas the
// entries above each have a function for their own kind of load.
MENU_CALLS(acmd_display_common_object_dialog, diaDisplayLoadDialogForType);

// Components
MENU_CALLS(acmd_display_joint_dialog, dia_open_object_dialog_by_name, Text_s("joint"));
MENU_CALLS(acmd_display_macro_list_dialog, dia_show_macro_list);
MENU_CALLS(acmdDisplayCustomComponentSettingsDialog, diaDisplayCustomComponentSettingsDialog);
MENU_CALLS(acmdDisplayCustomObjectCreateDialog, diaDisplayCustomObjectCreateDialog);
MENU_CALLS(acmdDisplayParameterTableDialog, diaDisplayParameterTableDialog);
MENU_CALLS(acmdCloseCustomComponentEditor, diaDisplayCloseCustomObjectEditorDialog, Text_s("DoNotExit"));
MENU_CALLS(acmdDisplayEditSelectedCustomComponentDialog, catalogEditSelectedCustomComponent, Text_s(""));

// Views, grids, points, copies
MENU_CALLS(acmd_display_dialog, diaDisplayViewDialog);
MENU_CALLS(acmd_display_basic_view_dialog, diaShowCreateViewDialog);
MENU_CALLS(acmd_display_named_views_dialog, diaShowNamedViewsDialog);
MENU_CALLS(acmd_change_workfloor, diaShowWorkFloorDialog);
MENU_CALLS(acmdDisplayGridViewsDialog, diaShowGridViewsDialog);
MENU_CALLS(acmdDisplayGridLinePropertiesDialog, diaShowGridPlaneDialog);
// This command and the next one open the same dialog, so a change to diaShowGridDialog shows in
// both.
MENU_CALLS(acmd_display_grid_dialog, diaShowGridDialog);
MENU_CALLS(acmdDisplayGridPropertiesDialog, diaShowGridDialog);
MENU_CALLS(acmd_display_pick_grid_dialog, diaShowPickTypesDialog);
MENU_CALLS(acmd_display_point_raster_dialog, diaShowPointRasterDialog);
MENU_CALLS(acmd_display_copy_dialog, diaShowCopyDialog);
// The mirror and rotate entries, for copying as for moving, go through showForPicks, which also
// ends the running command with the name given here. Plain copy and move call their dialogs
// directly and leave the command alone.
MENU_CALLS(acmd_display_copy_mirror_dialog, showForPicks<diaShowCopyMirrorDialog>, Text_s("Copy/mirror"));
MENU_CALLS(acmd_display_copy_rotate_dialog, showForPicks<diaShowCopyRotateDialog>, Text_s("Copy/rotate"));
MENU_CALLS(acmd_display_move_dialog, diaShowMoveDialog);
MENU_CALLS(acmd_display_move_mirror_dialog, showForPicks<diaShowMoveMirrorDialog>, Text_s("Move/mirror"));
MENU_CALLS(acmd_display_move_rotate_dialog, showForPicks<diaShowMoveRotateDialog>, Text_s("Move/rotate"));

// The model as a whole
MENU_ANSWERS(acmdDisplaySaveModelAsDialog, diaShowSaveModelAsDialog);
MENU_CALLS(acmdDisplayActiveMultiusersDialog, diaDisplayActiveMultiusersDialog);
MENU_CALLS(acmd_display_project_dialog, diaDisplayProjectDialog);
// Two names for one dialog: this command and the callback below.
MENU_CALLS(acmd_display_lot_attr_dialog, diaDisplayLotDialog);
MENU_CALLS(dia_lotting_properties_cb, diaDisplayLotDialog);
// The entry for phases and the one for the active system both open the phase manager.
MENU_CALLS(acmd_display_sysnum_dialog, diaShowPhaseManager);
MENU_CALLS(acmd_display_active_system_dialog, diaShowPhaseManager);
MENU_CALLS(acmd_display_inquire_systems_dialog, io_display_inquire_phases_dialog);
MENU_CALLS(acmd_display_model_size_dialog, io_display_model_size_dialog);
MENU_CALLS(acmd_display_partnumbers_set_options_activ, dia_open_numbering_settings);
MENU_CALLS(acmdDisplayModelBrowser, diaShowModelBrowserForView);
// Has no function of its own: the dialog is found by this name, which must match the one it is
// known by.
MENU_CALLS(acmd4DTool, diaShowDialogByName, Text_s("Tool4D"));

// Output and import
MENU_CALLS(acmd_display_plot_dialog, plotdip_display_dialog);
MENU_CALLS(acmd_display_plotdb_dialog, prdb_display_dialog);
MENU_CALLS(acmdDisplayExportDrawingsDialog, diaShowExportDrawingsDialog);
MENU_CALLS(acmd_display_gr_select_filter_dialog, gratShowSelectionFilterDialog);
MENU_CALLS(acmd_display_report_dialog, qzDisplayReportDialog);
MENU_CALLS(acmd_display_print_report_dialog, dia_print_report, nullptr);
MENU_CALLS(acmd_display_nc_dialog, diaShowNcDialog);
MENU_CALLS(acmd_display_mis_dialog, mis_open_dialog);
MENU_CALLS(acmd_display_import_dwg_dialog, dia_import_dwg_open);

// Catalogs and settings
MENU_CALLS(acmd_display_prof_dialog, diaShowProfileManager);
MENU_CALLS(acmd_display_profcs_dialog, diaShowModifyProfileCrossSectionDialog);
MENU_CALLS(acmdDisplayProfileEditorStartFromMenuDialog, diaShowProfileEditorStartDialog);
MENU_CALLS(acmd_display_mat_dialog, diaShowMaterialManager);
MENU_CALLS(acmd_display_screwdb_dialog, scdb_display_screw_dialog);
MENU_CALLS(acmd_display_ass_dialog, scdb_display_ass_dialog);
MENU_CALLS(acmdDisplayPresentationSetup, diaShowPresentationSetup);
MENU_CALLS(acmdDisplayShapeCatalogDialog, diaShowShapeCatalog, nullptr);
MENU_CALLS(acmdDisplayOptionSettingsDialog, diaDisplayOptionSettingsDialog);
// The same dialog under two names, one of them for the menu; neither passes on where it was called
// from.
MENU_CALLS(acmdDisplayEnvironmentVariablesDialog, diaDisplayEnvironmentVariablesDialog);
MENU_CALLS(acmdDisplayEnvironmentVariablesDialogFromMenu, diaDisplayEnvironmentVariablesDialog);
MENU_CALLS(acmdDisplayLanguageSelectionDialog, langShowSelectionDialog);
MENU_CALLS(acmdDisplayNextLoginDialog, applShowNextLogin);
MENU_CALLS(acmd_direct_modification_callback, diaApplyDirectModificationOnSelection, true);

// Programs
MENU_CALLS(acmdDisplayLayoutManagerDialog, StartTool, Text_s("LayoutManager.exe"), Text_s(""), false);
MENU_CALLS(acmdDisplayRebarShapeManagerDialog, StartTool, Text_s("RebarShapeManager.exe"), Text_s(""), false);
MENU_CALLS(acmdOpenCreateRoundTubeNC, StartTool, Text_s("Tube.NC.Export.exe"), Text_s(""), false);
// No program is fixed for these two, in contrast to the tools above.
MENU_CALLS(acmdDisplayHmsExportDialog, ShellOpen);
MENU_CALLS(acmdOpenConstructionManagement, ShellOpen);

namespace {

// The program is part of the type, so each one gets its own function with the plain signature of a
// callback; only the parameter comes at run time. Null is turned into an empty text before it
// reaches StartTool. The answer is 0 even if the program doesn't start.
template <menu::Text_s Program>
int launchWithParameter(const char* parameter) {
    StartTool(Program, parameter ? parameter : "", true);
    return 0;
}

// Shows the catalog first and the export dialog after it, in the same order as the import below.
// Neither result is looked at.
int acmdDisplayExportCustomComponentDialog() {
    catalogShowElementCatalogDialog();
    catalogShowExportDialog("");
    return 0;
}

int acmdDisplayImportCustomComponentDialog() {
    catalogShowElementCatalogDialog();
    catalogShowImportDialog("");
    return 0;
}

int acmdDisplayObjectRepresentationDialog(const char* parent) {
    // The dialog is shown before its parent is set, so the parent reaches a dialog that has
    // already been opened. It is passed on as it comes, also when null.
    diaShowObjectRepresentationDialog();
    diaSetObjectRepresentationParent(parent);
    return 0;
}

int acmdDisplaySiteManagerDialog(const char* what) {
    // Null becomes an empty view, which equals neither word, so nothing happens then.
    const std::string_view pane = what ? what : "";
    // The task browser is the fallback: it is shown only when the word is TASK_PANE and the .NET
    // call answers false. With another word the call isn't even made.
    if (pane == "TASK_PANE" && !CallDotNetStaticMethod(dotSiteManagerAssembly, "ShowTaskPane")) taskBrowserShow();
    // Has no such fallback; a failed call goes unnoticed and the answer is still 0.
    if (pane == "TASK_PROPERTIES") CallDotNetStaticMethod(dotSiteManagerAssembly, "ShowTaskProperties");
    return 0;
}

// Only the name is used. The context and the second pointer are there for the signature of the
// callback.
int acmd_display_plugin_dialog_CB(acmd_context_t*, void*, const char* name) {
    dia_open_component_dialog_by_name(name, 0);
    return 0;
}

int acmdDisplayMacroDialog(const char* number) {
    // The class has to be set before the dialog opens, and the dialog stays closed if that fails.
    // The text "12" sets class 12; a text that doesn't begin with a number sets 0, because atoi
    // reports no error. Both calls must name the same dialog, "macro".
    if (number && dia_set_object_dialog_class("macro", std::atoi(number))) dia_open_object_dialog_by_name("macro");
    return 0;
}

int acmdToolBarDoubleClickCB(const char* frame, const char* toolbar, const char* button) {
    // A double click shows the dialog of the button's command instead of running it. A button
    // without a command does nothing. The parameter is optional and becomes null when there is
    // none; start lives until the call is over, which keeps both texts valid.
    if (const auto start = acmd_toolbar_button_command(frame, toolbar, button))
        acmd_display_command_dialog(start->command.c_str(), start->parameter ? start->parameter->c_str() : nullptr);
    return 0;
}

}  // namespace

MENU_CALLS(acmdOpenClashCheckManager, OpenClashCheckManager);
// Binds the template above to one program; what the command brings along becomes the parameter of
// that program.
MENU_BIND(acmdOpenModelBrowser, launchWithParameter, Text_s("Vorsk.Girdex.ModelBrowser.exe"));
// These functions are in the unnamed namespace, so other files reach them only through the
// registrations here, which must follow the definitions. Their parameters differ: none for export
// and import, one for the representation, site manager and macro dialogs, three for the plugin
// dialog and the double click.
DA_CALLBACK(acmdDisplayExportCustomComponentDialog);
DA_CALLBACK(acmdDisplayImportCustomComponentDialog);
DA_CALLBACK(acmdDisplayObjectRepresentationDialog);
DA_CALLBACK(acmdDisplaySiteManagerDialog);
DA_CALLBACK(acmd_display_plugin_dialog_CB);
DA_CALLBACK(acmdDisplayMacroDialog);
DA_CALLBACK(acmdToolBarDoubleClickCB);
