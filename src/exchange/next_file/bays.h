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
    struct Assumed_s {
        // A bay or storey with another length, and twice that with one of 3 m more or less: it costs as much as it counts that so many
        // (0 to 1) of the ends at one line are alike.
        double costOfBay = 0.2;
        Vector_c first{};                                        // how far all have moved, but for that
        double longestWay = std::numeric_limits<double>::max();  // of a line, beside
    };
    Bays_c(const std::vector<Line_t>& was, const std::vector<Line_t>& now, const Assumed_s&);

    Line_t MovedWithThem(Line_t) const;  // each of its points with what is nearest to it
    double Longest() const;              // of these ways, in all directions together
    Vector_c WayOfAll() const;           // how far all have moved, beside: none in a direction in which some line has stayed

private:
    std::array<Vector_c, 3> axes{Vector_c(1, 0, 0), Vector_c(0, 1, 0), Vector_c(0, 0, 1)};
    std::array<std::map<double, double>, 3> ways;  // of each line, by where it was
};

}  // namespace next_file
