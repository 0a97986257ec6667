#pragma once

#include <string>

// The log files of the session, and where other libraries print.

const char* applGetLogFilePath(const char* extension);                    // "log", "err": fixed by the first call
void applSetLogFilePath(const char* extension, const std::string& path);  // when another session has the usual file
const char* applGetUserName();                                            // fit for file names
int applSetUpLogger();                                                    // 0
