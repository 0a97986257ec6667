#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include <utility>
#include <vector>

#include "calvix/generation.h"
#include "calvix/state.h"
#include "corpa/records/load.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

// Roofs: arches, slopes that leave the plane of their load, and ceilings below them.

using geometry::Distance;
using geometry::Dot;

namespace analysis::spreading {

// A load lies on arches as on a plane, at the height of their feet or of their crowns. Where beams of a floor lie in its plane they
// carry it, and not the arches above.
void Spreader_c::TakeArches(Panel_s& panel) const {
    std::set<int> arches;
    for (const int i : panel.bars)
        if (const Bar_s& bar = frame.bars[static_cast<size_t>(i)]; bar.IsBent() && bar.part) arches.insert(bar.part);
    const auto isArch = [&](int i) { return arches.contains(frame.bars[static_cast<size_t>(i)].part); };
    const auto isPurlin = [&](const Bar_s& bar) {  // from arch to arch
        return !bar.nodes.empty() && std::ranges::all_of(std::array{bar.nodes.front().second, bar.nodes.back().second}, [&](int node) {
            return std::ranges::any_of(MetAt(node), [&](const auto& met) {
                const Bar_s& other = frame.bars[static_cast<size_t>(met.first)];
                const Vector_c along = geometry::Normalised(bar.b - bar.a), across = geometry::Normalised(other.b - other.a);
                return isArch(met.first) && std::abs(Dot(along, across)) < 0.3;
            });
        });
    };
    const auto isOfFloor = [&](int i) { return !isArch(i) && !panel.leaving.contains(i) && !isPurlin(frame.bars[static_cast<size_t>(i)]); };
    if (arches.empty() || std::ranges::any_of(panel.bars, isOfFloor)) return;
    std::erase_if(panel.bars, isArch);
    for (const int part : arches)
        for (const int i : barsOf.at(part)) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            if (std::abs(Dot(geometry::Normalised(bar.b - bar.a), panel.normal)) > 0.99) continue;
            panel.bars.push_back(i);
            panel.leaving.erase(i);
            panel.arching.insert(i);
        }
}

// Of a roof and the ceiling under its rafters snow, rain and wind lie on the roof, and all else that was drawn level on the ceiling.
// Answers whether the roof may take the load.
bool Spreader_c::ChooseRoofOrCeiling(Panel_s& panel, const db_load_s& load) const {
    if (std::abs(panel.normal.z) < 0.7) return true;
    std::set<int> roof;
    std::vector<int> rafters;
    for (const int i : panel.bars)
        if (const std::vector<int> purlins = PurlinsOn(i); !purlins.empty()) {
            rafters.push_back(i);
            roof.insert(i);
            roof.insert(purlins.begin(), purlins.end());
        }
    std::set<int> ceiling;
    for (const int i : panel.bars)
        if (!roof.contains(i) && LiesUnder(i, rafters)) ceiling.insert(i);
    if (ceiling.empty()) return true;
    const auto* const group = db().Get<db_loadgroup_s>(load.loadGroup);
    const bool isWeather = group && natureOf(group->kind) & (ROOF | SNOW | RAIN | WIND);
    if (!isWeather && std::abs(panel.normal.z) < 0.9998) return true;
    std::erase_if(panel.bars, [&](int i) { return (isWeather ? ceiling : roof).contains(i); });
    if (isWeather) panel.ceiling = std::move(ceiling);
    return isWeather;
}

bool Spreader_c::RunsAbove(int one, int other) const {  // in the same upright plane, as a brace and the beam that it crosses
    const auto inPlan = [this](int i) { return geometry::Normalised({WayOf(i).x, WayOf(i).y, 0}); };
    return std::abs(Dot(inPlan(one), inPlan(other))) > 0.99;
}

// A brace of a wall goes on below and above a floor, whose beams or columns go on behind it, too. On a rafter beams end, or stick out a
// little, and columns end below it.
bool Spreader_c::CrossesFloor(int brace) const {
    constexpr double level = 0.02, least = 500;
    const Bar_s& of = frame.bars[static_cast<size_t>(brace)];
    const auto [foot, head] = std::minmax({of.a.z, of.b.z});
    for (size_t k = 1; k + 1 < of.nodes.size(); ++k) {
        const Vector_c at = of.At(of.nodes[k].first);
        if (at.z < foot + least || at.z > head - least) continue;
        double before = 0, behind = 0;
        for (const auto& [i, node] : MetAt(of.nodes[k].second)) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            if (isColumn(bar) && std::min(bar.a.z, bar.b.z) < at.z - least && std::max(bar.a.z, bar.b.z) > at.z + least) return true;
            if (std::abs(WayOf(i).z) > level || !RunsAbove(brace, i)) continue;
            for (const Vector_c& end : {bar.a, bar.b}) {
                const double along = Dot(end - at, WayOf(brace));
                before = std::min(before, along);
                behind = std::max(behind, along);
            }
        }
        if (before < -least && behind > least) return true;
    }
    return false;
}

std::vector<int> Spreader_c::PurlinsOn(int rafter) const {  // between its ends; none: it is no rafter
    constexpr double level = 0.02, steep = 0.7, even = 50;
    const auto slopeOf = [this](int i) { return std::abs(WayOf(i).z); };
    if (slopeOf(rafter) < level || slopeOf(rafter) > steep || CrossesFloor(rafter)) return {};
    const Bar_s& of = frame.bars[static_cast<size_t>(rafter)];
    std::vector<std::pair<double, int>> met;  // how far it lies below the rafter: the beams of a ceiling lie deeper than purlins
    for (size_t k = 1; k + 1 < of.nodes.size(); ++k)
        for (const auto& [i, at] : MetAt(of.nodes[k].second))
            if (slopeOf(i) < level && std::abs(Dot(WayOf(i), WayOf(rafter))) < 0.9 && !RunsAbove(rafter, i))
                met.emplace_back(of.At(of.nodes[k].first).z - frame.bars[static_cast<size_t>(i)].a.z, i);
    std::vector<int> purlins;
    for (const auto& [depth, i] : met)
        if (depth < std::ranges::min(met).first + even) purlins.push_back(i);
    return purlins;
}

bool Spreader_c::LiesUnder(int bar, const std::vector<int>& rafters) const {
    constexpr double beside = 300, touching = 20;
    const auto isUnder = [&](const Vector_c& p) {
        return std::ranges::any_of(rafters, [&](int rafter) {
            const Bar_s& over = frame.bars[static_cast<size_t>(rafter)];
            const Vector_c a{over.a.x, over.a.y, 0}, b{over.b.x, over.b.y, 0}, at{p.x, p.y, 0};
            const double place = geometry::PlaceOnSegment(at, a, b);
            return Distance(at, a + (b - a) * place) < beside && over.At(place).z > p.z + touching;
        });
    };
    const Bar_s& of = frame.bars[static_cast<size_t>(bar)];
    return std::ranges::any_of(of.nodes, [&](const auto& on) { return isUnder(of.At(on.first)); });
}

// A roof that gets another slope leaves the plane of its load, which lies on it all the same: on all purlins of the rafters whose first
// ones it reaches.
void Spreader_c::FollowSlope(Panel_s& panel, const db_load_s& load) const {
    std::vector<int> rafters;
    Vector_c along;  // the purlins
    for (const int i : panel.bars) {
        const std::vector<int> under = RaftersUnder(panel, frame.bars[static_cast<size_t>(i)]);
        if (under.size() < 2) continue;
        rafters.insert(rafters.end(), under.begin(), under.end());
        along = WayOf(i);
    }
    if (rafters.empty()) return;
    const Vector_c roof = geometry::Normalised(geometry::Cross(along, WayOf(rafters.front())));
    for (const int i : panel.bars)
        if (IsBraceWithin(load, roof, frame.bars[static_cast<size_t>(i)])) panel.leaving.insert(i);
    FindBracesBelow(panel, roof);
    const auto take = [&](int i) {
        if (Passes(load, frame.bars[static_cast<size_t>(i)].part) && !panel.ceiling.contains(i)) panel.sloping.insert(i);
    };
    std::ranges::sort(rafters);
    rafters.erase(std::ranges::unique(rafters).begin(), rafters.end());
    std::set<int> seen(rafters.begin(), rafters.end());
    for (size_t next = 0; next < rafters.size(); ++next) {  // on to those that go on from them, as far as to the other eaves
        const int rafter = rafters[next];
        take(rafter);
        for (const auto& [place, node] : frame.bars[static_cast<size_t>(rafter)].nodes)
            for (const auto& [i, at] : MetAt(node)) {
                if (!seen.insert(i).second) continue;
                if (std::abs(Dot(WayOf(i), WayOf(rafter))) > 0.9)
                    rafters.push_back(i);
                else if (runsAlong(frame.bars[static_cast<size_t>(i)], along))
                    take(i);
            }
    }
    panel.bars.insert(panel.bars.end(), panel.sloping.begin(), panel.sloping.end());
    std::ranges::sort(panel.bars);
    panel.bars.erase(std::ranges::unique(panel.bars).begin(), panel.bars.end());
}

std::vector<int> Spreader_c::RaftersUnder(const Panel_s& panel, const Bar_s& purlin) const {  // that leave the plane of the load
    std::vector<int> rafters;
    if (!liesIn(purlin, panel.normal)) return rafters;
    const Vector_c along = geometry::Normalised(purlin.b - purlin.a);
    for (const auto& [place, node] : purlin.nodes)
        for (const auto& [i, at] : MetAt(node)) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const bool isAslant = std::abs(Dot(bar.b - bar.a, panel.normal)) > panel.reach && std::abs(Dot(WayOf(i), panel.normal)) < 0.7;
            const bool passes = at != bar.nodes.front().second && at != bar.nodes.back().second;
            const bool isBrace = std::abs(panel.normal.z) > 0.7 && CrossesFloor(i);
            if (isAslant && passes && !isBrace && !bar.IsBent() && bar.reach > 0.7 * purlin.reach && std::abs(Dot(WayOf(i), along)) < 0.9)
                rafters.push_back(i);
        }
    return rafters;
}

// The plane of a roof goes on to the floors of the building beside it
void Spreader_c::LeaveOtherStoreys(Panel_s& panel, double low, double high) const {
    constexpr double storey = 2500;
    if (std::abs(panel.normal.z) < 0.7) return;
    std::erase_if(panel.bars, [&](int i) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const auto [foot, head] = std::minmax({bar.a.z, bar.b.z});
        return !panel.CarriesAtAnyHeight(i) && (head < low - storey || foot > high + storey);
    });
}

}  // namespace analysis::spreading
