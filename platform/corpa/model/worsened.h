#pragma once

// Who has changed something is told what has become of the connections there. So is whoever gets it, by a read-in or an import. Only for
// the sources of this folder.

#include <map>

namespace model {

std::map<int, int> statesOfConnections();             // of all that stand here, by their ids
bool tellWorsened(const std::map<int, int>& before);  // with the report of the operation. False: there are none

}  // namespace model
