/*
 * Brings another model into the open one: ImportModel a whole copy or a stranger's model,
 * CopyFromModel the objects of chosen phases. Both load the other database into a store of its
 * own, level its phase and lot numbers with those of here, choose definitions and then transfer
 * rows, within a save point that is kept only at the end. For an import, ObjectsOfCopy_c does the
 * work on objects, and its Bring, JoinBoth and NoteArrivals have to run in this order. What has
 * come is left in Arrivals_s of the open model, from which the small functions in the middle
 * answer.
 */
#include "corpa/model/other_models.h"

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <map>
#include <memory>
#include <optional>
#include <ranges>
#include <set>
#include <sstream>
#include <unordered_set>
#include <utility>

#include "corpa/model/built_by_both.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/catalog_names.h"
#include "corpa/model/changed_in_both.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/events.h"
#include "corpa/model/exchange.h"
#include "corpa/model/got_by_file.h"
#include "corpa/model/grids_of_copy.h"
#include "corpa/model/lock.h"
#include "corpa/model/made_as_one.h"
#include "corpa/model/made_twice.h"
#include "corpa/model/made_unlike.h"
#include "corpa/model/marks_of_copy.h"
#include "corpa/model/merge.h"
#include "corpa/model/model.h"
#include "corpa/model/namesakes.h"
#include "corpa/model/number_run.h"
#include "corpa/model/numbers_apart.h"
#include "corpa/model/packet_files.h"
#include "corpa/model/phase_of.h"
#include "corpa/model/rows.h"
#include "corpa/model/saved_entries.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/model/state.h"
#include "corpa/model/transfer.h"
#include "corpa/model/worsened.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/ties.h"
#include "corpa/objects/views_on_grid.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "corpa/records/sketch.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "geometry/vector_math.h"

namespace model {

namespace {

// Emptied when an import begins, and filled only when the other database fails to load; other
// refusals leave it empty.
std::string whyNotImported;

struct Arrivals_s {
    Ids_t ids;
    Ids_t deletedInCopy, goneHere;
    std::vector<std::string> drawingsInCopy;
    std::set<int> changed;  // though the other model has deleted them
    std::set<int> lastOfTwo;
    bool areFromACopy = false;
};
Arrivals_s& arrivals() { return perModel<Arrivals_s>(); }

// Replaces the rows of the last time, in the order of the transfers: what was inserted by one,
// then what it updated.
void noteArrivals(std::initializer_list<const Transfer_s*> transfers) {
    arrivals().ids.clear();
    for (const Transfer_s* t : transfers)
        for (const Ids_t* ids : {&t->inserted, &t->updated}) std::ranges::copy(*ids, std::back_inserter(arrivals().ids));
}

using IsNewer_t = std::function<bool(const store::Object_s& present, const store::Object_s& incoming)>;

// An older copy still has what a connection, which stays as it is here, has given up since: bolts, and their points.
void leaveFormerPieces(const store::Store_c& other, const IsNewer_t& isNewer, Ids_t& ids) {
    const std::unordered_set<store::Guid_s> deleted = deletedIn(db());
    const auto isGone = [&](int id) {
        const store::Guid_s& guid = other.Find(id)->guid;
        return !db().Find(guid) && deleted.contains(guid);
    };
    // A user that is here too counts only if the incoming row will replace it. One that isn't here
    // counts unless it has been deleted here as well.
    const auto isNeeded = [&](int id) {  // by something new, or by a piece that comes in the place of the one here
        return std::ranges::any_of(other.Referrers(id), [&](int user) {
            const store::Object_s& row = *other.Find(user);
            const store::Object_s* const here = db().Find(row.guid);
            return here ? here->type == row.type && isNewer(*here, row) : !isGone(user);
        });
    };
    std::unordered_set<int> left;
    // Starts with pieces whose father stays as it is here. Pieces of a father that will be
    // replaced are wanted again, though they were deleted here.
    for (const int id : deleted.empty() ? Ids_t() : ids) {
        const store::Object_s* father = other.Find(other.Find(id)->father);
        const store::Object_s* present = father ? db().Find(father->guid) : nullptr;
        if (present && !isNewer(*present, *father) && isGone(id) && !isNeeded(id)) left.insert(id);
    }
    // What the user had put on them went with them.
    const auto falls = [&](int id) {
        const store::Record_s& before = *other.Find(id)->record;
        const std::shared_ptr<store::Record_s> after = before.Clone();
        const auto isLeft = [&](int reference) { return left.contains(reference); };
        objects::EraseBesideReferences(*after, isLeft);
        store::MapReferences(*after, [&](int reference) { return isLeft(reference) ? 0 : reference; });
        return !objects::IsWhole(*after, before);
    };
    Ids_t open(left.begin(), left.end());
    // By index, since leave appends to the list while it is worked off. So a piece that stays away
    // takes along its users that fall and what it has made, and these theirs in turn.
    for (size_t i = 0; i < open.size(); ++i) {
        const auto leave = [&](int id) {
            if (!left.contains(id) && isGone(id) && !isNeeded(id)) {
                left.insert(id);
                open.push_back(id);
            }
        };
        for (const int user : other.Referrers(open[i]))
            if (falls(user)) leave(user);
        for (const int made : other.Children(open[i])) leave(made);
    }
    // A copy, because points are added to left in the loop. A point stays away only if all that
    // use it are pieces that do; one shared with something that comes is kept.
    const std::unordered_set<int> pieces = left;
    for (const int piece : pieces)
        for (const int point : referencesIn(other, piece))
            if (other.Get<db_point_s>(point) && isGone(point) &&
                std::ranges::all_of(other.Referrers(point), [&](int user) { return pieces.contains(user); }))
                left.insert(point);
    std::erase_if(ids, [&](int id) { return left.contains(id); });
}

// And the other way round: connections that are as they are there. One that has only run again there has not come itself.
void dropFormerPieces(const store::Store_c& other, const Ids_t& connections, bool isQuiet) {
    const std::unordered_set<store::Guid_s> deleted = deletedIn(other);
    Ids_t former;
    // Gathered first and erased later, so that the children are not changed while they are read.
    for (const int father : deleted.empty() ? Ids_t() : connections)
        std::ranges::copy_if(db().Children(father), std::back_inserter(former), [&](int id) {
            const store::Guid_s& guid = db().Find(id)->guid;
            return deleted.contains(guid) && !other.Find(guid);
        });
    if (former.empty()) return;
    const ChangeBracket bracket;
    std::optional<objects::Quiet_c> quiet;
    if (isQuiet) quiet.emplace();
    for (const int id : former)
        if (db().Find(id)) objects::Erase(id);
}

// A part that was made material of another one there, or a part again, keeps its GUID as an object of another kind. The one here gives way:
// by what comes in its place.
std::map<int, int> giveWay(const store::Store_c& other, const Ids_t& ids, const IsNewer_t& replaces) {
    std::map<int, int> former;
    // Only pairs of one GUID and two kinds are concerned. The answer leads from the incoming row
    // to the one here, for dropFormer.
    for (const int id : ids) {
        const store::Object_s* const incoming = other.Find(id);
        const store::Object_s* const present = db().Find(incoming->guid);
        if (!present || present->type == incoming->type || !replaces(*present, *incoming)) continue;
        former[id] = present->id;
        // With a new GUID the one here no longer stands for the incoming row, which can then come
        // in as a new object under the old GUID.
        store::HeaderChange_s header;
        header.guid = store::Guid_s::Make();
        db().SetHeader(present->id, header);
    }
    return former;
}

// A stranger's grid that stands here, too, such as the one with which models begin, doesn't come along.
void knowGrids(const store::Store_c& other, Ids_t& ids, std::map<int, int>& known) {
    // The line of this grid with the same axis and name and a first point less than 0.1 away, or
    // 0.
    const auto lineLike = [](const store::Store_c& database, int grid, const db_plane_s& line) {
        const Ids_t lines = database.Referrers(grid, DB_PLANE);
        const auto found = std::ranges::find_if(lines, [&](int id) {
            const auto& one = *database.Get<db_plane_s>(id);
            return one.axis == line.axis && one.name == line.name && geometry::Distance(one.p[0], line.p[0]) < 0.1;
        });
        return found == lines.end() ? 0 : *found;
    };
    std::set<int> left;
    for (const int theirs : other.Ids(DB_RASTER))
        for (const int ours : db().Ids(DB_RASTER)) {
            if (left.contains(theirs) || !sameContent(db(), *db().Find(ours), other, *other.Find(theirs))) continue;
            std::map<int, int> lines;
            for (const int line : other.Referrers(theirs, DB_PLANE)) lines[line] = lineLike(db(), ours, *other.Get<db_plane_s>(line));
            // The grids are the same only if their lines match in number and none is without a
            // counterpart: 4 lines there and 3 here make two grids. The grid itself is entered
            // after this test, as it would spoil the count.
            if (lines.size() != db().Referrers(ours, DB_PLANE).size() || std::ranges::count(lines | std::views::values, 0)) continue;
            lines[theirs] = ours;
            for (const auto& [there, here] : lines) left.insert(there);
            known.merge(lines);
        }
    std::erase_if(ids, [&](int id) { return left.contains(id); });
}

// Two passes: all the former objects are handed over before the first is erased. An incoming row
// that got no counterpart here would make at() throw, so this belongs after a transfer that has
// succeeded.
void dropFormer(const std::map<int, int>& former, const std::map<int, int>& ids) {
    const ChangeBracket bracket;
    for (const auto& [there, before] : former) objects::HandOver(before, ids.at(there));
    for (const auto& [there, before] : former) objects::Erase(before);
}

// Of connections that were made here and there. The same one of them stays wherever both meet.
void leaveOneOfTwo(const Ids_t& madeHere, const Ids_t& came) {
    MadeTwice_s twice = FindMadeTwice(madeHere, {came.begin(), came.end()});
    const ChangeBracket bracket;
    for (const int id : twice.idle) objects::Erase(id);
    for (const auto& [ours, theirs] : twice.alike) {
        // Taken before Erase, after which one of the rows is gone. The smaller GUID stays; as the
        // other model compares the same two, it comes to the same choice without asking.
        const store::Guid_s own = db().Find(ours)->guid, other = db().Find(theirs)->guid;
        objects::Erase(own < other ? theirs : ours);
        // The conflict names the one of here, so where that one has stayed, it has to say so.
        for (Conflict_s& conflict : twice.conflicts)
            if (own < other && conflict.guid == own.Text()) conflict.what = Conflict_s::Stayed;
    }
    TellConflicts(twice.conflicts, {});
    TellConflicts(FindMembersInJoints(madeHere, {came.begin(), came.end()}), {});
    NoteMadeByBoth(madeHere, {came.begin(), came.end()}, {});
}

// Groups of loads of one name and kind are the same in all models.
void knowLoadGroups(const store::Store_c& other, std::map<int, int>& known) {
    for (const int there : other.Ids(DB_LOADGROUP))
        for (const int here : db().Ids(DB_LOADGROUP)) {
            // Where several groups here fit, the first one found stands for the one there.
            const auto *theirs = other.Get<db_loadgroup_s>(there), *ours = db().Get<db_loadgroup_s>(here);
            if (theirs->name == ours->name && theirs->kind == ours->kind) known.try_emplace(there, here);
        }
}

void nameLoadGroupsApart(const Ids_t& came) {  // users choose them by their names
    for (const int id : came) {
        const auto* group = db().Get<db_loadgroup_s>(id);
        if (!group) continue;
        db_loadgroup_s renamed = *group;
        const auto isTaken = [&](int other) { return other != id && db().Get<db_loadgroup_s>(other)->name == renamed.name; };
        // If "Wind" and "Wind (2)" are taken, it becomes "Wind (3)". The number is put behind the
        // original name in each round, so that the endings don't pile up.
        for (int number = 2; std::ranges::any_of(db().Ids(DB_LOADGROUP), isTaken); ++number)
            renamed.name = group->name + " (" + std::to_string(number) + ')';
        if (renamed.name != group->name) db().Update(renamed);
    }
}

// A definition or a sketch comes whole, or not at all. Answers the rows that are to come.
Ids_t chooseDefinitions(Transfer_s& definitions, const std::function<bool(int)>& takeDefinition) {
    const store::Store_c& library = definitions.from;
    Ids_t wanted;
    for (const int id : library.Ids()) {
        // Only rows without a father are judged; their members follow them further down.
        const store::Object_s* row = library.Find(id);
        if (row->father) continue;
        const store::Object_s* present = definitions.to.Find(row->guid);
        // The caller is asked about joints and macros only. One that he refuses is still mapped to
        // the one of here, if there is one, so that what comes can name it.
        const bool isDefinition = row->type == DB_JOINT || row->type == DB_MACRO,
                   isRefused = isDefinition && takeDefinition && !takeDefinition(id);
        if (isRefused || (present && !isNewer(*present, *row))) {
            if (present) definitions.ids[id] = present->id;
            continue;
        }
        if (!present && takeNamesake(library, id, definitions.ids)) continue;
        // A newer one replaces the members of the old one as a whole. They are erased from the
        // last to the first, while the row itself stays and is updated.
        const Ids_t old = present ? withMembers(definitions.to, definitions.to.Children(present->id)) : Ids_t();
        for (auto member = old.rbegin(); member != old.rend(); ++member) definitions.to.Erase(*member);
        const Ids_t rows = withMembers(library, {id});
        wanted.insert(wanted.end(), rows.begin(), rows.end());
    }
    return wanted;
}

// Each had drawn a part in one place, and then has deleted that of the other.
std::set<int> lastOfTwoAmong(const Ids_t& deletedThere, const store::Store_c& other) {
    const auto endsOf = [](const store::Store_c& database, int id) {
        std::vector<Vector_c> ends;
        const auto* const part = database.Get<db_part_s>(id);
        for (const int end : part ? std::vector{part->start, part->end} : std::vector<int>())
            if (const auto* const point = database.Get<db_point_s>(end)) ends.push_back(point->p);
        return ends;
    };
    std::set<int> found;
    for (const store::Guid_s& guid : deletedThere.empty() ? std::unordered_set<store::Guid_s>() : deletedIn(db())) {
        const store::Object_s* const row = db().Find(guid) ? nullptr : other.Find(guid);
        const std::vector<Vector_c> ends = row ? endsOf(other, row->id) : std::vector<Vector_c>();
        const auto isThere = [&](int id) {
            constexpr double near = 50;
            // Order doesn't matter: ends at x = 0 and 6000 match ends at 5990 and 10, as both
            // distances are 10 and below 50.
            return std::ranges::is_permutation(ends, endsOf(db(), id),
                                               [](const Vector_c& p, const Vector_c& q) { return geometry::Distance(p, q) < near; });
        };
        // What has no ends is left out, as two empty lists would count as equal, and anything that
        // isn't a part would match.
        if (!ends.empty()) std::ranges::copy_if(deletedThere, std::inserter(found, found.end()), isThere);
    }
    return found;
}

struct MadeHere_s {
    Ids_t all;
    bool isAnyThereToo = false;  // alike: it is one object from now on
};
MadeHere_s joinMadeByBoth(const store::Store_c& other) {
    const std::unordered_set<store::Guid_s> deletedThere = deletedIn(other);
    Ids_t madeHere = db().Ids();
    // Made here is what the other neither has nor has deleted.
    std::erase_if(madeHere, [&](int id) { return other.Find(db().Find(id)->guid) || deletedThere.contains(db().Find(id)->guid); });
    const auto nameThere = [&other](int id) { return other.Find(id) ? other.Find(id)->guid.Text() : std::string(); };
    // Joining is recognized by the GUID, which is compared before and after. Points, assemblies
    // and pieces of others are not followed.
    std::map<int, store::Guid_s> before;
    for (const int id : madeHere)
        if (const store::Object_s& row = *db().Find(id); !row.father && row.type != DB_POINT && row.type != DB_ASSEMBLY)
            before[id] = row.guid;
    JoinMadeAlike(madeHere, other, nameThere);
    JoinConnectionsMadeAlike(madeHere, other, nameThere);
    SameObjects_t same;
    // What has taken another GUID is remembered as a pair of the former and the present one.
    for (const auto& [id, guid] : before)
        if (db().Find(id)->guid != guid) same.emplace_back(guid, db().Find(id)->guid);
    RememberSame(same);
    return {std::move(madeHere), !same.empty()};
}

// What another copy of the model brings into this one, beside its definitions
class ObjectsOfCopy_c {
public:
    ObjectsOfCopy_c(const store::Store_c& other, const GotByFile_c& gotByFile, const MadeHere_s& made)
        : other(other), gotByFile(gotByFile), madeHere(made.all), isAnyThereToo(made.isAnyThereToo) {}
    // The callbacks of the transfer hold this object's address, so it can't be copied.
    ObjectsOfCopy_c(const ObjectsOfCopy_c&) = delete;
    ObjectsOfCopy_c& operator=(const ObjectsOfCopy_c&) = delete;

    bool Bring(Transfer_s& definitions, const Ids_t& wanted) {  // false: the model has to be as it was
        if (grids.AreJoined()) both.LeaveRunsToLines();
        // Comes before the transfers, while the model still shows what was here.
        NoteWhatIsThere();
        Ids_t ids = other.Ids();
        std::erase_if(ids, [&](int id) { return isOwnBusiness(other.Find(id)->type); });
        leaveFormerPieces(other, std::bind_front(&ChangedInBoth_c::IsReplaced, &both), ids);
        both.LeavePieces(ids);
        const bool haveDefinitionsCome = transfer(definitions, wanted);
        came.ids = definitions.ids;  // components name their definition
        KnowWhatStandsHere(ids);
        // This asks Replaces already, but only for pairs of unlike kinds. After it they no longer
        // meet by GUID, and the transfer brings the incoming one as new.
        former = giveWay(other, ids, came.replaces);
        if (grids.AreJoined()) untilInPlace.emplace();
        return haveDefinitionsCome && Transfer(ids) && both.Tell();
    }

    void JoinBoth() {  // what both have made of the same
        // First of all, so that the steps after it find the new objects in the place of the former
        // ones.
        dropFormer(former, came.ids);
        both.JoinLists(came);
        leaveOneOfTwo(madeHere, came.inserted);
        // What has been taken in by another object is no deletion any more about which the user
        // would have to decide.
        const std::set<int> takenIn = both.HandOverTakenIn(arrivals().deletedInCopy);
        std::erase_if(arrivals().deletedInCopy, [&](int id) { return takenIn.contains(id); });
        nameLoadGroupsApart(came.inserted);
        Ids_t toRun = both.JoinBeamsOfBoth(came);
        std::ranges::copy(both.Components(came, grids.AreJoined()), std::back_inserter(toRun));  // also for pieces that fall now
        dropFormerPieces(other, both.ConnectionsAsThere(came), both.Parting() && !hasWorkHere);
        both.DropPieces();
        gotByFile.DropCuts();
        // Added to the assemblies that Replaces has noted, since a part that comes may have left
        // one empty here.
        assemblies.insert(came.inserted.begin(), came.inserted.end());  // of parts that have been in another one here since
        for (const int id : assemblies) objects::DropEmptyAssembly(id);
        // Ends the postponement that Bring has begun, before the connections are built again.
        untilInPlace.reset();
        BuildAgain(std::move(toRun));
    }

    void NoteArrivals(const Transfer_s& definitions) {
        // JoinBoth may have erased some of what came, and the steps after this one look up the
        // rows.
        for (Ids_t* ids : {&came.inserted, &came.updated}) std::erase_if(*ids, [](int id) { return !db().Find(id); });
        noteNumbersOf(came, marks, [&](int id) { return !numberedHere.contains(id); });
        if (!both.Parting()) LeaveMarksOfGone(came.inserted);
        both.TakeMarks(came, marks);
        readLists(other, came);
        nameApart(definitions, came);
        // Has to stand before NoteBrought and Remember, which are given the arrivals from here.
        noteArrivals({&definitions, &came});
        NoteBrought(Arrivals());
        arrivals().goneHere = both.GoneHere(came);
        arrivals().changed.merge(both.ChangedThereOf(came));
        both.Remember(!Arrivals().empty() || isAnyThereToo);
    }

    bool HaveCome() const { return !came.inserted.empty() || !came.updated.empty(); }
    bool AreJoined() const { return isJoined; }  // with what stands here, which has changed by that

private:
    void NoteWhatIsThere() {
        arrivals().deletedInCopy = both.DeletedThere();
        // What the grids join is not treated as deleted. This goes before the next two steps, as
        // both work on the list that is left.
        std::erase_if(arrivals().deletedInCopy, [&](int id) { return grids.Joins(*db().Find(id)); });
        arrivals().changed = both.ChangedOf(arrivals().deletedInCopy);
        arrivals().lastOfTwo = lastOfTwoAmong(arrivals().deletedInCopy, other);
        arrivals().drawingsInCopy = both.DrawingsThere();
        noteEntriesOfCopy(other);
        bringEntries(entriesOf(other, other.Ids()));
    }

    void KnowWhatStandsHere(Ids_t& ids) {
        std::map<int, int> loadGroups;
        knowLoadGroups(other, loadGroups);
        // Groups with a GUID that is known here take the usual way by GUID. Only the others are
        // replaced by their namesake, and don't come.
        std::erase_if(loadGroups, [&](const auto& group) { return db().Find(other.Find(group.first)->guid); });  // of this very model
        std::erase_if(ids, [&](int id) { return loadGroups.contains(id); });
        came.ids.merge(loadGroups);
        both.KnowTakenIn(ids, came.ids);
        gotByFile.LeavePieces(ids);
        if (!both.Parting()) knowGrids(other, ids, came.ids);
    }

    // The quiet ends with the inner block, before the steps that may change connections. Revision
    // is compared around the last two of them, so that isJoined tells whether they have changed
    // anything beyond what was brought.
    bool Transfer(const Ids_t& ids) {
        {
            std::optional<objects::Quiet_c> quiet;  // where nothing has been done here, connections are as they have come
            if (both.Parting() && !hasWorkHere) quiet.emplace();
            if (!transfer(came, ids)) return false;
        }
        if (hasWorkHere) both.LeaveParted(came);
        const uint64_t asBrought = db().Revision();
        both.BringDetailsToTheirParts(came, grids.AreJoined());
        both.LeaveLockedParts(came);
        isJoined = db().Revision() != asBrought;
        return true;
    }

    // Asked for a pair of the same GUID; false leaves the one here. Merge has the first word, and
    // only where it has no answer does IsReplaced decide, with a note of the case unless the grids
    // join it.
    bool Replaces(const store::Object_s& present, const store::Object_s& incoming) {
        if (!grids.Joins(present) && grids.IsOnlyDragged(incoming)) return false;
        const std::optional<bool> isMerged = both.Merge(present, incoming, grids.Joins(present));
        const bool isReplaced = isMerged.value_or(both.IsReplaced(present, incoming));
        if (!isMerged && !grids.Joins(present)) both.Note(present, incoming, isReplaced);
        const bool standsAlone = !present.father && !IsComponentType(present.type);  // else its pieces may differ
        // Equal content is no change, but only for what stands alone. A component with the same
        // record may still have other pieces, so it is replaced all the same.
        if (!isReplaced || (standsAlone && present.type == incoming.type && sameContent(db(), present, other, incoming))) return false;
        grids.NotePlace(present, incoming);
        // The mark and the assembly are those from before the replacement, which overwrites them.
        marks[present.id] = numberedMark(present.id);
        if (const auto* object = recordOf<db_object_s>(&present)) assemblies.insert(object->assembly);
        return true;
    }

    void KeepOurs(store::Record_s& record) {
        both.KeepOurs(record);
        grids.KeepPlace(record);
        const store::Object_s* const present = db().Find(record.id);
        // Only a number that is missing there is filled in from here: 0 there and 12 here gives
        // 12, while 5 there stays 5. The row is noted, so that NoteArrivals leaves its number out.
        const db_number_s *const theirs = numberOf(&record), *const ours = present ? numberOf(present->record.get()) : nullptr;
        if (!theirs || theirs->number || !ours || !ours->number) return;
        const_cast<db_number_s&>(*theirs) = *ours;
        numberedHere.insert(record.id);
    }

    void BuildAgain(Ids_t toRun) {
        const ChangeBracket bracket;
        if (grids.AreJoined()) noteEndsBefore(both.Former());
        // Asked again, since pieces have been dropped and erased after the call in JoinBoth.
        std::ranges::copy(both.Components(came, grids.AreJoined()), std::back_inserter(toRun));
        for (const int id : toRun)
            if (db().Find(id)) objects::MarkForRun(id);
        both.JoinBehindWebs(came);
        // If joining the grids changes the model, the import counts as having done something, even
        // if no row has come.
        const uint64_t before = db().Revision();
        TellConflicts(grids.Join(came, both.Former()), {});
        isJoined |= db().Revision() != before;
    }

    const store::Store_c& other;
    const GotByFile_c& gotByFile;
    const Ids_t madeHere;
    const bool isAnyThereToo;
    // Members are initialized in the order in which they stand: hasWorkHere asks both, and grids
    // needs the two, so these must not be rearranged.
    ChangedInBoth_c both{other, gotByFile};
    const bool hasWorkHere = both.HasWorkHere();
    GridsOfCopy_c grids{other, both.Parting(), hasWorkHere};
    // By row here, the marks from before the replacement.
    std::map<int, std::string> marks;
    std::set<int> assemblies;              // that may have lost what was in them
    std::unordered_set<int> numberedHere;  // and never there
    Transfer_s came{other, db(),  std::bind_front(&ObjectsOfCopy_c::Replaces, this),
                    {},    false, std::bind_front(&ObjectsOfCopy_c::KeepOurs, this),
                    {},    {},    {},
                    false, {},    [this](int id, store::Attributes_t& attributes) { both.KeepOurs(id, attributes); }};
    std::map<int, int> former;
    bool isJoined = false;
    std::optional<objects::Postponed_c> untilInPlace;  // what has come stands where the lines were
};

}  // namespace

// A reference into the state of the open model, which the next import or copy overwrites. Whoever
// needs the rows longer has to copy them.
const std::vector<int>& Arrivals() { return arrivals().ids; }
const std::vector<int>& DeletedInCopy() { return arrivals().deletedInCopy; }
const std::string& WhyNotImported() { return whyNotImported; }
const std::vector<std::string>& DrawingsOfCopy() { return arrivals().drawingsInCopy; }
bool IsLastOfTwo(int id) { return arrivals().lastOfTwo.contains(id); }
bool IsDeletedAndChanged(int id) { return arrivals().changed.contains(id); }
const std::vector<int>& ArrivalsGoneHere() { return arrivals().goneHere; }
bool AreArrivalsFromACopy() { return arrivals().areFromACopy; }

bool IsOfThisModel(const std::string& folder) {
    store::Store_c other;
    // Also true where nothing can be said: without parts here or there, or if the other can't be
    // loaded. So false means that both have parts and share no GUID.
    if (!db().Count(DB_PART) || !other.Load(databaseIn(folder)) || !other.Count(DB_PART)) return true;
    return std::ranges::any_of(other.Ids(), [&other](int id) { return db().Find(other.Find(id)->guid); });
}

int ModelExchange_i::ImportModel(const std::string& folder, const std::function<bool(int)>& takeDefinition, unsigned& errorBits) {
    enum { DONE = 0, IMPOSSIBLE = 2, IDENTICAL = 3, AUTOSAVED = 6 };
    errorBits = 0;
    whyNotImported.clear();
    const std::string path = databaseIn(folder);
    // Nothing has been touched up to here. Without an open model it is impossible, and the open
    // model itself is identical.
    if (!state().open || path == state().path) return state().open ? IDENTICAL : IMPOSSIBLE;
    if (!tool_exist_file(path)) return db_get_auto_save_full_dbname(path).empty() ? IMPOSSIBLE : AUTOSAVED;
    store::Store_c other, library(other, store::DB_LIBRARY);
    const store::LoadResult_s loaded = other.Load(path);
    // Problems are passed on even if loading fails, with 0x100 added as soon as there are any: 4
    // becomes 0x104.
    errorBits = loaded.problems ? loaded.problems | 0x100 : 0;
    if (!loaded) {
        printError("Error: %s cannot be imported: %s\n", path.c_str(), loaded.error.c_str());
        whyNotImported = loaded.error;
        return IMPOSSIBLE;
    }

    callbacks().AutoSaveModel();
    // Read before anything changes, so that tellWorsened has something to compare with.
    const std::map<int, int> states = statesOfConnections();
    formerNames().clear();
    // Leaving before Keep gives up what has been changed here, on which the return after Bring
    // relies.
    store::SavePoint_c whole(db().Journal());
    objects::ViewsWhileOthersCome_c views;
    // Has to go first: TakeNumbersOfHere levels the numbers in the other store, after which no
    // difference would be left to ask about.
    std::vector<Conflict_s> renumbered = TakeNumbersOfThere(other);
    const bool isRenumbered = !renumbered.empty();
    std::ranges::move(TakeNumbersOfHere(other), std::back_inserter(renumbered));
    Transfer_s definitions{library, db(store::DB_LIBRARY), isNewer, {}, false, {}, {}, {}, {}};
    const Ids_t wanted = chooseDefinitions(definitions, takeDefinition);
    TakeGuidsOfHere(other);
    const GotByFile_c gotByFile(other);
    // Joined before the objects are compared, so that what both have made alike already meets
    // under one GUID when ObjectsOfCopy_c is set up.
    const MadeHere_s made = joinMadeByBoth(other);
    ObjectsOfCopy_c objects(other, gotByFile, made);
    if (!objects.Bring(definitions, wanted)) return IMPOSSIBLE;
    objects.JoinBoth();
    views.Follow();
    objects.NoteArrivals(definitions);
    TellConflicts(renumbered, {});
    whole.Keep();
    tellWorsened(states);
    OfferStoredSketches();
    state().viewsChanged = true;
    // New numbers and joined connections count as a result, too, though no row may have come.
    const bool hasCome = !definitions.inserted.empty() || !definitions.updated.empty() || objects.HaveCome();
    if (hasCome || isRenumbered || objects.AreJoined()) return DONE;
    if (made.isAnyThereToo) Model_i::Get()->CommitChanges();  // as known to both, apart from what the user does next
    return IDENTICAL;
}

namespace {

// "1 3-5, 8" gives 1, 3, 4, 5 and 8. The dash is looked for from the second character, so that
// "-2" is a number and no range; "5-3" gives nothing. The limit of 100000 keeps a huge range from
// filling the memory.
std::set<int> numbersIn(const std::string& text) {  // "1 3-5, 8"
    std::set<int> numbers;
    std::string blanks = text;
    std::ranges::replace_if(
        blanks, [](char c) { return c == ',' || c == ';'; }, ' ');
    std::istringstream words(blanks);
    for (std::string word; words >> word;) {
        const size_t dash = word.find('-', 1);
        const int first = std::atoi(word.c_str()), last = dash == std::string::npos ? first : std::atoi(word.c_str() + dash + 1);
        for (int number = first; number <= last && numbers.size() < 100000; ++number) numbers.insert(number);
    }
    return numbers;
}

// The definitions of custom components and the drawn sections that objects name. The same one here is used, and a section of the same name.
bool takeDefinitions(const store::Store_c& other, const std::set<int>& objects, Transfer_s& t) {
    const store::Store_c& library = t.from;
    std::map<int, int>& ids = t.ids;
    Ids_t rows;
    const auto want = [&](int id) {
        const store::Object_s* row = library.Find(id);
        if (!row || row->father || ids.contains(id) || std::ranges::find(rows, id) != rows.end()) return;
        // The one here is used even if that of the other model is newer, unlike in an import. Only
        // what has neither its GUID nor a namesake here is copied, with its members.
        if (const store::Object_s* present = db(store::DB_LIBRARY).Find(row->guid)) {
            ids[id] = present->id;
        } else if (!takeNamesake(library, id, ids)) {
            std::ranges::copy(withMembers(library, {id}), std::back_inserter(rows));
        }
    };
    const auto wantWhatItNames = [&](const store::Store_c& database, int id) {
        for (const int named : referencesIn(database, id)) want(named);
        const auto* part = database.Get<db_part_s>(id);
        // A part names a drawn section by its profile text and not by a reference, so the sketches
        // are searched by name.
        for (const int sketch : part ? library.Ids(DB_SKETCH) : Ids_t())
            if (IsProfileOfSketch(part->profile, library.Get<db_sketch_s>(sketch)->name)) want(sketch);
    };
    for (const int id : objects) wantWhatItNames(other, id);
    // By index, as want appends: definitions that are named by definitions come along, to any
    // depth.
    for (size_t i = 0; i < rows.size(); ++i) wantWhatItNames(library, rows[i]);
    return transfer(t, rows);
}

void addPhasesAndLots(const store::Store_c& other, std::set<int>& objects) {  // in which they are; those of one number here are used
    std::set<int> phases;
    // Over a copy, since lots are added to the set in the loop. A lot is referred to by row, a
    // phase by number, so phases are looked up separately afterwards.
    for (const int id : Ids_t(objects.begin(), objects.end()))
        if (const auto* object = recordOf<db_object_s>(other.Find(id))) {
            phases.insert(object->phase);
            if (other.Get<db_lot_c_tag>(object->lot)) objects.insert(object->lot);
        }
    for (const int id : other.Ids(DB_PHASE))
        if (phases.contains(other.Get<db_phase_c_tag>(id)->number)) objects.insert(id);
}

bool isCopied(const store::Object_s& row) { return Model_i::Get()->KindHasPhase(row.type); }

// The groups of loads that they need, and that this model lacks.
void addLoadGroups(const store::Store_c& other, std::set<int>& objects, std::map<int, int>& known) {
    for (const int id : Ids_t(objects.begin(), objects.end()))
        for (const int reference : referencesIn(other, id))
            if (other.Get<db_loadgroup_s>(reference) && !known.contains(reference)) objects.insert(reference);
}

// Combinations of loads with the analysis they are for.
void addNotesOn(const store::Store_c& other, int id, std::set<int>& objects) {
    const auto isNote = [&](int row) { return !recordOf<db_object_s>(other.Find(row)) && !isOwnBusiness(other.Find(row)->type); };
    // Only for a row that is such a note itself; then the notes that refer to it come along.
    if (isNote(id)) std::ranges::copy_if(other.Referrers(id), std::inserter(objects, objects.end()), isNote);
}

// A mark holds for a part with its holes and cuts, and for a whole assembly.
Ids_t comeWithAllOfTheirs(const Transfer_s& t) {
    // Rows that are no objects of the model, or that are its own business, don't hinder. The
    // others must have been copied and still stand here.
    const auto hasCome = [&t](int id) {
        const auto found = t.ids.find(id);
        const bool isPieceOfModel = recordOf<db_object_s>(t.from.Find(id)) && !isOwnBusiness(t.from.Find(id)->type);
        return !isPieceOfModel || (found != t.ids.end() && db().Find(found->second));
    };
    Ids_t whole;
    // A part with two cuts, one of which was erased here again, is not listed, so its mark isn't
    // taken over.
    for (const auto& [there, here] : t.ids)
        if (db().Find(here) && std::ranges::all_of(t.from.Referrers(there), hasCome)) whole.push_back(here);
    return whole;
}

}  // namespace

int ModelExchange_i::CopyFromModel(const std::string& path, const std::string& phases, Ids_t& created) {
    created.clear();
    store::Store_c other, library(other, store::DB_LIBRARY);
    // The path may be a folder or the database itself.
    const std::string database = tool_exist_directory(path) ? databaseIn(path) : path;
    if (!state().open || !other.Load(database)) return 2;
    noteEntriesOfCopy(other);
    const std::set<int> numbers = numbersIn(phases);
    std::set<int> wanted;
    for (const int id : other.Ids()) {
        const store::Object_s* row = other.Find(id);
        const auto* object = dynamic_cast<const db_object_s*>(row->record.get());
        if (!object || isOwnBusiness(row->type) || !isCopied(*row)) continue;
        // The numbers asked for are those of the other model, so this has to happen before
        // TakeNumbersOfHere changes them. Without numbers everything is taken.
        if (!numbers.empty() && !numbers.contains(PhaseIn(other, *row))) continue;
        wanted.insert(id);
    }
    // Over a copy, as the set grows in the loop. What has a phase of its own is not fetched by its
    // partners, so that objects of phases that weren't asked for stay away.
    for (const int id : Ids_t(wanted.begin(), wanted.end())) {  // with their points, assemblies and cuts
        const Ids_t references = referencesIn(other, id);
        for (const int reference : references) {
            const store::Object_s* row = other.Find(reference);
            if (row && (row->type == DB_POINT || row->type == DB_ASSEMBLY)) wanted.insert(reference);
        }
        for (const int cut : other.Referrers(id)) {
            const store::Object_s* row = other.Find(cut);
            if (!row || isCopied(*row) || isOwnBusiness(row->type) || row->type == DB_ASSEMBLY) continue;
            wanted.insert(cut);
            addNotesOn(other, cut, wanted);
            // Fittings and cuts that refer to such a piece are taken as well, and below them the
            // points that define it.
            for (const int type : {DB_FITTING, DB_CUT})
                for (const int plane : other.Referrers(cut, type)) wanted.insert(plane);
            for (const int point : referencesIn(other, cut))
                if (const store::Object_s* defining = other.Find(point); defining && defining->type == DB_POINT) wanted.insert(point);
        }
    }
    bringEntries(entriesOf(other, {wanted.begin(), wanted.end()}));
    store::SavePoint_c whole(db().Journal());
    const std::vector<Conflict_s> renumbered = TakeNumbersOfHere(other);
    // After the renumbering, so that phases and objects are matched by the numbers they have now.
    addPhasesAndLots(other, wanted);
    Transfer_s t{other, db(), {}, {}, true, {}, {}, {}, {}};
    t.outside = [](int) { return 0; };
    formerNames().clear();
    Transfer_s definitions{library, db(store::DB_LIBRARY), {}, {}, false, {}, {}, {}, {}};
    // Definitions go first, as the objects are given their new rows through the ids.
    if (wanted.empty() || !takeDefinitions(other, wanted, definitions)) return 0;
    t.ids = definitions.ids;  // components name their definition
    knowLoadGroups(other, t.ids);
    addLoadGroups(other, wanted, t.ids);
    if (!transfer(t, {wanted.begin(), wanted.end()})) return 0;
    nameApart(definitions, t);
    nameLoadGroupsApart(t.inserted);
    {
        // What has its partners in phases that stay away.
        ChangeBracket bracket;
        for (const auto& [there, here] : t.ids) {
            const store::Object_s *original = other.Find(there), *copy = db().Find(here);
            // A copy that lacks something its original has is dissolved, if it is a component that
            // can be, and erased otherwise. The ids also hold definitions and load groups, hence
            // the tests for null.
            if (!original || !copy || objects::IsWhole(*copy->record, *original->record)) continue;
            if (!Model_i::Get()->ExplodeComponent(here)) objects::Erase(here);
        }
        for (const int id : t.inserted) objects::FreeSecondaries(id);
    }
    // After the loop above, since a part that has lost a piece there must not count as whole.
    noteNumbersOfOthers(comeWithAllOfTheirs(t));
    LeaveMarksOfGone(t.inserted);
    noteArrivals({&definitions, &t});
    const auto isHereToo = [&](int id) { return other.Get<db_part_s>(id) && db().Find(other.Find(id)->guid); };
    // One part whose GUID is here too is enough to show that both go back to the same model.
    arrivals().areFromACopy = std::ranges::any_of(wanted, isHereToo);
    TellConflicts(renumbered, {});
    whole.Keep();
    OfferStoredSketches();
    // Points, cuts and other companions are not reported, nor is what was erased again. If nothing
    // is left, the answer is 0, though definitions may have come.
    std::ranges::copy_if(t.inserted, std::back_inserter(created), [](int id) {
        const store::Object_s* row = db().Find(id);
        return row && isCopied(*row);
    });
    return created.empty() ? 0 : 1;
}

}  // namespace model
