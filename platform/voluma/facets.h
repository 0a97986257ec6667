#pragma once

// A round body is built with flat faces, and where the first of them lies tells only how the body was drawn. Who compares bodies turns them
// to where the rest of the shape suggests.

#include "voluma/builder.h"

namespace solids {

bool IsRound(const Body_s&);  // along a line or legs, with circles around one centre as its sections

// So that corners of the first section lie in this direction from its centre, and square to it. False: nothing to do. Only for round
// bodies.
bool TurnFacets(Body_s&, const Vector_c& toward);

// Square to the plane of the first bend, and of the last one as it is seen from the first leg. None for a straight body.
std::vector<Vector_c> BendDirections(const Body_s&);

}  // namespace solids
