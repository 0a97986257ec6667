#include "corpa/objects/magnets.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <functional>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <span>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/above_lines.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/alike_measures.h"
#include "corpa/objects/brackets_on_slopes.h"
#include "corpa/objects/bridges.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/former_places.h"
#include "corpa/objects/frames.h"
#include "corpa/objects/girder_lines.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/kept_cuts.h"
#include "corpa/objects/kept_footings.h"
#include "corpa/objects/kept_on_arches.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/own_bolts.h"
#include "corpa/objects/own_holes.h"
#include "corpa/objects/own_levels.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rafters_on_walls.h"
#include "corpa/objects/rails_on_ramps.h"
#include "corpa/objects/rolled_parts.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs_on_brackets.h"
#include "corpa/objects/shares_of_storeys.h"
#include "corpa/objects/spliced_members.h"
#include "corpa/objects/square_ramps.h"
#include "corpa/objects/stairs.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/objects/straight_member.h"
#include "corpa/objects/ties.h"
#include "corpa/objects/touching.h"
#include "corpa/objects/trial_places.h"
#include "corpa/objects/turning_chords.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/load.h"
#include "corpa/records/pour.h"
#include "fundora/long_work.h"
#include "geometry/current_system.h"
#include "geometry/polygons.h"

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

// Points slide with the magnet, but not along it.
Vector_c follow(const Magnet_s& before, const Magnet_s& after, const Vector_c& p) {
    const Vector_c x0 = Normalised(before.p[1] - before.p[0]), x1 = Normalised(after.p[1] - after.p[0]), by = after.p[0] - before.p[0];
    const int pivot = before.p[1] == after.p[1];  // a line turns about the end that stays
    if (before.line) return Distance(x0, x1) < 1e-9 ? p + by - x0 * Dot(by, x0) : after.p[pivot] + x1 * Dot(p - before.p[pivot], x0);
    const Vector_c n0 = Normalised(Cross(x0, before.p[2] - before.p[0])), n1 = Normalised(Cross(x1, after.p[2] - after.p[0]));
    if (Distance(n0, n1) < 1e-9) return p + n0 * Dot(by, n0);
    return geometry::TransformPoint(FromTo(SystemThrough(before.p.data()), SystemThrough(after.p.data())), p);
}

std::vector<Vector_c>* ownPoints(store::Record_s& component) {  // null: of another kind
    if (auto* joint = dynamic_cast<db_pour_break_s*>(&component)) return &joint->vertices;
    if (auto* fields = dynamic_cast<db_component_fields_s*>(&component)) return &fields->points;
    auto* common = dynamic_cast<db_common_s*>(&component);
    return common ? &common->points : nullptr;
}

std::vector<Vector_c> pointsAt(const Ids_t& ids) {
    std::vector<Vector_c> points;
    for (const int id : ids)
        if (const db_point_s* point = read<db_point_s>(id)) points.push_back(point->p);
    return points;
}

struct Slide_s {
    Magnet_s from, to;
    Vector_c Normal() const { return Normalised(Cross(from.p[1] - from.p[0], from.p[2] - from.p[0])); }
    bool IsAlongItself() const {
        return std::ranges::all_of(std::span(from.p).first(from.line ? 2 : 3),
                                   [this](const Vector_c& p) { return Distance(follow(from, to, p), p) < 1e-9; });
    }
};

// A curved beam of another span bends through the place to which the middle of its arc would have gone: an arch keeps its rise.
void bendThrough(int id, const Vector_c& crown) {
    db_part_s part = *read<db_part_s>(id);
    const Vector_c a = pointAt(part.start), b = pointAt(part.end);
    const double half = Distance(a, b) / 2, rise = geometry::Length(Cross(crown - a, Normalised(b - a)));
    const double radius = rise < half ? (half * half + rise * rise) / 2 / rise : half, before = std::abs(part.radius);
    if (rise < 1 || std::abs(radius - before) < 1e-5 * before) return;
    part.radius = std::copysign(radius, part.radius);
    Update(part);
}

void dragPoints(int id, const std::function<Vector_c(const Vector_c&)>& placeOf, const std::unordered_set<int>& moving) {
    const auto isHeld = [id] { return productmodel::RefuseLocked(id) || RefuseReshaping(id); };
    if (const db_load_s* load = read<db_load_s>(id)) {
        db_load_s changed = *load;
        for (Vector_c& p : changed.points) p = placeOf(p);
        if (!productmodel::RefuseLocked(id)) Update(changed);
        return;
    }
    const db_part_s* part = read<db_part_s>(id);
    const Ids_t ends = part ? Ids_t{part->start, part->end} : Model_i::Get()->GetRelated(id, INPUT_POINTS);
    if (ends.empty()) {  // a component that has its points itself
        const std::shared_ptr<store::Record_s> changed = find(id)->record->Clone();
        std::vector<Vector_c>* const points = ownPoints(*changed);
        if (!points || isHeld()) return;
        for (Vector_c& p : *points) p = placeOf(p);
        Update(*changed);
        return;
    }
    if (part && part->contour.size() > 1) {
        db_part_s changed = *part;
        for (db_corner_s& corner : changed.contour) corner.p = placeOf(corner.p);
        if (!isHeld()) Update(changed);
        return;
    }
    const std::optional<Vector_c> crown = part && part->radius != 0 ? std::optional(CurvePoints(*part, 2)[1]) : std::nullopt;
    for (const int end : ends) {
        const db_point_s* point = moving.contains(end) ? nullptr : read<db_point_s>(end);
        if (!point || placeOf(point->p) == point->p || isHeld()) continue;
        db_point_s changed = *point;
        changed.p = placeOf(point->p);
        Update(changed);
    }
    if (crown && !isHeld()) bendThrough(id, placeOf(*crown));
}

// Free parts that keep their shape: these take along what belongs to them, cuts, bars, bolts that hold nothing else.
bool canMoveWhole(int id, const std::unordered_set<int>& moving) {
    const db_part_s* part = read<db_part_s>(id);
    const bool isFreePart = part && find(id)->type == DB_PART && !find(id)->father;
    return IsComponentType(typeOf(id)) || (isFreePart && !moving.contains(part->start) && !moving.contains(part->end));
}

class Slides_c {  // of lines that never cross, so that no point lies on two of them
public:
    explicit Slides_c(std::vector<Slide_s> all) : all(std::move(all)) {}

    bool TakesToo(const Slide_s& other) const {
        return !other.from.line && !all[0].from.line && geometry::Length(Cross(all[0].Normal(), other.Normal())) < 1e-9;
    }
    void Add(const Slide_s& other) { all.push_back(other); }

    // Parts and loads whose ends or corners lie there. Their own box finds them: the definition points stand in no search.
    void Find(const std::unordered_set<int>& moving) {
        std::unordered_set<int> known;
        for (const int there : Model_i::Get()->ObjectsInBox(Area())) {
            const int id = BearerOf(there);
            if (!id || moving.contains(there) || moving.contains(id) || !known.insert(id).second) continue;
            const std::vector<Vector_c> points = PointsThatLie(id);
            std::vector<Slide_s> under;
            std::ranges::copy_if(all, std::back_inserter(under), [&](const Slide_s& slide) { return holds(slide.from, points); });
            if (!under.empty()) held.emplace_back(id, Slides_c(std::move(under)));
        }
    }

    void Drag(const std::unordered_set<int>& moving) const {
        std::vector<std::pair<Vector_c, Ids_t>> whole;
        struct Reshaped_s {
            int id;
            std::vector<Vector_c> points;
            const Slides_c& under;
        };
        std::vector<Reshaped_s> reshaped;
        for (const auto& [id, under] : held) {
            const std::vector<Vector_c> points = PointsThatLie(id);
            if (points.empty()) continue;  // it has gone with an earlier step
            const Vector_c by = under.Place(points[0]) - points[0];
            const auto isShifted = [&](const Vector_c& p) { return Distance(under.Place(p), p + by) < PointTolerance; };
            if (!canMoveWhole(id, moving) || !std::ranges::all_of(points, isShifted)) {
                reshaped.push_back({id, points, under});
            } else if (geometry::Length(by) > 1e-9) {
                const auto alike = std::ranges::find_if(whole, [&](const auto& one) { return Distance(one.first, by) < 1e-6; });
                (alike == whole.end() ? whole.emplace_back(by, Ids_t()) : *alike).second.push_back(id);
            }
        }
        for (auto& [by, ids] : whole) {
            const Ids_t fastened = FastenedTo(ids, moving);
            ids.insert(ids.end(), fastened.begin(), fastened.end());
            const geometry::SystemScope global{geoTransformation_t()};
            Model_i::Get()->MoveObjects(ids, by);
        }
        for (const auto& [id, points, under] : reshaped)
            if (PointsThatLie(id) == points)
                dragPoints(
                    id, [&](const Vector_c& p) { return under.Place(p); }, moving);  // else it went along
    }

private:
    // What is welded or bolted to them in the workshop and lies on no line itself. A truss of which one member changes its length stays as
    // it is for the rest.
    Ids_t FastenedTo(const Ids_t& parts, const std::unordered_set<int>& moving) const {
        std::unordered_set<int> onLines;
        for (const auto& [id, under] : held) onLines.insert(id);
        const std::unordered_set<int> whole(parts.begin(), parts.end());
        Ids_t fastened;
        for (const int id : parts) {
            const db_part_s* part = read<db_part_s>(id);  // none: a component
            const db_assembly_s* assembly = part ? read<db_assembly_s>(part->assembly) : nullptr;
            if (!assembly || assembly->mainObject != id) continue;
            Ids_t members = MembersOf(assembly->id);
            std::erase_if(members, [&](int member) { return typeOf(member) != DB_PART || find(member)->father || whole.contains(member); });
            if (std::ranges::any_of(members, [&](int member) { return onLines.contains(member) || moving.contains(member); })) continue;
            fastened.insert(fastened.end(), members.begin(), members.end());
        }
        return fastened;
    }

    geometry::Extrema_c Area() const {
        geometry::Extrema_c area;
        for (const Slide_s& slide : all) {
            if (slide.from.area.IsEmpty()) return {{-Endless, -Endless, -Endless}, {Endless, Endless, Endless}};
            area.Add(slide.from.area.min);
            area.Add(slide.from.area.max);
        }
        return area;
    }

    Vector_c Place(const Vector_c& p) const {
        const auto under = std::ranges::find_if(all, [&](const Slide_s& slide) { return liesOn(slide.from, p); });
        return under == all.end() ? p : follow(under->from, under->to, p);
    }

    std::vector<Slide_s> all;
    std::vector<std::pair<int, Slides_c>> held;  // each with those that it lies on
};

// What is bound to it by a distance.
void dragBound(int id, const Slide_s& slide, const std::unordered_set<int>& moving) {
    for (const int bond : db().Referrers(id, DB_DISTANCE)) {
        const db_distance_s* distance = read<db_distance_s>(bond);
        if (!distance || distance->kind != 0 || distance->plane != id || moving.contains(distance->object)) continue;
        const Vector_c direction = Normalised(distance->direction), by = direction * Dot(slide.to.p[0] - slide.from.p[0], direction);
        if (geometry::Length(by) < 1e-9) continue;
        const geometry::SystemScope global{geoTransformation_t()};
        if (distance->subObject)
            Model_i::Get()->MoveSubObject(distance->object, distance->subObject, 0, by);
        else
            Model_i::Get()->MoveObjects({distance->object}, by);
    }
}

std::vector<Reach_s> reachesIn(const GridArea_s& area, const Vector_c& direction) {
    std::vector<Reach_s> all;
    for (const int id : StandingIn(area)) {
        std::vector<Vector_c> points = PointsThatLie(id);
        const auto [low, high] = std::ranges::minmax(points | std::views::transform([&](const Vector_c& p) { return Dot(p, direction); }));
        all.push_back({id, std::move(points), low, high});
    }
    return all;
}

bool isBetween(const std::vector<GridLine_s>& lines, const std::vector<Vector_c>& points) {  // the outermost lines of a grid
    for (const int axis : {0, 1}) {
        const auto own = std::ranges::equal_range(lines, axis, {}, &GridLine_s::axis);
        if (own.empty()) return false;
        const Vector_c along = Normalised(own.front().b - own.front().a), across{-along.y, along.x, 0};
        const auto place = [&](const Vector_c& p) { return Dot(p, across); };
        const auto [low, high] = std::ranges::minmax(own | std::views::transform([&](const GridLine_s& line) { return place(line.a); }));
        const auto isWithin = [&](const Vector_c& p) { return place(p) > low - PointTolerance && place(p) < high + PointTolerance; };
        if (!std::ranges::all_of(points, isWithin)) return false;
    }
    return true;
}

bool isOver(const geometry::Extrema_c& box, const std::vector<Vector_c>& outline) {  // seen from above, both in the axes of the box
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vector_c &a = outline[i], &b = outline[(i + 1) % outline.size()], way = b - a;
        double from = 0, to = 1;  // of this side, how much is within
        for (const auto& [at, by, low, high] :
             {std::tuple(a.x, way.x, box.min.x, box.max.x), std::tuple(a.y, way.y, box.min.y, box.max.y)}) {
            if (std::abs(by) < 1e-9) {
                if (at < low || at > high) to = -1;
                continue;
            }
            const auto [enter, leave] = std::minmax({(low - at) / by, (high - at) / by});
            from = std::max(from, enter);
            to = std::min(to, leave);
        }
        if (from <= to) return true;
    }
    return geometry::IsInPlan((box.min + box.max) / 2, outline);
}

// A member that has got another slope, as it was and as it is.
struct Slope_s {
    Vector_c a, b, newA, newB;
    Vector_c x = Normalised(b - a), newX = Normalised(newB - newA), n = Cross(x, newX);  // it has turned about the last
    int id = 0;
    double height = 0, turn = std::asin(std::min(1.0, geometry::Length(n)));
    bool isBracing = false;   // which at most carries what lies on top of it
    bool isWeb = false;       // of a truss: at its nodes the chords carry
    bool isOfBridge = false;  // in several lengths, from one house to another
    Vector_c middle = {};     // of its section, from the line along which it was drawn
};

Vector_c middleOf(const PartAxes_s& axes) { return axes.frame.start - axes.a; }

bool isStraight(const Reach_s& one, PartAxes_s& axes) {
    const db_part_s* part = one.points.size() == 2 ? read<db_part_s>(one.id) : nullptr;
    return part && part->contour.empty() && PlacePart(*part, axes);
}

std::optional<Slope_s> slopeOf(const Reach_s& before) {
    PartAxes_s axes;
    if (!isStraight(before, axes)) return std::nullopt;
    Slope_s slope{.a = before.points[0], .b = before.points[1], .newA = axes.a, .newB = axes.b};
    if (slope.turn < 1e-6) return std::nullopt;
    slope.n = Normalised(slope.n);
    slope.id = before.id;
    slope.height = axes.height;
    slope.middle = middleOf(axes);
    return slope;
}

// Rafters and chords that stay as steep: what moves along them rises all the same.
std::vector<Slope_s> otherSlopes(const std::vector<Slope_s>& known, const std::vector<Reach_s>& before, const Vector_c& direction,
                                 const Stairs_c& stairs) {
    std::unordered_set<int> turned;
    for (const Slope_s& slope : known) turned.insert(slope.id);
    std::vector<Slope_s> others;
    for (const Reach_s& one : before) {
        PartAxes_s axes;
        if (turned.contains(one.id) || !isStraight(one, axes)) continue;
        const Vector_c& x = axes.frame.x;
        if (std::abs(x.z) < 1e-6 || std::abs(Dot(x, direction)) < 0.05 || stairs.IsAlongFlight(one)) continue;
        others.push_back({.a = one.points[0], .b = one.points[1], .newA = axes.a, .newB = axes.b, .id = one.id, .height = axes.height});
        others.back().isBracing = IsOfBracing(one.id);
        others.back().middle = middleOf(axes);
    }
    return others;
}

// Where a purlin goes that lies on it, or between it and the next, square to its slope. None: it is upright, or lies elsewhere.
std::optional<Vector_c> placeOn(const Slope_s& slope, const Reach_s& before, const PartAxes_s& axes) {
    const auto isAlong = [](const Vector_c& one, const Vector_c& other) { return std::abs(Dot(one, other)) > 1 - 1e-6; };
    const Vector_c up = Cross(slope.n, slope.x), out = before.points[0] - slope.a;
    if (!isAlong(axes.frame.x, slope.n) || !(isAlong(axes.frame.y, up) || isAlong(axes.frame.y, slope.x))) return std::nullopt;
    if (std::abs(axes.frame.x.z) > 0.99) return std::nullopt;  // columns stand as they were drawn
    constexpr double beside = 50;
    const double length = Distance(slope.a, slope.b), along = Dot(out, slope.x), above = Dot(out, up);
    const double from = Dot(out, slope.n), to = Dot(before.points[1] - slope.a, slope.n);
    const double touching = (slope.height + std::max(axes.height, axes.width)) / 2 + beside;
    const bool wasLevel = std::abs(slope.x.z) < 1e-6, isAtEnd = std::min(along, length - along) < beside;
    if (wasLevel && isAtEnd && std::abs(above) < slope.height / 2) return std::nullopt;  // it carries a bridge that slopes now
    const double between = above + Dot(middleOf(axes) - slope.middle, up);               // their sections
    if (along < -beside || along > length + beside || std::abs(between) > touching) return std::nullopt;
    if (std::min(from, to) > beside || std::max(from, to) < -beside) return std::nullopt;
    const Vector_c base = slope.newA + Cross(slope.n, slope.newX) * above, level = Normalised(Cross({0, 0, 1}, slope.n));
    const double run = Dot(slope.newX, level);  // on a roof it keeps its place in plan, and only its height follows
    const bool isRoof = std::abs(slope.n.z) * slope.turn < 1e-6 && std::abs(run) > 0.1;
    const Vector_c there =
        base + slope.newX * (isRoof ? Dot(axes.a - base, level) / run : along / length * Distance(slope.newA, slope.newB));
    return there + slope.n * Dot(axes.a - there, slope.n);
}

// From one grid to another beams slope, at least until both are as high. What lies on them goes along, whichever grid it belongs to.
std::vector<Reach_s> carriedByOthers(const std::vector<Slope_s>& slopes, const std::unordered_map<int, const Reach_s*>& known,
                                     bool hasOthers) {
    std::vector<Reach_s> carried;
    std::unordered_set<int> found;
    for (const Slope_s& slope : slopes) {
        const auto stays = [](const Vector_c& was, const Vector_c& is) { return Distance(was, is) < PointTolerance; };
        const bool leadsToOther = hasOthers && stays(slope.a, slope.newA) != stays(slope.b, slope.newB);
        if (std::abs(slope.x.z) > 1e-6 && std::abs(slope.newX.z) > 1e-6 && !leadsToOther && !slope.isOfBridge) continue;
        geometry::Extrema_c box;
        box.Add(slope.a);
        box.Add(slope.b);
        box.Grow(slope.height);
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            if (known.contains(id) || !read<db_part_s>(id) || find(id)->father || !found.insert(id).second) continue;
            Reach_s one{id, PointsThatLie(id), 0, 0};
            const auto [low, high] = std::ranges::minmax(one.points | std::views::transform(&Vector_c::z));
            const Vector_c out = one.points[0] - slope.a;
            const double along = Dot(out, slope.x) / Distance(slope.a, slope.b);
            if (low < std::lerp(slope.a.z, slope.b.z, along) - 1) continue;
            one.low = low;
            one.high = high;
            carried.push_back(std::move(one));
        }
    }
    return carried;
}

// Answers those that lie on them.
std::unordered_set<int> turnWithSlopes(const std::vector<Slope_s>& slopes, const std::vector<Reach_s>& before,
                                       const std::unordered_set<int>& moving,
                                       const std::function<bool(const Reach_s&, const Slope_s&)>& stands) {
    struct Row_s {  // of purlins on one line
        const Slope_s& on;
        Vector_c from, to;
        Ids_t ids;
    };
    std::vector<Row_s> rows;
    for (const Reach_s& one : before) {
        PartAxes_s axes;
        if (moving.contains(one.id) || !isStraight(one, axes) || !canMoveWhole(one.id, moving)) continue;
        for (const Slope_s& slope : slopes) {
            const std::optional<Vector_c> to = stands(one, slope) ? std::nullopt : placeOn(slope, one, axes);
            if (!to) continue;
            const Vector_c from = axes.a;
            const auto isOnLine = [&](const Row_s& row) {
                return std::abs(row.on.turn - slope.turn) < 1e-9 && geometry::Length(Cross(row.to - *to, slope.n)) < PointTolerance &&
                       Distance(row.to - row.from, *to - from) < PointTolerance;
            };
            const auto row = std::ranges::find_if(rows, isOnLine);
            (row == rows.end() ? rows.emplace_back(slope, from, *to, Ids_t()) : *row).ids.push_back(one.id);
            break;
        }
    }
    std::unordered_set<int> turned;
    const geometry::SystemScope global{geoTransformation_t()};
    for (const Row_s& row : rows) {
        Model_i::Get()->MoveObjects(row.ids, row.to - row.from);
        RollParts(row.ids, row.to, row.on.n, row.on.turn);
        turned.insert(row.ids.begin(), row.ids.end());
    }
    return turned;
}

// Bracing that lies flat in a roof turns with it, or its gussets would stand askew on the rafters.
void turnBracing(const std::vector<Slope_s>& rafters, const std::vector<Reach_s>& before, const std::unordered_set<int>& moving) {
    constexpr double inPlane = 0.01, across = 0.1, beside = 200;
    const auto wayOf = [](const std::vector<Vector_c>& points) { return Normalised(points[1] - points[0]); };
    for (const Reach_s& one : before) {
        PartAxes_s axes;
        if (moving.contains(one.id) || !IsOfBracing(one.id) || IsLocked(one.id) || !isStraight(one, axes)) continue;
        const Vector_c was = wayOf(one.points), &is = axes.frame.x, plane = read<db_part_s>(one.id)->up;
        for (const Slope_s& rafter : rafters) {
            const Vector_c up = Cross(rafter.n, rafter.x), newUp = Cross(rafter.n, wayOf(PointsThatLie(rafter.id)));
            const auto isOn = [&](const Vector_c& p) {
                const Vector_c out = p - rafter.a;
                const double along = Dot(out, rafter.x);
                return along > -beside && along < Distance(rafter.a, rafter.b) + beside && std::abs(Dot(out, rafter.n)) < beside &&
                       std::abs(Dot(out, up)) < rafter.height + beside;
            };
            const bool isFlat = std::abs(Dot(was, up)) < inPlane && std::abs(Dot(is, newUp)) < inPlane;
            if (!isFlat || std::abs(Dot(was, rafter.n)) < across || IsOfBracing(rafter.id) || std::ranges::none_of(one.points, isOn))
                continue;
            const auto angle = [](const Vector_c& x, const Vector_c& from, const Vector_c& to) {
                return std::atan2(Dot(Cross(from, to), x), Dot(from, to));
            };
            const auto outward = [&plane](const Vector_c& x) { return solids::PlacePart({}, x, plane, {}, 0, 0).z; };
            const double turn = angle(was, up, outward(was)) - angle(is, newUp, outward(is));
            const bool isSquare = std::abs(std::sin(2 * (angle(is, newUp, axes.frame.z) + turn))) < inPlane;
            if (isSquare && std::abs(std::sin(turn)) > 1e-6) RollParts({one.id}, axes.a, is, turn);
            break;
        }
    }
}

// Diagonals that end at the chords of their truss.
std::unordered_set<int> websAmong(const std::vector<Reach_s>& all) {
    std::unordered_map<int, const Reach_s*> reaches;
    for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    std::unordered_set<int> webs;
    for (const Reach_s& one : all) {
        const bool isSloping = one.points.size() == 2 && std::abs(one.points[0].z - one.points[1].z) > PointTolerance;
        const std::optional<Member_s> web = isSloping && one.high - one.low > PointTolerance ? MemberOf(one) : std::nullopt;
        if (!web) continue;
        const Vector_c& x = web->axes.frame.x;
        const auto isChord = [&](const Member_s& other) {
            const Vector_c& along = other.axes.frame.x;
            return other.length > web->length && !other.IsAlong(x) && !other.IsAlong({0, 0, 1}) &&
                   std::abs(x.x * along.y - x.y * along.x) < 0.01;
        };
        const auto endsAtChord = [&](const Vector_c& end) { return std::ranges::any_of(MembersAt(end, reaches, one.id), isChord); };
        if (std::ranges::all_of(one.points, endsAtChord)) webs.insert(one.id);
    }
    return webs;
}

// What lies upright on a rafter or ends at it goes on doing so in another bay, where only its slope has changed.
class AtSlopes_c {
public:
    AtSlopes_c(std::vector<Slope_s> slopes, const std::unordered_set<int>& moving) : slopes(std::move(slopes)), moving(moving) {}

    void Keep(const std::vector<const Reach_s*>& before) {
        std::map<double, Ids_t> level;  // by how far they rise
        AlikeMeasures_c alike(0.05);
        for (const Reach_s* one : before) {
            PartAxes_s axes;
            if (!isStraight(*one, axes) || !canMoveWhole(one->id, moving) || std::abs(axes.frame.x.z) > 1e-6) continue;
            const Vector_c &a = one->points[0], &b = one->points[1], by = PointsThatLie(one->id)[0] - a;
            if (Distance(PointsThatLie(one->id)[1], b + by) > PointTolerance) continue;
            const std::optional<double> rise = riseOfLevel(a, b, by, middleOf(axes), std::max(axes.height, axes.width) / 2);
            if (!rise || std::abs(*rise) < PointTolerance) continue;
            level[alike(*rise)].push_back(one->id);
            const Vector_c to = by + Vector_c{0, 0, *rise};
            slopes.push_back(
                {.a = a, .b = b, .newA = a + to, .newB = b + to, .id = one->id, .height = axes.height, .middle = middleOf(axes)});
        }
        const geometry::SystemScope global{geoTransformation_t()};
        for (const auto& [rise, ids] : level) Model_i::Get()->MoveObjects(ids, {0, 0, rise});
        for (const Reach_s* one : before) {
            PartAxes_s axes;
            if (!isStraight(*one, axes) || std::abs(axes.frame.x.z) < 1e-6) continue;
            const std::vector<Vector_c> now = PointsThatLie(one->id);
            const double rises[] = {riseOfEnd(one->id, one->points[0], now[0]), riseOfEnd(one->id, one->points[1], now[1])};
            if (std::max(std::abs(rises[0]), std::abs(rises[1])) < PointTolerance) continue;
            dragPoints(
                one->id,
                [&](const Vector_c& p) {
                    return p + Vector_c{0, 0, rises[p == now[0] ? 0 : 1]};
                },
                moving);
        }
    }

private:
    static constexpr double Beside = 50;

    static double shareOf(const Vector_c& p, const Vector_c& from, const Vector_c& to) {  // seen from above
        const Vector_c run{to.x - from.x, to.y - from.y, 0}, out{p.x - from.x, p.y - from.y, 0};
        return std::clamp(Dot(out, run) / Dot(run, run), 0.0, 1.0);
    }

    static bool isAtNode(const Slope_s& slope, double share) {
        return slope.isWeb && std::min(share, 1 - share) * Distance(slope.a, slope.b) < slope.height + Beside;
    }

    static bool isNear(const Slope_s& slope, const Vector_c& a, const Vector_c& b) {  // most are far away, and there may be thousands
        const double reach = slope.height + Beside;
        const auto overlap = [reach](double a, double b, double c, double d) {
            return std::max(a, b) > std::min(c, d) - reach && std::min(a, b) < std::max(c, d) + reach;
        };
        return overlap(a.x, b.x, slope.a.x, slope.b.x) && overlap(a.y, b.y, slope.a.y, slope.b.y);
    }

    std::optional<double> riseOfLevel(const Vector_c& a, const Vector_c& b, const Vector_c& by, const Vector_c& middle, double half) const {
        for (const Slope_s& slope : slopes) {
            if (!isNear(slope, a, b)) continue;
            const Vector_c run = slope.b - slope.a, way = b - a, out = slope.a - a;
            const double turn = way.x * run.y - way.y * run.x;
            if (std::abs(turn) < 0.5 * std::hypot(way.x, way.y) * std::hypot(run.x, run.y)) continue;  // along it
            const double along = (out.x * run.y - out.y * run.x) / turn, share = (out.x * way.y - out.y * way.x) / turn;
            const double margin = (slope.height / 2 + Beside) / Distance(a, b);
            if (along < -margin || along > 1 + margin || share < 0 || share > 1 || isAtNode(slope, share)) continue;
            const Vector_c at = a + way * along, on = slope.a + run * share;
            constexpr double mostGap = 20;
            const double above = at.z + middle.z - on.z - slope.middle.z, touching = slope.height / 2 + half;
            if (slope.isBracing ? std::abs(above - touching) < mostGap : std::abs(above) < touching + Beside)
                return riseAt(slope, at, at + by);
        }
        return std::nullopt;
    }

    double riseOfEnd(int id, const Vector_c& was, const Vector_c& is) const {
        const Slope_s* best = nullptr;
        double inside = -1;  // where diagonals meet at a chord, that is the one that goes on
        for (const Slope_s& slope : slopes) {
            if (slope.id == id || slope.isBracing || !isNear(slope, was, was)) continue;
            const double share = shareOf(was, slope.a, slope.b);
            const Vector_c on = slope.a + (slope.b - slope.a) * share;
            const bool isThere = std::hypot(on.x - was.x, on.y - was.y) < slope.height / 2 + Beside && !isAtNode(slope, share);
            if (!isThere || std::abs(on.z - was.z) > slope.height + Beside) continue;
            if (const double within = std::min(share, 1 - share) * Distance(slope.a, slope.b); within > inside) {
                inside = within;
                best = &slope;
            }
        }
        return best ? riseAt(*best, was, is) : 0;
    }

    static double riseAt(const Slope_s& slope, const Vector_c& was, const Vector_c& is) {
        const auto height = [](const Vector_c& p, const Vector_c& from, const Vector_c& to) {
            return from.z + (to.z - from.z) * shareOf(p, from, to);
        };
        return height(is, slope.newA, slope.newB) - height(was, slope.a, slope.b) + was.z - is.z;
    }

    std::vector<Slope_s> slopes;
    const std::unordered_set<int>& moving;
};

// What ends at a leaning tube goes on doing so in another storey, at its own height. `withHeads`: what ends at its head goes with that.
void stayAtLeaning(const std::vector<Slope_s>& slopes, const std::unordered_map<int, const Reach_s*>& before,
                   const std::unordered_set<int>& moving, bool withHeads = false) {
    constexpr double steep = 0.8, beside = 50;
    const auto axisAt = [](const Vector_c& a, const Vector_c& b, double z) { return a + (b - a) * ((z - a.z) / (b.z - a.z)); };
    for (const Slope_s& slope : slopes) {
        if (std::abs(slope.x.z) < steep) continue;
        geometry::Extrema_c box;
        for (const Vector_c& p : {slope.a, slope.b, slope.newA, slope.newB}) box.Add(p);
        box.Grow(slope.height);
        const bool isUpwards = slope.b.z > slope.a.z;
        const Vector_c &head = isUpwards ? slope.b : slope.a, &newHead = isUpwards ? slope.newB : slope.newA;
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto known = id == slope.id || moving.contains(id) ? before.end() : before.find(id);
            if (known == before.end() || known->second->points.size() != 2 || !read<db_part_s>(id)) continue;
            const std::vector<Vector_c>&was = known->second->points, now = PointsThatLie(id);
            const auto placeOf = [&](const Vector_c& p) {
                const Vector_c& former = was[p == now[0] ? 0 : 1];
                const Vector_c on = axisAt(slope.a, slope.b, former.z);
                const double along = Dot(former - slope.a, slope.x), length = Distance(slope.a, slope.b);
                if (Distance(former, slope.a + slope.x * along) > slope.height / 2 + beside) return p;
                if (withHeads && former.z < head.z && Distance(former, head) < slope.height) return former + newHead - head;
                if (along < slope.height || along > length - slope.height) return p;
                const Vector_c by = axisAt(slope.newA, slope.newB, p.z) - on - (p - former);
                return p + Vector_c{by.x, by.y, 0};
            };
            if (std::ranges::any_of(now, [&](const Vector_c& p) { return Distance(placeOf(p), p) > PointTolerance; }))
                dragPoints(id, placeOf, moving);
        }
    }
}

// A detail that stands between the ends of a part, or a hole there, goes with the bay or storey when only these ends have gone.
void takeDetailsAlong(const Reach_s& before, const Vector_c& direction, const BayShift_c& bays) {
    const std::vector<Vector_c>&was = before.points, now = PointsThatLie(before.id);
    if (was.size() != 2 || now.size() != 2 || !read<db_part_s>(before.id)) return;
    const double from = Dot(was[0], direction), length = Dot(was[1], direction) - from;
    const double newFrom = Dot(now[0], direction), newLength = Dot(now[1], direction) - newFrom;
    if (std::min(std::abs(length), std::abs(newLength)) < 1) return;
    const auto wayOf = [&](const Vector_c& own, std::optional<double> whole = {}) {
        const double at = Dot(own, direction), share = (at - from) / length,
                     newShare = (at + whole.value_or(before.shift->At(at)) - newFrom) / newLength;
        constexpr double end = 0.001;
        if (share < end || share > 1 - end || newShare < end || newShare > 1 - end) return Vector_c{};
        return now[0] + (now[1] - now[0]) * newShare - was[0] - (was[1] - was[0]) * share;
    };
    for (const int id : db().Referrers(before.id, DB_JOINT)) {
        const auto& joint = *read<db_joint_c_tag>(id);
        const int point = joint.secondaries.size() == 1 && typeOf(joint.secondaries[0]) == DB_POINT ? joint.secondaries[0] : 0;
        const bool isPicked = joint.secondaries.empty() && joint.points.size() == 1;
        if (joint.main != before.id || find(id)->father || !(point || isPicked) || productmodel::RefuseLocked(id)) continue;
        const Vector_c own = point ? pointAt(point) : joint.points[0], to = own + wayOf(own);
        if (Distance(to, own) < PointTolerance) continue;
        if (point) PlacePoint(point, to);
        if (joint.points.size() == 1 && Distance(joint.points[0], own) < 1)
            edit<db_joint_c_tag>(id, [&to](db_joint_c_tag& one) { one.points[0] = to; });
    }
    for (const int id : HolesBetween(before.id, was[0], was[1])) {
        const db_bolt_s holes = *read<db_bolt_s>(id);
        const Vector_c first = BoltPoints(holes)[0], by = wayOf(first, bays.Nearest(Dot(first, direction)));
        if (productmodel::RefuseLocked(id)) continue;
        for (const int point : {holes.start, holes.end}) PlacePoint(point, pointAt(point) + by);
    }
}

// Openings are as large as the doors and windows in them, folded plates as their section, and the joint in a wall is as wide as that.
bool keepsItsSize(int id, double length) {
    constexpr double thickest = 1000;
    if (read<db_pour_break_s>(id)) return length < thickest;
    const db_part_s* part = read<db_part_s>(id);
    constexpr double bearing = 500;  // plates under beams, cleats and the like
    return part && (typeOf(id) != DB_PART || (part->contour.size() > 2 && isPolybeam(*part) && length < thickest) ||
                    (isPlate(*part) && !isConcretePart(*part) && length < bearing));
}

// What stands beside these without touching them, such as seats on a stand: unless it hangs on something else that stays.
std::set<int> looseBeside(const Ids_t& parts, const std::unordered_set<int>& known) {
    const auto strangersAround = [&known](int id, double reach) {
        geometry::Extrema_c box;
        std::set<int> there;
        if (!Model_i::Get()->GetExtrema(id, GlobalBox, box)) return there;
        box.Grow(reach);
        for (const int other : Model_i::Get()->ObjectsInBox(box))
            if (const int bearer = BearerOf(other); bearer && !known.contains(bearer) && !PointsThatLie(bearer).empty())
                there.insert(bearer);
        return there;
    };
    constexpr double beside = 500;
    std::set<int> loose;
    for (const int id : parts) loose.merge(strangersAround(id, beside));
    const auto hangsOnOthers = [&](int id) { return !std::ranges::includes(loose, strangersAround(id, 1)); };
    while (std::erase_if(loose, hangsOnOthers)) {
    }
    return loose;
}

// A stair beside two buildings goes with the one at whose wall it stands, and so does all that it touches there. Where it is about as close
// to both, most of it decides.
void keepOutsideWhole(Ids_t& standing, const GridArea_s& area, const OtherGrids_c& others) {
    const auto isOutside = [&](int id) {
        const std::vector<Vector_c> points = PointsThatLie(id);
        return !points.empty() && others.StandOutside(points, area.plan);
    };
    std::unordered_set<int> known;
    Ids_t own;
    for (const int first : standing) {
        if (known.contains(first) || !isOutside(first)) continue;
        known.insert(first);
        Ids_t group{first};
        ptrdiff_t nearer = 0;
        OtherGrids_c::Gaps_s gaps;
        for (size_t i = 0; i < group.size(); ++i) {
            const std::vector<Vector_c> points = PointsThatLie(group[i]);
            nearer += others.NearerToOwn(points, area.plan);
            others.NoteGaps(gaps, points, area.plan);
            geometry::Extrema_c box;
            if (!Model_i::Get()->GetExtrema(group[i], GlobalBox, box)) continue;
            box.Grow(Joint);
            for (const int there : Model_i::Get()->ObjectsInBox(box))
                if (const int id = BearerOf(there); id && !known.contains(id) && isOutside(id)) {
                    known.insert(id);
                    group.push_back(id);
                }
        }
        constexpr double clearly = 500;
        if (std::abs(gaps.own - gaps.other) > clearly) nearer = gaps.own < gaps.other ? 1 : -1;
        if (nearer > 0 || (nearer == 0 && others.IsFirst())) own.insert(own.end(), group.begin(), group.end());
    }
    std::erase_if(standing, [&](int id) { return known.contains(id); });
    standing.insert(standing.end(), own.begin(), own.end());
}

std::unordered_set<int>& leftBehind() {
    static std::unordered_set<int> ids;
    return ids;
}

}  // namespace

int BearerOf(int id) {
    const int edited = Model_i::Get()->GetEditContext();
    for (int father = find(id)->father; father != edited && IsComponentType(typeOf(father)); father = find(father)->father) id = father;
    const auto isObject = [](int input) { return find(input) && typeOf(input) != DB_POINT; };
    return IsComponentType(typeOf(id)) && std::ranges::any_of(TiedTo(*find(id)->record, Role_e::Joins), isObject) ? 0 : id;
}

std::vector<Vector_c> PointsThatLie(int id) {
    if (const store::Object_s* row = find(id); row && IsComponentType(row->type)) {
        const Ids_t picked = Model_i::Get()->GetRelated(id, INPUT_POINTS);
        if (!picked.empty()) return pointsAt(picked);
        const std::shared_ptr<store::Record_s> component = row->record->Clone();
        const std::vector<Vector_c>* own = ownPoints(*component);
        return own ? *own : std::vector<Vector_c>();
    }
    if (const db_pour_break_s* joint = read<db_pour_break_s>(id)) return joint->vertices;
    const db_part_s* part = read<db_part_s>(id);
    const db_load_s* load = read<db_load_s>(id);
    if (!part) return load ? load->points : std::vector<Vector_c>();
    if (part->contour.size() > 1) return pointsOf(part->contour);
    return pointsAt({part->start, part->end});
}

void LeaveBehind(const Ids_t& ids) { leftBehind().insert(ids.begin(), ids.end()); }
std::unordered_set<int> TakeLeftBehind() { return std::exchange(leftBehind(), {}); }

Ids_t StandingIn(const GridArea_s& area) {
    geometry::Extrema_c own = area.box;
    own.min.z = -Endless;
    own.max.z = Endless;
    geoMatrix4x3_t toGlobal = area.axes.toGlobal;
    toGlobal.t = {};
    std::vector<std::vector<GridLine_s>> others;
    for (const int id : db().Ids(DB_RASTER))
        if (id != area.grid) others.push_back(LinesOf(*read<db_grid_s>(id)));
    const OtherGrids_c otherGrids(area.grid, area.plan);
    if (otherGrids.Own()) return {otherGrids.Own()->begin(), otherGrids.Own()->end()};
    std::unordered_set<int> known;
    Ids_t standing, reachingOut;
    const auto isOfOthers = [&](const std::vector<Vector_c>& points) {
        const auto isOfAnother = [&](const auto& lines) { return isBetween(lines, points); };
        return std::ranges::any_of(others, isOfAnother) && !otherGrids.Share(points, area.plan);
    };
    const auto search = [&](const geometry::Extrema_c& box, bool isOutside, bool isFoundation = false) {
        for (const int there : Model_i::Get()->ObjectsInBox(box)) {
            const int id = BearerOf(there);
            if (!id || known.contains(id) || (isFoundation && !Model_i::Get()->IsConcrete(id))) continue;
            const std::vector<Vector_c> points = PointsThatLie(id);
            geometry::Extrema_c reach;
            std::vector<Vector_c> outline;
            for (const Vector_c& p : points) reach.Add(outline.emplace_back(area.Of(p)));
            if (points.empty() || (!isOutside && !own.Overlaps(reach)) || (isOutside && isOfOthers(points))) continue;
            if (!isOutside && !others.empty() && !isOver(own, outline)) continue;
            if (otherGrids.HaveWithin(id) || otherGrids.HoldAll(points, area.plan)) continue;
            known.insert(id);
            standing.push_back(id);
            if (!own.Contains(reach.min) || !own.Contains(reach.max)) reachingOut.push_back(id);
        }
    };
    search(geometry::TransformBox(toGlobal, own), false);
    for (size_t i = 0; i < reachingOut.size(); ++i) {
        geometry::Extrema_c box;
        if (!Model_i::Get()->GetExtrema(reachingOut[i], GlobalBox, box)) continue;
        box.Grow(1);
        search(box, true);
        constexpr double mostGrout = 100;  // with the base plate
        const std::vector<Vector_c> ends = PointsThatLie(reachingOut[i]);
        const bool isColumn = ends.size() == 2 && std::hypot(ends[0].x - ends[1].x, ends[0].y - ends[1].y) < PointTolerance;
        if (!isColumn) continue;
        box.max.z = box.min.z;
        box.min.z -= mostGrout;
        search(box, true, true);
    }
    for (const int id : looseBeside(reachingOut, known)) {
        const std::vector<Vector_c> points = PointsThatLie(id);
        if (!isOfOthers(points) && !otherGrids.HaveWithin(id) && !otherGrids.HoldAll(points, area.plan)) standing.push_back(id);
    }
    keepOutsideWhole(standing, area, otherGrids);
    return standing;
}

namespace {

enum Going_e { Whole, ByItsPoints, Staying };

class WithGrid_c {  // how parts go with a whole grid that others are beside
public:
    WithGrid_c(const Vector_c& by, const GridArea_s& area)
        : others(area.grid, area.plan), by(by), area(area), levels(levelsOf(area, by.z)) {}

    Vector_c Place(const Vector_c& p, const std::vector<Vector_c>& points) const { return others.Place(p, by, points, area.plan); }
    Going_e Of(int id, const std::vector<Vector_c>& points) const {
        const bool isLifted = std::abs(by.z) > PointTolerance, isUpright = isLifted && std::hypot(by.x, by.y) < PointTolerance;
        const bool staysLevel = isLifted && (points.size() > 2 || IsUprightWall(id, {0, 0, 1}));
        if (isUpright && others.KeepLevelOf(points, staysLevel, area.plan, levels)) return Staying;
        const auto goesAlong = [&](const Vector_c& p) { return Distance(Place(p, points), p + by) < PointTolerance; };
        return staysLevel || std::ranges::all_of(points, goesAlong) ? Whole : ByItsPoints;
    }

private:
    static BayShift_c levelsOf(const GridArea_s& area, double rise) {
        GridPlaces_t before, now;
        for (const double level : area.plan.at[2]) {
            before.push_back({level, ""});
            now.push_back({level + rise, ""});
        }
        return {before, now, InOrder(before.size()), true};
    }

    const OtherGrids_c others;
    const Vector_c by;
    const GridArea_s& area;
    const BayShift_c levels;
};

}  // namespace

Ids_t HeldElsewhere(const Ids_t& standing, const Vector_c& by, const GridArea_s& area) {
    const WithGrid_c grid(by, area);
    Ids_t held;
    std::ranges::copy_if(standing, std::back_inserter(held), [&](int id) { return grid.Of(id, PointsThatLie(id)) != Whole; });
    return held;
}

void MoveWithGrid(const Ids_t& standing, const Vector_c& by, const GridArea_s& area, const std::unordered_set<int>& moving) {
    const WithGrid_c grid(by, area);
    Ids_t whole;
    std::vector<std::pair<int, std::vector<Vector_c>>> reshaped;
    for (const int id : standing) {
        std::vector<Vector_c> points = PointsThatLie(id);
        const Going_e going = grid.Of(id, points);
        if (going == Whole) whole.push_back(id);
        if (going == ByItsPoints) reshaped.emplace_back(id, std::move(points));
    }
    const geometry::SystemScope global{geoTransformation_t()};
    Model_i::Get()->MoveObjects(whole, by);
    for (const auto& [id, points] : reshaped) {
        const auto placeOf = [&](const Vector_c& p) { return grid.Place(p, points); };
        if (PointsThatLie(id) == points) dragPoints(id, placeOf, moving);  // else it went along
    }
}

void NoteUse(GridPlaces_t& places, const Vector_c& direction, const GridArea_s& area) {
    for (const Reach_s& one : reachesIn(area, direction))
        if (!read<db_load_s>(one.id)) NoteUse(places, one.low, one.high);
}

void CatchUp(GridPlaces_t& places, const GridPlaces_t& now, const Vector_c& direction, const GridArea_s& area) {
    const auto isIn = [](const GridPlaces_t& among, double at) {
        return std::ranges::any_of(among, [at](const GridPlace_s& place) { return std::abs(place.at - at) < PointTolerance; });
    };
    const auto hasStayed = [&](const GridPlace_s& place) { return isIn(now, place.at); };
    const bool isAlone = db().Ids(DB_RASTER).size() == 1;  // else it may have come there with another grid
    if (!isAlone || std::ranges::all_of(places, hasStayed)) return;
    const std::vector<Reach_s> all = reachesIn(area, direction);
    const bool isUpright = std::abs(direction.z) > 0.99;
    constexpr double construction = 500;
    const auto isInside = [&area](const Reach_s& one) {  // no rail of a wall
        constexpr double beside = 500;
        geometry::Extrema_c reach;
        for (const Vector_c& p : one.points) reach.Add(area.Of(p));
        const Vector_c middle = (reach.min + reach.max) / 2;
        const auto isBetween = [](const std::vector<double>& lines, double at) {
            const auto [low, high] = std::ranges::minmax(lines);
            return at > low + beside && at < high - beside;
        };
        return std::ranges::none_of(area.plan.at | std::views::take(2), &std::vector<double>::empty) &&
               isBetween(area.plan.at[0], middle.x) && isBetween(area.plan.at[1], middle.y);
    };
    const auto isLevel = [&](const Reach_s& one) { return one.high - one.low < PointTolerance && (!isUpright || isInside(one)); };
    const auto endsAt = [&all](double at) {
        return std::ranges::any_of(all, [at](const Reach_s& one) {
            return !read<db_load_s>(one.id) && std::min(std::abs(one.low - at), std::abs(one.high - at)) < PointTolerance;
        });
    };
    const auto isBare = [&](double at) {  // nor hangs a floor under it, nor stands a wall beside it
        return !endsAt(at) && std::ranges::none_of(all, [&](const Reach_s& one) {
            const bool isBeside = one.low > at - construction && one.low < at + (isUpright ? 0 : construction);
            return isBeside && !isIn(now, one.low) && isLevel(one) && !read<db_load_s>(one.id);
        });
    };
    const auto isAlikeAt = [&all](const Reach_s& one, double at) {
        const db_part_s* const part = one.high - one.low < PointTolerance ? read<db_part_s>(one.id) : nullptr;
        return part && std::ranges::any_of(all, [&](const Reach_s& other) {
                   const db_part_s* const there =
                       std::max(std::abs(other.low - at), std::abs(other.high - at)) < PointTolerance ? read<db_part_s>(other.id) : nullptr;
                   return there && there->profile == part->profile;
               });
    };
    // As far from other lines, too, as outer walls stand from theirs, and floors from their levels, if only with the beams between columns.
    const auto isBuiltSo = [&](const GridPlace_s& line, double to) {
        const double way = to - line.at;
        return std::abs(way) < construction && std::ranges::any_of(places, [&](const GridPlace_s& other) {
                   return &other != &line && std::ranges::any_of(all, [&](const Reach_s& one) {
                       const double out = one.low - other.at;
                       return (std::abs(std::abs(out) - std::abs(way)) < PointTolerance && isLevel(one)) ||
                              (std::abs(out - way) < PointTolerance && isAlikeAt(one, to));
                   });
               });
    };
    const auto liesOnNew = [&](const Reach_s& one) {
        return one.high - one.low < PointTolerance && isIn(now, one.low) && !isIn(places, one.low) && read<db_part_s>(one.id);
    };
    if (std::ranges::count_if(all, liesOnNew) < 2) return;  // one part may lie there by chance
    const GridPlaces_t before = places;
    for (size_t i = 0; i < before.size(); ++i) {
        if (hasStayed(before[i]) || !isBare(before[i].at)) continue;
        const double low = i ? places[i - 1].at : -Endless, high = i + 1 < before.size() ? before[i + 1].at : Endless;
        const auto awayFrom = [at = before[i].at](const GridPlace_s& line) { return std::abs(line.at - at); };
        const auto isItsOwn = [&](const GridPlace_s& line) {
            const auto isCloser = [&](const GridPlace_s& other) { return std::abs(line.at - other.at) < awayFrom(line); };
            return before.size() == now.size() ? &line == &now[i] : std::ranges::none_of(before, isCloser);
        };
        const GridPlace_s* nearest = nullptr;
        for (const GridPlace_s& line : now) {
            const bool isBeside = line.at > low + PointTolerance && line.at < high - PointTolerance;
            if (isBeside && isItsOwn(line) && endsAt(line.at) && (!nearest || awayFrom(line) < awayFrom(*nearest))) nearest = &line;
        }
        if (nearest && !isBuiltSo(places[i], nearest->at)) places[i].at = nearest->at;
    }
}

namespace {

using Reshaped_t = std::pair<Reach_s, BayShift_c::Ends_s>;

// The greatest and the least way of its points, each at the end that is nearer to it.
BayShift_c::Ends_s endsOf(const Reach_s& one, const std::vector<double>& ways, const Vector_c& direction) {
    const auto at = [&](const Vector_c& p) { return Dot(p, direction); };
    const auto wayOf = [&](auto end) { return ways[size_t(end - one.points.begin())]; };
    const auto [least, most] = std::ranges::minmax(ways);
    const auto [low, high] = std::ranges::minmax_element(one.points, {}, at);
    return wayOf(low) > wayOf(high) ? BayShift_c::Ends_s{most, least} : BayShift_c::Ends_s{least, most};
}

bool isSamePlace(const Vector_c& a, const Vector_c& b) { return Distance(a, b) < 0.001; }

Vector_c placeLike(const Vector_c& p, const std::vector<Vector_c>& from, const std::vector<Vector_c>& to) {
    const size_t which = size_t(std::ranges::find(from, p) - from.begin());
    return which < to.size() ? to[which] : p + ((to.front() - from.front()) + (to.back() - from.back())) / 2;  // the middle of an arc
}

// Bolts through a part that goes as a whole and one that only gets longer, as through a bearing plate and its girder. They go with the
// first.
Ids_t boltsToLonger(const Ids_t& parts, const std::unordered_map<int, const Reshaped_t*>& reshaped) {
    const std::unordered_set<int> whole(parts.begin(), parts.end());
    std::unordered_set<int> known;
    Ids_t found;
    for (const int part : parts)
        for (const int id : db().Referrers(part, DB_SCREW)) {
            if (find(id)->father || !known.insert(id).second) continue;
            const Ids_t& joined = read<db_bolt_s>(id)->parts;
            const auto isLonger = [&](int other) { return reshaped.contains(other); };
            const auto follows = [&](int other) { return whole.contains(other) || isLonger(other); };
            if (std::ranges::any_of(joined, isLonger) && std::ranges::all_of(joined, follows)) found.push_back(id);
        }
    return found;
}

// Posts from one new level to another that carry a floor there were brought up before these levels were typed, though the slab under them
// still lies on the old one. With them stays all that ends where they do.
class GoneAhead_c {
public:
    GoneAhead_c(const std::vector<Reach_s>& all, const TypedLines_s& levels) {
        const auto isIn = [](const std::vector<double>& some, double at) {
            return std::ranges::any_of(some, [at](double level) { return std::abs(level - at) < PointTolerance; });
        };
        std::vector<double> others;  // that there were none before
        std::ranges::copy_if(levels.now.at, std::back_inserter(others), [&](double at) { return !isIn(levels.then.at, at); });
        if (others.size() < 2 || levels.then.at.empty()) return;
        std::vector<double> floors;
        for (const Reach_s& one : all)
            if (one.high - one.low < PointTolerance && read<db_part_s>(one.id) && isIn(others, one.low) && !isIn(floors, one.low))
                floors.push_back(one.low);
        for (const Reach_s& one : all)
            if (one.high - one.low > PointTolerance && read<db_part_s>(one.id) && isIn(others, one.low) && isIn(floors, one.high))
                for (const double end : {one.low, one.high})
                    if (!isIn(reached, end)) reached.push_back(end);
    }

    bool Has(const Reach_s& one) const {
        return std::ranges::any_of(
            reached, [&one](double at) { return std::min(std::abs(one.low - at), std::abs(one.high - at)) < PointTolerance; });
    }

private:
    std::vector<double> reached;
};

// So it shows what belongs to them.
void putBack(TrialPlaces_c& trial, const Ahead_s& ahead) {
    for (const auto& [id, before] : ahead.places) {
        std::vector<Vector_c> points = PointsThatLie(id);
        if (points.size() != before.size()) continue;
        for (size_t i = 0; i < points.size(); ++i) {
            Vector_c place = before[i];
            for (const Vector_c& direction : ahead.settled) place += direction * Dot(points[i] - before[i], direction);
            points[i] = place;
        }
        trial.Put(id, points);
    }
}

bool isShifted(const BayShift_c::Ends_s& by) { return std::abs(by.low - by.high) < PointTolerance; }

// All that stands along an axis of a grid whose bays or storeys have got another size. First each part learns how far it goes, while all
// stands where it was; then all is moved, and what now slopes otherwise takes along what lies on it.
class AlongAxis_c {
public:
    AlongAxis_c(const BayShift_c& bays, const Vector_c& direction, const GridArea_s& area, const TypedLines_s& typed,
                const std::unordered_set<int>& moving, const Ahead_s& ahead)
        : bays(bays),
          direction(direction),
          area(area),
          typed(typed),
          moving(moving),
          back(FormerPlaces(typed, direction)),
          shifts(collect(ahead)),
          ramps(all, direction, moving),
          stairs(all, direction, area.plan.at[2]) {}

    std::unordered_set<int> Drag() {
        findWays();
        growWalls();
        keepJoints();
        if (isUpright) raiseWithRakers();
        raiseRamps();
        keepCuts();
        const std::unordered_set<int> webs = websAmong(all);
        std::optional<OnRamps_c> onRamps;
        if (!isUpright) onRamps.emplace(ways, all, ofStairs());
        asBefore.reset();
        const BracketsOnSlopes_c brackets(all, stairs);
        brackets.KeepSizes(ways);
        const RunsOnBrackets_c runs(all, stairs);
        std::optional<RaftersOnWalls_c> onWalls;
        if (!isUpright) onWalls.emplace(all, stairs);
        const SplicedMembers_c spliced(all, direction, stairs);
        const OwnBolts_c ownBolts(all, [this](int id) { return wayOf(id); });
        NotePlaces(parts, typed, direction, false);
        recallWays();

        const cnclShare_c ofMoves(10);
        moveWhole();
        const std::vector<Arch_s> arches = ArchesAmong(bentOrStaying());
        const auto drag = [this](int id, const auto& placeOf) { dragPoints(id, placeOf, moving); };
        reshape();
        for (const Reach_s* const one : spliced.Straighten(drag))
            if (std::ranges::none_of(reshaped, [one](const Reshaped_t& known) { return known.first.id == one->id; }))
                reshaped.emplace_back(*one, wayOf(one->id));
        for (const auto& [one, by] : reshaped) takeDetailsAlong(one, direction, bays);
        if (onWalls) onWalls->Keep(drag);
        if (onWalls) placed.insert(onWalls->Carriers().begin(), onWalls->Carriers().end());
        for (const int id : brackets.Parts()) placed.insert(id);
        const std::vector<Slope_s> rafters = slopesOfReshaped();
        followSlopes(rafters, webs);
        if (onRamps) onRamps->KeepHeights(drag);
        if (!arches.empty() && !isUpright) KeepOnArches(arches, all, placed);
        StayOnSlopes(all, stairs, placed);
        brackets.GoAlong(moving);
        runs.GoAlong(drag);
        ramps.Place(drag);
        bringBack();
        turnBracing(rafters, all, placed);
        std::vector<Reach_s> ofOthers;
        for (const auto& [one, own] : besideOthers) ofOthers.push_back(one);
        turnBracing(rafters, ofOthers, moving);
        ownBolts.TurnWithMembers();
        if (!isUpright) NoteMovedLines(bays, direction);
        NotePlaces(parts, typed, direction, true);
        return std::move(moved);
    }

private:
    // Gives each part the lines or levels that may pull at it.
    std::deque<BayShift_c> collect(const Ahead_s& ahead) {
        if (!ahead.places.empty()) putBack(asBefore.emplace(), ahead);
        all = reachesIn(area, direction);
        std::erase_if(all, [&ahead](const Reach_s& one) {
            const auto known = ahead.places.find(one.id);
            return known != ahead.places.end() && known->second.empty();
        });
        for (const Reach_s& one : all) parts.push_back(one.id);
        if (!isUpright) {
            std::deque<BayShift_c> one{bays};
            for (Reach_s& reach : all) reach.shift = &one.front();
            return one;  // its element stays where it is
        }
        const GoneAhead_c goneAhead(all, back.empty() && ahead.places.empty() ? typed : TypedLines_s());
        const auto stays = std::ranges::stable_partition(all, [&](const Reach_s& one) {
            return !goneAhead.Has(one) && !others.KeepLevelOf(one.points, staysLevel(one), area.plan, bays);
        });
        std::vector<Reach_s> settled(stays.begin(), stays.end());
        all.erase(stays.begin(), stays.end());
        return GiveOwnLevels(all, std::move(settled), area.plan, bays);
    }

    bool staysLevel(const Reach_s& one) const { return isUpright && (one.points.size() > 2 || IsUprightWall(one.id, direction)); }

    void findWays() {
        ThingWays_s things;
        if (isUpright) {
            KeepShares(all, stairs, shifts);
            stairs.FollowLevels();
        } else {
            GiveGirdersTheirLines(all, direction, stairs, shifts);
            if (!all.empty()) things = WaysOfThings(all, direction, area.plan, shifts.front(), stairs);
            LeaveWhatLiesAboveLines(all, direction, bays, things);
        }
        for (const Reach_s& one : all) {
            BayShift_c::Ends_s by = usualWay(one);
            if (const auto own = things.whole.find(one.id); own != things.whole.end()) {  // what keeps its size
                by = {own->second, own->second};
                fixed.insert(one.id);
            } else if (const std::vector<double> own = isUpright ? stairs.WaysOf(one, by) : things.ofCorners[one.id]; !own.empty()) {
                by = endsOf(one, own, direction);
                onStairs.emplace(one.id, own);
                fixed.insert(one.id);
            }
            const bool isBetween = isUpright && one.high - one.low < PointTolerance && one.shift->IsBetween(one.low);
            if (const auto slab = isBetween ? WayOfSlab(one.id, *one.shift) : std::nullopt) by = {*slab, *slab};
            ways.emplace(one.id, by);
            reaches.emplace(one.id, &one);
        }
    }

    BayShift_c::Ends_s usualWay(const Reach_s& one) const {
        std::optional<double> whole = isUpright ? WayOfOpening(one, *one.shift) : std::nullopt;
        if (!whole && keepsItsSize(one.id, one.high - one.low)) whole = one.shift->OfWhole(one.low, one.high);
        return whole ? BayShift_c::Ends_s{*whole, *whole} : one.shift->Of(one.low, one.high);
    }

    void growWalls() {
        for (const Reach_s& one : all) {
            if (!isUpright || one.high - one.low > PointTolerance || moving.contains(one.id)) continue;
            const auto wall = WallOfStorey(one.id, *one.shift, direction, ways);
            if (!wall) continue;
            ways.at(one.id) = {wall->by, wall->by};
            grown.emplace(one.id, wall->profile);
            fixed.insert(one.id);
        }
    }

    void keepJoints() {
        byPoint = KeepTouching(ways, all, direction, fixed);
        if (isUpright) {
            keepSplicedBridges();
            keepRailsOnRamps();
            keepOnBridges();
        }
        for (const auto& [id, own] : byPoint) ways.at(id) = endsOf(*reaches.at(id), own, direction);
        if (isUpright) KeepFootings(ways, all);
        EndAtOwnPlates(
            ways, all, direction, [this](int id) { return wayOf(id); }, fixed);
    }

    void keepRailsOnRamps() {
        std::vector<Reach_s> ofOthers, withLengths = splicedBridges.empty() ? std::vector<Reach_s>() : all;
        for (const Reach_s& one : others.IsAlone() ? std::vector<Reach_s>() : all)
            if (leadsToOther(one)) std::ranges::move(OtherRailingsOn(one, reaches), std::back_inserter(ofOthers));
        std::unordered_map<int, std::vector<double>> waysOfLengths;
        for (const auto& [length, own] : splicedBridges) {
            std::ranges::move(OtherRailingsOn(length, reaches), std::back_inserter(ofOthers));
            if (!reaches.contains(length.id) && waysOfLengths.emplace(length.id, own).second) withLengths.push_back(length);
        }
        const auto waysOf = [&](const Reach_s& one) {
            const auto own = waysOfLengths.find(one.id);
            return own == waysOfLengths.end() ? waysTaken(one) : own->second;
        };
        std::unordered_map<int, std::vector<double>> found =
            KeepRailsOnRamps(splicedBridges.empty() ? all : withLengths, ofOthers, stairs, waysOf);
        for (Reach_s& one : ofOthers)
            if (auto own = found.extract(one.id)) besideOthers.emplace_back(std::move(one), std::move(own.mapped()));
        for (auto& [id, own] : found) {
            byPoint[id] = std::move(own);
            fixed.insert(id);
            onRamps.insert(id);
        }
    }

    // A bridge to another house that comes in several lengths gets steeper or flatter as a whole.
    void keepSplicedBridges() {
        const auto isFree = [this](const Vector_c& p) { return others.StandOutside({p}, area.plan); };
        for (const Reach_s& one : others.IsAlone() ? std::vector<Reach_s>() : all) {
            if (one.points.size() != 2 || typeOf(one.id) != DB_PART || placed.contains(one.id) || onRamps.contains(one.id)) continue;
            const size_t near = isFree(one.points[0]) ? 1 : 0;
            if (isFree(one.points[near]) || !isFree(one.points[1 - near])) continue;
            const double way = waysTaken(one)[near];
            SplicedBridge_s bridge = std::abs(way) < PointTolerance ? SplicedBridge_s() : SplicedBridgeFrom(one, near, way);
            if (bridge.lengths.size() < 2 || isFree(bridge.end)) continue;
            for (auto& [length, own] : bridge.lengths) {
                length.shift = &bays;
                splicedBridges.emplace_back(length, own);
                if (!reaches.contains(length.id)) {
                    besideOthers.emplace_back(std::move(length), std::move(own));
                    continue;
                }
                byPoint[length.id] = std::move(own);
                fixed.insert(length.id);
                onRamps.insert(length.id);
            }
        }
    }

    // Whichever house it belongs to. Level beams across a bridge turn with its slope.
    void keepOnBridges() {
        Bridges_c bridges;
        std::unordered_set<int> known = onRamps;
        for (const auto& [one, own] : besideOthers) known.insert(one.id);
        for (const auto& [one, own] : splicedBridges) bridges.Add(one, own);
        for (const Reach_s& one : others.IsAlone() ? std::vector<Reach_s>() : all)
            if (leadsToOther(one)) {
                bridges.Add(one, waysTaken(one));
                known.insert(one.id);
            }
        const auto isOutside = [this](std::vector<Vector_c> points) {
            if (!points.empty()) points.push_back((points.front() + points[points.size() / 2]) / 2);  // of a pipe from wall to wall
            return std::ranges::any_of(points, [this](const Vector_c& p) { return others.StandOutside({p}, area.plan); });
        };
        for (const int id : bridges.PartsAround()) {
            const auto own = reaches.find(id);
            if (known.contains(id) || placed.contains(id) || ramps.Parts().contains(id)) continue;
            if (own != reaches.end() && (stairs.IsStep(id) || stairs.IsAlongFlight(*own->second))) continue;
            Reach_s one{id, PointsThatLie(id), 0, 0, &bays};
            const std::vector<double> ways = isOutside(one.points) ? bridges.WaysOf(one.points) : std::vector<double>();
            if (ways.empty() || isLevelAcross(one, ways)) continue;
            if (own == reaches.end()) {
                besideOthers.emplace_back(std::move(one), ways);
                continue;
            }
            byPoint[id] = ways;
            fixed.insert(id);
            onRamps.insert(id);
        }
    }

    static bool isLevelAcross(const Reach_s& bar, const std::vector<double>& ways) {
        return bar.points.size() == 2 && std::abs(bar.points[0].z - bar.points[1].z) < PointTolerance &&
               std::abs(ways[0] - ways[1]) < PointTolerance;
    }

    // A bridge to another house, by which one of its ends is held
    bool leadsToOther(const Reach_s& one) const {
        if (one.points.size() != 2 || typeOf(one.id) != DB_PART) return false;
        const auto isSame = [](double a, double b) { return std::abs(a - b) < PointTolerance; };
        return !std::ranges::equal(waysOfPoints(one), waysTaken(one), isSame);
    }

    // An end that another grid holds stays there.
    std::vector<double> waysTaken(const Reach_s& one) const {
        std::vector<double> own = waysOfPoints(one);
        for (size_t i = 0; i < own.size(); ++i) own[i] = Dot(taken(one, one.points[i], direction * own[i]) - one.points[i], direction);
        return own;
    }

    // A raked floor is one piece: what lies level on a sloping girder that goes up as a whole does so, too, and what lies on that. Steps
    // along one that gets steeper or flatter go up or down as it does under them.
    void raiseWithRakers() {
        Ids_t carrying;
        std::unordered_map<int, Slope_s> rakers;
        for (const Reach_s& one : all) {
            PartAxes_s axes;
            const BayShift_c::Ends_s by = wayOf(one.id);
            if (one.high - one.low < PointTolerance || (isShifted(by) && by.low < PointTolerance) || !isStraight(one, axes)) continue;
            constexpr double steepest = 0.6;
            if (std::abs(axes.frame.x.z) > steepest || IsOfBracing(one.id) || stairs.IsAlongFlight(one)) continue;
            const std::vector<double> own = waysOfPoints(one);
            rakers.emplace(one.id, Slope_s{.a = one.points[0],
                                           .b = one.points[1],
                                           .newA = one.points[0] + direction * own[0],
                                           .newB = one.points[1] + direction * own[1],
                                           .height = axes.height,
                                           .middle = middleOf(axes)});
            carrying.push_back(one.id);
        }
        for (size_t i = 0; i < carrying.size(); ++i) {
            const BayShift_c::Ends_s whole = wayOf(carrying[i]);
            const auto raker = rakers.find(carrying[i]);
            const geometry::Extrema_c under = BoxOf(carrying[i]);
            geometry::Extrema_c near = under;
            near.Grow(besideRaker);
            for (const int id : Model_i::Get()->ObjectsInBox(near)) {
                const auto one = reaches.find(id);
                if (one == reaches.end() || fixed.contains(id) || one->second->high - one->second->low > PointTolerance) continue;
                const geometry::Extrema_c box = BoxOf(id);
                const double top = raker == rakers.end() ? under.max.z : topOf(raker->second, box);
                if (stairs.IsStep(id) || !isShifted(wayOf(id)) || std::abs(box.min.z - top) > besideRaker) continue;
                const bool isTurning = !isShifted(whole);
                if (isTurning && !isAlong(raker->second, *one->second)) continue;  // purlins lie on it otherwise
                const double by = isTurning ? topAfter(raker->second, box) - top : whole.low;
                if (isTurning) placed.insert(id);
                if (std::abs(wayOf(id).low - by) < PointTolerance) continue;
                ways.at(id) = {by, by};
                byPoint.erase(id);
                fixed.insert(id);
                carrying.push_back(id);
            }
        }
    }
    static constexpr double besideRaker = 20;
    static bool isAlong(const Slope_s& raker, const Reach_s& step) {
        const Vector_c along = raker.b - raker.a;
        if (step.points.size() != 2) return false;
        const Vector_c run = step.points[1] - step.points[0];
        return std::abs(along.x * run.y - along.y * run.x) < 0.01 * std::hypot(along.x, along.y) * geometry::Length(run);
    }
    static double topAfter(Slope_s raker, const geometry::Extrema_c& over) {
        const double before = flatnessOf(raker);
        raker.a = raker.newA;
        raker.b = raker.newB;
        raker.middle.z *= flatnessOf(raker) / before;
        return topOf(raker, over);
    }
    static double flatnessOf(const Slope_s& raker) {
        return std::hypot(raker.b.x - raker.a.x, raker.b.y - raker.a.y) / Distance(raker.a, raker.b);
    }
    static double topOf(const Slope_s& raker, const geometry::Extrema_c& over) {  // where it is highest under that
        const Vector_c along = raker.b - raker.a;
        double top = std::min(raker.a.z, raker.b.z);
        for (const double x : {over.min.x, over.max.x})
            for (const double y : {over.min.y, over.max.y}) {
                const double at = ((x - raker.a.x) * along.x + (y - raker.a.y) * along.y) / (along.x * along.x + along.y * along.y);
                top = std::max(top, std::lerp(raker.a.z, raker.b.z, std::clamp(at, 0.0, 1.0)));
            }
        const double flatness = flatnessOf(raker);
        return top + (raker.middle.z / flatness + raker.height / 2) / flatness;
    }

    // In another storey plates at the ends of a column stay there, and what is fastened to a part that goes up does so, too.
    BayShift_c::Ends_s wayOf(int id) const {
        const db_part_s* part = isUpright ? read<db_part_s>(id) : nullptr;
        const db_assembly_s* assembly = part ? read<db_assembly_s>(part->assembly) : nullptr;
        const auto main = assembly && !byPoint.contains(id) ? ways.find(assembly->mainObject) : ways.end();
        if (main == ways.end() || main->first == id) return ways.at(id);
        const Reach_s &own = *reaches.at(id), &column = *reaches.at(main->first);
        if (isShifted(main->second)) return own.shift->IsOnLine(own.high, PointTolerance) ? ways.at(id) : main->second;
        constexpr double thick = 60;
        const auto isAt = [&own](double end) { return own.low > end - thick && own.high < end + thick; };
        const double by = isAt(column.low) ? main->second.low : main->second.high;
        return isAt(column.low) || isAt(column.high) ? BayShift_c::Ends_s{by, by} : ways.at(id);
    }

    static double wayAt(const Reach_s& one, const BayShift_c::Ends_s& by, double at) {
        const bool isLow = isShifted(by) || at<one.low + PointTolerance, isHigh = at> one.high - PointTolerance;
        return isLow ? by.low : isHigh ? by.high : one.shift->At(at);
    }

    std::vector<double> waysOfPoints(const Reach_s& one) const {
        if (const auto own = byPoint.find(one.id); own != byPoint.end()) return own->second;
        if (const auto own = onStairs.find(one.id); own != onStairs.end() && fixed.contains(one.id)) return own->second;
        std::vector<double> own;
        for (const Vector_c& p : one.points) own.push_back(wayAt(one, wayOf(one.id), Dot(p, direction)));
        return own;
    }

    void raiseRamps() {
        ramps.Raise([this](const Reach_s& one) { return waysOfPoints(one); });
        placed.insert(ramps.Parts().begin(), ramps.Parts().end());
        for (const int id : isUpright ? ramps.Parts() : std::unordered_set<int>()) {  // they turn from where they are
            ways.at(id) = {};
            byPoint.erase(id);
            onStairs.erase(id);
        }
    }

    void keepCuts() {
        const auto wayOfPart = [this](int id) -> std::optional<BayShift_c::Ends_s> {
            const bool isSkewed = byPoint.contains(id) || onStairs.contains(id) || ramps.Parts().contains(id);
            return isSkewed ? std::nullopt : std::optional(wayOf(id));
        };
        for (const int id : KeepCuts(ways, all, direction, wayOfPart)) {
            byPoint.erase(id);
            onStairs.erase(id);
        }
    }

    std::unordered_set<int> ofStairs() const {
        std::unordered_set<int> found = ramps.Parts();
        for (const Reach_s& one : all)
            if (stairs.IsStep(one.id) || stairs.IsAlongFlight(one)) found.insert(one.id);
        return found;
    }

    // Of what goes back to where it was.
    void recallWays() {
        std::erase_if(onStairs, [this](const auto& one) { return !fixed.contains(one.first); });
        byPoint.merge(onStairs);
        for (const Reach_s& one : all) {
            const auto former = back.find(one.id);
            if (former == back.end() || former->second.points.size() != one.points.size() || ramps.Parts().contains(one.id)) continue;
            std::vector<double> own;
            for (size_t i = 0; i < one.points.size(); ++i) own.push_back(Dot(former->second.points[i] - one.points[i], direction));
            ways.at(one.id) = endsOf(one, own, direction);
            byPoint.erase(one.id);
            if (std::ranges::max(own) - std::ranges::min(own) > PointTolerance) byPoint.emplace(one.id, std::move(own));
        }
        for (const Reach_s& one : all)
            if (const auto own = byPoint.find(one.id); own != byPoint.end()) places.emplace(one.id, stairs.PointsOf(one, own->second));
    }

    Vector_c taken(const Reach_s& one, const Vector_c& p, const Vector_c& by) const {
        const bool isOpening = typeOf(one.id) == DB_ANTIMATERIAL;  // it keeps its size whatever line its edge meets
        return staysLevel(one) || isOpening || onRamps.contains(one.id) ? p + by : others.Place(p, by, one.points, area.plan);
    }

    Vector_c placeOf(const Reach_s& one, const BayShift_c::Ends_s& by, const Vector_c& p) const {
        const auto own = byPoint.find(one.id);
        if (own == byPoint.end()) return taken(one, p, direction * wayAt(one, by, Dot(p, direction)));
        const std::vector<Vector_c>& there = places.at(one.id);
        const size_t which = size_t(std::ranges::find(one.points, p) - one.points.begin());
        const Vector_c crown = direction * ((own->second.front() + own->second.back()) / 2);  // of an arc
        return taken(one, p, which < there.size() ? there[which] - p : crown);
    }

    bool goesAside(const Reach_s& one) const {  // one of its ends, as at the corner of a railing
        const auto found = places.find(one.id);
        for (size_t i = 0; found != places.end() && i < one.points.size(); ++i) {
            const Vector_c by = found->second[i] - one.points[i];
            if (Distance(by, direction * Dot(by, direction)) > PointTolerance) return true;
        }
        return false;
    }

    // What keeps its shape, in groups that go equally far: what joins two of them moves with both. The rest waits.
    void moveWhole() {
        std::map<double, Ids_t> whole;  // by their way
        AlikeMeasures_c alike(0.05);
        moved = ramps.Parts();
        for (const Reach_s& one : all) {
            const BayShift_c::Ends_s by = wayOf(one.id);
            if (moving.contains(one.id) || (isShifted(by) && std::abs(by.low) < PointTolerance && !goesAside(one))) continue;
            moved.insert(one.id);
            const auto goesAlong = [&, way = direction * by.low](const Vector_c& p) {
                return Distance(taken(one, p, way), p + way) < 1e-6;
            };
            // The bars of a wall that grows, too, follow once for both.
            if (isShifted(by) && !grown.contains(one.id) && canMoveWhole(one.id, moving) && !goesAside(one) &&
                std::ranges::all_of(one.points, goesAlong))
                whole[alike(by.low)].push_back(one.id);
            else
                reshaped.emplace_back(one, by);
        }
        std::unordered_map<int, const Reshaped_t*> reshapedById;
        for (const Reshaped_t& one : reshaped) reshapedById.emplace(one.first.id, &one);
        size_t left = 0;
        for (const auto& [way, ids] : whole) left += ids.size();
        for (auto& [way, ids] : whole) {
            const cnclShare_c ofGroup(100. * double(ids.size()) / double(left));
            left -= ids.size();
            const Ids_t bolts = boltsToLonger(ids, reshapedById);
            ids.insert(ids.end(), bolts.begin(), bolts.end());
            const geometry::SystemScope global{geoTransformation_t()};
            Model_i::Get()->MoveObjects(ids, direction * way);
        }
    }

    Ids_t bentOrStaying() const {
        Ids_t found;
        for (const auto& [one, by] : reshaped) found.push_back(one.id);
        for (const Reach_s& one : all)
            if (!moved.contains(one.id)) found.push_back(one.id);
        return found;
    }

    void reshape() {
        for (const auto& [one, by] : reshaped) {
            if (PointsThatLie(one.id) != one.points) continue;  // it went along
            dragPoints(
                one.id, [&](const Vector_c& p) { return placeOf(one, by, p); }, moving);
        }
        for (const auto& [one, own] : besideOthers) {
            std::vector<Vector_c> to = one.points;
            for (size_t i = 0; i < to.size(); ++i) to[i] += direction * own[i];
            dragPoints(
                one.id, [&](const Vector_c& p) { return placeLike(p, one.points, to); }, moving);
            placed.insert(one.id);
        }
        for (const auto& [id, profile] : grown) {
            if (productmodel::RefuseLocked(id) || RefuseReshaping(id)) continue;
            db_part_s wall = *read<db_part_s>(id);
            wall.profile = profile;
            moved.insert(id);
            Update(wall);
        }
    }

    std::vector<Slope_s> slopesOfReshaped() const {
        std::vector<Slope_s> slopes;
        for (const auto& [one, by] : reshaped)
            if (const std::optional<Slope_s> slope = slopeOf(one)) slopes.push_back(*slope);
        for (const auto& [length, own] : splicedBridges) {
            const std::optional<Slope_s> slope = slopeOf(length);
            if (!slope) continue;
            std::erase_if(slopes, [&](const Slope_s& known) { return known.id == length.id; });
            slopes.push_back(*slope);
            slopes.back().isOfBridge = true;
        }
        return slopes;
    }

    void followSlopes(std::vector<Slope_s> slopes, const std::unordered_set<int>& webs) {
        if (slopes.empty() && isUpright) return;
        for (const Reach_s& one : all)
            if (isHeldOnLevel(one)) placed.insert(one.id);
        // On its own level, under what was level and reaches elsewhere, or what ends on it
        const auto stands = [this](const Reach_s& one, const Slope_s& slope) {
            const bool isUnder = isUpright && one.high < std::lerp(slope.a.z, slope.b.z, shareAlong(slope, one.points[0])) - PointTolerance;
            return isUnder && !one.shift->IsBetween(one.low) && (std::abs(slope.x.z) < 1e-6 || isGirderOfLevel(one));
        };
        std::unordered_set<int> turned;
        if (!slopes.empty()) turned = turnWithSlopes(slopes, all, placed, stands);
        std::vector<Reach_s> carried;
        if (!slopes.empty() && isUpright) {
            carried = carriedByOthers(slopes, reaches, !others.IsAlone());
            for (Reach_s& one : carried) one.shift = &bays;
            turned.merge(turnWithSlopes(slopes, carried, placed, stands));
        }
        if (isUpright)
            stayAtLeaning(slopes, reaches, placed);
        else
            std::ranges::move(otherSlopes(slopes, all, direction, stairs), std::back_inserter(slopes));
        constexpr double steepest = 0.6;  // of rafters and chords; stairs carry nothing else
        std::erase_if(slopes, [this](const Slope_s& slope) {
            const bool isFlight = reaches.contains(slope.id) && stairs.IsAlongFlight(*reaches.at(slope.id));
            return std::abs(slope.x.z) > steepest || std::abs(slope.x.z) < 1e-6 || isFlight;
        });
        if (slopes.empty()) return;
        for (Slope_s& slope : slopes) slope.isWeb = webs.contains(slope.id);
        std::vector<const Reach_s*> rest;
        for (const Reach_s& one : all)
            if (!placed.contains(one.id) && !turned.contains(one.id) && !byPoint.contains(one.id) && !isGirderOfLevel(one))
                rest.push_back(&one);
        for (const Reach_s& one : carried)
            if (!placed.contains(one.id) && !turned.contains(one.id) && one.high - one.low < PointTolerance) rest.push_back(&one);
        AtSlopes_c(std::move(slopes), placed).Keep(rest);
        if (!isUpright) stayAtLegs();
    }

    // Of trestles, which get shorter or longer with what they carry, and lean otherwise then
    void stayAtLegs() {
        std::vector<Slope_s> legs;
        for (const Reach_s& one : all)
            if (one.high - one.low < PointTolerance && !IsOfBracing(one.id))
                if (const std::optional<Slope_s> leg = slopeOf(one)) legs.push_back(*leg);
        stayAtLeaning(legs, reaches, placed, true);
    }

    // Between posts that go on above it, with its line, top or underside on a level: what slopes there passes beside it, as the diagonals
    // of a rack do.
    bool isHeldOnLevel(const Reach_s& one) const {
        const Vector_c up{0, 0, 1};
        const std::optional<Member_s> beam = MemberOf(one);
        if (!beam || std::abs(beam->axes.frame.x.z) > 1e-6) return false;
        const double line = one.points[0].z, middle = line + middleOf(beam->axes).z, half = beam->HalfDepth(up);
        const auto isLevel = [this](double z) {
            return std::ranges::any_of(area.plan.at[2], [z](double level) { return std::abs(level - z) < PointTolerance; });
        };
        if (!isLevel(line) && !isLevel(middle - half) && !isLevel(middle + half)) return false;
        return std::ranges::all_of(PointsThatLie(one.id), [&](const Vector_c& end) {
            constexpr double goingOn = 100;
            return std::ranges::any_of(MembersAt(end, reaches, one.id), [&](const Member_s& post) {
                return post.IsAlong(up) && std::max(post.axes.frame.start.z, post.axes.frame.end.z) > end.z + half + goingOn;
            });
        });
    }

    static double shareAlong(const Slope_s& slope, const Vector_c& p) { return Dot(p - slope.a, slope.x) / Distance(slope.a, slope.b); }

    // From column to column, so that it goes with its floor, though a ramp ends beside it.
    bool isGirderOfLevel(const Reach_s& one) const {
        if (!isUpright || one.points.size() != 2 || one.high - one.low > PointTolerance || !one.shift->IsOnLine(one.low, PointTolerance))
            return false;
        return std::ranges::all_of(PointsThatLie(one.id), [&](const Vector_c& end) {  // where they are by now, lower or higher
            return std::ranges::any_of(MembersAt(end, reaches, one.id), [this](const Member_s& other) { return other.IsAlong(direction); });
        });
    }

    // Whatever the slopes did to it
    void bringBack() {
        for (const auto& [id, former] : back) {
            const std::vector<Vector_c> now = PointsThatLie(id);
            std::vector<Vector_c> points = former.points;
            if (now.size() != points.size()) continue;
            for (size_t i = 0; former.isRaised && !isUpright && i < now.size(); ++i) points[i].z = now[i].z;
            if (std::ranges::equal(now, points, isSamePlace)) continue;
            dragPoints(
                id, [&](const Vector_c& p) { return placeLike(p, now, points); }, moving);
        }
    }

    const BayShift_c& bays;
    const Vector_c direction;
    const GridArea_s& area;
    const TypedLines_s& typed;
    const std::unordered_set<int>& moving;
    const bool isUpright = std::abs(direction.z) > 1 - 1e-9;
    const FormerPlaces_t back;
    const OtherGrids_c others{area.grid, area.plan};
    std::optional<TrialPlaces_c> asBefore;
    std::vector<Reach_s> all;
    Ids_t parts;
    std::deque<BayShift_c> shifts;
    SquareRamps_c ramps;
    Stairs_c stairs;
    std::unordered_map<int, const Reach_s*> reaches;
    Ways_t ways;
    std::unordered_map<int, std::vector<double>> onStairs, byPoint;  // ways of each point
    std::unordered_map<int, std::vector<Vector_c>> places;           // of these points then
    std::map<int, std::string> grown;                                // walls, with their new profiles
    std::unordered_set<int> fixed;                                   // they know their way
    std::unordered_set<int> placed = moving;                         // by others
    std::vector<Reshaped_t> reshaped;
    std::unordered_set<int> moved;
    // Railings on ramps and parts of bridges; and on the side of another house, with the ways of their points
    std::unordered_set<int> onRamps;
    std::vector<std::pair<Reach_s, std::vector<double>>> besideOthers, splicedBridges;
};

}  // namespace

std::unordered_set<int> DragBays(const BayShift_c& bays, const Vector_c& direction, const GridArea_s& area, const TypedLines_s& typed,
                                 const std::unordered_set<int>& moving, const Ahead_s& ahead) {
    return AlongAxis_c(bays, direction, area, typed, moving, ahead).Drag();
}

void Drag(const std::vector<std::shared_ptr<const store::Record_s>>& before, const std::unordered_set<int>& moving,
          const geometry::Extrema_c& formerArea) {
    std::vector<Slides_c> steps;
    std::vector<std::pair<int, Slide_s>> slides;
    for (const std::shared_ptr<const store::Record_s>& magnet : before) {
        const Slide_s slide{magnetOf(*magnet, formerArea), magnetOf(*find(magnet->id)->record)};
        if (slide.IsAlongItself()) continue;
        slides.emplace_back(magnet->id, slide);
        if (!slide.from.on) continue;
        const auto step = std::ranges::find_if(steps, [&](const Slides_c& one) { return one.TakesToo(slide); });
        if (step == steps.end())
            steps.emplace_back(std::vector{slide});
        else
            step->Add(slide);
    }
    for (Slides_c& step : steps) step.Find(moving);
    // Where lines of both directions move, what lies on their crossings goes first with the one and then with the other.
    for (size_t i = 0; i < steps.size(); ++i) {
        if (i) Settle();
        steps[i].Drag(moving);
    }
    for (const auto& [id, slide] : slides) dragBound(id, slide, moving);
}

}  // namespace model::objects
