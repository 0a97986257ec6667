#pragma once

// What a read-in or an import takes of somebody's work is written in full beside the model, and the user is told. Only for the sources of
// this folder.

#include <functional>
#include <string>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/store/store.h"

namespace model {

std::string writtenInFull(const store::Object_s& lost);  // nothing vanishes unseen
// What was changed here and by others, too, as it was here. Without a trace of it nothing may be replaced.
bool keepConflicts(const std::string& conflicts);

bool isPieceOfComponent(const store::Object_s& row);
bool hasOwnValues(const store::Object_s& piece);

// A connection that is gone stands for what it has made. One that lives has made it anew, without what a user had changed on it. `goneWith`
// answers the father of an object that has gone with it, the object itself where that one can't be told, and null for a father that lives.
using GoneWith_t = std::function<const store::Object_s*(const store::Object_s&)>;
void tellLost(Conflict_s::What_e what, const store::Object_s& lost, const GoneWith_t& goneWith, std::vector<Conflict_s>& conflicts);

}  // namespace model
