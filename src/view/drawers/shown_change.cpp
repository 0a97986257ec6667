#include "view/drawers/shown_change.h"

#include <algorithm>

#include "view/drawers/put_off.h"
#include "view/libio/plot_buffer.h"

namespace {

int changes = 0, takingBack = 0;  // alive
std::vector<int> shown;           // since the outermost change began

}  // namespace

drShownChange_c::drShownChange_c() { ++changes; }
drShownChange_c::~drShownChange_c() {
    if (--changes) return;
    shown = {};
    drForgetPutOffBefore();
}

drTakingBack_c::drTakingBack_c() { ++takingBack; }
drTakingBack_c::~drTakingBack_c() { --takingBack; }

bool drIsChangeShown() { return changes > 0; }

void drNoteShown(int object) {
    if (changes) shown.push_back(object);
}

std::optional<std::vector<int>> drObjectsToShowAgain() {
    if (!changes || !takingBack) return {};
    PlotBufferFlush();  // what waits there may be an object to erase that is back again
    std::ranges::for_each(drPutOffAsBefore(), drNoteShown);
    std::ranges::sort(shown);
    shown.erase(std::ranges::unique(shown).begin(), shown.end());
    return shown;
}
