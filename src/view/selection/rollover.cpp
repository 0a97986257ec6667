/*
 * Remembers the one object and piece that is lit, redraws when the pointer reaches another, and
 * then tells the listeners. The pair 0, 0 means that nothing is lit.
 */
#include "view/selection/rollover.h"

#include <utility>
#include <vector>

#include "corpa/records/types.h"
#include "view/dgl/extrema_boxes.h"
#include "view/selection/highlight_views.h"
#include "view/selection/selection_table.h"

namespace {

std::pair<int, int> shown;  // object and piece
std::vector<void (*)()> listeners;

void show(int id, int sub) {
    if (std::exchange(shown, {id, sub}) == std::pair(id, sub)) return;
    // Runs over a copy, so a listener may add another one meanwhile.
    for (const auto listener : std::vector(listeners)) listener();
}

void erase() {
    sel_clear_3d_pick_highlight();
    dglClearExtremaBoxes();
}

}  // namespace

int selt_rollover_highlight(int id, int sub, int type) {
    constexpr int pointedAt = 101, selectedAndPointedAt = 102;
    if (type == SEL_GRID || type == SEL_GRID_INSIDE || type == SEL_GRID_PLANE) {
        selt_clear_rollover();
        return 0;
    }
    // Reference models are drawn again even when the pointer stays on the same one.
    if (shown == std::pair(id, sub) && type != SEL_REFERENCE) return 0;
    if (shown.first) erase();
    sel_highlight_sub_object_3d(id, sub, type, type == SEL_POINT && selt_is_object_selected(id, sub, 0) ? selectedAndPointedAt : pointedAt);
    show(id, sub);
    return 1;
}

int selt_clear_rollover() {
    if (shown.first) erase();
    show(0, 0);
    return 1;
}

int selt_forget_rollover() {
    // Neither erases the highlight nor calls the listeners.
    shown = {};
    return 0;
}

void sel_add_preselection_listener(void (*function)()) { listeners.push_back(function); }
