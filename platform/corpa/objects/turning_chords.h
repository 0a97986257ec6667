#pragma once

// Trusses, ramps and their railings turn when one of the levels between which they slope goes up, or when their bay gets wider. They stay
// as deep as they are, with all that lies and stands on them.

#include <functional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "corpa/objects/touching.h"
#include "corpa/objects/trusses.h"

namespace model::objects {

// Of another storey: the chord that ends on the levels turns with them, and so do those that stand on it or hang from it. Answers how far
// each point goes of all these, and of what they carry.
std::unordered_map<int, std::vector<double>> TurnChords(Ways_t&, const std::vector<Reach_s>& all, const std::unordered_set<int>& fixed);

class OnRamps_c {  // of another bay; made while all stands where it was
public:
    OnRamps_c(Ways_t&, const std::vector<Reach_s>& all, const std::unordered_set<int>& stairs, const Trusses_c& trusses);
    using Drag_t = std::function<void(int id, const std::function<Vector_c(const Vector_c&)>& placeOf)>;
    void KeepHeights(const Drag_t&) const;  // once all has gone along

private:
    struct End_s {
        int piece = 0;
        size_t which = 0;
        Vector_c then;
    };
    struct Ramp_s {
        End_s low, high;
        std::vector<const Reach_s*> carried;
    };
    std::vector<Ramp_s> ramps;
};

}  // namespace model::objects
