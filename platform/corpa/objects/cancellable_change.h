#pragma once

#include <cstddef>

namespace model {

// While one lives, the user can cancel a change of many objects ("fundora/cancel.h"), also while components run and views are told of it.
// The change then stops half done: whoever made this takes back what has changed.
class CancellableChange_c {
public:
    CancellableChange_c();
    ~CancellableChange_c();
    CancellableChange_c(const CancellableChange_c&) = delete;
    CancellableChange_c& operator=(const CancellableChange_c&) = delete;

    static bool IsCancelled(size_t done, size_t all);  // asked before each piece of work, whose progress it shows; false without one
    static bool IsCancelled();
};

}  // namespace model
