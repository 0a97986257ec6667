/*
 * Works out how members got from one slope to another, and moves and rolls what lay on them to
 * match. A Slope_s pairs the points a member had before with those the model holds now;
 * SlopeOfTurned and OtherSlopes make them, so the members themselves must have been moved first.
 * TurnWithSlopes asks placeOn for the new place of each part, gathers the parts into rows and only
 * then changes the model. TurnBracing rolls bracing whose ends have moved already, and
 * CarriedByOthers looks in the model for further parts on such slopes.
 */
#include "corpa/objects/turned_slopes.h"

#include <ranges>
#include <utility>

#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/rolled_parts.h"
#include "corpa/objects/straight_member.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

Vector_c MiddleOfSection(const PartAxes_s& axes) { return axes.frame.start - axes.a; }

// `one` holds the points from before, while `axes` is filled from the record as it is now. Use
// `axes` only if the answer is true.
bool IsStraightPart(const Reach_s& one, PartAxes_s& axes) {
    const db_part_s* part = one.points.size() == 2 ? read<db_part_s>(one.id) : nullptr;
    return part && part->contour.empty() && PlacePart(*part, axes);
}

std::optional<Slope_s> SlopeOfTurned(const Reach_s& before) {
    PartAxes_s axes;
    if (!IsStraightPart(before, axes)) return std::nullopt;
    Slope_s slope{.a = before.points[0], .b = before.points[1], .newA = axes.a, .newB = axes.b};
    // Tested before normalising, as the cross product of two nearly equal directions is too short
    // to give an axis. From (1, 0, 0) to (0.8, 0, 0.6) it is (0, -0.6, 0): a turn of asin 0.6,
    // about 36.9 degrees, about (0, -1, 0).
    if (slope.turn < 1e-6) return std::nullopt;
    slope.n = Normalised(slope.n);
    slope.id = before.id;
    slope.height = axes.height;
    slope.middle = MiddleOfSection(axes);
    return slope;
}

std::vector<Slope_s> OtherSlopes(const std::vector<Slope_s>& known, const std::vector<Reach_s>& before, const Vector_c& direction,
                                 const Stairs_c& stairs) {
    std::unordered_set<int> turned;
    for (const Slope_s& slope : known) turned.insert(slope.id);
    std::vector<Slope_s> others;
    for (const Reach_s& one : before) {
        PartAxes_s axes;
        if (turned.contains(one.id) || !IsStraightPart(one, axes)) continue;
        const Vector_c& x = axes.frame.x;
        if (std::abs(x.z) < 1e-6 || std::abs(Dot(x, direction)) < 0.05 || stairs.IsAlongFlight(one)) continue;
        // Here `n` stays the bare cross product, near zero for a member that kept its slope, so it
        // can't serve as an axis.
        others.push_back({.a = one.points[0], .b = one.points[1], .newA = axes.a, .newB = axes.b, .id = one.id, .height = axes.height});
        others.back().isBracing = IsOfBracing(one.id);
        others.back().middle = MiddleOfSection(axes);
    }
    return others;
}

namespace {

// Where a purlin goes that lies on it, or between it and the next, square to its slope. None: it is upright, or lies elsewhere.
std::optional<Vector_c> placeOn(const Slope_s& slope, const Reach_s& before, const PartAxes_s& axes) {
    const auto isAlong = [](const Vector_c& one, const Vector_c& other) { return std::abs(Dot(one, other)) > 1 - 1e-6; };
    // `up` is square to the old slope in the plane in which it turned, so `out` splits into a
    // distance along the member, one above it and one across it.
    const Vector_c up = Cross(slope.n, slope.x), out = before.points[0] - slope.a;
    if (!isAlong(axes.frame.x, slope.n) || !(isAlong(axes.frame.y, up) || isAlong(axes.frame.y, slope.x))) return std::nullopt;
    if (std::abs(axes.frame.x.z) > 0.99) return std::nullopt;  // columns stand as they were drawn
    constexpr double beside = 50;
    const double length = Distance(slope.a, slope.b), along = Dot(out, slope.x), above = Dot(out, up);
    const double from = Dot(out, slope.n), to = Dot(before.points[1] - slope.a, slope.n);
    // With a height of 300 and a purlin of 200 by 80 the middles may be (300 + 200) / 2 + 50 = 300
    // apart.
    const double touching = (slope.height + std::max(axes.height, axes.width)) / 2 + beside;
    const bool wasLevel = std::abs(slope.x.z) < 1e-6, isAtEnd = std::min(along, length - along) < beside;
    if (wasLevel && isAtEnd && std::abs(above) < slope.height / 2) return std::nullopt;  // it carries a bridge that slopes now
    const double between = above + Dot(MiddleOfSection(axes) - slope.middle, up);        // their sections
    if (along < -beside || along > length + beside || std::abs(between) > touching) return std::nullopt;
    if (std::min(from, to) > beside || std::max(from, to) < -beside) return std::nullopt;
    const Vector_c base = slope.newA + Cross(slope.n, slope.newX) * above, level = Normalised(Cross({0, 0, 1}, slope.n));
    const double run = Dot(slope.newX, level);  // on a roof it keeps its place in plan, and only its height follows
    // On a roof the horizontal way is turned into one along the slope: with newX (0.8, 0, 0.6) and
    // a `run` of 0.8, 1600 in plan make 2000 along it and 1200 up. Otherwise the purlin keeps its
    // share of the length: 2000 of 5000 becomes 2200 of 5500.
    const bool isRoof = std::abs(slope.n.z) * slope.turn < 1e-6 && std::abs(run) > 0.1;
    const Vector_c there =
        base + slope.newX * (isRoof ? Dot(axes.a - base, level) / run : along / length * Distance(slope.newA, slope.newB));
    return there + slope.n * Dot(axes.a - there, slope.n);
}

}  // namespace

std::vector<Reach_s> CarriedByOthers(const std::vector<Slope_s>& slopes, const std::unordered_map<int, const Reach_s*>& known,
                                     bool hasOthers) {
    std::vector<Reach_s> carried;
    std::unordered_set<int> found;
    for (const Slope_s& slope : slopes) {
        const auto stays = [](const Vector_c& was, const Vector_c& is) { return Distance(was, is) < PointTolerance; };
        const bool leadsToOther = hasOthers && stays(slope.a, slope.newA) != stays(slope.b, slope.newB);
        // Goes on only with a member that was level or is level now, that moved at just one end
        // while `hasOthers` is set, or that is of a bridge.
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
            // The part must lie on the line of the member, not under it: a quarter of the way from
            // 3000 to 4000 that is 3250, less a tolerance of 1.
            if (low < std::lerp(slope.a.z, slope.b.z, along) - 1) continue;
            one.low = low;
            one.high = high;
            carried.push_back(std::move(one));
        }
    }
    return carried;
}

std::unordered_set<int> TurnWithSlopes(const std::vector<Slope_s>& slopes, const std::vector<Reach_s>& before,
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
        if (moving.contains(one.id) || !IsStraightPart(one, axes) || !CanMoveWhole(one.id, moving)) continue;
        for (const Slope_s& slope : slopes) {
            const std::optional<Vector_c> to = stands(one, slope) ? std::nullopt : placeOn(slope, one, axes);
            if (!to) continue;
            const Vector_c from = axes.a;
            // One row takes parts with the same turn, the same shift and targets on one line along
            // the axis, so that a single move and a single roll serve them all.
            const auto isOnLine = [&](const Row_s& row) {
                return std::abs(row.on.turn - slope.turn) < 1e-9 && geometry::Length(Cross(row.to - *to, slope.n)) < PointTolerance &&
                       Distance(row.to - row.from, *to - from) < PointTolerance;
            };
            const auto row = std::ranges::find_if(rows, isOnLine);
            (row == rows.end() ? rows.emplace_back(slope, from, *to, Ids_t()) : *row).ids.push_back(one.id);
            // The first slope that offers a place wins, so a part joins one row only.
            break;
        }
    }
    std::unordered_set<int> turned;
    const geometry::SystemScope global{geoTransformation_t()};
    for (const Row_s& row : rows) {
        Model_i::Get()->MoveObjects(row.ids, row.to - row.from);
        // Rolls about the new place, so the move has to come first.
        RollParts(row.ids, row.to, row.on.n, row.on.turn);
        turned.insert(row.ids.begin(), row.ids.end());
    }
    return turned;
}

void TurnBracing(const std::vector<Slope_s>& rafters, const std::vector<Reach_s>& before, const std::unordered_set<int>& moving) {
    constexpr double inPlane = 0.01, across = 0.1, beside = 200;
    const auto wayOf = [](const std::vector<Vector_c>& points) { return Normalised(points[1] - points[0]); };
    for (const Reach_s& one : before) {
        PartAxes_s axes;
        if (moving.contains(one.id) || !IsOfBracing(one.id) || IsLocked(one.id) || !IsStraightPart(one, axes)) continue;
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
            // Goes on only if the brace lay in the plane of the slope and still does, runs across
            // the rafter to some degree, and had an end at it.
            if (!isFlat || std::abs(Dot(was, rafter.n)) < across || IsOfBracing(rafter.id) || std::ranges::none_of(one.points, isOn))
                continue;
            const auto angle = [](const Vector_c& x, const Vector_c& from, const Vector_c& to) {
                return std::atan2(Dot(Cross(from, to), x), Dot(from, to));
            };
            const auto outward = [&plane](const Vector_c& x) { return solids::PlacePart({}, x, plane, {}, 0, 0).z; };
            // The angle from the normal of the roof to the side that follows from the brace's `up`
            // is taken before and now, and the difference is rolled back: 90 degrees before and 84
            // now give a roll of 6.
            const double turn = angle(was, up, outward(was)) - angle(is, newUp, outward(is));
            // The sine of the double angle is zero at each quarter turn, so only a section that
            // ends up square to the roof is rolled.
            const bool isSquare = std::abs(std::sin(2 * (angle(is, newUp, axes.frame.z) + turn))) < inPlane;
            if (isSquare && std::abs(std::sin(turn)) > 1e-6) RollParts({one.id}, axes.a, is, turn);
            break;
        }
    }
}

}  // namespace model::objects
