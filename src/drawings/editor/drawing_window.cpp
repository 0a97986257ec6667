/*
 * Creates, refreshes and closes the window of the drawing editor and keeps the sheet fitted into
 * it. areaAround works out which part of the plane shows a whole sheet in the proportions of the
 * window, and gr_fit_sheet_to_window applies it. The size last fitted is kept in the shared
 * variable original, against which followSheet compares the sheet at each redraw. The window has
 * to be displayed before a sheet can be fitted, and its placement is stored before it is deleted.
 */
#include "drawings/editor/drawing_window.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <memory>
#include <optional>
#include <string>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "drawings/output/device_choice.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/registry.h"
#include "lineara/presenter.h"
#include "lineara/worlds.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

bool isShown(const std::string& window) { return kit_daw_getworkareastate(window.c_str()); }

bool isMaximized() { return optOptions_c::Get().GetBool("QZ_OPEN_DRAWINGS_MAXIMIZED"); }

struct Size_s {
    double width = 0, height = 0;
    bool operator==(const Size_s&) const = default;
};
// A missing sheet, or one that cannot tell its size, gives 0 by 0, for which areaAround returns
// nothing.
Size_s sizeOfSheet() {
    Size_s size;
    const auto sheet = plana().GetSheet();
    return sheet && sheet->GetSize(size.width, size.height) ? size : Size_s();
}

using Area_t = std::array<double, 4>;  // x and y of two corners
std::optional<Area_t> areaAround(const Size_s& sheet, const char* window) {
    int columns = 0, rows = 0;
    const bool isShown = kit_daw_getworkareasize(window, &columns, &rows) == FNK_ERROR_OK && columns > 0 && rows > 0;
    if (!isShown || sheet.width <= 0 || sheet.height <= 0) return {};
    const double ratio = double(rows) / columns;
    // The side that is tighter in the window decides, and the other is widened to match. A window
    // of 1000 by 500 pixels has the ratio 0.5, a sheet of 420 by 297 about 0.71: the height stays
    // 297 and the width becomes 297 / 0.5 = 594.
    const double width = ratio > sheet.height / sheet.width ? sheet.width : sheet.height / ratio, height = width * ratio;
    // Centres the sheet: in that example x = (420 - 594) / 2 = -87 and y = 0, so the area runs
    // from -87 to 507 across.
    const double x = (sheet.width - width) / 2, y = (sheet.height - height) / 2;
    return Area_t{x, y, x + width, y + height};
}

Size_s original;  // of the sheet that "Zoom original" shows whole

void fitSheet() {
    original = sizeOfSheet();
    gr_fit_sheet_to_window(plana().GetDrawingWindowName().c_str(), original.width, original.height);
}

// The sheet begins at 0, 0. The tolerance lets an edge that lies a fraction of a millimetre
// outside the window still count as seen.
bool isSeenWhole(const Size_s& sheet, const char* window) {
    constexpr double hardly = 0.5;  // mm
    Area_t seen;
    return kit_daw_getworkareacoordinates(window, seen.data()) == FNK_ERROR_OK && seen[0] < hardly && seen[1] < hardly &&
           seen[2] > sheet.width - hardly && seen[3] > sheet.height - hardly;
}

void followSheet() {  // it may have become larger or smaller; who sees it whole goes on to, and who looks at a piece keeps that
    const Size_s now = sizeOfSheet();
    const std::string window = plana().GetDrawingWindowName();
    // An unchanged size ends here, and so does a window without a usable size. In the latter case
    // original keeps the old size, so the change is noticed at a later redraw.
    const auto area = now == original ? std::nullopt : areaAround(now, window.c_str());
    if (!area) return;
    // Asked with the old size, since the visible area was still chosen for that one. Otherwise
    // only the area for "Zoom original" changes, and the new size is noted only if the kit has
    // accepted it.
    if (isSeenWhole(original, window.c_str()))
        fitSheet();
    else if (daw_setoriginal(window.c_str(), area->data()) == FNK_ERROR_OK)
        original = now;
}

std::string title() { return plana().GetDrawingTitle(plana().GetActiveDrawingId()); }
void showTitle() { kit_daf_setframetitle(plana().GetDrawingWindowName().c_str(), title().c_str()); }

// Writes nothing unless both position and size can be read, so that the four stored values belong
// together.
void storePlacement(const std::string& window) {
    int x = 0, y = 0, width = 0, height = 0;
    if (kit_daf_getframelocation(window.c_str(), &x, &y) != FNK_ERROR_OK ||
        kit_daf_getframesize(window.c_str(), &width, &height) != FNK_ERROR_OK)
        return;
    static const std::string key = "SOFTWARE\\Vorsk\\Girdex\\" + unx_get_version_text() + "\\Drawing";
    // Negative positions, as on a screen to the left of the main one, become 0 because the
    // registry value is unsigned.
    tool_reg_set_dword_value(1, key, "DrawingSheet.PositionX", std::max(x, 0));
    tool_reg_set_dword_value(1, key, "DrawingSheet.PositionY", std::max(y, 0));
    tool_reg_set_dword_value(1, key, "DrawingSheet.Width", width);
    tool_reg_set_dword_value(1, key, "DrawingSheet.Height", height);
}

}  // namespace

void gr_create_drawing_window() {
    if (!qzAssert(plana().gr_get_drawing_visibility(), "drawings::Drawings_i::Get()->gr_get_drawing_visibility()")) return;
    const std::string window = plana().GetDrawingWindowName(), world = plana().GetDrawingWorldName();
    // Position x and y, then width and height. The placement kept with the sheet replaces these
    // defaults if its size is positive, and each option the user has defined replaces its own
    // number.
    int place[4] = {0, 0, 900, 650};
    int record[14] = {};
    if (const auto sheet = plana().GetSheet()) sheet->GetWindowPlacement(record);
    if (record[10] > 0 && record[11] > 0) std::copy_n(record + 8, 4, place);
    constexpr const char* wanted[] = {"QZ_DRAWING_SHEET_POSITION_X", "QZ_DRAWING_SHEET_POSITION_Y", "QZ_DRAWING_SHEET_WIDTH",
                                      "QZ_DRAWING_SHEET_HEIGHT"};
    constexpr int smallest[] = {0, 0, 100, 100};
    // The lower bounds apply to the options only: a width of 50 becomes 100, and a position of -20
    // becomes 0.
    for (size_t i = 0; i < std::size(wanted); ++i)
        if (optOptions_c::Get().IsIntegerDefined(wanted[i])) place[i] = std::max(optOptions_c::Get().GetInt(wanted[i]), smallest[i]);

    // Switched on just while this window is created and displayed, then off again, so that it does
    // not carry over to windows opened later.
    if (isMaximized()) daw_mdi_setmaximized(1);
    kit_daw_createworkarea(window.c_str(), applIsMdiMode() ? "FNK_MDI_PARENT" : nullptr, place, world.c_str(), title().c_str());
    constexpr int paper = 150;
    dxw_setworldbackground(kit_daw_getworldpointer(world.c_str()), paper);
    kit_daw_displayworkarea(window.c_str(), nullptr);
    daw_mdi_setmaximized(0);
    // Comes after the display, because areaAround needs the size of the work area in pixels.
    fitSheet();
    daw_mdi_activate(window.c_str());
    gr_show_line_widths();
}

void gr_refresh_drawing_window() {
    // What was selected belongs to the drawing that has just been replaced.
    selt_unselect_all();
    fitSheet();
    showTitle();
}

void gr_destroy_drawing_window() {
    const std::string window = plana().GetDrawingWindowName();
    if (!isShown(window)) return;
    // Has to come before the size is changed and the window deleted, as it reads both values from
    // the frame.
    storePlacement(window);
    if (isMaximized()) kit_daf_setframesize(window.c_str(), 1000, 1000);  // the next one begins no larger than this
    daw_deleteworkarea(window.c_str());
}

// Sets the visible area and then the one for "Zoom original" to the same rectangle. It leaves the
// variable original alone, which fitSheet sets for the sheet of the open drawing.
bool gr_fit_sheet_to_window(const char* window, double width, double height) {
    const auto area = areaAround({width, height}, window);
    return area && kit_daw_setworkareacoordinates(window, area->data()) == FNK_ERROR_OK &&
           daw_setoriginal(window, area->data()) == FNK_ERROR_OK;
}

void gr_show_line_widths() {
    const bool areShown = plana().Visualisation().IsPlotterWidths();
    lineara::ShowPenWidths(kit_daw_getworldpointer(plana().GetDrawingWorldName().c_str()), areShown ? plotdip_screen_pens() : plotPens_t());
}

// The kit has noted what looks different.
int gr_redraw_drawing_window() {
    followSheet();
    showTitle();
    ziv_w_flush();
    return 1;
}

bool gr_is_drawing_world_current() {
    const char* world = kit_daw_getcurrentworld();
    // Compares the text of the names, not the pointers; without a current world the answer is
    // false.
    return world && world == plana().GetDrawingWorldName();
}
