/*
 * Keeps four switches as plain flags in memory, which the setters fill from an int, any non-zero
 * value meaning on.
 */
#include "view/selection/view_switches.h"

#include "fundora/process.h"
#include "view/mouse3d/pick_hits.h"
#include "view/selection/rollover.h"

namespace {

constexpr int altKey = 18;

bool highlightsRollover = true, selectsForPopup = true, selectsCrossing = false, turnsAroundPointer = false;  // as the menu begins

}  // namespace

bool sel_set_rollover_highlight(int on) {
    // Switching off also drops the present hits and rollover, so that nothing stays lit from
    // before.
    if (!on) {
        glClearPickHits();
        selt_clear_rollover();
    }
    highlightsRollover = on;
    return true;
}

// Alt is read at each call and leaves the switch alone, so highlighting returns when the key is
// released.
bool sel_rollover_highlight_active() { return highlightsRollover && !tools::getasynckeystate(altKey); }

bool sel_set_popup_select(int on) {
    selectsForPopup = on;
    return true;
}

bool sel_get_popup_select() { return selectsForPopup; }

void gl_set_crossing_selection(int on) { selectsCrossing = on; }
bool glCrossingSelectionOn() { return selectsCrossing; }

void gl_set_auto_rotation_center(int on) { turnsAroundPointer = on; }
bool glAutoRotationCentreOn() { return turnsAroundPointer; }
