#pragma once

// Stirrups stand square to their part. A section in the very plane of one would cut it lengthwise, and nobody would see it.

#include <set>
#include <vector>

#include "plana/records.h"

namespace drawings {

class Stirrups_c {  // those of a part along a direction in a system; one looks against it
public:
    Stirrups_c(int part, const drCoordinateSystem_s&, const Vector_c& toward);

    double Before(double plane) const;   // the same plane, or right before the stirrup that it would cut
    double Nearest(double plane) const;  // right before the nearest one
    bool Stand(double from, double to) const;
    const std::set<int>& Groups() const { return groups; }

private:
    struct Place_s {
        double from, to;
        auto operator<=>(const Place_s&) const = default;
    };
    std::vector<Place_s> places;
    std::set<int> groups;
};

}  // namespace drawings
