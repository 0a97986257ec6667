#pragma once

// Objects of the system for other programs.

// "regserver" or "unregserver" as the only argument: 2 when that was done and the start ends here. Any other start registers the server
// anew: 0, or -1 when it can't.
int RegistrationSwitches(int argc, const char* const* argv);
void ComServerExit();
int SetAnalysisCallbackMode(int mode);  // 1 normal, 2 while an import makes members; 1
