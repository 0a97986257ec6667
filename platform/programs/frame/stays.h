#pragma once

// Whether what meets a pressed part is stiff enough to hold it

#include <span>
#include <vector>

#include "design.h"

namespace frame {

struct Line_s {                             // a part, with those that go on in its line, between the places that seem to hold it
    size_t axis = 0;                        // about which it buckles
    Vector_t way;                           // in which it gives then
    std::vector<double> at;                 // along the line; ascending
    std::vector<int> nodes;                 // indexes
    std::vector<char> isSure;               // else something only holds it by its bending
    std::vector<Vector_t> arms;             // from the nodes to the line
    std::vector<std::vector<int>> members;  // indexes of those of the part, up to each of these places
};

// Parts buckle on past whatever is too soft to hold what presses them, or hangs on them itself: there their lengths grow. They shrink where
// others hold them by their bending.
void BuckleOn(const std::vector<Line_s>&, const Model_s&, const Push_t&, std::span<const Result_s>, std::vector<Strut_s>&,
              std::vector<ConcretePart_s>&);

}  // namespace frame
