#pragma once

// The session logs of test runs, and commands by keyword. "log" is the session log, "err" the error log.

#include <string>

int qztMarkSessionLog(const char* log);
int qztSaveSessionLog(const char* log, const char* file);  // from the mark on; 1 when something was there and is written
int qztFlushAllLogs();
void qztFlushLogsWhenAsked();  // by QAT_ALWAYS_FLUSH_LOGS: around the work of a test, so that a crash leaves its last lines
int qztDumpEnvironmentToLog();

int qztSetSelectionMode();  // asks for the mask
int qztSetSelectionMask(const char* mask);

// 1 when the keyword is known: CLEAR_SESSION_LOG, SAVE_SESSION_LOG, LOG_ENTRY, ERRLOG_ENTRY, RUN_MACRO, RUN_PARAMETRIC_MACRO,
// DELETE_MESSAGE_DIALOG
int qztExtendedCommand(const char* keyword, const char* argument);
int qztTarvoExtendedCommand(const char* keyword, const char* const* arguments, int count);  // 0. The keywords stand in the source

struct qztOptionValues_t {  // the last ones that listeners of these commands have heard
    bool truth = false;
    int integer = 0;
    double number = 0;
    std::string text;
};
const qztOptionValues_t& qztGetOptionListenerValues();
