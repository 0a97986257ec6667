#pragma once

// The signs of changes at marks, notes and dimensions of drawings that aren't open. For those of the open one see plana/commands.h.

#include <vector>

namespace drawings {

int RemoveChangeSymbolsIn(const std::vector<int>& drawings);  // how many had some

}  // namespace drawings
