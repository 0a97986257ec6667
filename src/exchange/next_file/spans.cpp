/*
 * Finds how far a group of parts has moved and which part corresponds to which. spansOf reduces
 * parts to sorted boxes, wayBetween lets equal sizes vote for a shift, and pairsAt matches parts
 * once that shift is taken off. The search by size needs the order that spansOf makes.
 */
#include "exchange/next_file/spans.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "geometry/geo_extrema.h"
#include "geometry/vector_math.h"

namespace next_file {

namespace {

Cell_t cellOf(const Vector_c& p) { return rounded({p}, 10).front(); }

}  // namespace

Spot_t spotOf(const Span_s& span, const Vector_c& by) { return {span.size, cellOf(span.at - by)}; }

Spans_t spansOf(const Ids_t& parts, const std::function<Line_t(int part)>& lineOf) {
    Spans_t spans;
    for (const int part : parts) {
        geometry::Extrema_c box;
        for (const Vector_c& p : lineOf(part)) box.Add(p);
        // Parts without a line have no box and take no part in the comparison.
        if (!box.IsEmpty()) spans.push_back({part, cellOf(box.max - box.min), box.min});
    }
    std::ranges::sort(spans, {}, [](const Span_s& span) { return spotOf(span); });
    return spans;
}

// A move keeps the order: the first and the last part of each length stay so.
std::optional<Vector_c> wayBetween(const Spans_t& was, const Spans_t& now) {
    std::map<Cell_t, std::pair<int, Vector_c>> ways;  // how many speak for each
    for (auto it = now.begin(); it != now.end();) {
        const auto next = std::ranges::upper_bound(it, now.end(), it->size, {}, &Span_s::size);
        if (const auto same = std::ranges::equal_range(was, it->size, {}, &Span_s::size); !same.empty())
            for (const Vector_c& by : {it->at - same.front().at, std::prev(next)->at - same.back().at}) {
                // Ways are counted by their rounded value, but the exact one is kept. Parts at 0
                // and 6000 that now lie at 1000 and 7000 give two votes for 1000.
                auto& [count, way] = ways[rounded({by}, 1).front()];
                ++count;
                way = by;
            }
        it = next;
    }
    if (ways.empty()) return std::nullopt;
    return std::ranges::max_element(ways, {}, [](const auto& way) { return way.second.first; })->second.second;
}

std::map<int, int> pairsAt(const Spans_t& was, const Spans_t& now, const Vector_c& way) {
    std::multimap<Spot_t, int> spots;
    // The way is taken off the new places, so a part now at 7000 is found at 6000 for a way of
    // 1000.
    for (const Span_s& span : now) spots.emplace(spotOf(span, way), span.part);
    std::map<int, int> pairs;
    for (const Span_s& span : was)
        if (const auto one = spots.find(spotOf(span)); one != spots.end()) {
            pairs.emplace(span.part, one->second);
            // A used spot is removed, so that two parts at one spot don't get the same partner.
            spots.erase(one);
        }
    return pairs;
}

}  // namespace next_file
