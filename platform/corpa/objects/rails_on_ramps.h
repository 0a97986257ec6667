#pragma once

// Railings of ramps in another storey. They stay as high above the ramp as they are, whatever level their rails reach.

#include <functional>
#include <unordered_map>
#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

// Answers how far each end of their posts and rails goes. `waysOf`: the same of all other parts
std::unordered_map<int, std::vector<double>> KeepRailsOnRamps(const std::vector<Reach_s>& all, const Stairs_c&,
                                                              const std::function<std::vector<double>(const Reach_s&)>& waysOf);

}  // namespace model::objects
