#pragma once

// Railings of ramps in another storey. They stay as high above the ramp as they are, whatever level their rails reach.

#include <functional>
#include <unordered_map>
#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

// Answers how far each end of their posts and rails goes. `waysOf`: the same of all other parts. `ofOthers`: railings on a bridge to
// another house that stand on its side
std::unordered_map<int, std::vector<double>> KeepRailsOnRamps(const std::vector<Reach_s>& all, const std::vector<Reach_s>& ofOthers,
                                                              const Stairs_c&,
                                                              const std::function<std::vector<double>(const Reach_s&)>& waysOf);

// On this bridge, or beside it, and not among the known ones
std::vector<Reach_s> OtherRailingsOn(const Reach_s& bridge, const std::unordered_map<int, const Reach_s*>& known);

}  // namespace model::objects
