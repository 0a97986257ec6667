#pragma once

// Pipes that run along a sloping member, on brackets at its side, go on running along it when a grid gives it another slope.

#include <functional>
#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

class RunsOnBrackets_c {  // found while all stands as it was
public:
    RunsOnBrackets_c(const std::vector<Reach_s>& all, const Stairs_c&);
    using Drag_t = std::function<void(int, const std::function<Vector_c(const Vector_c&)>&)>;
    void GoAlong(const Drag_t&) const;  // once all else has moved

private:
    struct Run_s {
        const Reach_s* own = nullptr;
        const Reach_s* carrier = nullptr;
        double half = 0, halfOfBracket = 0;  // of their sections: on the edge of a bracket a steeper pipe lies higher
        bool isAbove = true;                 // else it hangs under them
    };
    std::vector<Run_s> runs;
};

}  // namespace model::objects
