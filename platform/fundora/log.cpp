/*
 * Sends a logged text to standard output, to an external handler and, at level 2, to the error log
 * as well. Printing functions and assertions meet in emit, while files in the model folder and the
 * event trace are written apart from it. Settings and open files sit in one Log_s behind one
 * mutex; the message and assertion counters are atomic and need no lock. Callbacks are copied
 * under the mutex and called after it is released, so they may log themselves.
 */
#include "fundora/log.h"

#include <fcntl.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "fundora/assert_context.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "os/environment.h"
#include "os/path.h"
#include "os/report.h"

namespace {

struct FileCloser_s {
    void operator()(FILE* file) const { std::fclose(file); }
};
using File_t = std::unique_ptr<FILE, FileCloser_s>;

// The flush hands each line to the system at once, so it survives even when the process ends
// abruptly.
void writeAtOnce(FILE* file, std::string_view text) {
    std::fwrite(text.data(), 1, text.size(), file);
    std::fflush(file);
}

// It has no lock of its own: callers hold the one in Log_s.
class ErrorLog_c {  // made with its first line
public:
    void Begin(std::string_view newPath, bool closeEachTime) {
        file.reset();
        path = newPath;
        closeAfterEachWrite = closeEachTime;
    }
    void Write(std::string_view text) {
        // An empty path means that no error log is wanted, and the text is dropped.
        if (path.empty()) return;
        // Appending matters when the file is closed after each write: it is opened anew for each
        // line, and "w" would keep only the last. If opening fails, this line is lost here, but
        // the next one tries again.
        if (!file) file.reset(std::fopen(path.c_str(), "ae"));
        if (!file) return;
        writeAtOnce(file.get(), text);
        if (closeAfterEachWrite) file.reset();
    }

private:
    std::string path;
    bool closeAfterEachWrite = false;
    File_t file;
};

struct Log_s {
    std::mutex lock;  // for all that follows, and for writing
    std::string folder;
    bool flushImmediately = false;
    std::function<void(int, const char*)> handler;
    ErrorLog_c errors;
    std::string kitMessages;
    File_t events;
    std::function<void(std::string_view, std::string_view, int)> showAssert;
    std::function<std::string(std::string_view)> assertContext;
    std::function<void(const char*, int, const char*)> beforeExit;

    std::atomic<int64_t> messages = 0;
    std::atomic<int> asserts = 0, shownAsserts = 0;
};
Log_s& state() {  // never destroyed: things are logged until the very end
    static auto& theLog = *new Log_s;
    return theLog;
}

enum Sinks_e { Stream = 1, Handler = 2 };

// Counts the text once, writes it to the streams under the lock, then calls the handler without
// it.
void emit(int level, const std::string& text, int sinks, ToolFile_c* file = nullptr) {
    // One flag for each thread: a handler running in one thread doesn't keep lines of another from
    // reaching the handler.
    thread_local bool insideHandler = false;
    Log_s& log = state();
    ++log.messages;
    std::unique_lock guard(log.lock);
    if (file) tool_fwrite(text, file);
    // A line that a handler logs can't go back to the handler, so it goes to the stream whatever
    // its sinks say.
    if (sinks & Stream || insideHandler) {
        std::fwrite(text.data(), 1, text.size(), stdout);
        if (log.flushImmediately) std::fflush(stdout);
    }
    if (level == 2) log.errors.Write(text);
    if (!(sinks & Handler) || !log.handler || insideHandler) return;
    // The copy stays valid when another thread sets a new handler during the call.
    const auto handler = log.handler;
    // The mutex is not recursive: a handler that logs would wait for itself forever if it were
    // still held.
    guard.unlock();

    insideHandler = true;
    // Clears the flag also when the handler throws; otherwise this thread would never reach the
    // handler again.
    struct Leave_s {
        ~Leave_s() { insideHandler = false; }
    } leave;
    handler(level, text.c_str());
}

// Opens the file first, so a failure there leaves the stream untouched. The descriptor keeps its
// number, and whatever already prints to the stream goes on into the file.
bool redirect(FILE* stream, std::string_view path) {
    const int file = open(std::string(path).c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_APPEND | O_CLOEXEC, 0666);
    if (file < 0) return false;
    // What is still buffered belongs to the old target and has to leave before the descriptor
    // changes.
    std::fflush(stream);
    const bool done = dup2(file, fileno(stream)) >= 0;
    // The stream has its own duplicate by now; only the extra descriptor is closed.
    close(file);
    return done;
}

// Only below the model folder
std::string modelFile(std::string_view relativePath) {
    // Empty means refused. Two dots in a row are refused anywhere, even within a name such as
    // "a..log".
    const std::string folder = db_get_jobname().folder;
    const bool outside = relativePath.starts_with('/') || relativePath.find("..") != std::string_view::npos;
    return folder.empty() || relativePath.empty() || outside ? "" : tool_create_full_filename(folder, relativePath);
}

struct Clock_s {
    std::string text;
    std::chrono::steady_clock::time_point start;
};
// A stack for each thread, so a clock has to be stopped by the thread that started it.
thread_local std::vector<Clock_s> clocks;

}  // namespace

void logPrintf(int level, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    logger::Printf_ToStdOutAndExternal_VA(level, format, arguments);
    va_end(arguments);
}

void logText(int level, std::string_view text) { emit(level, std::string(text), Stream | Handler); }

bool logger::SetLogFile(std::string_view path) {
    // Set before the redirection, so reports come in as level 2 lines even if the file can't be
    // opened.
    os::SetReporter([](std::string_view line) { logText(2, std::string(line) + "\n"); });
    if (!redirect(stdout, path)) return false;
    const std::lock_guard guard(state().lock);
    // Made absolute now, so that a later change of the working directory doesn't move it.
    state().folder = tool_get_dir_from_filename(std::filesystem::absolute(path).string());
    return true;
}

std::string logger::GetLogFolder() {
    const std::lock_guard guard(state().lock);
    return state().folder.empty() ? os::KnownFolder(os::Folder_e::Temporary) : state().folder;
}

bool logger::SetErrorFile(std::string_view path) { return redirect(stderr, path); }

void logger::SetFlushImmediately(bool flush) {
    const std::lock_guard guard(state().lock);
    state().flushImmediately = flush;
}

void logger::Flush() {
    std::fflush(stdout);
    std::fflush(stderr);
}

void logger::SetExternalPrintHandler(std::function<void(int level, const char* text)> handler) {
    const std::lock_guard guard(state().lock);
    state().handler = std::move(handler);
}

void logger::Printf_ToStdOutAndExternal_VA(int level, const char* format, va_list arguments) {
    emit(level, tools::FormatTextVA(format, arguments), Stream | Handler);
}

// Goes past emit: the line is counted here, but reaches neither standard output nor the handler.
bool logger::LogPrintToFileInModelFolder(std::string_view relativePath, const char* format, ...) {
    const std::string path = modelFile(relativePath);
    if (path.empty()) return false;
    va_list arguments;
    va_start(arguments, format);
    const std::string text = tools::FormatTextVA(format, arguments);
    va_end(arguments);
    ++state().messages;
    tool_mkdir(tool_get_dir_from_filename(path));
    ToolFile_c* file = tool_fopen(path, "a");
    const bool written = file && tool_fwrite(text, file);
    // Closing comes first in the condition, so the file is closed even after a failed write.
    return tool_fclose(&file) && written;
}

bool logger::LogSplitLargeFile(std::string_view relativePath, size_t maxBytes) {
    const std::string path = modelFile(relativePath);
    // A missing file has size -1 and is left alone, and so is one of exactly maxBytes: with 1000,
    // renaming starts at 1001.
    if (path.empty() || tool_get_file_size(path) <= static_cast<int64_t>(maxBytes)) return false;
    int day, month, year, hour, minute, second;
    tools::get_current_date(day, month, year);
    tools::get_current_time(hour, minute, second);
    // Padding with zeros lets the names sort by time: 9:05:07 becomes "_090507".
    const std::string stamp = tools::FormatText("_%04d%02d%02d_%02d%02d%02d", year, month, day, hour, minute, second);
    const std::string part = toolStripExtension(path) + stamp + tools::GetFileNameExtension(path);
    return !tool_exist_file(part) && tool_rename_file(path, part);  // a second one within a second waits
}

int64_t logger::GetTotalMessageCount() { return state().messages; }

void logger::StartClock(std::string_view text) { clocks.push_back({std::string(text), std::chrono::steady_clock::now()}); }

void logger::StopClock() {
    // A stop without a start is ignored.
    if (clocks.empty()) return;
    const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - clocks.back().start;
    // The text is taken out before pop_back destroys the clock that holds it.
    const std::string text = std::move(clocks.back().text);
    clocks.pop_back();
    logPrintf(6, "%s: %.3f s\n", text.c_str(), passed.count());
}

int logger::KitMessagesToNUL(const char*) { return 1; }

int logger::KitMessagesToString(const char* text) {
    const std::lock_guard guard(state().lock);
    if (text) state().kitMessages += text;
    return 1;
}

std::string logger::TakeKitMessages() {
    const std::lock_guard guard(state().lock);
    // Taking and emptying happen under one lock, so no message that arrives in between is lost.
    return std::exchange(state().kitMessages, {});
}

bool events::RedirectEventLogToFile(std::string_view path) {
    // Opened before the lock is taken, so other threads needn't wait for the disk. If it fails,
    // the former trace is closed all the same and events go nowhere.
    FILE* const file = path.empty() ? nullptr : os::Fopen(path, "w");
    const std::lock_guard guard(state().lock);
    state().events.reset(file);
    return path.empty() || file;
}

void events::Log(std::string_view line) {
    const std::lock_guard guard(state().lock);
    if (state().events) writeAtOnce(state().events.get(), std::string(line) + (line.ends_with('\n') ? "" : "\n"));
}

void mainInitializeErrorLog(std::string_view path, bool closeAfterEachWrite) {
    const std::string full = path.empty() ? "" : std::filesystem::absolute(os::PathForWriting(path)).string();
    const std::lock_guard guard(state().lock);
    state().errors.Begin(full, closeAfterEachWrite);
}

void mainCloseErrorLog() { mainInitializeErrorLog({}, false); }

bool mainReportAssert(std::string_view text, std::string_view source, int line) {
    mainAssertLog(text, source, line);
    mainIncrementAssertCount();
    // The count already includes this assertion: with a maximum of 3, the first three are shown
    // and the fourth is only logged.
    if (mainGetAssertCount() > mainGetMaxAssertCount()) return false;
    std::unique_lock guard(state().lock);
    const auto show = state().showAssert;
    guard.unlock();
    if (show) show(text, source, line);
    return false;
}

void mainAssertLog(std::string_view text, std::string_view source, int line) {
    // Only the bare name is logged, without folder and extension.
    const std::string name = tools::GetFileName(toolStripExtension(source));
    std::unique_lock guard(state().lock);
    const auto tell = state().assertContext;
    // The context function runs unlocked, because it may log something itself.
    guard.unlock();
    const std::string context = tell ? tell(text) : "";
    logText(2, "Assertion failed: " + std::string(text) + ", " + name + " " + std::to_string(line) + context + "\n");
}

int mainIncrementAssertCount() { return ++state().asserts; }
int mainGetAssertCount() { return state().asserts; }
void mainSetMaxAssertCount(int count) { state().shownAsserts = count; }
int mainGetMaxAssertCount() { return state().shownAsserts; }

void mainSetAssertContext(std::function<std::string(std::string_view text)> tell) {
    const std::lock_guard guard(state().lock);
    state().assertContext = std::move(tell);
}

void mainSetAssertDisplay(std::function<void(std::string_view text, std::string_view source, int line)> show) {
    const std::lock_guard guard(state().lock);
    state().showAssert = std::move(show);
}

void dbv::SetAssertExitCallback(std::function<void(const char* file, int line, const char* message)> callback) {
    const std::lock_guard guard(state().lock);
    state().beforeExit = std::move(callback);
}

// Logs the assertion first, so the line is written whatever the callback does. This one is not
// added to the assertion count.
void dbv::FatalAssert(const char* file, int line, const char* message) {
    mainAssertLog(message, file, line);
    std::unique_lock guard(state().lock);
    // Taking the callback out makes it run once at most: a fatal assertion inside it finds none
    // and goes straight to the exit.
    const auto callback = std::exchange(state().beforeExit, {});
    guard.unlock();
    if (callback) callback(file, line, message);
    // _Exit runs no destructors or exit handlers and need not write out buffered streams, so they
    // are flushed here.
    logger::Flush();
    std::_Exit(3);
}
