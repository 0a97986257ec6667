#pragma once

#include "corpa/objects/geometry.h"

namespace model::objects {

// Where equal sections end at each other they get a mitre. Any other end that lies in a part, or near it, is cut at the face that the axis
// meets first, or saddled onto a tube. Of two such ends the narrower one gives way, else that of the later part, and the other one goes on
// to its far side. Answers how many fittings were made.
int FitToEachOther(const Ids_t& parts);

}  // namespace model::objects
