#pragma once

// Parts move with the bays and storeys of a grid in which they stand.

#include <unordered_set>
#include <vector>

#include "corpa/objects/former_places.h"
#include "corpa/objects/grid_bays.h"
#include "corpa/objects/parts_of_grids.h"

namespace model::objects {

struct Ahead_s {                      // parts that are at the new lines already, as others have brought them there
    PointsOfParts_t places{};         // before; empty of new ones
    std::vector<Vector_c> settled{};  // directions in which all the rest has followed
    // What stood in the grid before the first of several directions: else it would take along what its parts have come to touch. Empty: all
    std::unordered_set<int> standing{};
};

// Answers what has moved.
std::unordered_set<int> DragBays(const BayShift_c&, const Vector_c& direction, const GridArea_s&, const TypedLines_s&,
                                 const std::unordered_set<int>& moving, const Ahead_s& = {});

}  // namespace model::objects
