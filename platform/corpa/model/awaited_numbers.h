#pragma once

#include "corpa/records/object.h"

namespace model {

Ids_t GetMarkedForNumbering();  // by `MarkForNumbering`: the drawing command that waits for their numbers goes on after the next run
Ids_t WithChangedOfTheirMarks(const Ids_t&);  // and those that have changed, too: together they may keep a mark, one by one they can't

}  // namespace model
