#include "corpa/records/common_part.h"

#include <array>
#include <atomic>
#include <typeinfo>

namespace model {

const db_object_s* CommonPart(const store::Record_s* record) {
    // By type: the class that was last seen under it, and in the lowest bit whether it is one of an object.
    static std::array<std::atomic<uintptr_t>, 1024> known;
    if (!record) return nullptr;
    const size_t type = static_cast<size_t>(record->type);
    const uintptr_t own = reinterpret_cast<uintptr_t>(&typeid(*record));
    if (type < known.size())
        if (const uintptr_t seen = known[type].load(std::memory_order_relaxed); (seen & ~uintptr_t(1)) == own)
            return seen & 1 ? static_cast<const db_object_s*>(record) : nullptr;
    const auto* object = dynamic_cast<const db_object_s*>(record);
    if (type < known.size()) known[type].store(own | (object != nullptr), std::memory_order_relaxed);
    return object;
}

}  // namespace model
