#pragma once

// What a lorry carries as one piece.

#include <string>
#include <utility>
#include <vector>

#include "geometry/vector_math.h"

namespace model::objects {

struct Freight_s {  // a bar
    std::vector<Vector_c> line;
    std::string assembly;  // for which it is meant: its series of numbers
};
constexpr size_t MostFreight = 400;  // bars that are parted
using Touching_t = std::vector<std::pair<size_t, size_t>>;

// In which pieces do bars come that touch each other? Where a lorry can't carry all of them, they part where that takes the fewest joints.
// Answers a number for each bar; none where more than every third joint would be one of the site, or there are too many. What is narrow may
// be long.
std::vector<size_t> PiecesForLorry(const std::vector<Freight_s>&, const Touching_t&, bool mayBeLong);

}  // namespace model::objects
