#pragma once

// A model's folder may be copied by hand: mailed to another firm, say.

#include <string>
#include <vector>

#include "corpa/records/object.h"

namespace model {

bool IsCopied();  // the open model, since it was saved last. A folder that was only moved or renamed is the same one

// The other way round: somebody has had a copy for a while, and some of its parts still have the places or profiles that they have here. So
// it was saved after these got them. Which of all parts have others, or another name, since that save? It may have been a later one.
struct AsInCopy_s {
    int part;
    bool hasItsPlace, hasItsProfile;
};
Ids_t ChangedSinceCopied(const std::vector<AsInCopy_s>&, const Ids_t& all);

// ---- For the library's own sources

void storePlace(const std::string& folder);  // before a save

}  // namespace model
