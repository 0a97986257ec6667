/*
 * Finds sloping parts that at least two short level brackets hold to a longer parallel member, and
 * later works out at what height their ends fit that member's new line. The constructor does the
 * finding and notes the carrier, the half depths and the side of the bracket. GoAlong compares the
 * carrier's points from then with those it has now, so the object must be built before anything
 * moves. It moves nothing itself but leaves that to the caller's drag.
 */
#include "corpa/objects/runs_on_brackets.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

#include "corpa/members/held.h"
#include "corpa/members/railings.h"
#include "corpa/objects/access.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"

namespace model::objects {

namespace {

std::optional<Member_s> slopingMember(const Reach_s& one) {
    // Sine of the angle to the horizontal: 0.9 is some 64 degrees.
    constexpr double steepest = 0.9;
    if (typeOf(one.id) != DB_PART || one.points.size() != 2 || std::abs(one.points[0].z - one.points[1].z) < PointTolerance) return {};
    std::optional<Member_s> member = MemberOf(one);
    return member && std::abs(member->axes.frame.x.z) < steepest ? member : std::nullopt;
}

bool isBracket(const Reach_s& one) {
    constexpr double longest = 1000;
    const std::optional<Member_s> member = MemberOf(one);
    return member && member->length < longest && std::abs(member->axes.frame.x.z) < 1e-3;
}

double slopeOf(const std::vector<Vector_c>& line) {
    return std::abs(line[1].z - line[0].z) / std::hypot(line[1].x - line[0].x, line[1].y - line[0].y);
}

}  // namespace

RunsOnBrackets_c::RunsOnBrackets_c(const std::vector<Reach_s>& all, const Stairs_c& stairs) {
    constexpr double parallel = 0.9999;
    std::unordered_map<int, const Reach_s*> reaches;
    // The runs keep pointers to these elements, and GoAlong reads the old points through them, so
    // `all` must outlive this object unchanged.
    for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    for (const Reach_s& one : all) {
        const std::optional<Member_s> run = slopingMember(one);
        if (!run || BelongsToRailing(one.id) || stairs.IsAlongFlight(one)) continue;
        std::map<int, std::vector<int>> carriers;  // with their brackets
        for (const int bracket : HeldWith(one.id)) {
            const auto known = reaches.find(bracket);
            if (known == reaches.end() || !isBracket(*known->second)) continue;
            for (const int id : HeldWith(bracket)) {
                const auto carrier = id == one.id ? reaches.end() : reaches.find(id);
                const std::optional<Member_s> member = carrier == reaches.end() ? std::nullopt : slopingMember(*carrier->second);
                // Strictly longer, so two pipes on the same brackets can't each carry the other.
                if (member && member->length > run->length && member->IsAlong(run->axes.frame.x) &&
                    std::abs(geometry::Dot(member->axes.frame.x, run->axes.frame.x)) > parallel)
                    carriers[id].push_back(bracket);
            }
        }
        // Of several carriers that share two brackets or more with the run, the one with the
        // lowest id wins, as the map is sorted.
        const auto held = std::ranges::find_if(carriers, [](const auto& carrier) { return carrier.second.size() > 1; });
        if (held == carriers.end()) continue;
        const Member_s bracket = *MemberOf(*reaches.at(held->second[0]));
        const Vector_c &x = run->axes.frame.x, level = geometry::Normalised(Vector_c{x.x, x.y, 0});
        runs.push_back({&one, reaches.at(held->first), std::max(run->axes.height, run->axes.width) / 2, bracket.HalfDepth(level),
                        HeightOn(one.points[0], one.points[1], bracket.axes.frame.start) > bracket.axes.frame.start.z});
    }
}

void RunsOnBrackets_c::GoAlong(const Drag_t& drag) const {
    for (const auto& [own, carrier, half, halfOfBracket, isAbove] : runs) {
        const std::vector<Vector_c> now = PointsThatLie(own->id), line = PointsThatLie(carrier->id);
        const auto clearance = [half = half, halfOfBracket = halfOfBracket](double slope) {
            // Upright distance between the axes of bracket and pipe: half the pipe's depth
            // measured vertically, plus what the pipe climbs from the bracket's axis to its edge.
            // With halves of 30 and 25, a slope of 0.75 gives 37.5 + 18.75 = 56.25.
            return half * std::hypot(1, slope) + halfOfBracket * slope;
        };
        const double higher = (clearance(slopeOf(line)) - clearance(slopeOf(carrier->points))) * (isAbove ? 1 : -1);
        // Each end keeps its x and y; its old height changes by as much as the carrier's line did
        // there, plus the change in clearance.
        const auto placeOf = [&](const Vector_c& p) {
            const Vector_c& was = own->points[p == now[0] ? 0 : 1];
            return Vector_c{p.x, p.y,
                            was.z + HeightOn(line[0], line[1], p) - HeightOn(carrier->points[0], carrier->points[1], was) + higher};
        };
        if (std::ranges::any_of(now, [&](const Vector_c& p) { return geometry::Distance(placeOf(p), p) > PointTolerance; }))
            drag(own->id, placeOf);
    }
}

}  // namespace model::objects
