/*
 * Finds which of the given members are posts and diagonals of trusses, and tells how far the nodes
 * along their chords go. The constructor does all the work: websAmong picks members that end at a
 * longer one on both sides, areOfTrusses marks those that hang together with enough nodes between
 * them, and their ends become the nodes of each chord. The queries then only look these up. The
 * chords point into the list given to the constructor, which has to outlive any use of WayOfEnd.
 */
#include "corpa/objects/trusses.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>

#include "corpa/objects/access.h"
#include "corpa/objects/hanging_together.h"
#include "corpa/objects/straight_member.h"

using geometry::Dot;

namespace model::objects {

namespace {

constexpr double OneNode = 350;  // diagonals may end beside each other

struct Web_s {
    const Reach_s* reach;
    std::array<std::vector<int>, 2> chords;  // at each of its ends
};

std::vector<Web_s> websAmong(const std::vector<Reach_s>& all) {
    std::unordered_map<int, const Reach_s*> reaches;
    for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    std::vector<Web_s> webs;
    for (const Reach_s& one : all) {
        const bool isSloping = one.points.size() == 2 && std::abs(one.points[0].z - one.points[1].z) > PointTolerance;
        const std::optional<Member_s> web = isSloping && one.high - one.low > PointTolerance ? MemberOf(one) : std::nullopt;
        if (!web) continue;
        const Vector_c& x = web->axes.frame.x;
        // Seen from above a chord must run parallel to the web: for a web along (0.6, 0, 0.8) a
        // girder along (1, 0, 0) gives 0 and passes, one along (0, 1, 0) gives 0.6 and fails. For
        // an upright post the product is 0 whatever the other's direction.
        const auto isChord = [&](const Member_s& other) {
            const Vector_c& along = other.axes.frame.x;
            return other.length > web->length && !other.IsAlong(x) && !other.IsAlong({0, 0, 1}) &&
                   std::abs(x.x * along.y - x.y * along.x) < 0.01;
        };
        Web_s found{&one, {}};
        for (const size_t end : {0, 1})
            for (const Member_s& other : MembersAt(one.points[end], reaches, one.id))
                if (isChord(other)) found.chords[end].push_back(other.reach->id);
        if (std::ranges::none_of(found.chords, &std::vector<int>::empty)) webs.push_back(std::move(found));
    }
    return webs;
}

// The braces of a storey end at girders, too, but make no more than one node between their columns.
std::vector<bool> areOfTrusses(const std::vector<Web_s>& webs, const Vector_c& direction) {
    std::unordered_map<int, std::vector<size_t>> byChord;
    for (size_t i = 0; i < webs.size(); ++i)
        for (const std::vector<int>& chords : webs[i].chords)
            for (const int chord : chords) byChord[chord].push_back(i);
    const auto eachNext = [&](size_t web, const auto& reach) {
        for (const std::vector<int>& chords : webs[web].chords)
            for (const int chord : chords) std::ranges::for_each(byChord.at(chord), reach);
    };
    const std::vector<size_t> firsts = HangingTogether(webs.size(), eachNext);
    std::unordered_map<size_t, std::vector<double>> places;
    for (size_t i = 0; i < webs.size(); ++i)
        for (const Vector_c& end : webs[i].reach->points) places[firsts[i]].push_back(Dot(end, direction));
    for (auto& [first, own] : places) {
        std::ranges::sort(own);
        // Sorted places 0, 200, 3000, 3300 and 6000 leave 0, 3000 and 6000: three, one short of a
        // truss.
        own.erase(std::ranges::unique(own, [](double a, double b) { return b - a < OneNode; }).begin(), own.end());
    }
    constexpr size_t fewest = 4;
    std::vector<bool> found;
    std::ranges::transform(firsts, std::back_inserter(found), [&](size_t first) { return places.at(first).size() >= fewest; });
    return found;
}

}  // namespace

Trusses_c::Trusses_c(const std::vector<Reach_s>& all, const Vector_c& direction) : direction(direction) {
    const std::vector<Web_s> found = websAmong(all);
    const std::vector<bool> areOfTruss = areOfTrusses(found, direction);
    for (size_t i = 0; i < found.size(); ++i) {
        const Reach_s& web = *found[i].reach;
        // Every web found counts for IsWeb, though only those of a truss make nodes.
        webs.insert(web.id);
        for (const size_t end : {0, 1}) {
            const double at = Dot(web.points[end], direction);
            for (const int chord : areOfTruss[i] ? found[i].chords[end] : std::vector<int>())
                nodes[chord].push_back({at, web.shift->At(at)});
        }
    }
    std::erase_if(nodes, [this](const auto& one) { return webs.contains(one.first); });  // at which another one ends, too
    // IsChord asks `nodes`, so this has to come after the webs were taken out of it.
    for (const Reach_s& one : all)
        if (IsChord(one.id)) chords.emplace(one.id, &one);
    for (auto& [chord, own] : nodes) {
        std::ranges::sort(own, {}, &Node_s::at);
        // The way is handed on from one to the next: nodes at 0, 300 and 600 all go as far as the
        // one at 0.
        for (size_t i = 1; i < own.size(); ++i)
            if (own[i].at - own[i - 1].at < OneNode) own[i].way = own[i - 1].way;
    }
}

std::optional<double> Trusses_c::WayOfNode(int chord, double at) const {
    const auto own = nodes.find(chord);
    if (own == nodes.end()) return std::nullopt;
    // There is at least one to choose from, as an entry of `nodes` comes into being with its first
    // node.
    const Node_s& nearest = std::ranges::min(own->second, {}, [at](const Node_s& node) { return std::abs(node.at - at); });
    return std::abs(nearest.at - at) < OneNode ? std::optional(nearest.way) : std::nullopt;
}

// The first chord there that doesn't stay whole and has a node near the end decides.
std::optional<double> Trusses_c::WayOfEnd(const Vector_c& end, int self, const std::function<bool(int)>& isWhole) const {
    for (const Member_s& chord : MembersAt(end, chords, self))
        if (const auto way = isWhole(chord.reach->id) ? std::nullopt : WayOfNode(chord.reach->id, Dot(end, direction))) return way;
    return std::nullopt;
}

}  // namespace model::objects
