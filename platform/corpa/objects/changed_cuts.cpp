/*
 * Finds the parts whose own cuts do something else after a commit than they did before it, and
 * keeps lists of them by model. NoteChangedCuts works out the kinds of cut per leg on the present
 * rows, then asks the same function about the former rows and compares the two. The small Note
 * functions take in doubts that other rules have, and TakeChangedCuts hands the lists over and
 * leaves them empty.
 */
#include "corpa/objects/changed_cuts.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/edge_cuts.h"
#include "corpa/records/part.h"
#include "corpa/store/as.h"
#include "corpa/store/former_rows.h"

namespace model::objects {

namespace {

struct Found_s {
    ChangedCuts_s cuts;
    std::set<int> combined;  // until the commit
};
ChangedCuts_s& found() { return perModel<Found_s>().cuts; }

Ids_t ownCutsOf(int part) {
    Ids_t cuts = CuttersOf(part);
    std::erase_if(cuts, [](int id) { return find(id)->father != 0; });
    return cuts;
}

// For each leg what its cuts do. Those of an end that was divided count there as before.
using Kinds_t = std::vector<std::multiset<Cut_e>>;

// A straight part gets one set per leg. A curved one gets a single set in which whatever a cut
// does to a piece counts as a notch, so the number of its pieces has no say in the comparison of
// sizes later.
Kinds_t kindsOf(int id) {
    const db_part_s& part = *read<db_part_s>(id);
    const std::vector<Piece_s> pieces = PiecesOf(part, pointAt(part.start), pointAt(part.end));
    Kinds_t kinds(part.radius == 0 ? pieces.size() : 1);
    for (const int cut : ownCutsOf(id)) {
        const std::vector<Cut_e> each = WhatItCuts(cut, pieces);
        for (size_t i = 0; i < each.size(); ++i)
            if (each[i] != Cut_e::Nothing) kinds[part.radius == 0 ? i : 0].insert(part.radius == 0 ? each[i] : Cut_e::Notch);
    }
    return kinds;
}

std::set<int> partsChangedBy(std::span<const store::Change_s> changes) {
    std::set<int> parts, others;
    for (const store::Change_s& change : changes) {
        if (change.db != store::DB_MODEL) continue;
        const bool isUpdated = change.kind == store::Change_s::Updated;
        if (isUpdated && change.before->record == change.after->record) continue;
        if (change.type == DB_PART) (isUpdated ? parts : others).insert(change.id);
        if (change.type == DB_POINT && isUpdated)
            for (const int id : db().Referrers(change.id, DB_PART)) parts.insert(id);
        if (change.type == DB_ANTIMATERIAL && change.kind == store::Change_s::Deleted)  // its user has taken it away
            others.insert(store::As<db_part_s>(*change.before->record)->part);
    }
    // A part that was inserted or deleted, or has lost a cut by deletion, drops out even if the
    // same commit has updated it too.
    std::erase_if(parts, [&](int id) { return others.contains(id) || !read<db_part_s>(id) || ownCutsOf(id).empty(); });
    return parts;
}

}  // namespace

void NoteChangedCuts(std::span<const store::Change_s> changes) {
    std::map<int, Kinds_t> now;
    const std::set<int> combined = std::exchange(perModel<Found_s>().combined, {});
    for (const int id : partsChangedBy(changes))
        if (!combined.contains(id)) now.emplace(id, kindsOf(id));
    if (now.empty()) return;
    // While this stands, reads give the rows as they were, so the present kinds have to be
    // collected before it.
    const store::FormerRows_c former(db(), changes);
    for (const auto& [id, kinds] : now) {
        const Kinds_t before = kindsOf(id);
        if (kinds == before || kinds.size() != before.size()) continue;
        const auto count = [](const Kinds_t& some) {
            size_t all = 0;
            for (const auto& ofLeg : some) all += ofLeg.size();
            return all;
        };
        // Fewer effects than before mean that a cut misses: two notches of which one is left give
        // 1 < 2. With as many or more, a kind or a leg has changed.
        addOnce(count(kinds) < count(before) ? found().missed : found().otherwise, id);
    }
}

void NoteCombined(int part) { perModel<Found_s>().combined.insert(part); }
void NoteUndecidedCut(int part) { addOnce(found().otherwise, part); }
void NoteHolesInDoubt(int plate) { addOnce(found().drilled, plate); }
void NoteRowOfHoles(int bar) { addOnce(found().inRows, bar); }
bool AreCutsChanged() {
    const auto& [missed, otherwise, drilled, inRows] = found();
    return !missed.empty() || !otherwise.empty() || !drilled.empty() || !inRows.empty();
}
ChangedCuts_s TakeChangedCuts() { return std::exchange(found(), {}); }

}  // namespace model::objects
