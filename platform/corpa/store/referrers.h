#pragma once

#include <span>

#include "corpa/store/store.h"

namespace model::store {

// The referrers of all these types, ascending, in one walk.
std::vector<int32_t> ReferrersOf(const Store_c&, int32_t id, std::span<const int32_t> types);

}  // namespace model::store
