#pragma once

// What two users have made in one place, each in his own way: a beam with two profiles, a floor of two thicknesses. Both stay, and whoever
// reads in is told. Only for the sources of this folder.

#include <set>
#include <string>

#include "corpa/records/object.h"

namespace model {

void NoteMadeByBoth(const Ids_t& madeHere, const std::set<int>& madeByOthers, const std::string& writer);
void NoteBrought(const Ids_t&);  // by others, new or changed: it may stand where something else does
void TellMadeUnlike();           // once all that was noted is in its place

}  // namespace model
