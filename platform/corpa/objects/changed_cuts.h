#pragma once

// A net under all changes of parts, whichever rule has made them: what a user has cut out of one, and that has become something else. The
// cut misses it, or a notch is an opening now, an opening a notch, and what went from edge to edge ends before it.

#include <span>

#include "corpa/records/object.h"
#include "corpa/store/journal.h"

namespace model::objects {

struct ChangedCuts_s {
    Ids_t missed, otherwise;  // parts
    Ids_t drilled;            // plates whose holes lie between edges of which only some have moved
    Ids_t inRows;             // bars with a row of holes that has stayed even, not gone along with their end
};
void NoteChangedCuts(std::span<const store::Change_s>);  // of a commit
void NoteCombined(int part);                             // with another one: it has the cuts of both, where they were
void NoteUndecidedCut(int part);                         // its legs ask for different places
void NoteHolesInDoubt(int plate);
void NoteRowOfHoles(int bar);
bool AreCutsChanged();
ChangedCuts_s TakeChangedCuts();  // since the last time

}  // namespace model::objects
