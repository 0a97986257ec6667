#pragma once

// The sides of plans and elevations, and what lies beyond them. For the library's own sources.

#include <set>
#include <vector>

#include "plana/records.h"

namespace drawings {

// The box of a new view, which shows these objects. It has no limit on sides beyond which there are neither others nor grid, or nothing but
// ends of its own: what comes there later shows. Nor has it one above and below the building, where it holds all levels.
drBox_s openedAroundAll(const drView_s&, const std::vector<int>& shown);
std::set<int> partsShownIn(const drView_s&);                             // of the model
void noteCutParts(const drView_s&);                                      // as the user knows them
void tellCutOff(const drView_s&, const std::set<int>& shownBefore);      // what has moved or grown beyond its sides since then
std::set<int> beyondDepth(const drView_s&, const std::set<int>& parts);  // of those that it doesn't show: what it would if it were deeper

}  // namespace drawings
