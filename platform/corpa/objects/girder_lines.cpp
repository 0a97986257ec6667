/*
 * Finds out which grid lines count for girders, and points each girder at a BayShift_c that knows
 * just those. GiveGirdersTheirLines groups girders with the same two ends into rows, asks at the
 * inner lines they cross whether something carries them there, and then lets rows that meet end to
 * end agree. Equal sets of lines share one shift in the deque. Last come the members that end at
 * such girders on both sides; they take the lines common to those, so the rows must be finished by
 * then.
 */
#include "corpa/objects/girder_lines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "corpa/members/bracing.h"
#include "corpa/objects/access.h"
#include "corpa/objects/alike_measures.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/objects/straight_member.h"

using geometry::Dot;

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};

// One flag for each grid line serves the whole row, as its girders get the same shift. The flags
// start as true and a line is dropped by clearing its flag; the first and the last one stay true.
struct Row_s {  // of frames one behind the other: their girders reach from here to there
    std::vector<Reach_s*> girders;
    std::vector<bool> lines;  // that count
};
using End_t = std::pair<double, double>;  // along the axis, and its height

// The order of the tests matters: the part is read after the cheap tests on length and points, and
// the last test needs two points to make a direction. A null part is no girder.
bool isGirder(const Reach_s& one, const Stairs_c& stairs) {
    constexpr double shortest = 2000;
    constexpr int stripFooting = 4;  // the ground carries it everywhere
    const db_part_s* const part = one.high - one.low > shortest && one.points.size() == 2 ? read<db_part_s>(one.id) : nullptr;
    return part && part->kind / 10 != stripFooting && part->radius == 0 && !isPlate(*part) && !stairs.IsAlongFlight(one) &&
           !IsUprightWall(one.id, up) && !IsSteep(one.id, geometry::Normalised(one.points[1] - one.points[0]));
}

// The whole axis is scaled, so a rafter gives its height at the line as well. With a at 0, b at
// 12000 and the line at 3000 along `direction`, the place is a quarter of the way from a. A girder
// square to `direction` would divide by zero.
Vector_c placeAt(const Member_s& girder, double line, const Vector_c& direction) {
    const Vector_c &a = girder.axes.frame.start, &b = girder.axes.frame.end;
    return a + (b - a) * ((line - Dot(a, direction)) / Dot(b - a, direction));
}

bool isCarriedAt(const Member_s& girder, double line, const Vector_c& direction, const std::unordered_map<int, const Reach_s*>& reaches) {
    const Vector_c &a = girder.axes.frame.start, &b = girder.axes.frame.end, there = placeAt(girder, line, direction);
    constexpr double seat = 300, beside = 50;
    // The underside of the other may lie up to 50 below the top of the girder, so that a beam
    // resting right on it passes as above.
    const auto isAbove = [&](const Member_s& other) {
        return other.IsAcross() && !other.IsAlong(up) &&
               other.axes.frame.start.z - other.HalfDepth(up) > there.z + girder.HalfDepth(up) - beside;
    };
    // An end where nothing is counts as free too, since all_of is true for an empty list. With a
    // support at either end the girder isn't hung, and a beam above it is then no support.
    const auto isFree = [&](const Vector_c& end) { return std::ranges::all_of(MembersAt(end, reaches, girder.reach->id), isAbove); };
    const bool isHung = isFree(a) && isFree(b);  // as the beam of a hoist
    return std::ranges::any_of(MembersAt(there, reaches, girder.reach->id, girder.HalfDepth(up) + seat), [&](const Member_s& other) {
        const Vector_c& its = other.axes.frame.start;
        // This stands before the test of the distance to the line, because such a wall runs with
        // the girder and its start may lie anywhere along it.
        if (!other.IsAcross() && its.z < there.z && IsUprightWall(other.reach->id, up)) return true;  // it lies on that all along
        const bool isUnder = other.IsAcross() && its.z + other.HalfDepth(up) < there.z;
        return std::abs(Dot(its, direction) - line) < beside && (other.IsAlong(up) || isUnder || (isHung && isAbove(other)));
    });
}

// From a column or wall beside it a beam leads to it along the line: then all joists keep to that.
bool isAtBeamOfColumn(const Member_s& girder, double line, const Vector_c& direction,
                      const std::unordered_map<int, const Reach_s*>& reaches) {
    constexpr double beside = 50;
    const auto isOnLine = [&](const Member_s& one) {
        return one.IsAcross() && std::abs(Dot(one.axes.frame.start, direction) - line) < beside;
    };
    const auto isUpright = [](const Member_s& one) { return one.IsAlong(up) || IsUprightWall(one.reach->id, up); };
    // Either end of the beam will do, but the upright there has to stand on the same line. The
    // beam itself must not be a column, or a post under the girder would pass as its own beam.
    const auto endsAtColumn = [&](const Member_s& beam) {
        return !beam.IsAlong(up) && std::ranges::any_of(beam.reach->points, [&](const Vector_c& end) {
            return std::ranges::any_of(MembersAt(end, reaches, beam.reach->id),
                                       [&](const Member_s& other) { return isUpright(other) && isOnLine(other); });
        });
    };
    return std::ranges::any_of(MembersAt(placeAt(girder, line, direction), reaches, girder.reach->id, girder.HalfDepth(up)),
                               [&](const Member_s& beam) { return isOnLine(beam) && endsAtColumn(beam); });
}

// Where the last of its lengths ends in that direction
Vector_c endOfLine(const Reach_s& one, size_t which, const std::unordered_map<int, const Reach_s*>& reaches) {
    Vector_c end = one.points[which];
    const std::optional<Member_s> own = MemberOf(one);
    // The lengths already passed. Without them the walk could turn back at a joint and never end.
    std::set<int> known{one.id};
    for (const Reach_s* last = own ? &one : nullptr; last;) {
        const std::vector<Member_s> there = MembersAt(end, reaches, last->id);
        const auto next = std::ranges::find_if(there, [&](const Member_s& other) {
            const bool endsThere =
                std::ranges::any_of(other.reach->points, [&end](const Vector_c& p) { return geometry::Distance(p, end) < Joint; });
            // Compared with the direction of the first length, not of the last one, so that small
            // bends can't add up on the way.
            return endsThere && !known.contains(other.reach->id) && other.IsAlong(own->axes.frame.x);
        });
        last = next == there.end() ? nullptr : next->reach;
        if (!last) break;
        known.insert(last->id);
        // The far end of the next length, measured from the joint just reached, so the order in
        // which its points were drawn doesn't matter.
        end = std::ranges::max(last->points, {}, [&end](const Vector_c& p) { return geometry::Distance(p, end); });
    }
    return end;
}

// Braces and diagonals that run from one girder to another: those at which they end.
std::vector<int> girdersAtEnds(const Reach_s& one, const std::unordered_map<int, const Reach_s*>& reaches,
                               const std::unordered_map<int, const Row_s*>& rowOf) {
    const std::optional<Member_s> own = MemberOf(one);
    const bool isRod = own && IsOfBracing(one.id);
    const auto holds = [&](const Member_s& girder) {  // chords come in lengths that may be shorter than their bracing
        // A diagonal of 4200 at a chord piece of 3000 passes if the lengths of that chord together
        // run farther than 4200.
        return girder.length > own->length || (isRod && !IsOfBracing(girder.reach->id)) ||
               geometry::Distance(endOfLine(*girder.reach, 0, reaches), endOfLine(*girder.reach, 1, reaches)) > own->length;
    };
    std::vector<int> found;
    // Without a member of its own the loop has nothing to run over, which also keeps `holds` from
    // reading an empty `own`.
    for (const Vector_c& end : own ? one.points : std::vector<Vector_c>()) {
        const size_t before = found.size();
        for (const Member_s& other : MembersAt(end, reaches, one.id))
            if (rowOf.contains(other.reach->id) && !other.IsAlong(own->axes.frame.x) && holds(other)) found.push_back(other.reach->id);
        // One end without a girder is enough to give up, and the caller then leaves the shift of
        // this member as it is.
        if (found.size() == before) return {};
    }
    return found;
}

}  // namespace

void GiveGirdersTheirLines(std::vector<Reach_s>& all, const Vector_c& direction, const Stairs_c& stairs, std::deque<BayShift_c>& shifts) {
    // With two lines there is no inner one that could be dropped.
    if (shifts.empty() || shifts.front().Count() < 3) return;
    // Stays valid while `shifts` grows, since adding at the end of a deque leaves references to
    // its elements alone. The pointers in `known` and in the girders rely on that too.
    const BayShift_c& lines = shifts.front();
    std::map<std::pair<End_t, End_t>, Row_s> rows;
    std::unordered_map<int, const Reach_s*> reaches;
    AlikeMeasures_c alike;
    for (Reach_s& one : all) {
        // All of them go in, not just the girders, because the columns, walls and beams around a
        // girder are what it is tested against.
        reaches.emplace(one.id, &one);
        if (!isGirder(one, stairs)) continue;
        const auto endOf = [&](const Vector_c& p) { return End_t(alike(Dot(p, direction)), alike(p.z)); };
        // The smaller end comes first, so a girder drawn from 12000 to 0 joins the row of those
        // drawn from 0 to 12000.
        Row_s& row = rows[std::minmax({endOf(one.points[0]), endOf(one.points[1])})];
        row.girders.push_back(&one);
        row.lines.resize(lines.Count(), true);
    }
    std::set<End_t> low, high;  // what is in both joins two: at the ridge, or at a splice
    for (const auto& [ends, row] : rows) low.insert(ends.first), high.insert(ends.second);
    // With lines at 12000 and 18000 an end at 12600 belongs to the line at 12000, which then keeps
    // counting, unless another row goes on from that end.
    const auto endsBeyond = [&](const End_t& end, double line) {  // its last line, as what runs beside a wall does
        constexpr double projection = 1000;
        return std::abs(end.first - line) < projection && lines.IsBetween(end.first) && !(low.contains(end) && high.contains(end));
    };
    const auto leadsOut = [&](const Reach_s& one) {  // from where nothing of the frame holds it, as a flue does
        const auto isOutside = [&](const Vector_c& end) {
            const double at = Dot(end, direction);
            return !lines.IsInBay(at) && !lines.IsOnLine(at, PointTolerance);
        };
        return std::ranges::any_of(std::array{0, 1}, [&](int inner) {
            return !isOutside(one.points[inner]) && MembersAt(one.points[inner], reaches, one.id).empty() &&
                   isOutside(endOfLine(one, 1 - inner, reaches));
        });
    };
    for (auto& [ends, row] : rows) {
        const Reach_s& first = *row.girders[0];
        if (leadsOut(first)) continue;
        for (const BayShift_c::Way_s& line : lines.LinesBetween(first.low + 1, first.high - 1)) {
            const size_t which = *lines.LineNear(line.at);
            // An end near no line gives an empty optional, which equals no index.
            const bool endsThere = which == lines.LineNear(first.low) || which == lines.LineNear(first.high) ||  // or a little beside
                                   endsBeyond(ends.first, line.at) || endsBeyond(ends.second, line.at);
            if (which == 0 || which + 1 == row.lines.size() || endsThere) continue;
            const auto counts = [&](const auto& isSo) {
                return [&](const Reach_s* girder) {
                    const std::optional<Member_s> member = MemberOf(*girder);
                    return member && isSo(*member, line.at, direction, reaches);
                };
            };
            // All girders of the row have to be carried, but a single one at a beam that leads to
            // a column settles it for the others.
            row.lines[which] =
                std::ranges::all_of(row.girders, counts(isCarriedAt)) || std::ranges::any_of(row.girders, counts(isAtBeamOfColumn));
        }
    }
    // Those that meet at a ridge or a splice have the same lines.
    std::map<End_t, Row_s*> ending;
    // Keyed by the farther end, to be looked up by the nearer end of the row that goes on there.
    // Where several rows have the same farther end, the last one stays.
    for (auto& [ends, row] : rows) ending[ends.second] = &row;
    const auto share = [&](auto& one) {
        auto& [ends, row] = one;
        const auto other = lines.IsBetween(ends.first.first) ? ending.find(ends.first) : ending.end();
        if (other == ending.end() || other->second->lines == row.lines) return false;
        for (size_t i = 0; i < row.lines.size(); ++i) row.lines[i] = other->second->lines[i] = row.lines[i] && other->second->lines[i];
        return true;
    };
    // A line dropped in one row may have to go in its neighbour's neighbour too, so this repeats
    // until a pass changes nothing. The count makes each pass visit all rows. It ends because
    // flags turn from true to false and never back.
    while (std::ranges::count_if(rows, share)) {
    }
    std::map<std::vector<bool>, const BayShift_c*> known{{std::vector(lines.Count(), true), &lines}};
    for (const auto& [ends, row] : rows) {
        const auto [own, isNew] = known.try_emplace(row.lines);
        if (isNew) own->second = &shifts.emplace_back(lines.With(row.lines));
        for (Reach_s* const girder : row.girders) girder->shift = own->second;
    }
    // Just the entry with all lines is there, so no row has lost one and the members between
    // girders have nothing to take over.
    if (known.size() < 2) return;
    std::unordered_map<int, const Row_s*> rowOf;
    for (const auto& [ends, row] : rows)
        for (const Reach_s* const girder : row.girders) rowOf.emplace(girder->id, &row);
    for (Reach_s& one : all) {
        if (one.high - one.low < PointTolerance || one.points.size() != 2 || stairs.IsAlongFlight(one)) continue;
        const std::vector<int> girders = girdersAtEnds(one, reaches, rowOf);
        if (girders.empty()) continue;
        std::vector<bool> counting(lines.Count(), true);
        for (const int girder : girders)
            for (size_t i = 0; i < counting.size(); ++i) counting[i] = counting[i] && rowOf.at(girder)->lines[i];
        const auto [own, isNew] = known.try_emplace(counting);
        if (isNew) own->second = &shifts.emplace_back(lines.With(counting));
        one.shift = own->second;
    }
}

}  // namespace model::objects
