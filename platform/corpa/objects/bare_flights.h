#pragma once

// Stairs and ramps of which only the stringers or slabs are drawn, as the steps come later or with a component.

#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

struct BareFlight_s {
    int id = 0;  // of the stringer or slab
    Vector_c foot, head;
    double halfWidth = 0;
};

// Those that lead from one level to another by landings between them. Whoever rises from level to level at once needs no landing.
std::vector<BareFlight_s> BareFlightsAtLandings(const std::vector<Reach_s>& all);

}  // namespace model::objects
