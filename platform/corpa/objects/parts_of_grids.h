#pragma once

// Which parts belong to a grid whose lines are all magnetic, and how they go with it as a whole.

#include <unordered_set>
#include <vector>

#include "corpa/objects/grid_lines.h"
#include "corpa/objects/other_grids.h"
#include "corpa/objects/stairs.h"
#include "corpa/records/grid.h"
#include "geometry/matrix_math.h"

namespace model::objects {

constexpr double Endless = 1e9;

struct GridArea_s {  // above and below the levels, too
    int grid = 0;
    geoTransformation_t axes;
    geometry::Extrema_c box;  // along them
    GridPlan_s plan;
    Vector_c Of(const Vector_c& p) const { return geometry::TransformDirection(axes.toLocal, p); }
};
GridArea_s AreaOf(const db_grid_s&, const std::vector<GridLine_s>&);

// Parts, loads and components that a grid with all lines magnetic takes along: those in its area, and what hangs on them outside. None that
// stand on another such grid.
Ids_t StandingIn(const GridArea_s&);
std::vector<Reach_s> ReachesIn(const GridArea_s&, const Vector_c& direction);

// These go with the whole grid, by so much. What reaches to another grid goes on ending there.
void MoveWithGrid(const Ids_t&, const Vector_c& by, const GridArea_s&, const std::unordered_set<int>& moving);
Ids_t HeldElsewhere(const Ids_t&, const Vector_c& by, const GridArea_s&);  // those of them that then don't move as a whole

}  // namespace model::objects
