#include "fundora/pending_call.h"

#include <cstdio>
#include <mutex>
#include <set>
#include <string>

void pendingCall(const char* name) {
    static std::mutex lock;
    static std::set<std::string> seen;
    const std::lock_guard guard(lock);
    if (seen.insert(name).second) std::printf("Not built yet: %s\n", name);
}
