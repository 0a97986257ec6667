#pragma once

// Changes to the open drawing that may still be refused.

#include <optional>

#include "corpa/store/journal.h"
#include "plana/records.h"

namespace drawings {

class Trial_c {  // its end takes back what has changed in the drawing since, unless Keep was called
public:
    explicit Trial_c(drDrawing_s& copy);  // of the properties. It gets texts of its own: changing them leaves the drawing's alone
    ~Trial_c();
    Trial_c(const Trial_c&) = delete;
    Trial_c& operator=(const Trial_c&) = delete;
    void Keep(drDrawing_s& old);  // what the drawing gives up for the copy

private:
    const bool wasSaved;
    bool isKept = false;
    std::optional<model::store::SavePoint_c> start;
};

}  // namespace drawings
