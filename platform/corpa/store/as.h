#pragma once

// A record as one struct: null when it is of another one, as most are that are asked. Its type and its class tell at once; a cast would
// look through all of its bases, which is what large changes would spend their time on.

#include <algorithm>
#include <typeinfo>

#include "corpa/store/record.h"

namespace model::store {

template <class R>
const R* As(const Record_s* record) {
    if (!record || !std::ranges::count(R::storedTypes, record->type)) return nullptr;
    return &typeid(*record) == &typeid(R) ? static_cast<const R*>(record) : dynamic_cast<const R*>(record);
}
template <class R>
const R* As(const Record_s& record) {
    return As<R>(&record);
}
template <class R>
R* As(Record_s& record) {
    return const_cast<R*>(As<R>(&record));
}
inline const RawRecord_s* AsRaw(const Record_s& record) {
    return record.Types().empty() ? dynamic_cast<const RawRecord_s*>(&record) : nullptr;
}

}  // namespace model::store
