#pragma once

// A net under all changes, whichever rule has made them: members that nobody has touched, and that connections have made much longer all
// the same, or much shorter.

#include <map>
#include <span>

#include "corpa/store/journal.h"

namespace model::objects {

void NoteStretched(std::span<const store::Change_s>);  // of a commit
bool IsAnyStretched();
std::map<int, double> TakeStretched();  // members, and by how much they are longer; since the last time

}  // namespace model::objects
