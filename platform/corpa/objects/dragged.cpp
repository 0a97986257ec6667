/*
 * Keeps, for each object of the model database that changes while a NoteDragged_c lives, the
 * record before its first change and after its last one, until TakeDragged hands all of them over
 * and leaves the map empty. Nested noters share one flag: only the outermost listens.
 */
#include "corpa/objects/dragged.h"

#include <utility>

#include "corpa/objects/access.h"

namespace model::objects {

namespace {

std::map<int, Dragged_s> dragged;
bool isNoting = false;

}  // namespace

std::map<int, Dragged_s> TakeDragged() { return std::exchange(dragged, {}); }

bool IsGridDragging() { return isNoting; }

NoteDragged_c::NoteDragged_c() : isOutermost(!std::exchange(isNoting, true)) {
    if (isOutermost) store::Db(store::DB_MODEL).AddListener(this);
}

NoteDragged_c::~NoteDragged_c() {
    if (!isOutermost) return;
    store::Db(store::DB_MODEL).RemoveListener(this);
    isNoting = false;
}

void NoteDragged_c::OnChange(const store::Change_s& change) {
    if (change.db != store::DB_MODEL || !change.before || !change.after || change.before->record == change.after->record) return;
    const auto [known, isNew] = dragged.try_emplace(change.id, change.before->record, change.after->record);
    if (isNew) return;
    // Records A to B, then B to C become A to C.
    if (known->second.to != change.before->record) known->second.from = nullptr;
    known->second.to = change.after->record;
}

}  // namespace model::objects
