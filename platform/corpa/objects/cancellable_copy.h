#pragma once

namespace model {

// While one lives, the user can cancel copying ("fundora/cancel.h"). Copying then leaves its work half done: whoever made this takes back
// what has changed.
class CancellableCopy_c {
public:
    CancellableCopy_c();
    ~CancellableCopy_c();
    CancellableCopy_c(const CancellableCopy_c&) = delete;
    CancellableCopy_c& operator=(const CancellableCopy_c&) = delete;
};

}  // namespace model
