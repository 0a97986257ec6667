#pragma once

// Changes to the open drawing that may still be refused.

#include "corpa/store/store.h"
#include "plana/records.h"

namespace drawings {

class Attempt_c {  // its end takes back what has changed in the drawing since, unless Keep was called
public:
    Attempt_c();
    ~Attempt_c();
    Attempt_c(const Attempt_c&) = delete;
    Attempt_c& operator=(const Attempt_c&) = delete;
    void Keep();

private:
    model::store::Store_c& store;
    const bool wasSaved;
    int mark;  // 0: kept
};

class Trial_c {  // the same for changes of its properties
public:
    explicit Trial_c(drDrawing_s& copy);  // gets texts of its own: changing them leaves the drawing's alone
    void Keep(drDrawing_s& old);          // what the drawing gives up for the copy

private:
    Attempt_c attempt;
};

}  // namespace drawings
