/*
 * Exchanges the menu, toolbars and input settings of the main frame when the user goes from the
 * model to a drawing and back. Each switch stores the settings of the mode it leaves in the
 * registry, swaps the toolbars while they are hidden, and ends in useMenu, which restores the
 * settings of the new mode. The visible model toolbars are remembered in memory, those for
 * drawings in the registry. A switch to the mode already shown returns before it touches any
 * toolbar.
 */
#include "drawings/editor/drawing_toolbars.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "dialogs/frame/macro_folders.h"
#include "dialogs/frame/numeric_snap.h"
#include "dialogs/frame/toolbars.h"
#include "drawings/selection/select_switches.h"
#include "drawings/selection/ui_selector.h"
#include "fenestra/frames.h"
#include "fundora/log.h"
#include "groups/selection_filter.h"
#include "model/operations/check_options.h"
#include "model/operations/view_commands.h"
#include "plana/drawings.h"
#include "view/snapping/snap_toolbar.h"

namespace {

enum Mode_e { MODELLING = 1, DRAWING = 2 };
// A switch sets wanted before it changes toolbars and shown only at the end of useMenu. Since
// grdrCheckToolbarAllowed goes by wanted, toolbars of the coming mode are accepted while the old
// one still counts as shown.
Mode_e shown = MODELLING, wanted = MODELLING;  // they differ while one takes the place of the other
std::vector<std::string> modelToolbars;        // what the user sees of them while no drawing is open

constexpr const char* usual[] = {"gr_drawing_tools_toolbar", "gr_drawing_objects_toolbar", "gr_viewer_toolbar", "gr_select_toolbar",
                                 "gr_snap_toolbar"};
constexpr const char* others[] = {"gr_main_toolbar",      "gr_copy_move_toolbar", "gr_edit_toolbar",
                                  "gr_view_toolbar",      "gr_tools_toolbar",     "gr_interrupt_toolbar",
                                  "gr_drawing_toolbar",   "gr_text_toolbar",      "gr_ga_dimensioning_toolbar",
                                  "gr_dimension_toolbar", "gr_drawing1_toolbar",  "gr_drawing2_toolbar",
                                  "gr_mark_toolbar"};
constexpr char overrides[] = "gr_snap_override_toolbar";

bool isModelToolbar(std::string_view name) { return name.starts_with("qz_") || name == "analysis_result_view_toolbar"; }

// --- What is kept: 2 shown, 1 hidden

enum Visible_e { HIDDEN = 1, VISIBLE = 2 };

std::string keyOf(std::string_view toolbar) { return "Drawing\\Toolbars\\" + std::string(toolbar); }
// A toolbar without a stored value counts as hidden.
bool isKeptVisible(const char* toolbar) {
    int value = 0;
    return diaGetRegistryInt(keyOf(toolbar).c_str(), "", "Visible", &value) && value == VISIBLE;
}
// Keeps the toolbar, its menu entry and the registry in step. The mode switches call
// diaSetToolbarVisible directly where a toolbar is only put away for a while, so that this isn't
// stored as the user's choice.
void show(const char* toolbar, bool isVisible) {
    diaSetToolbarVisible(toolbar, isVisible);
    diaSetCheckValue(toolbar, isVisible);  // its entry in the menu
    diaSetRegistryInt(keyOf(toolbar).c_str(), "", "Visible", isVisible ? VISIBLE : HIDDEN);
}

bool isDisplayed(int toolbar) {
    const char* visible = nullptr;
    dao_getattributes(toolbar, {{"VISIBLE", &visible}});
    // Only the text FALSE means hidden; a toolbar that gives no value counts as displayed.
    return !visible || std::string_view(visible) != "FALSE";
}

template <class Visit>
void forEachToolbar(Visit visit) {
    const int frame = diaGetMainFrameObject();
    std::string name;
    // Each toolbar found is handed back as the starting point of the next search, until 0 ends the
    // loop. Without a main frame nothing is visited, and toolbars whose name can't be read are
    // skipped.
    for (int toolbar = 0; frame && (toolbar = kit_dao_findobject(frame, "toolbar", nullptr, toolbar));)
        if (dao_getobjectname(toolbar, &name) == FNK_ERROR_OK) visit(toolbar, name);
}

struct ModeSwitches_s {
    const char* prefix;
    std::vector<const char*> names;
};
// Switches named in both lists, such as smart_select, are stored separately under "Modeling - "
// and "Drawing - ", so each mode has its own value for them.
const ModeSwitches_s& switchesOf(Mode_e mode) {
    static const ModeSwitches_s model{"Modeling",
                                      {"bell_enabled", "Bramixmouse", "smart_select", "enable_drag", "middle_button_pan", "zoom_centered",
                                       "basic_view_auto_rotate", "crossing_selection"}};
    static const ModeSwitches_s drawing{"Drawing", {"smart_select", "middle_button_pan", "ortho_pick", "crossing_selection"}};
    return mode == MODELLING ? model : drawing;
}

// Has to run while the mode it stores is still in use, because it reads the live snap settings and
// check values.
void storeSettings(Mode_e mode) {
    const ModeSwitches_s& kept = switchesOf(mode);
    diaSetRegistryInt("Options", kept.prefix, "Snap", diaGetSnapSettingsBits());
    diaSetRegistryInt("Options", kept.prefix, "Bsnap", IsSnapModeActive());
    // Only the model's filter is stored.
    if (mode == MODELLING) diaSetRegistryString("Options", kept.prefix, "SelectFilter", GetSelectionToolbarFilter().c_str());
    // A switch whose value can't be read is left out, and what the registry held for it stays.
    for (const char* name : kept.names)
        if (int value; diaGetCheckValue(name, &value))
            diaSetRegistryInt("Options", (std::string(kept.prefix) + " - ").c_str(), name, value);
}

void restoreSettings(Mode_e mode) {
    const ModeSwitches_s& kept = switchesOf(mode);
    constexpr int usualInDrawings = 47;
    // The value to use when nothing is stored yet: 47 for drawings, while the model keeps the bits
    // that are set at the moment.
    int snap = mode == DRAWING ? usualInDrawings : diaGetSnapSettingsBits();
    diaGetRegistryInt("Options", kept.prefix, "Snap", &snap);
    diaSetSnapSettingsBits(snap);
    if (int isActive; diaGetRegistryInt("Options", kept.prefix, "Bsnap", &isActive)) SetSnapModeActive(isActive);
    if (const std::string filter = diaGetRegistryText("Options", kept.prefix, "SelectFilter");
        !filter.empty() && filter != GetSelectionToolbarFilter())
        ApplySelectionFilterFile(filter);
    for (const char* name : kept.names) {
        int value;
        // A switch that was never stored keeps its current state, so the first drawing takes over
        // what was set in the model.
        if (!diaGetRegistryInt("Options", (std::string(kept.prefix) + " - ").c_str(), name, &value)) continue;
        diaSetCheckValue(name, value);
        ApplyCheckOption(name, 0, 0);
    }
    if (mode != DRAWING) return;
    dia_ortho_snap_cb();
    int isOn = 0;
    // Comes after the loop because it passes on the check value that the loop has just restored.
    if (diaGetCheckValue("crossing_selection", &isOn)) grseUISelector_ci::Instance()->SetCrossingSelection(isOn);
}

void useMenu(const char* menu, Mode_e mode) {
    kit_dam_changemenu("main_frame", menu);
    diaInitMacroFolders(mode == MODELLING);
    diaNumericSnapSetMode(mode);
    restoreSettings(mode);
    // Set last, so that it names the new mode only when its menu and settings are in place.
    shown = mode;
}

}  // namespace

void grdrHideDrawingToolbars() {
    for (const char* toolbar : usual) show(toolbar, false);
    for (const char* toolbar : others) show(toolbar, false);
}

// Leaves the other toolbars as they are. The registry value written here tells later switches that
// a layout is stored, so they restore it instead of resetting.
void grdrShowDefaultDrawingToolbars() {
    for (const char* toolbar : usual) show(toolbar, true);
    diaSetRegistryInt("GUI", "DrawingToolbarsV14", "Visible", 1);
}

void grdrResetDrawingToolbars() {
    // Hiding comes first, since it also covers the usual toolbars; the other way round all of them
    // would end up hidden.
    grdrHideDrawingToolbars();
    grdrShowDefaultDrawingToolbars();
    grdrUpdateDefaultToolbarsCheck();
}

// Judged by the registry, not by what the frame displays. gr_viewer_toolbar counts as visible
// whatever is stored for it, so hiding it alone doesn't make the layout differ from the default.
bool grdrIsDefaultDrawingLayout() {
    const auto isVisible = [](const char* toolbar) { return std::string_view(toolbar) == "gr_viewer_toolbar" || isKeptVisible(toolbar); };
    return std::ranges::all_of(usual, isVisible) && std::ranges::none_of(others, isKeptVisible) && !isKeptVisible(overrides);
}

void grdrUpdateDefaultToolbarsCheck() { diaSetCheckValue("gr_all_default_toolbars", grdrIsDefaultDrawingLayout()); }

void grdrShowDrawingToolbar(const char* toolbar, bool isVisible) { show(toolbar, isVisible); }

// Answers 1 for allowed. A null name is taken as empty, and names that belong to neither group are
// allowed in both modes.
int grdrCheckToolbarAllowed(const char* toolbar) {
    const std::string_view name = toolbar ? toolbar : "";
    if (wanted == MODELLING && name.starts_with("gr_")) {
        msgShowByMode("error", "drawing_toolbar_not_allowed_in_modeling_side", msgPrompt);
        return 0;
    }
    if (wanted == DRAWING && isModelToolbar(name)) {
        msgShowByMode("error", "model_toolbar_not_allowed_in_drawing_side", msgPrompt);
        return 0;
    }
    return 1;
}

// The two groups exclude each other: general drawings get the dimensioning to the grid, all other
// kinds get the view commands and redimensioning.
void grdrSetViewCommandsForDrawing(int drawing) {
    const bool isGeneral = drawings::Drawings_i::Get()->GetDrawingKind(drawing) == drawings::KIND_GENERAL;
    for (const char* action : {"grGAPartToGridDimensioningX", "grGAPartToGridDimensioningY", "grGAPartToGridDimensioningXY"})
        kit_dam_setactionenabled(action, isGeneral);
    for (const char* action : {"gr_FrontView", "gr_UpView", "gr_BackView", "gr_DownView", "gr_3dView", "gr_RedimensionDrawing"})
        kit_dam_setactionenabled(action, !isGeneral);
}

void grdrSwitchToDrawingUI() {
    // Runs on each call, even when the drawing interface is already shown.
    grseApplySelectSwitches();
    if (shown == DRAWING) return;
    // Must precede the change of menu and settings, otherwise the drawing's values would be stored
    // as those of the model.
    storeSettings(MODELLING);
    wanted = DRAWING;
    for (const char* dialog : {"diaDrawingCloning", "diaAutoConnectionSetup", "diaPhaseManager", "NewModelDialog", "OpenModelDialog"})
        if (diaIsDialogDisplayed(dialog)) diaDeleteKitDialog(dialog);

    kit_dam_hidetoolbars("main_frame");
    modelToolbars.clear();
    // Only toolbars that are displayed now are noted, so those the user had hidden in the model
    // stay hidden after the return. The list is complete before the first one is hidden.
    forEachToolbar([](int toolbar, const std::string& name) {
        if (isDisplayed(toolbar) && isModelToolbar(name)) modelToolbars.push_back(name);
    });
    for (const std::string& toolbar : modelToolbars) diaSetToolbarVisible(toolbar.c_str(), false);
    // Without a stored layout, as in the first drawing, the default toolbars are shown; later each
    // toolbar gets the state it was last left in.
    int hasLayout = 0;
    if (diaGetRegistryInt("GUI", "DrawingToolbarsV14", "Visible", &hasLayout) && hasLayout) {
        for (const char* toolbar : usual) show(toolbar, isKeptVisible(toolbar));
        for (const char* toolbar : others) show(toolbar, isKeptVisible(toolbar));
    } else {
        grdrResetDrawingToolbars();
    }
    kit_dam_showtoolbars("main_frame");
    if (diaIsDialogDisplayed("ElementCatalogDialog")) daf_hideframe("ElementCatalogDialog");

    useMenu("edit_draw_menu", DRAWING);
    // Depends on the drawing being loaded already, as its kind decides which commands are enabled.
    grdrSetViewCommandsForDrawing(drawings::Drawings_i::Get()->GetActiveDrawingId());
    grdrUpdateDefaultToolbarsCheck();
}

void grdrSwitchToModelingUI() {
    if (shown == MODELLING) return;
    storeSettings(DRAWING);
    wanted = MODELLING;
    kit_dam_hidetoolbars("main_frame");
    forEachToolbar([](int toolbar, const std::string& name) {  // as the user leaves them for the next drawing
        if (!name.starts_with("gr_")) return;
        // Stored before the toolbar is hidden in the next step; the other way round each one would
        // be kept as hidden. The prefix also catches toolbars that are in neither list above.
        diaSetRegistryInt(keyOf(name).c_str(), "", "Visible", isDisplayed(toolbar) ? VISIBLE : HIDDEN);
        diaSetToolbarVisible(name.c_str(), false);
    });
    for (const std::string& toolbar : modelToolbars) diaSetToolbarVisible(toolbar.c_str(), true);
    kit_dam_showtoolbars("main_frame");
    int isCatalogWanted = 0;  // the user may have closed it
    diaGetRegistryInt("GUI", "ElementCatalogDialog", "Visible", &isCatalogWanted);
    if (isCatalogWanted && daf_getframestate("ElementCatalogDialog") == 4) daf_showframe("ElementCatalogDialog");

    // An open plan has its own menu but otherwise counts as modelling, with the same stored
    // settings.
    useMenu(models().Plans().GetOpenPlan() ? "plan_main_menu" : "main_menu", MODELLING);
    grseReleaseSelectSwitches();
    kit_daf_raiseframe("main_frame");
}

bool grdrIsDrawingUI() { return shown == DRAWING; }
