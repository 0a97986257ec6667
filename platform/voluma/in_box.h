#pragma once

#include "voluma/solid.h"

namespace solids {

// What of a solid lies in a box of that system: the solid itself when all does, null when nothing does. Quicker than a Boolean with the
// box, and sure where a side of the box runs through an edge or the axis of a bolt.
// `isTooHard`: null, though something may lie there. A body that runs into itself, as a wall in a ring does, can't always be cut.
Solid_t InBox(const Solid_t&, const geoTransformation_t& system, const geometry::Extrema_c&, bool* isTooHard = nullptr);

}  // namespace solids
