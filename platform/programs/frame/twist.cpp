/*
 * Refuses frames that stand only because beams with hinged ends pass on torsion. Members that run
 * straight on and are clamped to each other are gathered into lines, and in a copy of the model
 * each line keeps its hold against twisting at just one of its hinged ends. If the results show a
 * twist there that matters, and a node of that copy can go down freely, an exception names the
 * node.
 */
#include "twist.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <stdexcept>
#include <string>

namespace frame {

namespace {

// These index the codes of a release or support as well as the forces at a place, since both have
// the turns in their last three positions.
enum { TORSION = 3, ABOUT_Y, ABOUT_Z };

struct End_s {
    size_t member, end;
};

// Free about one of the two axes is enough. A spring counts as clamped.
bool isHinged(const Freedom_s& release) { return release.code[ABOUT_Y] == 1 || release.code[ABOUT_Z] == 1; }

class Twists_c {
public:
    Twists_c(const Model_s& of, std::span<const Result_s> results)
        : model(of), results(results), clamped(of.nodes.size()), hinged(of.members.size()) {
        // About 0.08 degrees: members at a greater angle bend each other where they meet, and
        // start lines of their own.
        constexpr double straight = 1 - 1e-6;
        const std::vector<size_t> line = FirstInLine(model, straight);
        for (size_t i = 0; i < line.size(); ++i)
            for (const size_t end : {0u, 1u}) {
                const Freedom_s& release = model.members[i].release[end];
                if (!isHinged(release))
                    clamped[NodeAt({i, end})].push_back(i);
                else if (model.members[i].id >= 0 && release.code[TORSION] == 0)
                    hinged[line[i]].push_back({i, end});
            }
    }

    // Each line is still held by one of its ends, so that it can carry what is clamped to it.
    Model_s WithoutPassing(bool& isCarrying) const {
        Model_s loose = model;
        loose.cases.clear();
        for (const std::vector<End_s>& ends : hinged) {
            // A single such end can't pass a twist on to another one, so it stays as it is.
            if (ends.size() < 2) continue;
            const auto kept = std::ranges::find_if(ends, [this](const End_s& end) { return HoldsTurning(end); });
            for (const End_s& end : ends) {
                isCarrying |= Carries(end);
                // The first end whose node can take up a twist is kept, or simply the first if
                // none can. Addresses are compared, as `ends` holds the very element that was
                // found.
                if (&end != &(kept == ends.end() ? ends.front() : *kept)) loose.members[end.member].release[end.end].code[TORSION] = 1;
            }
        }
        return loose;
    }

private:
    size_t NodeAt(const End_s& end) const { return static_cast<size_t>(model.members[end.member].node[end.end]); }

    bool HoldsTurning(const End_s& end) const {
        // Something clamped there can take the twist as bending, or a support that isn't free in
        // every turn.
        const std::array<int, 6>& support = model.nodes[NodeAt(end)].support.code;
        return !clamped[NodeAt(end)].empty() || std::ranges::any_of(support.begin() + TORSION, support.end(), [](int c) { return c != 1; });
    }

    // Beside the bending of what it ends on, the twist of a beam that only goes along is next to nothing.
    bool Carries(const End_s& end) const {
        constexpr double little = 0.01;
        for (const Result_s& result : results) {
            const double twist = std::abs(result.forces[end.member][end.end ? places - 1 : 0][TORSION]);
            double bending = 0;
            for (const size_t other : clamped[NodeAt(end)])
                for (const Six_t& forces : result.forces[other])
                    bending = std::max({bending, std::abs(forces[ABOUT_Y]), std::abs(forces[ABOUT_Z])});
            // With 4000 Nm of bending the limit is 40 Nm, so a twist of 50 Nm counts and one of 30
            // Nm doesn't. Both come from the same result. Where nothing is clamped, bending stays
            // 0 and no twist counts.
            if (bending > 0 && twist > little * bending) return true;
        }
        return false;
    }

    const Model_s& model;
    std::span<const Result_s> results;
    std::vector<std::vector<size_t>> clamped;  // members, by their nodes
    std::vector<std::vector<End_s>> hinged;    // by the first members of their lines
};

}  // namespace

Vector_t Run(const Model_s& model, const Member_s& member) {
    return model.nodes[static_cast<size_t>(member.node[1])].at - model.nodes[static_cast<size_t>(member.node[0])].at;
}

// Gives each member one that stands for its line, the same for all of that line. It needn't have
// the lowest index: if member 2 joins 0 at its start and 1 at its end, all three get 1. Directions
// are compared only between members that meet, so a line of many small bends can turn farther than
// `leastCosine` says.
std::vector<size_t> FirstInLine(const Model_s& model, double leastCosine) {
    std::vector<Vector_t> runs;
    std::vector<size_t> first(model.members.size());
    std::iota(first.begin(), first.end(), size_t());
    std::vector<std::vector<size_t>> clamped(model.nodes.size());
    const auto firstOf = [&first](size_t member) {
        while (first[member] != member) member = first[member];
        return member;
    };
    for (size_t i = 0; i < model.members.size(); ++i) {
        const Member_s& member = model.members[i];
        // Links get a run too, though they join nothing, so that the indexes match those of the
        // members.
        runs.push_back(Run(model, member));
        for (const size_t end : {0u, 1u}) {
            if (member.id < 0 || isHinged(member.release[end])) continue;
            std::vector<size_t>& here = clamped[static_cast<size_t>(member.node[end])];
            for (const size_t other : here)
                if (std::abs(runs[i].dot(runs[other])) > leastCosine * runs[i].norm() * runs[other].norm())
                    first[firstOf(i)] = firstOf(other);
            here.push_back(i);
        }
    }
    // Replaces chains by their last member, so that callers can compare entries directly.
    for (size_t i = 0; i < first.size(); ++i) first[i] = firstOf(i);
    return first;
}

void RefuseHeldByTwist(const Model_s& model, std::span<const Result_s> results) {
    bool isCarrying = false;
    const Model_s loose = Twists_c(model, results).WithoutPassing(isCarrying);
    // The search for a loose node is left out unless some twist matters.
    if (const int node = isCarrying ? FindLoose(loose) : -1; node >= 0)
        throw std::runtime_error("only the torsion of what ends on a beam holds it. Without that, the frame moves freely along z at NODE$" +
                                 std::to_string(model.nodes[static_cast<size_t>(node)].id));
}

}  // namespace frame
