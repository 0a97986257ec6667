#pragma once

// Objects held against each other length by length. The keys of compare.h put each length into a cell of a grid: that is quick, but two
// lengths that differ by a hundredth may lie on either side of a line. Only for the sources of this folder.

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "geometry/plain.h"

namespace model {

struct Spot_s {                    // an edge, a bar, a corner of a member
    uint64_t what = 0;             // only equal ones may lie on each other
    std::vector<Vector_c> points;  // in the model's system, read from either end
    double tolerance = 1;
};

struct Form_s {
    std::string what;                    // all that is no length
    std::vector<geoMatrix4x3_t> places;  // from the model's system to where equal objects lie on each other, in one of them
    std::vector<Spot_s> spots;
};

class Likeness_c {  // of objects any two of which differ by less than the tolerance
public:
    // Each form is one way to see the object. False: it differs from one of those before, and is not taken.
    bool Take(const std::vector<Form_s>&);
    bool Holds(const std::vector<Form_s>&) const;

private:
    struct Known_s {
        uint64_t what = 0;
        double at = 0;                           // x of its first point, in the first object
        std::vector<geometry::Extrema_c> reach;  // of each point, in all objects
        double tolerance = 1;
        bool isTiny = false;  // others may lack it
    };
    struct Match_s {
        size_t known;
        std::vector<Vector_c> points;
    };
    using Matches_t = std::vector<Match_s>;
    std::optional<Matches_t> Match(const Form_s&, const geoMatrix4x3_t& place) const;
    std::optional<Matches_t> Match(const std::vector<Form_s>&) const;

    bool isEmpty = true;
    std::string what;
    std::vector<Known_s> known;  // sorted by `what` and `at`
};

}  // namespace model
