#pragma once

#include <cstddef>

namespace model {

// While one lives, the user can cancel copying ("fundora/cancel.h"), also while the components of the copies run. Copying then leaves its
// work half done: whoever made this takes back what has changed.
class CancellableCopy_c {
public:
    CancellableCopy_c();
    ~CancellableCopy_c();
    CancellableCopy_c(const CancellableCopy_c&) = delete;
    CancellableCopy_c& operator=(const CancellableCopy_c&) = delete;

    static bool IsCancelled(size_t done, size_t all);  // asked before each piece of work, whose progress it shows; false without one
};

}  // namespace model
