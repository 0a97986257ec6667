#pragma once

// A line for each save, beside the model: when, who, which version, and the user's comment. Below it stands what was deleted since the save
// before, and by whom. Only for the sources of this folder.

#include <cstdint>
#include <span>
#include <string>

#include "corpa/store/store.h"

namespace model {

void noteDeletions(std::span<const store::Change_s>);  // of a commit
void appendSaveLog(const std::string& path);           // of the database

// Who changed something at this time (seconds since 1970): the next one to save, or the user whose changes wait for a save. Empty: nobody
// knows. Changes of shared models may have come in packets.
std::string userOfChangeAt(int64_t moment);

}  // namespace model
