/*
 * Searches the assembled frame for ends, nodes, members and links that were perhaps not meant so,
 * and appends a sentence about each to frame.warnings; nodes and geometry stay as they are. The
 * checks don't need each other, but they need bars that already have their nodes, as the first and
 * last entry of bar.nodes are taken for the two ends. Links and bars name nodes by their index in
 * frame.nodes. The checks for walls and for loose ends drop what a support or a link already
 * holds.
 */
#include "calvix/framing/builder.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "calvix/state.h"
#include "fundora/common.h"
#include "fundora/conversion.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"

// Ends, nodes and pieces that are hardly meant so are told.

using geometry::Distance;
using geometry::Dot;

namespace analysis::framing {

// The first wall that fits is named. Both ends of a bar are looked at on their own, so one bar can
// give two warnings.
void Builder_c::TellOfEndsOnWalls() {
    std::set<int> linked;
    for (const Link_s& link : frame.links) linked.insert(link.node, link.node + 2);
    // A point is at the wall within half the thickness and 50 more from the plane of the corners:
    // a wall 200 thick takes what is nearer than 150. A plane has no borders, so the box around
    // the corners, grown by as much, leaves out points beyond the edges. A normal with a z of 0.3
    // or more belongs to a slab or a slope, which doesn't count.
    const auto isWallAt = [](const Area_s& area, const Vector_c& p) {
        if (area.corners.empty()) return false;  // programs give them one by one
        constexpr double joint = 50;
        const double near = area.thickness / 2 + joint;
        const Vector_c normal = geometry::NormalOf(area.corners);
        geometry::Extrema_c box;
        for (const Vector_c& corner : area.corners) box.Add(corner);
        box.Grow(near);
        return std::abs(normal.z) < 0.3 && std::abs(Dot(p - area.corners[0], normal)) < near && box.Contains(p);
    };
    const auto isHeldAt = [this](int node) {  // by a post or a brace below it, or by a beam that runs on there
        // Two bars of one analysis part that both end at the node are pieces of something that
        // runs on there. The second insert of the same number fails, and that tells it.
        std::set<int> ending;
        return std::ranges::any_of(frame.nodes[static_cast<size_t>(node)].bars, [&](int i) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const bool isStart = bar.nodes.front().second == node, isEnd = bar.nodes.back().second == node;
            // This leads from the node into the bar, whichever end is there, so a negative z means
            // that the bar goes down from the node. A diagonal at 45 degrees drops about 0.71 of
            // its length, more than the 0.6 asked for below, and so holds the end.
            const Vector_c way = isStart ? bar.b - bar.a : bar.a - bar.b;
            return (!isStart && !isEnd) || way.z < -0.6 * bar.Length() || !ending.insert(bar.analysisPart).second;
        });
    };
    for (const Bar_s& bar : frame.bars) {
        if (bar.nodes.empty()) continue;
        for (const int index : {bar.nodes.front().second, bar.nodes.back().second}) {
            const Node_s& end = frame.nodes[static_cast<size_t>(index)];
            if (end.supported || linked.contains(index) || isHeldAt(index)) continue;
            const auto wall = std::ranges::find_if(frame.areas, [&](const Area_s& area) { return isWallAt(area, end.at); });
            if (wall == frame.areas.end()) continue;
            frame.warnings.push_back(textOfPart(bar.part) + " ends on the wall " + textOfPart(wall->part) +
                                     ", and walls hold nothing in the calculation. Take \"Support pinned\" for that end");
        }
    }
}

void Builder_c::TellOfLooseNodes() {  // they were stored, and what they held has moved: their supports hold nothing
    // Links name their nodes by index, so theirs are marked beforehand. Bars and areas are read
    // from the node itself.
    std::vector<bool> isHeld(frame.nodes.size());
    for (const Link_s& link : frame.links)
        for (const int node : link.node) isHeld[static_cast<size_t>(node)] = true;
    for (size_t i = 0; i < frame.nodes.size(); ++i) {
        const Node_s& node = frame.nodes[i];
        if (!node.record || isHeld[i] || !node.bars.empty() || !node.areas.empty()) continue;
        const auto told = [](double mm) { return conversion::Format("%.0f", mm); };
        frame.warnings.push_back("no member meets the node at " + told(node.at.x) + ", " + told(node.at.y) + ", " + told(node.at.z));
    }
}

void Builder_c::TellOfLooseEnds() {  // which nearly meet another part
    std::set<int> linked, told;
    for (const Link_s& link : frame.links) linked.insert(link.node, link.node + 2);
    for (const Neighbours_s& pair : passing)
        for (const size_t k : {0u, 1u}) {
            // The pair is looked at twice with the roles exchanged, as either of the two may be
            // the one that ends here.
            const Bar_s &bar = frame.bars[static_cast<size_t>(pair.crossing.bar[k])],
                        &other = frame.bars[static_cast<size_t>(pair.crossing.bar[1 - k])];
            const double place = pair.crossing.place[k];
            // Only a place of exactly 0 or 1 is an end. At 0.4, say, the bar passes the other one,
            // and has no end there that could be joined.
            if ((place != 0 && place != 1) || bar.nodes.empty()) continue;
            const int index = (place == 0 ? bar.nodes.front() : bar.nodes.back()).second;
            const Node_s& end = frame.nodes[static_cast<size_t>(index)];
            // The insert has to stay last: an index is marked only when the other tests let it
            // through. An end near several parts is then told once, with the first of them.
            if (end.supported || end.bars.size() > 1 || !end.areas.empty() || linked.contains(index) || !told.insert(index).second)
                continue;
            frame.warnings.push_back(textOfPart(bar.part) + " ends " + lengthText(pair.gap) + " beside " + textOfPart(other.part) +
                                     ", and they are not joined. If one holds the other, select both and use \"Connect two parts\"");
        }
}

// Ends go to the nodes of what they meet. Where one goes farther aside than the other the bar lies askew. Where both go the same way
// what rests on it has lost its lever.
void Builder_c::TellOfMovedBars() {
    constexpr double unseen = 150;
    for (const Bar_s& bar : frame.bars) {
        if (bar.keepsAxis || bar.nodes.size() < 2) continue;
        // Only the share of the shift that is square to the bar is given. A node that slid along
        // the axis makes the bar longer or shorter, but doesn't turn it.
        const auto movedAt = [&](const std::pair<double, int>& on) {
            const Vector_c moved = frame.nodes[static_cast<size_t>(on.second)].at - bar.At(on.first),
                           along = geometry::Normalised(bar.b - bar.a);
            return moved - along * Dot(moved, along);
        };
        // The shifts are compared as vectors: 100 to one side at the start and 100 to the other at
        // the end make 200, which is told, though neither is over the limit alone. With 200 to the
        // same side at both ends the result is 0, and the check below takes over.
        const double aside = Distance(movedAt(bar.nodes.front()), movedAt(bar.nodes.back()));
        if (aside > unseen)
            frame.warnings.push_back(textOfPart(bar.part) + " lies askew in the calculation: one of its ends was moved " +
                                     lengthText(aside) + " aside to meet others");
        // Height is left out, as a force that goes down keeps its line when the bar is only raised
        // or lowered. A level beam set 300 lower has lost nothing, one set 300 sideways has lost
        // 300.
        const auto lostLeverAt = [&](const std::pair<double, int>& on) {  // of forces that go down
            const Vector_c moved = movedAt(on);
            return std::hypot(moved.x, moved.y);
        };
        // The smaller value counts, so both ends must have moved. What was told as askew isn't
        // told a second time.
        const double lost = std::min(lostLeverAt(bar.nodes.front()), lostLeverAt(bar.nodes.back()));
        if (aside <= unseen && lost > unseen)
            frame.warnings.push_back(textOfPart(bar.part) + " was moved " + lengthText(lost) +
                                     " aside to meet others, and the calculation leaves out the moment that this distance gives. "
                                     "To count it, take \"Yes\" for \"Keep axis position\" in the part's analysis properties");
    }
}

// What makes a calculation inexact: members and links that are much shorter than others, and nodes that nearly meet
void Builder_c::TellOfShortPieces() {
    // Without options the limit is 0, and a limit of 0 turns its check off.
    const auto limit = [](const char* option) { return state().options ? state().options->GetDouble(option) : 0; };
    const auto tell = [this](const std::string& what, double length) { frame.warnings.push_back(what + " only " + lengthText(length)); };
    // From and to are shares of the bar's length: a member from 0.2 to 0.25 on a bar of 4000 is
    // 200 long.
    if (const double least = limit("QZ_AD_SHORT_MEMBER_WARNING_LIMIT"); least > 0)
        for (const Member_s& member : frame.members)
            if (const double length = (member.to - member.from) * frame.bars[static_cast<size_t>(member.bar)].Length(); length < least)
                tell("the length of member " + std::to_string(member.number) + " is", length);
    const auto apart = [this](int a, int b) {
        return Distance(frame.nodes[static_cast<size_t>(a)].at, frame.nodes[static_cast<size_t>(b)].at);
    };
    const auto between = [this](int a, int b) {
        return " nodes " + std::to_string(frame.nodes[static_cast<size_t>(a)].number) + " and " +
               std::to_string(frame.nodes[static_cast<size_t>(b)].number);
    };
    if (const double least = limit("QZ_AD_SHORT_RIGIDLINK_WARNING_LIMIT"); least > 0)
        for (const Link_s& link : frame.links)
            if (const double length = apart(link.node[0], link.node[1]); length < least)
                tell("the length of the link between" + between(link.node[0], link.node[1]) + " is", length);
    const double least = limit("QZ_AD_NEAR_NODES_WARNING_LIMIT");
    // With the check turned off this list is empty, and the sorting and the loops below have
    // nothing to do.
    std::vector<int> nodes(least > 0 ? frame.nodes.size() : 0);
    std::iota(nodes.begin(), nodes.end(), 0);
    std::ranges::sort(nodes, {}, [this](int node) { return frame.nodes[static_cast<size_t>(node)].at.x; });
    for (size_t i = 0; i < nodes.size(); ++i)
        for (size_t j = i + 1; j < nodes.size(); ++j) {
            const Node_s &a = frame.nodes[static_cast<size_t>(nodes[i])], &b = frame.nodes[static_cast<size_t>(nodes[j])];
            // Two nodes are at least as far apart as their x differ, and the nodes are sorted by
            // x. So once one is too far, the later ones are as well. With a limit of 10 and nodes
            // at x 0, 4 and 12, the first is measured against the second alone.
            if (b.at.x - a.at.x >= least) break;
            const bool areUsed = !a.bars.empty() && !b.bars.empty();  // others have been merged into these
            if (const double distance = apart(nodes[i], nodes[j]); areUsed && distance < least)
                tell("the distance of" + between(nodes[i], nodes[j]) + " is", distance);
        }
}

}  // namespace analysis::framing
