#pragma once

#include <set>

#include "corpa/records/object.h"

namespace model::objects {

// Notes whether a plate, a grating or a concrete floor lies on a beam where that connection holds it: its end plate must not stand above
// the beam then.
void NoteFloor(int connection);
void NoteOtherBelow(int splice);  // a column, a rafter or a diagonal, which leaves no room for its plates: also when it has moved

// Posts stand on the chequer plates that lie on their beam, and are bolted through them. Gratings are opened for them.
void NoteFloorsUnderPost(int connection);  // before it is built
bool StandsOnOtherFloors(int connection);  // than it was built for, as it was moved or copied without these

// Connections that were built for another floor than lies there, after these plates have come, changed or gone. What was made flush for a
// floor stays so without it.
Ids_t ConnectionsUnder(const std::set<int>& plates);

}  // namespace model::objects
