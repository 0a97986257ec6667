#pragma once

// What one user has drawn and another one has got by a file, before they have read in each other's work: it stands twice in one place. Only
// for the sources of this folder.

#include <set>

#include "corpa/records/object.h"

namespace model {

// The drawn one stays, with all that hangs on the other. Answers what is gone.
std::set<int> LeaveDrawnOfBoth(const Ids_t& madeHere, const std::set<int>& madeThere);

}  // namespace model
