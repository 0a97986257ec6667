#pragma once

#include <set>

namespace model::objects {

// Walls, beams and floors of concrete that end at the side of another part of concrete, or flush with it, go on doing so where that has got
// thicker or thinner. Call it after MoveCutsAndBars.
void EndConcreteAtSides(const std::set<int>& changed);

}  // namespace model::objects
