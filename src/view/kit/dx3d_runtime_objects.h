#pragma once

// The small objects that the runtime service makes for the rendering kit. Their buffers come from that service, so they are tracked.

#include "lumora/services.h"

IDxString* dx3dCreateString();
IDxAutoVector* dx3dCreateVector(IDxAutoVectorCB*, int elementSize);  // null without a handler or a size
IDxOutputStream* dx3dCreateOutputStream();
IDxHiFreqTimer* dx3dCreateTimer(bool isReal);  // else the one timer that always reads 0
void dx3dDestroyObject(void* object);          // one of these; anything else is left alone
