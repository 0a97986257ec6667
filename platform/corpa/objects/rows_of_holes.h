#pragma once

// Holes that are set out along a bar as one: at equal distances, or with two or three that repeat, as bearings with two holes each.

#include <vector>

namespace model::objects {

struct RowOfHoles_s {
    static constexpr double SameGap = 0.1;
    double from, to;        // along the bar
    double ownFrom, ownTo;  // without holes that belong to a joint beside it
    bool Has(double at) const { return at > ownFrom - SameGap && at < ownTo + SameGap; }
};
std::vector<RowOfHoles_s> RowsAmong(std::vector<double> holes);

}  // namespace model::objects
