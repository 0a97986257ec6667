#pragma once

// Loads go along with the parts on which they lie: when a roof is raised or gets another slope, so does its snow. Where it gets longer, the
// corners of the load go on with the ends of the parts that were there.

#include <map>
#include <unordered_set>

#include "corpa/objects/warmed_parts.h"
#include "corpa/records/object.h"
#include "corpa/store/journal.h"

namespace model::objects {

void NoteLoaded(const store::Change_s&);  // a part or its end, before it went elsewhere
bool HasNotedLoaded();
void ForgetLoaded();
void MoveLoadsAlong();  // once all others have followed. Leaves alone those that have changed by themselves

// The grid has moved them with their lines and levels. Where all went up or down alike on which a load lies, it does, too, and as a whole.
// `then`: the points of parts and loads before. `others`: they move by themselves.
void KeepLoadsOnFloors(const FormerPoints_t& then, const std::unordered_set<int>& others);

bool IsAnyLoadLeft();
std::map<int, Ids_t> TakeLeftLoads();  // those that ended with these parts, and don't any more; since the last time

}  // namespace model::objects
