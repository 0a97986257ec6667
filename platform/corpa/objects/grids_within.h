#pragma once

// A platform in a hall, on a grid of its own within that of the hall: their plans can't tell what belongs to whom. What stands in its
// extent, in all three directions, belongs to it, and so does all that this holds: the stair down to the floor of the hall, say, but not
// the roof above.

#include <map>
#include <vector>

#include "corpa/objects/other_grids.h"

namespace model::objects {

bool IsWithin(const GridPlan_s& inner, const GridPlan_s& outer);

// Of parts, loads and components: which of their points go with it. Not all do of what leads to the other ones. `isInHeight`: a beam of the
// platform that is bolted to a column of the hall goes up and down along that, but not sideways.
using PointsOfInner_t = std::map<int, std::vector<bool>>;
PointsOfInner_t WhatBelongsTo(const GridPlan_s& inner, const std::vector<GridPlan_s>& others, bool isInHeight);

}  // namespace model::objects
