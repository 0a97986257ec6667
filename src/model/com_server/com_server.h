#pragma once

// Objects of the system for other programs: profiles for design programs, results and messages of analysis engines, the testing class.
// Clients talk as "comra/comra.h" tells.

// "regserver" or "unregserver" as the only argument: 2 when that was done and the start ends here. Any other start registers the server
// anew: 0, or -1 when it can't.
int RegistrationSwitches(int argc, const char* const* argv);
void ComServerExit();
