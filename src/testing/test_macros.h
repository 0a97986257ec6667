#pragma once

// Macros of test runs. They run as the user's own, one step at a time; nothing here waits for their end unless it is told to.
// QZT_EXTENSIVE_MACRO_LOGGING and QZT_LOG_MACRO_TIMES, read once, log their beginning, end and processor time.

#include <string>
#include <vector>

int qztRunMacro(const char* path);                             // 0
void qztStartMacro(const char* path, bool asCopy, bool wait);  // a copy may be edited meanwhile
int qztMacroRunning();                                         // logs the end when it is asked after it

// A macro reads its parameters by param(1), param(2) …
void qztRunMacroWithParams(const std::string& path, const std::vector<std::string>& parameters, bool asCopy, bool wait);
int qztRunParametricMacro(const char* lines);  // the path, then a parameter in each line. 0

// Each begins when the one before has ended, while the program is idle. 0
int qztRunMacroWithParameters(const char* jobs);  // "label;path;parameter;parameter,label;path"
int qztRunMacroInThread(const char* list,
                        int threaded);  // paths in lines, again and again until the program ends; `threaded` changes nothing
