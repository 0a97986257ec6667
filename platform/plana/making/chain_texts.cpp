/*
 * Answers which rectangles on paper are taken in a view while chains of dimensions are added to it
 * one after the other. Taken keeps what takenIn gave at the first question for a drCover_e and
 * appends the figures of the chains, which Follow has brought up to date. Follow compares the
 * chains in the drawing with those it knows, and Moves picks the ones whose figures a new or
 * vanished chain may have shifted, so that Read need not go over the rest again.
 */
#include "plana/making/chain_texts.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>

#include "geometry/vector_math.h"
#include "plana/state.h"

using geometry::Dot;

namespace drawings {

namespace {

std::vector<int> chainsIn(int world) {  // sets, and dimensions that stand alone
    const Store_c& store = state().current->store;
    std::vector<int> chains = all().GetObjectIds(GR_O_DIM_SET, world);
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, world))
        if (!store.Get<drDimensionSet_s>(store.Get<drDimension_s>(id)->set)) chains.push_back(id);
    // Follow looks ids up by binary search, so the order matters.
    std::ranges::sort(chains);
    return chains;
}

std::vector<int> membersOf(int chain) {
    return state().current->store.Get<drDimensionSet_s>(chain) ? all().GetMembers(chain) : std::vector{chain};
}

}  // namespace

ChainTexts_c::Chain_t ChainTexts_c::Read(const std::vector<int>& members) const {
    Chain_t chain;
    double from = 1e300, to = -1e300;
    for (const int id : members) {
        const auto* d = state().current->store.Get<drDimension_s>(id);
        if (!d) continue;
        Dimension_s& own = chain.emplace_back();
        own.texts = textsOf(id);
        own.isStraight = d->main_type <= 2;
        own.crosses = own.isStraight && !d->short_extension;
        const Vector_c up = geometry::Normalised(map.VectorToPaper(d->direction));
        own.direction = d->direction;
        own.across = {up.y, -up.x, 0};
        own.reference = map.ToPaper(d->reference);
        own.distance = d->distance;
        for (const Vector_c& p : d->points) {
            own.points.push_back(map.ToPaper(p));
            from = std::min(from, Dot(own.points.back(), own.across));
            to = std::max(to, Dot(own.points.back(), own.across));
        }
    }
    for (Dimension_s& own : chain) {
        own.from = from;
        own.to = to;
        const bool isLevel = std::abs(own.across.x) > 1 - 1e-9;
        // Without a single figure between two points, on a line along a paper axis, the stretch of
        // the whole chain stays: a line anywhere in it counts.
        if (own.texts.size() != 1 || own.points.size() != 2 || (!isLevel && std::abs(own.across.y) < 1 - 1e-9)) continue;
        const Rect_s& text = own.texts.front();
        // Measured along across, which may point to the left: for across.x = -1 a text from 10 to
        // 20 has its middle at -15.
        const double sign = isLevel ? own.across.x : own.across.y, half = (isLevel ? text.Width() : text.Height()) / 2,
                     middle = sign * (isLevel ? text.x0 + text.x1 : text.y0 + text.y1) / 2;
        constexpr double around = 1;
        // Points at 0 and 40 with a text from 16 to 24 give the stretch 15 to 25.
        if (std::abs(middle - Dot(own.points[0] + own.points[1], own.across) / 2) < 0.01) {
            // nothing has moved it: only what meets it will
            own.from = middle - half - around;
            own.to = middle + half + around;
        }
    }
    return chain;
}

bool ChainTexts_c::Moves(const Chain_t& other, const Chain_t& own, bool isGone) {
    if (other.empty() || !other.front().crosses) return false;
    const Dimension_s& first = other.front();
    return std::ranges::any_of(own, [&](const Dimension_s& d) {
        const Vector_c up{-d.across.y, d.across.x, 0};
        const double level = Dot(d.reference, up) + d.distance;
        // The other line must lie more than 1 farther out; its first dimension stands for the
        // entire chain.
        if (!d.isStraight || Dot(first.direction, d.direction) <= 0.999 || Dot(first.reference, up) + first.distance <= level + 1)
            return false;
        // A vanished chain may let a figure return from wherever it had gone, so its points don't
        // matter.
        return isGone || std::ranges::any_of(other, [&](const Dimension_s& one) {
                   return std::ranges::any_of(one.points, [&](const Vector_c& p) {
                       const double at = Dot(p, d.across);
                       return at >= d.from && at <= d.to && Dot(p, up) < level;
                   });
               });
    });
}

void ChainTexts_c::Follow() {
    const std::vector<int> now = chainsIn(view.world);
    std::set<int> moved;
    const auto tellOthers = [&](const Chain_t& chain, bool isGone) {
        for (const auto& [id, own] : chains)
            if (Moves(chain, own, isGone)) moved.insert(id);
    };
    // Vanished chains come first, while the new ones aren't in the map yet. A chain noted as moved
    // here may itself vanish later in the loop, hence the find below.
    for (auto at = chains.begin(); at != chains.end();) {
        if (std::ranges::binary_search(now, at->first)) {
            ++at;
            continue;
        }
        const Chain_t gone = std::move(at->second);
        at = chains.erase(at);
        tellOthers(gone, true);
    }
    std::map<int, Chain_t> added;
    for (const int id : now)
        if (!chains.contains(id)) tellOthers(added[id] = Read(membersOf(id)), false);
    for (const int id : moved)
        if (const auto found = chains.find(id); found != chains.end()) found->second = Read(membersOf(id));
    chains.merge(added);
}

std::vector<Rect_s> ChainTexts_c::Taken(drCover_e from) {
    const auto [known, isNew] = others.try_emplace(from);
    // Asked once for each cover: IgnoreMarks has no effect on covers asked for before.
    if (isNew) known->second = takenIn(view.world, 0, from, withMarks, false);
    std::vector<Rect_s> taken = known->second;
    if (!Protection_c().HoldsTexts(GR_O_DIMENSION, from)) return taken;
    Follow();
    for (const auto& [id, chain] : chains)
        for (const Dimension_s& d : chain) std::ranges::copy(d.texts, std::back_inserter(taken));
    return taken;
}

}  // namespace drawings
