#pragma once

// Holes that a user has drilled in one bar keep their distance from its end where that moves, as vents of a diagonal do in another bay.

#include <functional>

#include "corpa/records/part.h"
#include "voluma/frame.h"

namespace model::objects {

bool HasOwnHoles(int part);
Ids_t HolesBetween(int part, const Vector_c& start, const Vector_c& end);  // were these its ends: groups farther from both than that
solids::PartFrame_s LineOf(const db_part_s&, const Vector_c& start, const Vector_c& end);  // along which it was drawn

// `stays`: it has been moved itself
void TakeHolesAlong(int part, const solids::PartFrame_s& before, const std::function<bool(int)>& stays);

}  // namespace model::objects
