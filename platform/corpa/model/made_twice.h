#pragma once

// What two users have made in one place at the same time, each without knowing of the other. Only for the sources of this folder.

#include <set>
#include <utility>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model {

Ids_t MadeHere();  // what nobody else has got from us yet

// The same bay, or the same bars, drawn by both: that is one object. The one here goes under the GUID that it has with the other user, of
// whom nothing has come yet.
void JoinMadeAlike(const Ids_t& madeHere, const store::Store_c& there, const NameOf_t& nameThere);

// And the same connections of these, with their pieces: what was drawn and numbered here stays what it is.
void JoinConnectionsMadeAlike(const Ids_t& madeHere, const store::Store_c& there, const NameOf_t& nameThere);

struct MadeTwice_s {
    std::vector<std::pair<int, int>> alike;  // connections of this user, and the same of the other one
    Ids_t idle;                              // of either: one of the other joins their parts
    std::vector<Conflict_s> conflicts;
};
MadeTwice_s FindMadeTwice(const Ids_t& madeHere, const std::set<int>& changedByOthers);
// Members of the one that stand where the other has joined those that met there.
std::vector<Conflict_s> FindMembersInJoints(const Ids_t& madeHere, const std::set<int>& changedByOthers);

}  // namespace model
