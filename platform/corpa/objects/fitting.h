#pragma once

#include <array>

#include "geometry/plain.h"

namespace model::objects {

// A fitting ends its part: the shorter side goes away, whichever way the points turn. The plane is global, and may be mirrored.
void TurnFitting(int part, std::array<Vector_c, 3>& plane);

void CopyPlanes(int from, int to);  // fittings and line cuts, of one part or cut for another one

}  // namespace model::objects
