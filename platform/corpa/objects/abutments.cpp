/*
 * Finds concrete walls and piers whose heads lie between two levels with beams resting on them,
 * and how far each head has to move to keep carrying these. For each such support it searches a
 * thin layer over the head, takes the way of every beam at the place of the support, and accepts
 * the result only if the beams agree. Supports without a clear answer are left out of the map.
 */
#include "corpa/objects/abutments.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/objects/straight_member.h"
#include "geometry/segments.h"

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};

bool mayCarry(const Reach_s& one) {
    const db_part_s* const part = typeOf(one.id) == DB_PART && one.points.size() == 2 ? read<db_part_s>(one.id) : nullptr;
    if (!part || !isConcretePart(*part)) return false;
    const std::optional<Member_s> member = MemberOf(one);
    return member && (member->IsAlong(up) || IsUprightWall(one.id, up));
}

}  // namespace

std::unordered_map<int, double> WaysOfAbutments(const std::vector<Reach_s>& all,
                                                const std::function<std::vector<double>(const Reach_s&)>& waysOf) {
    constexpr double mostGrout = 100, steepest = 0.6, mostBeside = 3000;
    std::unordered_map<int, const Reach_s*> reaches;
    for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    const auto wayOver = [&](const geometry::Extrema_c& wall) -> std::optional<double> {
        const Vector_c middle = (wall.min + wall.max) / 2;
        geometry::Extrema_c over = wall, carried;
        over.min.z = wall.max.z - Joint;
        over.max.z += mostGrout;
        std::vector<double> ways;
        for (const int id : Model_i::Get()->ObjectsInBox(over)) {
            const auto known = typeOf(id) == DB_PART ? reaches.find(id) : reaches.end();
            const std::optional<Member_s> beam =
                known == reaches.end() || isConcretePart(*read<db_part_s>(id)) ? std::nullopt : MemberOf(*known->second);
            if (!beam || std::abs(beam->axes.frame.x.z) > steepest) continue;
            const Vector_c &a = beam->axes.frame.start, &b = beam->axes.frame.end;
            // The beam may slope, so its underside is taken over the middle of the wall. With axis
            // ends at 5000 and 5200, a share of 0.25 and half a depth of 150 it is at 4900; over a
            // wall up to 4860 the gap is 40, which counts.
            const double share = geometry::PlaceOnSegment({middle.x, middle.y, 0}, {a.x, a.y, 0}, {b.x, b.y, 0}),
                         gap = std::lerp(a.z, b.z, share) - beam->HalfDepth(up) - wall.max.z;
            if (gap < -Joint || gap > mostGrout) continue;
            const std::vector<double> own = waysOf(*known->second);
            // The way is shared out likewise: ends that go 0 and 400 give 100 at a share of 0.25.
            ways.push_back(std::lerp(own.front(), own.back(), share));
            carried.Add(a + (b - a) * share);
        }
        // Beams that go different ways, by more than 1, leave no single height for the head.
        if (ways.empty() || std::ranges::max(ways) - std::ranges::min(ways) > 1) return std::nullopt;
        carried.Grow(mostBeside);  // a quay that goes on farther stays as it is
        const bool isForThese =
            carried.min.x < wall.min.x && carried.min.y < wall.min.y && carried.max.x > wall.max.x && carried.max.y > wall.max.y;
        return isForThese ? std::optional(ways.front()) : std::nullopt;
    };
    std::unordered_map<int, double> found;
    for (const Reach_s& one : all) {
        if (!mayCarry(one)) continue;
        const geometry::Extrema_c box = BoxOf(one.id);
        // A head that is on a level already isn't handled here.
        if (one.shift->IsOnLine(box.max.z, Joint)) continue;
        if (const std::optional<double> way = wayOver(box)) found.emplace(one.id, *way);
    }
    return found;
}

}  // namespace model::objects
