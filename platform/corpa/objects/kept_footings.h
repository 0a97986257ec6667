#pragma once

// Where the ground lies between two levels, its footings and the feet of the columns on them belong to the level above: a deeper cellar
// beside them changes nothing. And piles keep their tips when the lowest level goes up or down.

#include <optional>
#include <vector>

#include "corpa/objects/touching.h"

namespace model::objects {

void KeepFootings(Ways_t&, const std::vector<Reach_s>& all);
std::optional<double> WayOfFootingNear(const Vector_c& foot, double near, const std::vector<Reach_s>& all);  // none: no such one is there

}  // namespace model::objects
