#pragma once

// The runtime service that the rendering kit is given: memory with its tracking, text output, reports of broken contracts, time.
// There is one in the process. Printed text goes to the output callback, and nowhere without one.

#include <string>

#include "lumora/services.h"

struct IMemoryHandler;

IDxCRT& dx3dRuntime();

// With the memory check, inspectors record every block. Without real timers, a timer always reads 0. A null handler keeps the old one.
IDxCRT& dx3dConfigureRuntime(bool checksMemory, bool hasTimers, IMemoryHandler*);
void dx3dReleaseRuntime();  // forgets inspectors

std::string dx3dFormatByteCount(double bytes);  // " 1.536 Kb"
