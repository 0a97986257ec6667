/*
 * Notes which parts have lost a neighbour that was bolted or welded to them by hand, and later
 * hands out what hangs in the air as groups. NoteLeftAlone reads the connectors of a commit as
 * they were before and keeps, per model, the largest volume that a surviving part has lost.
 * TakeLeftAlone empties that map and spreads from its parts to their holders.
 */
#include "corpa/objects/left_alone.h"

#include <algorithm>
#include <map>
#include <unordered_set>
#include <utility>

#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/unheld.h"
#include "corpa/records/connectors.h"
#include "corpa/store/as.h"
#include "corpa/store/former_rows.h"
#include "geometry/current_system.h"
#include "voluma/form.h"
#include "voluma/queries.h"

namespace model::objects {

namespace {

struct Hung_s {
    std::map<int, double> on;  // how large the largest was on which this part hung
};
std::map<int, double>& hung() { return perModel<Hung_s>().on; }

bool isThere(int part) { return typeOf(part) == DB_PART; }

double volumeOf(int part) {
    const solids::Like_s body = solids::FindLike(part);
    return body.solid ? solids::GetMass(body).volume : 0;
}

Ids_t joinedBy(const store::Object_s* connector) {  // by hand
    if (!connector || connector->father) return {};
    if (const auto* const weld = store::As<db_weld_s>(connector->record.get())) return {weld->main, weld->secondary};
    const auto* const bolts = store::As<db_bolt_s>(connector->record.get());
    return bolts ? bolts->parts : Ids_t();
}

bool isAnchored(int part) {
    return std::ranges::any_of(db().Referrers(part, DB_SCREW), [](int id) { return AreAnchors(*read<db_bolt_s>(id)); });
}

// Small things hang on large ones: a column without its plate still stands, and so does a frame without its slab.
Ids_t inTheAirWith(int part, double largest) {
    constexpr size_t most = 20;
    Ids_t all{part};
    for (size_t i = 0; i < all.size(); ++i) {
        // One member that is large enough or anchored clears the whole group, not just itself.
        // Where no volume was found for what has gone, `largest` is 0 and the first part already
        // ends the search.
        if (volumeOf(all[i]) >= largest || isAnchored(all[i])) return {};
        for (const int other : HoldersOf(all[i])) addOnce(all, other);
        if (all.size() > most) return {};
    }
    return all;
}

}  // namespace

void NoteLeftAlone(std::span<const store::Change_s> changes) {
    std::vector<std::pair<int, int>> left;  // and what has gone
    for (const store::Change_s& change : changes) {
        if (change.db != store::DB_MODEL || (change.type != DB_SCREW && change.type != DB_WELDING)) continue;
        const Ids_t parts = joinedBy(change.before);
        for (const int gone : parts)
            if (!isThere(gone))
                for (const int part : parts)
                    if (isThere(part)) left.emplace_back(part, gone);
    }
    if (left.empty()) return;
    const geometry::SystemScope global{geoTransformation_t()};
    // Not named again, but it has to live through the loop below, where volumeOf() is asked for
    // parts that are no longer there.
    const store::FormerRows_c former(db(), changes);
    // Lost neighbours with volumes of 2 and 5 leave 5, in whichever order they come.
    for (const auto& [part, gone] : left) hung()[part] = std::max(hung()[part], volumeOf(gone));
}

bool IsAnyLeftAlone() { return !hung().empty(); }

std::vector<Ids_t> TakeLeftAlone() {
    const geometry::SystemScope global{geoTransformation_t()};
    std::vector<Ids_t> groups;
    std::unordered_set<int> known;
    for (const auto& [part, largest] : std::exchange(hung(), {})) {
        if (!isThere(part) || known.contains(part)) continue;
        const Ids_t all = inTheAirWith(part, largest);
        // A noted part that turns up in this group isn't walked again. An empty result marks
        // nothing, so its other parts are still tried with their own `largest`.
        known.insert(all.begin(), all.end());
        if (!all.empty()) groups.push_back(all);
    }
    return groups;
}

}  // namespace model::objects
