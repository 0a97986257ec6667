#pragma once

// What stands on, hangs from or ends at another part goes on doing so when the bays and storeys of a grid get another size.

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "corpa/objects/grid_bays.h"
#include "corpa/objects/stairs.h"
#include "corpa/objects/trusses.h"

namespace model::objects {

using Ways_t = std::unordered_map<int, BayShift_c::Ends_s>;  // how far parts go along the axis of the grid, by their ids

// Deep beams go with the level under which they hang, and so do those that carry them. Ends of posts, braces and walls between two lines
// go with the part that they touch. `fixed`: stairs and railings, which know their way better. What
// proves to be none of these is taken out. Answers the beams that turn, as one end stays at a locked part: how far each end goes.
std::unordered_map<int, std::vector<double>> KeepTouching(Ways_t&, const std::vector<Reach_s>& all, const Vector_c& direction,
                                                          const Trusses_c&, std::unordered_set<int>& fixed);

}  // namespace model::objects
