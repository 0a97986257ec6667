#pragma once

// What happens when the program fails: a trace in the log, one last call to the application in a thread of its own, the end with code 255.
// The exit list does not run: on damaged memory it may hang or write damaged files.

#include <functional>
#include <string>
#include <string_view>

namespace os {

// Codes: 0xC0000005 bad address, 0xC0000094 division, 0xC000001D bad instruction, others 0xE0000000 + signal.
void InstallCrashHandler(std::function<void(int code)> onCrash, std::string logFile);

void AddCrashFile(std::string_view path);  // kept with the trace
void ClearCrashFiles();
std::string WriteCrashReport();  // a folder beside the log with copies of those files that exist; empty when it can't be written

}  // namespace os
