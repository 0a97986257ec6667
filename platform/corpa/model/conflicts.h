#pragma once

// What a read-in takes of this user's own work: objects on which both have worked, and what falls with those that one of them has deleted.

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "corpa/store/store.h"

namespace model {

struct Conflict_s {
    enum What_e {
        Replaced,
        DeletedByOthers,
        DeletedHere,
        Fallen,             // with something that one has deleted
        Remarked,           // both had given its mark, to different parts
        RemarkedThere,      // the same, and that of a copy which was imported has given way
        Kept,               // a phase or lot that one has deleted, and the other uses
        Stayed,             // changed in a copy that was imported, but later here
        Twice,              // each has made one in the same place
        Doubled,            // it has come, or was changed, where another one stands
        LeftBehind,         // the parts that it joins have gone apart
        InOpening,          // bars of one, on a part with an opening of the other: they may stand in it
        InJoint,            // a member of one, in what a connection of the other has joined
        Renumbered,         // a phase or lot, as each has made one of its number
        LockedThere,        // without knowing of the lock, this user has changed or deleted it: it is as it was
        ChangedBeforeLock,  // by others, before this user has locked it
        LockedHere,         // so that an import leaves it as it is
        Made,               // by others alone, as the next two: no conflict
        Changed,
        Deleted
    } what = Replaced;
    std::string guid, object;  // as users know it: "Beam (P/3) id: 126"
    std::string writer;        // of the other work
    struct Field_s {
        std::string name, ours, theirs;  // "place.rotation"; texts without quotes, references as GUIDs, points as x y z
    };
    std::vector<Field_s> fields{};  // that differ, of one that was replaced. Of its points: "start"
    std::string place{};            // in the grid, of one that is gone
};

std::vector<Conflict_s> TakeConflicts();  // of all read-ins and imports since the last call, each object once

// ---- For the library's own sources

using NameOf_t = std::function<std::string(int id)>;  // of a reference

Conflict_s ReplacedConflict(const store::Store_c&, const store::Object_s& ours, const NameOf_t&, const store::Object_s& theirs,
                            const NameOf_t& there, const std::function<bool(const std::string& field)>& isDisputed);
// Who has made the second of them alone would have been told at once.
std::vector<Conflict_s> BarsAndOpeningsOfBoth(const std::set<int>& changedByOthers, const std::function<bool(int)>& isOurs);
Conflict_s LostConflict(Conflict_s::What_e, const store::Object_s& lost);
void TellConflicts(const std::vector<Conflict_s>&, const std::string& writer);
bool isInConflict(int id);  // and has been told so

}  // namespace model
