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

using Slack_t = std::set<int>;  // indexes of members

struct Wrong_s {
    int member;
    double by;  // the force that it would carry the other way, or doesn't carry
};

std::vector<Wrong_s> wrongIn(const Model_s& model, const Slack_t& slack, const Case_s& loads, const Result_s& result) {
    double most = 0;
    for (const Forces_t& forces : result.forces) most = std::max(most, std::abs(axialOf(forces)));
    std::vector<Wrong_s> wrong;
    for (int i = 0; i < std::ssize(model.members); ++i) {
        const Member_s& member = model.members[i];
        if (!member.onlyCarries) continue;
        const double force = stretchOf(model, i, loads, result) * stiffnessOf(model, member) * member.onlyCarries,
                     by = slack.contains(i) ? force : -force;
        if (by > 1e-6 * most) wrong.push_back({i, by});
    }
    return wrong;
}

// Members that hang on each other can take turns for ever when all that are wrong change at once. Then only the worst one does, and should
// that come back too, the first one, which always ends (Murty's rule).
class Search_c {
public:
    Slack_t Next(Slack_t slack, std::vector<Wrong_s> wrong) {
        if (!seen.insert(slack).second && change != FIRST) {
            change = change == ALL ? WORST : FIRST;
            seen = {slack};
        }
        if (change == WORST) wrong = {*std::ranges::max_element(wrong, {}, &Wrong_s::by)};
        if (change == FIRST) wrong.resize(1);
        for (const Wrong_s& one : wrong)
            if (!slack.erase(one.member)) slack.insert(one.member);
        return slack;
    }

private:
    enum { ALL, WORST, FIRST } change = ALL;
    std::set<Slack_t> seen;
};

}  // namespace

namespace {

// As long as the same members are slack the frame is linear: cases that are sums of others are summed up, not solved.
std::vector<Result_s> solveSums(Model_s& model, const std::vector<Case_s>& all, const std::vector<size_t>& indexes,
                                const Progress_t& progress) {
    std::map<size_t, size_t> placeOf;  // of those that are solved
    for (const size_t i : indexes) {
        if (all[i].sumOf.empty()) placeOf.emplace(i, 0);
        for (const auto& [of, factor] : all[i].sumOf) placeOf.emplace(of, 0);
    }
    for (auto& [i, place] : placeOf) {
        place = model.cases.size();
        model.cases.push_back(all[i]);
    }
    const std::vector<Result_s> solved = Solve(model, progress);
    std::vector<Result_s> results;
    for (const size_t i : indexes) {
        if (all[i].sumOf.empty()) {
            results.push_back(solved[placeOf[i]]);
            continue;
        }
        const auto& [first, factor] = all[i].sumOf.front();
        Result_s& sum = results.emplace_back(solved[placeOf[first]]);
        sum.id = all[i].id;
        sum.Add(solved[placeOf[first]], factor - 1);
        for (size_t n = 1; n < all[i].sumOf.size(); ++n) sum.Add(solved[placeOf[all[i].sumOf[n].first]], all[i].sumOf[n].second);
    }
    return results;
}

}  // namespace

std::vector<Result_s> SolveOneWay(const Model_s& model, std::vector<std::string>& problems, const Progress_t& progress) {
    const auto count = std::ranges::count_if(model.members, [](const Member_s& member) { return member.onlyCarries != 0; });
    const int mostTurns = 30 + 4 * static_cast<int>(std::min<std::ptrdiff_t>(count, 100));
    std::vector<Search_c> searches(model.cases.size());
    std::vector<Result_s> results(model.cases.size());
    problems.assign(model.cases.size(), "");
    const Model_s unloaded{model.nodes, model.members, model.links, model.sections, model.materials, {}};
    std::map<Slack_t, std::vector<size_t>> open;  // cases, by what is slack in them
    for (size_t i = 0; i < model.cases.size(); ++i) open[{}].push_back(i);
    double done = 0;
    for (int turn = 0; !open.empty(); ++turn) {
        std::map<Slack_t, std::vector<size_t>> next;
        const double share = (1 - done) / 2 / static_cast<double>(open.size());  // nobody knows how many turns there will be
        for (const auto& [slack, indexes] : open) {
            Model_s now = unloaded;
            for (const int i : slack) now.members[i].tautness = softness;
            const std::vector<Result_s> found = solveSums(now, model.cases, indexes, [&](double part) {
                if (progress) progress(done + share * part);
            });
            done += share;
            for (size_t n = 0; n < indexes.size(); ++n) {
                const size_t i = indexes[n];
                const std::vector<Wrong_s> wrong = wrongIn(model, slack, model.cases[i], found[n]);
                if (!wrong.empty() && turn < mostTurns) {
                    next[searches[i].Next(slack, wrong)].push_back(i);
                    continue;
                }
                double most = 0, against = 0;
                for (const Forces_t& forces : found[n].forces) most = std::max(most, std::abs(axialOf(forces)));
                for (const int member : slack)
                    against = std::max(against, -axialOf(found[n].forces[member]) * model.members[member].onlyCarries);
                if (!wrong.empty())
                    problems[i] = unsettled;
                else if (against > 0.01 * most)
                    problems[i] = "only members that are slack would hold the frame";
                if (problems[i].empty()) results[i] = found[n];
            }
        }
        open = std::move(next);
    }
    return results;
}

}  // namespace frame
