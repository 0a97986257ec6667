#pragma once

// The list of a packet's files, written last. A packet that was cut off, or altered on its way, doesn't hold what its list says.

#include <string>

bool shrWritePacketContents(const std::string& folder);
bool shrIsWholePacket(const std::string& folder);  // files that came later, of plug-ins, are no matter
