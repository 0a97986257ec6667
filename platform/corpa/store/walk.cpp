/*
 * Requests the memory of many rows in two passes, objects first and then their records;
 * identifiers without a row are skipped.
 */
#include "corpa/store/walk.h"

#include "corpa/store/shared.h"

namespace model::store {

void FetchAhead(const Store_c& store, std::span<const int32_t> ids) {
    const Rows_s& rows = Shared_s::RowsOf(store);
    // No turn of a loop waits for another's memory.
    for (const int32_t id : ids)
        if (const Rows_s::Row_s* row = rows.Find(id)) __builtin_prefetch(row->object.get());
    // Reading an object yields its record's address; 4 lines of 64 bytes cover 256 bytes.
    for (const int32_t id : ids)
        if (const Rows_s::Row_s* row = rows.Find(id); row && row->object)
            for (size_t line = 0; line < 4; ++line)
                __builtin_prefetch(reinterpret_cast<const char*>(row->object->record.get()) + 64 * line);
}

}  // namespace model::store
