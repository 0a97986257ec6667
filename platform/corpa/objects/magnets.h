#pragma once

// Planes and construction lines that drag what lies on them or is bound to them by a distance.

#include <unordered_set>

#include "corpa/records/grid.h"

namespace model::objects {

void LeaveBehind(const Ids_t&);  // these are not dragged by the next movement: they move by themselves
std::unordered_set<int> TakeLeftBehind();

// After the plane or line has moved. `moving`: objects that move by themselves.
// `formerArea`: of the plane's grid, when that has changed too.
void Drag(const store::Record_s& before, const store::Record_s& after, const std::unordered_set<int>& moving,
          const geometry::Extrema_c& formerArea = {});

void FollowGrid(const db_grid_s& before, const db_grid_s& now);  // a grid was changed: so are its planes, which drag what lies on them

}  // namespace model::objects
