#include "fundora/pending_call.h"

#include <mutex>
#include <set>
#include <string>

#include "fundora/log.h"

void pendingCall(const char* name) {
    static std::mutex lock;
    static std::set<std::string> seen;
    std::unique_lock guard(lock);
    const bool first = seen.insert(name).second;
    guard.unlock();
    if (first) logPrintf(1, "Not built yet: %s\n", name);
}
