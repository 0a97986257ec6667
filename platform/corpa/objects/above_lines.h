#pragma once

// A line of a grid takes along only what its posts reach: where a gallery gets wider, the roof high above it stays, with the gable posts
// that hold it.

#include <vector>

#include "corpa/objects/frames.h"
#include "corpa/objects/grid_bays.h"
#include "corpa/objects/stairs.h"

namespace model::objects {

// Unless an outer line moves, too
void LeaveWhatLiesAboveLines(const std::vector<Reach_s>& all, const Vector_c& direction, const BayShift_c& bays, ThingWays_s&);

}  // namespace model::objects
