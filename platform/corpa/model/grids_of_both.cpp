/*
 * Joins the changes that two sides have made to the same grids. TakeGridsBack first returns grids
 * and dragged objects to the agreed state, and keeps what it took in GridsHere_s. LeaveToGrid then
 * adapts incoming rows whose objects have been moved here as well. Once the other side's rows are
 * in, ChangeGridsAgain merges the lines, lets the grid carry along what isn't this user's work,
 * and gives his new lines their former planes. It relies on the states and rows noted by
 * TakeGridsBack, so that has to run first.
 */
#include "corpa/model/grids_of_both.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <memory>
#include <set>
#include <string_view>
#include <unordered_set>
#include <utility>

#include "corpa/model/back_to_agreed.h"
#include "corpa/model/baseline.h"
#include "corpa/model/events.h"
#include "corpa/model/merge_grids.h"
#include "corpa/model/model.h"
#include "corpa/model/place_of_record.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/model/yielding_runs.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/former_places.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/magnets.h"
#include "corpa/objects/part_details.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/store/body.h"

namespace model {

namespace {

using objects::GridThen_s;

std::vector<GridThen_s> allGrids() {
    std::vector<GridThen_s> grids;
    for (const int id : db().Ids(DB_RASTER))
        if (const auto* const grid = db().Get<db_grid_s>(id)) grids.push_back(objects::GridNow(*grid));
    return grids;
}

const GridThen_s* in(const std::vector<GridThen_s>& grids, int id) {
    const auto found = std::ranges::find_if(grids, [id](const GridThen_s& one) { return one.grid.id == id; });
    return found == grids.end() ? nullptr : &*found;
}

// Coordinates are compared exactly and planes by number: a line at the same place with another
// plane makes the grids differ.
bool areSameLines(const GridThen_s& a, const GridThen_s& b) {
    return IsSamePlace(a.grid, b.grid) && std::ranges::equal(a.lines, b.lines, [](const GridLine_s& one, const GridLine_s& other) {
               return one.plane == other.plane && one.label == other.label && one.coordinate == other.coordinate;
           });
}

bool isChangedHere(int id) { return changedHereAfter(id, stampOfBaseline()); }

// There is no agreed state to which it could go back.
bool isNew(int id) { return isChangedHere(id) && !agreedOn(id); }

bool isPiece(int id) {
    const store::Object_s* const father = db().Find(db().Find(id)->father);
    return father && IsComponentType(father->type);
}

// `back` is the present record at the agreed place. If it matches the agreed one but for number
// and status, and the attributes match too, putting the object back loses nothing of this user's
// work.
bool isWhole(int id, const store::Record_s& back, const Agreed_s& before) {  // nothing else has been changed on it
    const auto textOf = [](const store::Attributes_t* all) {
        std::map<std::string, store::Value_t> values;
        for (const auto& [name, value] : all ? *all : store::Attributes_t()) values.emplace(name.Text(), value);
        return values;
    };
    static constexpr std::string_view givenAnew[]{"number", "status"};
    return store::SameBody(back, *before.record, givenAnew) && textOf(db().Find(id)->attributes.get()) == textOf(before.attributes.get());
}

// ---- The grid is changed again

struct Own_s {                    // what this user has made, or moved by himself: it stands where his lines were
    std::unordered_set<int> all;  // with their points
    Ids_t whole;                  // without parts of which he has moved one end only
};

bool isMadeOrMovedHere(int id) {
    const bool isChanged = isContentChangedHere(id);  // who has numbered it has not moved it
    const Agreed_s* const before = isChanged ? agreedOn(id) : nullptr;
    // Without an agreed state it was made here; with one, only another place counts.
    return isChanged && !(before && IsSamePlace(*before->record, *db().Find(id)->record));
}

// Two rounds are needed: whether a part is whole depends on both of its points, so all own points
// must be known before the first part is judged.
Own_s ownWork(const IsOwn_t& isOwn) {
    std::set<int> bearers;
    Own_s own;
    for (const int id : db().Ids()) {
        const int type = db().Find(id)->type;
        const bool mayStand = type == DB_POINT || IsComponentType(type) || !objects::PointsThatLie(id).empty();
        if (!mayStand || !isOwn(id)) continue;
        if (type != DB_POINT) {
            bearers.insert(objects::BearerOf(id));
            continue;
        }
        own.all.insert(id);
        // Whoever moves a point moves what hangs on it, even if that row itself is unchanged.
        for (const int user : db().Referrers(id))
            if (db().Get<db_part_s>(user) || IsComponentType(db().Find(user)->type)) bearers.insert(objects::BearerOf(user));
    }
    own.whole.assign(own.all.begin(), own.all.end());
    for (const int id : bearers) {
        if (!id || objects::PointsThatLie(id).empty()) continue;
        const auto* const part = db().Get<db_part_s>(id);
        own.all.insert(id);
        // A part with only its start moved here gets into `all` but not into `whole`: its other
        // end must still be free to follow the grid. Plates, and objects that are no parts, have
        // no such ends and always count as whole.
        if (!part || !part->contour.empty() || (own.all.contains(part->start) && own.all.contains(part->end))) own.whole.push_back(id);
    }
    return own;
}

struct NewLine_s {
    int plane = 0, axis = 0;
    double place = 0;
};
struct Changed_s {
    db_grid_s grid;
    std::vector<Conflict_s::Field_s> disputed;
    std::vector<NewLine_s> newLines;  // that only this user has
    std::vector<GridLine_s> lines;    // with their planes
};

// The same tolerance as in the comparison of merged lines in changedAgain.
bool isAt(const GridLine_s& line, double place) { return std::abs(line.coordinate - place) < 0.01; }

// Starts from their grid and replaces, axis by axis and then for the place, only what the merge
// gives otherwise. `before` is the agreed state from which both sides started.
Changed_s changedAgain(const GridThen_s& before, const GridThen_s& ours, const GridThen_s& theirs, bool isLater) {
    Changed_s changed{theirs.grid, {}, {}, {}};
    for (int axis = 0; axis < 3; ++axis) {
        // The side that was changed later goes last into MergeLines.
        const MergedLines_s merged =
            isLater ? MergeLines(axis, before.lines, theirs.lines, ours.lines) : MergeLines(axis, before.lines, ours.lines, theirs.lines);
        std::vector<double> places;
        std::vector<std::string> labels;
        for (const MergedLine_s& line : merged.lines) {
            places.push_back(line.at);
            GridLine_s& known = changed.lines.emplace_back();
            known.axis = axis;
            known.coordinate = line.at;
            known.plane = line.plane;
            // "-" holds the position of a line without a label, so that later labels don't slip
            // forward. At the end of the row none is needed: "A", "", "C", "" becomes "A", "-",
            // "C".
            labels.push_back(line.label.empty() ? "-" : line.label);
            // A plane unknown to both the agreed state and their grid can only come from this
            // user. returnPlanes needs these lines by axis and place, since the changed grid makes
            // other planes for them.
            const auto isIt = [&line](const GridLine_s& one) { return one.plane == line.plane; };
            if (std::ranges::none_of(before.lines, isIt) && std::ranges::none_of(theirs.lines, isIt))
                changed.newLines.push_back({line.plane, axis, line.at});
        }
        while (!labels.empty() && merged.lines[labels.size() - 1].label.empty()) labels.pop_back();
        // If the result equals the lines of one side, the text of that side is kept as it is, and
        // SetLines writes a new one only for a real mixture. The lines are sorted by place first
        // because they are compared pair by pair.
        const auto areLinesOf = [&](const GridThen_s& side) {
            std::vector<std::pair<double, std::string>> lines;
            for (const GridLine_s& line : side.lines)
                if (line.axis == axis) lines.emplace_back(line.coordinate, line.label);
            std::ranges::stable_sort(lines, {}, &std::pair<double, std::string>::first);
            return std::ranges::equal(lines, merged.lines, [](const auto& one, const MergedLine_s& other) {
                return std::abs(one.first - other.at) < 0.01 && one.second == other.label;
            });
        };
        if (areLinesOf(theirs)) {  // as they have typed it
        } else if (areLinesOf(ours)) {
            changed.grid.coordinates[axis] = ours.grid.coordinates[axis];
            changed.grid.labels[axis] = ours.grid.labels[axis];
        } else {
            objects::SetLines(changed.grid, axis, places, labels);
        }
        // ChangeGridsAgain reads the axis back from the last character of this name.
        if (merged.isDisputed)
            changed.disputed.push_back(
                {"coordinates." + std::to_string(axis), ours.grid.coordinates[axis], changed.grid.coordinates[axis]});
    }
    // Only origin and frame are exchanged before comparing, so that other lines don't pass for a
    // moved grid.
    const auto isMoved = [](const db_grid_s& a, const db_grid_s& b) {
        db_grid_s there = a;
        there.origin = b.origin;
        there.frame = b.frame;
        return !IsSamePlace(a, there);
    };
    if (isMoved(before.grid, ours.grid) && isMoved(before.grid, theirs.grid)) {
        // Both may have moved it to the same place, which is no dispute.
        if (isMoved(ours.grid, theirs.grid)) changed.disputed.push_back({"place", {}, {}});
    }
    // Their place is already in `changed`. Ours replaces it if only we have moved the grid, or if
    // both have and ours is the later change.
    if (isMoved(before.grid, ours.grid) && (isLater || !isMoved(before.grid, theirs.grid))) {
        changed.grid.origin = ours.grid.origin;
        changed.grid.frame = ours.grid.frame;
    }
    return changed;
}

// Lines that this user had added get their planes again: other objects may know these.
void returnPlanes(const GridsHere_s& here, const Changed_s& changed, const db_grid_s& ours) {
    for (const auto& [former, axis, place] : changed.newLines) {
        // Read anew in each round, as the round before may have exchanged a plane.
        const GridThen_s now = objects::GridNow(*db().Get<db_grid_s>(changed.grid.id));
        // Axis and place are all that the former line and the fresh one have in common.
        const auto line = std::ranges::find_if(now.lines, [&](const GridLine_s& one) { return one.axis == axis && isAt(one, place); });
        const auto* const fresh = line == now.lines.end() ? nullptr : db().Get<db_plane_s>(line->plane);
        // Nothing to do if the line did not make it into the grid, or if its former plane is there
        // already.
        if (!fresh || db().Find(former)) continue;
        const Agreed_s& was = here.taken.at(former);
        // The record as this user had it, moved to where the fresh plane lies now. The fresh one
        // must go before the former returns, or the line would have two planes.
        const Agreed_s again{AtPlaceOf(*was.record, *fresh), was.attributes, was.father};
        db().Erase(line->plane);
        bringBack(former, here.newPlanes.at(former), again);
        GridLine_s known = *line;
        known.plane = former;
        db().Update(objects::PlaneOf(known, now.grid, ours));
    }
}

// TakeGridsBack has erased these rows alone, so objects may still refer to them. Each plane comes
// back for a moment, without a grid, so that objects::Erase can clear away the dependents as well.
void dropPlanes(const GridsHere_s& here) {  // of lines that could not stay, with what hangs on them
    for (const auto& [id, guid] : here.newPlanes) {
        if (db().Find(id)) continue;
        db_plane_s plane = dynamic_cast<const db_plane_s&>(*here.taken.at(id).record);
        plane.grid = 0;
        bringBack(id, guid, {plane.Clone(), nullptr});
        objects::Erase(id);
    }
}

// Of parts and loads that have moved or come since.
objects::PointsOfParts_t placesThen(const GridsHere_s& here, const std::unordered_set<int>& others) {
    objects::PointsOfParts_t places;
    for (const int id : others) {
        const auto* const part = db().Get<db_part_s>(id);
        if (!part && !db().Get<db_load_s>(id)) continue;
        const auto own = here.then.find(id);
        // A noted object without a record did not exist then: it gets an empty list, which differs
        // from having no entry at all.
        if (own != here.then.end() && !own->second) {
            places[id] = {};
            continue;
        }
        const std::vector<Vector_c> now = objects::PointsThatLie(id);
        std::vector<Vector_c> before = now;
        // A part by its ends has its place in its points, so each end is looked up on its own; an
        // end without a note keeps its present place.
        if (part && part->contour.size() < 2) {
            const std::array ends{part->start, part->end};
            for (size_t i = 0; i < std::min(ends.size(), before.size()); ++i)
                if (const auto end = here.then.find(ends[i]); end != here.then.end())
                    if (const auto* const point = dynamic_cast<const db_point_s*>(end->second.get())) before[i] = point->p;
        } else if (own != here.then.end()) {
            const auto* const load = dynamic_cast<const db_load_s*>(own->second.get());
            const auto* const plate = dynamic_cast<const db_part_s*>(own->second.get());
            if (load) before = load->points;
            if (plate) before = objects::pointsOf(plate->contour);
        }
        // Points are matched by their order. A plate with four corners then and five now can't be
        // matched and is left out, and so is whatever has not moved.
        if (before.size() == now.size() && before != now) places[id] = before;
    }
    return places;
}

}  // namespace

// Only parts that are locked now are noted, so that the destructor gives no lock to others.
WithoutLocks_c::WithoutLocks_c(const std::set<int>& parts) {
    std::ranges::copy_if(parts, std::back_inserter(locked), objects::IsLocked);
    for (const int id : locked) db().SetAttribute(id, "OBJECT_LOCKED", std::nullopt);
}

WithoutLocks_c::~WithoutLocks_c() {
    // Must come before the locks return, so that outstanding work still finds the parts open.
    if (!locked.empty()) objects::Settle();
    for (const int id : locked)
        if (db().Find(id)) Model_i::Get()->LockObject(id);
}

// To be called while rows are being read in: `readingIn` is true at the end, whatever it was
// before.
GridsHere_s TakeGridsBack() {
    GridsHere_s here{allGrids(), {}, {}, {}, false};
    std::set<int> going;
    // Pieces of components are left out, as are the components themselves.
    for (const int id : OnlyDraggedHere())
        if (!IsComponentType(db().Find(id)->type) && !isPiece(id)) going.insert(id);
    here.haveDragged = std::ranges::any_of(going, [](int id) { return !db().Get<db_plane_s>(id) && !db().Get<db_grid_s>(id); });
    // Noted now, as long as the dragged points still stand where this user has put them.
    for (const int id : going)
        if (db().Get<db_point_s>(id))
            std::ranges::copy_if(db().Referrers(id), std::inserter(here.lockedLater, here.lockedLater.end()), objects::IsLocked);
    for (const int type : {DB_RASTER, DB_PLANE})
        for (const int id : db().Ids(type)) {
            const auto* const plane = db().Get<db_plane_s>(id);
            // Planes without a grid are no grid lines and stay as they are.
            if (!isChangedHere(id) || (plane && !plane->grid)) continue;
            // What has an agreed state goes back to it. A new plane of an older grid has to go for
            // now, since the agreed grid has no such line. A new grid stays with all its planes.
            if (agreedOn(id))
                going.insert(id);
            else if (plane && !isNew(plane->grid))
                here.newPlanes[id] = db().Find(id)->guid;
        }
    if (!going.empty() || !here.newPlanes.empty()) {
        const objects::Quiet_c quiet;
        TakeBackRuns(going);
        BackToAgreed_c agreed;
        std::map<int, std::shared_ptr<store::Record_s>> changedOtherwise;
        for (const int id : going) {
            const store::Object_s row = *db().Find(id);
            const Agreed_s before = *agreedOn(id);
            here.taken[id] = {row.record, row.attributes, row.father};
            // The present record at the agreed place: changes other than the place survive going
            // back.
            const std::shared_ptr<store::Record_s> back = AtPlaceOf(*row.record, *before.record);
            back->id = id;
            if (isWhole(id, *back, before))
                agreed.Put(id);
            else
                changedOtherwise[id] = back;
        }
        for (const auto& [id, guid] : here.newPlanes) {
            const store::Object_s row = *db().Find(id);
            here.taken[id] = {row.record, row.attributes, row.father};
            // Erased as a bare row, so that what hangs on the line remains. Row and GUID are kept
            // for returnPlanes and dropPlanes.
            db().Erase(id);
        }
        // The loop goes over a copy of the list, as Bring works on the same object.
        for (const auto& [id, guid] : BackToAgreed_c::Deleted_t(agreed.Deleted()))  // lines that this user has deleted
            if (const auto* const plane = dynamic_cast<const db_plane_s*>(agreedOn(id)->record.get()); plane && plane->grid)
                agreed.Bring(id);
        // What was fully put back is closed off first. The two commits keep it apart from the rows
        // written in between, for which `readingIn` is off.
        db().Journal().Commit();
        state().readingIn = false;  // the rest of them remains this user's work
        for (const auto& [id, record] : changedOtherwise) db().Update(*record);
        db().Journal().Commit();
        state().readingIn = true;
    }
    // Only now do the grids stand as both sides last knew them, which the merge takes as its
    // starting point.
    here.before = allGrids();
    return here;
}

// If both sides have moved an object, the incoming row loses its move in the packet, so that
// reading it in doesn't override the place chosen here. The result holds the records as they came,
// by the numbers here.
std::map<int, std::shared_ptr<const store::Record_s>> LeaveToGrid(store::Store_c& packet, const Ids_t& dragged) {
    const auto isMoved = [](int id) {  // an arch by its ends
        const auto* const part = db().Get<db_part_s>(id);
        const bool hasEnds = part && part->start && part->end && part->contour.empty();
        return isMadeOrMovedHere(id) || (hasEnds && isMadeOrMovedHere(part->start) && isMadeOrMovedHere(part->end));
    };
    std::map<int, std::shared_ptr<const store::Record_s>> left;
    for (const int foreign : dragged) {
        // A copy of the row, as the packet is rewritten below while the record that came is still
        // needed.
        const store::Object_s row = *packet.Find(foreign), *const present = db().Find(row.guid);
        if (!present || present->type != row.type || row.type == DB_POINT || IsComponentType(row.type)) continue;
        // Objects without points of their own, or with parts under them, are not handled one by
        // one.
        const bool standsForItself = !objects::PointsThatLie(present->id).empty() && objects::PartsUnder(present->id).empty();
        if (!standsForItself || isPiece(present->id) || !isMoved(present->id)) continue;
        const Agreed_s* const before = isChangedHere(present->id) ? agreedOn(present->id) : nullptr;
        // The agreed place if the object's own row was changed here. If only its points were, the
        // present record serves.
        const std::shared_ptr<store::Record_s> back = AtPlaceOf(*row.record, before ? *before->record : *present->record);
        back->id = foreign;
        packet.Update(*back);
        // The time of the other side's change stays with the row though it has been rewritten.
        packet.SetHeader(foreign, {.modified = row.modified});
        left[present->id] = row.record;
    }
    return left;
}

// Grids that are gone by now don't count.
bool HaveGridsToFollow(const GridsHere_s& here) {
    return std::ranges::any_of(here.ours, [](const GridThen_s& ours) {
        const auto* const grid = db().Get<db_grid_s>(ours.grid.id);
        return grid && !areSameLines(ours, objects::GridNow(*grid));
    });
}

std::vector<Conflict_s> ChangeGridsAgain(const GridsHere_s& here, const IsOwn_t& isOwn) {
    objects::BringTogether_c together;
    std::vector<Conflict_s> conflicts;
    const auto isMoved = [&here](int id) {
        // Rows in `taken` are excepted, because TakeGridsBack itself has put them back; that says
        // nothing about this user having moved them.
        return here.moved.contains(id) || isMadeOrMovedHere(id) || (IsPutBackHere(id) && !here.taken.contains(id));
    };
    const IsOwn_t isOurs = isOwn ? isOwn : isMoved;
    const Own_s own = ownWork(isOurs);
    const auto others = [&own] {
        std::unordered_set<int> all;
        for (const int id : db().Ids())
            if (!own.all.contains(id)) all.insert(id);
        return all;
    };
    if (!own.all.empty()) {
        // Own pieces of components join in only for noting the places; they are not part of `own`.
        std::unordered_set<int> withPlates = own.all;
        std::ranges::copy_if(db().Ids(DB_PART), std::inserter(withPlates, withPlates.end()),
                             [&isOurs](int id) { return isPiece(id) && isOurs(id); });
        objects::NotePlacesThere(withPlates, placesThen(here, others()));
    }
    for (const GridThen_s& ours : here.ours) {
        const auto* const stored = db().Get<db_grid_s>(ours.grid.id);
        const GridThen_s* const before = in(here.before, ours.grid.id);
        // Skips grids that are gone, that had no state to start from, or that this user has not
        // changed, new ones among them.
        if (!stored || !before || areSameLines(ours, *before)) continue;
        const GridThen_s theirs = objects::GridNow(*stored);
        const bool isLater = here.later.contains(ours.grid.id);
        Changed_s changed = changedAgain(*before, ours, theirs, isLater);
        if (!changed.disputed.empty()) {
            const bool stays = here.isOfCopy && !isLater;
            conflicts.push_back(LostConflict(stays ? Conflict_s::Stayed : Conflict_s::Replaced, *db().Find(ours.grid.id)));
            conflicts.back().fields = changed.disputed;
            for (Conflict_s::Field_s& field : conflicts.back().fields) {
                // "coordinates.2" gives 2. "place" ends in a letter, which lies far above 2, so
                // that field is left alone.
                const int axis = field.name.back() - '0';
                if (here.isOfCopy && axis >= 0 && axis < 3)  // what is here comes first
                    field = {field.name, theirs.grid.coordinates[axis],
                             (stays ? ours : GridThen_s{changed.grid, {}, {}}).grid.coordinates[axis]};
            }
        }
        // If objects were dragged along here, the grid must be magnetic while it changes, so that
        // it drags them again. The second update below puts the merged setting back.
        const int magnetic = changed.grid.magnetic;
        changed.grid.magnetic |= here.haveDragged;  // as it was when it was changed here
        // Own work is noted before the update and taken up after it, so that the grid doesn't move
        // what this user has already placed.
        objects::LeaveBehind(own.whole);
        objects::LeaveBehind(here.grown);
        together.Know(changed.lines);
        objects::Update(changed.grid);
        if (changed.grid.magnetic != magnetic) {
            changed.grid.magnetic = magnetic;
            objects::Update(changed.grid);
        }
        objects::TakeLeftBehind();
        // Possible only now, as the fresh planes come with the update of the grid.
        returnPlanes(here, changed, ours.grid);
    }
    // After the last grid, as any of them may still have taken a plane back.
    dropPlanes(here);
    if (own.all.empty()) return conflicts;
    // Gathered anew, since the updates above may have moved, made or erased objects.
    const std::unordered_set<int> standing = others();
    const objects::PointsOfParts_t then = placesThen(here, standing);
    for (GridThen_s ours : here.ours) {
        const auto* const grid = db().Get<db_grid_s>(ours.grid.id);
        // A grid that ended up just as this user had it leaves nothing to follow.
        if (!grid || areSameLines(ours, objects::GridNow(*grid))) continue;
        for (db_plane_s& plane : ours.planes) plane.magnetic |= grid->magnetic != 0;  // since the change that has come, maybe
        objects::BringToGrid(ours, standing, then);
    }
    return conflicts;
}

}  // namespace model
