/*
 * Reports a fatal signal before the process ends. The handler writes a trace with plain system
 * calls, then wakes a helper thread that was started in advance and may do what a signal handler
 * must not: copy files and run the application's callback. The handler waits for its answer and
 * exits with 255. Uncaught exceptions take the same path, since onTerminate ends in abort, which
 * raises SIGABRT.
 */
#include "os/crash.h"

#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <semaphore.h>
#include <signal.h>
#include <ucontext.h>
#include <unistd.h>

#include <atomic>
#include <cstring>
#include <ctime>
#include <exception>
#include <filesystem>
#include <mutex>
#include <thread>
#include <vector>

#include "os/path.h"

namespace {

// What the handler needs is ready before anything fails: it may call only what is safe inside a signal.
struct Crash_s {
    std::function<void(int)> onCrash;
    std::string logFile;
    std::vector<std::string> files;
    std::mutex filesLock;
    sem_t wake;
    std::atomic<int> code = 0;
    std::atomic<bool> answered = false;
    std::atomic<pthread_t> helper = 0, failed = 0;
    struct sigaction before[NSIG];  // what handled each signal until now
    char stack[128 * 1024];
};
Crash_s& crash() {
    // Never deleted, so that a failure during the destructors of static objects still finds it.
    static auto& state = *new Crash_s;
    return state;
}

int codeOf(int signal) {
    switch (signal) {
        case SIGSEGV: return static_cast<int>(0xC0000005);
        case SIGFPE: return static_cast<int>(0xC0000094);
        case SIGILL: return static_cast<int>(0xC000001D);
        // SIGABRT, 6 on Linux, becomes 0xE0000006.
        default: return static_cast<int>(0xE0000000 + signal);
    }
}

void print(int file, const char* text) {
    if (write(file, text, std::strlen(text)) < 0) return;  // nobody left to tell
}
void printHex(int file, uintptr_t value) {
    char digits[2 * sizeof value + 3] = "0x";
    // The highest digit comes first, and leading zeros stay: with 8 bytes the shifts go from 60
    // down to 0.
    for (size_t i = 0; i < 2 * sizeof value; ++i) digits[i + 2] = "0123456789abcdef"[value >> 4 * (2 * sizeof value - 1 - i) & 15];
    print(file, digits);
}

void writeTrace(int signal, const void* address) {
    int file = open(crash().logFile.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0666);
    if (file < 0) file = 2;
    print(file, "Crash: signal ");
    // Always two digits, so signal 6 is written as 06.
    const char number[] = {static_cast<char>('0' + signal / 10), static_cast<char>('0' + signal % 10), 0};
    print(file, number);
    print(file, ", address ");
    printHex(file, reinterpret_cast<uintptr_t>(address));
    print(file, "\n");
    void* frames[64];
    backtrace_symbols_fd(frames, backtrace(frames, 64), file);
    if (file != 2) close(file);
}

const void* failedAt(const void* context) {
    const mcontext_t& machine = static_cast<const ucontext_t*>(context)->uc_mcontext;
#if defined(__x86_64__)
    return reinterpret_cast<const void*>(machine.gregs[REG_RIP]);
#else
    return reinterpret_cast<const void*>(machine.pc);
#endif
}

// A runtime that compiles programs while they run, such as that of .NET, makes exceptions of their faults. Such code lies in no library.
bool passOn(int signal, siginfo_t* info, void* context) {
    const struct sigaction& runtime = crash().before[signal];
    Dl_info library;
    // An address that dladdr finds in a library is a failure of compiled code and is handled here,
    // whatever the earlier handler would do.
    if (!(runtime.sa_flags & SA_SIGINFO) || !runtime.sa_sigaction || dladdr(failedAt(context), &library)) return false;
    runtime.sa_sigaction(signal, info, context);
    return true;
}

void handle(int signal, siginfo_t* info, void* context) {
    if (passOn(signal, info, context)) return;
    Crash_s& state = crash();
    if (state.helper == pthread_self()) _exit(255);  // the application's last call failed, too
    // The first thread to fail gets 0 back and goes on. Later ones wait until its _exit ends them
    // as well.
    if (const pthread_t first = state.failed.exchange(pthread_self())) {
        if (first == pthread_self()) _exit(255);  // the trace itself failed
        for (;;) pause();                         // another thread fails at the same time
    }
    writeTrace(signal, info->si_addr);
    state.code = codeOf(signal);
    sem_post(&state.wake);
    // 6,000 waits of 10 ms: after about a minute the process ends even if the callback hangs.
    for (int waited = 0; waited < 6000 && !state.answered; ++waited) {
        const timespec hundredth{0, 10'000'000};
        nanosleep(&hundredth, nullptr);
    }
    // Runs no destructors or atexit functions, which could fail again on damaged memory.
    _exit(255);
}

void help() {
    sigset_t others;  // user input like Ctrl+C goes to the threads that expect it
    sigfillset(&others);
    // These stay open so that a failure in this thread reaches handle, which ends the process at
    // once.
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigdelset(&others, signal);
    pthread_sigmask(SIG_SETMASK, &others, nullptr);
    Crash_s& state = crash();
    // Also set by InstallCrashHandler; whichever comes first, handle can recognise this thread.
    state.helper = pthread_self();
    // A signal can interrupt the wait without a post, so it is repeated.
    while (sem_wait(&state.wake) != 0) {
    }
    // The report comes first, so that it exists even if the callback fails.
    os::WriteCrashReport();
    if (state.onCrash) state.onCrash(state.code);
    state.answered = true;
}

void onTerminate() {
    if (const auto exception = std::current_exception()) try {
            // Throwing it again is the way to get at its type and message.
            std::rethrow_exception(exception);
        } catch (const std::exception& error) {
            std::fprintf(stderr, "Error: uncaught exception: %s\n", error.what());
        } catch (...) {
            std::fprintf(stderr, "Error: uncaught exception\n");
        }
    std::abort();
}

}  // namespace

void os::InstallCrashHandler(std::function<void(int code)> onCrash, std::string logFile) {
    Crash_s& state = crash();
    state.onCrash = std::move(onCrash);
    state.logFile = std::filesystem::absolute(PathForWriting(logFile)).string();
    // A second call replaces the callback and the log file, but starts no second helper.
    if (state.helper) return;
    sem_init(&state.wake, 0, 0);
    std::thread helper(help);
    state.helper = helper.native_handle();
    helper.detach();
    pthread_atfork(nullptr, nullptr, [] { crash().answered = true; });  // a copy of the process has no helper to wait for

    void* frame;
    backtrace(&frame, 1);                                     // loads what it needs now
    const stack_t stack{state.stack, 0, sizeof state.stack};  // a full stack is one of the reasons to fail
    // An alternate stack belongs to the calling thread. One that is already there, such as a
    // runtime's, is kept.
    if (stack_t known; sigaltstack(nullptr, &known) != 0 || known.ss_flags & SS_DISABLE) sigaltstack(&stack, nullptr);
    struct sigaction action = {};
    action.sa_sigaction = handle;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigaction(signal, &action, &state.before[signal]);
    std::set_terminate(onTerminate);
}

void os::AddCrashFile(std::string_view path) {
    const std::lock_guard guard(crash().filesLock);
    // Made absolute now, as the current directory may be another one at the time of the crash.
    crash().files.push_back(std::filesystem::absolute(NativePath(path)).string());
}

void os::ClearCrashFiles() {
    const std::lock_guard guard(crash().filesLock);
    crash().files.clear();
}

std::string os::WriteCrashReport() {
    Crash_s& state = crash();
    const std::unique_lock guard(state.filesLock, std::try_to_lock);  // it may have failed inside AddCrashFile
    // An empty answer means that no report was made.
    if (!guard || state.files.empty() || state.logFile.empty()) return {};
    char time[32];
    const std::time_t now = std::time(nullptr);
    std::tm local;
    std::strftime(time, sizeof time, ".%Y%m%d_%H%M%S", localtime_r(&now, &local));
    const std::filesystem::path folder = state.logFile + time;
    std::error_code failed;
    std::filesystem::create_directories(folder, failed);
    if (failed) return {};
    // Errors end up in `failed` and are passed over, so one missing file does not cost the others.
    // Of two files with the same name the later one remains.
    for (const std::string& file : state.files)
        std::filesystem::copy_file(file, folder / std::filesystem::path(file).filename(), std::filesystem::copy_options::overwrite_existing,
                                   failed);
    std::filesystem::copy_file(state.logFile, folder / std::filesystem::path(state.logFile).filename(), failed);
    return folder.string();
}
