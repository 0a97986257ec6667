#include "dialogs/options/menu_switches.h"

#include <algorithm>
#include <string_view>

#include "commands/kit/fenestra_interface.h"

bool diaGetMenuCheckValue(const char* name, int* value) {
    static constexpr std::string_view switches[] = {
        "bell_enabled",          "basic_view_auto_rotate", "zoom_centered",        "Bramixmouse",        "crossing_selection",
        "middle_button_pan",     "smart_select",           "enable_drag",          "rollover_highlight", "popup_select",
        "disable_view_rotation", "auto_rotation_center",   "pours_and_pour_breaks"};
    return name && value && std::ranges::count(switches, name) && kit_dam_getcheckvalue(name, value) == FNK_ERROR_OK;
}
