#include "calvix/framing/builder.h"

#include <algorithm>
#include <array>
#include <vector>

#include "calvix/bodies.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

// Bars that go on as one line stay straight, whatever nodes others have moved.

using geometry::Distance;
using geometry::Dot;

namespace analysis::framing {

std::vector<Splice_s> Builder_c::FindSplices(const std::vector<int>& barOf) const {
    std::vector<std::vector<End_s>> at(frame.nodes.size());
    for (size_t i = 0; i < frame.bars.size(); ++i)
        for (const auto& [place, node] : frame.bars[i].nodes)
            if (place == 0 || place == 1) at[static_cast<size_t>(node)].push_back({static_cast<int>(i), place == 1});
    const auto wayInto = [this](const End_s& end) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(end.bar)];
        return geometry::Normalised(end.end ? bar.a - bar.b : bar.b - bar.a);
    };
    const auto runsOn = [this](const End_s& end) { return frame.bars[static_cast<size_t>(end.bar)].runsOn[end.end]; };
    const auto isHeld = [this](const End_s& end) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(end.bar)];
        return bar.keepsAxis || hasSupportAt(bar, end.end);
    };
    std::vector<Splice_s> splices;
    for (size_t node = 0; node < at.size(); ++node) {
        const std::vector<End_s>& here = at[node];
        if (barOf[node] >= 0 || here.size() < 2 || std::ranges::any_of(here, isHeld)) continue;
        std::vector<Splice_s> found;
        for (size_t i = 0; i < here.size(); ++i)
            for (size_t j = i + 1; j < here.size(); ++j)
                if (Dot(wayInto(here[i]), wayInto(here[j])) < -0.9998 && !runsOn(here[i]))
                    found.push_back({static_cast<int>(node), {here[i], here[j]}});
        const auto staysForIt = [&](const End_s& end) {
            return staysFor(frame.bars[static_cast<size_t>(found[0].ends[0].bar)], frame.bars[static_cast<size_t>(end.bar)]);
        };
        if (found.size() == 1 && std::ranges::none_of(here, staysForIt)) splices.push_back(found[0]);
    }
    return splices;
}

// How far the node at the end of a bar lies from there
Vector_c Builder_c::MovedAt(const End_s& end) const {
    const Bar_s& bar = frame.bars[static_cast<size_t>(end.bar)];
    const auto [first, last] = std::ranges::minmax(bar.nodes);
    return frame.nodes[static_cast<size_t>((end.end ? last : first).second)].at - (end.end ? bar.b : bar.a);
}

std::vector<Bend_s> Builder_c::FindBends(const std::vector<int>& barOf) const {
    std::vector<Bend_s> bends;
    const std::vector<Bar_s>& bars = frame.bars;
    for (size_t first = 0, last = 0; first < bars.size(); first = ++last) {
        double length = bars[first].Length();
        while (bars[last].runsOn[1]) length += bars[++last].Length();
        double before = 0;
        for (size_t i = first; i < last; ++i) {
            before += bars[i].Length();
            const int node = std::ranges::max(bars[i].nodes).second;
            if (!bars[i].keepsAxis && barOf[static_cast<size_t>(node)] < 0)
                bends.push_back({node, {static_cast<int>(first), 0}, {static_cast<int>(last), 1}, bars[i].b, before / length});
        }
    }
    return bends;
}

// A bent part whose ends have gone to the nodes of others goes with them as a whole, too, and keeps its form.
Vector_c Builder_c::PlaceInFrame(const Bend_s& bend) const {
    return bend.own + MovedAt(bend.from) * (1 - bend.place) + MovedAt(bend.to) * bend.place;
}

// A girder that was split lies as the whole one did.
Vector_c Builder_c::PlaceInFrame(const Splice_s& splice) const {
    std::array<Vector_c, 2> far;
    for (size_t i = 0; i < 2; ++i) {
        const auto [first, last] = std::ranges::minmax(frame.bars[static_cast<size_t>(splice.ends[i].bar)].nodes);
        far[i] = frame.nodes[static_cast<size_t>((splice.ends[i].end ? first : last).second)].at;
    }
    const Bar_s &bar = frame.bars[static_cast<size_t>(splice.ends[0].bar)], &next = frame.bars[static_cast<size_t>(splice.ends[1].bar)];
    const Vector_c own = splice.ends[0].end ? bar.b : bar.a;
    if (const double length = bar.Length(), whole = length + next.Length(); bar.IsBent() && next.IsBent()) {  // halves of an arch
        const End_s beyond[] = {{splice.ends[0].bar, !splice.ends[0].end}, {splice.ends[1].bar, !splice.ends[1].end}};
        return own + MovedAt(beyond[0]) * (1 - length / whole) + MovedAt(beyond[1]) * (length / whole);
    }
    const double opposite = geometry::PlaceOnSegment(own, far[0], far[1]);
    const Vector_c at = far[0] + (far[1] - far[0]) * opposite;
    return opposite <= 0 || opposite >= 1 || Distance(at, own) < 0.1 ? own : at;
}

// The nodes between the ends of a bar were made on its own axis.
void Builder_c::Straighten() {
    std::vector<int> barOf(frame.nodes.size(), -1);  // on whose line a node has to lie
    std::vector<std::array<size_t, 2>> others;       // a bar and one of its nodes, which lies on another's line, too
    for (size_t i = 0; i < frame.bars.size(); ++i)
        for (size_t n = 0; n < frame.bars[i].nodes.size(); ++n) {
            const auto& [place, node] = frame.bars[i].nodes[n];
            if (frame.bars[i].keepsAxis || place == 0 || place == 1) continue;
            int& bar = barOf[static_cast<size_t>(node)];
            if (bar < 0)
                bar = static_cast<int>(i);
            else
                others.push_back({i, n});
        }
    const std::vector<Splice_s> splices = FindSplices(barOf);
    const std::vector<Bend_s> bends = FindBends(barOf);
    std::vector<Vector_c> before;
    for (const Node_s& node : frame.nodes) before.push_back(node.at);
    double most = 0;  // no line goes farther than the ends of others: in a ring they would lead each other away
    for (size_t i = 0; i < frame.bars.size(); ++i)
        for (const int end : {0, 1}) most = std::max(most, geometry::Length(MovedAt({static_cast<int>(i), end})));
    const auto follow = [&](int node, const Vector_c& at) {
        if (Distance(at, frame.nodes[static_cast<size_t>(node)].at) < 0.1 || Distance(at, before[static_cast<size_t>(node)]) > most + 1)
            return false;
        MoveNode(node, at);
        return true;
    };
    constexpr int mostRounds = 100;  // beams rest on beams that rest on beams; some in a ring
    bool isMoved = true;
    for (int round = 0; isMoved && round < mostRounds; ++round) {
        isMoved = false;
        for (size_t i = 0; i < frame.bars.size(); ++i)
            for (const auto& [place, node] : frame.bars[i].nodes) {
                if (place == 0 || place == 1 || barOf[static_cast<size_t>(node)] != static_cast<int>(i)) continue;
                isMoved |= follow(node, PlaceInFrame(frame.bars[i], place));
            }
        for (const Bend_s& bend : bends) isMoved |= follow(bend.node, PlaceInFrame(bend));
        for (const Splice_s& splice : splices) isMoved |= follow(splice.node, PlaceInFrame(splice));
    }
    for (const auto& [i, n] : others) {
        const auto [place, node] = frame.bars[i].nodes[n];
        const Vector_c at = PlaceInFrame(frame.bars[i], place);
        if (Distance(at, frame.nodes[static_cast<size_t>(node)].at) < 1) continue;
        const int own = NodeAt(at, frame.bars[i].part);
        frame.bars[i].nodes[n].second = own;
        frame.links.push_back({0, {node, own}, 0});
    }
}

}  // namespace analysis::framing
