#pragma once

// A stored grid as it was at some time, for what was made for it then.

#include <string>
#include <unordered_set>
#include <vector>

#include "corpa/objects/changes.h"
#include "corpa/objects/former_places.h"
#include "corpa/objects/grid_lines.h"

namespace model::objects {

struct GridThen_s {
    db_grid_s grid;
    std::vector<GridLine_s> lines;
    std::vector<db_plane_s> planes;
};
GridThen_s GridNow(const db_grid_s&);
GridThen_s GridWith(const db_grid_s&, std::vector<db_plane_s>);  // as it was in another model, say

// The plane of a line takes what has changed in its grid, and keeps what was set for it alone. A new one takes everything.
db_plane_s PlaneOf(const GridLine_s&, const db_grid_s&, const db_grid_s& before);

// What stood in it then goes to where its lines are now. `others` are there already. `placesThen`: of those that have moved since, as what
// ends at them has to go along; empty of those that are new.
void BringToGrid(const GridThen_s&, const std::unordered_set<int>& others, const PointsOfParts_t& placesThen);

void SetLines(db_grid_s&, int axis, const std::vector<double>& coordinates, const std::vector<std::string>& labels);  // its texts

// While it lives, grids change to bring the work of two users together: steel may have come to its new place before its line.
class BringTogether_c {
public:
    BringTogether_c();
    ~BringTogether_c();
    BringTogether_c(const BringTogether_c&) = delete;
    BringTogether_c& operator=(const BringTogether_c&) = delete;

    void Know(std::vector<GridLine_s>);  // which plane each line has that the next grid gets

private:
    const RunLater_c connections;
};

}  // namespace model::objects
