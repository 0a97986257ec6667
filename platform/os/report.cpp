/*
 * Passes lines to one function shared by the whole process, or to standard error while none is
 * set.
 */
#include "os/report.h"

#include <cstdio>
#include <mutex>

namespace {

std::mutex lock;
std::function<void(std::string_view)>& reporter() {
    static auto& function = *new std::function<void(std::string_view)>;  // never destroyed: things are reported until the very end
    return function;
}

}  // namespace

void os::Report(std::string_view line) {
    std::unique_lock guard(lock);
    // Copied and called without the lock, so the function may itself call Report() or
    // SetReporter() without a deadlock.
    const auto report = reporter();
    guard.unlock();
    if (report)
        report(line);
    else
        std::fprintf(stderr, "%.*s\n", static_cast<int>(line.size()), line.data());
}

void os::SetReporter(std::function<void(std::string_view)> function) {
    const std::lock_guard guard(lock);
    reporter() = std::move(function);
}
