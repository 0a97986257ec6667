#pragma once

// A handle that its keeper may outlive. A view that is closed or drawn anew takes its segments along, and the next ones get their
// addresses.

#include <cstdint>
#include <utility>

namespace lineara {

uint64_t NumberOf(const void* handle);  // each handle has its own, once and for all; 0: it has gone

template <class Handle>
class Kept_c {
public:
    Kept_c() = default;
    Kept_c(Handle* kept) : handle(kept), number(NumberOf(kept)) {}

    Handle* Get() const { return number && NumberOf(handle) == number ? handle : nullptr; }  // null: it has gone
    Handle* Take() { return std::exchange(*this, {}).Get(); }                                // and keeps it no longer
    explicit operator bool() const { return Get(); }

private:
    Handle* handle = nullptr;
    uint64_t number = 0;
};

}  // namespace lineara
