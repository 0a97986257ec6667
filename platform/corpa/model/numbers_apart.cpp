#include "corpa/model/numbers_apart.h"

#include <algorithm>
#include <map>
#include <utility>

#include "corpa/model/events.h"
#include "corpa/model/rows.h"
#include "corpa/model/transfer.h"
#include "corpa/records/service_records.h"
#include "fundora/text.h"

namespace model {

namespace {

struct Apart_s {
    const store::Store_c& packet;
    const int baselineStamp;
    std::vector<Conflict_s>& told;
    Ids_t changed{};

    // Phases or lots. Answers the numbers that have changed, from before to now.
    template <class Record>
    std::map<int, int> Move(int type, const std::string& kind) {
        std::map<int, int> moved;
        int highest = 0;
        for (const store::Store_c* database : {&packet, static_cast<const store::Store_c*>(&db())})
            for (const int id : database->Ids(type)) highest = std::max(highest, database->Get<Record>(id)->number);
        for (const int id : packet.Ids(type)) {
            const Record& theirs = *packet.Get<Record>(id);
            const int twin = db().Find(packet.Find(id)->guid) ? 0 : twinOf(db(), theirs);
            if (!twin || !changedHereAfter(twin, baselineStamp) || highest > 999'999'998) continue;
            Record ours = *db().Get<Record>(twin);
            const store::Guid_s guid = db().Find(twin)->guid;
            const bool isKnownThere = packet.Find(guid) || packet.Extra("deleted").find(guid.Text()) != std::string::npos;
            if (isKnownThere || tools::AsciiLower(ours.name) == tools::AsciiLower(theirs.name)) continue;

            const int before = std::exchange(ours.number, ++highest);
            if (ours.name == kind + " " + std::to_string(before)) ours.name = kind + " " + std::to_string(ours.number);
            db().Update(ours);
            changed.push_back(twin);
            moved[before] = ours.number;
            Conflict_s conflict = LostConflict(Conflict_s::Replaced, *db().Find(twin));
            conflict.fields = {{tools::AsciiLower(kind), std::to_string(before), std::to_string(ours.number)}};
            told.push_back(std::move(conflict));
        }
        return moved;
    }
};

}  // namespace

Ids_t MoveNumbersApart(const store::Store_c& packet, int baselineStamp, std::vector<Conflict_s>& told) {
    Apart_s apart{packet, baselineStamp, told};
    apart.Move<db_lot_c_tag>(DB_LOT, "Lot");  // which objects know by its row
    const std::map<int, int> phases = apart.Move<db_phase_c_tag>(DB_PHASE, "Phase");
    for (const int id : phases.empty() ? Ids_t() : db().Ids()) {
        const auto* record = recordOf<db_object_s>(db().Find(id));
        const auto moved = record ? phases.find(record->phase) : phases.end();
        if (moved == phases.end() || !changedHereAfter(id, baselineStamp)) continue;
        const std::shared_ptr<store::Record_s> copy = record->Clone();
        dynamic_cast<db_object_s&>(*copy).phase = moved->second;
        if (db().Update(*copy)) apart.changed.push_back(id);
    }
    return std::move(apart.changed);
}

}  // namespace model
