#pragma once

// What stands on the lines of another grid belongs to that one: it stays when the bays of this one get another size.

#include <array>
#include <vector>

#include "corpa/objects/grid_lines.h"

namespace model::objects {

struct GridPlan_s {  // its lines as seen from above
    geoTransformation_t axes;
    std::array<std::vector<double>, 2> at;  // along these
};
GridPlan_s PlanOf(const db_grid_s&, const std::vector<GridLine_s>&);

class OtherGrids_c {
public:
    explicit OtherGrids_c(int grid);
    bool Hold(const Vector_c&, const GridPlan_s& own) const;  // a magnetic one does, nearer to its lines than to those of the own one
    bool HoldAll(const std::vector<Vector_c>&, const GridPlan_s& own) const;  // also one that isn't magnetic

private:
    std::vector<GridPlan_s> magnetic, others;
};

}  // namespace model::objects
