#include "view/selection/chamfer_handles.h"

#include <algorithm>
#include <cctype>

#include "base/options/opt_options.h"

int sel_chamfer_handle_mode() {
    std::string choice = optOptions_c::Get().GetString("QZ_DRAW_CHAMFERS_HANDLES");
    std::ranges::transform(choice, choice.begin(), [](unsigned char c) { return std::toupper(c); });
    return choice == "HANDLES" ? 2 : choice == "CHAMFERS_AND_HANDLES" ? 3 : 1;
}
