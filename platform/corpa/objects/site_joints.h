#pragma once

// What no lorry carries as one comes apart where bolts join its members end to end, as the halves of a long truss. What the workshop would
// weld to both sides there, such as a diagonal, is welded to one of them on site. So are the posts under the stringer of a stair, and the
// rails that lead from one flight to the next.

#include <set>

#include "corpa/records/connectors.h"

namespace model::objects {

void PartAtBolts(const std::set<int>& bolts);  // groups that are new, or of which a part belongs to another assembly than before
void PartAtWelds(const std::set<int>& parts);  // that have been welded anew
bool KeepOnSite(db_weld_s&);                   // one that its connection is about to build: between pieces that have come apart
void NoteOnSite(int weld);                     // which was kept there

}  // namespace model::objects
