/*
 * Turns places along a chain into the lengths that each get a figure. The places are sorted into
 * rows of equal gaps, and if even one row of three or more has too little room, every row of that
 * length in the chain becomes a single stretch. Shorter rows keep a figure for each gap.
 */
#include "plana/making/equal_gaps.h"

#include <algorithm>
#include <cmath>

namespace drawings {

namespace {

struct Row_s {
    double gap = 0;
    size_t count = 0;
    size_t Figures() const { return count < size_t(fewestEqual) ? count : 1; }
};

std::vector<Row_s> rowsOf(std::vector<double> places) {
    constexpr double same = 0.05;
    std::ranges::sort(places);
    std::vector<Row_s> rows;
    for (size_t i = 1; i < places.size(); ++i) {
        const double gap = places[i] - places[i - 1];
        if (gap < same) continue;
        // Compared with the first gap of its row, so small differences can't add up along it.
        if (rows.empty() || std::abs(rows.back().gap - gap) >= same) rows.push_back({gap});
        ++rows.back().count;
    }
    return rows;
}

bool isTooNarrow(const Row_s& row, double scale) {
    constexpr double upright = 4;  // a figure and some air
    return row.count >= size_t(fewestEqual) && row.gap < upright * scale;
}

}  // namespace

bool haveNoRoomAlone(const std::vector<double>& places, double scale) {
    return std::ranges::any_of(rowsOf(places), [scale](const Row_s& row) { return isTooNarrow(row, scale); });
}

std::vector<double> stretchesBetween(const std::vector<double>& places, double scale) {
    const bool areCombined = haveNoRoomAlone(places, scale);
    std::vector<double> stretches;
    for (const Row_s& row : rowsOf(places)) {
        const size_t figures = areCombined ? row.Figures() : row.count;
        stretches.insert(stretches.end(), figures, row.gap * double(row.count) / double(figures));
    }
    return stretches;
}

}  // namespace drawings
