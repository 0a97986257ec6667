/*
 * Moves each end of a stretch along one axis by as much as the recorded edges nearest to it have
 * moved.
 */
#include "plana/making/shifts.h"

#include <algorithm>
#include <cmath>

namespace drawings {

Shifts_c::Shift_s Shifts_c::At(double place) const {
    constexpr double same = 1;
    const auto distance = [place](const Edge_s& edge) { return std::abs(edge.was - place); };
    // Needs at least one edge; Now() returns before it gets here without any.
    const double nearest = distance(*std::ranges::min_element(edges, {}, distance));
    std::vector<double> shifts;
    for (const Edge_s& edge : edges)
        if (distance(edge) < nearest + same) shifts.push_back(edge.is - edge.was);
    // Of shifts 0, 200, 200 it takes 200; of an even number, the upper middle one.
    const auto middle = shifts.begin() + std::ptrdiff_t(shifts.size() / 2);  // one of them may have been moved by hand
    std::ranges::nth_element(shifts, middle);
    return {*middle, nearest};
}

std::pair<double, double> Shifts_c::Now(double from, double to) const {
    constexpr double beside = 300;
    if (edges.empty()) return {from, to};
    Shift_s first = At(from), last = At(to);
    // With edges 0 to 0 and 1000 to 1200, a stretch from 0 to 5000 stays as it is: its far end is
    // 4000 from an edge, so it takes the shift 0 of the near one, not 200.
    if (last.distance > std::max(beside, first.distance)) last = first;
    if (first.distance > std::max(beside, last.distance)) first = last;
    return {from + first.by, to + last.by};
}

}  // namespace drawings
