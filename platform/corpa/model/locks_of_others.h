#pragma once

// Who locks a part keeps it as he has it, and with the next packet so do all who share the model. What somebody else has done to it without
// knowing yields: it is as all had agreed on, and he is told. Only for the sources of this folder.

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model {

// Before the packet comes in. Answers the objects that are as they were agreed on again, also those that had been deleted here.
std::set<int> YieldToLocks(const store::Store_c& packet, const NameOf_t&, std::vector<Conflict_s>& told);

bool WasLockedHere(const store::Object_s&);  // since then; a point with its part
bool IsLocked(const store::Object_s&);

// Of what an import has brought: holes and cuts in parts that are to stay as they are, with the connection that has made them.
std::set<int> OnHeldParts(const Ids_t& inserted, const std::function<bool(const store::Object_s& part)>& isHeld);

}  // namespace model
