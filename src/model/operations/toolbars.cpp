/*
 * Shows and hides toolbars as their check marks in the menu ask, and corrects the marks when
 * toolbars change in other ways. ConvertToolbarVisibility goes from mark to toolbar;
 * ToolbarDeletedCallback and RestoreModelToolbarChecks go from toolbar to mark. The marks are held
 * by the dialog kit, and no other state is kept here. After a change each of the three calls
 * UpdateAllDefaultToolbarsCheck, because the mark for all defaults is derived from the marks of
 * the single ones.
 */
#include "model/operations/toolbars.h"

#include <algorithm>
#include <span>
#include <string>

#include "analysis/design/analysis_toolbar.h"
#include "base/kit/dialog_bars.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "catalogs/sketch/sketch_editor.h"
#include "dialogs/frame/numeric_snap.h"
#include "dialogs/frame/toolbars.h"
#include "dialogs/object/connections/component_toolbars.h"
#include "drawings/editor/drawing_toolbars.h"
#include "fundora/pending_call.h"

// A toolbar and its check mark in the menu have the same name.

namespace {

constexpr char allDefaults[] = "All_Default_Toolbars";
constexpr char components[] = "qz_joint_toolbar";  // only a mark: it stands for the current page of components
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

// A mark that can't be read counts as unticked, and so does any value but 1.
bool isTicked(const char* name) {
    int value = 0;
    return diaGetCheckValue(name, &value) && value == 1;
}

// The mark of the components names no toolbar, so it leads to the od_ functions instead. Names are
// compared as text, because the name may come from a caller's string and then has another address
// than the constant.
void show(const char* name, bool isVisible) {
    if (name != std::string_view(components)) return void(diaSetToolbarVisible(name, isVisible));
    isVisible ? od_show_current_component_toolbar() : od_hide_current_component_toolbar();
}

// These toolbars change without a click on their own marks, so the marks have to be set along with
// them.
void showAndTick(std::span<const char* const> names, bool isVisible) {
    for (const char* name : names) show(name, isVisible), diaSetCheckValue(name, isVisible);
}

// One unticked default toolbar is enough to clear the common mark.
void UpdateAllDefaultToolbarsCheck() { diaSetCheckValue(allDefaults, std::ranges::all_of(defaults, isTicked)); }

// A stored 2 ticks the mark and any other number clears it; where nothing is stored the mark stays
// as it is. Mark and toolbar are separate arguments because the mark of the components differs
// from the name their toolbar is stored under.
void restoreCheck(const char* mark, const std::string& toolbar) {
    if (int stored = 0; diaGetRegistryInt(("Toolbars\\" + toolbar).c_str(), "VISIBLE", "", &stored)) diaSetCheckValue(mark, stored == 2);
}

}  // namespace

// With "toggle_qz_snapping_toolbar" the mark qz_snapping_toolbar is flipped first, say from 0 to
// 1, and the toolbar then follows it. The plain name expects a mark that has changed already and
// only makes the toolbar follow. The result is 0 in either case.
int ConvertToolbarVisibility(const char* item) {
    std::string name = item ? item : "";
    const bool isToggle = name.starts_with("toggle_");
    if (isToggle) name.erase(0, 7);
    int value = 0;
    // This stands before the flip, so that a refused name leaves its mark untouched.
    if ((name == pours && !optOptions_c::Get().GetBool("QZ_ENABLE_POUR_MANAGEMENT")) || !diaGetCheckValue(name.c_str(), &value)) return 0;
    if (isToggle) diaSetCheckValue(name.c_str(), value = !value);

    const bool isVisible = value == 1;
    if (name == "qz_model_browser_dialogbar") {
        pendingCall("diaToggleDialogBar");
    } else if (name == allDefaults) {
        // The old set has to go first: the snapping and selecting toolbars are in both lists, and
        // hiding them afterwards would take away what was just shown. Unticking hides the defaults
        // only.
        if (isVisible) showAndTick(old, false);
        showAndTick(defaults, isVisible);
    } else if (name != "qz_sketching_toolbar" || edobIsCrossSectionEditorActive()) {
        show(name.c_str(), isVisible);
    }
    if (name == analysis && isVisible) vamToolbarRefresh();
    return UpdateAllDefaultToolbarsCheck(), 0;
}

void RestoreModelToolbarChecks() {  // the kit restores the toolbars themselves
    for (const char* name : defaults) restoreCheck(name, name);
    for (const char* name : ofTasks) restoreCheck(name, name);
    restoreCheck(analysis, analysis);
    // Page 3, for example, is stored under qz_joint_icon_menu3, while the mark is the same for
    // every page.
    restoreCheck(components, "qz_joint_icon_menu" + std::to_string(od_get_current_component_toolbar()));
    UpdateAllDefaultToolbarsCheck();
}

// Clears the mark of a toolbar that is gone, without show(), as there is nothing left to hide. Any
// name that begins with qz_joint, such as qz_joint_icon_menu3, clears the one mark of the
// components.
int ToolbarDeletedCallback(const char* toolbar) {
    const std::string name = toolbar ? toolbar : "";
    if (name == "numeric_snap_dialog")
        diaNumericSnapDialogClosed();
    else if (name == "MessageDialog" || name == "ElementCatalogDialog")
        diaForgetDialogBar(toolbar);
    else if (name == "qz_library_connection_toolbar")
        pendingCall("ToolbarDeletedCallback");  // their owners are to be told
    else
        diaSetCheckValue(name.starts_with("qz_joint") ? components : name.c_str(), 0);
    return UpdateAllDefaultToolbarsCheck(), 0;
}

// Follows the mark and doesn't flip it. 0: the mark couldn't be read, and nothing was done.
int e3ToggleDefaultDrawingToolbars(const char* item) {
    int isOn = 0;
    if (!diaGetCheckValue(item, &isOn)) return 0;
    isOn ? grdrResetDrawingToolbars() : grdrHideDrawingToolbars();
    return 1;
}
