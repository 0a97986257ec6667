/*
 * Finds over which lengths pressed parts can buckle, and writes these into the struts and concrete
 * parts. From the results comes the greatest pressure of each member; with it each line is tested
 * on its own, by pushing the frame at a place and comparing the stiffness found there with what
 * the pressure asks for. Places that are too soft drop out one by one, so that the gaps between
 * the remaining ones grow. Then every gap with members of the part gives a length, which the sway
 * of the whole frame can cut where places between only hold by bending.
 */
#include "stays.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <limits>
#include <map>
#include <numbers>
#include <numeric>
#include <optional>
#include <set>

#include "at_once.h"
#include "element.h"
#include "fall.h"

namespace frame {

namespace {

class Stays_c {
public:
    // The model, the push and the pressures are kept as references, so they have to outlive this
    // object. A rigid link is noted at both of its nodes, since the search has to cross it either
    // way.
    Stays_c(const Model_s& of, const Push_t& push, const std::vector<double>& pressure)
        : model(of), push(push), pressure(pressure), membersAt(of.nodes.size()), linked(of.nodes.size()) {
        for (size_t i = 0; i < model.members.size(); ++i)
            for (const int node : model.members[i].node) membersAt[static_cast<size_t>(node)].push_back(static_cast<int>(i));
        for (const auto& [a, b] : model.links) {
            linked[static_cast<size_t>(a)].push_back(b);
            linked[static_cast<size_t>(b)].push_back(a);
        }
    }

    // How well a line is held at one of its places against those before and behind it; from 1 on it buckles no further. Once it has gone
    // aside there, its pressure pushes it on by P (1/a + 1/b) for each metre. What holds it has to be twice as stiff, to be sure, and to
    // bear what presses itself as it goes along.
    double At(const Line_s& line, double pressed, size_t place, size_t before, size_t behind) const {
        constexpr double ofMany = 30;  // to look around takes longer
        // With 0 around, only the members in line count and nothing else adds to the push. Looking
        // farther only makes the divisor greater, so the second value is never above this one, and
        // a high first value can stand.
        const double alone = At(line, pressed, place, before, behind, 0);
        return alone > ofMany ? alone : At(line, pressed, place, before, behind, 60);
    }

private:
    double At(const Line_s& line, double pressed, size_t place, size_t before, size_t behind, size_t mostAround) const {
        const double a = line.at[place] - line.at[before], b = line.at[behind] - line.at[place];
        // The three forces balance each other, in sum and in moment, so the push bends the line
        // without shoving the frame as a whole. With a = 2 and b = 3, a force of 1 at the place
        // meets -0.6 before and -0.4 behind: 0.6 * 2 = 0.4 * 3.
        const std::pair<size_t, double> shares[] = {{place, 1}, {before, -b / (a + b)}, {behind, -a / (a + b)}};
        std::vector<Load_s> loads;
        for (const auto& [at, share] : shares) {
            Load_s& load = loads.emplace_back();
            load.node = line.nodes[at];
            load.force = line.way * share;
            // The force acts on the line, not at the node; this moment makes up for the arm
            // between them.
            load.moment = line.arms[at].cross(load.force);
        }
        const std::set<int> own = InLine(line, place);
        const std::vector<int> around = MembersAround(line.nodes[place], own, mostAround);
        std::vector<int> nodes;
        // The order counts below: first the three nodes of the loads, then two for each member
        // around, so member i has its ends at 3 + 2i and 4 + 2i.
        for (const Load_s& load : loads) nodes.push_back(load.node);
        for (const int member : around) std::ranges::copy(model.members[static_cast<size_t>(member)].node, std::back_inserter(nodes));
        const std::vector<Six_t> moved = push(loads, nodes);

        // With the same shares as the loads, this sum is how far the place goes off the straight
        // line between the other two. What all three do together, or as a turn of that line,
        // cancels out.
        double way = 0, byItself = 0, pushedOn = 0;
        for (size_t i = 0; i < 3; ++i)
            way += shares[i].second * static_cast<double>(AtArm(moved[i], line.arms[shares[i].first]).dot(line.way));
        for (size_t i = 0; i < around.size(); ++i) {
            const Member_s& member = model.members[static_cast<size_t>(around[i])];
            const Six_t &start = moved[3 + 2 * i], &end = moved[4 + 2 * i];
            if (own.contains(around[i])) {
                Vector12_t ends;
                for (int k = 0; k < 6; ++k) {
                    ends(k) = start[static_cast<size_t>(k)];
                    ends(k + 6) = end[static_cast<size_t>(k)];
                }
                // What the line's own members take of the unit force by their bending is no hold
                // from outside. It is taken from their end forces at the place and left out of the
                // stiffness below.
                const Vector12_t forces = Element_c(model, member).Stiffness() * ends;
                byItself += static_cast<double>(forces.segment<3>(IsAt(line.nodes[place], member.node[1]) ? 6 : 0).dot(line.way));
                continue;
            }
            const Vector_t run = model.nodes[static_cast<size_t>(member.node[1])].at - model.nodes[static_cast<size_t>(member.node[0])].at;
            const Vector_t apart(end[0] - start[0], end[1] - start[1], end[2] - start[2]);
            // A member that leans by d across its length L pushes on by P d² / L. The cross
            // product holds d times L, hence the cube. Links between coinciding nodes have no
            // direction and would divide by zero.
            if (run.norm() > 0)
                pushedOn += pressure[static_cast<size_t>(around[i])] *
                            static_cast<double>(apart.cross(run).squaredNorm() / std::pow(run.norm(), 3));
        }
        // A place that doesn't give at all counts as just held; the division below would have no
        // meaning.
        if (way < 1e-30) return 1;
        // The division by the square of the way brings the push of the others to one metre at the
        // place. With 100 kN and a = b = 5 m the line pushes by 40 kN/m, so 80 kN/m from outside
        // gives 1, and 60 kN/m gives 0.75.
        return (1 - byItself) / way / (2 * (pressed * (1 / a + 1 / b) + pushedOn / (way * way)));
    }

    static Vector_t AtArm(const Six_t& moved, const Vector_t& arm) {
        return Vector_t(moved[0], moved[1], moved[2]) + Vector_t(moved[3], moved[4], moved[5]).cross(arm);
    }
    bool IsAt(int node, int other) const { return node == other || std::ranges::count(linked[static_cast<size_t>(node)], other); }
    std::set<int> InLine(const Line_s& line, size_t place) const {  // members there that are the part, or go on with it
        const Vector_t along = model.nodes[static_cast<size_t>(line.nodes.back())].at + line.arms.back() -
                               model.nodes[static_cast<size_t>(line.nodes.front())].at - line.arms.front();
        std::vector<int> nodes = linked[static_cast<size_t>(line.nodes[place])];
        nodes.push_back(line.nodes[place]);
        std::set<int> found;
        for (const int node : nodes)
            for (const int index : membersAt[static_cast<size_t>(node)]) {
                const Member_s& member = model.members[static_cast<size_t>(index)];
                if (member.id < 0) continue;  // a link, as of a floor that holds the line
                const Vector_t run =
                    model.nodes[static_cast<size_t>(member.node[1])].at - model.nodes[static_cast<size_t>(member.node[0])].at;
                constexpr double cosineOf20Degrees = 0.94;
                // Either sense along the line will do. A member without length fails this too, as
                // both sides are 0.
                if (std::abs(run.dot(along)) > cosineOf20Degrees * run.norm() * along.norm()) found.insert(index);
            }
        return found;
    }
    // Goes outwards node by node, over links and members. The line's own members are taken from
    // the start, so the search doesn't run along them. `enough` is looked at only before each
    // node, so the last one can bring more than that; with 0 just the line's own remain.
    std::vector<int> MembersAround(int start, const std::set<int>& own, size_t enough) const {  // those of the line first
        std::vector<int> members(own.begin(), own.end()), nodes{start};
        std::set<int> seen{start}, taken = own;
        for (size_t next = 0; next < nodes.size() && members.size() < enough; ++next) {
            const auto reach = [&](int node) {
                if (seen.insert(node).second) nodes.push_back(node);
            };
            const size_t node = static_cast<size_t>(nodes[next]);
            std::ranges::for_each(linked[node], reach);
            for (const int member : membersAt[node]) {
                if (!taken.insert(member).second) continue;
                members.push_back(member);
                std::ranges::for_each(model.members[static_cast<size_t>(member)].node, reach);
            }
        }
        return members;
    }

    const Model_s& model;
    const Push_t& push;
    const std::vector<double>& pressure;              // of each member
    std::vector<std::vector<int>> membersAt, linked;  // of nodes
};

// The places that really hold a line, of these
std::vector<size_t> heldOf(std::vector<size_t> held, const Line_s& line, double pressed, const Stays_c& stays) {
    // The members listed at a place lie in the gap before it, so the gaps between `from` and `to`
    // are those listed from `from` + 1 up to `to`.
    const auto isOwn = [&line](size_t from, size_t to) {  // whether the part has members between these
        const auto members = std::span(line.members).subspan(from + 1, to - from);
        return std::ranges::any_of(members, [](const std::vector<int>& some) { return !some.empty(); });
    };
    // Once a place drops out, only its two neighbours get another span. The other triples are
    // found here again and need no new push.
    std::map<std::array<size_t, 3>, double> known;
    while (held.size() > 2) {  // without the softest one others have more to hold
        // Starting from 1, only places that hold too little can be chosen. The first and the last
        // are never tested, so 0 is free to mean that none was found.
        double least = 1;
        size_t softest = 0;
        for (size_t i = 1; i + 1 < held.size(); ++i) {
            if (!isOwn(held[i - 1], held[i + 1])) continue;
            const auto [hold, isNew] = known.try_emplace({held[i - 1], held[i], held[i + 1]});
            if (isNew) hold->second = stays.At(line, pressed, held[i], held[i - 1], held[i + 1]);
            if (hold->second >= least) continue;
            least = hold->second;
            softest = i;
        }
        if (softest == 0) break;
        held.erase(held.begin() + static_cast<std::ptrdiff_t>(softest));
    }
    return held;
}

std::vector<size_t> heldOf(const Line_s& line, const Stays_c& stays, const Model_s& model, const std::vector<double>& pressure) {
    std::vector<size_t> sure;
    for (size_t i = 0; i < line.at.size(); ++i)
        if (line.isSure[i]) sure.push_back(i);
    // The greatest pressure and the softest section of the whole part are taken together, even if
    // they belong to different members.
    double pressed = 0, stiffness = std::numeric_limits<double>::max();  // against bending
    size_t first = line.at.size(), last = 0;                             // between which the part lies
    for (size_t i = 1; i < line.at.size(); ++i)
        for (const int index : line.members[i]) {
            const Member_s& member = model.members[static_cast<size_t>(index)];
            const Section_s& section = model.sections[static_cast<size_t>(member.section)];
            pressed = std::max(pressed, pressure[static_cast<size_t>(index)]);
            stiffness =
                std::min(stiffness, model.materials[static_cast<size_t>(member.material)].e * (line.axis ? section.Iz : section.Iy));
            first = std::min(first, i - 1);
            last = i;
        }
    constexpr double little = 0.04 * 9.87;  // below that share of what the whole line bears, buckling doesn't count
    const double length = line.at.back() - line.at.front();
    // This is 4 % of Euler's load, with 9.87 for the square of pi. For a stiffness of 2,000,000
    // Nm² and a line of 10 m it is about 7.9 kN: up to there every sure place stays. `last` is 0
    // if the line has no members of the part.
    if (last == 0 || pressed <= little * stiffness / (length * length)) return sure;
    // The nearest sure places that enclose the part, as positions in `sure`.
    const std::ptrdiff_t start = std::ranges::upper_bound(sure, first) - sure.begin() - 1,
                         end = std::ranges::lower_bound(sure, last) - sure.begin();
    for (std::ptrdiff_t around = 2;; around *= 2) {  // what lies farther away counts once nothing nearer holds the part
        // With the part between positions 4 and 6, the first window takes 2 to 8 and the next 0 to
        // 10, as far as the line has them.
        const auto from = sure.begin() + std::max<std::ptrdiff_t>(start - around, 0),
                   to = sure.begin() + std::min(end + around + 1, std::ssize(sure));
        std::vector<size_t> held = heldOf({from, to}, line, pressed, stays);
        // The outermost places of a window stay untested, so they may bound the part only where
        // the line itself ends. Otherwise a tested place has to remain on that side, at or beyond
        // the end of the part. At the latest this ends with the whole line.
        if ((from == sure.begin() || held[1] <= first) && (to == sure.end() || held[held.size() - 2] >= last)) return held;
    }
}

// Posts that are clamped at their other ends, as beside the deck of a bridge, hold a part everywhere a little. Nothing in the frame gives
// way before all of it does: that tells how long the part is at most, with what its members bow between their nodes.
double lengthBySway(const Model_s& model, const Sway_s& sway, const std::vector<int>& members, size_t axis) {
    double pressure = 0, stiffness = std::numeric_limits<double>::max(), longest = 0;
    for (const int index : members) {
        const Member_s& member = model.members[static_cast<size_t>(index)];
        const Section_s& section = model.sections[static_cast<size_t>(member.section)];
        const Vector_t run = model.nodes[static_cast<size_t>(member.node[1])].at - model.nodes[static_cast<size_t>(member.node[0])].at;
        pressure = std::max(pressure, sway.pressure[static_cast<size_t>(index)]);
        stiffness = std::min(stiffness, model.materials[static_cast<size_t>(member.material)].e * (axis ? section.Iz : section.Iy));
        longest = std::max(longest, static_cast<double>(run.norm()));
    }
    // Euler's formula solved for the length, with pressure / share as the load that buckles. For
    // 2,000,000 Nm², 100 kN and a share of 0.2 that is 6.28 m; with a longest member of 3 m it
    // becomes 6.96 m. Without pressure there is no bound.
    return pressure > 0 ? std::hypot(std::numbers::pi * std::sqrt(stiffness * sway.share / pressure), longest)
                        : std::numeric_limits<double>::max();
}

}  // namespace

void BuckleOn(const std::vector<Line_s>& lines, const Model_s& model, const Push_t& push, std::span<const Result_s> results,
              std::vector<Strut_s>& struts, std::vector<ConcretePart_s>& concrete) {
    if (lines.empty()) return;
    std::vector<double> pressure(model.members.size());  // the greatest of all
    for (const Result_s& result : results)
        for (size_t i = 0; i < pressure.size(); ++i)
            if (model.members[i].id >= 0)
                for (const Six_t& forces : result.forces[i]) pressure[i] = std::max(pressure[i], -forces[0]);
    const Stays_c stays(model, push, pressure);
    std::vector<std::vector<size_t>> held(lines.size());
    AtOnce(lines.size(), [&](size_t one) { held[one] = heldOf(lines[one], stays, model, pressure); });

    // These point into both vectors, which must not grow or shrink until the lengths are written.
    std::map<int, std::vector<Pair_t*>> lengths;  // by member
    for (Strut_s& strut : struts)
        for (const int member : strut.members) lengths[member].push_back(&strut.length);
    for (ConcretePart_s& part : concrete)
        for (const int member : part.members) lengths[member].push_back(&part.length);
    // Found at most once, and only when some gap needs it.
    std::optional<Sway_s> sway;
    struct Found_s {
        double length = 0;  // the longest
        bool isByBending = false;
    };
    for (size_t n = 0; n < lines.size(); ++n) {
        const Line_s& line = lines[n];
        std::map<Pair_t*, Found_s> found;
        for (size_t i = 1; i < held[n].size(); ++i) {
            const size_t from = held[n][i - 1], to = held[n][i];
            std::vector<int> own;
            for (size_t gap = from + 1; gap <= to; ++gap) std::ranges::copy(line.members[gap], std::back_inserter(own));
            if (own.empty()) continue;
            double length = line.at[to] - line.at[from];
            // Only places strictly between the two count, those that were never sure. Sure ones
            // that dropped out as too soft don't make the length subject to the sway.
            const bool isByBending = std::ranges::count(std::span(line.isSure).subspan(from + 1, to - from - 1), 0) > 0;
            if (isByBending) {
                if (!sway) sway = FindSway(model, push, results);
                constexpr double clearly = 0.9;
                // Of a gap of 10 m, a bound of 8.5 m is taken, but one of 9.5 m changes nothing.
                if (const double most = lengthBySway(model, *sway, own, line.axis); most < clearly * length) length = most;
            }
            for (const int member : own)
                for (Pair_t* const of : lengths[member]) {
                    found[of].length = std::max(found[of].length, length);
                    found[of].isByBending |= isByBending;
                }
        }
        // A length that rests on bending replaces the earlier one and may be shorter. Any other
        // can only make it grow.
        for (const auto& [of, its] : found) (*of)[line.axis] = its.isByBending ? its.length : std::max((*of)[line.axis], its.length);
    }
}

}  // namespace frame
