/*
 * Finds the members that together fill a known line and makes one member of them. For each line,
 * in both directions, chains are followed from the members that start near it, and those ending
 * near its other end become candidates. The candidates are sorted from best to worst and accepted
 * in that order, so that a member belongs to one line at most. Accepted chains of moved parts are
 * lengthened, then merged into their first member, whose ends are moved to those of the standing
 * part. Chains hold places in the member table, so members are removed at the very end.
 */
#include "exchange/fem/fem_pieces.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <unordered_map>

#include "exchange/fem/fem_geometry.h"
#include "geometry/current_system.h"
#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"

using geometry::Distance;

namespace {

constexpr double mostMoved = 1000, same = 2;  // the latter between a line and what was told of it

class Pieces_c {
public:
    Pieces_c(fem_database_c& fem, const std::vector<qzKnownLine_s>& lines) : fem(fem), lines(lines), isTaken(fem.members.size()) {
        for (size_t i = 0; i < fem.members.size(); ++i) {
            starts.emplace(fem.members[i].nodes[0], i);
            ends.emplace(fem.members[i].nodes[1], i);
        }
    }

    void Join() {
        struct Way_s {
            double away;
            size_t line;
            std::vector<size_t> chain;
            Vector_c from, to;  // the line, as the chain runs
        };
        std::vector<Way_s> ways;
        std::vector<Vector_c> points;
        // Global, as the known lines are, and in the order of the members, so that a found index
        // is also the place of a member.
        for (const fem_member_t& member : fem.members) points.push_back(EndOf(member, 0));
        const geoBoxIndex_c index(points);
        for (size_t i = 0; i < lines.size(); ++i)
            for (const bool isReversed : {false, true}) {
                const Vector_c &from = lines[i].member[isReversed], &to = lines[i].member[!isReversed];
                // For a standing part the ends may be off by half its length, up to 1000: 600 for
                // a line of 1200, 1000 for one of 6000. A line without a part must fit within 2.
                const double most = lines[i].part ? std::min(mostMoved, Distance(from, to) / 2) : same;
                for (const uint32_t first : index.FindAround(from, most)) {
                    std::vector<size_t> chain{first};
                    bool isHinged = false;
                    for (size_t last = first; last != none; last = Next(last, isUpright(from, to), &isHinged)) {
                        if (last != first) chain.push_back(last);
                        const double away = std::max(Distance(points[first], from), Distance(EndOf(fem.members[last], 1), to));
                        // Every stop along the chain may be a candidate. With a line of 6000 and
                        // pieces ending at 2000 and 6000, the first stop is 4000 away and is
                        // dropped, the second fits. A chain across a hinge has to fit within 2.
                        if (away < (isHinged ? same : most)) ways.push_back({away < same ? 0 : away, i, chain, from, to});
                        // The chain has run past the far end, and longer ones would fit no better.
                        if (Distance(EndOf(fem.members[last], 1), from) > Distance(from, to) + most) break;
                    }
                }
            }
        std::ranges::sort(ways, {}, [this](const Way_s& way) {
            // Lines of standing parts come first, then the closest fit. The rest settles ties,
            // with the shorter chain last in the order of tests.
            return std::tuple(!lines[way.line].part, way.away, way.line, way.chain.front(), way.chain.size());
        });
        std::vector<bool> isFound(lines.size()), isGone(fem.members.size());
        std::erase_if(ways, [&](const Way_s& way) {
            // Depends on the sorted order: what a better candidate has claimed, a later one can't
            // have.
            if (isFound[way.line] || std::ranges::any_of(way.chain, [this](size_t member) { return isTaken[member]; })) return true;
            isFound[way.line] = true;
            for (const size_t member : way.chain) isTaken[member] = true;
            return false;
        });
        // Needs a loop of its own: it follows the nodes of the members, which the merging below
        // changes, and has to know the claims of all the candidates.
        for (Way_s& way : ways)
            if (way.away > 0) Lengthen(way.chain, way.from, way.to);
        for (const Way_s& way : ways) {
            fem_member_t &whole = fem.members[way.chain.front()], &last = fem.members[way.chain.back()];
            whole.nodes[1] = last.nodes[1];
            whole.isHinged[1] = last.isHinged[1];
            whole.standing = lines[way.line].part;
            for (size_t i = 1; i < way.chain.size(); ++i) isGone[way.chain[i]] = true;
            if (whole.standing) EndAsPart(whole, lines[way.line]);
        }
        fem.members.Remove(isGone);
    }

private:
    static constexpr size_t none = size_t(-1);

    Vector_c EndOf(const fem_member_t& member, int end) const {
        const fem_node_t* const node = fem_member_end_node(fem, member, end);
        // A member without a node is put far from everything, so that it matches no line and still
        // keeps its place in the list.
        return node ? geometry::ToGlobal(node->p) : Vector_c(1e12, 1e12, 1e12);
    }
    static bool isUpright(const Vector_c& from, const Vector_c& to) { return std::hypot(to.x - from.x, to.y - from.y) < same; }
    // A program may have a hinge wherever parts end, and so within a column that it has got in pieces. Of beams it makes two.
    size_t Next(size_t last, bool mayBeHinged = false, bool* isHinged = nullptr) const {
        const fem_member_t& member = fem.members[last];
        // The first member that starts here, continues in line and has the same section, codes and
        // offset. The length limit of 1e11 is too large to matter.
        for (auto [next, end] = starts.equal_range(member.nodes[1]); next != end; ++next) {
            const fem_member_t& other = fem.members[next->second];
            if (next->second != last && other.section == member.section && other.depth == member.depth && other.plane == member.plane &&
                (mayBeHinged || (!member.isHinged[1] && !other.isHinged[0])) && Distance(member.offsets[1], other.offsets[0]) < 0.1 &&
                fem_members_combinable(fem, member, other, 1e11)) {
                if (isHinged) *isHinged |= member.isHinged[1] || other.isHinged[0];
                return next->second;
            }
        }
        return none;
    }
    // A column that has moved up by more than its head rises over the last node: the piece above that is nobody else's.
    void Lengthen(std::vector<size_t>& chain, const Vector_c& from, const Vector_c& to) {
        const auto take = [&](size_t member, int end, const Vector_c& near) {
            // Tests for `none` before using the index. A piece must end within 1000 of the line:
            // for a head at 3000, one that ends at 3400 is taken.
            if (member == none || isTaken[member] || Distance(EndOf(fem.members[member], end), near) > mostMoved) return false;
            isTaken[member] = true;
            chain.insert(end ? chain.end() : chain.begin(), member);
            return true;
        };
        while (take(Next(chain.back()), 1, to)) continue;
        const auto before = [&] {
            for (auto [other, last] = ends.equal_range(fem.members[chain.front()].nodes[0]); other != last; ++other)
                if (Next(other->second) == chain.front()) return other->second;
            return none;
        };
        while (take(before(), 0, from)) continue;
    }
    // The axis of a calculation ends where others meet it, beside the end of the part.
    void EndAsPart(fem_member_t& member, const qzKnownLine_s& known) {
        const std::array ends{EndOf(member, 0), EndOf(member, 1)};
        const bool isReversed = geometry::Dot(ends[1] - ends[0], known.member[1] - known.member[0]) < 0;
        // Such a member will take over the position of the standing part, so it must run the same
        // way.
        if (isReversed && member.isAxisAlone) std::swap(member.nodes[0], member.nodes[1]);
        for (const size_t end : {0, 1}) {
            // A member that keeps its reversed direction has its start at the other end of the
            // known line.
            const size_t own = isReversed && !member.isAxisAlone ? 1 - end : end;
            const Vector_c by = known.line[own] - known.member[own];
            if (geometry::Length(by) < 0.1) continue;
            const fem_node_t node = *fem.nodes.Find(member.nodes[end]);
            const Vector_c moved = geometry::ToLocal(geometry::ToGlobal(node.p) + by);
            // The orientation node moves along with the start, so that the height keeps its
            // direction. New nodes are used, since others may meet at the old ones.
            if (end == 0 && member.orientationNode)
                member.orientationNode =
                    fem.nodes.Insert({fem.NextFreeId(), fem.nodes.Find(member.orientationNode)->p + moved - node.p}).id;
            member.nodes[end] = fem.NodeAt(moved);
        }
    }

    fem_database_c& fem;
    const std::vector<qzKnownLine_s>& lines;
    std::unordered_multimap<int, size_t> starts, ends;  // node → members
    std::vector<bool> isTaken;
};

}  // namespace

void fem_join_pieces(fem_database_c& fem, const std::vector<qzKnownLine_s>& lines) {
    if (!lines.empty() && fem.members.size()) Pieces_c(fem, lines).Join();
}
