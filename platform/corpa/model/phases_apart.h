#pragma once

// Phases that two who share a model have made under one number, each for objects of his own.

#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model {

// Before the phases of a packet come in: those made here since the baseline, which nobody else has yet, go on under free numbers, and their
// objects with them. Of one name they are the same phase. Answers the rows that have changed.
Ids_t MovePhasesApart(const store::Store_c& packet, int baselineStamp, std::vector<Conflict_s>& told);

}  // namespace model
