#include "calvix/spreading/spreader.h"

#include <cmath>
#include <utility>
#include <vector>

#include "geometry/vector_math.h"

// What meets a bar.

using geometry::Distance;
using geometry::Dot;

namespace analysis::spreading {

// Bars that have a node there, or one that is linked to it
std::vector<std::pair<int, int>> Spreader_c::MetAt(int node) const {  // bar and its node
    std::vector<std::pair<int, int>> met;
    const auto add = [&](int at) {
        for (const int i : frame.nodes[static_cast<size_t>(at)].bars) met.emplace_back(i, at);
    };
    add(node);
    for (auto [link, end] = linked.equal_range(node); link != end; ++link) add(link->second);
    return met;
}

// And those that come to one of the deeper ones beside it, as the last purlin to its rafter, or to the column above or below it, as the
// beams of a floor whose bracing lies a little lower. n: across their plane
std::vector<std::pair<int, int>> Spreader_c::MetAround(int node, double depth, const Vector_c& n) const {
    std::vector<std::pair<int, int>> met = MetAt(node);
    const Vector_c& at = frame.nodes[static_cast<size_t>(node)].at;
    for (const auto& [i, own] : MetAt(node)) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        constexpr double most = 500;
        const bool runsAcross = std::abs(Dot(WayOf(i), n)) > 0.9;
        if (!runsAcross && (bar.reach <= depth || isColumn(bar))) continue;
        for (const auto& [place, other] : bar.nodes)
            if (other != own && Distance(frame.nodes[static_cast<size_t>(other)].at, at) < most)
                for (const auto& beside : MetAt(other))
                    if (beside.first != i) met.push_back(beside);
    }
    return met;
}

Vector_c Spreader_c::WayOf(int bar) const {
    return geometry::Normalised(frame.bars[static_cast<size_t>(bar)].b - frame.bars[static_cast<size_t>(bar)].a);
}

}  // namespace analysis::spreading
