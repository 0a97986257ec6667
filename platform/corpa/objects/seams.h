#pragma once

// Where the seams of a weld run. Global coordinates.

#include <vector>

#include "corpa/objects/co_weld.h"

namespace model::objects {

// Seam 1 above, 2 below the line. A weld with a polygon has it as its one path; others run where the parts touch.
std::vector<WeldCrossSection_s> SeamOf(const db_weld_s&, int seam);

}  // namespace model::objects
