/*
 * Answers for few forces and few asked unknowns without a run through all the equations. The
 * constructor copies the columns of L into flat arrays, completes their pattern, and has FindGives
 * work out the part of the inverse that lies on it. Solve eliminates only from the pushed and
 * asked unknowns to where their ways meet, takes the movements there from that part through Moved,
 * and goes back down the same ways.
 */
#include "nearby.h"

#include <algorithm>
#include <numeric>
#include <ranges>
#include <set>
#include <utility>

namespace frame {

Nearby_c::Nearby_c(const Columns_t& columns, const std::vector<Real_t>& soft) : softness(soft.begin(), soft.end()), start{0} {
    std::vector<std::set<int>> lacking(columns.size());  // rows where amounts have cancelled
    for (size_t k = 0; k < columns.size(); ++k) {
        std::vector<std::pair<int, double>> column;
        for (const Entry_s& below : columns[k])
            if (softness[below.row] != 0) column.emplace_back(below.row, static_cast<double>(below.value));
        for (const int row : lacking[k]) column.emplace_back(row, 0);
        std::ranges::sort(column);
        for (const auto& [row, value] : column) {
            rows.push_back(row);
            lower.push_back(value);
        }
        // The other rows of a column must also stand in the column of its first row: with rows 3,
        // 5 and 8, column 3 needs 5 and 8. A missing one comes in as a 0 once the loop gets there.
        for (const int row : column | std::views::keys | std::views::drop(1))
            if (const int next = column.front().first; !std::ranges::binary_search(columns[next], row, {}, &Entry_s::row))
                lacking[next].insert(row);
        start.push_back(rows.size());
    }
    FindGives();
}

void Nearby_c::FindGives() {
    gives.resize(rows.size());
    givesItself.resize(softness.size());
    std::vector<int> placeOf(softness.size(), -1);
    // Backwards, as a column needs the inverse among its rows, which are later unknowns. With one
    // row, lower 0.5, givesItself 4 there and softness 2 here, gives is 4 · -0.5 = -2 and
    // givesItself 2 + 0.5 · 2 = 3.
    for (size_t k = softness.size(); k-- > 0;) {
        const std::vector<int> column(rows.begin() + start[k], rows.begin() + start[k + 1]);
        std::vector<double> forces(lower.begin() + start[k], lower.begin() + start[k + 1]);
        for (double& force : forces) force = -force;
        const std::vector<double> moved = Moved(column, forces, placeOf);
        std::ranges::copy(moved, gives.begin() + start[k]);
        givesItself[k] = std::inner_product(forces.begin(), forces.end(), moved.begin(), softness[k]);
    }
}

// Forces on unknowns that are all in one column, or its own one
std::vector<double> Nearby_c::Moved(const std::vector<int>& group, const std::vector<double>& forces, std::vector<int>& placeOf) const {
    std::vector<double> moved(group.size());
    for (size_t i = 0; i < group.size(); ++i) placeOf[group[i]] = static_cast<int>(i);
    for (size_t i = 0; i < group.size(); ++i) {
        double sum = givesItself[group[i]] * forces[i];
        for (size_t n = start[group[i]]; n < start[group[i] + 1]; ++n) {
            const int other = placeOf[rows[n]];
            if (other < 0) continue;
            sum += gives[n] * forces[other];
            // Only one half of the symmetric inverse is stored, so a pair counts both ways.
            moved[other] += gives[n] * forces[i];
        }
        moved[i] += sum;
    }
    // The callers' placeOf must be all -1 again for the next group.
    for (const int one : group) placeOf[one] = -1;
    return moved;
}

std::vector<double> Nearby_c::Solve(const std::vector<char>& isAsked, std::vector<double> forces) const {
    std::vector<char> isMet = isAsked;
    for (size_t i = 0; i < isMet.size(); ++i) isMet[i] |= forces[i] != 0;
    auto ways = std::ranges::count_if(isMet, [](char is) { return is != 0; });
    const int count = static_cast<int>(forces.size());
    std::vector<int> passed;
    int k = 0;
    for (; k < count; ++k) {
        if (!isMet[k]) continue;
        if (ways == 1) break;  // all that is pushed or asked leads here
        passed.push_back(k);
        for (size_t i = start[k]; i < start[k + 1] && forces[k] != 0; ++i) forces[rows[i]] -= lower[i] * forces[k];
        // ways counts the unknowns that are met but not passed. It drops where a way joins another
        // or ends.
        if (const int next = Next(k); next < 0 || std::exchange(isMet[next], true)) --ways;
    }
    std::vector<double>& moved = forces;
    if (k < count) {
        std::vector<int> group{k}, placeOf(forces.size(), -1);
        group.insert(group.end(), rows.begin() + start[k], rows.begin() + start[k + 1]);
        std::vector<double> on;
        for (const int one : group) on.push_back(forces[one]);
        const std::vector<double> together = Moved(group, on, placeOf);
        for (size_t i = 0; i < group.size(); ++i) moved[group[i]] = together[i];
    }
    // The movements overwrite the forces, so the order matters: the rows of a column must hold
    // movements by the time it is read.
    for (const int one : passed | std::views::reverse) {
        double way = softness[one] * forces[one];
        for (size_t i = start[one]; i < start[one + 1]; ++i) way -= lower[i] * moved[rows[i]];
        moved[one] = way;
    }
    return moved;
}

}  // namespace frame
