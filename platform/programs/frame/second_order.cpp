// Frames whose axial forces push on what has gone aside

#include <algorithm>
#include <cmath>
#include <iterator>
#include <mutex>
#include <optional>
#include <stdexcept>

#include "at_once.h"
#include "element.h"
#include "solver.h"

namespace frame {

namespace {

// How far the nodes go in the one, and how far beside that in the other
std::pair<double, double> compare(const Result_s& result, const Result_s& other) {
    double most = 0, apart = 0;
    for (size_t node = 0; node < result.displacements.size(); ++node)
        for (size_t way = 0; way < 3; ++way) {
            most = std::max(most, std::abs(result.displacements[node][way]));
            apart = std::max(apart, std::abs(result.displacements[node][way] - other.displacements[node][way]));
        }
    return {most, apart};
}

// What pressed members add to the loads, as they have gone
std::vector<Load_s> pushOf(const Model_s& model, const Result_s& result) {
    std::vector<Load_s> loads;
    for (size_t i = 0; i < model.members.size(); ++i) {
        Member_s member = model.members[i];
        member.pulled = axialOf(result.forces[i]);
        if (member.id < 0 || member.pulled >= 0) continue;
        Vector12_t moved;
        for (int k = 0; k < 12; ++k) moved(k) = result.displacements[member.node[k / 6]][k % 6];
        const Vector12_t push = Element_c(model, member).Sway() * moved;
        for (const int end : {0, 1}) {
            Load_s& load = loads.emplace_back();
            load.node = member.node[end];
            load.force = -push.segment<3>(6 * end);
            load.moment = -push.segment<3>(6 * end + 3);
        }
    }
    return loads;
}

bool isLinearAtFirst(const Model_s& model) {
    return std::ranges::none_of(model.members, [](const Member_s& member) { return member.onlyCarries != 0; });
}

// The cases that are no sums of others, by the first order: one frame for all. Nothing where one of them can't be solved; then each case
// tells for itself.
std::vector<Result_s> solveAtFirst(Model_s model) {
    const auto sums = std::ranges::find_if(model.cases, [](const Case_s& one) { return !one.sumOf.empty(); });
    const bool areSumsLast = std::all_of(sums, model.cases.end(), [](const Case_s& one) { return !one.sumOf.empty(); });
    if (!isLinearAtFirst(model) || !areSumsLast || sums == model.cases.begin()) return {};
    model.cases.erase(sums, model.cases.end());
    try {
        return Solve(model);
    } catch (const std::runtime_error&) {
        return {};
    }
}

std::optional<Result_s> sumAtFirst(const Case_s& loadCase, const std::vector<Result_s>& solved) {
    if (solved.empty() || loadCase.sumOf.empty()) return {};
    const auto& [first, factor] = loadCase.sumOf.front();
    Result_s sum = solved[first];
    sum.Add(solved[first], factor - 1);
    for (size_t n = 1; n < loadCase.sumOf.size(); ++n) sum.Add(solved[loadCase.sumOf[n].first], loadCase.sumOf[n].second);
    return sum;
}

// Throws where the frame can't stand. Members that may go slack are looked for anew each time, and a frame without them would fall under
// its axial forces: so pressed ones push as loads there. In the stiffness only those count that are pulled, and hold.
Result_s settle(Model_s model, int most, double accuracy, std::optional<Result_s> ofFirstOrder) {
    const bool isLinear = isLinearAtFirst(model);
    const std::vector<Load_s> own = model.cases.front().loads;
    const auto solve = [&] {
        if (isLinear) return Solve(model).front();
        std::vector<std::string> problems;
        Result_s result = SolveOneWay(model, problems).front();
        if (!problems.front().empty()) throw std::runtime_error(problems.front());
        return result;
    };
    Result_s result = ofFirstOrder ? std::move(*ofFirstOrder) : solve();
    for (int turn = 0; turn < most; ++turn) {
        for (size_t i = 0; i < model.members.size(); ++i)
            if (const double axial = axialOf(result.forces[i]); model.members[i].id >= 0)
                model.members[i].pulled = isLinear ? axial : std::max(axial, 0.0);
        if (!isLinear) {
            model.cases.front().loads = own;
            std::ranges::copy(pushOf(model, result), std::back_inserter(model.cases.front().loads));
        }
        Result_s next;
        try {
            next = solve();
        } catch (const std::runtime_error&) {
            throw std::runtime_error("the frame buckles");
        }
        const auto [way, apart] = compare(next, result);
        result = std::move(next);
        if (apart <= accuracy * way) return result;
    }
    throw std::runtime_error("the second order does not settle: the loads are near those under which the frame buckles");
}

}  // namespace

std::vector<Result_s> SolveSwayed(const Model_s& model, int most, double accuracy, std::vector<std::string>& problems,
                                  const Progress_t& progress) {
    std::vector<Result_s> results(model.cases.size());
    problems.assign(model.cases.size(), "");
    const std::vector<Result_s> atFirst = solveAtFirst(model);
    std::mutex telling;
    size_t done = 0;
    AtOnce(results.size(), [&](size_t i) {
        Model_s one = model;
        one.cases = {{model.cases[i].id, model.cases[i].loads}};  // without the others it is no sum of them
        try {
            results[i] = settle(std::move(one), most, accuracy, sumAtFirst(model.cases[i], atFirst));
        } catch (const std::runtime_error& error) {
            problems[i] = error.what();
        }
        const std::scoped_lock lock(telling);
        if (progress) progress(static_cast<double>(++done) / static_cast<double>(results.size()));
    });
    return results;
}

}  // namespace frame
