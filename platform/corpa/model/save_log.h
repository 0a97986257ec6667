#pragma once

// A line for each save, beside the model: when, who, which version, and the user's comment. Only for the sources of this folder.

#include <cstdint>
#include <string>

namespace model {

void appendSaveLog(const std::string& path);  // of the database

// Who changed something at this time (seconds since 1970): the next one to save, or the user whose changes wait for a save. Empty: nobody
// knows. Changes of shared models may have come in packets.
std::string userOfChangeAt(int64_t moment);

}  // namespace model
