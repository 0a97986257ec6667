#pragma once

// Pockets, sumps and notches belong to the part out of which they are cut, and go with it when the bays and storeys of a grid get another
// size. So does what has been added to it. Doors and windows in a wall know their way better.

#include <functional>
#include <optional>
#include <vector>

#include "corpa/objects/touching.h"

namespace model::objects {

// `wayOf`: of parts. None: it turns, or goes on a stair. Answers the cuts that know their way now.
Ids_t KeepCuts(Ways_t&, const std::vector<Reach_s>& all, const Vector_c& direction,
               const std::function<std::optional<BayShift_c::Ends_s>(int)>& wayOf);

}  // namespace model::objects
