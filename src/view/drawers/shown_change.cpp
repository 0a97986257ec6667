#include "view/drawers/shown_change.h"

#include <algorithm>

namespace {

int changes = 0, takingBack = 0;  // alive
std::vector<int> shown;           // since the outermost change began

}  // namespace

drShownChange_c::drShownChange_c() { ++changes; }
drShownChange_c::~drShownChange_c() {
    if (--changes == 0) shown = {};
}

drTakingBack_c::drTakingBack_c() { ++takingBack; }
drTakingBack_c::~drTakingBack_c() { --takingBack; }

void drNoteShown(int object) {
    if (changes) shown.push_back(object);
}

std::optional<std::vector<int>> drObjectsToShowAgain() {
    if (!changes || !takingBack) return {};
    std::ranges::sort(shown);
    shown.erase(std::ranges::unique(shown).begin(), shown.end());
    return shown;
}
