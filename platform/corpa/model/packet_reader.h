#pragma once

// Reads one file of a packet into the model: what comes, what goes, and what both have changed. Only for the sources of this folder.

#include <set>
#include <string>

#include "corpa/model/packet_files.h"
#include "corpa/store/store.h"

namespace model {

// `conflicts` gets what is replaced here, as it was; `touched` what has changed. False: the model has to be as it was.
bool ReadPacket(const Packet_s& packet, const store::Store_c& file, std::string& conflicts, std::set<int>& touched);

}  // namespace model
