#include "corpa/objects/magnets.h"

#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "corpa/records/load.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double Endless = 1e9;

struct Magnet_s {
    std::array<Vector_c, 3> p;
    bool line = false, on = false;
    double reach = 0;          // beyond the grid, or beyond the ends of a line
    geometry::Extrema_c area;  // empty: without limits
};

Magnet_s magnetOf(const store::Record_s& record, const geometry::Extrema_c& formerArea = {}) {
    Magnet_s magnet;
    if (const auto* plane = dynamic_cast<const db_plane_s*>(&record)) {
        magnet = {plane->p, false, plane->magnetic != 0, plane->magneticExtension, formerArea};
        if (const db_grid_s* grid = read<db_grid_s>(plane->grid))
            for (const GridLine_s& line : LinesOf(*grid)) {
                magnet.area.Add(line.a);
                magnet.area.Add(line.b);
            }
    } else if (const auto* line = dynamic_cast<const db_construction_s*>(&record)) {
        magnet = {line->p, true, line->magnetic != 0 && record.type == DB_LINE, 0, {}};
        magnet.area.Add(line->p[0]);
        magnet.area.Add(line->p[1]);
    }
    magnet.area.Grow(magnet.reach + 1);
    const Vector_c across = Normalised(Cross(magnet.p[1] - magnet.p[0], magnet.p[2] - magnet.p[0]));
    const bool isUpright = !magnet.line && std::abs(across.z) < 1e-9;
    if (isUpright && !magnet.area.IsEmpty()) {  // what stands on a line of the plan goes with it above and below the levels, too
        magnet.area.min.z = -Endless;
        magnet.area.max.z = Endless;
    }
    return magnet;
}

bool liesOn(const Magnet_s& magnet, const Vector_c& p) {
    const Vector_c x = Normalised(magnet.p[1] - magnet.p[0]), out = p - magnet.p[0];
    if (magnet.line) return geometry::Length(out - x * Dot(out, x)) < PointTolerance;
    return std::abs(Dot(out, Normalised(Cross(x, magnet.p[2] - magnet.p[0])))) < PointTolerance;
}

// One point within the area is enough for all that lie on the magnet: a beam that ends beyond the last line stays straight.
bool holds(const Magnet_s& magnet, const std::vector<Vector_c>& points) {
    geometry::Extrema_c held;
    for (const Vector_c& p : points)
        if (liesOn(magnet, p)) held.Add(p);
    return !held.IsEmpty() && (magnet.area.IsEmpty() || magnet.area.Overlaps(held));
}

std::vector<Vector_c> pointsOf(const db_part_s& part) {
    std::vector<Vector_c> points;
    if (part.contour.size() > 1)
        for (const db_corner_s& corner : part.contour) points.push_back(corner.p);
    else
        for (const int end : {part.start, part.end})
            if (const db_point_s* point = read<db_point_s>(end)) points.push_back(point->p);
    return points;
}

// Points slide with the magnet, but not along it.
Vector_c follow(const Magnet_s& before, const Magnet_s& after, const Vector_c& p) {
    const Vector_c x0 = Normalised(before.p[1] - before.p[0]), x1 = Normalised(after.p[1] - after.p[0]), by = after.p[0] - before.p[0];
    const int pivot = before.p[1] == after.p[1];  // a line turns about the end that stays
    if (before.line) return Distance(x0, x1) < 1e-9 ? p + by - x0 * Dot(by, x0) : after.p[pivot] + x1 * Dot(p - before.p[pivot], x0);
    const Vector_c n0 = Normalised(Cross(x0, before.p[2] - before.p[0])), n1 = Normalised(Cross(x1, after.p[2] - after.p[0]));
    if (Distance(n0, n1) < 1e-9) return p + n0 * Dot(by, n0);
    return geometry::TransformPoint(FromTo(SystemThrough(before.p.data()), SystemThrough(after.p.data())), p);
}

std::vector<Vector_c> pointsOf(int id) {  // none: nothing that a magnet holds
    const db_part_s* part = read<db_part_s>(id);
    const db_load_s* load = read<db_load_s>(id);
    return part ? pointsOf(*part) : load ? load->points : std::vector<Vector_c>();
}

void dragPoints(int id, const Magnet_s& from, const Magnet_s& to, const std::unordered_set<int>& moving) {
    const auto isHeld = [id] { return productmodel::RefuseLocked(id) || RefuseReshaping(id); };
    if (const db_load_s* load = read<db_load_s>(id)) {
        db_load_s changed = *load;
        for (Vector_c& p : changed.points)
            if (liesOn(from, p)) p = follow(from, to, p);
        if (!productmodel::RefuseLocked(id)) Update(changed);
        return;
    }
    const db_part_s& part = *read<db_part_s>(id);
    if (part.contour.size() > 1) {
        db_part_s changed = part;
        for (db_corner_s& corner : changed.contour)
            if (liesOn(from, corner.p)) corner.p = follow(from, to, corner.p);
        if (!isHeld()) Update(changed);
        return;
    }
    for (const int end : {part.start, part.end})
        if (const db_point_s* point = read<db_point_s>(end); point && !moving.contains(end) && liesOn(from, point->p) && !isHeld()) {
            db_point_s changed = *point;
            changed.p = follow(from, to, point->p);
            Update(changed);
        }
}

// Parts and loads whose ends or corners lie on the magnet. Their own box finds them: the definition points stand in no search.
void dragHeld(const Magnet_s& from, const Magnet_s& to, const std::unordered_set<int>& moving) {
    geometry::Extrema_c area = from.area;
    if (area.IsEmpty()) area = {{-Endless, -Endless, -Endless}, {Endless, Endless, Endless}};
    const Vector_c by = follow(from, to, from.p[0]) - from.p[0];
    const auto isShifted = [&](const Vector_c& p) { return liesOn(from, p) && Distance(follow(from, to, p), p + by) < PointTolerance; };
    Ids_t whole;  // these take along what belongs to them: cuts, bars, bolts that hold nothing else
    std::vector<std::pair<int, std::vector<Vector_c>>> reshaped;
    for (const int id : Model_i::Get()->ObjectsInBox(area)) {
        std::vector<Vector_c> points = moving.contains(id) ? std::vector<Vector_c>() : pointsOf(id);
        if (!holds(from, points)) continue;
        const db_part_s* part = read<db_part_s>(id);
        const bool isFree =
            part && find(id)->type == DB_PART && !find(id)->father && !moving.contains(part->start) && !moving.contains(part->end);
        if (isFree && std::ranges::all_of(points, isShifted))
            whole.push_back(id);
        else
            reshaped.emplace_back(id, std::move(points));
    }
    if (!whole.empty() && geometry::Length(by) > 1e-9) {
        const geometry::SystemScope global{geoTransformation_t()};
        Model_i::Get()->MoveObjects(whole, by);
    }
    for (const auto& [id, points] : reshaped)
        if (pointsOf(id) == points) dragPoints(id, from, to, moving);  // else it went along
}

std::unordered_set<int>& leftBehind() {
    static std::unordered_set<int> ids;
    return ids;
}

}  // namespace

void LeaveBehind(const Ids_t& ids) { leftBehind().insert(ids.begin(), ids.end()); }
std::unordered_set<int> TakeLeftBehind() { return std::exchange(leftBehind(), {}); }

void Drag(const store::Record_s& before, const store::Record_s& after, const std::unordered_set<int>& moving,
          const geometry::Extrema_c& formerArea) {
    const Magnet_s from = magnetOf(before, formerArea), to = magnetOf(after);
    if (from.p == to.p) return;
    if (from.on) dragHeld(from, to, moving);
    for (const int id : db().Referrers(after.id, DB_DISTANCE)) {
        const db_distance_s* distance = read<db_distance_s>(id);
        if (!distance || distance->kind != 0 || distance->plane != after.id || moving.contains(distance->object)) continue;
        const Vector_c direction = Normalised(distance->direction), by = direction * Dot(to.p[0] - from.p[0], direction);
        if (geometry::Length(by) < 1e-9) continue;
        const geometry::SystemScope global{geoTransformation_t()};
        if (distance->subObject)
            Model_i::Get()->MoveSubObject(distance->object, distance->subObject, 0, by);
        else
            Model_i::Get()->MoveObjects({distance->object}, by);
    }
}

}  // namespace model::objects
