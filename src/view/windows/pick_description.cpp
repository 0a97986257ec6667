/*
 * Keeps one last pick as an event, replaced or cleared as a whole, and hands out copies of it.
 */
#include "fundora/text.h"
#include "view/windows/interaction.h"

static acmd_event_t lastPick;

int glSetPickDescription(int view, int window, int event, int points, double x1, double y1, double x2, double y2) {
    // Starting from an empty event keeps an earlier pick's coordinates out when fewer points come.
    lastPick = {};
    lastPick.type = event;
    lastPick.world = tools::FormatText("View_%02d", view);
    lastPick.workarea = tools::FormatText("View_%02d window_%d", view, window);
    if (points > 0) {
        lastPick.x = {x1};
        lastPick.y = {y1};
    }
    if (points > 1) {
        lastPick.x.push_back(x2);
        lastPick.y.push_back(y2);
    }
    return points;
}

void glClearPickDescription() { lastPick = {}; }

int glGetPickDescription(acmd_event_t& event) {
    event = lastPick;
    return 1;
}
