#pragma once

// Who moves an end of a part means the end that he sees: fittings, line cuts and cuts with other parts that shape it go along, whichever
// way the end moves.

#include <array>
#include <functional>
#include <vector>

#include "corpa/objects/cut_depths.h"
#include "corpa/records/part.h"
#include "geometry/plain.h"

namespace model::objects {

struct CutEnd_s {
    Vector_c at, out;  // out of the part, along it
    bool operator==(const CutEnd_s&) const = default;
};
using CutEnds_t = std::array<CutEnd_s, 2>;

struct CutForm_s {                // of a part that is cut
    CutEnds_t ends;               // of a section
    std::vector<Piece_s> pieces;  // none of curved ones
    bool operator==(const CutForm_s&) const = default;
};
CutForm_s FormOf(const db_part_s&, const Vector_c& start, const Vector_c& end);  // its definition points stand, or stood, there

bool HasOwnCuts(int part);                           // that the user has made: components make theirs anew
Ids_t SaddlesAt(int part, const db_cut_s& fitting);  // a tube is fitted to another one by a plane and by that one, whose axis lies in it
Vector_c OutOf(const db_cut_s&);                     // towards what goes away

constexpr const char* ImportedAttribute = "__imported";  // of a part that a file has brought, or brought back

// Members come with their ends cut to what they meet. A connection that has been made there cuts them itself, also when that changes:
// planes in the place of its own go. True: one of them had cut more off, so the connection is to run again.
bool LeaveCutsTo(int connection);

// What hasChanged tells of stays, as that has been moved already. An end that a user puts onto a cut is meant to lie there; one that a grid
// has dragged only comes there by chance. Answers the cutters that have gone along with an
// end; the others still follow the faces through which they come.
enum class EndMover_e { User, Grid };
Ids_t TakeCutsAlong(int part, const CutForm_s& before, const CutForm_s& now, EndMover_e, const std::function<bool(int)>& hasChanged);

void ShiftCutter(int id, const Vector_c& by);

// The opening that a user has cut for a branch, with a bar on its axis, goes with that, and stays there when the pipe is moved.
// `before`: the branch's ends
void TakeOpeningsOfBranchAlong(int branch, const std::array<Vector_c, 2>& before, const std::function<bool(int)>& hasChanged);
void LeaveOpeningsAtBranches(int pipe, const CutForm_s& before, const CutForm_s& now);

}  // namespace model::objects
