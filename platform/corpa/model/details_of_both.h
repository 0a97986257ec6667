#pragma once

// Who puts a cut or bars on a part makes them for the part as he has it. When two have worked on one part, or on what belongs to it, all of
// that is first brought to the part as it is now, and only then held against each other: what differs is what somebody has done to it.
// Only for the sources of this folder.

#include <map>
#include <set>
#include <vector>

#include "corpa/model/agreed.h"
#include "corpa/model/conflicts.h"

namespace model {

struct Sides_s {                     // of a read-in
    std::map<int, Agreed_s> ours;    // what came has taken the place of
    std::map<int, Agreed_s> theirs;  // as it has come, where this user had changed it, too
    std::set<int> came;
    std::set<int> dragged;       // by lines, as they will be once more
    std::set<int> draggedThere;  // by lines of theirs
};

// `incoming` gets those of theirs that are no longer as they have come.
void BringToTheirParts(const Sides_s&, std::map<int, Agreed_s>& incoming, std::vector<Conflict_s>&);

}  // namespace model
