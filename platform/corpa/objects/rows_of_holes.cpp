/*
 * Finds, among the positions of holes along one bar, the stretches where the gaps are equal or
 * repeat in groups of two or three. RowsAmong sorts the positions, merges near-equal ones and
 * walks from row to row, asking goOn how far each start carries.
 */
#include "corpa/objects/rows_of_holes.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <span>

namespace model::objects {

namespace {

constexpr double SameGap = RowOfHoles_s::SameGap;

// How many holes after the first one go on as these do. Three groups that are far apart are those of both ends and the middle.
size_t goOn(std::span<const double> holes) {
    constexpr double farApart = 500;
    size_t most = 0;
    for (const size_t group : {1, 2, 3}) {
        const auto gapBefore = [&holes](size_t i) { return holes[i] - holes[i - 1]; };
        // The first `group` gaps are free, each later one must equal the gap `group` places
        // before. Holes at 0, 50, 300, 350, 600, 650 give last = 5 for pairs, so three groups 300
        // apart, which count as a row.
        size_t last = group;
        while (last + 1 < holes.size() && std::abs(gapBefore(last + 1) - gapBefore(last + 1 - group)) < SameGap) ++last;
        const size_t groups = last < holes.size() ? (last + 1) / group : 0;
        if (groups > 3 || (groups == 3 && holes[group] - holes[0] < farApart)) most = std::max(most, last);
    }
    return most;
}

}  // namespace

std::vector<RowOfHoles_s> RowsAmong(std::vector<double> holes) {
    std::ranges::sort(holes);
    holes.erase(std::ranges::unique(holes, [](double a, double b) { return b - a < SameGap; }).begin(), holes.end());
    std::vector<RowOfHoles_s> rows;
    // Goes on from the last hole itself, as one row may begin where another ends.
    for (size_t first = 0, last = 0; first < holes.size(); first = std::max(last, first + 1)) {
        last = first + goOn(std::span(holes).subspan(first));
        if (last == first) continue;
        const double gap = holes[first + 1] - holes[first], lastGap = holes[last] - holes[last - 1];
        const bool isFirstOfJoint = first > 0 && holes[first] - holes[first - 1] < gap - SameGap;
        const bool isLastOfJoint = last + 1 < holes.size() && holes[last + 1] - holes[last] < lastGap - SameGap;
        rows.push_back({holes[first], holes[last], holes[first + isFirstOfJoint], holes[last - isLastOfJoint]});
    }
    return rows;
}

}  // namespace model::objects
