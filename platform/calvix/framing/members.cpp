#include "calvix/framing/builder.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <map>
#include <utility>
#include <vector>

#include "calvix/joint_releases.h"
#include "calvix/state.h"

// Bars are divided into members between their nodes, with their hinges.

namespace analysis::framing {

namespace {

bool isHinged(const db_end_condition_s& end) {
    const auto& code = (end.kind == 1 ? end.support : end.connection).code;
    return code[4] != 0 && code[5] != 0;
}

// Where neighbours have been merged into one node nothing lies between them: the pieces beside take what lay there.
// Answers from where to where each node had its places.
std::vector<std::pair<double, double>> closeGaps(Bar_s& bar) {
    std::vector<std::pair<double, double>> places;
    int before = -1;
    for (const auto& [place, node] : bar.nodes) {
        if (node != before) places.emplace_back(place, place);
        places.back().second = place;
        before = node;
    }
    const auto gone = std::ranges::unique(bar.nodes, {}, &std::pair<double, int>::second);
    bar.nodes.erase(gone.begin(), gone.end());
    if (bar.nodes.size() > 1) bar.nodes.back().first = places.back().second;
    return places;
}

}  // namespace

void Builder_c::Split(Bar_s& bar, const db_analysis_part_s& part) {  // as its properties ask
    const double whole = std::max(bar.whole, bar.Length());
    const auto splitAt = [&](double distance) {  // from the start of the part
        if (const double onBar = distance - bar.before; onBar > 0 && onBar < bar.Length()) NodeOn(bar, onBar / bar.Length());
    };
    // Each member has the section of its middle. What is hinged or goes slack stays whole: nothing would hold the nodes between.
    constexpr int ofTapered = 7, ofBowing = 3;  // axial forces push on what bows, too
    const bool isTapered = !isHingedAtItsEnds(part) && changesAlong(profileOf(part));
    const bool mayBow = model.analysisMethod == P_DELTA && !(isHinged(part.start) && isHinged(part.end)) && !isHingedAtItsEnds(part);
    const int count = std::max({std::min(part.splitCount, 100), isTapered ? ofTapered : 0, mayBow ? ofBowing : 0});
    for (int i = 1; i <= count; ++i) splitAt(whole * i / (count + 1.0));
    for (const double distance : part.splitDistances) splitAt(distance);
}

// A connection that releases nothing, as each one does at first, leaves the part as its own properties say.
Restraint_s Builder_c::ReleaseOf(const db_analysis_part_s& part, size_t end) {
    const auto found = frame.jointReleases.find(part.part);
    const bool isByJoint = found != frame.jointReleases.end() && found->second[end] != Restraint_s();
    return isByJoint ? found->second[end] : (end ? part.end : part.start).connection;
}

void Builder_c::AskConnections() {
    if (!model.releaseByJoint) return;
    std::map<int, std::array<const Bar_s*, 2>> ends;  // part → its first and its last bar
    for (const Bar_s& bar : frame.bars)
        if (const auto [of, isNew] = ends.try_emplace(bar.part, std::array{&bar, &bar}); !isNew) of->second[1] = &bar;
    ends.erase(0);
    for (const auto& [part, bars] : ends) frame.jointReleases[part] = releasesByConnections(part, bars[0]->a, bars[1]->b);
}

void Builder_c::Divide() {
    AskConnections();
    std::vector<int> barsAt(frame.nodes.size());
    for (const Bar_s& bar : frame.bars)
        for (const auto& [place, node] : bar.nodes) ++barsAt[static_cast<size_t>(node)];
    const auto isTip = [&](int bar, int end, int node) {  // that hangs on nothing, and only carries: no hinge holds what lies on it
        return laden.contains({bar, end}) && node < std::ssize(barsAt) && barsAt[static_cast<size_t>(node)] == 1;
    };
    std::map<int, int> count;  // members of an analysis part
    for (size_t i = 0; i < frame.bars.size(); ++i) {
        Bar_s& bar = frame.bars[i];
        const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
        if (part) Split(bar, *part);
        std::ranges::sort(bar.nodes);
        const std::vector<std::pair<double, double>> places = closeGaps(bar);
        for (size_t n = 0; n + 1 < bar.nodes.size(); ++n) {
            Member_s member;
            member.id = ids.Of(bar.analysisPart, Kind_e::MEMBER, count[bar.analysisPart]++);
            member.bar = static_cast<int>(i);
            member.from = bar.nodes[n].first;
            member.to = bar.nodes[n + 1].first;
            member.node[0] = bar.nodes[n].second;
            member.node[1] = bar.nodes[n + 1].second;
            const int index = static_cast<int>(i);
            if (part && bar.IsFirst() && n == 0 && !isTip(index, 0, member.node[0])) member.release[0] = ReleaseOf(*part, 0);
            if (part && bar.IsLast() && n + 2 == bar.nodes.size() && !isTip(index, 1, member.node[1]))
                member.release[1] = ReleaseOf(*part, 1);
            for (const db_member_release_s& inner : part ? part->innerReleases : std::vector<db_member_release_s>())
                if (const auto& [from, to] = places[inner.end ? n + 1 : n]; inner.segment == bar.segment &&
                                                                            (from - inner.place) * bar.Length() < merged &&
                                                                            (inner.place - to) * bar.Length() < merged)
                    member.release[inner.end ? 1 : 0] = inner.release;
            if (part && isHingedAtItsEnds(*part))
                for (const size_t end : {0u, 1u})  // of the part
                    if (end ? bar.IsLast() && n + 2 == bar.nodes.size() : bar.IsFirst() && n == 0)
                        member.release[end].code[4] = member.release[end].code[5] = 1;
            for (size_t end = 0; end < 2; ++end)
                if (hinges.contains({static_cast<int>(i), member.node[end]}))
                    for (const size_t direction : {4u, 5u})
                        if (member.release[end].code[direction] == 0) member.release[end].code[direction] = 1;
            bar.members.push_back(static_cast<int>(frame.members.size()));
            frame.members.push_back(member);
        }
        for (const auto& [place, node] : bar.nodes) frame.nodes[static_cast<size_t>(node)].bars.push_back(static_cast<int>(i));
    }
    for (size_t i = 0; i < frame.areas.size(); ++i)
        for (const int node : frame.areas[i].nodes) frame.nodes[static_cast<size_t>(node)].areas.push_back(static_cast<int>(i));
}

}  // namespace analysis::framing
