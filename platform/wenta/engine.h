#pragma once

// What the factory makes. For the engine's own sources.

#include "wenta/manager.h"
#include "wenta/output.h"

namespace Wenta {

DtManager* MakeManager();
void DeleteManager(DtManager*);
DtOutput* MakeOutput();
void DeleteOutput(DtOutput*);

}  // namespace Wenta
