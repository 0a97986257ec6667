#pragma once

// Holes that a user has drilled in one bar keep their distance from its end where that moves, as vents of a diagonal do in another bay.
// Those in a plate keep it from the edge beside which they lie.

#include <functional>
#include <utility>
#include <vector>

#include "corpa/objects/cut_depths.h"
#include "corpa/records/part.h"
#include "voluma/frame.h"

namespace model::objects {

bool HasOwnHoles(int part);
// Were these its ends: groups farther from both than that. Copies in a row stay together.
std::vector<Ids_t> HolesBetween(int part, const Vector_c& start, const Vector_c& end);
solids::PartFrame_s LineOf(const db_part_s&, const Vector_c& start, const Vector_c& end);  // along which it was drawn

// Which stood so to the beginning of the one line, and come to stand so to that of the other
void PlaceHoles(int group, const solids::PartFrame_s& before, const solids::PartFrame_s& now);

// `stays`: it has been moved itself
void TakeHolesAlong(int part, const solids::PartFrame_s& before, const std::function<bool(int)>& stays);

void TakeHolesOfPlateAlong(int plate, const Piece_s& before, const std::function<bool(int)>& stays);

// A connection makes a member longer by its cut alone, when what it ends at has moved.
class CutEnds_c {  // as they are before the connection runs
public:
    explicit CutEnds_c(int connection);
    void TakeHolesAlong() const;

private:
    std::vector<std::pair<int, solids::PartFrame_s>> drilled;
};

}  // namespace model::objects
