#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "calvix/bodies.h"
#include "corpa/records/load.h"
#include "geometry/vector_math.h"

// Joists, purlins and rails, across which floors, roofs and walls span.

using geometry::Dot;

namespace analysis::spreading {

namespace {

// A purlin lies on its girder and a rail stands before its post, however slender these are.
bool liesOn(const Bar_s& bar, int node, const Bar_s& other, int otherNode, const Vector_c& n) {
    const bool isWall = std::abs(n.z) < 0.7;
    if (isWall && (isColumn(bar) || !isColumn(other))) return false;
    const auto middleAt = [](const Bar_s& of, int at) {
        const auto met = std::ranges::find(of.nodes, at, &std::pair<double, int>::second);
        return of.At(met == of.nodes.end() ? 0.5 : met->first) + of.toMiddle;
    };
    constexpr double least = 20;  // of the half depth of any
    const Vector_c up = n.z < 0 ? -n : n;
    const double above = Dot(middleAt(bar, node) - middleAt(other, otherNode), up), away = isWall ? std::abs(above) : above;
    return away > least && away > heightOfTop(other, up) - Dot(bodyOf(other).middle, up);
}

}  // namespace

// On columns or supports. Others may hang below what lies over them.
bool Spreader_c::StandsByItself(const Bar_s& bar) const {
    const auto isHeld = [this](const auto& on) {
        return frame.nodes[static_cast<size_t>(on.second)].supported || std::ranges::any_of(MetAt(on.second), [this](const auto& met) {
                   return isColumn(frame.bars[static_cast<size_t>(met.first)]);
               });
    };
    return isColumn(bar) || std::ranges::count_if(bar.nodes, isHeld) > 1;
}

// A beam, a purlin or a rail that rests on others of the panel: with its ends, on deeper ones, or on top of any. At columns it may only
// tie these.
bool Spreader_c::IsJoist(const Panel_s& panel, int i) const {
    const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
    if (!bar.part || bar.nodes.size() < 2 || panel.leaving.contains(i)) return false;
    const Vector_c along = geometry::Normalised(bar.b - bar.a);
    const auto rests = [&](int node, double least) {
        bool isCarried = false;
        for (const auto& [k, at] : MetAt(node)) {
            const Bar_s& other = frame.bars[static_cast<size_t>(k)];
            const Vector_c way = geometry::Normalised(other.b - other.a);
            if (std::abs(Dot(way, panel.normal)) > 0.7) return false;
            const bool passes = at != other.nodes.front().second && at != other.nodes.back().second;
            if (isCarried || !passes || std::abs(Dot(way, along)) >= 0.9 || !std::ranges::binary_search(panel.bars, k)) continue;
            isCarried = other.reach > least ? !liesOn(other, at, bar, node, panel.normal) || !StandsByItself(bar)
                                            : liesOn(bar, node, other, at, panel.normal) && StandsByItself(other);
        }
        return isCarried;
    };
    int places = 0;
    for (const auto& [place, node] : bar.nodes) {
        const bool isEnd = node == bar.nodes.front().second || node == bar.nodes.back().second;
        places += rests(node, isEnd ? 0.7 * bar.reach : bar.reach);
    }
    return places > 1;
}

// Where nobody has said how a floor, a roof or a wall spans it does so square to its joists. Without these it goes by the direction of
// its beams that is nearest to the one given, for the building may be turned.
void Spreader_c::SpanAcrossJoists(Panel_s& panel, const db_load_s& load) const {
    if (load.spanning == twoWays || saysHowItSpans(load, panel.normal)) return;
    for (const int i : panel.bars)
        if (IsJoist(panel, i)) panel.joists.insert(i);
    const Vector_c given = panel.primary;
    std::vector<std::pair<Vector_c, double>> ways;  // and the length of all that runs so, or square to it where there are no joists
    double whole = 0;
    const auto count = [&](int i) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const Vector_c run = bar.b - bar.a, inPanel = run - panel.normal * Dot(run, panel.normal);
        const double length = geometry::Length(inPanel);
        if (length < 1 || panel.leaving.contains(i)) return;
        const Vector_c way = inPanel / length;
        const auto same = std::ranges::find_if(ways, [&](const auto& known) {
            const double cosine = std::abs(Dot(known.first, way));
            return cosine > 0.9998 || (panel.joists.empty() && cosine < 0.02);
        });
        if (same == ways.end())
            ways.emplace_back(way, length);
        else
            same->second += length;
        whole += length;
    };
    if (panel.joists.empty())
        std::ranges::for_each(panel.bars, count);
    else
        std::ranges::for_each(panel.joists, count);
    const auto most = std::ranges::max_element(ways, {}, &std::pair<Vector_c, double>::second);
    if (most == ways.end() || most->second < whole / 2) return;
    const Vector_c along = most->first, across = geometry::Cross(panel.normal, along);
    const bool isAcross = !panel.joists.empty() || std::abs(Dot(across, given)) > std::abs(Dot(along, given));
    panel.primary = isAcross ? across : along;
    if (Dot(panel.primary, given) < 0) panel.primary = -panel.primary;
    panel.secondary = geometry::Cross(panel.normal, panel.primary);
}

}  // namespace analysis::spreading
