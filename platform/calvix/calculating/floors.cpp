// Floors that keep the distances of their nodes.

#include "calvix/calculating/engine_input.h"

#include <algorithm>
#include <vector>

#include "calvix/design.h"
#include "calvix/plates.h"
#include "geometry/vector_math.h"

namespace analysis {

// In its plane only, by hinged links: on each level from one node to the others, and from there to the level on which most of them lie.
// So a beam that bends below its slab doesn't push against it. The links give way alike, however long they are, and none begins at a
// support: so supports of one floor share what it brings as their places say.
void EngineInput_c::HoldTogether(const HeldNodes_s& held) {
    const auto at = [this](int index) { return frame.nodes[static_cast<size_t>(index)].at; };
    const auto levelOf = [&](int index) { return geometry::Dot(at(index), held.normal); };
    std::vector<int> byLevel = held.nodes;
    std::ranges::stable_sort(byLevel, {}, levelOf);
    std::vector<std::vector<int>> levels;
    for (const int index : byLevel) {
        if (levels.empty() || levelOf(index) - levelOf(levels.back().front()) > 1) levels.emplace_back();
        levels.back().push_back(index);
    }
    const auto isSupported = [this](int index) { return frame.nodes[static_cast<size_t>(index)].supported; };
    const auto isHeld = [&](int index) {
        return isSupported(index) || std::ranges::any_of(frame.links, [&](const Link_s& link) {
                   return (link.node[0] == index && isSupported(link.node[1])) || (link.node[1] == index && isSupported(link.node[0]));
               });
    };
    const std::vector<int>& usual = *std::ranges::max_element(levels, {}, &std::vector<int>::size);
    const auto loose = std::ranges::find_if_not(usual, isHeld);
    const int centre = loose == usual.end() ? usual.front() : *loose;
    for (const std::vector<int>& level : levels) {
        int first = centre;
        if (&level != &usual) {
            const auto isAside = [&](int index) {  // a link needs a length
                return geometry::Length(geometry::Cross(at(index) - at(centre), held.normal)) > 1;
            };
            auto found = std::ranges::find_if(level, [&](int index) { return isAside(index) && !isHeld(index); });
            if (found == level.end()) found = std::ranges::find_if(level, isAside);
            first = found == level.end() ? level.front() : *found;
            constexpr double betweenLevels = 100;
            HoldInPlane(held.normal, centre, first, betweenLevels);
        }
        for (const int index : level)
            if (index != first) HoldInPlane(held.normal, first, index, 1);
    }
}

void EngineInput_c::HoldInPlane(const Vector_c& normal, int from, int to, double stiffness) {
    const Node_s &first = frame.nodes[static_cast<size_t>(from)], &node = frame.nodes[static_cast<size_t>(to)];
    const Restraint_s fixed, acrossPlane{{0, 0, 1, 1, 1, 0}, {}};
    const Vector_c arm = normal * geometry::Dot(first.at - node.at, normal);
    if (geometry::Distance(first.at, node.at + arm) < 1) return;
    input["hingedLinks"].push_back({{"nodes", {first.id, node.id}},
                                    {"up", vectorOf(normal)},
                                    {"release", {freedom(fixed), freedom(acrossPlane)}},
                                    {"offset", {metres(Vector_c()), metres(arm)}},
                                    {"evenly", stiffness}});
}

}  // namespace analysis
