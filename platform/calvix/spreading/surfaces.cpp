#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <set>
#include <utility>
#include <vector>

#include "corpa/records/load.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"

// Loads on surfaces, as they were drawn.

using geometry::Dot;

namespace analysis::spreading {

void Spreader_c::AddSurface(const db_load_s& load) {
    std::vector<Vector_c> p = load.points;
    if (p.size() == 2) p = {p[0], {p[1].x, p[0].y, p[0].z}, p[1], {p[0].x, p[1].y, p[1].z}};
    if (p.size() == 3)  // the fourth corner, of a triangle the third again
        p.push_back(load.form == 1003 || load.type == DB_UNIFORM_LOAD ? p[2] : p[0] + (p[2] - p[1]));
    if (p.size() < 4) return Miss(&load);
    carried = carriedAside = farthestAside = 0;
    const size_t first = result.size();
    const Vector_c toCarriers = WayToCarriers(load, p);
    for (Vector_c& corner : p) corner += toCarriers;
    const Panel_s panel = PanelOf(load, p, every);
    if (!SpreadPanel(load, p, panel)) return Miss(&load);
    Load_s& whole = Make(LOAD_SURFACE, 0, &load);
    whole.aside = carried > 0 ? carriedAside / carried : 0;
    whole.farthest = farthestAside;
    whole.away = geometry::Length(toCarriers);
    whole.polygon = p;
    whole.force = load.magnitudes[0];
    whole.passed = Passed(load, p, panel, first);
}

// A load that no longer reaches its roof, as that was raised, goes straight on to it. Spread square to its own plane it would shift.
Vector_c Spreader_c::WayToCarriers(const db_load_s& load, const std::vector<Vector_c>& p) {
    constexpr double farthest = 1500, slipping = 0.3;  // within a storey
    const Vector_c normal = geometry::NormalOf(p), force = load.magnitudes[0] + load.magnitudes[1] + load.magnitudes[2],
                   way = geometry::Normalised(force);
    const double slope = Dot(way, normal),
                 reach = std::abs(normal.x) * load.reach[0] + std::abs(normal.y) * load.reach[1] + std::abs(normal.z) * load.reach[2];
    if (std::abs(slope) < slipping || FloorAt(load, normal, std::accumulate(p.begin(), p.end(), Vector_c()) / double(p.size()))) return {};
    double least = farthest;
    for (const int i : BarsFor(&load)) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        if (std::abs(Dot(WayOf(i), normal)) > 0.7 || !Passes(load, bar.part)) continue;
        for (const double place : {0.1, 0.3, 0.5, 0.7, 0.9}) {
            const Vector_c at = bar.At(place);
            const double toBar = Dot(at - p[0], normal) / slope, toMiddle = toBar + Dot(bar.toMiddle, normal) / slope;
            if (awayFrom(p, normal, at - way * toBar) > 0) continue;
            const double away = std::min(std::abs(toBar), std::abs(toMiddle)) * std::abs(slope);
            if (away <= reach + bar.reach || bar.IsBent()) return {};  // arches carry at any height
            if (std::abs(toBar) < std::abs(least)) least = toBar;
        }
    }
    return std::abs(least) < farthest ? way * least : Vector_c();
}

// Beams that end on those that carry a load, and get nothing of it, since it spans the way they run. Between columns they only tie.
Ids_t Spreader_c::Passed(const db_load_s& load, const std::vector<Vector_c>& p, const Panel_s& panel, size_t first) const {
    Ids_t passed;
    std::set<int> carrying;
    for (size_t i = first; i < result.size(); ++i)
        if (result[i].kind == LOAD_BAR && result[i].load == load.id) carrying.insert(result[i].object);
    const auto carries = [&](const auto& met) { return carrying.contains(met.first); };
    const auto isEndOf = [this](const std::pair<int, int>& met) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(met.first)];
        return met.second == bar.nodes.front().second || met.second == bar.nodes.back().second;
    };
    const auto isOfFloor = [&](const auto& met) {  // in a wall: where it comes to a floor, its beams are no rails
        const Bar_s& bar = frame.bars[static_cast<size_t>(met.first)];
        return std::abs(panel.normal.z) < 0.7 && std::abs(Dot(geometry::Normalised(bar.b - bar.a), panel.normal)) > 0.7;
    };
    const auto restsThere = [&](int node) {
        const auto all = MetAt(node);
        return std::ranges::none_of(all, isOfFloor) &&
               std::ranges::any_of(all, [&](const auto& met) { return carries(met) && !isEndOf(met); });
    };
    const auto bearsThere = [&](int node, const Bar_s& bar) {  // what ends there, or goes on over it, as purlins do on a rafter
        return std::ranges::any_of(MetAt(node), [&](const auto& met) {
            return carries(met) && (isEndOf(met) || frame.bars[static_cast<size_t>(met.first)].reach < 0.8 * bar.reach);
        });
    };
    std::set<int> near(panel.near.begin(), panel.near.end());
    for (const auto& [area, floor] : floors) near.insert(floor.panel.near.begin(), floor.panel.near.end());
    for (const int i : near) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        if (!bar.part || bar.nodes.size() < 2 || carrying.contains(i) || panel.leaving.contains(i)) continue;
        if (spanned.contains(bar.part)) continue;  // which is told
        const auto isUnder = [&](double place) { return awayFrom(p, panel.normal, bar.At(place)) == 0; };
        if (!isUnder(0.3) || !isUnder(0.5) || !isUnder(0.7)) continue;
        bool bears = false;
        for (size_t k = 1; k + 1 < bar.nodes.size(); ++k) bears = bears || bearsThere(bar.nodes[k].second, bar);
        if (!bears && restsThere(bar.nodes.front().second) && restsThere(bar.nodes.back().second)) passed.push_back(bar.part);
    }
    return passed;
}

}  // namespace analysis::spreading
