#pragma once

#include <string>

#include "geometry/plain.h"

namespace model {

// Around all cross sections along a part, from the middle that it is placed by, with the ledges and lips that the profile's width leaves
// out: height along x, width along y. Kept until the catalog changes.
const geometry::Extrema_c& GetProfileBox(const std::string& profile);

}  // namespace model
