#pragma once

// Changes that are no work: where a view looks from, what a save notes about itself.

#include "corpa/store/store.h"

namespace model::store {

// What changes while it lives raises no question about saving: what was saved is saved, also when undo comes back to it.
class QuietScope_c {
public:
    explicit QuietScope_c(Store_c&);
    ~QuietScope_c();
    QuietScope_c(const QuietScope_c&) = delete;
    QuietScope_c& operator=(const QuietScope_c&) = delete;

private:
    Store_c& store;
    const uint64_t changes;
    const bool wasSaved;
};

void MarkUnsaved(Store_c&);  // what is saved with the model has changed, though nothing in the store has

}  // namespace model::store
