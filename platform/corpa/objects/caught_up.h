#pragma once

// What the steel that stands there tells about the lines of a grid that were typed.

#include "corpa/objects/grid_bays.h"
#include "corpa/objects/parts_of_grids.h"

namespace model::objects {

void NoteUse(GridPlaces_t&, const Vector_c& direction, const GridArea_s&);  // by the parts that stand there
// Who has moved steel by hand types its places afterwards: a line that is bare counts as having been at the new one beside it that isn't.
void CatchUp(GridPlaces_t&, const GridPlaces_t& now, const Vector_c& direction, const GridArea_s&);

}  // namespace model::objects
