/*
 * Finds rows of skew two-point members that go on end to end, and later pulls their splices back
 * onto the straight line between the row's outer ends. The constructor needs the old positions: it
 * links members in line at a joint, groups them and keeps groups of two or more. Straighten comes
 * after the ends have moved and compares the points of PointsThatLie with the old ones. Rows hold
 * bare pointers to the reaches, which must outlive this object with their old points unchanged.
 */
#include "corpa/objects/spliced_members.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <unordered_map>

#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hanging_together.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"
#include "geometry/segments.h"

using geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};

bool isSteep(const Member_s& one) { return IsSteep(one.reach->id, one.axes.frame.x); }

bool haveSplice(int a, int b) {  // a connection that holds nothing else
    return std::ranges::any_of(Model_i::Get()->GetComponents(a), [&](int id) {
        const Ids_t parts = Model_i::Get()->GetConnection(id).parts;
        // A connection of a, b and a third part does not count; such a joint has to pass isNode
        // instead.
        return parts.size() == 2 && has(parts, b);
    });
}

// A raking leg goes on past the rings and braces that meet there.
bool isLegBeside(const Member_s& one, const Member_s& other) {
    constexpr double steep = 0.8, steeper = 0.01;
    const double rise = std::abs(one.axes.frame.x.z);
    // Absolute values make the way a member is drawn irrelevant. A leg with rise 0.95 goes past a
    // brace with 0.6, but not past one with 0.945.
    return rise > steep && std::abs(other.axes.frame.x.z) < rise - steeper;
}

// A node holds braces that meet there, and a column that goes on above it the beams on both of its sides. The post of a truss ends there.
bool isNode(const Member_s& one, const Member_s& next, const Vector_c& joint, const std::unordered_map<int, const Reach_s*>& reaches) {
    constexpr double goingOn = 300;
    bool isAbove = false, isBelow = false;
    for (const Member_s& other : MembersAt(joint, reaches, one.reach->id)) {
        if (other.reach == next.reach || isLegBeside(one, other)) continue;
        // For steep members and bracing, one other member left after the skips is enough to end
        // the row here.
        if (isSteep(one) || IsOfBracing(one.reach->id)) return true;
        if (!other.IsAlong(up)) continue;
        const auto [low, high] = std::ranges::minmax(other.reach->points, {}, &Vector_c::z);
        // Both flags gather over the whole loop, so one column below and another above count like
        // a single one going through. One that ends 200 above the joint does not count as above.
        isBelow |= low.z < joint.z - goingOn;
        isAbove |= high.z > joint.z + goingOn;
    }
    return isBelow && isAbove;
}

bool goOn(const Member_s& one, const Member_s& next, const Vector_c& joint) {
    constexpr double parallel = 0.9999, aside = 5;
    // About 0.8 degrees at most; the absolute value admits lengths drawn in opposite directions.
    if (std::abs(Dot(one.axes.frame.x, next.axes.frame.x)) < parallel) return false;
    const auto farEnd = [&joint](const Member_s& member) {
        return Distance(member.reach->points[0], joint) > Distance(member.reach->points[1], joint) ? member.reach->points[0]
                                                                                                   : member.reach->points[1];
    };
    const Vector_c a = farEnd(one), b = farEnd(next);
    // The negative product puts the far ends on opposite sides of the joint, which refuses members
    // that lie side by side over the same stretch.
    return Dot(a - joint, b - joint) < 0 && geometry::DistanceToSegment(joint, a, b) < aside;
}

}  // namespace

SplicedMembers_c::SplicedMembers_c(const std::vector<Reach_s>& all, const Vector_c& direction, const Stairs_c& stairs) {
    constexpr double least = 0.002;  // what runs along the axis, or square to it, stays straight by itself
    std::vector<Member_s> askew;
    std::unordered_map<int, size_t> places;
    std::unordered_map<int, const Reach_s*> reaches;
    for (const Reach_s& one : all) {
        // Before the filters, since isNode must also see columns and beams that are not askew
        // themselves.
        reaches.emplace(one.id, &one);
        if (one.points.size() != 2 || typeOf(one.id) != DB_PART || stairs.IsAlongFlight(one)) continue;
        const Vector_c x = Normalised(one.points[1] - one.points[0]);
        // The smaller of cosine and sine to the axis: a member 10000 long that strays 15 from it
        // has a sine of 0.0015 and is left out.
        if (std::min(std::abs(Dot(x, direction)), geometry::Length(x - direction * Dot(x, direction))) < least) continue;
        const std::optional<Member_s> member = MemberOf(one);
        if (!member) continue;
        places.emplace(one.id, askew.size());
        askew.push_back(*member);
    }
    const auto eachNext = [&](size_t place, const auto& reach) {
        const Member_s& one = askew[place];
        for (const Vector_c& joint : one.reach->points)
            for (const Member_s& next : MembersAt(joint, reaches, one.reach->id)) {
                const auto known = places.find(next.reach->id);
                const auto endsThere = [&joint](const Vector_c& p) { return Distance(p, joint) < Joint; };
                // The neighbour must have an end of its own at the joint; one that merely passes
                // through is no continuation.
                if (known == places.end() || std::ranges::none_of(next.reach->points, endsThere) || !goOn(one, next, joint)) continue;
                // A splice of their own links the two even at a node.
                if (haveSplice(one.reach->id, next.reach->id) || !isNode(one, next, joint, reaches)) reach(known->second);
            }
    };
    std::map<size_t, Row_s> found;
    const std::vector<size_t> firsts = HangingTogether(askew.size(), eachNext);
    // Keyed by the group's first place in askew: with firsts 0, 1, 0, lengths 0 and 2 share a row
    // and 1 stays alone, to be dropped below.
    for (size_t i = 0; i < askew.size(); ++i) found[firsts[i]].lengths.push_back(askew[i].reach);
    for (auto& [first, row] : found) {
        if (row.lengths.size() < 2) continue;
        const Vector_c& x = askew[first].axes.frame.x;
        const auto placeOf = [&x](const End_s& end) { return Dot(end.own->points[end.which], x); };
        row.from = row.to = {row.lengths[0], 0};
        for (const Reach_s* const one : row.lengths)
            for (const End_s end : {End_s{one, 0}, End_s{one, 1}}) {
                if (placeOf(end) < placeOf(row.from)) row.from = end;
                if (placeOf(end) > placeOf(row.to)) row.to = end;
            }
        const Vector_c across = Normalised(geometry::Cross(up, direction));
        const bool isAlongAxis = std::abs(direction.z) < 0.5 && std::abs(Dot(x, direction)) > std::abs(Dot(x, across));
        // With direction (1, 0, 0), a chord along (0.9, 0.1, 0.42) takes the direction itself.
        row.along = isSteep(askew[first])         ? up
                    : isAlongAxis                 ? direction
                    : std::abs(direction.z) < 0.5 ? across
                                                  : Normalised(Vector_c{x.x, x.y, 0});
        rows.push_back(std::move(row));
    }
}

std::vector<const Reach_s*> SplicedMembers_c::Straighten(const Drag_t& drag) const {
    constexpr double bent = 1;  // more than they were
    std::vector<const Reach_s*> straightened;
    for (const Row_s& row : rows) {
        const auto lineThrough = [&row](const Vector_c& from, const Vector_c& to) {
            // Moves p to the point of the line with the same measure along row.along. From (0, 0,
            // 0) to (10000, 0, 1000), along x, (4000, 0, 700) becomes (4000, 0, 400).
            return
                [from, way = to - from, &row](const Vector_c& p) { return from + way * (Dot(p - from, row.along) / Dot(way, row.along)); };
        };
        const Vector_c from = PointsThatLie(row.from.own->id)[row.from.which], to = PointsThatLie(row.to.own->id)[row.to.which];
        // The line divides by this measure, so a row whose ends have come this close is left as it
        // is.
        if (std::abs(Dot(to - from, row.along)) < 1) continue;
        const auto before = lineThrough(row.from.own->points[row.from.which], row.to.own->points[row.to.which]),
                   now = lineThrough(from, to);
        const auto isBent = [&](const Reach_s* one) {
            const std::vector<Vector_c> points = PointsThatLie(one->id);
            // A splice that was 3 off the old line may be up to 4 off the new one.
            for (size_t i = 0; i < points.size(); ++i)
                if (Distance(now(points[i]), points[i]) > Distance(before(one->points[i]), one->points[i]) + bent) return true;
            return false;
        };
        if (std::ranges::none_of(row.lengths, isBent)) continue;
        // One bent length drags the whole row by the same line, so adjoining ends stay together.
        // The outer ends map onto themselves.
        for (const Reach_s* const one : row.lengths) drag(one->id, now);
        straightened.insert(straightened.end(), row.lengths.begin(), row.lengths.end());
    }
    return straightened;
}

}  // namespace model::objects
