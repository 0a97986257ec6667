#pragma once

// On the lines of a grid no dimension tells that a column is gone or has come. So a view remembers what stood where: a cloud stands where
// something was, and what is new has its sign at its mark. For the library's own sources.

#include <set>

#include "plana/records/view.h"

namespace drawings {

void notePlaces(const drView_s&);  // as the user will know them
// What has changed since, and notes it. `knownParts`: that the drawing showed before
void signPlaces(const drView_s&, const std::set<int>& knownParts);
void forgetHiddenPlaces(const drView_s&);  // what the user no longer wants to see of it can't go from there
bool isPlaceSign(int graphic);             // such a cloud, not one that the user has drawn
int removePlaceSigns();                    // of the current drawing; how many

}  // namespace drawings
