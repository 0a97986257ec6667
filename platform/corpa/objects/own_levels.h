#pragma once

// A level pulls at what stands in a bay only if that has something on it: a gallery beside, or the floors of the next house in a row,
// don't.

#include <deque>
#include <vector>

#include "corpa/objects/grid_bays.h"
#include "corpa/objects/other_grids.h"
#include "corpa/objects/stairs.h"

namespace model::objects {

// Gives each part the levels that count where it stands. Answers these; they have to live as long as the parts are asked for them.
// `settled`: what has gone to the new levels already, or stays with those of another grid.
std::deque<BayShift_c> GiveOwnLevels(std::vector<Reach_s>& all, std::vector<Reach_s> settled, const GridPlan_s&, const BayShift_c& levels);

}  // namespace model::objects
