#pragma once

#include "corpa/objects/grid_lines.h"

namespace model {

// Where the planes of a grid meet the XY plane of a system: its axes in a plan, axes and levels in an elevation. Each line is as long as
// the grid is wide there, with its own extensions. The grid, the system and the lines are global.
std::vector<GridLine_s> GetGridLinesInPlane(const db_grid_s&, const geoTransformation_t& plane);

}  // namespace model
