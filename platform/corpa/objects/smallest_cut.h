#pragma once

// Where a net comes apart most easily.

#include <algorithm>
#include <cstddef>
#include <map>
#include <set>
#include <utility>
#include <vector>

namespace model::objects {

using Strengths_t = std::map<std::pair<size_t, size_t>, int>;  // of what joins one thing with another, noted both ways

// Which of `count` things stay with the first ones when these are parted from the last ones: as few as possible
inline std::vector<bool> StayWithFirst(size_t count, Strengths_t left, const std::vector<size_t>& first, const std::set<size_t>& last) {
    std::vector<std::vector<size_t>> beside(count);
    for (const auto& [pair, strength] : left) beside[pair.first].push_back(pair.second);
    while (true) {  // a way to the last ones takes its strength from all that it passes, until none is left
        std::vector<size_t> order = first, from(count, count);
        for (const size_t one : first) from[one] = one;
        size_t end = count;
        for (size_t i = 0; i < order.size() && end == count; ++i)
            for (const size_t next : beside[order[i]]) {
                if (from[next] != count || left.at({order[i], next}) == 0) continue;
                from[next] = order[i];
                order.push_back(next);
                if (last.contains(next)) end = next;
            }
        if (end == count) {
            std::vector<bool> stays;
            for (const size_t one : from) stays.push_back(one != count);
            return stays;
        }
        int least = left.at({from[end], end});
        for (size_t one = end; from[one] != one; one = from[one]) least = std::min(least, left.at({from[one], one}));
        for (size_t one = end; from[one] != one; one = from[one]) {
            left.at({from[one], one}) -= least;
            left.at({one, from[one]}) += least;
        }
    }
}

}  // namespace model::objects
