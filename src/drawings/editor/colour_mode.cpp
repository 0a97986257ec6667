/*
 * Turns a menu entry into a colour mode, then brings the check marks and the drawing window up to
 * date. An unknown entry returns false and changes nothing.
 */
#include "drawings/editor/colour_mode.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "base/kit/fenestra_interface.h"
#include "drawings/editor/drawing_window.h"
#include "plana/drawings.h"

namespace {

// The order matters, as an entry's index plus 1 is its mode.
constexpr std::array modeEntries = {"chkDrawingColorModeBlackAndWhite", "chkDrawingColorModeGrayScale",
                                    "chkDrawingColorModeColor"};  // the library's modes, from 1
constexpr char nextEntry[] = "chkDrawingColorModeNext";

drawings::Drawings_i& library() { return *drawings::Drawings_i::Get(); }

}  // namespace

// The next entry goes round: from mode 3, 3 % 3 + 1 gives 1.
bool gr_choose_color_mode(const char* menuEntry) {
    const std::string_view entry = menuEntry;
    if (const auto found = std::ranges::find(modeEntries, entry); found != modeEntries.end())
        library().SetColourMode(static_cast<int>(found - modeEntries.begin()) + 1);
    else if (entry == nextEntry)
        library().SetColourMode(library().GetColourMode() % static_cast<int>(modeEntries.size()) + 1);
    else
        return false;
    gr_update_color_mode_toggles();
    gr_redraw_drawing_window();
    return true;
}

void gr_update_color_mode_toggles() {
    for (int mode = 0; const char* entry : modeEntries) kit_dam_setcheckvalue(entry, library().GetColourMode() == ++mode);
    // This entry is an action and not a state, so it is never left checked.
    kit_dam_setcheckvalue(nextEntry, 0);
}
