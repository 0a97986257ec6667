#pragma once

// Which parts a part is joined to in all analysis models, as the user wants it. The lists stand in attributes of the parts (see
// "calvix/connectivity.h"); what one part says holds for both.

bool adConnOpenForPart(int part);
bool adConnConnectParts(int part, int other);  // true
bool adConnDisconnectParts(int part, int other);
