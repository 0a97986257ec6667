#pragma once

// An assembly belongs to one phase, that of its main part, whichever phase was the current one when something was welded to it. Bars are in
// the phase of their part until somebody puts them into another one.

#include "corpa/store/store.h"

namespace model {

int LeaderIn(const store::Store_c&, const store::Object_s&);  // whose phase the object has: the main part of its assembly, or itself
int PhaseIn(const store::Store_c&, const store::Object_s&);   // 0 none

}  // namespace model
