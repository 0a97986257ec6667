#pragma once

// What is modelled, as against what the model keeps beside it: the drawing list, views and their windows.

#include <cstdint>
#include <utility>

#include "corpa/records/types.h"

namespace model::store {

class Store_c;

constexpr bool IsModelled(int type) {
    return type != DB_DRAWING && type != DB_DRAWING_LINK && type != DB_REVISION && type != DB_VIEW && type != DB_WINDOW;
}

// Raised with every change of what is modelled: the key for what is worked out from all of it, and kept while drawings are made.
uint64_t ModelledRevision(const Store_c&);

// Another one after each change of the file, also of its meta values: while it is the same, so is what was read from these.
std::pair<uint64_t, uint64_t> MomentOf(const Store_c&);

}  // namespace model::store
