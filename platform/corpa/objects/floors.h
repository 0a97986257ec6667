#pragma once

#include <set>

#include "corpa/records/object.h"

namespace model::objects {

// Notes whether a plate, a grating or a concrete floor lies on a beam where that connection holds it: its end plate must not stand above
// the beam then. What is laid there later counts when the user applies the connection's dialog anew.
void NoteFloor(int connection);

// Posts stand on the chequer plate that lies on their beam, and are bolted through it.
void NotePlateUnderPost(int connection);            // before it is built
Ids_t PostsToStandOn(const std::set<int>& plates);  // that are new, have changed or are gone: connections which were built otherwise

}  // namespace model::objects
