/*
 * Draws, replaces and forgets the frame of a selected view. A 2-D view gets a segment of its own,
 * drawn in the world of its first window and remembered under the view's number; a view of type 1
 * gets its window's rendering switch set instead, and nothing is remembered for it.
 */
#include "view/world/selection_frames.h"

#include <cmath>
#include <map>

#include "base/kit/fenestra_interface.h"
#include "base/kit/groups.h"
#include "lineara/kept.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/windows/view_windows.h"

namespace {

std::map<int, lineara::Kept_c<dxksegment_s>> frames;  // by view

dxksegment_s* drawFrame(const double (&area)[4]) {
    constexpr int topmost = 1000, frameClass = -100;
    dxksegment_s* const frame = kit_dxs_beginsegment(topmost, frameClass, 0);
    if (!frame) return nullptr;
    // The insets are fractions of the shown area, so the frame has to be drawn anew when that
    // changes. For an area from 0, 0 to 400, 800, x is 1 and y is 2: left 0.5, right 398, bottom
    // 2, top 799.
    const double x = std::abs(area[2] - area[0]) / 400, y = std::abs(area[3] - area[1]) / 400;
    const double left = area[0] + x / 2, right = area[2] - 2 * x, bottom = area[1] + y, top = area[3] - y / 2;
    dxs_setsegmentdetectability(frame, 0);
    kit_dxg_setcolor(2);
    kit_dxg_setlinewidth(4);
    kit_dxg_setlinetype(1);
    kit_dxg_move(left, bottom);
    kit_dxg_line(right, bottom);
    kit_dxg_line(right, top);
    kit_dxg_line(left, top);
    kit_dxg_line(left, bottom);
    kit_dxg_setlinewidth(1);
    kit_dxs_endsegment();
    return frame;
}

}  // namespace

void wrld_draw_selection_frames() {
    for (const int view : applGetOpenViewIds()) wrld_draw_selection_frame(view, selt_is_object_selected(view, 0, 0));
}

void wrld_draw_selection_frame(int view, bool draw) {
    // The old frame goes before anything is decided about a new one. So draw = false simply
    // removes it, and repeated calls do not pile up frames.
    if (const auto old = frames.extract(view); old && old.mapped()) kit_dxs_deletesegment(old.mapped().Get(), 1);
    if (view < 1 || !applIsModelViewIndex(view) || !applIsViewOpen(view)) return;
    if (applGetViewType(view) == 1) return void(glSetWindowRenderingSwitch(view, draw));

    const std::string window = applGetViewFirstWindowName(view);
    double area[4];
    if (!draw || kit_daw_getworkareacoordinates(window.c_str(), area) != FNK_ERROR_OK) return;
    // The segment must begin in the world of this window. The former world is put back afterwards,
    // even when no segment came of it, because callers may be drawing elsewhere.
    dxkworld_s* const before = dxw_getcurrentworld();
    kit_daw_setcurrentworld(window.c_str());
    if (dxksegment_s* const frame = drawFrame(area)) frames[view] = frame;
    dxw_setcurrentworld(before);
}

void wrld_redraw_selection_frame(const char* workarea) {
    const int view = applGetViewNumberFromName(workarea);
    // A view without a remembered frame stays without one, and a change in a window other than its
    // first is ignored.
    if (frames.contains(view) && applGetViewFirstWindowName(view) == workarea) wrld_draw_selection_frame(view, true);
}

void wrld_remove_selection_frame(int view) { frames.erase(view); }
