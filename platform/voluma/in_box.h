#pragma once

#include "voluma/solid.h"

namespace solids {

// What of a solid lies in a box of that system: the solid itself when all does, null when nothing does. Quicker than a Boolean with the
// box, and sure where a side of the box runs through an edge or the axis of a bolt.
Solid_t InBox(const Solid_t&, const geoTransformation_t& system, const geometry::Extrema_c&);

}  // namespace solids
