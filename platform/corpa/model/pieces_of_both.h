#pragma once

// One has divided a part, and the other one has put something on it meanwhile, or changed it: each piece gets its share, as if one user had
// done both. Only for the sources of this folder.

#include <functional>
#include <map>
#include <set>
#include <vector>

#include "corpa/model/agreed.h"
#include "corpa/model/conflicts.h"
#include "corpa/objects/part_details.h"

namespace model {

struct Dividing_s {
    Ids_t pieces;                                        // that only the one who has divided knows
    std::function<bool(int id)> isOfOther;               // only the other one has made it
    objects::PartsThen_t parts, partsOfOther;            // as each of them has them
    objects::PartsThen_t before;                         // as both had them; null: nobody knows
    std::function<Agreed_s(int part)> versionOfDivider;  // with its attributes
    std::function<Agreed_s(int part)> versionOfOther;    // null: what both have changed is joined already, field by field
    std::function<bool(int part)> isPlacedByOther;       // he has moved or reshaped it
    std::function<bool(int part)> hasGoneWithLines;      // for him, and for nothing else: so will the pieces
    std::function<void(int id)> beforeChange;
};

struct Divided_s {
    Ids_t details;                                          // of the other one
    std::map<int, objects::PartThen_s> parts, partsBefore;  // as he would have them now, and both would have had them
};
Divided_s ShareWithPieces(const Dividing_s&, std::vector<Conflict_s>&);

void DropConflictsOfPlace(int part, std::vector<Conflict_s>&);  // both have got what they wanted

}  // namespace model
