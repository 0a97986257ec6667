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
    std::vector<int> nodes;  // indexes
};
std::vector<HeldNodes_s> diaphragmsOf(const Frame_s&);

}  // namespace analysis
