#pragma once

// The session log and the counted assertions. Any thread may call what stands here.
// Levels: 1 information, 2 problem, 6 timing of long operations, 7 analysis log; none is suppressed.
// Texts carry their own line end and begin with "Error: " or "Warning: " for problems.

#include <cstdarg>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

class ToolFile_c;

void logPrintf(int level, const char* format, ...) __attribute__((format(printf, 2, 3)));  // a text from outside goes in as "%s"
void logText(int level, std::string_view text);                                            // a finished text, never read as a format

namespace logger {

// Standard output becomes the session log and standard error the error log, so that prints of any library land there.
// False leaves the stream as it was.
bool SetLogFile(std::string_view path);
bool SetErrorFile(std::string_view path);
std::string GetLogFolder();      // where the session log stands; the temporary folder before there is one
void SetFlushImmediately(bool);  // after each line; off at start
void Flush();

// One handler, called after the stream was written; an empty one detaches. Lines that it logs itself go to the stream only.
void SetExternalPrintHandler(std::function<void(int level, const char* text)>);

// To standard output and the handler, to a file and the handler, to all three. Without a file the rest gets the text all the same.
void Printf_ToStdOutAndExternal_VA(int level, const char* format, va_list) __attribute__((format(printf, 2, 0)));

// Appends to a file below the model folder, such as "logs/modelsharing.log". False without an open model or when it cannot be written.
bool LogPrintToFileInModelFolder(std::string_view relativePath, const char* format, ...) __attribute__((format(printf, 2, 3)));
// Renames that file to name_<yyyymmdd_hhmmss>.ext when it is larger; true when it did. The next line begins a new one.
bool LogSplitLargeFile(std::string_view relativePath, size_t maxBytes);

int64_t GetTotalMessageCount();  // lines logged so far, each once, whatever its sinks

void StartClock(std::string_view text);  // clocks nest
void StopClock();                        // logs the innermost one at level 6

// Display handlers for the dialog and graphics kits: drop the text, or collect it. Both answer 1.
int KitMessagesToNUL(const char* text);
int KitMessagesToString(const char* text);
std::string TakeKitMessages();  // what was collected; empties it

}  // namespace logger

namespace events {                                   // a trace of commands and kit events, silent until it is given a file
bool RedirectEventLogToFile(std::string_view path);  // an empty path ends it
void Log(std::string_view line);
}  // namespace events

// The error log of a model: every assertion and every line of level 2. The file is made with its first line, so its folder may not exist
// yet.
void mainInitializeErrorLog(std::string_view path, bool closeAfterEachWrite);  // closes the one before; an empty path: none
void mainCloseErrorLog();

// A broken expectation is logged and counted, and execution goes on: `if (!qzAssert(p, "p")) return 0;`
#define qzAssert(cond, text) ((cond) ? true : mainReportAssert(text, __FILE_NAME__, __LINE__))
bool mainReportAssert(std::string_view text, std::string_view source, int line);  // always false
void mainAssertLog(std::string_view text, std::string_view source, int line);     // only the log lines
int mainIncrementAssertCount();                                                   // the new count
int mainGetAssertCount();
void mainSetMaxAssertCount(int);  // how many are shown to the user; 0 at start
int mainGetMaxAssertCount();
void mainSetAssertDisplay(std::function<void(std::string_view text, std::string_view source, int line)>);

namespace dbv {  // a fatal fault of a database ends the process, with code 3
void SetAssertExitCallback(std::function<void(const char* file, int line, const char* message)>);  // called once, before the end
[[noreturn]] void FatalAssert(const char* file, int line, const char* message);
}  // namespace dbv
