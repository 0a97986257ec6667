#pragma once

#include <functional>

#include "corpa/records/object.h"
#include "geometry/plain.h"

namespace model::objects {

// Of these parts, the bars that end at others, or lie across them, where nothing holds them: whatever the reason, somebody has to be told.
Ids_t Unheld(const Ids_t& parts, const std::function<bool(int)>& mayCarry);
Ids_t UnheldPlates(const Ids_t& plates, const std::function<bool(int)>& mayCarry);  // with an edge or a face at such a bar
bool HangsOnOneEnd(int copy, int original);                                         // which is held at both
Ids_t HoldersOf(int part);                                                          // by connections, bolts and welds
bool IsHeldNear(int part, const Vector_c& place);  // by a connection, bolts or a weld, to whatever lies there

}  // namespace model::objects
