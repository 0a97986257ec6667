#pragma once

// A copy of this model is imported. Of an object that was changed in one model only, that state holds; else the later one, and the user
// hears what the other one was. Only for the sources of this folder.

#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_set>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/model/details_of_copy.h"
#include "corpa/model/events.h"
#include "corpa/model/got_by_file.h"
#include "corpa/model/lists_of_both.h"
#include "corpa/model/marks_from_copy.h"
#include "corpa/model/merge.h"
#include "corpa/model/merge_fields.h"
#include "corpa/model/state.h"
#include "corpa/model/transfer.h"
#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model {

bool isNewer(const store::Object_s& present, const store::Object_s& incoming);

class ChangedInBoth_c {
public:
    ChangedInBoth_c(const store::Store_c& copy, const GotByFile_c&);  // before anything comes
    ChangedInBoth_c(const ChangedInBoth_c&) = delete;
    ChangedInBoth_c& operator=(const ChangedInBoth_c&) = delete;

    const std::optional<Parting_s>& Parting() const { return parting; }
    const std::map<int, store::Object_s>& Former() const { return former; }
    bool HasWorkHere() const;

    // --- One object of both

    bool IsReplaced(const store::Object_s& present, const store::Object_s& incoming) const;
    void Note(const store::Object_s& present, const store::Object_s& incoming, bool isReplaced);
    // What only one of them has changed stays, field by field. None: one of them has it as it was, or holds as a whole. `isPlaceLeft`: that
    // of a grid, whose lines are joined afterwards.
    std::optional<bool> Merge(const store::Object_s& present, const store::Object_s& incoming, bool isPlaceLeft);
    void KeepOurs(store::Record_s& theirs) const;
    void KeepOurs(int id, store::Attributes_t& theirs) const;

    // --- Connections and their pieces

    // Connections that have only gone along with lines there do so here, too.
    void LeaveRunsToLines();
    // New pieces there of components that stay as they are here.
    void LeavePieces(Ids_t& ids) const;
    // And the other way round.
    void DropPieces() const;
    Ids_t ConnectionsAsThere(const Transfer_s& came) const;
    // They were made for neither what has come alone nor what was here alone. `isAllOurs`: lines will take along what is here.
    Ids_t Components(const Transfer_s& came, bool isAllOurs) const;
    // What one has moved off its joint stays off it, though the connection of the other one still holds it.
    void LeaveParted(const Transfer_s& came) const;
    void JoinBehindWebs(const Transfer_s& came) const;
    // A connection keeps a beam that only one side has: the other one has deleted it, or not heard of it yet. Answers those that have got
    // one.
    Ids_t JoinBeamsOfBoth(const Transfer_s& came) const;

    // --- What else belongs to objects of both

    void LeaveLockedParts(const Transfer_s& came);
    // What one has put on a part follows what the other has done to it.
    void BringDetailsToTheirParts(const Transfer_s& came, bool areAllLeft) {
        model::BringDetailsToTheirParts({copy, parting, changedHere, deletedHere, contested, former, merges, conflicts}, came, areAllLeft);
    }
    void TakeMarks(const Transfer_s& came, const std::map<int, std::string>& marksBefore) const { marks.Take(came, marksBefore, former); }
    void JoinLists(const Transfer_s& came) const { lists.Join(came); }

    // --- Gone here or there

    // Both had them when the copy was made, and nobody has touched them there: what was undone here leaves no trace.
    Ids_t GoneHere(const Transfer_s& came) const;
    std::set<int> ChangedOf(const Ids_t& objects) const;         // or moved, or with something new on them
    std::set<int> ChangedThereOf(const Transfer_s& came) const;  // new here, and old there
    Ids_t DeletedThere() const;
    // Of two parts that have been combined here, the copy may have something new on the second one: it comes on the whole.
    void KnowTakenIn(Ids_t& ids, std::map<int, int>& known) const;
    // And the other way round. Answers what has gone with that.
    std::set<int> HandOverTakenIn(const Ids_t& deletedThere) const;
    std::vector<std::string> DrawingsThere() const;  // that have been made or changed since the last import

    // --- At the end

    bool Tell() const;  // false: nothing may be replaced
    // So that what has come doesn't count as changed here next time, and the other model knows that its changes were seen.
    void Remember(bool hasTaken) const;

private:
    // The copy has had what was made here, and has something else now.
    bool HasSeenOther(int component, int there) const;
    // The same in both stays. Where nobody has changed it since both took each other's work in, but each has built it anew then, the later
    // one holds as a whole: is that in the copy? None: it is another case.
    std::optional<bool> HoldsAsThere(int component, int there) const;
    bool AreAsThere(const Ids_t& members, const Ids_t& there) const;
    // Both have moved one column, and one place holds: with it what connections have made there, unless a user has changed that.
    void DecideRuns();
    // What the other one has made anew for his parts stands at places where these are no longer: it is built again for the parts of both.
    bool HasOnlyFollowedLines(int id, const store::Object_s& other) const;
    std::optional<bool> runOf(const store::Object_s& row) const;

    // And not only dragged by a grid: that follows the grid as it will be.
    bool isOwnHere(const store::Object_s& row) const { return isChangedHere(row) && !parting->draggedHere.contains(row.id); }
    bool isOwnThere(const store::Object_s& row) const { return isChangedThere(row) && !parting->draggedThere.contains(row.id); }

    bool isChangedThere(const store::Object_s& row) const { return parting && parting->changedThere.contains(row.id); }
    bool isChangedHere(const store::Object_s& row) const;
    // By a lock that the copy doesn't know. What an import has locked gets the next state of it.
    bool isHeld(const store::Object_s& row) const;
    bool joinsHeld(const store::Object_s& row) const;     // a component or its piece: it would give the part another shape
    bool followsParts(const store::Object_s& row) const;  // the point at which a detail stands

    const store::Store_c& copy;
    const GotByFile_c& gotByFile;
    const ListsOfBoth_c lists;
    const std::optional<Parting_s> parting;
    std::unordered_set<int> changedHere;  // before anything came
    MarksFromCopy_c marks{copy, parting};
    std::map<int, Ids_t> beams;  // of connections, then
    struct Parted_s {
        double cutOff = 0;
        std::set<int> held;  // what the connection still cuts
    };
    std::map<int, Parted_s> partedHere;  // connections that have let go of a part, then
    std::map<int, bool> runs;            // of components that are as one of both has them: whether that is in the copy
    const std::unordered_set<store::Guid_s> deletedHere = deletedIn(db());
    std::set<int> contested;
    std::map<int, store::Object_s> former;  // parts and points in whose place others have come
    std::map<int, FieldMerge_c> merges;     // objects that are partly as here, partly as there
    std::vector<Conflict_s> conflicts;
    std::string replaced;
};

}  // namespace model
