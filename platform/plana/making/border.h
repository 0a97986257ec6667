#pragma once

// The sides of plans and elevations, and what lies beyond them. For the library's own sources.

#include <set>

#include "plana/records.h"

namespace drawings {

// The box of a view that is new, without a limit on sides beyond which there are neither objects nor grid: what comes there later shows
drBox_s openedAroundAll(const drView_s&);
std::set<int> partsShownIn(const drView_s&);                         // of the model
void noteCutParts(const drView_s&);                                  // as the user knows them
void tellCutOff(const drView_s&, const std::set<int>& shownBefore);  // what has moved or grown beyond its sides since then

}  // namespace drawings
