#pragma once

// Walls and piers of concrete on which beams lie, as at the end of a gangway, get as high as these need in another storey.

#include <functional>
#include <unordered_map>
#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

// How far the heads go of those that end between two levels, with a plate and grout under their beams. `waysOf`: of the ends of a beam
std::unordered_map<int, double> WaysOfAbutments(const std::vector<Reach_s>& all,
                                                const std::function<std::vector<double>(const Reach_s&)>& waysOf);

}  // namespace model::objects
