// Views of walls, plates and slabs lie square to their sides.

#include "plana/anchoring/members.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>
#include <optional>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/arcs.h"
#include "geometry/vector_math.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

constexpr double quarter = std::numbers::pi / 2;

drCoordinateSystem_s turned(const drCoordinateSystem_s& own, double angle) {
    const geoTransformation_t system = systemOf(own);
    const auto at = [&](double x, double y) { return geometry::TransformPoint(system.toGlobal, {x, y, 0}); };
    return {at(0, 0), at(std::cos(angle), std::sin(angle)), at(-std::sin(angle), std::cos(angle))};
}

// `turn` of the plate as it is now; where its edges have turned against each other, its views turn as little as they can.
double leastTurn(const drCoordinateSystem_s& before, const drCoordinateSystem_s& own, double turn) {
    const Vector_c way = geometry::TransformDirection(systemOf(turned(own, turn)).toLocal, before.xPoint - before.origin);
    return turn + quarter * std::round(std::atan2(way.y, way.x) / quarter);
}

bool isSamePlace(const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < 0.01; }

drCoordinateSystem_s broughtTo(const Vector_c& p, const drCoordinateSystem_s& system) {
    return {p, p + system.xPoint - system.origin, p + system.yPoint - system.origin};
}

drCoordinateSystem_s alongEdge(const NotedPlace_s& plate, size_t i) {
    const Vector_c &from = plate.corners[i], &to = plate.corners[(i + 1) % plate.corners.size()];
    const Vector_c normal = geometry::Cross(plate.own.xPoint - plate.own.origin, plate.own.yPoint - plate.own.origin);
    const Vector_c along = geometry::Normalised(to - from);
    return {from, from + along, from + geometry::Cross(geometry::Normalised(normal), along)};
}

struct EdgeMotion_s {
    drCoordinateSystem_s before, after;
};

// Of a plate that maybe has other edges, too: it goes with those of its corners that have kept their distances, or stays with two of them.
std::optional<EdgeMotion_s> motionOf(const NotedPlace_s& was, const NotedPlace_s& now) {
    const auto stayingAt = [&now](const Vector_c& p) { return EdgeMotion_s{broughtTo(p, now.own), broughtTo(p, now.own)}; };
    const size_t count = now.corners.size();
    if (was.corners.empty() && isSamePlace(was.end, now.end)) return stayingAt(now.end);  // older drawings have noted no other
    if (was.corners.size() != count) {
        std::vector<Vector_c> held;
        std::ranges::copy_if(now.corners, std::back_inserter(held), [&](const Vector_c& p) {
            return std::ranges::any_of(was.corners, [&p](const Vector_c& other) { return isSamePlace(p, other); });
        });
        return held.size() > 1 ? std::optional(stayingAt(held.front())) : std::nullopt;
    }
    std::optional<EdgeMotion_s> best;
    for (size_t i = 0, most = 2; i < count; ++i) {
        const size_t next = (i + 1) % count;
        if (isSamePlace(now.corners[i], now.corners[next]) || isSamePlace(was.corners[i], was.corners[next])) continue;
        const EdgeMotion_s motion{alongEdge(was, i), alongEdge(now, i)};
        const geoTransformation_t from = systemOf(motion.before), to = systemOf(motion.after);
        size_t kept = isSamePlace(was.corners[i], now.corners[i]) && isSamePlace(was.corners[next], now.corners[next]);
        for (size_t k = 0; k < count; ++k)
            kept +=
                isSamePlace(geometry::TransformPoint(from.toLocal, was.corners[k]), geometry::TransformPoint(to.toLocal, now.corners[k]));
        if (kept <= most) continue;
        most = kept;
        best = motion;
    }
    return best;
}

}  // namespace

// Walls of concrete that are drawn as an outline, and stringers with a landing, are read as they stand, however the foot or the flight
// slopes with which they begin.
bool isReadUpright(int object, const drCoordinateSystem_s& own, const drDrawing_s& d) {
    constexpr int ownAxes = 2;
    const int part = mainPartOf(object);
    const auto* record = model().Get<db_part_s>(part);
    if (!record || record->topFace || d.views.coord_sys >= ownAxes) return false;
    return model::objects::IsReadLevel(*record, geometry::TransformDirection(systemOf(own).toGlobal, {0, 0, 1})) ||
           (state().modelLibrary->IsContourPlate(part) && state().modelLibrary->IsConcrete(part));
}

drCoordinateSystem_s uprighted(const drCoordinateSystem_s& wall) {
    const geoTransformation_t system = systemOf(wall);
    const Vector_c face = geometry::TransformDirection(system.toGlobal, {0, 0, 1}), up{0, 0, 1};
    if (std::abs(face.z) > 0.01) return wall;
    return {wall.origin, wall.origin + geometry::Normalised(geometry::Cross(up, face)), wall.origin + up};
}

// Views of plates and slabs lie square to their sides, whichever way the edge runs with which they begin: their turn against that,
// to within a quarter.
double turnAgainst(const drCoordinateSystem_s& own, const drCoordinateSystem_s& shown) {
    const geoTransformation_t to = systemOf(own), from = systemOf(shown);
    for (const Vector_c& axis : {Vector_c{1, 0, 0}, Vector_c{0, 1, 0}}) {
        const Vector_c way = geometry::TransformDirection(to.toLocal, geometry::TransformDirection(from.toGlobal, axis));
        if (std::abs(way.z) < 0.01) return std::remainder(std::atan2(way.y, way.x), quarter);
    }
    return 0;
}

// The systems to which the views of a plate were tied before, and are now
void tieToSides(const NotedPlace_s& was, const NotedPlace_s& now, const drView_s& view, drCoordinateSystem_s& before,
                drCoordinateSystem_s& after) {
    const double turnWas = was.turn ? *was.turn : turnAgainst(before, view.system);
    before = turned(before, turnWas);
    const std::optional<EdgeMotion_s> motion = motionOf(was, now);
    if (!motion) {
        const bool hasKeptShape = std::abs(std::remainder(*now.turn - turnWas, quarter)) < 1e-6;
        after = turned(after, hasKeptShape ? turnWas : leastTurn(before, after, *now.turn));
        return;
    }
    const geoTransformation_t from = systemOf(motion->before), to = systemOf(motion->after);
    drCoordinateSystem_s there = before;
    for (Vector_c* p : {&there.origin, &there.xPoint, &there.yPoint})
        *p = geometry::TransformPoint(to.toGlobal, geometry::TransformPoint(from.toLocal, *p));
    after = broughtTo(motion->after.origin, turned(after, leastTurn(there, after, *now.turn)));
    before = broughtTo(motion->before.origin, before);
}

}  // namespace drawings
