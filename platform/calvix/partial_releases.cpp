/*
 * Turns partial releases of members, links and supports into fixed directions or rotational
 * springs, whose stiffness comes from the members around them. Members come first: they get their
 * own springs and leave their resistance at the nodes where a link or support needs it. Links and
 * supports then sum up what was left there, so their loops must stay behind that of the members.
 * The frame is taken by value and returned changed.
 */
#include "calvix/partial_releases.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "calvix/state.h"
#include "calvix/turning_feet.h"
#include "geometry/vector_math.h"

namespace analysis {

namespace {

constexpr int spring = 2, partial = 3;

struct Resistance_s {  // of the end of a member, Nmm/rad
    Vector_c axis;
    double turning = 0;
};

bool isPartial(const Restraint_s& r) { return std::ranges::count(r.code, partial) > 0; }

// Partial displacements become fixed, partial rotations springs. The share s that is kept gives s
// / (1 - s) times the stiffness of the member: 0.5 gives 1 times, 0.75 gives 3 times. The limit of
// 0.999, or 999 times, keeps the divisor above zero.
template <class Turning>
void makeSprings(Restraint_s& r, const Turning& turningAbout) {  // turningAbout(0): about x
    for (size_t i = 0; i < 6; ++i) {
        if (r.code[i] != partial) continue;
        const double share = std::clamp(r.spring[i], 0.0, 0.999);
        r.code[i] = i < 3 ? 0 : spring;
        r.spring[i] = i < 3 ? 0 : share / (1 - share) * turningAbout(i - 3);
    }
}

}  // namespace

Frame_s forPrograms(AnalysisModel_i& model, Frame_s frame) {
    // Fixes the rotation about z at these feet. It comes before the early return, so it also
    // applies to frames without partial releases.
    for (const int foot : feetThatHoldTheTwist(frame)) frame.nodes[static_cast<size_t>(foot)].support.code[5] = 0;
    const auto isReleased = [](const Member_s& member) { return isPartial(member.release[0]) || isPartial(member.release[1]); };
    const auto isSupported = [](const Node_s& node) { return node.supported && isPartial(node.support); };
    const auto isLinked = [](const Link_s& link) { return isPartial(link.release[0]) || isPartial(link.release[1]); };
    std::set<int> held;  // nodes where the members tell how stiff a support or link is that yields
    for (size_t i = 0; i < frame.nodes.size(); ++i)
        if (isSupported(frame.nodes[i])) held.insert(static_cast<int>(i));
    for (const Link_s& link : frame.links)
        if (isLinked(link)) held.insert(link.node, link.node + 2);
    if (std::ranges::none_of(frame.members, isReleased) && held.empty()) return frame;

    std::map<std::string, CrossSection_s> sections;
    std::map<std::string, Material_s> materials;
    std::map<int, std::vector<Resistance_s>> at;  // these nodes
    for (Member_s& member : frame.members) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(member.bar)];
        const auto* const part = db().Get<db_analysis_part_s>(bar.analysisPart);
        if (!part || (!isReleased(member) && !held.contains(member.node[0]) && !held.contains(member.node[1]))) continue;
        const auto [s, isNewSection] = sections.try_emplace(sectionOf(bar));
        if (isNewSection) model.GetCrossSection(s->first, s->second);
        const auto [m, isNewMaterial] = materials.try_emplace(materialOf(*part));
        if (isNewMaterial) model.GetMaterial(m->first, m->second);

        // E divided by the length of the member: from 0.25 to 0.75 of a bar of 6000 mm makes 3000
        // mm. At least 1 mm is taken, so that a length of zero doesn't divide by zero.
        const double perLength = m->second.e / std::max((member.to - member.from) * bar.Length(), 1.0);
        const Vector_c x = geometry::Normalised(bar.b - bar.a);
        // Torsion is G * Ix / L with G = E / (2 * (1 + poisson)), bending 4 * E * I / L, as for a
        // far end that is fixed. The order x, y, z has to match the index that makeSprings passes.
        const Resistance_s all[] = {{x, s->second.Ix * perLength / (2 * (1 + m->second.poisson))},
                                    {geometry::Cross(bar.up, x), 4 * s->second.Iy * perLength},
                                    {bar.up, 4 * s->second.Iz * perLength}};
        for (size_t end = 0; end < 2; ++end) {
            makeSprings(member.release[end], [&all](size_t i) { return all[i].turning; });
            if (held.contains(member.node[end])) std::ranges::copy(all, std::back_inserter(at[member.node[end]]));
        }
    }
    // A member counts with the square of the cosine between its axis and the one asked for: at 60
    // degrees with a quarter, at right angles not at all. A node without members gives 0.
    const auto turningAt = [&at](int node, const Vector_c& about) {
        double sum = 0;
        for (const auto& [axis, turning] : at[node]) {
            const double share = geometry::Dot(axis, about);
            sum += turning * share * share;
        }
        return sum;
    };
    for (Link_s& link : frame.links) {
        if (!isLinked(link)) continue;
        const Vector_c x = geometry::Normalised(frame.nodes[static_cast<size_t>(link.node[1])].at -
                                                frame.nodes[static_cast<size_t>(link.node[0])].at),
                       z = upOf(link, frame), axes[] = {x, geometry::Cross(z, x), z};
        for (size_t end = 0; end < 2; ++end)
            makeSprings(link.release[end], [&](size_t about) {
                const double turning = turningAt(link.node[end], axes[about]);
                // Where no member resists at this end, the stiffness at the other node is taken.
                return turning > 0 ? turning : turningAt(link.node[1 - end], axes[about]);
            });
    }
    for (size_t i = 0; i < frame.nodes.size(); ++i) {
        Node_s& node = frame.nodes[i];
        if (!isSupported(node)) continue;
        // Without two usable directions the support follows the global axes.
        const bool isTurned = geometry::Length(node.x) > 0.5 && geometry::Length(node.y) > 0.5;
        const Vector_c x = isTurned ? geometry::Normalised(node.x) : Vector_c{1, 0, 0},
                       y = isTurned ? geometry::Normalised(node.y - x * geometry::Dot(node.y, x)) : Vector_c{0, 1, 0};
        const Vector_c axes[] = {x, y, geometry::Cross(x, y)};
        makeSprings(node.support, [&](size_t about) { return turningAt(static_cast<int>(i), axes[about]); });
    }
    return frame;
}

}  // namespace analysis
