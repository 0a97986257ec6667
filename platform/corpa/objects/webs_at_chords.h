#pragma once

// Posts and diagonals of a truss go on ending at the nodes of a chord that is moved within the plane of the truss.

#include "corpa/objects/former_members.h"

namespace model::objects {

void KeepWebsAtChords(const FormerMembers_c&);  // after these have got another place, before connections run

}  // namespace model::objects
