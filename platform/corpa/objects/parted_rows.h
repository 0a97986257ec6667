#pragma once

// Rows of bars that lay side by side in a part, or one behind the other, and after a change leave a strip of its concrete without any:
// whichever rule should have kept them together.

#include <set>

#include "corpa/records/object.h"

namespace model::objects {

void NoteRows(int part, const Ids_t& bars);  // before they follow. The first time in an operation counts
void ForgetRows();                           // of another model
std::set<int> TakePartedRows();              // since then. Forgets what was noted

}  // namespace model::objects
