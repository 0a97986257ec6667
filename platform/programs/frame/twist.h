#pragma once

// Beams that turn freely at their ends, and stand only as what ends on them would have to be twisted

#include <span>
#include <vector>

#include "solver.h"

namespace frame {

Vector_t Run(const Model_s&, const Member_s&);  // from its start to its end

// For each member, the first of those that bend on into each other in one line
std::vector<size_t> FirstInLine(const Model_s&, double leastCosine);

// A joint that lets a beam bend freely doesn't clamp what it ends on either, though it keeps the beam itself from rolling. Throws
// std::runtime_error, as Solve does, where a loaded part of the frame would go down without that.
void RefuseHeldByTwist(const Model_s&, std::span<const Result_s>);

}  // namespace frame
