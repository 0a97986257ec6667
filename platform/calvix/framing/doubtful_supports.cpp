#include "calvix/framing/builder.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numeric>
#include <ranges>
#include <set>
#include <string>
#include <vector>

#include "calvix/plates.h"
#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "fundora/conversion.h"
#include "geometry/vector_math.h"

// Supports that are missing, or stand where perhaps nothing is, are told.

namespace analysis::framing {

namespace {

bool standsOnNothing(const Bar_s& bar, const Node_s& foot) {
    const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
    constexpr int column = 1;
    return part && part->analysisClass == column && foot.bars.size() == 1 && foot.areas.empty();
}

}  // namespace

void Builder_c::TellOfFallingParts() {  // from which no way leads to a support
    std::vector<int> next(frame.nodes.size());
    std::iota(next.begin(), next.end(), 0);
    const auto groupOf = [&next](int node) {
        while (next[static_cast<size_t>(node)] != node)
            node = next[static_cast<size_t>(node)] = next[static_cast<size_t>(next[static_cast<size_t>(node)])];
        return node;
    };
    const auto join = [&](const auto& nodes) {
        for (const int node : nodes) next[static_cast<size_t>(groupOf(node))] = groupOf(*std::begin(nodes));
    };
    for (const Bar_s& bar : frame.bars) join(bar.nodes | std::views::values);
    for (const Area_s& area : frame.areas) join(area.nodes);
    for (const Link_s& link : frame.links) join(link.node);
    for (const HeldNodes_s& held : diaphragmsOf(frame)) join(held.nodes);
    std::set<int> held, falling;
    for (int node = 0; node < std::ssize(frame.nodes); ++node)
        if (frame.nodes[static_cast<size_t>(node)].supported) held.insert(groupOf(node));
    for (const Bar_s& bar : frame.bars)
        if (bar.part && !bar.nodes.empty() && !held.contains(groupOf(bar.nodes.front().second))) falling.insert(bar.part);
    if (held.empty() || falling.empty()) return;
    frame.warnings.push_back("nothing holds these parts:" + listOf({falling.begin(), falling.end()}) +
                             ". Select one and the part that should hold it, and use \"Connect two parts\"");
}

// The lowest node of an upright bar at which a beam holds it, if the bar ends that close below its axis; -1: none
int Builder_c::BeamAtFootOf(const Bar_s& bar, double below) const {
    const bool startIsLow = bar.a.z < bar.b.z;
    for (size_t i = 1; i < bar.nodes.size(); ++i) {
        const auto& [place, node] = bar.nodes[startIsLow ? i : bar.nodes.size() - 1 - i];
        const double above = (startIsLow ? place : 1 - place) * bar.Length();
        const auto isBeamThere = [&](int other) {
            const Bar_s& beam = frame.bars[static_cast<size_t>(other)];
            return std::abs((beam.b - beam.a).z) < 0.3 * beam.Length() && above < 2 * beam.reach + below;
        };
        if (std::ranges::any_of(frame.nodes[static_cast<size_t>(node)].bars, isBeamThere)) return node;
    }
    return -1;
}

// The node at the lower end. Where only a short stub hangs below a beam, as that of a post which ends flush with it, the beam's
int Builder_c::FootOf(const Bar_s& bar) const {
    const int foot = (bar.a.z < bar.b.z ? bar.nodes.front() : bar.nodes.back()).second;
    const Node_s& at = frame.nodes[static_cast<size_t>(foot)];
    if (!isUpright(bar) || at.supported || at.bars.size() > 1 || !at.areas.empty()) return foot;
    constexpr double flush = 50;
    const int beam = BeamAtFootOf(bar, flush);
    return beam < 0 ? foot : beam;
}

// What was decided by hand, or by models of before, may no longer fit what stands below.
void Builder_c::TellOfColumns() {
    std::set<int> linked;
    for (const Link_s& link : frame.links) linked.insert(link.node, link.node + 2);
    const auto goesDown = [this](int bar, const Node_s& from) {  // steeply, from there
        const Bar_s& of = frame.bars[static_cast<size_t>(bar)];
        constexpr double least = 500;
        return std::min(of.a.z, of.b.z) < from.at.z - least && std::abs((of.b - of.a).z) > 0.7 * of.Length();
    };
    const auto isHeldBelow = [&](int bar, int node) {  // a beam that runs on through the node
        const auto& nodes = frame.bars[static_cast<size_t>(bar)].nodes;
        return nodes.front().second != node && nodes.back().second != node && std::ranges::any_of(nodes, [&](const auto& on) {
                   const Node_s& at = frame.nodes[static_cast<size_t>(on.second)];
                   return std::ranges::any_of(at.bars, [&](int other) { return goesDown(other, at); });
               });
    };
    constexpr int column = 1;
    for (const Bar_s& bar : frame.bars) {
        const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
        if (!part || part->analysisClass != column || bar.nodes.empty()) continue;
        const bool startIsLow = bar.a.z < bar.b.z;
        if (!(startIsLow ? bar.IsFirst() : bar.IsLast())) continue;
        const int index = FootOf(bar);
        const Node_s& foot = frame.nodes[static_cast<size_t>(index)];
        const std::string height = " at the height " + conversion::Format("%.0f", foot.at.z);
        if (!foot.supported && standsOnNothing(bar, foot) && !linked.contains(index))
            frame.warnings.push_back("the column " + textOfPart(bar.part) + " stands on nothing" + height);
        const auto below = std::ranges::find_if(foot.bars, [&](int other) {
            return frame.bars[static_cast<size_t>(other)].analysisPart != bar.analysisPart &&
                   (goesDown(other, foot) || isHeldBelow(other, index));
        });
        if (foot.supported && !foot.record && below != foot.bars.end())
            frame.warnings.push_back("the column " + textOfPart(bar.part) + " stands on the ground" + height + ", though " +
                                     textOfPart(frame.bars[static_cast<size_t>(*below)].part) + " is below it");
    }
}

// What rises from the height of the supports beside it, as a ramp or a stair, and has neither a support there nor a part below it
void Builder_c::TellOfFeetWithoutSupport() {
    std::set<int> linked, unheld, onBeams;
    for (const Link_s& link : frame.links) linked.insert(link.node, link.node + 2);
    std::vector<Vector_c> supports;
    for (const Node_s& node : frame.nodes)
        if (node.supported) supports.push_back(node.at);
    if (supports.empty()) return;  // who calculates is told
    constexpr double step = 500, leastRise = 0.05;
    const auto isAnyAt = [this](int node, const auto& isSuch) {  // isSuch(passes, slope away from there)
        return std::ranges::any_of(frame.nodes[static_cast<size_t>(node)].bars, [&](int i) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
            const bool isStart = bar.nodes.front().second == node, isEnd = bar.nodes.back().second == node;
            const bool runsOn = (isStart && !bar.IsFirst()) || (isEnd && !bar.IsLast());
            return isSuch((!isStart && !isEnd) || runsOn, (isStart ? bar.b - bar.a : bar.a - bar.b).z / bar.Length());
        });
    };
    const auto isHeldFromBelow = [&](int node) {
        return isAnyAt(node, [](bool passes, double slope) { return !passes && slope < -leastRise; });
    };
    const auto isOnBeam = [&](int node) { return isAnyAt(node, [](bool passes, double) { return passes; }); };
    const auto isOfTruss = [&](int node) {
        return isAnyAt(node, [](bool passes, double slope) { return !passes && slope > 0.2 && slope < 0.95; });
    };
    const auto isAsLowAsSupports = [&](const Vector_c& foot) {
        const auto aside = [&foot](const Vector_c& at) { return std::hypot(at.x - foot.x, at.y - foot.y); };
        return std::ranges::min_element(supports, {}, aside)->z > foot.z - step;
    };
    for (const Bar_s& bar : frame.bars) {
        if (!bar.part || bar.nodes.empty() || std::abs((bar.b - bar.a).z) < leastRise * bar.Length()) continue;
        const bool startIsLow = bar.a.z < bar.b.z;
        const int index = FootOf(bar);
        const Node_s& foot = frame.nodes[static_cast<size_t>(index)];
        if (!(startIsLow ? bar.IsFirst() : bar.IsLast()) || foot.supported || linked.contains(index)) continue;
        if (standsOnNothing(bar, foot)) continue;  // which is told
        if (isHeldFromBelow(index) || !isAsLowAsSupports(foot.at)) continue;
        if (!isOnBeam(index))
            unheld.insert(bar.part);
        else if (isUpright(bar) && !isOfTruss(index))
            onBeams.insert(bar.part);
    }
    if (!onBeams.empty())
        frame.warnings.push_back(
            "these columns stand on beams that are as low as the supports beside them:" + listOf({onBeams.begin(), onBeams.end()}) +
            ". If the ground is there, take \"Support pinned\" for their feet");
    if (!unheld.empty())
        frame.warnings.push_back("these parts begin as low as the supports beside them, and nothing holds their lower ends:" +
                                 listOf({unheld.begin(), unheld.end()}) +
                                 ". If they stand on the ground, take \"Support pinned\" for these ends");
}

double Builder_c::GroundLevel() const {  // the lowest support, or +0 where others stand there beside a cellar
    double lowest = 1e300;
    bool isAtZero = false;
    for (const Node_s& node : frame.nodes) {
        if (!node.supported || node.bars.empty()) continue;
        lowest = std::min(lowest, node.at.z);
        isAtZero = isAtZero || std::abs(node.at.z) < 500;
    }
    return isAtZero ? std::max(lowest, 0.0) : lowest;
}

// Above the ground, with nothing drawn below them, the library takes feet for supports, as there may be a hill. A post that ends a
// little below a beam rather hangs there, also when it isn't a storey higher.
void Builder_c::TellOfFeetInTheAir() {
    constexpr double storey = 1500, step = 500, stub = 300, next = 100;
    const double ground = GroundLevel();
    std::set<int> high;
    for (const Bar_s& bar : frame.bars) {
        const bool startIsLow = bar.a.z < bar.b.z;
        const Vector_c& foot = startIsLow ? bar.a : bar.b;
        if (!bar.part || bar.nodes.empty() || foot.z < ground + step || !(startIsLow ? bar.IsFirst() : bar.IsLast())) continue;
        if (foot.z < ground + storey && (!isUpright(bar) || BeamAtFootOf(bar, stub) < 0)) continue;
        if (!frame.nodes[static_cast<size_t>(FootOf(bar))].supported || !Analysis_i::Get()->IsGroundFound(bar.analysisPart)) continue;
        geometry::Extrema_c below;
        below.Add(foot - Vector_c{50, 50, next});
        below.Add(foot + Vector_c{50, 50, -5});
        const auto isThere = [&](int id) { return id != bar.part && db().Get<db_part_s>(id); };  // a base plate means ground, too
        if (std::ranges::none_of(state().model->ObjectsInBox(below), isThere)) high.insert(bar.part);
    }
    if (!high.empty())
        frame.warnings.push_back("these columns have supports above the ground, with nothing below them:" +
                                 listOf({high.begin(), high.end()}) + ". If no ground is there, take \"Connected\" for their feet");
}

// An end that is a support has no hinge to what else is there. Who holds a beam at the head of a post clamps the post into the beam.
void Builder_c::TellOfStiffSupports() {
    std::set<int> stiff;
    for (const Bar_s& bar : frame.bars) {
        const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
        if (!part || bar.nodes.empty() || isUpright(bar)) continue;
        const auto isOtherPost = [&](int other) {
            const Bar_s& post = frame.bars[static_cast<size_t>(other)];
            return post.analysisPart != bar.analysisPart && isUpright(post);
        };
        for (const bool isStart : {true, false}) {
            const db_end_condition_s& end = isStart ? part->start : part->end;
            const int node = (isStart ? bar.nodes.front() : bar.nodes.back()).second;
            const bool isSupport = end.kind == 1 && (isStart ? bar.IsFirst() : bar.IsLast());
            if (isSupport && end.connection == Restraint_s() &&
                std::ranges::any_of(frame.nodes[static_cast<size_t>(node)].bars, isOtherPost))
                stiff.insert(bar.part);
        }
    }
    if (!stiff.empty())
        frame.warnings.push_back(
            "these beams end at supports, and have no hinge there to the columns that they meet:" + listOf({stiff.begin(), stiff.end()}) +
            ". For one, take \"Connected by a hinge\" for these ends, and make their nodes supports");
}

}  // namespace analysis::framing
