#pragma once

// What a user has bolted or welded to a part himself, and what stands in the air when that one has been deleted.

#include <span>
#include <vector>

#include "corpa/records/object.h"
#include "corpa/store/journal.h"

namespace model::objects {

void NoteLeftAlone(std::span<const store::Change_s>);  // of a commit
bool IsAnyLeftAlone();
std::vector<Ids_t> TakeLeftAlone();  // since the last time: what hangs together is one group

}  // namespace model::objects
