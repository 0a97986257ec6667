/*
 * Keeps toolbars, their check marks in the menu and the visibility stored in the registry in step.
 * Functions that take a menu item show or hide a toolbar or dialog by the state of its mark. The
 * callbacks work the other way: they set the mark from what happened to the toolbar, and the one
 * for display may refuse it. The component toolbars share a single mark, whichever page is shown.
 * The mark for all defaults is derived from the marks of the single toolbars, so it has to be
 * computed again when they change.
 */
#include "shell/windows/toolbars.h"

#include <algorithm>
#include <span>
#include <string>

#include "analysis/design/analysis_toolbar.h"
#include "base/kit/dialog_bars.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_log.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/process/appl_idlehandler.h"
#include "catalogs/browser/model_browser.h"
#include "catalogs/components/catalog_callbacks.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/profiles/profile_preview.h"
#include "catalogs/sketch/sketch_editor.h"
#include "components/editor/save_component.h"
#include "dialogs/frame/help.h"
#include "dialogs/frame/numeric_snap.h"
#include "dialogs/frame/selection_switches.h"
#include "dialogs/frame/toolbars.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/connections/component_toolbars.h"
#include "drawings/editor/drawing_toolbars.h"
#include "model/components/component_editor.h"
#include "plana/drawings.h"
#include "view/selection/select_switches.h"
#include "view/snapping/snap_toolbar.h"

// A toolbar and its check mark in the menu have the same name.

namespace {

constexpr char allDefaults[] = "All_Default_Toolbars";
constexpr char components[] = "qz_joint_toolbar";  // only a mark: it stands for the current page of components
constexpr char sketching[] = "qz_sketching_toolbar", ofEditor[] = "qz_library_connection_toolbar";
constexpr char pours[] = "qz_model3_toolbar_pour_tools", analysis[] = "qz_analysis_model_toolbar";

constexpr const char* defaults[] = {"qz_model1_toolbar",           "qz_model2_toolbar_concrete", "qz_model2_toolbar_steel",
                                    "qz_model2_toolbar_detailing", "qz_model2_toolbar_points",   "qz_snapping_toolbar",
                                    "qz_selecting_toolbar"};
constexpr const char* ofTasks[] = {"qz_model3_toolbar_modeling_tools",
                                   "qz_model3_toolbar_assembly",
                                   "qz_model3_toolbar_castunit",
                                   "qz_cnc_plate_nesting_toolbar",
                                   "qz_drawings_toolbar",
                                   "qz_model3_toolbar_inquire",
                                   "qz_snap_override_toolbar",
                                   "qz_model3_toolbar_zoom",
                                   "qz_model3_toolbar_loads_and_analysis",
                                   "qz_model3_toolbar_edit_geometry",
                                   pours};
constexpr const char* old[] = {"qz_main_toolbar",
                               "qz_edit_toolbar",
                               "qz_view_toolbar",
                               "qz_loadm_toolbar",
                               "qz_analysis_toolbar",
                               "qz_tools_toolbar",
                               "qz_detailing_toolbar",
                               "qz_point_toolbar",
                               "qz_snapping_toolbar",
                               "qz_selecting_toolbar",
                               components,
                               "qz_numbering_toolbar",
                               "qz_drawings_toolbar",
                               "qz_catalogs_toolbar",
                               "qz_tools2_toolbar",
                               "qz_inquire_toolbar",
                               "qz_component_setup_toolbar",
                               "qz_cnc_plate_nesting_toolbar",
                               "qz_interrupt_toolbar",
                               "qz_snap_override_toolbar",
                               "qz_window_toolbar"};

bool isTicked(const char* name) {
    int value = 0;
    return diaGetCheckValue(name, &value) && value == 1;
}

void show(const char* name, bool isVisible) {
    if (name != std::string_view(components)) return void(diaSetToolbarVisible(name, isVisible));
    isVisible ? od_show_current_component_toolbar() : od_hide_current_component_toolbar();
}

void showAndTick(std::span<const char* const> names, bool isVisible) {
    for (const char* name : names) {
        show(name, isVisible);
        diaSetCheckValue(name, isVisible);
    }
}

void UpdateAllDefaultToolbarsCheck() { diaSetCheckValue(allDefaults, std::ranges::all_of(defaults, isTicked)); }

enum Stored_e { Hidden = 1, Visible = 2 };
constexpr char visibility[] = "VISIBLE";

// For page 3 this is qz_joint_icon_menu3. The checks are restored from the value stored under this
// name, not under the shared mark.
std::string currentPage() { return "qz_joint_icon_menu" + std::to_string(od_get_current_component_toolbar()); }

void store(const std::string& toolbar, Stored_e value) { diaSetRegistryInt(("Toolbars\\" + toolbar).c_str(), visibility, "", value); }

int toggleModelBrowser(const char* mark) {
    constexpr char browser[] = "diaModelBrowser";
    // Goes by whether the browser is open, not by the mark, which is then set to the new state; a
    // mark that was out of step is put right.
    const bool isShown = !diaIsDialogDisplayed(browser);
    isShown ? diaShowModelBrowserForView(nullptr) : diaCloseDialogByName(browser);
    diaSetRegistryInt("GUI", "ModelBrowserDialogbar", "Visible", isShown);
    diaSetCheckValue(mark, isShown);
    return 0;
}

void showEditorToolbarAgain() {
    // Takes itself off first, so it runs once for each time it was added.
    applRemoveIdleFunction(showEditorToolbarAgain);
    // The editor is still open if its closing was called off; otherwise the toolbar stays away.
    if (jointIsCustomComponentEditorOpen()) diaSetToolbarVisible(ofEditor, true);
}

void restoreCheck(const char* mark, const std::string& toolbar) {
    // With nothing stored the mark keeps its present value instead of being cleared.
    if (int stored = 0; diaGetRegistryInt(("Toolbars\\" + toolbar).c_str(), visibility, "", &stored))
        diaSetCheckValue(mark, stored == Visible);
}

}  // namespace

int ConvertToolbarVisibility(const char* item) {
    std::string name = item ? item : "";
    const bool isToggle = name.starts_with("toggle_");
    // The prefix is 7 characters long: toggle_qz_snapping_toolbar becomes qz_snapping_toolbar.
    // With it the mark is flipped below; without it the mark is taken to hold the wanted state
    // already.
    if (isToggle) name.erase(0, 7);
    // Checked before the mark is read or flipped, so that a refused request leaves it cleared and
    // the toolbar untouched.
    if (name == pours && !optOptions_c::Get().GetBool("QZ_ENABLE_POUR_MANAGEMENT")) {
        diaSetCheckValue(pours, false);
        msgShowInfo("info", "pours_are_off");
        return 0;
    }
    int value = 0;
    if (!diaGetCheckValue(name.c_str(), &value)) return 0;
    if (isToggle) diaSetCheckValue(name.c_str(), value = !value);

    const bool isVisible = value == 1;
    if (name == "qz_model_browser_dialogbar") {
        toggleModelBrowser(name.c_str());
    } else if (name.starts_with("gr_")) {
        grdrShowDrawingToolbar(name.c_str(), isVisible);
        grdrUpdateDefaultToolbarsCheck();
    } else if (name == allDefaults) {
        // Only turning the defaults on hides the old toolbars; turning them off touches just the
        // defaults. Hiding comes first, or the snapping and selecting toolbars, which are in both
        // lists, would end up hidden.
        if (isVisible) showAndTick(old, false);
        showAndTick(defaults, isVisible);
    } else if (name != sketching || edobIsCrossSectionEditorActive()) {
        // Reached for the remaining toolbars, and for the sketching one only while the cross
        // section editor is active.
        show(name.c_str(), isVisible);
    }
    if (name == analysis && isVisible) vamToolbarRefresh();
    UpdateAllDefaultToolbarsCheck();
    return 0;
}

void RestoreModelToolbarChecks() {  // the kit restores the toolbars themselves
    for (const char* name : defaults) restoreCheck(name, name);
    for (const char* name : ofTasks) restoreCheck(name, name);
    restoreCheck(analysis, analysis);
    // The mark is shared but the stored value belongs to the page, so the two names differ only
    // here.
    restoreCheck(components, currentPage());
    UpdateAllDefaultToolbarsCheck();
}

void ConvertToolbarsToV14Layout() {
    showAndTick(old, false);
    // Screen and registry are both written, with old before defaults each time: the snapping
    // toolbar is stored as Hidden by this loop and as Visible by the later one, which has to win.
    for (const char* name : old) store(name, Hidden);
    store(analysis, Hidden);
    showAndTick(defaults, true);
    for (const char* name : defaults) store(name, Visible);
    // The loop over old stored Hidden only under the shared name; restoring reads the name of the
    // page, so that needs its own value.
    store(currentPage(), Hidden);
    UpdateAllDefaultToolbarsCheck();
}

int ToolbarDisplayedCallback(const char* toolbar) {
    constexpr int refused = 8;
    const std::string name = toolbar ? toolbar : "";
    // The refusals come before any mark or action is set, so a refused toolbar leaves nothing
    // altered here.
    if (!grdrCheckToolbarAllowed(toolbar)) return refused;
    if (name == sketching && !edobIsCrossSectionEditorActive()) return refused;
    if (name == "qz_profile_editor_toolbar" && !diaProfileIsCrossSectionEditOpen()) return refused;
    const bool isOfComponents = name.starts_with("qz_joint");
    diaSetToolbarDoubleClickCallback(toolbar);
    if (isOfComponents) od_set_arrow_actions(toolbar);
    if (name == "qz_snapping_toolbar") diaUpdateSnapToolbar(drawings::Drawings_i::Get()->GetEditorMode());
    if (name == "qz_selecting_toolbar") diaWriteSelectSwitches(sel_get_select_switches());
    // These get no mark, nor does a name that begins with an asterisk. The pages of components
    // tick the one mark they share.
    constexpr std::string_view withoutMark[] = {"ZoomToolbar", ofEditor, "CCToolbar"};
    if (!name.starts_with('*') && !std::ranges::count(withoutMark, std::string_view(name)))
        diaSetCheckValue(isOfComponents ? components : toolbar, 1);
    return 0;
}

int ToolbarDeletedCallback(const char* toolbar) {
    const std::string name = toolbar ? toolbar : "";
    if (name == "numeric_snap_dialog") {
        diaNumericSnapDialogClosed();
    } else if (name == "MessageDialog" || name == "ElementCatalogDialog") {
        diaForgetDialogBar(toolbar);
    } else if (name == ofEditor && jointIsCustomComponentEditorOpen()) {  // it asks about saving, and may stay
        // An idle function, not this callback, looks later whether the editor stayed open and then
        // shows its toolbar again.
        diaDisplayCloseCustomObjectEditorDialog("DoNotExit");
        applAddIdleFunction(1, showEditorToolbarAgain);
    } else {
        diaSetCheckValue(name.starts_with("qz_joint") ? components : name.c_str(), 0);
    }
    UpdateAllDefaultToolbarsCheck();
    return 0;
}

int e3ToggleDefaultDrawingToolbars(const char* item) {
    int isOn = 0;
    if (!diaGetCheckValue(item, &isOn)) return 0;
    // Ticking resets the drawing toolbars. Unticking hides nothing; the call below just works the
    // mark out afresh.
    if (isOn) grdrResetDrawingToolbars();
    grdrUpdateDefaultToolbarsCheck();
    return 1;
}

int ConvertDialogVisibility(const char* item) {
    int isShown = 0;
    if (!diaGetCheckValue(item, &isShown)) return 0;
    const std::string_view name = item;
    const int mode = drawings::Drawings_i::Get()->GetEditorMode();
    // Each branch returns the result of the call it makes; 0 also stands for a name that is not
    // known here.
    if (name == "MessageDialog") return isShown ? diaShowMessageDialog() : diaHideMessageDialog();
    if (name == "ElementCatalogDialog") return isShown ? catalogShowElementCatalogDialog() : catalogHideElementCatalogDialog();
    if (name == "numeric_snap_dialog") return isShown ? diaNumericSnapShow(mode) : diaNumericSnapHide();
    if (name == "TooltipDialogBarCheck") return diaShowTooltipDialog(isShown);
    // One item serves both editors, so the mode picks the toolbar.
    if (name == "qz_snap_dialog")
        return diaSetToolbarVisible(mode == drawings::EDITOR_DRAWING ? "gr_snap_toolbar" : "qz_snapping_toolbar", isShown);
    // The two selection items can only show their toolbar; when unticked they fall through to 0
    // and hide nothing.
    if (name == "mdl_select_dialog" && isShown) return diaSetToolbarVisible("qz_selecting_toolbar", true);
    if (name == "gr_select_dialog" && isShown) return diaSetToolbarVisible("gr_select_toolbar", true);
    return 0;
}
