#pragma once

#include <set>

namespace model::objects {

// Where a floor or a beam of concrete gets thicker, walls and columns go on ending under it, and standing on it. Beams that hang under a
// floor, and footings, keep their depth and go along. Call it after MoveCutsAndBars.
void EndConcreteUnderFloors(const std::set<int>& changed);

}  // namespace model::objects
