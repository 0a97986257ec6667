/*
 * Turns the user's option, in whatever case it is written, into a mode; unset or unknown text
 * gives 1.
 */
#include "view/selection/chamfer_handles.h"

#include <algorithm>
#include <cctype>

#include "base/options/opt_options.h"
#include "fundora/text.h"

int sel_chamfer_handle_mode() {
    const std::string choice = tools::AsciiUpper(optOptions_c::Get().GetString("QZ_DRAW_CHAMFERS_HANDLES"));
    return choice == "HANDLES" ? 2 : choice == "CHAMFERS_AND_HANDLES" ? 3 : 1;
}
