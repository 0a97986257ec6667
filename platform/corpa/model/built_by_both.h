#pragma once

// Connections that have been built both here and by others: which of them are to be built again, and where their parts stood before. Only
// for the sources of this folder.

#include <map>
#include <set>

#include "corpa/store/store.h"

namespace model {

std::set<int> builtHere();  // connections whose pieces have changed
// Those whose pieces the others have changed, too, and not only numbered.
std::set<int> builtByBoth(const std::set<int>& ours, const store::Store_c& file);
// Those at parts that others have locked while our lines took them along: these are back, and their plates belong there.
std::set<int> builtWhereOthersLock(const std::set<int>& ours, const store::Store_c& file);

// The parts of a connection that we have moved stood elsewhere when its pieces were made.
void noteEndsBefore(int component);
// Others have moved these parts, and lines that were moved here take them along next: their connections see both as one way, and where the
// parts are cut goes with them.
void noteEndsBefore(const std::map<int, store::Object_s>& former);

}  // namespace model
