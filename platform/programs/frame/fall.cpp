#include "fall.h"

#include <Eigen/Eigenvalues>
#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>

#include "element.h"

namespace frame {

namespace {

// How near a frame is to giving way: from 1 on its axial forces do more work than it resists. The greatest that can be made of some ways
// to move, each what the forces make of the one before: never too much, and soon near enough (Lanczos)
class Sway_c {
public:
    Sway_c(const Model_s& of, const Push_t& push) : model(of), push(push), nodes(of.nodes.size()) {
        std::iota(nodes.begin(), nodes.end(), 0);
        for (Member_s member : model.members) {
            member.pulled = -1;
            work.push_back(Element_c(model, member).Sway().cast<double>());
        }
    }

    struct Way_s {
        double share = 0;
        Eigen::VectorXd moved;  // six of each node
    };
    Way_s Find(const std::vector<double>& pressure, const Eigen::VectorXd& start) const {
        constexpr int most = 16;
        std::vector<Eigen::VectorXd> ways, forces, pushes;  // the frame takes the forces on a way; the pushes come of it
        Way_s found;
        Eigen::VectorXd force = start;
        for (int turn = 0; turn < most; ++turn) {
            Eigen::VectorXd way = Moved(force);
            for (int twice = 0; twice < 2; ++twice)
                for (size_t i = 0; i < ways.size(); ++i) {
                    const double share = way.dot(forces[i]);
                    way -= share * ways[i];
                    force -= share * forces[i];
                }
            const double resisted = way.dot(force);
            if (!(resisted > 1e-30 * (1 + force.squaredNorm()))) break;
            ways.push_back(way / std::sqrt(resisted));
            forces.push_back(force / std::sqrt(resisted));
            pushes.push_back(force = Pushes(pressure, ways.back()));
            const auto count = std::ssize(ways);
            Eigen::MatrixXd shares(count, count);
            for (Eigen::Index i = 0; i < count; ++i)
                for (Eigen::Index j = 0; j < count; ++j) shares(i, j) = ways[static_cast<size_t>(i)].dot(pushes[static_cast<size_t>(j)]);
            const Eigen::SelfAdjointEigenSolver<Eigen::MatrixXd> solver(shares);
            found = {solver.eigenvalues()(count - 1), Eigen::VectorXd::Zero(start.size())};
            for (Eigen::Index i = 0; i < count; ++i) found.moved += solver.eigenvectors()(i, count - 1) * ways[static_cast<size_t>(i)];
        }
        return found;
    }
    double ShareOf(const std::vector<double>& pressure, const Eigen::VectorXd& moved) const { return moved.dot(Pushes(pressure, moved)); }

private:
    Eigen::VectorXd Moved(const Eigen::VectorXd& force) const {
        std::vector<Load_s> loads(nodes.size());
        for (size_t i = 0; i < nodes.size(); ++i) {
            const Eigen::VectorXd on = force.segment<6>(static_cast<Eigen::Index>(6 * i));
            loads[i].node = static_cast<int>(i);
            loads[i].force = on.head<3>().cast<Real_t>();
            loads[i].moment = on.tail<3>().cast<Real_t>();
        }
        const std::vector<Six_t> moved = push(loads, nodes);
        return Eigen::Map<const Eigen::VectorXd>(moved.front().data(), force.size());
    }
    Eigen::VectorXd Pushes(const std::vector<double>& pressure, const Eigen::VectorXd& moved) const {
        Eigen::VectorXd all = Eigen::VectorXd::Zero(moved.size());
        for (size_t i = 0; i < work.size(); ++i) {
            if (pressure[i] == 0) continue;
            const Eigen::Index at[] = {6 * model.members[i].node[0], 6 * model.members[i].node[1]};
            const Eigen::Matrix<double, 12, 1> ends = (Eigen::Matrix<double, 12, 1>() << moved.segment<6>(at[0]), moved.segment<6>(at[1]))
                                                          .finished(),
                                               pushed = -pressure[i] * work[i] * ends;
            for (const int end : {0, 1}) all.segment<6>(at[end]) += pushed.segment<6>(6 * end);
        }
        return all;
    }

    const Model_s& model;
    const Push_t& push;
    std::vector<int> nodes;
    std::vector<Eigen::Matrix<double, 12, 12>> work;  // of each member under a pressure of 1
};

std::vector<double> pressureOf(const Model_s& model, const Result_s& result) {
    std::vector<double> pressure;
    for (size_t i = 0; i < model.members.size(); ++i) pressure.push_back(model.members[i].id < 0 ? 0 : -axialOf(result.forces[i]));
    return pressure;
}

std::vector<int> countingOf(std::span<const Result_s> results) {
    const bool hasCombinations = std::ranges::any_of(results, [](const Result_s& result) { return result.id < 0; });
    std::vector<int> counting;
    for (int i = 0; i < std::ssize(results); ++i)
        if (!hasCombinations || results[static_cast<size_t>(i)].id < 0) counting.push_back(i);
    return counting;
}

std::vector<double> mostOf(const Model_s& model, std::span<const Result_s> results) {  // a frame that bears them bears each
    std::vector<double> most(model.members.size());
    for (const int i : countingOf(results))
        std::ranges::transform(most, pressureOf(model, results[static_cast<size_t>(i)]), most.begin(),
                               [](double a, double b) { return std::max(a, b); });
    return most;
}

Eigen::VectorXd startOf(const Model_s& model) {
    Eigen::VectorXd start(6 * std::ssize(model.nodes));
    for (Eigen::Index i = 0; i < start.size(); ++i) start(i) = i % 6 < 3 ? 1 + std::fmod(static_cast<double>(i) * 0.6180339887, 1.0) : 0;
    return start;
}

}  // namespace

Sway_s FindSway(const Model_s& model, const Push_t& push, std::span<const Result_s> results) {
    const std::vector<double> most = mostOf(model, results);
    // Of two rods that cross one may be slack, and here both hold.
    const bool isOneWay = std::ranges::any_of(model.members, [](const Member_s& member) { return member.onlyCarries != 0; });
    return {(isOneWay ? 2 : 1) * Sway_c(model, push).Find(most, startOf(model)).share, most};
}

Fall_s FindFall(const Model_s& model, const Push_t& push, const std::vector<Result_s>& results,
                const std::function<std::vector<char>(const Result_s&)>& isTold) {
    const Eigen::VectorXd start = startOf(model);
    const Sway_c sway(model, push);
    const Sway_c::Way_s ofAll = sway.Find(mostOf(model, results), start);
    constexpr double nearly = 0.9;
    if (ofAll.share < nearly) return {};

    std::vector<std::pair<double, int>> shares;
    for (const int i : countingOf(results))
        shares.emplace_back(sway.ShareOf(pressureOf(model, results[static_cast<size_t>(i)]), ofAll.moved), i);
    std::ranges::sort(shares, std::greater<>());
    constexpr size_t worst = 3;
    for (const auto& [share, i] : std::span(shares).first(std::min(worst, shares.size()))) {
        const Result_s& result = results[static_cast<size_t>(i)];
        std::vector<double> pressure = pressureOf(model, result);
        const std::vector<char> told = isTold(result);
        for (size_t member = 0; member < pressure.size(); ++member)
            if (told[member]) pressure[member] = std::min(pressure[member], 0.0);
        const Sway_c::Way_s way = sway.Find(pressure, start);
        if (way.share < nearly) continue;
        Fall_s fall{i};
        double farthest = 0;
        for (int k = 0; k < way.moved.size(); ++k)
            if (k % 6 < 3 && std::abs(way.moved(k)) > farthest) {
                farthest = std::abs(way.moved(k));
                fall = {i, k / 6, k % 6};
            }
        return fall;
    }
    return {};
}

}  // namespace frame
