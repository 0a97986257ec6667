#pragma once

#include <vector>

#include "geometry/plain.h"

namespace model::objects {

// The corners of a joint through a part or pour, whose line the user has drawn. It goes into the picture, along `seen`, where that divides
// the concrete as it can be cast; else straight through it: a level line on a wall or column parts its lifts. Empty: it divides nothing.
// In the current system.
std::vector<Vector_c> BreakThrough(int concrete, const Vector_c& a, const Vector_c& b, const Vector_c& seen);

// Whether a level line that is drawn on a column or round wall, as on a tank, parts its lifts. From above it doesn't. In the current
// system.
bool PartsLifts(int concrete, const Vector_c& a, const Vector_c& b, const Vector_c& look);

}  // namespace model::objects
