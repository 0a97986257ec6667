/*
 * Finds supported nodes where an upright bar stands on a hinge and nothing else keeps its
 * surroundings from spinning about the vertical. The candidates are collected first; only if there
 * are some does Bodies_c join nodes, members and links into bodies that turn as one. It then marks
 * the bodies held by supports and spreads that through the hinges to their neighbours. Feet whose
 * body ends up held are dropped from the list. The joining must be finished before the marking, as
 * the marks are kept by the body's representative.
 */
#include "calvix/turning_feet.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <optional>
#include <utility>

#include "calvix/state.h"
#include "geometry/vector_math.h"

namespace analysis {

namespace {

// The code of a released direction. Any other code counts as holding.
constexpr int freely = 1;

// Codes 0 to 2 are displacements, 3 to 5 rotations; here all three rotations must be free. The
// node's own axes, if it has them, must have a nearly upright normal. A bar counts as upright if
// its rise exceeds 0.9 of its length: 3000 up and 1000 aside gives 0.95 and passes, 2000 aside
// gives 0.83 and doesn't.
bool isHingedFoot(const Frame_s& frame, const Node_s& node) {
    const bool isHinge =
        node.supported && std::all_of(node.support.code.begin() + 3, node.support.code.end(), [](int code) { return code == freely; });
    const bool isLevel = geometry::Length(node.x) < 0.5 || std::abs(geometry::Normalised(geometry::Cross(node.x, node.y)).z) > 0.99;
    return isHinge && isLevel && std::ranges::any_of(node.bars, [&frame](int index) {
               const Bar_s& bar = frame.bars[static_cast<size_t>(index)];
               return std::abs((bar.b - bar.a).z) > 0.9 * bar.Length();
           });
}

using Axes_t = std::array<Vector_c, 3>;

bool holdsPlace(const Restraint_s& r) {
    return std::none_of(r.code.begin(), r.code.begin() + 3, [](int code) { return code == freely; });
}

// Tells whether a twist about the vertical gets through. Only axes with a noticeable upright part
// matter: for a level beam that is its up axis, for a column the one along it. A free axis less
// than about 6 degrees out of level is ignored.
bool holdsUprightAxis(const Restraint_s& r, const Axes_t& axes) {
    constexpr double least = 0.1;
    for (size_t i = 0; i < 3; ++i)
        if (std::abs(axes[i].z) > least && r.code[3 + i] == freely) return false;
    return true;
}

// What turns together about an upright axis: nodes, and the members and links that are joined to them stiffly. Such a body can't turn where
// a support says so, or where it is held at two places of the plan: by supports, or by bodies that can't turn.
class Bodies_c {
public:
    // Things are numbered nodes first, then members, then links, and each starts as a body of its
    // own.
    explicit Bodies_c(const Frame_s& frame) : frame(frame), of(frame.nodes.size() + frame.members.size() + frame.links.size()) {
        std::iota(of.begin(), of.end(), 0);
        size_t thing = frame.nodes.size();
        for (const Member_s& member : frame.members) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(member.bar)];
            const Vector_c along = geometry::Normalised(bar.b - bar.a);
            const auto* const part = db().Get<db_analysis_part_s>(bar.analysisPart);
            const bool isRod = part && (part->analysisType == ANALYSIS_TENSION || part->analysisType == ANALYSIS_COMPRESSION);
            // A rod is neither joined nor hinged to its nodes, but still takes its number, so that
            // the links after the members keep theirs. The axes stand in the order of the rotation
            // codes 3, 4 and 5.
            if (!isRod) Join(thing, member.node, member.release, {along, geometry::Cross(bar.up, along), bar.up});
            ++thing;
        }
        for (const Link_s& link : frame.links) {
            const Vector_c up = upOf(link, frame), along = geometry::Normalised(frame.nodes[static_cast<size_t>(link.node[1])].at -
                                                                                frame.nodes[static_cast<size_t>(link.node[0])].at);
            Join(thing++, link.node, link.release, {along, geometry::Cross(up, along), up});
        }
        Hold();
    }
    bool IsHeld(int node) { return isHeld[BodyOf(static_cast<size_t>(node))]; }

private:
    struct Hinge_s {
        size_t thing;
        int node;
    };

    // Follows the chain to the thing that points to itself and shortens it on the way, which is
    // why IsHeld isn't const.
    size_t BodyOf(size_t thing) {
        while (of[thing] != thing) thing = of[thing] = of[of[thing]];
        return thing;
    }
    // An end that passes the twist merges its thing with the node's body. One that only keeps the
    // place becomes a hinge, and one that does neither leaves no tie.
    void Join(size_t thing, const int (&nodes)[2], const Restraint_s (&releases)[2], const Axes_t& axes) {
        for (const size_t end : {0u, 1u})
            if (holdsUprightAxis(releases[end], axes))
                of[BodyOf(thing)] = BodyOf(static_cast<size_t>(nodes[end]));
            else if (holdsPlace(releases[end]))
                hinges.push_back({thing, nodes[end]});
    }

    // Heights are dropped, since points above each other lie on one upright axis and don't stop a
    // turn. Places at (0, 0) and (0, 50) are one place, while (0, 0) and (6000, 0) fix the body.
    void HoldAt(size_t body, const Vector_c& at) {
        constexpr double apart = 100;
        const Vector_c place{at.x, at.y, 0};
        if (!places[body])
            places[body] = place;
        else if (geometry::Distance(*places[body], place) > apart)
            Fix(body);
    }
    // A body enters the list once, so the loop in Hold comes to an end.
    void Fix(size_t body) {
        if (!isHeld[body]) fixed.push_back(body);
        isHeld[body] = true;
    }
    void Hold() {
        isHeld.resize(of.size());
        places.resize(of.size());
        for (size_t i = 0; i < frame.nodes.size(); ++i) {
            const Node_s& node = frame.nodes[i];
            if (!node.supported) continue;
            // Without both axes of its own, the node's support is taken along the global ones.
            const bool isTurned = geometry::Length(node.x) > 0.5 && geometry::Length(node.y) > 0.5;
            const Vector_c x = isTurned ? geometry::Normalised(node.x) : Vector_c{1, 0, 0},
                           y = isTurned ? geometry::Normalised(node.y - x * geometry::Dot(node.y, x)) : Vector_c{0, 1, 0};
            if (holdsUprightAxis(node.support, {x, y, geometry::Cross(x, y)})) Fix(BodyOf(i));
            if (holdsPlace(node.support)) HoldAt(BodyOf(i), node.at);
        }
        std::vector<std::vector<std::pair<size_t, int>>> beside(of.size());  // by body: the next one, and the node of the hinge
        for (const Hinge_s& hinge : hinges) {
            const size_t one = BodyOf(hinge.thing), other = BodyOf(static_cast<size_t>(hinge.node));
            beside[one].emplace_back(other, hinge.node);
            beside[other].emplace_back(one, hinge.node);
        }
        // The list grows while it is worked through, hence the index instead of an iterator. A
        // beam hinged to two fixed columns 6000 apart is held at two places and becomes fixed,
        // too.
        for (size_t next = 0; next < fixed.size(); ++next)
            for (const auto& [body, node] : beside[fixed[next]]) HoldAt(body, frame.nodes[static_cast<size_t>(node)].at);
    }

    const Frame_s& frame;
    std::vector<size_t> of;  // nodes, members and links: another thing of the same body, the first one itself
    std::vector<Hinge_s> hinges;
    // Valid at the index that BodyOf returns, not for every thing.
    std::vector<char> isHeld;                     // by body
    std::vector<std::optional<Vector_c>> places;  // in plan, where it is held: the first one
    std::vector<size_t> fixed;                    // bodies, in the order in which they were found to be
};

}  // namespace

// Indexes come in ascending order. Without candidates the bodies aren't built at all.
std::vector<int> feetThatHoldTheTwist(const Frame_s& frame) {
    std::vector<int> feet;
    for (size_t i = 0; i < frame.nodes.size(); ++i)
        if (isHingedFoot(frame, frame.nodes[i])) feet.push_back(static_cast<int>(i));
    if (feet.empty()) return feet;
    Bodies_c bodies(frame);
    std::erase_if(feet, [&bodies](int node) { return bodies.IsHeld(node); });
    return feet;
}

}  // namespace analysis
