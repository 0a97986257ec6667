/*
 * Gives the ends of bars their nodes, so that bars which meet share one. The common state is
 * Ends_t, which has a node index for both ends of a bar; a negative one means that the end has no
 * node yet. StandOnHosts sets the ends that lie on other bars and spreads their nodes over the
 * joints. JoinEnds makes nodes for ends still without one, so it has to come later. The chords
 * that ChordsOf finds let PlaceOfJoint keep a truss at its depth where it meets a column.
 */
#include "calvix/framing/builder.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "geometry/vector_math.h"

// Ends of bars on others, and at common nodes.

using geometry::Dot;

namespace analysis::framing {

namespace {

int& nodeAt(Ends_t& ends, const End_s& end) { return ends[static_cast<size_t>(end.bar)][static_cast<size_t>(end.end)]; }

}  // namespace

// Hosts come first and overwrite what an end had. The places beside bars then fill only ends that
// are still without a node, so a host wins over them.
void Builder_c::StandOnHosts(const Meetings_s& found, Ends_t& ends) {
    for (size_t i = 0; i < ends.size(); ++i)
        for (size_t end = 0; end < 2; ++end)
            if (const std::optional<Host_s>& host = found.hosts[i][end])
                ends[i][end] = NodeOn(frame.bars[static_cast<size_t>(host->bar)], host->place);
    for (const auto& [end, at] : found.besides)
        if (int& node = nodeAt(ends, end); node < 0) node = NodeAt(at, frame.bars[static_cast<size_t>(end.bar)].part);
    // A node may have to travel over several joints, in whatever order they are listed. With the
    // joints B-C and A-B and a node at A alone, the first pass gives it to B and the second to C.
    // A change fills an empty end and never empties one, so this comes to an end.
    for (bool again = true; again;) {  // who meets such an end shares its node
        again = false;
        for (const auto& [one, two] : found.joints) {
            int &a = nodeAt(ends, one), &b = nodeAt(ends, two);
            // Two empty ends wait for JoinEnds, and two different nodes stay as they are.
            // Otherwise just one index is negative, and the larger one is the node to share.
            if ((a < 0) == (b < 0)) continue;
            (a < 0 ? a : b) = std::max(a, b);
            again = true;
        }
    }
}

// Bars one above the other, with a diagonal between them, and posts or more diagonals that stand on each of them between its ends
std::set<int> Builder_c::ChordsOf(const Meetings_s& found) const {
    std::vector<std::array<std::vector<int>, 2>> met(frame.bars.size());  // at the ends of each bar
    for (const auto& [one, two] : found.joints) {
        met[static_cast<size_t>(one.bar)][static_cast<size_t>(one.end)].push_back(two.bar);
        met[static_cast<size_t>(two.bar)][static_cast<size_t>(two.end)].push_back(one.bar);
    }
    struct Truss_s {
        bool hasDiagonal = false;
        std::array<bool, 2> carries{};
    };
    std::map<std::pair<int, int>, Truss_s> trusses;
    const auto wayOf = [this](int i) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        return geometry::Normalised(bar.b - bar.a);
    };
    const auto areChords = [&](int web, int one, int other) {
        // Aside is level and square to the first bar, so a web in the upright plane through that
        // bar has almost no share in it. The web must also stand off the bar by about 20 degrees
        // or more, or a bar that merely continues it would pass for a web.
        const Vector_c along = wayOf(one), aside = geometry::Normalised({-along.y, along.x, 0});
        constexpr double sloping = 0.35, parallel = 0.94, inPlane = 0.05;
        return one != other && std::abs(along.z) < sloping && std::abs(Dot(along, wayOf(other))) > parallel &&
               std::abs(Dot(aside, wayOf(web))) < inPlane && std::abs(Dot(along, wayOf(web))) < parallel;
    };
    for (size_t web = 0; web < frame.bars.size(); ++web) {
        const auto& hosts = found.hosts[web];
        // An end on a host has that bar alone for its chord, in place of those that the joints
        // gave.
        for (const size_t end : {0u, 1u})
            if (hosts[end]) met[web][end] = {hosts[end]->bar};
        for (const int one : met[web][0])
            for (const int other : met[web][1]) {
                if (!areChords(static_cast<int>(web), one, other)) continue;
                // The smaller index goes first, so webs that run up and webs that run down between
                // the same two bars count for one truss.
                Truss_s& truss = trusses[std::minmax(one, other)];
                truss.hasDiagonal = truss.hasDiagonal || !isUpright(frame.bars[web]);
                // Slot 0 is for the chord with the smaller index: between bars 4 and 9, a web that
                // stands on 9 sets slot 1. Ends that only meet by a joint set nothing, so a single
                // diagonal from corner to corner makes no truss.
                for (const size_t end : {0u, 1u})
                    if (hosts[end]) truss.carries[hosts[end]->bar == std::max(one, other)] = true;
            }
    }
    std::set<int> chords;
    for (const auto& [pair, truss] : trusses)
        if (truss.hasDiagonal && truss.carries[0] && truss.carries[1]) chords.insert({pair.first, pair.second});
    return chords;
}

// Where the ends meet that go to the one that stays: there, but a truss isn't made deeper or less deep by the heads of its columns.
Vector_c Builder_c::PlaceOfJoint(const End_s& kept, const std::vector<End_s>& all, const std::set<int>& chords) const {
    const Bar_s& stays = frame.bars[static_cast<size_t>(kept.bar)];
    const Vector_c at = kept.end ? stays.b : stays.a, along = geometry::Normalised(stays.b - stays.a);
    const auto chord = std::ranges::find_if(all, [&chords](const End_s& end) { return chords.contains(end.bar); });
    if (chord == all.end() || !isUpright(stays) || hasSupportAt(stays, kept.end)) return at;
    const Bar_s& bar = frame.bars[static_cast<size_t>(chord->bar)];
    // The joint moves along the column's axis to the point nearest the chord's end. If an upright
    // column ends at 5900 and the chord lies at 6000, they meet on the column's axis at 6000, and
    // the chord keeps its height.
    return at + along * Dot((chord->end ? bar.b : bar.a) - at, along);
}

void Builder_c::JoinEnds(const std::vector<std::pair<End_s, End_s>>& joints, const std::set<int>& chords, Ends_t& ends) {
    // End 1 of bar 3 has the place 2 * 3 + 1 = 7.
    std::vector<std::vector<size_t>> jointsOf(2 * ends.size());  // by bar and end
    const auto place = [](const End_s& end) { return 2 * static_cast<size_t>(end.bar) + static_cast<size_t>(end.end); };
    for (size_t i = 0; i < joints.size(); ++i)
        for (const End_s& end : {joints[i].first, joints[i].second}) jointsOf[place(end)].push_back(i);
    for (const auto& [one, two] : joints) {
        // An earlier joint of the same group, or a host, has already given this end its node.
        if (nodeAt(ends, one) >= 0) continue;
        const Bar_s &s = frame.bars[static_cast<size_t>(one.bar)], &t = frame.bars[static_cast<size_t>(two.bar)];
        End_s kept = staysFor(s, t) ? two : one;
        std::vector<End_s> all{one, two};
        std::set<size_t> known{place(one), place(two)};
        // The list grows while it is walked, until it has all ends that are tied together through
        // joints. It goes by index, as push_back may move the elements. Known keeps an end from
        // being added twice, and ends that have a node stay out.
        for (size_t i = 0; i < all.size(); ++i)
            for (const size_t joint : jointsOf[place(all[i])])
                for (const End_s& end : {joints[joint].first, joints[joint].second})
                    if (nodeAt(ends, end) < 0 && known.insert(place(end)).second) all.push_back(end);
        // Once an upright bar is kept no other replaces it, so the first column that wins stays. A
        // column of lower priority than the kept bar doesn't win.
        for (const End_s& end : all)  // a column, whichever of its beams came first
            if (isUpright(frame.bars[static_cast<size_t>(end.bar)]) && !isUpright(frame.bars[static_cast<size_t>(kept.bar)]) &&
                staysFor(frame.bars[static_cast<size_t>(kept.bar)], frame.bars[static_cast<size_t>(end.bar)]))
                kept = end;
        const Bar_s& stays = frame.bars[static_cast<size_t>(kept.bar)];
        const int node = NodeAt(PlaceOfJoint(kept, all, chords), stays.part);
        Take(node, s.part);
        Take(node, t.part);
        for (const End_s& end : all) nodeAt(ends, end) = node;
    }
}

}  // namespace analysis::framing
