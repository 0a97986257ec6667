/*
 * Joins the grids of an imported copy with those here by comparing three states: as both sides
 * last knew them, as they are here and as they are in the copy. The constructor picks the grids
 * that have moved on either side. NotePlace then marks objects whose place here is to hold, and
 * KeepPlace writes it into the record that comes in. Once the rows of the copy stand in the model,
 * Join hands the copy's grids to ChangeGridsAgain as one more user's change. Identifiers differ
 * between both models, so grids and lines are matched by guid, other objects through `came.ids`.
 */
#include "corpa/model/grids_of_copy.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <unordered_set>
#include <utility>

#include "corpa/model/grids_of_both.h"
#include "corpa/model/locks_of_others.h"
#include "corpa/model/place_of_record.h"
#include "corpa/model/rows.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"

namespace model {

namespace {

// Null if the grid is not among these states. The answer points into `grids`, which has to outlive
// it.
const GridState_s* in(const GridStates_t& grids, const store::Guid_s& guid) {
    const auto found = std::ranges::find(grids, guid, &GridState_s::guid);
    return found == grids.end() ? nullptr : &*found;
}

// Lines are known by their planes. Those that are gone here, or not yet there, get numbers of their own.
class Planes_c {
public:
    int Of(const store::Guid_s& guid) {
        if (const store::Object_s* const here = db().Find(guid)) return here->id;
        // The first line that is not here gets -1, the next -2: each new entry lowers the number,
        // so no two lines share one. Asked again, a line gets the same number.
        return others.try_emplace(guid, -1 - int(others.size())).first->second;
    }
    void Know(const store::Guid_s& guid, int id) { others[guid] = id; }

    // Rewrites the state with identifiers of this model, in the grid as in its planes, so that
    // states of different origin can be compared line by line.
    objects::GridThen_s Then(const GridState_s& state, int grid) {
        db_grid_s record = state.grid;
        record.id = grid;
        std::vector<db_plane_s> planes;
        for (const auto& [guid, plane] : state.planes) {
            planes.push_back(plane);
            planes.back().id = Of(guid);
            planes.back().grid = grid;
        }
        return objects::GridWith(record, std::move(planes));
    }

private:
    std::map<store::Guid_s, int> others;
};

// A point is followed to the first cut that refers to it. A point that no cut uses ends at 0.
int partUnder(int id) {  // of a cut or one of its points, as these have been brought to it. 0: of anything else
    const Ids_t users = db().Get<db_point_s>(id) ? db().Referrers(id, DB_ANTIMATERIAL) : Ids_t{id};
    const auto* const cut = users.empty() ? nullptr : db().Get<db_part_s>(users[0]);
    return cut ? cut->part : 0;
}

}  // namespace

// `copy` and `parting` are held by reference and must outlive this object. Without a parting
// `grids` stays empty, and that is what guards the later uses of `parting`.
GridsOfCopy_c::GridsOfCopy_c(const store::Store_c& copy, const std::optional<Parting_s>& parting, bool hasWorkHere)
    : copy(copy), parting(parting), hasWorkHere(hasWorkHere) {
    if (!parting) return;
    // The last state that both have known.
    const bool isOfCopy = parting->isTakenLast && parting->takenThere > parting->stamp;
    // If the copy was the last to take over, the common state stands in its own history, else in
    // the history here.
    const auto before = isOfCopy ? GridsThen(copy, parting->takenThere) : GridsThen(db(), parting->knownThere);
    const GridStates_t here = GridsIn(db()), there = GridsIn(copy);
    for (const GridState_s& ours : before ? here : GridStates_t()) {
        const GridState_s *const was = in(*before, ours.guid), *const theirs = in(there, ours.guid);
        // A grid that is new or deleted on one side is not joined, nor is one that stands in all
        // three states at the same place.
        if (!was || !theirs || (IsSamePlace(was->grid, ours.grid) && IsSamePlace(was->grid, theirs->grid))) continue;
        grids.emplace(ours.grid.id, Both_s{*was, *theirs, isLaterThere(*parting, *db().Find(ours.grid.id), *copy.Find(theirs->grid.id))});
    }
}

// `grids` is keyed by identifiers of this model, so the row has to be one from here. A line is
// looked up by the grid it belongs to.
bool GridsOfCopy_c::Joins(const store::Object_s& row) const {
    const auto* const plane = recordOf<db_plane_s>(&row);
    return grids.contains(plane ? plane->grid : row.id);
}

void GridsOfCopy_c::NotePlace(const store::Object_s& present, const store::Object_s& incoming) {
    // What was left in place there keeps its place here only if points lie on it. `incoming` has
    // the identifier of the copy, `present` the one from here.
    const bool isLeftThere = AreJoined() && parting->leftInPlaceThere.contains(incoming.id);
    if (Joins(present) || (isLeftThere && !objects::PointsThatLie(present.id).empty())) placedHere.insert(present.id);
}

void GridsOfCopy_c::KeepPlace(store::Record_s& record) const {
    // The record must already carry its identifier from here, and the object must still be in the
    // model with its old place.
    if (placedHere.contains(record.id)) record.Assign(*AtPlaceOf(record, *db().Find(record.id)->record));
}

// Empty as soon as one of the joined grids has moved here, too: then nothing can be taken as it
// stands there.
std::unordered_set<int> GridsOfCopy_c::standingAsThere(const Transfer_s& came) const {
    const auto isLeftHere = [](const auto& grid) {
        const auto* const here = db().Get<db_grid_s>(grid.first);
        return !here || IsSamePlace(*here, grid.second.before.grid);
    };
    if (grids.empty() || !std::ranges::all_of(grids, isLeftHere)) return {};
    const auto isAsThere = [this](int here, int foreign) {
        const store::Object_s *const ours = db().Find(here), *const theirs = copy.Find(foreign);
        // Two missing objects count as equal, so a part without an end point on either side can
        // still match.
        return ours && theirs ? ours->type == theirs->type && IsSamePlace(*ours->record, *theirs->record) : !ours && !theirs;
    };
    std::unordered_set<int> standing;
    for (const auto& [foreign, here] : came.ids) {
        if (!isAsThere(here, foreign)) continue;
        const auto *const part = db().Get<db_part_s>(here), *const there = copy.Get<db_part_s>(foreign);
        // A point that no part refers to stands for itself. The ends of parts are judged with
        // their part, as one that fits alone says nothing of the other.
        const bool isPicked = db().Get<db_point_s>(here) && db().Referrers(here, DB_PART).empty();
        if (part && there && isAsThere(part->start, there->start) && isAsThere(part->end, there->end))
            standing.insert({here, part->start, part->end});
        else if (isPicked || db().Get<db_load_s>(here))
            standing.insert(here);
    }
    return standing;
}

std::vector<Conflict_s> GridsOfCopy_c::Join(const Transfer_s& came, const std::map<int, store::Object_s>& former) const {
    std::vector<Conflict_s> conflicts;
    std::set<int> arrived(came.inserted.begin(), came.inserted.end());
    arrived.insert(came.updated.begin(), came.updated.end());
    const auto isPlacedThere = [&](int id) {
        const auto was = former.find(id);
        return arrived.contains(id) && (was == former.end() || !IsSamePlace(*was->second.record, *db().Find(id)->record));
    };
    // With `knownThere` at 40, a stamp of 38 is known to the copy already; 45 is this user's own
    // work, unless it was taken from the copy or only went along with a line.
    const auto isOwnHere = [this](int id) {
        const int stamp = stampsOf(id).content;
        return stamp > parting->knownThere && !parting->takenFromIt.contains(stamp) && !parting->draggedHere.contains(id);
    };
    std::unordered_set<int> shaped;  // arches and walls, with their ends: they have come as they are bent there, and as high
    for (const auto& [foreign, here] : grids.empty() ? std::map<int, int>() : came.ids) {
        const auto *const part = db().Get<db_part_s>(here), *const there = copy.Get<db_part_s>(foreign);
        if (!part || !there || (part->radius == 0 && !objects::HasGrown(*part, *there))) continue;
        const std::array all{here, part->start, part->end};
        // Where there is work here, the shape from there is taken only if the part or one of its
        // ends was placed there and none of the three is this user's own.
        if (hasWorkHere && (std::ranges::none_of(all, isPlacedThere) || std::ranges::any_of(all, isOwnHere))) continue;
        shaped.insert(all.begin(), all.end());
        for (const auto& [end, its] : {std::pair(part->start, there->start), {part->end, there->end}}) {
            const auto *const ours = db().Get<db_point_s>(end), *const theirs = copy.Get<db_point_s>(its);
            if (ours && theirs) db().Update(*AtPlaceOf(*ours, *theirs));  // only the lines here have moved it, maybe
        }
        db().Update(*AtPlaceOf(*part, *there));
    }
    const std::unordered_set<int> standing = standingAsThere(came);
    std::unordered_set<int> agreed;  // moved here to where it has gone along with a line there, or there back to where it is here
    // Runs without joined grids as well, hence the separate question for `parting`.
    for (const auto& [foreign, here] : parting ? came.ids : std::map<int, int>()) {
        const store::Object_s *const ours = db().Find(here), *const theirs = copy.Find(foreign);
        const auto* const part = recordOf<db_part_s>(ours);
        const bool hasPlace = ours && theirs && ours->type == theirs->type && (ours->type == DB_POINT || (part && !part->contour.empty()));
        const bool isPutBackThere = parting->changedThere.contains(foreign) && !parting->leftInPlaceThere.contains(foreign);
        if (!hasPlace || (!parting->draggedThere.contains(foreign) && !isPutBackThere) || parting->draggedHere.contains(here)) continue;
        if (IsSamePlace(*ours->record, *theirs->record)) agreed.insert(here);
    }
    // A cut and its points are judged by the part they belong to: if an end of that part was
    // placed there, the cut counts as theirs even though its own record has not changed.
    const auto isTheirs = [&](int id) {
        if (shaped.contains(id) || agreed.contains(id) || standing.contains(id)) return true;
        const int part = partUnder(id);
        if (!part) return isPlacedThere(id);
        const auto* const record = db().Get<db_part_s>(part);
        return isPlacedThere(part) || (record && (isPlacedThere(record->start) || isPlacedThere(record->end)));
    };
    GridsHere_s all;
    Planes_c planes;
    for (const auto& [id, both] : grids) {
        if (!db().Get<db_grid_s>(id)) continue;
        for (const auto& [guid, plane] : both.there.planes) {
            const store::Object_s* const row = db().Find(guid);
            if (!row || !std::ranges::count(came.inserted, row->id)) continue;
            const store::Object_s line = *row;  // new there, or deleted here
            // Has to come before the line is erased and before Then: otherwise Of would no longer
            // find it and would give it -1, which does not match its key in `taken`.
            planes.Know(guid, line.id);
            // Only a line that the common state lacks is noted as new. One that was deleted here
            // has come in again with the copy, and is erased without a note.
            if (std::ranges::none_of(both.before.planes, [&](const auto& one) { return one.first == guid; })) {
                all.taken[line.id] = {line.record, line.attributes, line.father};
                all.newPlanes[line.id] = guid;
            }
            db().Erase(line.id);
        }
        all.ours.push_back(planes.Then(both.there, id));
        all.before.push_back(planes.Then(both.before, id));
        all.haveDragged |= both.there.grid.magnetic != 0;
        if (both.isLaterThere) all.later.insert(id);
    }
    if (all.ours.empty()) return conflicts;
    // Compared with the record from before the import: a wall that came in with its new height
    // must not grow a second time.
    for (const int id : came.updated) {
        const auto was = former.find(id);
        const auto* const part = db().Get<db_part_s>(id);
        const auto* const before = was == former.end() ? nullptr : recordOf<db_part_s>(&was->second);
        if (part && before && objects::HasGrown(*part, *before)) all.grown.push_back(id);
    }
    all.isOfCopy = true;
    // Taken after the new lines have been erased, so these have no entry. Twins are found by guid;
    // an object the copy lacks gets null.
    for (const int id : db().Ids()) {
        const store::Object_s* const twin = copy.Find(db().Find(id)->guid);
        all.then.emplace(id, twin ? twin->record : nullptr);
    }
    // Parts whose lock has come with this import. Those that were locked here before stay locked.
    std::set<int> lockedThere;
    for (const int id : came.updated)
        if (const auto was = former.find(id); was != former.end() && db().Find(id) && IsLocked(*db().Find(id)) && !IsLocked(was->second))
            lockedThere.insert(id);
    // Needs a name: it has to live until ChangeGridsAgain has returned, and a temporary would end
    // with this line.
    const WithoutLocks_c asTheyWentAlong(lockedThere);
    return ChangeGridsAgain(all, isTheirs);
}

}  // namespace model
