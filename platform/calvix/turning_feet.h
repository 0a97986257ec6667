#pragma once

// Hinged feet of columns about whose upright axes nothing else holds the frame. For the library's own sources.

#include <vector>

#include "calvix/frame.h"

namespace analysis {

// A column with hinged beams would spin on such a foot, which therefore holds it there, though its support is free. Indexes of nodes
std::vector<int> feetThatHoldTheTwist(const Frame_s&);

}  // namespace analysis
