#pragma once

// The log files of the session, and where other libraries print.

const char* applGetLogFilePath(const char* extension);  // "log", "err": fixed by the first call
const char* applGetUserName();
int applSetUpLogger();  // 0
