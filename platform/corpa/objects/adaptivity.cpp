#include "corpa/objects/adaptivity.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <set>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/cut_depths.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/rebar.h"
#include "geometry/matrix_math.h"

using geometry::Dot;

namespace model::objects {

namespace {

struct Shape_s {  // a box around the part, in axes of its own
    Vector_c origin, x, y, z, low, high;
    std::vector<Vector_c> corners;  // of a plate, in these axes

    Vector_c ToLocal(const Vector_c& p) const { return {Dot(p - origin, x), Dot(p - origin, y), Dot(p - origin, z)}; }
    Vector_c DirectionToGlobal(const Vector_c& d) const { return x * d.x + y * d.y + z * d.z; }
    bool operator==(const Shape_s&) const = default;
};
std::map<int, Shape_s> former;                      // by part
std::map<int, std::vector<Piece_s>> formerPieces;   // of parts with cuts
std::map<int, std::array<Vector_c, 2>> formerEnds;  // of parts with components
std::set<int> changed;                              // bars, chamfers, cuts, details and their points
bool isMoving = false;

const store::Store_c& model() { return store::Db(store::DB_MODEL); }

// False for parts that are bent or folded: their bars stay.
bool shapeOf(const db_part_s& part, const Vector_c& start, const Vector_c& end, Shape_s& shape) {
    if (isPlate(part)) {
        PlateFrame_s frame;
        if (!PlacePlate(part, frame)) return false;
        shape = {frame.origin, frame.x, frame.y, frame.normal, {}, {}, {}};
        for (const db_corner_s& corner : part.contour) {
            const Vector_c p = shape.ToLocal(corner.p);
            shape.low = {std::min(shape.low.x, p.x), std::min(shape.low.y, p.y), frame.from};
            shape.high = {std::max(shape.high.x, p.x), std::max(shape.high.y, p.y), frame.to};
            shape.corners.push_back(p);
        }
        return true;
    }
    if (part.kind % 10 != 0 || part.radius != 0) return false;
    db_part_s between = part;
    between.contour.resize(2);
    between.contour[0].p = start;
    between.contour[1].p = end;
    PartAxes_s axes;
    if (!PlacePart(between, axes)) return false;
    const double length = geometry::Distance(axes.frame.start, axes.frame.end);
    shape = {axes.frame.start,
             axes.frame.x,
             axes.frame.y,
             axes.frame.z,
             {0, -axes.height / 2, -axes.width / 2},
             {length, axes.height / 2, axes.width / 2},
             {}};
    return true;
}

double follow(double at, double low, double high, double newLow, double newHigh, int how) {
    if (at <= low) return newLow + at - low;
    if (at >= high) return newHigh + at - high;
    const double size = newHigh - newLow, toLow = at - low, toHigh = high - at;
    const bool isInMiddle = std::abs(toLow - toHigh) < 1, fits = std::min(toLow, toHigh) < size / 2;
    if (how == FOLLOWS_IN_PROPORTION || isInMiddle || !fits) return newLow + toLow * size / (high - low);
    return toLow < toHigh ? newLow + toLow : newHigh - toHigh;
}

// Beside the nearest edge, as far from its nearer end.
Vector_c followEdge(Vector_c p, const std::vector<Vector_c>& before, const std::vector<Vector_c>& now) {
    p.z = 0;
    Vector_c moved = p;
    double nearest = std::numeric_limits<double>::max();
    for (size_t i = 0; i < before.size(); ++i) {
        const size_t next = (i + 1) % before.size();
        const double length = geometry::Distance(before[i], before[next]), newLength = geometry::Distance(now[i], now[next]);
        if (length < PointTolerance || newLength < PointTolerance) continue;
        const Vector_c along = (before[next] - before[i]) / length, newAlong = (now[next] - now[i]) / newLength;
        const double at = Dot(p - before[i], along), distance = geometry::Distance(p, before[i] + along * std::clamp(at, 0.0, length));
        if (distance >= nearest) continue;
        nearest = distance;
        const double beside = Dot(p - before[i], {-along.y, along.x, 0});
        moved = now[i] + newAlong * follow(at, 0, length, 0, newLength, KEEPS_DISTANCE) + Vector_c{-newAlong.y, newAlong.x, 0} * beside;
    }
    return moved;
}

Vector_c follow(const Vector_c& global, const Shape_s& before, const Shape_s& now, int how) {
    const Vector_c p = before.ToLocal(global);
    Vector_c to{follow(p.x, before.low.x, before.high.x, now.low.x, now.high.x, how),
                follow(p.y, before.low.y, before.high.y, now.low.y, now.high.y, how),
                follow(p.z, before.low.z, before.high.z, now.low.z, now.high.z, how)};
    if (how == KEEPS_DISTANCE && !before.corners.empty()) {
        const Vector_c flat = followEdge(p, before.corners, now.corners);
        to.x = flat.x;
        to.y = flat.y;
    }
    return now.origin + now.DirectionToGlobal(to);
}

int adaptivityOf(const store::Object_s& bar) {
    const store::Value_t* own = bar.Attribute(AdaptivityAttribute);
    const int32_t* mode = own ? std::get_if<int32_t>(own) : nullptr;
    return mode ? *mode : Model_i::Get()->GetDefaultAdaptivity();
}

void note(int id, const db_part_s& part, const Vector_c& start, const Vector_c& end) {
    if (!RunningComponent() && !model().Referrers(id, DB_JOINT).empty()) formerEnds.try_emplace(id, std::array{start, end});
    if (!formerPieces.contains(id) && !CuttersOf(id).empty()) formerPieces.emplace(id, PiecesOf(part, start, end));
    if (former.contains(id) || (model().Referrers(id, DB_REBAR).empty() && model().Referrers(id, DB_CHAMFER).empty())) return;
    if (Shape_s shape; shapeOf(part, start, end, shape)) former.emplace(id, std::move(shape));
}

Vector_c placeOf(int point) {
    const auto* stored = model().Get<db_point_s>(point);
    return stored ? stored->p : Vector_c();
}

void fit(int bar, const Shape_s& before, const Shape_s& now) {
    const int how = adaptivityOf(*model().Find(bar));
    if (how == STAYS) return;
    const auto system = [](const Shape_s& shape) { return geometry::CoordinateSystem(shape.origin, shape.x, shape.y); };
    const geoMatrix4x3_t by = FromTo(system(before), system(now));
    edit<db_rebar_s>(bar, [&](db_rebar_s& rebar) {
        const db_rebar_s old = rebar;
        for (db_polygon_s& polygon : rebar.polygons)
            for (Vector_c& p : polygon.points) p = follow(p, before, now, how);
        rebar.inside = geometry::TransformDirection(by, old.inside);
        TurnWithPoints(rebar, old, by);
        SpreadAsBefore(rebar, old);
    });
}

}  // namespace

void NoteShape(const store::Change_s& change) {
    constexpr std::array following{DB_REBAR, DB_CHAMFER, DB_ANTIMATERIAL, DB_WELD_CUT};
    if (std::ranges::count(following, change.type) && !isMoving) changed.insert(change.id);
    if (change.kind != store::Change_s::Updated) return;
    const auto pointsOf = [](const store::Object_s& row) { return dynamic_cast<const db_joint_c_tag&>(*row.record).points; };
    const bool isOwnPlace = change.type == DB_JOINT ? pointsOf(*change.before) != pointsOf(*change.after)
                                                    : change.type == DB_POINT && model().Referrers(change.id, DB_PART).empty();
    if (isOwnPlace && !isMoving) changed.insert(change.id);
    if (const auto* part = dynamic_cast<const db_part_s*>(change.before->record.get()); part && change.type == DB_PART)
        note(change.id, *part, placeOf(part->start), placeOf(part->end));
    if (const auto* point = dynamic_cast<const db_point_s*>(change.before->record.get()))
        for (const int id : model().Referrers(change.id, DB_PART))
            if (const auto* part = model().Get<db_part_s>(id))
                note(id, *part, part->start == change.id ? point->p : placeOf(part->start),
                     part->end == change.id ? point->p : placeOf(part->end));
}

void KeepBars(int part) {
    former.erase(part);
    formerPieces.erase(part);
    formerEnds.erase(part);
}

void ForgetShapes() {
    former.clear();
    formerPieces.clear();
    formerEnds.clear();
    changed.clear();
}

bool HasNotedShapes() { return !former.empty() || !formerPieces.empty(); }
bool HasNotedEnds() { return !formerEnds.empty(); }

void MoveDetails() {
    const auto isAt = [](const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < 1; };
    isMoving = true;
    for (const auto& [id, before] : std::exchange(formerEnds, {})) {
        const auto* part = model().Get<db_part_s>(id);
        if (!part) continue;
        const std::array now{placeOf(part->start), placeOf(part->end)};
        if (now == before || (isAt(now[0], before[1]) && isAt(now[1], before[0]))) continue;  // seen from the other end it is the same
        for (const int detail : model().Referrers(id, DB_JOINT)) {
            const db_joint_c_tag joint = *model().Get<db_joint_c_tag>(detail);
            const bool isFirst = joint.secondaries.empty() && joint.points.size() == 1;
            const int point = joint.secondaries.size() == 1 && typeOf(joint.secondaries[0]) == DB_POINT ? joint.secondaries[0] : 0;
            if (joint.main != id || !(point || isFirst) || model().Find(detail)->father || changed.contains(point ? point : detail))
                continue;
            if (point && !model().Referrers(point, DB_PART).empty()) continue;  // the end itself
            const Vector_c own = point ? placeOf(point) : joint.points[0];
            const auto end = std::ranges::find_if(before, [&](const Vector_c& p) { return isAt(p, own); });
            if (end == before.end() || productmodel::RefuseLocked(detail)) continue;
            const Vector_c to = own + now[size_t(end - before.begin())] - *end;
            if (point) PlacePoint(point, to);
            const bool isPicked = joint.points.size() == 1 && isAt(joint.points[0], own);  // its symbol stands there
            if (isPicked) edit<db_joint_c_tag>(detail, [&](db_joint_c_tag& one) { one.points[0] = to; });
        }
    }
    isMoving = false;
}

void MoveCutsAndBars() {
    isMoving = true;
    for (const auto& [id, before] : std::exchange(formerPieces, {})) {
        const auto* part = model().Get<db_part_s>(id);
        if (!part) continue;
        Ids_t cutters = CuttersOf(id);
        std::erase_if(cutters, [](int cutter) {  // a component makes its own anew
            const auto* cut = model().Get<db_part_s>(cutter);
            const bool isMoved = changed.contains(cutter) || changed.contains(cut->start) || changed.contains(cut->end);
            return model().Find(cutter)->father || isMoved;
        });
        FollowFaces(cutters, before, PiecesOf(*part, placeOf(part->start), placeOf(part->end)));
    }
    for (const auto& [id, before] : std::exchange(former, {})) {
        const auto* part = model().Get<db_part_s>(id);
        Shape_s now;
        if (!part || !shapeOf(*part, placeOf(part->start), placeOf(part->end), now) || now == before ||
            now.corners.size() != before.corners.size())
            continue;
        for (const int chamfer : model().Referrers(id, DB_CHAMFER))  // stays on its edge
            if (!model().Find(chamfer)->father && !changed.contains(chamfer))
                edit<db_chamfer_s>(chamfer, [&](db_chamfer_s& one) {
                    for (Vector_c* end : {&one.start, &one.end}) *end = follow(*end, before, now, KEEPS_DISTANCE);
                });
        for (const int bar : model().Referrers(id, DB_REBAR))
            if (!model().Find(bar)->father && !changed.contains(bar)) fit(bar, before, now);  // a component places its own
    }
    isMoving = false;
}

void FitCopiedBars(int source, int target, const geoMatrix4x3_t& by, const Ids_t& copies) {
    const auto *from = model().Get<db_part_s>(source), *to = model().Get<db_part_s>(target);
    Shape_s before, now;
    if (!from || !to || !shapeOf(*from, placeOf(from->start), placeOf(from->end), before) ||
        !shapeOf(*to, placeOf(to->start), placeOf(to->end), now))
        return;
    before.origin = geometry::TransformPoint(by, before.origin);
    for (Vector_c* axis : {&before.x, &before.y, &before.z}) *axis = geometry::TransformDirection(by, *axis);
    if (before.corners.size() != now.corners.size()) {
        before.corners.clear();
        now.corners.clear();
    }
    for (const int copy : copies)
        if (const auto* bar = model().Get<db_rebar_s>(copy); bar && bar->part == target) fit(copy, before, now);
}

}  // namespace model::objects
