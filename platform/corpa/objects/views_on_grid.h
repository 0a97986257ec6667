#pragma once

// Views of the model that lie in a plane of the grid, as those do that were made for its lines.

#include <utility>
#include <vector>

#include "corpa/records/grid.h"

namespace model::objects {

class ViewsOnGrid_c {
public:
    ViewsOnGrid_c();      // made before the grid changes
    void Follow() const;  // they go with their planes, tell their labels, and hold all of the grid where they did so

private:
    std::vector<db_plane_s> planes;
    std::vector<std::pair<int, geometry::Extrema_c>> ends;  // of each grid
};

}  // namespace model::objects
