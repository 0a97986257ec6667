#pragma once

// A temperature load warms the parts whose middles lie in its box. Where these go on beyond its border, the border goes along.

#include <unordered_map>
#include <vector>

#include "corpa/records/load.h"

namespace model::objects {

using FormerPoints_t = std::unordered_map<int, std::vector<Vector_c>>;  // of parts that have changed

struct Warmed_s {
    std::vector<Vector_c> points;  // of the load
    Ids_t cold;                    // that have left it all the same, for else it would warm others
};
Warmed_s FollowWarmedParts(const db_load_s&, const FormerPoints_t&);

}  // namespace model::objects
