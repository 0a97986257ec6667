#pragma once

// Who puts holes, bars or a connection on a part doesn't know yet that somebody else has divided it. For him the division is done once
// more: what he has made finds its piece as if one user had done both.

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "corpa/objects/part_details.h"

namespace model::objects {

struct Division_s {
    int piece = 0, original = 0;
    PartThen_s before;           // the original one, as it was until then
    std::vector<Vector_c> line;  // along which it was divided; of a beam one point
};
void NoteDivision(int piece, const PartThen_s& before, const std::vector<Vector_c>& line);
std::optional<Division_s> DivisionOf(int piece);  // none: it is no piece, or the original one is gone

// `parts`: as somebody has them, who has put `details` on them. Both get what he would have after the division. False: the line misses the
// part as he has it.
bool DivideAgain(const Division_s&, std::map<int, PartThen_s>& parts, std::set<int>& details);

}  // namespace model::objects
