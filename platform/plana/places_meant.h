#pragma once

// Which of the places that a part shows people mean when they point there.

#include <vector>

#include "plana/records/small.h"

namespace drawings {

enum PlaceRank_e {  // of those that lie close together the first is meant
    OUTERMOST,      // a corner of the whole, or what stands by itself
    ON_OUTLINE,
    WITHIN  // on an inner or hidden edge, or at the end of an axis
};
struct LineRanks_s {  // they are the flags of a line to which the cursor snaps
    int line = OUTERMOST, start = OUTERMOST, end = OUTERMOST;
};
LineRanks_s ranksOf(const drSnapLine_s&);
void setRanks(drSnapLine_s&, const LineRanks_s&);
// Of a point that was taken from one of these lines; others stand by themselves.
int rankOf(const std::vector<drSnapLine_s>&, const drSnapPoint_s&);

// A solid has facets in place of roundings, and its edges are divided where they meet others: people see one line.
std::vector<drSnapLine_s> joinedLines(std::vector<drSnapLine_s>);
// Of one part; those that lie within stay there. Where sides would meet that a rounding joins, a line without length tells the corner.
void rankLines(std::vector<drSnapLine_s>&);

}  // namespace drawings
