/*
 * Puts a menu's check mark into effect once the dialog kit holds its new value. ApplyCheckOption
 * and ApplyViewCheckItem read that value back by the entry's name, hand it to the selection, view,
 * drawing or registry code behind that name, and report the state in the status bar. They keep no
 * state of their own, so the kit's value must be set before the call, and a refused change is
 * undone by writing the old value to the kit. UpdateAdaptivityCheckOptions goes the other way and
 * derives four ticks from the selected objects.
 */
#include "model/operations/check_options.h"

#include <algorithm>
#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/types.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/questions.h"
#include "drawings/editor/colour_mode.h"
#include "drawings/editor/drawing_window.h"
#include "model/operations/tool_launchers.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"
#include "view/selection/view_switches.h"
#include "view/table/e3_view.h"

namespace {

void refreshSwitchTexts(std::string_view item) { item == "middle_button_pan" ? diaUpdateMiddleButtonStatus() : diaUpdatePickStatus(); }

int adaptivityOf(int id) {  // -1: the model's default
    int adaptivity = 0;
    return models().GetAttribute(id, "__Adaptivity", adaptivity) ? adaptivity : -1;
}

}  // namespace

void ShowCheckOptionStatus(const char* item, bool isTicked) {
    constexpr size_t longestText = 1023;
    const char* const name = msgLookupTranslation("prompt", item);
    // An entry without a prompt text gets no message, and the refresh below is left out too.
    // ApplyCheckOption therefore does that refresh itself at its end.
    if (!name) return;
    const std::string text = name + msgGetText("prompt", isTicked ? "checkoption_active" : "checkoption_inactive");
    diaPrintStatusMessage(text.substr(0, longestText).c_str(), nullptr);
    refreshSwitchTexts(item);
}

int ApplyCheckOption(const char* item, int showStatus, int byUser) {
    int on = 0;
    if (!diaGetCheckValue(item, &on)) return 1;
    const std::string name = item;  // the text may be the kit's, and a question comes between
    if (name == "pours_and_pour_breaks") {
        // The kit has already flipped the mark when the question comes. An answer other than 1
        // flips it back and leaves before the display or the status text changes.
        if (byUser && diaConfirmPoursSwitch(!on) != 1) {
            diaSetCheckValue(name.c_str(), !on);
            return 1;
        }
        if (byUser && on) optOptions_c::Get().SetBool("QZ_ENABLE_POUR_MANAGEMENT", true);  // their toolbar, filters and panels ask it
        SetPoursAndPourBreaksDisplay(on);
    }
    if (name == "crossing_selection") gl_set_crossing_selection(on);
    if (name == "rollover_highlight") sel_set_rollover_highlight(on);
    if (name == "popup_select") sel_set_popup_select(on);
    if (name == "auto_rotation_center") gl_set_auto_rotation_center(on);
    if (showStatus) ShowCheckOptionStatus(name.c_str(), on);
    refreshSwitchTexts(name);
    return 1;
}

void SetPoursAndPourBreaksDisplay(bool on) {
    // The flags and the whole selection, not just the pours in it, are dropped before the pours
    // are hidden.
    if (!on && models().IsModelOpen()) {
        applClearPourDisplayFlags();
        selt_unselect_all();
    }
    models().SetPoursShown(on);
    // Without an open model the group stays disabled even when pours are switched on.
    kit_dam_setactionenabled("pour_grp", on && models().IsModelOpen());
    // These offer the attributes of pours, or don't.
    for (const char* dialog : {"diaPresentationObjectGroup", "diaSelectObjectGroup", "diaViewObjectGroup", "diaOrganizerObjectGroup"})
        diaSendCommandToDialog(dialog, "COMMAND_CANCEL", nullptr);
}

int ApplyViewCheckItem(const char* item) {
    int on = 0;
    if (!diaGetCheckValue(item, &on)) return 1;
    ShowCheckOptionStatus(item, on);
    const std::string_view name = item;
    if (gr_choose_color_mode(item)) return 1;
    if (name == "plotter_linewidths") {
        drawings::Drawings_i::Get()->Visualisation().SetPlotterWidths(on);
        gr_show_line_widths();
    } else if (name == "HyperTooltips") {
        dah_showtooltips(on);
        diaSetRegistryInt("GUI", "HyperTooltips", "Visible", on);
    } else if (name == "DisplayWithExternalViewer") {
        diaSetRegistryInt("Options", "DisplayLogWithExternalViewer", "", on);
    } else if (name == "MiniToolbar") {
        // Only switching on needs the program. Switching off passes this test, so the stored value
        // can still be cleared.
        if (on && !HasMiniToolbar()) {
            diaSetCheckValue(item, false);
            msgShowTextByMode("info", "program_not_installed", diaGetLabelText("albl_Mini_toolbar"), msgPromptAndBell);
            return 1;
        }
        diaSetRegistryInt("GUI", "MiniToolbarVisible", "", on);
        StartMiniToolbarProcess(on);
    }
    return 1;
}

void UpdateAdaptivityCheckOptions() {
    constexpr std::array entries = {"adaptivity_default_checkoption", "adaptivity_off_checkoption", "adaptivity_relative_checkoption",
                                    "adaptivity_fixed_checkoption"};  // from -1
    std::vector<int> ids, pieces, types;
    selt_get_selected_arrays(ids, pieces, types);
    // A bar and a surface selected together have no common value, even if their attributes agree.
    // types[0] is read only while there is an element to compare.
    const auto isLikeFirst = [&](int type) { return type == types[0] && (type == SEL_REBAR || type == SEL_SURFACE || type == SEL_JOINT); };
    std::optional<int> common;
    if (!ids.empty() && std::ranges::all_of(types, isLikeFirst)) common = adaptivityOf(ids[0]);
    if (common && !std::ranges::all_of(ids, [&](int id) { return adaptivityOf(id) == common; })) common.reset();
    // An empty common equals no number, so the four ticks go off. Otherwise the counter steps
    // along with the entries from -1: a common value of 1 meets it at the third entry,
    // adaptivity_relative_checkoption.
    for (int adaptivity = -1; const char* entry : entries) diaSetCheckValue(entry, common == adaptivity++);
}
