// Loads on the members of the frame.

#include "calvix/calculating/engine_input.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <utility>

#include "calvix/design.h"
#include "calvix/state.h"
#include "geometry/vector_math.h"

using nlohmann::json;

namespace analysis {

// Writes one load into the list of its case. Loads on nodes go straight there, and those on bars
// are cut into pieces by member. What a member shouldn't carry sideways is taken out of its piece
// and put on its two end nodes, so the sum of the forces stays the same.
void EngineInput_c::Add(const Load_s& load, json& list) {
    if (!load.ActsOnFrame()) return;
    if (load.kind == LOAD_NODE) {
        list.push_back({{"node", NodeId(load.object)}, {"force", vectorOf(load.force)}, {"moment", metres(load.moment)}});
        return;
    }
    // For a load on a node, object was an index into the nodes. From here on it is an index into
    // the bars.
    const Bar_s& bar = frame.bars[static_cast<size_t>(load.object)];
    if (bar.members.empty()) return AddToNode(load, bar, list);
    // Rods sag under their own weight, and nobody checks them for it: it hangs on their ends.
    const int type = db().Get<db_analysis_part_s>(bar.analysisPart)->analysisType;
    const bool isOfRod = load.kind == LOAD_SELF_WEIGHT && (type == ANALYSIS_TENSION || type == ANALYSIS_TRUSS);
    for (const int index : bar.members) {  // each member takes what lies on it
        const Member_s& member = frame.members[static_cast<size_t>(index)];
        // The ends of the member as the input has them: on the part's own axis if the bar keeps
        // it, otherwise at the nodes.
        const Vector_c ends[] = {bar.keepsAxis ? bar.At(member.from) : frame.nodes[static_cast<size_t>(member.node[0])].at,
                                 bar.keepsAxis ? bar.At(member.to) : frame.nodes[static_cast<size_t>(member.node[1])].at};
        const double length = geometry::Distance(ends[0], ends[1]) / 1000;
        const double own = (member.to - member.from) * bar.Length() / 1000;  // its ends may have gone on to the nodes
        // Keeps the whole load when the member is longer or shorter than its piece of the part:
        // 2.9 m of part on a member of 3.0 m gives 0.967 of the force per metre. Equal lengths
        // give exactly 1, free of rounding.
        const double thinned = std::abs(own - length) < 1e-6 ? 1 : own / length;
        // From a place on the bar, 0 to 1, to metres from the member's start. On a member from
        // 0.25 to 0.75 that is 2 m long, place 0.5 gives 1 m.
        const auto on = [&](double place) { return std::clamp((place - member.from) / (member.to - member.from), 0.0, 1.0) * length; };
        json j{{"member", member.id}};
        if (load.kind == LOAD_TEMPERATURE) {
            j.update({{"change", load.change}, {"acrossY", load.acrossY}, {"acrossZ", load.acrossZ}, {"strain", load.strain / 1000}});
        } else if (load.to > load.from) {
            // The stretch that load and member share. If they don't meet, to is not above from and
            // the member is passed over.
            const double from = std::max(load.from, member.from), to = std::min(load.to, member.to);
            if (to - from < 1e-9) continue;
            const auto forceAt = [&](double place) {
                // Straight between both ends of the load: from 10 at 0.2 to 20 at 0.6, place 0.4
                // has 15. The factor 1000 below turns N/mm into N/m.
                const double t = (place - load.from) / (load.to - load.from);
                return (load.force * (1 - t) + load.forceTo * t) * (1000 * thinned);
            };
            Vector_c first = forceAt(from), last = forceAt(to);
            // Leaves in force what the member itself takes and returns the rest. A rod keeps only
            // the part of its weight that runs along it.
            const auto takeToEnds = [&](Vector_c& force) {
                if (!isOfRod) return TakeAside(index, force);
                const Vector_c whole = force, way = geometry::Normalised(ends[1] - ends[0]);
                force = way * geometry::Dot(force, way);
                return whole - force;
            };
            const Vector_c firstAside = takeToEnds(first), lastAside = takeToEnds(last);
            const double run = on(to) - on(from);
            // The first sum is all that goes to the ends, the second the share of the far end by
            // levers. An even 6 N/m over the whole of 2 m gives 12 N, with 18 * 4 / 6 / 2 = 6 N at
            // the far end. Rising from 0 to 6 it gives 6 N, with 4 N there.
            AddToEnds(member, (firstAside + lastAside) * (run / 2),
                      (firstAside + lastAside) * (run / 2 * on(from) / length) + (firstAside + lastAside * 2) * (run * run / 6 / length),
                      list);
            j.update({{"from", on(from)}, {"to", on(to)}, {"force", vectorOf(first)}, {"forceTo", vectorOf(last)}});
        } else {
            // A force where two members meet belongs to the second only, or it would count twice.
            // The last member adds 1 to its bound, so a force at place 1 still finds it.
            if (load.from < member.from || load.from >= member.to + (index == bar.members.back())) continue;
            Vector_c force = load.force;
            const Vector_c aside = TakeAside(index, force);
            AddToEnds(member, aside, aside * (on(load.from) / length), list);
            j.update({{"from", on(load.from)}, {"force", vectorOf(force)}, {"moment", metres(load.moment)}});
        }
        list.push_back(std::move(j));
    }
}

// A beam on which a rigid floor lies doesn't bend sideways: what pushes it there goes to the floor, by its ends.
Vector_c EngineInput_c::TakeAside(int member, Vector_c& force) const {
    // Members without a floor along them return nothing and keep their whole force.
    const auto floor = heldAlong.find(member);
    if (floor == heldAlong.end()) return {};
    const Bar_s& bar = frame.bars[static_cast<size_t>(frame.members[static_cast<size_t>(member)].bar)];
    // Square to both the beam and the floor's normal. Its sign doesn't matter, for the projection
    // uses it twice.
    const Vector_c way = geometry::Normalised(geometry::Cross(bar.b - bar.a, floor->second)), aside = way * geometry::Dot(force, way);
    force -= aside;
    return aside;
}

void EngineInput_c::AddToEnds(const Member_s& member, const Vector_c& force, const Vector_c& ofEnd, json& list) const {
    // The first node gets what the second doesn't, so both shares add up to the force. Empty
    // shares are left out.
    for (const auto& [node, share] : {std::pair(member.node[0], force - ofEnd), std::pair(member.node[1], ofEnd)})
        if (geometry::Length(share) > 0)
            list.push_back({{"node", NodeId(node)}, {"force", vectorOf(share)}, {"moment", metres(Vector_c())}});
}

// A piece so short that both its ends have become one node has no members: what lies on it goes there.
void EngineInput_c::AddToNode(const Load_s& load, const Bar_s& bar, json& list) {
    // A change of temperature has no member here to stretch, so nothing is written.
    if (load.kind == LOAD_TEMPERATURE || bar.nodes.empty()) return;
    const int node = bar.nodes.front().second;
    const double length = (load.to - load.from) * bar.Length();
    const bool isSpread = load.to > load.from;
    const Vector_c from = bar.At(load.from) - frame.nodes[static_cast<size_t>(node)].at, run = (bar.b - bar.a) * (load.to - load.from);
    // Mean force times length for a spread load. A single force has length 0 and is taken as it
    // is.
    const Vector_c force = isSpread ? (load.force + load.forceTo) * (length / 2) : load.force;
    // An even 6 N/mm over 10 mm gives 18 * 10 / 6 = 30 N, half of its 60 N, which is the lever of
    // an even load about its start.
    const Vector_c turned = (load.force + load.forceTo * 2) * (length / 6);  // the sum of each force by its share of the run
    // Moves the load to the node: its own moment, the force at the start of the load by its
    // distance from the node, and the spread along the run.
    const Vector_c moment = load.moment + geometry::Cross(from, force) + (isSpread ? geometry::Cross(run, turned) : Vector_c());
    list.push_back({{"node", NodeId(node)}, {"force", vectorOf(force)}, {"moment", metres(moment)}});
}

}  // namespace analysis
