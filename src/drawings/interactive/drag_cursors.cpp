#include "drawings/interactive/drag_cursors.h"

#include <utility>

#include "lineara/primitives.h"
#include "lineara/segments.h"
#include "plana/drawings.h"

namespace {

constexpr int sheet = 10;
constexpr double farAway = 1e7;

}  // namespace

void gruiDragCursors_c::Draw() {
    Erase();
    const drawings::ViewScope scope(sheet);
    crossHair = dxs_beginsegment(1000, 0, 0);
    if (!crossHair) return;
    dxs_setsegmentdetectability(crossHair, 0);
    drawings::Drawings_i::Get()->SetPen(7, 1, 1);
    dxg_move(point.x, -farAway);
    dxg_line(point.x, farAway);
    dxg_move(-farAway, point.y);
    dxg_line(farAway, point.y);
    dxs_endsegment();
}

void gruiDragCursors_c::Erase() {
    const drawings::ViewScope scope(sheet);
    if (crossHair) dxs_deletesegment(std::exchange(crossHair, nullptr), 1);
}
