#pragma once

#include <string_view>

// While one lives it notes whether its thread reaches the pending entry of this name (pending_call.h). The name must outlive it.
class PendingWatch_c {
public:
    explicit PendingWatch_c(std::string_view name);
    ~PendingWatch_c();
    PendingWatch_c(const PendingWatch_c&) = delete;
    PendingWatch_c& operator=(const PendingWatch_c&) = delete;

    const std::string_view name;
    bool isReached = false;
    const char* firstReached = nullptr;  // of any name
    PendingWatch_c* const outer;
};
