#pragma once

// What plates and slabs do to the bars about them. For the library's own sources.

#include <vector>

#include "calvix/frame.h"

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

}  // namespace analysis
