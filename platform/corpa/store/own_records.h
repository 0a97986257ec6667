#pragma once

// For whoever makes or changes thousands of rows: each record is stored as it was made, where Store_c makes a copy for itself. Nobody else
// may hold it.

#include "corpa/store/store.h"

namespace model::store {

int32_t InsertOwn(Store_c&, std::shared_ptr<Record_s>, int32_t father = 0, Attributes_t = {});  // as Insert, and then SetAttributes
bool UpdateOwn(Store_c&, std::shared_ptr<Record_s>);                                            // as Update

}  // namespace model::store
