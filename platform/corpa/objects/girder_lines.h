#pragma once

// Lines for the posts of a gate or a gable are none for the girders that pass over them without a support, nor for the purlins on these.

#include <deque>
#include <vector>

#include "corpa/objects/grid_bays.h"
#include "corpa/objects/stairs.h"

namespace model::objects {

// Gives girders and rafters the lines that count for them. `shifts`: keeps what these then point at; the first has all lines.
void GiveGirdersTheirLines(std::vector<Reach_s>& all, const Vector_c& direction, const Stairs_c&, std::deque<BayShift_c>& shifts);

}  // namespace model::objects
