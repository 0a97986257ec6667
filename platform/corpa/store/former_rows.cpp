/*
 * Puts rows of one store back to their state before a list of changes, and restores them when the
 * object dies. The constructor walks the changes backwards, and the destructor walks what it saved
 * backwards again, so a row changed twice passes through its middle state both ways.
 */
#include "corpa/store/former_rows.h"

#include <ranges>

#include "corpa/store/shared.h"

namespace model::store {

namespace {

uint64_t last = 0;
bool isAlive = false;

void put(Store_c& store, int32_t id, int32_t type, std::shared_ptr<const Object_s> object) {
    Rows_s& all = Shared_s::RowsOf(store);
    all.Put(id, std::move(object));
    all.CountChange(id, type);  // what was worked out from it doesn't hold
}

}  // namespace

FormerRows_c::FormerRows_c(Store_c& store, std::span<const Change_s> changes) : store(store) {
    ++last;
    isAlive = true;
    for (const Change_s& change : changes | std::views::reverse) {
        if (change.db != store.Number()) continue;
        rows.push_back({change.id, change.type, Shared_s::RowsOf(store).Object(change.id)});
        // Sharing ownership with an empty pointer gives one that owns nothing, so `before` must
        // outlive this object.
        put(store, change.id, change.type, {std::shared_ptr<void>(), change.before});  // the step holds it
    }
}

FormerRows_c::~FormerRows_c() {
    for (Row_s& row : rows | std::views::reverse) put(store, row.id, row.type, std::move(row.now));
    isAlive = false;
}

uint64_t FormerRows_c::Number() { return isAlive ? last : 0; }

}  // namespace model::store
