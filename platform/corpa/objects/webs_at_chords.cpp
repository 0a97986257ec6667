/*
 * Moves the end points of truss webs when the chord to which they are joined has been moved. For
 * each changed member that is the main part of a truss joint, the axes before and after are
 * compared, and each web end gets the way that brings it back to the chord. All ways are gathered
 * first and the points edited afterwards, so that no web is measured from a node that has already
 * gone.
 */
#include "corpa/objects/webs_at_chords.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <utility>

#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/place.h"
#include "corpa/records/component.h"
#include "geometry/vector_math.h"

using geometry::Cross, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double Same = 0.3;

// None for plates, items and curved parts. The ends come from the given state, so the same code
// serves for then and now.
std::optional<PartAxes_s> axesOf(const MemberState_s& member) {
    if (!member.part || isPlate(*member.part) || isItem(*member.part) || isPolybeam(*member.part) || member.part->radius != 0) return {};
    db_part_s part = *member.part;
    part.contour.resize(2);
    part.contour[0].p = member.start;
    part.contour[1].p = member.end;
    PartAxes_s axes;
    return PlacePart(part, axes) ? std::optional(axes) : std::nullopt;
}

struct Chord_s {
    PartAxes_s then, now;

    // A node stays where it is along the chord. None: it wasn't there, or the chord has left the plane of the truss.
    std::optional<Vector_c> WayOf(const Vector_c& node, const Vector_c& otherEnd) const {
        // The offset of the node from the axis is kept and its position along the old chord as
        // well. A chord raised by 200 gives a way of 200 upwards; one shifted along itself gives
        // none.
        const Vector_c &x = then.frame.x, fromStart = node - then.frame.start, inwards = otherEnd - node;
        const Vector_c aside = fromStart - x * Dot(fromStart, x), normal = Cross(x, inwards);
        if (Length(aside) > std::max(then.height, then.width) / 2 + Same || Length(normal) < Same) return {};
        const double slope = Dot(now.frame.x, x), along = Dot(node - now.frame.start, x);
        // Turned by more than 60 degrees; the division by the slope would throw the node far off.
        if (slope < 0.5) return {};
        const Vector_c way = now.frame.start + now.frame.x * (along / slope) + aside - node;
        const Vector_c left = inwards - way, across = inwards - x * Dot(inwards, x);
        // The way must lie in the plane of chord and web, and the other end of the web must remain
        // on the same side of the chord.
        const bool isInPlane = std::abs(Dot(way, Normalised(normal)))<Same, isOnItsSide = Dot(left, across)> 0;
        return Length(way) > Same && isInPlane && isOnItsSide ? std::optional(way) : std::nullopt;
    }
};

std::map<int, Vector_c> waysOfNodes(const FormerMembers_c& former) {  // by the points at which webs end
    std::map<int, Vector_c> ways;
    for (const auto& [id, then] : former.all) {
        const std::optional<PartAxes_s> before = axesOf(then), after = axesOf(MemberNow(id));
        if (!before || !after || before->height != after->height) continue;  // webs end at another profile as they did
        for (const int connection : db().Referrers(id, DB_JOINT)) {
            const auto& joint = *read<db_joint_c_tag>(connection);
            if (joint.main != id || !find(connection)->Attribute(TrussAttribute)) continue;
            for (const int web : joint.secondaries) {
                const MemberState_s member = MemberNow(web);
                if (!member.part || former.all.contains(web) || productmodel::RefuseLocked(web)) continue;
                const auto awayFromAxis = [&before](const Vector_c& p) { return Length(Cross(p - before->frame.start, before->frame.x)); };
                // The end nearer to the former axis is the one at the chord.
                const bool isStart = awayFromAxis(member.start) < awayFromAxis(member.end);
                const auto& [node, other] = isStart ? std::pair(member.start, member.end) : std::pair(member.end, member.start);
                // The first way for a point is kept, so a node shared by several webs moves once.
                if (const auto way = Chord_s{*before, *after}.WayOf(node, other))
                    ways.emplace(isStart ? member.part->start : member.part->end, *way);
            }
        }
    }
    return ways;
}

}  // namespace

void KeepWebsAtChords(const FormerMembers_c& former) {
    for (const auto& [point, way] : waysOfNodes(former)) edit<db_point_s>(point, [&way](db_point_s& node) { node.p += way; });
}

}  // namespace model::objects
