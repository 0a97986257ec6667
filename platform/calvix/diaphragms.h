#pragma once

// Slabs that hold the nodes in their plane together. For the library's own sources.

#include <vector>

#include "calvix/frame.h"

namespace analysis {

struct HeldNodes_s {
    int area = 0;  // identifier
    Vector_c origin, normal;
    std::vector<int> nodes;  // indexes
};

std::vector<HeldNodes_s> diaphragmsOf(const Frame_s&);

}  // namespace analysis
