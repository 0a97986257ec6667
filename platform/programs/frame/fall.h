#pragma once

#include <functional>
#include <vector>

#include "solver.h"

namespace frame {

// The first order doesn't see that a frame gives way under its axial forces. `isTold` leaves out members of which the user knows already
// that they are too weak for those of a result.
struct Fall_s {
    int result = -1, node = 0, direction = 0;  // indexes; none: it stands
};
Fall_s FindFall(const Model_s&, const Push_t&, const std::vector<Result_s>&,
                const std::function<std::vector<char>(const Result_s&)>& isTold);

}  // namespace frame
