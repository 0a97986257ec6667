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
    int piece = 0;         // in which it is welded already
};
constexpr size_t MostFreight = 400;  // bars that are parted
using Touching_t = std::vector<std::pair<size_t, size_t>>;

enum Load_e { FRAME = 0, RAILING, LADDER };  // a railing parts at its corners, too, and what is as narrow as a ladder may be long

bool FitsOnLorry(const Freight_s&);                              // alone
bool FitOnLorry(const std::vector<Freight_s>&, Load_e = FRAME);  // as one

// In which pieces do bars come that touch each other? Where a lorry can't carry all of them, they part where that takes the fewest joints.
// Answers a number for each bar; none where there are too many, or more than every third joint of what is no railing would be one of the
// site.
std::vector<size_t> PiecesForLorry(const std::vector<Freight_s>&, const Touching_t&, Load_e);

}  // namespace model::objects
