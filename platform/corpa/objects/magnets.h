#pragma once

// Planes and construction lines that drag what lies on them or is bound to them by a distance.

#include <memory>
#include <unordered_set>
#include <vector>

#include "corpa/objects/grid_bays.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/records/grid.h"

namespace model::objects {

void LeaveBehind(const Ids_t&);  // these are not dragged by the next movement: they move by themselves
std::unordered_set<int> TakeLeftBehind();

// Planes and lines have moved since they were as in `before`. `moving`: objects that move by themselves.
// `formerArea`: of the planes' grid, when that has changed too.
void Drag(const std::vector<std::shared_ptr<const store::Record_s>>& before, const std::unordered_set<int>& moving,
          const geometry::Extrema_c& formerArea = {});
// On planes and lines: ends and corners of parts and loads, picked points of components. None of other objects.
std::vector<Vector_c> PointsThatLie(int id);
// What moves for it to be moved: itself, or the component that has made it at picked points. 0: its connection goes where its parts go.
int BearerOf(int id);

// What a grid with all lines magnetic takes along when it moves as a whole.
Ids_t StandingIn(const db_grid_s&, const std::vector<GridLine_s>&);
void NoteUse(GridPlaces_t&, const Vector_c& direction, const geometry::Extrema_c& area);  // by the parts in the area

// Parts and loads in the area, with the bays of their grid in which they stand. Answers what has moved.
std::unordered_set<int> DragBays(const BayShift_c&, const Vector_c& direction, const geometry::Extrema_c& area,
                                 const std::unordered_set<int>& moving);

void FollowGrid(const db_grid_s& before, const db_grid_s& now);  // a grid was changed: so are its planes, which drag what lies on them

}  // namespace model::objects
