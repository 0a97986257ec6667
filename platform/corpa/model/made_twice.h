#pragma once

// What two users have made in one place at the same time, each without knowing of the other. Only for the sources of this folder.

#include <set>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/records/object.h"

namespace model {

struct MadeTwice_s {
    Ids_t superfluous;  // connections of this user: the other one has made the same
    std::vector<Conflict_s> conflicts;
};

MadeTwice_s FindMadeTwice(const std::set<int>& changedByOthers);  // among what nobody else has got from us yet

}  // namespace model
