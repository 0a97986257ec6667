#pragma once

// A model's folder may be copied by hand: mailed to another firm, say.

#include <string>
#include <unordered_map>
#include <vector>

#include "corpa/records/object.h"

namespace model {

bool IsCopied();  // the open model, since it was saved last. A folder that was only moved or renamed is the same one

// The other way round: somebody has had a copy for a while. It was saved when its parts were there, and after those that still have the
// same places or profiles in it got them here. It may have been a later save.
struct AsInCopy_s {
    int part;
    bool isSure;  // that it is the same one, and not only one with its number
    bool hasItsPlace, hasItsProfile;
};
struct CopiedSave_s {
    int commit = 0;     // the last one in it
    int firstFree = 0;  // from this number on, objects here and there are others
};
CopiedSave_s SaveOfCopy(const std::vector<AsInCopy_s>&);
CopiedSave_s SaveSince(int commit);                // the first one
Ids_t MovedSinceSaved(const Ids_t& all);           // those that a copy may have elsewhere
Ids_t ChangedSince(int commit, const Ids_t& all);  // which of them have another place, profile, name, grade or class
std::unordered_map<std::string, std::string> PartsDeletedSince(const CopiedSave_s&);  // their GUIDs, by these and by their numbers

// ---- For the library's own sources

void storePlace(const std::string& folder);  // before a save
CopiedSave_s lastSave();                     // its commit is 0 when there was none

}  // namespace model
