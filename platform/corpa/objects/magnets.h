#pragma once

// Planes and construction lines that drag what lies on them or is bound to them by a distance.

#include <memory>
#include <unordered_set>
#include <vector>

#include "corpa/objects/former_places.h"
#include "corpa/objects/grid_bays.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/other_grids.h"
#include "corpa/records/grid.h"
#include "geometry/matrix_math.h"

namespace model::objects {

void LeaveBehind(const Ids_t&);  // these are not dragged by the next movement: they move by themselves
std::unordered_set<int> TakeLeftBehind();

// Planes and lines have moved since they were as in `before`. `moving`: objects that move by themselves.
// `formerArea`: of the planes' grid, when that has changed too.
void Drag(const std::vector<std::shared_ptr<const store::Record_s>>& before, const std::unordered_set<int>& moving,
          const geometry::Extrema_c& formerArea = {});
// The same where single lines of a magnetic grid may be among them: these take along what stands in the bays beside them.
void DragWithLines(std::vector<std::shared_ptr<const store::Record_s>> before, const std::unordered_set<int>& moving);
// On planes and lines: ends and corners of parts and loads, picked points of components. None of other objects.
std::vector<Vector_c> PointsThatLie(int id);
// What moves for it to be moved: itself, or the component that has made it at picked points. 0: its connection goes where its parts go.
int BearerOf(int id);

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
// These go with the whole grid, by so much. What reaches to another grid goes on ending there.
void MoveWithGrid(const Ids_t&, const Vector_c& by, const GridArea_s&, const std::unordered_set<int>& moving);
Ids_t HeldElsewhere(const Ids_t&, const Vector_c& by, const GridArea_s&);   // those of them that then don't move as a whole
void NoteUse(GridPlaces_t&, const Vector_c& direction, const GridArea_s&);  // by the parts that stand there
// Who has moved steel by hand types its places afterwards: a line that is bare counts as having been at the new one beside it that isn't.
void CatchUp(GridPlaces_t&, const GridPlaces_t& now, const Vector_c& direction, const GridArea_s&);

struct Ahead_s {                      // parts that are at the new lines already, as others have brought them there
    PointsOfParts_t places{};         // before; empty of new ones
    std::vector<Vector_c> settled{};  // directions in which all the rest has followed
};

// They move with the bays in which they stand. Answers what has moved.
std::unordered_set<int> DragBays(const BayShift_c&, const Vector_c& direction, const GridArea_s&, const TypedLines_s&,
                                 const std::unordered_set<int>& moving, const Ahead_s& = {});

void FollowGrid(const db_grid_s& before, const db_grid_s& now);  // a grid was changed: so are its planes, which drag what lies on them

}  // namespace model::objects
