#pragma once

#include "corpa/store/store.h"

namespace model::store {

// Does the point only define a part or bolts? Nearly half of all objects do, and nobody ever sees one. Their rows and records need not come
// from memory for this.
bool IsDefiningPoint(const Store_c&, int32_t id);

}  // namespace model::store
