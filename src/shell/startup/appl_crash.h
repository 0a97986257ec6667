#pragma once

// When the program fails: a trace in the crash log, and the program that QZ_EXTERNAL_EXCEPTION_HANDLER names, a command with up to three %d
// for process, start-up thread and code. It runs while the failing thread waits.

#include <string>

void applInstallCrashHandler();     // also empties the crash log of an earlier run
std::string applGetCrashLogName();  // beside the host program, where that can be written, else below the user's folders
std::string applGetProcessFileName();
