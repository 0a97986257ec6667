/*
 * Gives phases made here new numbers before a packet brings others in under the old ones. For a
 * phase of the packet, twinOf finds the row here that it would meet; if that one is new here and
 * has another name, it is renumbered, its objects changed since the baseline follow, and the move
 * is told as a conflict.
 */
#include "corpa/model/phases_apart.h"

#include <algorithm>
#include <utility>

#include "corpa/model/events.h"
#include "corpa/model/rows.h"
#include "corpa/model/transfer.h"
#include "corpa/records/service_records.h"
#include "fundora/text.h"

namespace model {

Ids_t MovePhasesApart(const store::Store_c& packet, int baselineStamp, std::vector<Conflict_s>& told) {
    Ids_t changed;
    int highest = 0;
    for (const store::Store_c* database : {&packet, static_cast<const store::Store_c*>(&db())})
        for (const int id : database->Ids(DB_PHASE)) highest = std::max(highest, database->Get<db_phase_c_tag>(id)->number);
    for (const int id : packet.Ids(DB_PHASE)) {
        const db_phase_c_tag& theirs = *packet.Get<db_phase_c_tag>(id);
        // A phase whose guid is found here is the same row, so there is nothing to move apart.
        const int twin = db().Find(packet.Find(id)->guid) ? 0 : twinOf(db(), theirs);
        if (!twin || !changedHereAfter(twin, baselineStamp) || highest > 999'999'998) continue;
        db_phase_c_tag ours = *db().Get<db_phase_c_tag>(twin);
        const store::Guid_s guid = db().Find(twin)->guid;
        // Listed as deleted also means that the others have had it.
        const bool isKnownThere = packet.Find(guid) || packet.Extra("deleted").find(guid.Text()) != std::string::npos;
        if (isKnownThere || tools::AsciiLower(ours.name) == tools::AsciiLower(theirs.name)) continue;

        // With 7 as the highest number in both stores, phase 4 becomes 8 and the next one to move
        // 9. "Phase 4" turns into "Phase 8"; a name of another form stays.
        const int before = std::exchange(ours.number, ++highest);
        if (ours.name == "Phase " + std::to_string(before)) ours.name = "Phase " + std::to_string(ours.number);
        db().Update(ours);
        changed.push_back(twin);
        for (const int object : db().Ids()) {
            const auto* record = recordOf<db_object_s>(db().Find(object));
            // Objects that haven't changed here since the baseline keep the old number, and so
            // fall to the phase of the packet.
            if (!record || record->phase != before || !changedHereAfter(object, baselineStamp)) continue;
            const std::shared_ptr<store::Record_s> copy = record->Clone();
            dynamic_cast<db_object_s&>(*copy).phase = ours.number;
            if (db().Update(*copy)) changed.push_back(object);
        }
        Conflict_s conflict = LostConflict(Conflict_s::Replaced, *db().Find(twin));
        conflict.fields = {{"phase", std::to_string(before), std::to_string(ours.number)}};
        told.push_back(std::move(conflict));
    }
    return changed;
}

}  // namespace model
