#pragma once

// Where the ground lies between two levels, its footings and the feet of the columns on them belong to the level above: a deeper cellar
// beside them changes nothing. And piles keep their tips when the lowest level goes up or down.

#include <vector>

#include "corpa/objects/touching.h"

namespace model::objects {

void KeepFootings(Ways_t&, const std::vector<Reach_s>& all);

}  // namespace model::objects
