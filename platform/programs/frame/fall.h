#pragma once

#include <functional>
#include <span>
#include <vector>

#include "solver.h"

namespace frame {

// How near the frame is to giving way, from 1 on it does, under the greatest pressures of all results at once
struct Sway_s {
    double share = 0;
    std::vector<double> pressure;  // of the members
};
Sway_s FindSway(const Model_s&, const Push_t&, std::span<const Result_s>);

// The first order doesn't see that a frame gives way under its axial forces. `isTold` leaves out members of which the user knows already
// that they are too weak for those of a result. The model has no cases.
struct Fall_s {
    int result = -1, node = 0, direction = 0;  // indexes; none: it stands
    double share = 0;                          // of what it bears; from 1 on it counts as fallen
    std::vector<double> resists;               // how much of that each member does
};
Fall_s FindFall(const Model_s&, const Push_t&, const std::vector<Result_s>&,
                const std::function<std::vector<char>(const Result_s&)>& isTold);

}  // namespace frame
