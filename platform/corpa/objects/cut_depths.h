#pragma once

// Openings go through their part, and pockets into it, however thick it gets: cuts follow the faces through which they come.

#include <functional>
#include <vector>

#include "corpa/records/part.h"
#include "geometry/plain.h"

namespace model::objects {

using Corners_t = std::vector<Vector_c>;  // of a body that a straight piece of a part fits into

// One for each leg of a part; none for items. Its definition points stand, or stood, at `start` and `end`.
std::vector<Corners_t> PiecesOf(const db_part_s&, const Vector_c& start, const Vector_c& end);

Ids_t CuttersOf(int part);
void FollowFaces(const Ids_t& cutters, const std::vector<Corners_t>& before, const std::vector<Corners_t>& now);

}  // namespace model::objects
