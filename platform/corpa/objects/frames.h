#pragma once

// What follows the lines of a grid when a bay gets another width:
// 1. What stands, such as walls, posts, stairs and machines, keeps its size and its distance from the nearest line. What touches each other
//    goes in one piece, as a stair with its landings or a shaft with its doors does.
// 2. What runs from a line to another one, to a concrete wall, or to a post close beside another line gets another length. It never moves
//    what it ends at.
// 3. Beams and posts that divide a bay go on doing so. For a roof only those lines count on which its rafters have a support.

#include <unordered_map>
#include <vector>

#include "corpa/objects/other_grids.h"
#include "corpa/objects/stairs.h"
#include "corpa/objects/trusses.h"

namespace model::objects {

struct ThingWays_s {  // how far they go
    std::unordered_map<int, double> whole;
    std::unordered_map<int, std::vector<double>> ofCorners;  // of floors, and of walls beside doors
};
ThingWays_s WaysOfThings(const std::vector<Reach_s>& all, const Vector_c& direction, const GridPlan_s&, BayShift_c&, const Stairs_c&,
                         const Trusses_c&);

}  // namespace model::objects
