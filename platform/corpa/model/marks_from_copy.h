#pragma once

// A copy of this model is imported, and both have been numbered since. Marks are given once for both: one that was given there to what is
// as it was here, or was taken from here, comes along. Only for the sources of this folder.

#include <map>
#include <optional>
#include <string>
#include <unordered_set>

#include "corpa/model/events.h"
#include "corpa/model/transfer.h"
#include "corpa/store/store.h"

namespace model {

class MarksFromCopy_c {
public:
    MarksFromCopy_c(const store::Store_c& copy, const std::optional<Parting_s>& parting) : copy(copy), parting(parting) {}

    void NoteShaped(int id);  // changed here, before anything comes: the parts that it drills, cuts or ends, and their assemblies
    // `former`: as objects were here in whose place others have come.
    void Take(const Transfer_s& came, const std::map<int, std::string>& marksBefore, const std::map<int, store::Object_s>& former) const;

private:
    const store::Store_c& copy;
    const std::optional<Parting_s>& parting;
    std::unordered_set<int> shapedHere;  // what is numbered, and no longer as both had it
};

}  // namespace model
