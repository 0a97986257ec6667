#pragma once

// Volume, surface and centre of gravity of parts that are nothing but a section along a line. Most parts of a frame are such, and need no
// solid.

#include "corpa/records/part.h"
#include "voluma/queries.h"

namespace model::objects {

bool isStraight(const db_part_s&);  // a section from one point to another, neither bent nor warped, cambered or shortened

// As GetMass of its solid under this mode word. False where only the solid can tell: for whatever is not straight, for sections that
// change, and for parts that are cut, drilled or chamfered.
bool GetPlainMass(int part, unsigned mode, solids::Mass_s&);

}  // namespace model::objects
