/*
 * Puts objects that this user has changed or deleted back to the state last agreed on. The
 * constructor gathers what was deleted here since the baseline; Put resets an object that is still
 * there, and Bring inserts a deleted one again, using up its entry in the map.
 */
#include "corpa/model/back_to_agreed.h"

#include <algorithm>
#include <memory>

#include "corpa/model/baseline.h"
#include "corpa/model/events.h"
#include "corpa/model/rows.h"
#include "corpa/records/service_records.h"

namespace model {

bool isContentChangedHere(int id) {
    const int stamp = stampsOf(id).content;
    return stamp > stampOfBaseline() && !isForeign(stamp);
}

bool bringBack(int id, const store::Guid_s& guid, const Agreed_s& as) {
    if (!db().Reserve(id)) return false;
    // A clone, as the agreed record is shared and const, while the id has to be set. The old guid
    // goes back on as well, so that the object keeps its identity.
    const std::shared_ptr<store::Record_s> record = as.record->Clone();
    record->id = id;
    db().Insert(*record, as.father);
    db().SetHeader(id, {.guid = guid});
    if (as.attributes) db().SetAttributes(id, *as.attributes);
    return true;
}

BackToAgreed_c::BackToAgreed_c() {
    for (const int id : db().Ids(DB_DELETED_TRACE)) {
        const auto& trace = *db().Get<db_deleted_s>(id);
        const bool isOurs = trace.stamp > stampOfBaseline() && !isForeign(trace.stamp);
        const Agreed_s* const before = isOurs && !db().Find(trace.object) ? agreedOn(trace.object) : nullptr;
        if (before && !before->isGoneForAll) deleted[trace.object] = store::Guid_s::Parse(trace.guid);
    }
}

void BackToAgreed_c::Put(int id) {
    const Agreed_s* const before = db().Find(id) && isContentChangedHere(id) ? agreedOn(id) : nullptr;
    if (!before) return;
    const std::shared_ptr<store::Record_s> record = before->record->Clone();
    record->id = id;
    db().Update(*record);
    // Without agreed attributes an empty set is written, which takes away those that were added
    // since.
    db().SetAttributes(id, before->attributes ? *before->attributes : store::Attributes_t());
    db().SetHeader(id, {.father = before->father});
}

void BackToAgreed_c::Bring(int id) {
    const auto found = deleted.find(id);
    if (found == deleted.end()) return;
    const store::Guid_s guid = found->second;
    // Goes before the recursion, so that objects that refer to each other don't call Bring without
    // end.
    deleted.erase(found);
    const Agreed_s& before = *agreedOn(id);
    for (const int one : referencesOf(*before.record)) Bring(one);
    if (!bringBack(id, guid, before)) return;
    // Runs over a copy, since each Bring erases from `deleted`. An entry that an inner call has
    // already brought is no longer found there, and the call for it returns at once.
    for (const auto& [other, its] : Deleted_t(deleted))
        if (agreedOn(other)->father == id || std::ranges::count(referencesOf(*agreedOn(other)->record), id)) Bring(other);
}

}  // namespace model
