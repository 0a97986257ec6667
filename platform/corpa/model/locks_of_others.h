#pragma once

// Who locks a part and writes that out keeps it as he has it. What somebody else has done to it without knowing yields: it is as all had
// agreed on, and he is told. Only for the sources of this folder.

#include <set>
#include <string>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/store/store.h"

namespace model {

// Before the packet comes in. Answers the objects that are as they were agreed on again, also those that had been deleted here.
std::set<int> YieldToLocks(const store::Store_c& packet, const NameOf_t&, std::vector<Conflict_s>& told);

bool WasLockedHere(const store::Object_s&);  // since then; a point with its part

}  // namespace model
