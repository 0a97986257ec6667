#pragma once

// Planes and construction lines that drag what lies on them or is bound to them by a distance.

#include <unordered_set>

#include "corpa/records/object.h"

namespace model::objects {

void LeaveBehind(const Ids_t&);  // these are not dragged by the next movement: they move by themselves
std::unordered_set<int> TakeLeftBehind();

// After the plane or line has moved. `moving`: objects that move by themselves.
void Drag(const store::Record_s& before, const store::Record_s& after, const std::unordered_set<int>& moving);

}  // namespace model::objects
