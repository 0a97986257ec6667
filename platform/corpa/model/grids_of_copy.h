#pragma once

// A copy of this model is imported, and a grid has changed here or there since both were one. Its lines are joined, and the steel of both
// stands on them: what has come from the copy is treated as the work of a user who changes the grid here as he did there. Only for the
// sources of this folder.

#include <map>
#include <optional>
#include <set>
#include <unordered_set>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/model/events.h"
#include "corpa/model/grid_history.h"
#include "corpa/model/transfer.h"

namespace model {

class GridsOfCopy_c {
public:
    GridsOfCopy_c(const store::Store_c& copy, const std::optional<Parting_s>&, bool hasWorkHere);

    bool Joins(const store::Object_s&) const;  // a grid of both, or one of its lines

    // What has only gone along with lines there stays where it is here, and goes along with it when the lines have been joined. Else steel
    // of both would not fit. Where nothing has been done here, all comes as it is there.
    bool AreJoined() const { return hasWorkHere && !grids.empty(); }
    bool IsOnlyDragged(const store::Object_s& incoming) const { return AreJoined() && parting->draggedThere.contains(incoming.id); }
    void NotePlace(const store::Object_s& present, const store::Object_s& incoming);  // something else has changed on it
    void KeepPlace(store::Record_s&) const;                                           // of a record that comes in

    // `former`: as objects were here in whose place others have come.
    std::vector<Conflict_s> Join(const Transfer_s& came, const std::map<int, store::Object_s>& former) const;

private:
    // Where only the other one has changed grids: what he has left in place, and what has come as it stands there. Judged here again, by
    // neighbours that have come to their new place already, it might go along.
    std::unordered_set<int> standingAsThere(const Transfer_s& came) const;

    struct Both_s {
        GridState_s before, there;
        bool isLaterThere = false;
    };
    std::map<int, Both_s> grids;  // by their identifier here
    const store::Store_c& copy;
    const std::optional<Parting_s>& parting;
    const bool hasWorkHere;
    std::set<int> placedHere;
};

}  // namespace model
