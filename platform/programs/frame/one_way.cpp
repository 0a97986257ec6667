// Frames with members that carry only tension, as rods, or only compression

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <stdexcept>

#include "element.h"
#include "solver.h"

namespace frame {

namespace {

constexpr double softness = 1e-5;  // what is left of the stiffness of a slack member, so that nothing falls while it is looked for

Real_t lengthOf(const Model_s& model, const Member_s& member) {
    return (model.nodes[member.node[1]].at + member.offset[1] - model.nodes[member.node[0]].at - member.offset[0]).norm();
}

double stiffnessOf(const Model_s& model, const Member_s& member) {  // along it
    return model.materials[member.material].e * model.sections[member.section].area / static_cast<double>(lengthOf(model, member));
}

// How much further apart its ends are than it is long by then
double stretchOf(const Model_s& model, int index, const Case_s& loads, const Result_s& result) {
    const Member_s& member = model.members[index];
    Vector_t ends[2];
    for (int end = 0; end < 2; ++end) {
        Vector6_t moved;
        for (int i = 0; i < 6; ++i) moved(i) = result.displacements[member.node[end]][i];
        ends[end] = (Lever(member.offset[end]) * moved).head<3>();
    }
    const Vector_t axis = model.nodes[member.node[1]].at + member.offset[1] - model.nodes[member.node[0]].at - member.offset[0];
    double own = 0;
    for (const Load_s& load : loads.loads)
        if (load.member == index) own += model.materials[member.material].thermal * load.change + load.strain;
    return static_cast<double>((ends[1] - ends[0]).dot(axis.normalized()) - own * axis.norm());
}

double axialOf(const Forces_t& forces) { return (forces.front()[0] + forces[places - 1][0]) / 2; }

using Slack_t = std::set<int>;  // indexes of members

Slack_t reconsider(const Model_s& model, const Slack_t& slack, const Case_s& loads, const Result_s& result) {
    double most = 0;
    for (const Forces_t& forces : result.forces) most = std::max(most, std::abs(axialOf(forces)));
    Slack_t next;
    for (int i = 0; i < std::ssize(model.members); ++i) {
        const Member_s& member = model.members[i];
        if (!member.onlyCarries) continue;
        const double force =
            slack.contains(i) ? stretchOf(model, i, loads, result) * stiffnessOf(model, member) : axialOf(result.forces[i]);
        if (force * member.onlyCarries < (slack.contains(i) ? 1 : -1) * 1e-6 * most) next.insert(i);
    }
    return next;
}

}  // namespace

std::vector<Result_s> SolveOneWay(const Model_s& model, std::vector<std::string>& problems, const Progress_t& progress) {
    constexpr int mostTurns = 30;
    std::vector<Result_s> results(model.cases.size());
    problems.assign(model.cases.size(), "");
    std::map<Slack_t, std::vector<size_t>> open;  // cases, by what is slack in them
    for (size_t i = 0; i < model.cases.size(); ++i) open[{}].push_back(i);
    double done = 0;
    for (int turn = 0; !open.empty(); ++turn) {
        std::map<Slack_t, std::vector<size_t>> next;
        const double share = (1 - done) / 2 / static_cast<double>(open.size());  // nobody knows how many turns there will be
        for (const auto& [slack, indexes] : open) {
            Model_s now = model;
            now.cases.clear();
            for (const size_t i : indexes) now.cases.push_back(model.cases[i]);
            for (const int i : slack) {
                now.members[i].release[0].code[0] = 2;
                now.members[i].release[0].spring[0] = softness * stiffnessOf(model, model.members[i]);
            }
            std::vector<Result_s> found = Solve(now, [&](double part) {
                if (progress) progress(done + share * part);
            });
            done += share;
            for (size_t n = 0; n < indexes.size(); ++n) {
                const size_t i = indexes[n];
                const Slack_t wanted = reconsider(model, slack, model.cases[i], found[n]);
                if (wanted != slack && turn < mostTurns) {
                    next[wanted].push_back(i);
                    continue;
                }
                double most = 0, against = 0;
                for (const Forces_t& forces : found[n].forces) most = std::max(most, std::abs(axialOf(forces)));
                for (const int member : slack)
                    against = std::max(against, -axialOf(found[n].forces[member]) * model.members[member].onlyCarries);
                if (wanted != slack)
                    problems[i] = "the members that carry only tension or only compression do not settle";
                else if (against > 0.01 * most)
                    problems[i] = "only members that are slack would hold the frame";
                if (problems[i].empty()) results[i] = std::move(found[n]);
            }
        }
        open = std::move(next);
    }
    return results;
}

}  // namespace frame
