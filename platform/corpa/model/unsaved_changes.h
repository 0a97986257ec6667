#pragma once

#include "corpa/store/quiet.h"

namespace model {

// What is written while one of these lives is not worth a question about saving: a model without unsaved changes has none afterwards.
class NoUnsavedChangesScope_c : store::QuietScope_c {
public:
    NoUnsavedChangesScope_c() : QuietScope_c(store::Db(store::DB_MODEL)) {}
};

}  // namespace model
