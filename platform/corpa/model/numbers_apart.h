#pragma once

// Phases and lots that two who share a model have made under one number, each for objects of his own.

#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model {

// Before those of a packet come in: what was made here since the baseline, and nobody else has yet, goes on under free numbers, and its
// objects with it. Of one name they are the same. Answers the rows that have changed.
Ids_t MoveNumbersApart(const store::Store_c& packet, int baselineStamp, std::vector<Conflict_s>& told);

}  // namespace model
