#pragma once

// What plates and slabs do to the bars about them. For the library's own sources.

#include <set>
#include <vector>

#include "calvix/frame.h"
#include "calvix/result_store.h"

namespace analysis {

// Braces that end on a gusset reach the axis of the part that it is fixed to.
void extendThroughGussets(Frame_s&);

struct HeldNodes_s {  // by a rigid diaphragm, in its plane
    int area = 0;     // identifier
    Vector_c origin, normal;
    std::vector<int> nodes;  // indexes, ascending
};
std::vector<HeldNodes_s> diaphragmsOf(const Frame_s&, int area = 0);  // 0: of all areas
std::vector<int> membersAlong(const Frame_s&, const HeldNodes_s&);    // that it holds sideways from end to end: indexes

// Such parts that would pull or press if the diaphragm didn't take what diagonals bring to their ends, as the chord of a truss does: by the
// sum of these load groups
Ids_t partsRelieved(const Frame_s&, const ResultStore_c&, const std::set<int>& groups);

}  // namespace analysis
