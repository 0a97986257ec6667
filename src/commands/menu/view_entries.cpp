// Entries of menus and toolbars for views and for how the program looks.

#include "base/kit/fenestra_interface.h"
#include "base/messages/status_message.h"
#include "base/undo_steps.h"
#include "catalogs/sketch/sketch_editor.h"
#include "commands/menu/idle_actions.h"
#include "commands/menu/menu_callback.h"
#include "dialogs/frame/numeric_snap.h"
#include "model/operations/check_options.h"
#include "model/operations/view_commands.h"
#include "shell/windows/toolbars.h"
#include "shell/windows/view_commands.h"
#include "view/drawers/solid_dump.h"
#include "view/windows/current_face.h"
#include "view/world/view_extents.h"
#include "view/world/work_area_zoom.h"

// The effect is noted only when the zoom reports that it did something, so a call that changes no
// view isn't counted as one that had an effect.
static void zoomToSelected() {
    if (wrld_zoom_view_to_selection()) acmdNoticeEffect();
}

// The active view
MENU_CALLS(acmd_zoom_in, waZoomIn, nullptr);
MENU_CALLS(acmd_zoom_out, waZoomOut, nullptr);
MENU_CALLS(acmd_zoom_previous, waZoomPrevious, nullptr);
MENU_CALLS(acmd_center, waZoomCenter, nullptr);
MENU_CALLS(acmd_zoom_original, acmd_zoom_original);
MENU_CALLS(acmdZoomToSelected, zoomToSelected);
MENU_CHANGES(acmd_move_view, applMoveView);
MENU_CHANGES(acmd_rotate_view, applRotateView);
MENU_CHANGES(acmd_toggle_view_perspective, applToggleViewPerspective);
MENU_CALLS(acmd_redraw_view, applRedrawView);
MENU_CALLS(acmd_update_view, applUpdateView);
MENU_CHANGES(acmd_set_view_representation, applSetCurrentViewProperty);
MENU_CALLS(acmdResetPlaneDrawer, glAutoShowEnd);
MENU_CALLS(acmd_draw_selected_hidden_lines, DrawSelectedHiddenLines);

// All views, and the selected ones
MENU_CHANGES(acmd_fit_workarea_all, applFitWorkAreaAll);
MENU_CHANGES(acmd_fit_workarea_by_parts, applFitWorkAreaByParts);
MENU_CHANGES(acmd_fit_workarea_by_parts_all, applFitWorkAreaByPartsAll);
MENU_CALLS(acmd_close_views, applCloseAllViews);
MENU_CALLS(acmd_redraw_views, applRedrawAllViewsCmd);
// An entry under a dialog's name that does the same as acmd_redraw_views; a change to the redraw
// command reaches both.
MENU_CALLS(dia_import_dgn_apply_cb, applRedrawAllViewsCmd);
MENU_CALLS(acmd_update_views, applUpdateAllViews);
MENU_CALLS(acmd_redraw_selected_view, applRedrawSelectedObjects);
MENU_CHANGES(acmd_delete_view, applDeleteSelectedViews);
MENU_CALLS(acmd_draw_gl_solids_cb, glExportSolidDump);

// New views
MENU_CHANGES(acmd_create_view_to_workplane, applCreateViewToWorkplane);
MENU_CHANGES(acmd_create_selected_joint_4_views, applCreateSelectedJoint4Views);
MENU_CHANGES(acmd_create_selected_joint_basic_view, applCreateSelectedJointBasicView);
MENU_CHANGES(acmd_create_selected_part_basic_view, applCreateSelectedPartBasicView);
MENU_CHANGES(acmd_create_selected_part_basic_views, applCreateSelectedPartBasicViews);
MENU_CHANGES(acmd_create_selected_part_undeformed_view, applCreateSelectedPartUndeformedView);
MENU_CHANGES(acmd_create_view_on_selected_part_plane, applCreateViewOnSelectedPartPlane);

// Switches and toolbars
MENU_CALLS(acmd_disable_view_rotation, applToggleViewRotation);
MENU_CALLS(acmd_set_bell, applToggleBell);
MENU_CALLS(acmd_set_double_buffering, applToggleDoubleBuffering);
MENU_CALLS(acmdRereadDirectInputConfigFile, applRereadDirectInputConfig);
// Four entries share this handler. It takes the name of the item, as the call in
// acmdToggleMiniToolbar shows, so the name is what tells the switches apart.
MENU_CALLS(acmdDisplayWithExternalViewer, ApplyViewCheckItem);
MENU_CALLS(acmd_checkoption_callback, ApplyViewCheckItem);
MENU_CALLS(acmd_zoom_centered_callback, ApplyViewCheckItem);
MENU_CALLS(acmd_basic_view_auto_rotate_callback, ApplyViewCheckItem);
MENU_CALLS(acmd_convert_dialog_visibility, ConvertDialogVisibility);
MENU_CALLS(acmd_convert_toolbar_visibility, ConvertToolbarVisibility);
MENU_CALLS(acmd_snap_toggle_lock_cb, diaNumericSnapCommand);
MENU_CALLS(acmdSketchToolbar, edobSketchToolbarCommand);

namespace {

// An undo step is closed only when the work area was really fitted; otherwise a call without
// effect would close a step as well.
int acmd_fit_workarea() {
    if (applFitWorkArea()) cmdCloseUndoStep();
    return 0;
}

// Null is passed in place of a frame, as the zoom entries above do for their view.
int acmd_lower_view() {
    waLowerFrame(nullptr);
    return 0;
}

// The && serves as a guard: without an item the toggle isn't called. The result of the expression
// is dropped.
int acmdToggleDefaultDrawingToolbars(const char* item) {
    item&& e3ToggleDefaultDrawingToolbars(item);
    return 0;
}

// Reacts only to items whose name contains "MiniToolbar". It turns the check mark itself: a mark
// of 1 is read, 0 is written, and then the switch is applied.
int acmdToggleMiniToolbar(const char* item) {
    if (!menu::contains(item, "MiniToolbar")) return 0;
    // Starting from 0 makes an item count as off if the read below leaves the value untouched, so
    // it would then be switched on.
    int isOn = 0;
    kit_dam_getcheckvalue(item, &isOn);
    // The new mark has to be written before ApplyViewCheckItem runs, since that function is given
    // the name of the item and not its state.
    kit_dam_setcheckvalue(item, !isOn);
    ApplyViewCheckItem(item);
    return 0;
}

// isActive holds the state after the switch, not before: with the mode on it becomes 0, the mode
// is turned off and the message says inactive.
int acmdToggleBsnapState() {
    const int isActive = !IsSnapModeActive();
    SetSnapModeActive(isActive);
    diaPrintStatusMessage(isActive ? "Bsnap is active" : "Bsnap is inactive", nullptr);
    return 0;
}

}  // namespace

DA_CALLBACK(acmd_fit_workarea);
DA_CALLBACK(acmd_lower_view);
DA_CALLBACK(acmdToggleDefaultDrawingToolbars);
DA_CALLBACK(acmdToggleMiniToolbar);
DA_CALLBACK(acmdToggleBsnapState);
