#pragma once

#include <set>

#include "corpa/records/object.h"

namespace model::objects {

// Walls, beams and floors of concrete that end at the side of another part of concrete, or flush with it, go on doing so where that has got
// thicker or thinner, and so does what ends at them or flush with them. Beams and walls that lie flush along it go aside with it, also
// those of steel between two columns. Call it after MoveCutsAndBars.
void EndConcreteAtSides(const std::set<int>& changed);

Ids_t TakeStandingOut();  // those that have got thicker than what was flush with them at the edge of a floor

}  // namespace model::objects
