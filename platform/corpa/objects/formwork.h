#pragma once

// Concrete between two lines of a grid: whoever sets its formwork measures whole millimetres, or sixteenths of an inch.

#include <vector>

#include "corpa/objects/grid_bays.h"
#include "corpa/objects/stairs.h"

namespace model::objects {

void SetOutFormwork(const std::vector<Reach_s>& all, BayShift_c&);

}  // namespace model::objects
