#pragma once

// Folded plates, such as the steps of a stair, that lie between two beams.

#include <utility>
#include <vector>

#include "geometry/plain.h"

namespace model::objects {

// The bars at which the edges of a folded plate stand, and where: the workshop welds it to them as it lies.
std::vector<std::pair<int, Vector_c>> BarsAtEdges(int plate);
std::vector<std::pair<int, Vector_c>> BarsWhereItLies(int plate);  // likewise, also for the hoop of a cage

}  // namespace model::objects
