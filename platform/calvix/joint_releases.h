#pragma once

// What the user has set on the Analysis page of connections, for the ends of the parts that they join. For the library's own sources.

#include <array>

#include "calvix/objects.h"

namespace analysis {

std::array<Restraint_s, 2> releasesByConnections(int part, const Vector_c& start, const Vector_c& end);  // of the part's axis

}  // namespace analysis
