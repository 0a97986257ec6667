#pragma once

// Plates at the ends of steel members that lean both ways, as under a raking post. No view along the member shows how it stands on such a
// plate: a section square to that does. For the library's own sources.

#include <vector>

#include "plana/records/view.h"

namespace drawings {

std::vector<int> slantingPlatesAmong(const std::vector<int>& parts, const drCoordinateSystem_s& front);  // `parts`: the main one first
// 0: it is no such section. `lostPlate`: the member leans otherwise since it was made.
constexpr int lostPlate = -1;
int slantingPlateIn(const drView_s& section);

}  // namespace drawings
