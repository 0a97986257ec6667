#pragma once

// Parts that were combined into one. Who has put bolts on the second of them doesn't know yet that it is gone: they belong to the whole.

#include <map>

#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model::objects {

// On the end of the whole that has moved for it, so that the part itself stays as it was for who changes its profile. GUIDs: first that of
// the point, as copies have the attribute, too.
constexpr const char* takenInAttribute = "__TakenIn";

void NoteTakenIn(int whole, bool isBehind, int part);  // before the part goes
std::map<store::Guid_s, int> Wholes();                 // by the parts that they have taken in
void HandOverTo(int whole, int part);                  // all that still hangs on the part, but for what lies under it: its assembly

}  // namespace model::objects
