#include "fundora/pending_call.h"

#include <cstdint>
#include <mutex>
#include <set>
#include <string>
#include <utility>

#include "fundora/log.h"
#include "fundora/pending_watch.h"

namespace {
thread_local PendingWatch_c* innermostWatch = nullptr;
}

PendingWatch_c::PendingWatch_c(std::string_view name) : name(name), outer(std::exchange(innermostWatch, this)) {}
PendingWatch_c::~PendingWatch_c() { innermostWatch = outer; }

void pendingCall(const char* name) {
    for (PendingWatch_c* watch = innermostWatch; watch; watch = watch->outer) {
        watch->isReached |= watch->name == name;
        if (!watch->firstReached) watch->firstReached = name;
    }

    // Some are called for every object. Names are literals, so the address tells that one was here lately.
    thread_local const char* lately[251];
    if (std::exchange(lately[reinterpret_cast<uintptr_t>(name) % std::size(lately)], name) == name) return;

    static std::mutex lock;
    static std::set<std::string> seen;
    std::unique_lock guard(lock);
    const bool first = seen.insert(name).second;
    guard.unlock();
    if (first) logPrintf(1, "Not built yet: %s\n", name);
}
