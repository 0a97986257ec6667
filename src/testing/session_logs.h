#pragma once

// "log" is the session log, "err" the error log.

int qztMarkSessionLog(const char* log);
int qztSaveSessionLog(const char* log, const char* file);  // from the mark on
int qztDumpEnvironmentToLog();
int qztSetSelectionMode();
int qztTarvoExtendedCommand(const char* keyword, const char* const* arguments, int count);
