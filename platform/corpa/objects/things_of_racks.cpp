/*
 * Finds rows of like, closely spaced bars and stretches each row evenly between the ways of its
 * first and last bar, so that the spacing stays regular. `spreadRacks` drives this: it takes the
 * rows from `findRacks`, writes a way for every bar into `found.whole`, and then calls
 * `followRack`, which reads those entries to move the parts beside the bars.
 */
#include "corpa/objects/things.h"

#include <algorithm>
#include <cmath>

#include "corpa/objects/access.h"
#include "corpa/objects/locked_parts.h"

using geometry::Dot;

namespace model::objects {

std::vector<Things_c::Rack_t> Things_c::findRacks(const std::unordered_map<int, double>& ofRailings) {
    constexpr double widestGap = 300;
    constexpr size_t fewest = 4;
    std::map<std::pair<std::string, std::vector<std::pair<double, double>>>, Rack_t> rows;  // by profile, and by their ends
    for (const Reach_s& one : all) {
        const Member_s* const bar = isAcross(one) && !stairs.IsStep(one.id) && !ofRailings.contains(one.id) ? memberOf(one) : nullptr;
        if (!bar || 2 * bar->HalfDepth(direction) > widestGap) continue;
        std::vector<std::pair<double, double>> ends;
        for (const Vector_c& p : one.points) ends.emplace_back(alike(ofGrid(p).y), alike(p.z));
        // Sorting makes the key independent of the order in which a part lists its points.
        std::ranges::sort(ends);
        rows[{read<db_part_s>(one.id)->profile, std::move(ends)}].push_back(&one);
    }
    std::vector<Rack_t> racks;
    for (auto& [kind, row] : rows) {
        std::ranges::sort(row, {}, &Reach_s::low);
        const double width = 2 * memberOf(*row.front())->HalfDepth(direction);
        const auto isNext = [&](const Reach_s* bar, const Reach_s* other) {  // boards lie closer to each other
            const double gap = other->low - bar->low;
            return gap > 1.5 * width && gap < widestGap && shift.BayOf(bar->low) == shift.BayOf(other->low);
        };
        // Cuts the sorted row wherever the spacing fails. For bars 50 wide at 0, 100, 200, 300,
        // 900 and 1000, the first four form a rack; the cut at 900 starts another with two bars,
        // which is too few.
        for (size_t first = 0, next = 1; first < row.size(); first = next++) {
            while (next < row.size() && isNext(row[next - 1], row[next])) ++next;
            const Rack_t rack(row.begin() + long(first), row.begin() + long(next));
            // One locked bar rules out the whole rack.
            if (rack.size() >= fewest && std::ranges::none_of(rack, IsLocked, &Reach_s::id)) racks.push_back(rack);
        }
    }
    return racks;
}

void Things_c::spreadRacks(ThingWays_s& found, const std::unordered_map<int, double>& ofRailings) {
    for (const Rack_t& rack : findRacks(ofRailings)) {
        const auto wayOf = [&found](const Reach_s* bar) {
            const auto own = found.whole.find(bar->id);
            return own == found.whole.end() ? bar->shift->At(bar->low) : own->second;
        };
        const double from = rack.front()->low, to = rack.back()->low, ofFirst = wayOf(rack.front()), ofLast = wayOf(rack.back());
        const auto goesWithFirst = [&](const Reach_s* bar) { return std::abs(wayOf(bar) - ofFirst) < PointTolerance; };
        // Skipped when the last bar would land less than `Joint` past the first, or when all bars
        // already move alike.
        if (to + ofLast < from + ofFirst + Joint || std::ranges::all_of(rack, goesWithFirst)) continue;
        // With bars from 0 to 900 and ways of 0 and 300 at the ends, the bar at 300 moves by 100
        // and the one at 600 by 200, so each gap grows from 300 to 400.
        for (const Reach_s* const bar : rack) found.whole[bar->id] = std::lerp(ofFirst, ofLast, (bar->low - from) / (to - from));
        followRack(rack, found);
    }
}

// Every bar of the rack must already have an entry in `found.whole`, because `at` throws without
// one.
void Things_c::followRack(const Rack_t& rack, ThingWays_s& found) {
    const double reach = std::min(Before, (rack.back()->low - rack.front()->low) / double(rack.size() - 1));
    // Relies on the rack being sorted by `low`. Positions beyond the ends get the outermost bar,
    // and a tie goes to the earlier one.
    const auto barNear = [&](double at) {
        const auto next = std::ranges::upper_bound(rack, at, {}, &Reach_s::low);
        if (next == rack.begin() || next == rack.end()) return next == rack.end() ? rack.back() : rack.front();
        return (*next)->low - at < at - (*std::prev(next))->low ? *next : *std::prev(next);
    };
    std::unordered_set<int> known;
    for (const Reach_s* const bar : rack) known.insert(bar->id);
    for (const Reach_s* const bar : rack)
        for (const Reach_s* const one : beside(*bar)) {
            // Inserting into `known` handles a part once even if it lies beside several bars, and
            // keeps the bars themselves out.
            if (typeOf(one->id) != DB_PART || !known.insert(one->id).second || IsLocked(one->id)) continue;
            if (!memberOf(*one)) {  // a plate keeps its shape, and one at the outermost bar belongs to what holds the rack there
                const Reach_s* const near = barNear((one->low + one->high) / 2);
                const bool isWithin = one->low > rack.front()->low + reach && one->high < rack.back()->low - reach;
                if (isWithin && one->high - one->low < 2 * reach && found.whole.contains(one->id))
                    found.whole[one->id] = found.whole.at(near->id);
                continue;
            }
            std::vector<double> own;
            for (const Vector_c& p : one->points) {
                const double at = Dot(p, direction);
                const Reach_s* const near = barNear(at);
                if (std::abs(near->low - at) < reach && !shift.IsOnLine(at, PointTolerance)) own.push_back(found.whole.at(near->id));
            }
            // All points must have found a bar within `reach` and off the lines; otherwise the
            // part keeps the way it had.
            if (own.size() != one->points.size()) continue;
            // The way as a whole gives place to one way per point, in the order of `points`.
            found.whole.erase(one->id);
            found.ofCorners[one->id] = std::move(own);
        }
}

}  // namespace model::objects
