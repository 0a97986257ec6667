#pragma once

// A copy of this model is imported. What one has put on a part follows what the other has done to it: moved it, made it longer or divided
// it. Only for the sources of this folder.

#include <map>
#include <optional>
#include <set>
#include <unordered_set>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/model/events.h"
#include "corpa/model/merge_fields.h"
#include "corpa/model/transfer.h"
#include "corpa/store/store.h"

namespace model {

struct WorkOfBoth_s {
    const store::Store_c& copy;
    const std::optional<Parting_s>& parting;
    const std::unordered_set<int>& changedHere;  // before anything came
    const std::unordered_set<store::Guid_s>& deletedHere;
    const std::set<int>& contested;             // changed there, too
    std::map<int, store::Object_s>& former;     // parts and points in whose place others have come
    const std::map<int, FieldMerge_c>& merges;  // objects that are partly as here, partly as there
    std::vector<Conflict_s>& conflicts;
};

// `areAllLeft`: to the lines of grids, which take along what is here when they are joined.
void BringDetailsToTheirParts(const WorkOfBoth_s&, const Transfer_s& came, bool areAllLeft);

}  // namespace model
