#pragma once

// Objects that a numbering run found, or made, up to date, until something changes that numbering looks at. So a run after one more part
// doesn't look at all the others again. Only for the sources of this folder.

#include "corpa/model/compare.h"

namespace model {

void settle(const Ids_t& objects, const Basis_s&);  // as they stand now
bool isSettled(int object, const Basis_s&);
void noteUpToDate(int object, const Basis_s&);  // a question has shown that its number still holds; the next run looks at it all the same
bool isKnownUpToDate(int object, const Basis_s&);
Ids_t takeSettled(Ids_t& objects, const Basis_s&);  // out of the list

}  // namespace model
