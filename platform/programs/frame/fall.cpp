#include "fall.h"

#include <Eigen/Eigenvalues>
#include <algorithm>
#include <atomic>
#include <cmath>
#include <limits>
#include <numeric>
#include <span>

#include "at_once.h"
#include "element.h"

namespace frame {

namespace {

// How near a frame is to giving way: from 1 on its axial forces do more work than it resists. The greatest that can be made of some ways
// to move, each what the forces make of the one before: never too much, and soon near enough (Lanczos)
class Sway_c {
public:
    enum Work_e { OF_ENDS, OF_BOWS };  // what members bow between their ends counts, too

    Sway_c(const Model_s& of, const Push_t& push, Work_e kind) : model(of), push(&push), nodes(of.nodes.size()) {
        std::iota(nodes.begin(), nodes.end(), 0);
        for (Member_s member : model.members) {
            member.pulled = -1;
            const Element_c element(model, member);
            work.push_back((kind == OF_BOWS ? element.Bow() : element.Sway()).cast<double>());
        }
    }

    Sway_c With(const Push_t& other) const {  // the same members in a stiffer frame
        Sway_c sway = *this;
        sway.push = &other;
        return sway;
    }

    struct Way_s {
        double share = 0;
        Eigen::VectorXd moved;  // six of each node
    };
    Way_s Find(const std::vector<double>& pressure, double enough = std::numeric_limits<double>::max()) const {
        constexpr int least = 8, most = 80;
        constexpr double settled = 1e-4;
        std::vector<Eigen::VectorXd> ways, forces;  // the frame takes the forces on a way
        Eigen::MatrixXd shares(most, most);
        Eigen::VectorXd force = Start(), mix;
        Way_s found{0, Eigen::VectorXd::Zero(force.size())};
        for (int turn = 0, still = 0; turn < most && found.share < enough && still < 3; ++turn) {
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
            force = Pushes(pressure, ways.back());
            for (Eigen::Index i = 0; i <= turn; ++i) shares(i, turn) = shares(turn, i) = ways[static_cast<size_t>(i)].dot(force);
            const Eigen::SelfAdjointEigenSolver<Eigen::MatrixXd> solver(shares.topLeftCorner(turn + 1, turn + 1));
            const double share = solver.eigenvalues()(turn);
            still = turn >= least && share - found.share <= settled * share ? still + 1 : 0;
            found.share = share;
            mix = solver.eigenvectors().col(turn);
        }
        for (Eigen::Index i = 0; i < mix.size(); ++i) found.moved += mix(i) * ways[static_cast<size_t>(i)];
        return found;
    }
    double ShareOf(const std::vector<double>& pressure, const Eigen::VectorXd& moved) const { return moved.dot(Pushes(pressure, moved)); }

    std::vector<double> ResistancesOf(const Eigen::VectorXd& moved) const {  // of the members
        std::vector<double> resistances;
        for (const Member_s& member : model.members) {
            const Vector12_t ends = EndsOf(member, moved).cast<Real_t>();
            resistances.push_back(static_cast<double>(ends.dot(Element_c(model, member).Stiffness() * ends)));
        }
        return resistances;
    }

private:
    using Ends_t = Eigen::Matrix<double, 12, 1>;

    static Ends_t EndsOf(const Member_s& member, const Eigen::VectorXd& moved) {
        return (Ends_t() << moved.segment<6>(6 * member.node[0]), moved.segment<6>(6 * member.node[1])).finished();
    }
    Eigen::VectorXd Start() const {  // no frame is so even that this leaves out a way to give
        Eigen::VectorXd start(6 * std::ssize(nodes));
        for (Eigen::Index i = 0; i < start.size(); ++i)
            start(i) = i % 6 < 3 ? 1 + std::fmod(static_cast<double>(i) * 0.6180339887, 1.0) : 0;
        return start;
    }
    Eigen::VectorXd Moved(const Eigen::VectorXd& force) const {
        std::vector<Load_s> loads(nodes.size());
        for (size_t i = 0; i < nodes.size(); ++i) {
            const Eigen::VectorXd on = force.segment<6>(static_cast<Eigen::Index>(6 * i));
            loads[i].node = static_cast<int>(i);
            loads[i].force = on.head<3>().cast<Real_t>();
            loads[i].moment = on.tail<3>().cast<Real_t>();
        }
        const std::vector<Six_t> moved = (*push)(loads, nodes);
        return Eigen::Map<const Eigen::VectorXd>(moved.front().data(), force.size());
    }
    Eigen::VectorXd Pushes(const std::vector<double>& pressure, const Eigen::VectorXd& moved) const {
        Eigen::VectorXd all = Eigen::VectorXd::Zero(moved.size());
        for (size_t i = 0; i < work.size(); ++i) {
            if (pressure[i] == 0) continue;
            const Member_s& member = model.members[i];
            const Ends_t pushed = -pressure[i] * work[i] * EndsOf(member, moved);
            for (const int end : {0, 1}) all.segment<6>(6 * member.node[end]) += pushed.segment<6>(6 * end);
        }
        return all;
    }

    const Model_s& model;
    const Push_t* push;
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

constexpr double nearly = 0.9;  // of what the frame bears

// What is pulled resists, too, a slender tie a thousand times more than by its bending. So that belongs to the stiffness.
Fall_s fallUnder(const Model_s& model, const Sway_c& sway, std::vector<double> pressure) {
    Model_s pulled = model;
    for (size_t i = 0; i < pressure.size(); ++i) {
        pulled.members[i].pulled = std::max(-pressure[i], 0.0) / nearly;
        pressure[i] = std::max(pressure[i], 0.0) / nearly;
    }
    Fall_s fall;
    if (sway.Find(pressure, 1).share < 1) return fall;
    Solve(pulled, {}, [&](const Push_t& push, const std::vector<Result_s>&) {
        const Sway_c::Way_s way = sway.With(push).Find(pressure);
        if (way.share < 1) return;
        fall.result = 0;
        fall.share = way.share;
        fall.resists = sway.ResistancesOf(way.moved);
        double farthest = 0;
        for (int k = 0; k < way.moved.size(); ++k)
            if (k % 6 < 3 && std::abs(way.moved(k)) > farthest) {
                farthest = std::abs(way.moved(k));
                fall.node = k / 6;
                fall.direction = k % 6;
            }
    });
    return fall;
}

}  // namespace

Sway_s FindSway(const Model_s& model, const Push_t& push, std::span<const Result_s> results) {
    const std::vector<double> most = mostOf(model, results);
    // Of two rods that cross one may be slack, and here both hold.
    const bool isOneWay = std::ranges::any_of(model.members, [](const Member_s& member) { return member.onlyCarries != 0; });
    return {(isOneWay ? 2 : 1) * Sway_c(model, push, Sway_c::OF_ENDS).Find(most).share, most};
}

Fall_s FindFall(const Model_s& model, const Push_t& push, const std::vector<Result_s>& results,
                const std::function<std::vector<char>(const Result_s&)>& isTold) {
    const Sway_c sway(model, push, Sway_c::OF_BOWS);
    const Sway_c::Way_s ofAll = sway.Find(mostOf(model, results));
    if (ofAll.share < nearly) return {};

    // Another part of the frame may give way first under another result, so each is looked at, the likeliest first.
    std::vector<std::pair<double, int>> order;
    for (const int i : countingOf(results))
        order.emplace_back(-sway.ShareOf(pressureOf(model, results[static_cast<size_t>(i)]), ofAll.moved), i);
    std::ranges::sort(order);
    std::vector<Fall_s> falls(order.size());
    std::atomic<size_t> first = order.size();  // of those under which it falls
    AtOnce(order.size(), [&](size_t place) {
        if (place > first) return;
        const int i = order[place].second;
        std::vector<double> pressure = pressureOf(model, results[static_cast<size_t>(i)]);
        const std::vector<char> told = isTold(results[static_cast<size_t>(i)]);
        for (size_t member = 0; member < pressure.size(); ++member)
            if (told[member]) pressure[member] = std::min(pressure[member], 0.0);
        falls[place] = fallUnder(model, sway, std::move(pressure));
        if (falls[place].result < 0) return;
        falls[place].result = i;
        for (size_t last = first; place < last && !first.compare_exchange_weak(last, place);) {
        }
    });
    return first < falls.size() ? falls[first] : Fall_s();
}

}  // namespace frame
