/*
 * Tells which components have been worked on both here and in a file from others, and notes where
 * the ends of parts were before they moved. builtHere gathers components with pieces changed or
 * deleted since the agreed state; builtByBoth and builtWhereOthersLock each take a set of
 * components and answer those that the file touches too. Objects of the file are matched to those
 * of this model by guid, as ids may differ. The two noteEndsBefore start from different sources:
 * one from the agreed state, the other from rows handed in.
 */
#include "corpa/model/built_by_both.h"

#include <algorithm>
#include <array>
#include <memory>
#include <sstream>
#include <string>
#include <vector>

#include "corpa/model/agreed.h"
#include "corpa/model/back_to_agreed.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/dump.h"
#include "corpa/model/locks_of_others.h"
#include "corpa/model/lost_work.h"
#include "corpa/model/packet_files.h"
#include "corpa/model/read_in.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/fitting.h"
#include "corpa/objects/joined_ends.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"

namespace model {

std::set<int> builtHere() {  // connections whose pieces have changed
    std::set<int> components;
    // Takes outermost components alone: if the father itself has a father, nothing is added, and
    // the search doesn't climb further.
    const auto add = [&components](int father) {
        const store::Object_s* const component = db().Find(father);
        if (component && IsComponentType(component->type) && !component->father) components.insert(father);
    };
    for (const int id : db().Ids())
        if (const int father = db().Find(id)->father; father && isContentChangedHere(id)) add(father);
    // Deleted pieces are no longer among the ids, so their father is taken from the agreed state.
    // The copy as Deleted_t lives through the loop, whatever becomes of the temporary it is made
    // from.
    for (const auto& [id, guid] : BackToAgreed_c::Deleted_t(BackToAgreed_c().Deleted())) add(agreedOn(id)->father);
    return components;
}

// A component counts as soon as one of its pieces in the file is new, differs from the agreed
// state, or has been deleted there.
std::set<int> builtByBoth(const std::set<int>& ours, const store::Store_c& file) {
    if (ours.empty()) return ours;
    std::map<int, store::Guid_s> elsewhere = elsewhereIn(file);
    // An id the file only refers to is looked up in `elsewhere`; if it is unknown there too, a
    // default guid is entered and returned.
    const auto guidOf = [&](int foreign) {
        const store::Object_s* const row = file.Find(foreign);
        return row ? row->guid : elsewhere[foreign];
    };
    const auto nameThere = [&](int foreign) { return foreign ? guidOf(foreign).Text() : std::string(); };
    const auto nameHere = [](int own) { return db().Find(own) ? db().Find(own)->guid.Text() : std::string(); };
    // Writes a record as lines with references given as guids, so id 7 there and id 12 here
    // compare equal if they mean the same object. Numbers are dropped: renumbering is no change of
    // shape.
    const auto shapeOf = [](const store::Record_s& record, const NameOf_t& nameOf) {
        std::vector<std::string> all = fieldsAsText(record, nameOf);
        std::erase_if(all, [](const std::string& line) { return line.starts_with("number."); });
        return all;
    };
    std::set<int> components;
    for (const int foreign : file.Ids()) {
        const store::Object_s &row = *file.Find(foreign), *const component = row.father ? db().Find(guidOf(row.father)) : nullptr;
        if (!component || !ours.contains(component->id) || components.contains(component->id)) continue;
        const store::Object_s* const present = db().Find(row.guid);
        const Agreed_s* const agreed = present ? agreedOn(present->id) : nullptr;
        // The agreed record comes first, as the present one may hold our own changes, which would
        // look like changes of theirs. Without an agreed one the present record has to do.
        const std::shared_ptr<const store::Record_s> before = agreed ? agreed->record : present ? present->record : nullptr;
        if (!before || shapeOf(*before, nameHere) != shapeOf(*row.record, nameThere)) components.insert(component->id);
    }
    // Pairs of guid and type; the type is read just to get past it. Pieces that are gone here as
    // well add nothing.
    std::istringstream deleted(file.Extra("deleted"));
    int type = 0;
    for (std::string guid; deleted >> guid >> type;)
        if (const store::Object_s* const row = db().Find(store::Guid_s::Parse(guid)); row && ours.contains(row->father))
            components.insert(row->father);
    // What we have moved off its joint stays off it when the lines of others take both along.
    const bool hasGrid = std::ranges::any_of(file.Ids(), [&file](int one) { return file.Get<db_grid_s>(one) != nullptr; });
    if (hasGrid) std::erase_if(components, [](int component) { return objects::HasLetGo(component); });
    return components;
}

std::set<int> builtWhereOthersLock(const std::set<int>& ours, const store::Store_c& file) {
    // Grids still waiting go before those already read in.
    const auto& taken = (waiting().grids ? *waiting().grids : readIn().grids).taken;
    std::set<int> components;
    for (const int foreign : ours.empty() ? Ids_t() : file.Ids()) {
        const store::Object_s& row = *file.Find(foreign);
        // The lock is read from the file, but the points and referrers are those of our own part
        // with the same guid.
        const auto* const part = IsLocked(row) ? recordOf<db_part_s>(db().Find(row.guid)) : nullptr;
        const auto wasTakenAlong = [&](int id) { return taken.contains(id); };
        if (part && (wasTakenAlong(part->start) || wasTakenAlong(part->end)))
            std::ranges::copy_if(db().Referrers(part->id), std::inserter(components, components.end()),
                                 [&](int id) { return ours.contains(id); });
    }
    return components;
}

// Compares the ends of the parts this component refers to with where they were on the agreed
// state, and puts moved ones down in waiting().endsBefore.
void noteEndsBefore(int component) {
    for (const int id : referencesIn(db(), component)) {
        const auto* const part = db().Get<db_part_s>(id);
        if (!part || !part->start || !part->end) continue;
        // A point unchanged here, or without an agreed record, gives its present place and so
        // doesn't count as moved.
        const auto before = [](int point) {
            const Agreed_s* const agreed = isContentChangedHere(point) ? agreedOn(point) : nullptr;
            const auto* const was = agreed ? dynamic_cast<const db_point_s*>(agreed->record.get()) : nullptr;
            return was ? was->p : db().Get<db_point_s>(point)->p;
        };
        const std::array ends{before(part->start), before(part->end)};
        // One moved end is enough to note both. try_emplace keeps an earlier entry, so the oldest
        // places stay when this runs again for the same part.
        if (ends != std::array{db().Get<db_point_s>(part->start)->p, db().Get<db_point_s>(part->end)->p})
            waiting().endsBefore.try_emplace(id, ends);
    }
}

// `former` holds rows as they were before a change, by id. Parts are found through their points,
// and the set sees to it that a part with both ends moved is handled once.
void noteEndsBefore(const std::map<int, store::Object_s>& former) {
    // A point not in `former` hasn't changed, so its present place serves as the former one.
    const auto placeOf = [&former](int id) {
        const auto was = former.find(id);
        const auto* const point = recordOf<db_point_s>(was == former.end() ? db().Find(id) : &was->second);
        return point ? point->p : Vector_c{};
    };
    std::set<int> parts;
    for (const auto& [id, was] : former)
        if (recordOf<db_point_s>(&was)) std::ranges::copy(db().Referrers(id, DB_PART), std::inserter(parts, parts.end()));
    const objects::Quiet_c quiet;
    for (const int part : parts) {
        const auto* const record = db().Get<db_part_s>(part);
        if (!record->start || !record->end) continue;
        const std::array before{placeOf(record->start), placeOf(record->end)};
        // The planes follow the start point: if it went from x = 100 to 130, a cut point at 250
        // goes to 280. If just the end has moved, the shift is zero and they stay.
        const Vector_c by = db().Get<db_point_s>(record->start)->p - before[0];
        objects::NoteEndsBefore(part, before);
        for (const int plane : objects::PlanesOf(part)) {
            // Planes that belong to no component are left where they are.
            if (!isPieceOfComponent(*db().Find(plane))) continue;
            db_cut_s cut = *db().Get<db_cut_s>(plane);
            for (Vector_c& p : cut.p) p += by;
            db().Update(cut);
        }
    }
}

}  // namespace model
