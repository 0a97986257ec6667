#pragma once

// Planes and construction lines that drag what lies on them or is bound to them by a distance.

#include <memory>
#include <unordered_set>
#include <vector>

#include "corpa/records/grid.h"
#include "geometry/plain.h"

namespace model::objects {

void LeaveBehind(const Ids_t&);  // these are not dragged by the next movement: they move by themselves
std::unordered_set<int> TakeLeftBehind();

// Planes and lines have moved since they were as in `before`. `moving`: objects that move by themselves.
// `formerArea`: of the planes' grid, when that has changed too.
void Drag(const std::vector<std::shared_ptr<const store::Record_s>>& before, const std::unordered_set<int>& moving,
          const geometry::Extrema_c& formerArea = {});
// The same where single lines of a magnetic grid may be among them: these take along what stands in the bays beside them.
void DragWithLines(std::vector<std::shared_ptr<const store::Record_s>> before, const std::unordered_set<int>& moving);

void FollowGrid(const db_grid_s& before, const db_grid_s& now);  // a grid was changed: so are its planes, which drag what lies on them

}  // namespace model::objects
