#pragma once

// Records that are not in a store now, but may come back into it.

#include <filesystem>
#include <functional>

#include "corpa/store/store.h"

namespace model::store {

using RecordVisitor_t = std::function<void(const Record_s&)>;

void EachInSteps(const Store_c&, int32_t type, const RecordVisitor_t&);  // as undo and redo would put them back

// Of a file that isn't open. One that is damaged or no model has none, as it can't be opened either; false: it can't be read now.
bool EachInFile(const std::filesystem::path&, int32_t type, const RecordVisitor_t&);

}  // namespace model::store
