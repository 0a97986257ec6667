/*
 * Adds crossings between bars that do not touch, so that nothing is left without a hold.
 * AddDistantPairs joins the pairs of parts that a user wants and that have not met.
 * HangOnNeighbours then groups all bars joined so far, finds the groups that reach a support, and
 * fixes bars of the others to held ones close by. It has to run after the other meetings are
 * known, since they decide what falls. IsNearerBeside and AreOfOnePart serve the earlier search
 * for contacts.
 */
#include "calvix/framing/builder.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "calvix/state.h"
#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"

// What would fall is held by what lies beside it.

namespace analysis::framing {

// What would fall, as a post without footing beside a column, or a monorail whose hangers aren't drawn, is fixed to what is nearest.
void Builder_c::HangOnNeighbours(Meetings_s& found) {
    if (found.neighbours.empty()) return;
    std::vector<size_t> next(frame.bars.size());  // towards the bar that stands for all that are joined
    std::iota(next.begin(), next.end(), size_t(0));
    const auto groupOf = [&next](int bar) {
        size_t i = static_cast<size_t>(bar);
        while (next[i] != i) i = next[i] = next[next[i]];
        // The bar that stands for a group points at itself. The loop above shortens the way as it
        // goes, so later questions are answered faster.
        return i;
    };
    for (size_t i = 0; i < found.hosts.size(); ++i)
        for (const std::optional<Host_s>& host : found.hosts[i])
            if (host) next[groupOf(static_cast<int>(i))] = groupOf(host->bar);
    for (const auto& [one, two] : found.joints) next[groupOf(one.bar)] = groupOf(two.bar);
    for (const Crossing_s& crossing : found.crossings) next[groupOf(crossing.bar[0])] = groupOf(crossing.bar[1]);

    // Holds the bars that stand for groups, so no groups may be joined from here on: an entry
    // could then name a bar that stands for none.
    std::set<size_t> held;
    for (size_t i = 0; i < frame.bars.size(); ++i)
        if (const auto* part = db().Get<db_analysis_part_s>(frame.bars[i].analysisPart); part && hasSupport(*part))
            held.insert(groupOf(static_cast<int>(i)));
    const geoBoxIndex_c boxes = boxesOf(frame.bars);
    for (const int id : db().Referrers(model.id, DB_ANALYSIS_NODE))
        if (const auto* own = db().Get<db_analysis_node_s>(id); own && own->supported)
            for (const uint32_t i : boxes.FindAround(own->position, merged)) held.insert(groupOf(static_cast<int>(i)));
    // The answer is an index into crossing.bar: if the first is held and the second not, it is 1.
    // Where both or neither are held there is none, as the link would save nothing.
    const auto fallingOf = [&](const Neighbours_s& pair) -> std::optional<size_t> {  // which of the two
        const bool first = held.contains(groupOf(pair.crossing.bar[0])), second = held.contains(groupOf(pair.crossing.bar[1]));
        return first == second ? std::nullopt : std::optional<size_t>(first);
    };
    // Kept for each falling bar, not for its group, so several bars of one part may each be fixed.
    std::map<int, double> nearest;  // by bar
    for (const Neighbours_s& pair : found.neighbours)
        if (const auto falling = fallingOf(pair)) {
            double& gap = nearest.try_emplace(pair.crossing.bar[*falling], pair.gap).first->second;
            gap = std::min(gap, pair.gap);
        }
    std::set<int> hanging;
    // What is nearest gets company within packing: with gaps of 35, 50 and 70 the first two are
    // fixed, as the limit is 55. The held groups stay as they were, so the order of the pairs
    // doesn't matter. Pairs left over go to passing, unless they run along each other.
    for (const Neighbours_s& pair : found.neighbours) {
        const auto falling = fallingOf(pair);
        if (falling && pair.gap <= nearest[pair.crossing.bar[*falling]] + packing && (pair.runAlong || HangsAt(pair.crossing, *falling))) {
            found.crossings.push_back(pair.crossing);
            if (pair.gap > packing) hanging.insert(frame.bars[static_cast<size_t>(pair.crossing.bar[*falling])].part);
        } else if (!pair.runAlong)
            passing.push_back(pair);
    }
    if (hanging.empty()) return;
    frame.warnings.push_back("these parts touch nothing that holds them, and are fixed to what is nearest:" +
                             listOf({hanging.begin(), hanging.end()}));
}

// By its ends to all that is there, between them only to what it lies below or on
bool Builder_c::HangsAt(const Crossing_s& crossing, size_t which) const {
    // Comparing exactly is right here, since CrossingOf has set places near an end to 0 or 1.
    const double place = crossing.place[which];
    if (place == 0 || place == 1) return true;
    std::array<Bar_s, 2> bars;
    for (const size_t k : {0u, 1u}) bars[k] = besideAxis(frame.bars[static_cast<size_t>(crossing.bar[k])]);
    constexpr double upright = 0.98;
    // The line from middle to middle may lean about 11 degrees from the vertical at most.
    return std::abs(geometry::Normalised(bars[1].At(crossing.place[1]) - bars[0].At(crossing.place[0])).z) > upright;
}

bool Builder_c::AreOfOnePart(size_t i, size_t j) const {
    // The index may be one past the last bar, as IsNearerBeside asks for the piece after.
    return j < frame.bars.size() && frame.bars[i].analysisPart == frame.bars[j].analysisPart;
}

// Of a bent part only the piece that comes nearest is met.
bool Builder_c::IsNearerBeside(size_t bar, size_t piece, double distance) const {
    const auto isNearer = [&](size_t other) {
        double onBar = 0, onOther = 0;
        // The margin of 0.5 keeps both pieces when a bar meets them at their bend: at a distance
        // of 100, a piece at 99.7 beside it changes nothing, one at 99.4 does.
        return AreOfOnePart(piece, other) && nearestPlaces(frame.bars[bar], frame.bars[other], onBar, onOther) < distance - 0.5;
    };
    return isNearer(piece + 1) || (piece > 0 && isNearer(piece - 1));
}

// Parts that a user has connected although they lie apart
void Builder_c::AddDistantPairs(const std::set<std::pair<int, int>>& met, std::vector<Crossing_s>& crossings) {
    std::multimap<int, int> barsOf;
    if (!joins.Wanted().empty())
        for (size_t i = 0; i < frame.bars.size(); ++i) barsOf.emplace(frame.bars[i].part, static_cast<int>(i));
    for (const auto& pair : joins.Wanted()) {
        // Meet enters the lower part number first, so a wanted pair is found here only in that
        // order.
        if (met.contains(pair)) continue;
        double least = 0;
        std::optional<Crossing_s> best;
        const auto [from, to] = barsOf.equal_range(pair.first);
        for (auto i = from; i != to; ++i) {
            const auto [first, last] = barsOf.equal_range(pair.second);
            for (auto j = first; j != last; ++j) {
                double onS = 0, onT = 0;
                const double distance =
                    nearestPlaces(frame.bars[static_cast<size_t>(i->second)], frame.bars[static_cast<size_t>(j->second)], onS, onT);
                // Of all bars of the two parts only the nearest pair is linked; on a tie the one
                // found first stays.
                if (best && distance >= least) continue;
                least = distance;
                best = CrossingOf(i->second, j->second, onS, onT, joins.Of(pair.first, pair.second));
            }
        }
        // Empty when one of the parts has no bar in the frame.
        if (best) crossings.push_back(*best);
    }
}

}  // namespace analysis::framing
