#pragma once

// The reinforcement of a concrete part that is divided, and of two pieces that become one again.

#include "corpa/records/object.h"
#include "geometry/plain.h"

namespace model::objects {

// `reaching` over the joint between a part and the piece that was made behind it: each gets its own bars, covered there as at their other
// ends, though none stands out of the concrete there. In concrete that is cast in place they lap through the joint.
void ShareBars(const Ids_t& reaching, int id, int made, const Vector_c& on, const Vector_c& across);

bool AreDividedFromOne(int bars, int other);
int WholeOfDivided(int bars);  // that they were part of, and that may be whole again; 0: none, or it is gone

// The way back: of the bars on a part, those that have come from another piece go on where they were divided.
void JoinDividedBars(int part, const Ids_t& ofSecond);

}  // namespace model::objects
