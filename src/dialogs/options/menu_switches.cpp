/*
 * Lets callers read and set the check marks of a fixed list of menu switches and answers false for
 * other names, without passing them on.
 */
#include "dialogs/options/menu_switches.h"

#include <algorithm>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"

namespace {

bool isSwitch(const char* name) {
    static constexpr std::string_view switches[] = {
        "bell_enabled",          "basic_view_auto_rotate", "zoom_centered",        "Bramixmouse",        "crossing_selection",
        "middle_button_pan",     "smart_select",           "enable_drag",          "rollover_highlight", "popup_select",
        "disable_view_rotation", "auto_rotation_center",   "pours_and_pour_breaks"};
    // Null is tested first, as it can't be compared with a string_view. Whole names count, with
    // their case: "Bramixmouse" is found, "bramixmouse" isn't.
    return name && std::ranges::count(switches, name);
}

}  // namespace

bool diaGetMenuCheckValue(const char* name, int* value) { return isSwitch(name) && diaGetCheckValue(name, value); }
bool diaSetMenuCheckValue(const char* name, int value) { return isSwitch(name) && diaSetCheckValue(name, value); }
