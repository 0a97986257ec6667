#pragma once

// The fast-table service that the rendering kit is given. With the memory check it knows where each table, index and cursor was made,
// refuses to drop or close what it does not know, and at its end reports and closes what is still open.

#include "lumora/services.h"

IDxTabraDb* dx3dCreateTabraService(bool checksMemory);
void dx3dStopTabraService(IDxTabraDb*);
