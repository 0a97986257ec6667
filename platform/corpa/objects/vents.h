#pragma once

#include "corpa/records/object.h"

namespace model::objects {

// Tubes that are to be galvanised, as their finish or that of their assembly says, though welds close both their ends and no hole leads in:
// they burst in the zinc.
Ids_t ClosedTubesToGalvanise();

}  // namespace model::objects
