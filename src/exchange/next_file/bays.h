#pragma once

// How the lines of a grid have moved between two files: each by itself in x, y and z, as told by the members that end there.

#include <array>
#include <limits>
#include <map>
#include <vector>

#include "exchange/next_file/lines.h"

namespace next_file {

class Bays_c {
public:
    Bays_c() = default;
    // Each bay or storey that has another length costs as much as it counts that so many (0 to 1) of the ends at one line are alike,
    // and twice that when it is 3 m longer or shorter.
    // `first`: how far all have moved, but for that. No line moves farther than `longestWay` beside.
    Bays_c(const std::vector<Line_t>& was, const std::vector<Line_t>& now, double costOfBay, const Vector_c& first = {},
           double longestWay = std::numeric_limits<double>::max());

    Line_t MovedWithThem(Line_t) const;  // each of its points with what is nearest to it
    double Longest() const;              // of these ways
    bool HaveStayedSomewhere() const;    // in each direction

private:
    std::array<Vector_c, 3> axes{Vector_c(1, 0, 0), Vector_c(0, 1, 0), Vector_c(0, 0, 1)};
    std::array<std::map<double, double>, 3> ways;  // of each line, by where it was
};

}  // namespace next_file
