#pragma once

// In a bay of another width, only what runs from line to line gets another length. All else keeps its size, and its distance from the
// nearest line; what touches each other goes in one piece, as a stair with its landings or a shaft with its doors does.

#include <unordered_map>
#include <vector>

#include "corpa/objects/other_grids.h"
#include "corpa/objects/stairs.h"

namespace model::objects {

struct ThingWays_s {  // how far they go
    std::unordered_map<int, double> whole;
    std::unordered_map<int, std::vector<double>> ofCorners;  // of floors, and of walls beside doors
};
ThingWays_s WaysOfThings(const std::vector<Reach_s>& all, const Vector_c& direction, const GridPlan_s&, BayShift_c&, const Stairs_c&);

}  // namespace model::objects
