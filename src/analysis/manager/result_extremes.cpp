/*
 * Reduces the results of many load cases to the extreme values at each node and member, and
 * remembers which case caused them. The constructor decides which cases count for forces and which
 * for displacements; Add then takes one case at a time and compares it with what is kept. A load
 * case of 0 marks a place that is still empty, so the first value is taken whatever its size.
 * analysisForEachResultCase delivers the cases in the form that Add takes.
 */
#include "analysis/manager/result_extremes.h"

#include <algorithm>
#include <cmath>

#include "fundora/cancel.h"
#include "fundora/long_work.h"

namespace {

// Against 100 the margin is 0.0011: 100.001 does not count as above, 100.002 does. Among equals
// the case that came first stays.
bool isAbove(double value, double other) {  // by more than the noise of the calculation, so that one combination stands for all equal ones
    return value - other > 1e-3 + 1e-6 * std::abs(other);
}

template <size_t Count>
analysisWays_s waysIn(int loadCase, const std::array<double, Count>& moved) {
    analysisWays_s ways;
    std::ranges::copy(moved, ways.by.begin());
    std::fill_n(ways.loadCases.begin(), Count, loadCase);
    return ways;
}

// Each component has its own extremes, but the whole node result is stored with them, so the other
// components of the same case can be read beside it.
template <size_t Count>
void keep(std::array<analysisNodeExtreme_s, Count>& least, std::array<analysisNodeExtreme_s, Count>& greatest,
          std::array<double, 6> NodeResult_s::*values, int loadCase, const NodeResult_s& node) {
    for (size_t i = 0; i < Count; ++i) {
        const double value = (node.*values)[i];
        if (!least[i].loadCase || isAbove((least[i].result.*values)[i], value)) least[i] = {loadCase, node};
        if (!greatest[i].loadCase || isAbove(value, (greatest[i].result.*values)[i])) greatest[i] = {loadCase, node};
    }
}

}  // namespace

void analysisWays_s::Add(const analysisWays_s& other) {
    for (size_t i = 0; i < by.size(); ++i) {
        // Brings rotations up to the size the margin is made for: 0.0020 against 0.0015 differs by
        // less than 0.001, but as 2.0 against 1.5 it clearly counts.
        const double perUnit = i < 3 ? 1 : 1000;  // mm, and thousandths of a radian
        // Sizes are compared without their sign, yet the value is kept with it: -5 replaces 4 and
        // stays -5.
        if (!other.loadCases[i] || (loadCases[i] && !isAbove(std::abs(other.by[i]) * perUnit, std::abs(by[i]) * perUnit))) continue;
        by[i] = other.by[i];
        loadCases[i] = other.loadCases[i];
    }
}

analysisExtremes_c::analysisExtremes_c(analysis::AnalysisModel_i& model) {
    for (const int loadCase : model.GetCasesOfForces()) ofForces.insert(loadCase);
    for (const int loadCase : model.GetCountingCases()) {
        LoadCombination_c combination;
        // A negative load case stands for a combination: -12 is looked up as combination 12.
        if (loadCase < 0 && model.GetCombination(-loadCase, combination) && IsOfServiceability(combination.kind)) ofWays.insert(loadCase);
    }
    // Without any serviceability combination the displacements are taken from the cases that count
    // for forces.
    if (ofWays.empty()) ofWays = ofForces;
}

void analysisExtremes_c::Add(int loadCase, const std::vector<NodeResult_s>& ofNodes, const std::vector<MemberResult_s>& ofMembers) {
    const bool hasForces = ofForces.contains(loadCase), hasWays = ofWays.contains(loadCase);
    if (!hasForces && !hasWays) return;
    for (const NodeResult_s& node : ofNodes) {
        // Number and id together form the key, so two nodes with the same number stay apart.
        analysisNodeExtremes_s& of = nodes[{node.number, node.id}];
        of.node = node;
        if (hasForces && node.supported) keep(of.leastReaction, of.greatestReaction, &NodeResult_s::reaction, loadCase, node);
        if (!hasWays) continue;
        keep(of.leastWay, of.greatestWay, &NodeResult_s::moved, loadCase, node);
        of.farthest.Add(waysIn(loadCase, node.moved));
    }
    for (const MemberResult_s& member : ofMembers) {
        analysisMemberExtreme_s& of = members[{member.number, member.id}];
        if (hasForces && (!of.loadCase || member.utility > of.result.utility)) {
            of.result = member;
            of.loadCase = loadCase;
        }
        if (hasWays) of.farthest.Add(waysIn(loadCase, member.moved));
    }
}

bool analysisForEachResultCase(analysis::AnalysisModel_i& model, const analysis::AnalysisModel_i::OfCase_t& function) {
    // At least 1, as the progress is divided by it. With four cases the bar shows 0, 25, 50 and
    // 75.
    const size_t count = std::max<size_t>(model.GetResultCases().size(), 1);
    const cnclBox_c box(model.GetParts().size(), "albl_Reading_the_results");
    size_t done = 0;
    return model.ForEachResultCase([&](int loadCase, const std::vector<NodeResult_s>& nodes, const std::vector<MemberResult_s>& members) {
        cncl_set_progress_pos(1, static_cast<int>(100 * done++ / count));
        return !cncl_cancel_pressed() && function(loadCase, nodes, members);
    });
}
