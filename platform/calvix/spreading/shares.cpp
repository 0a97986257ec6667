#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <optional>

#include "corpa/records/load.h"
#include "geometry/vector_math.h"

// How much of what lies at a place of a panel each of those around takes.

using geometry::Dot;

namespace analysis::spreading {

namespace {

constexpr double twice = 2.01;  // as long as wide: then a bay spans the short way alone
// In this bay a floor spans the other way than the whole, where nobody has said how: its joists run so, or it is far shorter.
bool spansAside(const Panel_s& panel, const db_load_s& load, const std::array<Hit_s, 4>& hits) {
    const auto& [a, b, c, d] = hits;
    const auto haveJoist = [&panel](const Hit_s& one, const Hit_s& other) {
        return panel.joists.contains(one.bar) || panel.joists.contains(other.bar);
    };
    if (haveJoist(a, b)) return false;
    const bool isBetweenBeams = c.bar >= 0 && d.bar >= 0;  // beside a core some of it is short in any case
    return haveJoist(c, d) ||
           (isBetweenBeams && isOnJoists(load, panel.normal) && a.distance + b.distance > twice * (c.distance + d.distance));
}

}  // namespace

// How much of a floor that ends beyond the last beam of its span lies on that one, and not on what is at its sides: all, if it ends a
// little beyond it, or if a beam behind holds it down; less and less where it reaches out by more than half of the way between the
// sides.
double Spreader_c::ReachingOut(const Panel_s& panel, const Vector_c& p, const Hit_s& last, double way, const Hit_s& one,
                               const Hit_s& other) const {
    constexpr double little = 0.25;
    if (!last.Exists() || last.isBeyond || panel.ends[0] >= panel.ends[1]) return 0;
    const double at = Dot(p, panel.primary), end = way > 0 ? at - panel.ends[0] : panel.ends[1] - at;
    const double reach = (end + last.distance) / std::max(one.distance + other.distance, 1e-6);
    if (reach < little) return 1;
    const bool isWall = std::abs(panel.normal.z) < 0.7;  // below its last rail it stands on the ground
    return !isWall && Behind(panel, p, last).Exists() ? std::clamp(2 - 2 * reach, 0.0, 1.0) : 0;
}

std::array<double, 4> Spreader_c::AwayFrom(const Panel_s& panel, const Around_s& around) const {  // square to each bar
    std::array<double, 4> away{};
    for (size_t i = 0; i < 4; ++i) {
        const Hit_s& hit = around.hits[i];
        const Vector_c way = i < 2 ? around.way : geometry::Cross(panel.normal, around.way);
        const std::optional<Vector_c> across = AcrossOf(panel, hit);
        away[i] = across ? hit.distance * std::abs(Dot(way, *across)) : hit.distance;
    }
    return away;
}

std::optional<Vector_c> Spreader_c::AcrossOf(const Panel_s& panel, const Hit_s& hit) const {  // nothing for walls and what carries them
    const Bar_s* const bar = hit.bar < 0 ? nullptr : &frame.bars[static_cast<size_t>(hit.bar)];
    if (!bar || std::abs(Dot(geometry::Normalised(bar->b - bar->a), panel.normal)) > 0.9) return std::nullopt;
    return geometry::Normalised(geometry::Cross(bar->b - bar->a, panel.normal));
}

// The same seen across the nearest one, where beams run askew to the direction of the load
Around_s Spreader_c::SquareTo(const Panel_s& panel, const Vector_c& p, const Around_s& around) const {
    const std::array<double, 4> away = AwayFrom(panel, around);
    const auto across = AcrossOf(panel, around.hits[static_cast<size_t>(std::ranges::min_element(away) - away.begin())]);
    const double along = across ? std::abs(Dot(*across, around.way)) : 1;
    if (along > 0.9998 || along < 0.02) return around;
    const Vector_c way = *across, aside = geometry::Cross(panel.normal, way);
    const auto look = [&](const Vector_c& to) { return FirstOf(TowardsOneOf(panel.bars, panel, p, to), TowardsWall(panel, p, to)); };
    const Around_s square{{look(way), look(-way), look(aside), look(-aside)}, way};
    const auto isSure = [](const Hit_s& hit) { return hit.Exists() && !hit.isBeyond; };
    return std::ranges::all_of(square.hits, isSure) ? square : around;
}

// Which bars take a force at p, and how much of it: those on both sides, by the law of the lever. mustSurround: else none, not the
// nearest
Shares_t Spreader_c::SharesAt(const Panel_s& panel, const db_load_s& load, const Vector_c& p, bool mustSurround) {
    if (panel.standing) return {{On(*panel.standing, p, 0), 1}};
    if (panel.bars.empty() && panel.sides.empty()) return {};
    Shares_t shares;
    const auto give = [this, &shares, &panel](const Hit_s& hit, double share) {
        shares.push_back({hit, share});
        shares.back().first.isBelow = panel.below.contains(hit.bar);
        if (hit.wall) isOnWall = true;
    };
    const auto rest = [&give](const Hit_s& one, const Hit_s& other, double weight) {
        const double span = one.distance + other.distance, share = span > 1e-6 ? other.distance / span : 0.5;
        give(one, weight * share);
        give(other, weight * (1 - share));
    };
    const Hit_s a = Towards(panel, p, panel.primary), b = Towards(panel, p, -panel.primary);
    const Hit_s c = Towards(panel, p, panel.secondary), d = Towards(panel, p, -panel.secondary);
    bool isPrimary = a.Exists() && b.Exists(), isSecondary = c.Exists() && d.Exists();
    const bool isPrimarySure = isPrimary && !a.isBeyond && !b.isBeyond, isSecondarySure = isSecondary && !c.isBeyond && !d.isBeyond;
    if (isPrimarySure != isSecondarySure) {
        isPrimary = isPrimarySure;
        isSecondary = isSecondarySure;
    }
    const bool spans = load.spanning || mustSurround;
    const auto turn = [&](const Hit_s& hit, double weight) {  // the floor turns about it, and lifts what lies behind
        const Hit_s behind = spans && hit.Exists() ? Behind(panel, p, hit) : Hit_s();
        const double lever = behind.Exists() ? hit.distance / behind.distance : 0;
        give(hit, weight * (1 + lever));
        if (lever > 0) give(behind, -weight * lever);
    };
    if (isPrimary && isSecondary && isDividedAtCorners(load)) {
        const Around_s around = SquareTo(panel, p, {{a, b, c, d}, panel.primary});
        const auto& [one, other, left, right] = around.hits;
        const double length = one.distance + other.distance, width = left.distance + right.distance;
        if (length > twice * width) {
            rest(left, right, 1);
        } else if (width > twice * length) {
            rest(one, other, 1);
        } else {
            constexpr double seam = 300;  // about the lines both sides take some: pieces aren't cut there
            std::array<double, 4> weights = AwayFrom(panel, around);
            for (const double least = std::ranges::min(weights); double& weight : weights)
                weight = std::max(1 - (weight - least) / seam, 0.0);
            const double sum = std::accumulate(weights.begin(), weights.end(), 0.0);
            for (size_t i = 0; i < 4; ++i)
                if (weights[i] > 0) give(around.hits[i], weights[i] / sum);
        }
    } else if (isPrimary && isSecondary && load.spanning == twoWays) {  // strips that bend alike: by the fourth power of their spans
        const double first = std::pow(a.distance + b.distance, 4), second = std::pow(c.distance + d.distance, 4);
        const double weight = load.automaticAxisWeight ? second / std::max(first + second, 1e-9) : std::clamp(load.axisWeight, 0.0, 1.0);
        rest(a, b, weight);
        rest(c, d, 1 - weight);
    } else if (spans && isPrimary && isSecondary && spansAside(panel, load, {a, b, c, d})) {
        rest(c, d, 1);
    } else if (spans && isPrimary) {
        rest(a, b, 1);
    } else if (spans && isSecondary) {
        const Hit_s& last = a.Exists() ? a : b;
        const double out = isPrimary || mustSurround ? 0 : ReachingOut(panel, p, last, a.Exists() ? 1 : -1, c, d);
        if (out > 0) turn(last, out);
        if (out < 1) rest(c, d, 1 - out);
    } else if (!mustSurround) {
        const Hit_s nearest = Nearest(panel, p), other = EquallyNear(panel, p, nearest);
        turn(nearest, other.Exists() ? 0.5 : 1);
        if (other.Exists()) turn(other, 0.5);
    }
    isBeside = !isPrimary && !isSecondary;
    return shares;
}

}  // namespace analysis::spreading
