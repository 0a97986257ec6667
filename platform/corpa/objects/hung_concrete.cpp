/*
 * Finds how concrete that begins between two levels moves when levels shift. The first pass keeps
 * such bodies and starts from the walls whose top is on a level or hangs under one, which take the
 * way of their top. That way then spreads by touch to other bodies, and to the heads of posts
 * under them. Upright plates left over follow a beam that lies on them, or else the way at their
 * own top or foot.
 */
#include "corpa/objects/hung_concrete.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/objects/straight_member.h"

using geometry::Dot;

namespace model::objects {

namespace {

struct Body_s {
    std::vector<Vector_c> corners;
    geometry::Extrema_c box;
    PlateFrame_s plate;
    bool isPlate = false, isWall = false;

    bool IsAt(const Vector_c& p) const {
        // The box of a skew plate holds much empty space, so the point must also lie between its
        // faces, measured along the normal: with from 0 and to 200, a point 500 out is refused.
        const double out = isPlate ? Dot(p - plate.origin, plate.normal) : 0;
        return box.Contains(p) && (!isPlate || (out > plate.from - Joint && out < plate.to + Joint));
    }
    bool Touches(const Body_s& other) const {
        const auto isAtOther = [&other](const Vector_c& p) { return other.IsAt(p); };
        return std::ranges::any_of(corners, isAtOther) || std::ranges::any_of(other.corners, [this](const Vector_c& p) { return IsAt(p); });
    }
};

std::optional<Body_s> bodyOf(int id) {  // of concrete
    const db_part_s* const part = typeOf(id) == DB_PART ? read<db_part_s>(id) : nullptr;
    if (!part || !isConcretePart(*part) || isItem(*part)) return std::nullopt;
    Body_s body{.corners = HullOf(id), .box = {}, .plate = {}};
    for (const Vector_c& p : body.corners) body.box.Add(p);
    if (body.box.IsEmpty()) return std::nullopt;
    body.isPlate = isPlate(*part) && PlacePlate(*part, body.plate);
    PartAxes_s axes;
    // A plate is a wall if its normal is level. Another part must run level, be over three times
    // as deep as thick and stand on edge: 200 by 1000 passes (1000 > 600, and 1000 high > 201),
    // but laid flat it is only 200 high.
    if (body.isPlate)
        body.isWall = std::abs(body.plate.normal.z) < 0.01;
    else if (PlacePart(*part, axes))
        body.isWall = std::abs(axes.frame.x.z) < 0.01 && std::max(axes.height, axes.width) > 3 * std::min(axes.height, axes.width) &&
                      body.box.max.z - body.box.min.z > std::min(axes.height, axes.width) + 1;
    // From here on the box is larger by Joint each way, so the real heights are min.z + Joint and
    // max.z - Joint.
    body.box.Grow(Joint);
    return body;
}

}  // namespace

void HangConcrete(Ways_t& ways, const std::vector<Reach_s>& all, std::unordered_set<int>& fixed) {
    std::unordered_map<int, std::optional<Body_s>> bodies;  // that don't stand on a level
    std::unordered_map<int, const Reach_s*> reaches;
    std::vector<int> hung;
    for (const Reach_s& one : all) {
        reaches.emplace(one.id, &one);
        const BayShift_c& levels = *one.shift;
        std::optional<Body_s> body = fixed.contains(one.id) ? std::nullopt : bodyOf(one.id);
        if (!body || !levels.IsBetween(body->box.min.z + Joint)) continue;
        const double top = body->box.max.z - Joint;
        if (body->isWall && !levels.IsBetween(top) &&
            (levels.IsOnLine(top, Joint) || HangsUnderLevel(one.id, body->box.min.z + Joint, top, levels))) {
            const double way = levels.At(top);
            ways[one.id] = {way, way};
            hung.push_back(one.id);
        }
        bodies.emplace(one.id, std::move(body));
    }
    std::unordered_set<int> known(hung.begin(), hung.end());
    // By index, as the list grows during the walk; `known` lets each body in once, with the way of
    // the first hung one found to touch it.
    for (size_t i = 0; i < hung.size(); ++i) {
        const int id = hung[i];
        const Body_s& body = *bodies.at(id);
        const double way = ways.at(id).low;
        for (const int there : Model_i::Get()->ObjectsInBox(body.box)) {
            const auto other = bodies.find(there);
            if (other != bodies.end()) {
                if (known.contains(there) || !body.Touches(*other->second)) continue;
                known.insert(there);
                ways[there] = {way, way};
                hung.push_back(there);
                continue;
            }
            const auto post = fixed.contains(there) ? reaches.end() : reaches.find(there);  // that carries it
            if (post == reaches.end()) continue;
            const BayShift_c& levels = *post->second->shift;
            // A post counts only if its head is between levels and its foot is not; the foot keeps
            // its way and just the high end changes.
            if (levels.IsBetween(post->second->low) || !levels.IsBetween(post->second->high)) continue;
            const Vector_c head = std::ranges::max(post->second->points, {}, &Vector_c::z);
            if (post->second->points.size() == 2 && body.IsAt(head)) ways[there].high = way;
        }
    }
    fixed.insert(hung.begin(), hung.end());
    const auto wayOfCarried = [&](const Body_s& corbel) -> std::optional<double> {
        for (const int there : Model_i::Get()->ObjectsInBox(corbel.box)) {
            const auto reach = reaches.find(there);
            const std::optional<Member_s> beam = reach == reaches.end() ? std::nullopt : MemberOf(*reach->second);
            if (!beam || !beam->IsAcross()) continue;
            // Underside of the beam: an axis at 5000 and half a depth of 300 give 4700, where the
            // top of the corbel must be.
            const double foot = beam->axes.frame.start.z - beam->HalfDepth({0, 0, 1});
            if (std::abs(corbel.box.max.z - Joint - foot) < Joint) return ways.at(there).low;
        }
        return std::nullopt;
    };
    for (const auto& [id, body] : bodies) {
        const Reach_s& reach = *reaches.at(id);
        const BayShift_c& levels = *reach.shift;
        if (known.contains(id) || !body->isPlate || !body->isWall || !levels.LinesBetween(reach.low, reach.high).empty()) continue;
        // Without a beam, the top decides if it is not between levels, otherwise the foot.
        const double way = wayOfCarried(*body).value_or(levels.At(levels.IsBetween(reach.high) ? reach.low : reach.high));
        ways[id] = {way, way};
    }
}

}  // namespace model::objects
