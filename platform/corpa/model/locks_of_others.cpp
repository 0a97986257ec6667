/*
 * Puts back to the agreed state what was changed or deleted here on objects that somebody else has
 * locked in his packet. YieldToLocks picks these objects by GUID, and Yielding_c does the work:
 * Bring restores one that was deleted here, Put undoes the changes to one that is still here, with
 * its points, holes and cuts. Both go through the same BackToAgreed_c, append to the caller's list
 * what the user is to be told, and gather the ids that YieldToLocks answers. The other functions
 * answer questions about locks and about details in held parts.
 */
#include "corpa/model/locks_of_others.h"

#include <algorithm>
#include <ranges>

#include "corpa/model/agreed.h"
#include "corpa/model/back_to_agreed.h"
#include "corpa/model/rows.h"
#include "corpa/model/yielding_runs.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/rules.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"

namespace model {

namespace {

// Only the number 1 locks. An object without attributes, without this attribute or with another
// value in it counts as open.
bool isLocked(const store::Attributes_t* attributes) {
    const store::Value_t* const lock = attributes ? attributes->Get("OBJECT_LOCKED") : nullptr;
    return lock && *lock == store::Value_t(1);
}

bool wasLocked(int id) {  // when all agreed on it
    const Agreed_s* const before = agreedOn(id);
    return before && isLocked(before->attributes.get());
}

// The object itself is in the set even if it has no points. Parts and assemblies it refers to are
// left out, so they are not put back along with it.
std::set<int> withItsPoints(int id) {
    std::set<int> all{id};
    for (const int point : referencesIn(db(), id))
        if (db().Get<db_point_s>(point)) all.insert(point);
    return all;
}

// Climbs until the father is 0, so an object without a father is its own answer. The id must
// exist, because the row is read unchecked.
int outermost(int id) {
    while (const int father = db().Find(id)->father) id = father;
    return id;
}

class Yielding_c {
public:
    Yielding_c(const NameOf_t& nameOf, std::vector<Conflict_s>& told) : nameOf(nameOf), told(told) {}

    void Bring(int id, const store::Guid_s& guid) {
        agreed.Bring(id);
        const store::Object_s* const row = db().Find(guid);
        if (!row) return;
        const std::set<int> all = withItsPoints(row->id);
        TakeBackRuns(all);  // of connections that have gone on without it
        told.push_back(LostConflict(Conflict_s::LockedThere, *row));
        back.insert(all.begin(), all.end());
    }

    void Put(int id) {
        std::set<int> all = withItsPoints(id);
        // The points of today are not enough: the agreed record may refer to others that were
        // deleted or exchanged here since. They are asked for before the record that needs them is
        // put back.
        if (const Agreed_s* const before = agreedOn(id))
            for (const int point : referencesOf(*before->record)) {
                agreed.Bring(point);
                if (db().Get<db_point_s>(point)) all.insert(point);
            }
        // What was not changed here has nothing to undo, and what was never agreed on has no state
        // to go back to.
        std::erase_if(all, [](int one) { return !isContentChangedHere(one) || !agreedOn(one); });
        TakeBackRuns(all);
        for (const int one : all) {
            // A copy, because Put changes the row: the conflict compares this copy with what
            // stands there afterwards.
            const store::Object_s now = *db().Find(one);
            agreed.Put(one);
            Conflict_s conflict = ReplacedConflict(db(), now, nameOf, *db().Find(one), nameOf,
                                                   [](const std::string& name) { return !name.starts_with("__"); });
            conflict.what = Conflict_s::LockedThere;
            told.push_back(std::move(conflict));
        }
        back.insert(all.begin(), all.end());
        PutDetails(id);
    }

    const std::set<int>& Back() const { return back; }

private:
    // Three cases: a detail that was made here since is erased with its whole connection, one that
    // was agreed on and stands by itself is put back, and one that was deleted here is brought
    // back. A piece inside an agreed connection fits neither branch of the first loop and stays as
    // it is.
    void PutDetails(int part) {  // its holes and cuts
        std::set<int> added;
        for (const int id : db().Referrers(part)) {
            const std::set<int> all = withItsPoints(id);
            if (!objects::IsShapedBy(part, id) || std::ranges::none_of(all, isContentChangedHere)) continue;
            const int top = outermost(id);
            if (!agreedOn(top) && isContentChangedHere(top))
                added.insert(top);
            else if (top == id)
                for (const int one : all) agreed.Put(one);
        }
        // Walks a copy of the list, because Bring works on the object that the list comes from.
        for (const auto& [id, guid] : BackToAgreed_c::Deleted_t(agreed.Deleted()))
            if (const Agreed_s& before = *agreedOn(id); !before.father && std::ranges::count(referencesOf(*before.record), part))
                agreed.Bring(id);
        // Erasing waits for the end, and the set holds a connection once even if it has made
        // several holes in the part. One that is no longer there when its turn comes is skipped.
        for (const int id : added) {
            if (!db().Find(id)) continue;
            told.push_back(LostConflict(Conflict_s::LockedThere, *db().Find(id)));
            objects::Erase(id);
        }
    }

    const NameOf_t& nameOf;
    std::vector<Conflict_s>& told;
    BackToAgreed_c agreed;
    std::set<int> back;
};

}  // namespace

std::set<int> YieldToLocks(const store::Store_c& packet, const NameOf_t& nameOf, std::vector<Conflict_s>& told) {
    Ids_t locked;
    for (const int id : packet.Ids())
        if (isLocked(packet.Find(id)->attributes.get())) locked.push_back(id);
    // Without a locked object in the packet nothing here is touched.
    if (locked.empty()) return {};
    const objects::Quiet_c quiet;
    Yielding_c yielding(nameOf, told);
    // Taken before anything is brought back, so the search below sees the deletions as they were
    // at the start.
    const BackToAgreed_c::Deleted_t deleted = BackToAgreed_c().Deleted();
    const auto guidOf = [&packet](int foreign) -> const store::Guid_s& { return packet.Find(foreign)->guid; };
    // Moves the objects that are missing here to the front and keeps the order within both groups.
    // With 4, 7 and 9 locked and only 7 present, the list becomes 4, 9, 7 and isThere covers just
    // the 7.
    const auto isThere = std::ranges::stable_partition(locked, [&](int foreign) { return !db().Find(guidOf(foreign)); });
    for (const int foreign : std::ranges::subrange(locked.begin(), isThere.begin())) {  // first: the others bring these along, untold
        const auto gone = std::ranges::find(deleted, guidOf(foreign), &BackToAgreed_c::Deleted_t::value_type::second);
        if (gone != deleted.end() && !wasLocked(gone->first)) yielding.Bring(gone->first, gone->second);
    }
    // Only a lock that is new to us makes our work yield: if it was agreed on already, or the
    // object is locked here as well, the object stays as it is.
    for (const int foreign : isThere)
        if (const store::Object_s* const present = db().Find(guidOf(foreign));
            present && !wasLocked(present->id) && !isLocked(present->attributes.get()))
            yielding.Put(present->id);
    return yielding.Back();
}

bool IsLocked(const store::Object_s& row) { return isLocked(row.attributes.get()); }

// Answers the outermost object, not the hole. If connection 10 came with its hole 12 and the hole
// shapes the held part 5, which did not come, the answer holds 10. A hole whose connection did not
// come is left out, and so are ids that no longer exist.
std::set<int> OnHeldParts(const Ids_t& inserted, const std::function<bool(const store::Object_s& part)>& isHeld) {
    const std::set<int> came(inserted.begin(), inserted.end());
    std::set<int> found;
    for (const int id : inserted)
        for (const int part : db().Find(id) ? referencesIn(db(), id) : Ids_t()) {
            const bool isOnHeld = !came.contains(part) && db().Get<db_part_s>(part) && isHeld(*db().Find(part));
            if (isOnHeld && came.contains(outermost(id)) && objects::IsShapedBy(part, id)) found.insert(outermost(id));
        }
    return found;
}

// A point counts as locked as soon as one of the parts that refer to it does. An object that was
// never agreed on does not count, whatever its attribute says.
bool WasLockedHere(const store::Object_s& row) {
    if (row.type == DB_POINT)
        return std::ranges::any_of(db().Referrers(row.id, DB_PART), [](int part) { return WasLockedHere(*db().Find(part)); });
    return isLocked(row.attributes.get()) && agreedOn(row.id) && !wasLocked(row.id);
}

}  // namespace model
