/*
 * Finds rooms among concrete walls and tells for the objects within one how far the whole room
 * moves, so that it isn't stretched. wallOf picks the walls and lays them out in plan along
 * `direction`, roomsOf groups those that meet, and WaysOfShafts asks the shift for one way per
 * room and gives it to what stands inside. Rooms exist only in the coordinates of inPlan, so
 * points must go through it before they are compared with one.
 */
#include "corpa/objects/shafts.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "geometry/segments.h"

using geometry::Dot;

namespace model::objects {

namespace {

struct Wall_s {
    std::vector<Vector_c> line;  // in plan: x runs along the axis of the grid
    double thickness = 0;
    geometry::Extrema_c around;
    bool isAlong = false, isAcross = false;  // the axis of the grid
};

// Turns the plan so that x runs along `direction`, which must have unit length for distances to
// hold. Height is dropped.
Vector_c inPlan(const Vector_c& p, const Vector_c& direction) { return {Dot(p, direction), direction.x * p.y - direction.y * p.x, 0}; }

std::optional<Wall_s> wallOf(const Reach_s& one, const Vector_c& direction) {
    constexpr double lowest = 1200;
    const db_part_s* const part = typeOf(one.id) == DB_PART ? read<db_part_s>(one.id) : nullptr;
    PartAxes_s axes;
    if (!part || !isConcretePart(*part) || isPlate(*part) || isItem(*part) || !PlacePart(*part, axes)) return std::nullopt;
    const bool isUpright = std::abs(axes.frame.y.z) > 0.99;
    const double height = isUpright ? axes.height : axes.width, thickness = isUpright ? axes.width : axes.height;
    // The axis must be level, and the height at least 1200 and three times the thickness: a wall
    // of 200 needs 1200, one of 500 needs 1500.
    if (std::abs(axes.frame.x.z) > 0.01 || height < std::max(lowest, 3 * thickness)) return std::nullopt;
    Wall_s wall{.line = {}, .thickness = thickness, .around = {}};
    for (const Vector_c& p : one.points) wall.line.push_back(inPlan(p, direction));
    for (size_t i = 1; i < wall.line.size(); ++i) {
        const Vector_c way = wall.line[i] - wall.line[i - 1];
        (std::abs(way.x) > std::abs(way.y) ? wall.isAlong : wall.isAcross) = true;
    }
    for (const Vector_c& p : wall.line) wall.around.Add(p);
    wall.around.Grow(thickness);
    return wall;
}

double distanceTo(const std::vector<Vector_c>& line, const Vector_c& p) {
    double least = geometry::Extrema_c::big;
    for (size_t i = 1; i < line.size(); ++i) least = std::min(least, geometry::DistanceToSegment(p, line[i - 1], line[i]));
    return least;
}

bool meet(const Wall_s& a, const Wall_s& b) {  // lines may lie in the middle of their walls or on a side
    // An end closer to the other line than both thicknesses together is enough, so 500 for walls
    // of 200 and 300. Walls that cross with no end nearby don't meet.
    const double near = a.thickness + b.thickness;
    const auto endsAt = [near](const Wall_s& one, const Wall_s& other) {
        return distanceTo(other.line, one.line.front()) < near || distanceTo(other.line, one.line.back()) < near;
    };
    return endsAt(a, b) || endsAt(b, a);
}

struct Room_s {
    geometry::Extrema_c around;
    int walls = 0;
    bool hasAlong = false, hasAcross = false;
};

std::vector<Room_s> roomsOf(std::vector<Wall_s> walls) {
    std::ranges::sort(walls, {}, [](const Wall_s& wall) { return wall.around.min.x; });
    std::vector<size_t> next(walls.size());  // towards the first one of its room
    std::iota(next.begin(), next.end(), size_t(0));
    // Shortens the chain while it walks along it, so that later calls take fewer steps.
    const auto firstOf = [&next](size_t i) {
        while (next[i] != i) i = next[i] = next[next[i]];
        return i;
    };
    // The order by min.x lets the inner loop stop at the first wall that starts beyond the end of
    // this one. meet() comes last, as it measures distances to all stretches.
    for (size_t i = 0; i < walls.size(); ++i)
        for (size_t j = i + 1; j < walls.size() && walls[j].around.min.x <= walls[i].around.max.x; ++j)
            if (walls[i].around.Overlaps(walls[j].around) && firstOf(i) != firstOf(j) && meet(walls[i], walls[j]))
                next[firstOf(j)] = firstOf(i);
    std::unordered_map<size_t, Room_s> rooms;
    for (size_t i = 0; i < walls.size(); ++i) {
        Room_s& room = rooms[firstOf(i)];
        // Counts stretches, not parts: one bent wall with three of them can be a room by itself,
        // if they run both ways.
        room.walls += int(walls[i].line.size()) - 1;
        room.hasAlong |= walls[i].isAlong;
        room.hasAcross |= walls[i].isAcross;
        for (const Vector_c& p : walls[i].line) room.around.Add(p);
    }
    std::vector<Room_s> found;
    for (const auto& [first, room] : rooms)
        if (room.walls > 2 && room.hasAlong && room.hasAcross) found.push_back(room);
    return found;
}

}  // namespace

std::unordered_map<int, double> WaysOfShafts(const std::vector<Reach_s>& all, const Vector_c& direction, const BayShift_c& shift) {
    std::unordered_map<int, double> ways;
    std::vector<Wall_s> walls;
    for (const Reach_s& one : all)
        if (const std::optional<Wall_s> wall = wallOf(one, direction)) walls.push_back(*wall);
    for (Room_s room : roomsOf(std::move(walls))) {
        constexpr double footing = 300;
        const std::optional<double> way = shift.OfWhole(room.around.min.x, room.around.max.x);
        if (!way) continue;
        // Grown only after OfWhole has seen the extent of the walls, so the margin takes in more
        // objects without changing the way.
        room.around.Grow(footing);
        for (const Reach_s& one : all) {
            const bool isInside =
                std::ranges::all_of(one.points, [&](const Vector_c& p) { return room.around.Contains(inPlan(p, direction)); });
            if (isInside && (shift.IsBetween(one.low) || shift.IsBetween(one.high))) ways[one.id] = *way;
        }
    }
    return ways;
}

}  // namespace model::objects
