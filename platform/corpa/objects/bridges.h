#pragma once

// Bridges from one house to another. Where one of these gets higher or lower, a bridge slopes otherwise, with all that lies on it or hangs
// under it: decks, bracing, pipes, toe boards.

#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

// A bridge between two houses that comes in several lengths, end to end
struct SplicedBridge_s {
    struct Length_s {
        Reach_s own;
        std::vector<double> ways;  // how far its points go up
    };
    std::vector<Length_s> lengths;
    Vector_c end;  // at the other house, where it stays
};
// From the length that leaves the first house, whose end `near` goes up by so much. Those that slope share that out, level ones stay level.
SplicedBridge_s SplicedBridgeFrom(const Reach_s& first, size_t near, double way);

class Bridges_c {
public:
    void Add(const Reach_s& beam, const std::vector<double>& ways);  // how far its ends go up
    bool IsEmpty() const { return beams.empty(); }
    Ids_t PartsAround() const;

    // How far these points of a part go up. Empty: not all of them are at a beam, or between two.
    std::vector<double> WaysOf(const std::vector<Vector_c>& points) const;

private:
    struct Beam_s {
        Vector_c a, run;  // as seen from above, the latter with a length of 1
        double length = 0, rise = 0, ways[2] = {}, halfWidth = 0;
    };
    std::vector<Beam_s> beams;
    geometry::Extrema_c around;
};

}  // namespace model::objects
