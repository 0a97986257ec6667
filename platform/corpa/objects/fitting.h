#pragma once

#include <array>

#include "corpa/records/part.h"
#include "geometry/plain.h"

namespace model::objects {

// A fitting ends its part: the shorter side goes away, whichever way the points turn. The plane is global, and may be mirrored.
void TurnFitting(int part, std::array<Vector_c, 3>& plane);

Ids_t PlanesOf(int part);  // its fittings and line cuts
void CopyPlanes(int from, int to);

// Does it only take something away from another part? Then views do not show its planes.
inline bool IsCutter(const db_part_s& part) { return part.type == DB_ANTIMATERIAL || part.type == DB_WELD_CUT; }

}  // namespace model::objects
