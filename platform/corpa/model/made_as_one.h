#pragma once

// What two offices have made alike is one object, though each may name it by the GUID that the other one had given: their copies have
// crossed. Both remember by which GUIDs it goes. Only for the sources of this folder.

#include <utility>
#include <vector>

#include "corpa/store/store.h"

namespace model {

using SameObjects_t = std::vector<std::pair<store::Guid_s, store::Guid_s>>;
void RememberSame(const SameObjects_t&);

// Each object of the copy gets the GUID that it has here, with its points and its assembly, and if it is gone, its trace.
void TakeGuidsOfHere(store::Store_c& copy);

}  // namespace model
