/*
 * Draws the cross-hair of a drag as a temporary segment on the sheet, replacing the one before.
 */
#include "drawings/interactive/drag_cursors.h"

#include "base/kit/groups.h"
#include "plana/drawings.h"

namespace {

constexpr int sheet = 10;
constexpr double farAway = 1e7;

}  // namespace

void gruiDragCursors_c::Draw() {
    Erase();
    const drawings::ViewScope scope(sheet);
    dxksegment_s* const drawn = kit_dxs_beginsegment(1000, 0, 0);
    if (!drawn) return;
    crossHair = drawn;
    // The cross-hair lies under the mouse, so it must not be found by picks.
    dxs_setsegmentdetectability(drawn, 0);
    drawings::Drawings_i::Get()->SetPen(7, 1, 1);
    // Both lines run far past the point on either side, to cross the whole sheet.
    kit_dxg_move(point.x, -farAway);
    kit_dxg_line(point.x, farAway);
    kit_dxg_move(-farAway, point.y);
    kit_dxg_line(farAway, point.y);
    kit_dxs_endsegment();
}

void gruiDragCursors_c::Erase() {
    const drawings::ViewScope scope(sheet);
    if (dxksegment_s* const drawn = crossHair.Take()) kit_dxs_deletesegment(drawn, 1);
}
