#pragma once

// A walk over many objects with little work at each spends its time on waiting for memory, once the model outgrows the processor's cache.

#include <span>
#include <vector>

#include "corpa/store/store.h"

namespace model::store {

void FetchAhead(const Store_c& store, std::span<const int32_t> ids);  // some dozens at a time: their rows and records, all at once

template <class Look>
void Walk(const Store_c& store, const std::vector<int32_t>& ids, Look look) {
    constexpr size_t ahead = 32;
    for (size_t i = 0; i < ids.size(); ++i) {
        if (i % ahead == 0) FetchAhead(store, std::span(ids).subspan(i, std::min(ahead, ids.size() - i)));
        look(ids[i]);
    }
}

}  // namespace model::store
