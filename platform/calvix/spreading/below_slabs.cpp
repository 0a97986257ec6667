#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <ranges>
#include <utility>
#include <vector>

#include "geometry/vector_math.h"

// Struts and joists that lie lower than the slab.

using geometry::Dot;

namespace analysis::spreading {

// A slab rests on the bars that it touches, and by them on those that carry these. Over what lies lower it spans, if it touches the
// next ones on both sides. Else it may have been drawn too high above its joists, which then carry it.
void Spreader_c::FindBarsBelow(Panel_s& panel, const Area_s& slab) const {
    if (std::abs(panel.normal.z) < 0.7) return;
    const Vector_c up = panel.normal.z > 0 ? panel.normal : -panel.normal;
    const double underside = Dot(slab.corners[0], up) - slab.thickness / 2;
    std::map<int, double> gaps;
    for (const int i : panel.bars)
        if (!panel.leaving.contains(i)) gaps[i] = std::max(underside - heightOfTop(frame.bars[static_cast<size_t>(i)], up), 0.0);
    if (gaps.empty()) return;
    constexpr double step = 30;
    const double least = std::ranges::min(gaps | std::views::values);
    const auto isTouched = [&](int i) { return gaps.contains(i) && gaps.at(i) <= least + step; };
    const auto carriesTouched = [&](const Bar_s& bar) {
        for (size_t k = 1; k + 1 < bar.nodes.size(); ++k)
            if (std::ranges::any_of(MetAt(bar.nodes[k].second), isTouched, &std::pair<int, int>::first)) return true;
        return false;
    };
    std::vector<int> bars;
    for (const auto& [i, gap] : gaps) bars.push_back(i);
    for (const int i : bars) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        if (isTouched(i) || !liesIn(bar, panel.normal) || carriesTouched(bar)) continue;
        const Vector_c aside = geometry::Normalised(geometry::Cross(up, bar.b - bar.a));
        const auto isBetweenTouched = [&](double place) {
            return std::ranges::all_of(std::array{aside, -aside},
                                       [&](const Vector_c& way) { return isTouched(NextOf(bars, i, bar.At(place), way, panel.normal)); });
        };
        (std::ranges::all_of(std::array{0.25, 0.5, 0.75}, isBetweenTouched) ? panel.spanned : panel.below).insert(i);
    }
    panel.leaving.insert(panel.spanned.begin(), panel.spanned.end());
}

// Of the bars the next one to p that way, seen along n; -1: none
int Spreader_c::NextOf(const std::vector<int>& bars, int except, const Vector_c& p, const Vector_c& way, const Vector_c& n) const {
    const Vector_c side = geometry::Cross(n, way);
    double least = 1e300;
    int next = -1;
    for (const int i : bars) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const double a = Dot(bar.a - p, side), b = Dot(bar.b - p, side);
        if (i == except || std::abs(a - b) < 1 || a * b > 0) continue;
        if (const double away = Dot(bar.At(a / (a - b)) - p, way); away > -1 && away < least) {
            least = away;
            next = i;
        }
    }
    return next;
}

}  // namespace analysis::spreading
