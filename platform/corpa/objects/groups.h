#pragma once

// Objects that are locked together: whoever takes one takes all. The group number is an attribute of each member.

#include "corpa/records/object.h"

namespace model::objects {

void FollowGroups();               // from now on; once
Ids_t GroupOf(int id);             // ascending, with `id`; empty: in no group
bool SetGroup(int id, int group);  // 0: none

}  // namespace model::objects
