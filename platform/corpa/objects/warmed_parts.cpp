/*
 * Widens or shifts the box of a temperature load when parts that it warmed have changed, so that
 * it goes on warming the same ones. The former points of the parts tell which were warm, and the
 * difference between their outermost points then and now moves the borders. The new box is kept if
 * it holds all the moved parts and warms as many others as before; otherwise the load stays and
 * the parts that have left it are handed back.
 */
#include "corpa/objects/warmed_parts.h"

#include <algorithm>
#include <iterator>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/points_that_lie.h"

using geometry::Extrema_c;

namespace model::objects {

namespace {

using Points_t = std::vector<Vector_c>;

Extrema_c boxOf(const db_load_s& load, const Points_t& points, double beside = 0) {
    const Vector_c reach{load.reach[0] + beside, load.reach[1] + beside, load.reach[2] + beside};
    Extrema_c box;
    for (const Vector_c& p : points)
        for (const double sign : {-1.0, 1.0}) box.Add(p + reach * sign);
    return box;
}

// Judged by the middle between the first and last point; a part with fewer than two is not warm.
bool isWarm(const Extrema_c& box, const Points_t& part) { return part.size() > 1 && box.Contains((part.front() + part.back()) / 2); }

std::vector<int> othersIn(const Extrema_c& box, const FormerPoints_t& former) {  // without what connections have made
    std::vector<int> parts = Model_i::Get()->ObjectsInBox(box);
    std::erase_if(parts,
                  [&](int id) { return typeOf(id) != DB_PART || former.contains(id) || !BearerOf(id) || !isWarm(box, PointsThatLie(id)); });
    return parts;
}

// Each border goes by as much as what the load warms ends elsewhere there.
Points_t stretched(Points_t points, const Extrema_c& then, const Extrema_c& now) {
    // With the last warmed point going from 6000 to 7000, a border at 6200 goes to 7200. Each axis
    // is handled by itself, as either of the two points may be the lower one.
    const Vector_c down = now.min - then.min, up = now.max - then.max;
    for (double Vector_c::*const axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
        const bool isFirstLower = points[0].*axis <= points[1].*axis;
        points[0].*axis += (isFirstLower ? down : up).*axis;
        points[1].*axis += (isFirstLower ? up : down).*axis;
    }
    return points;
}

}  // namespace

Warmed_s FollowWarmedParts(const db_load_s& load, const FormerPoints_t& former) {
    Warmed_s result{load.points, {}};
    // A load on a part, or one not given by two points, keeps its points.
    if (load.part || load.points.size() != 2) return result;
    const Extrema_c box = boxOf(load, load.points);
    Extrema_c then, now;
    Ids_t moved;
    for (const auto& [id, points] : former) {
        if (!isWarm(box, points) || !find(id) || !BearerOf(id)) continue;
        moved.push_back(id);
        for (const Vector_c& p : points) then.Add(p);
        for (const Vector_c& p : PointsThatLie(id)) now.Add(p);
    }
    const auto isLeftBy = [&](const Points_t& of, double beside = 0) {
        return [around = boxOf(load, of, beside)](int id) { return !isWarm(around, PointsThatLie(id)); };
    };
    if (std::ranges::none_of(moved, isLeftBy(load.points))) return result;
    const std::vector<int> others = othersIn(box, former);
    // Unchanged parts count on both sides, so a border moves just where the outermost point of all
    // has moved.
    for (const int id : others)
        for (const Vector_c& p : PointsThatLie(id)) {
            then.Add(p);
            now.Add(p);
        }
    constexpr double halfProfile = 300;
    const Points_t points = stretched(load.points, then, now);
    if (std::ranges::none_of(moved, isLeftBy(points)) && othersIn(boxOf(load, points), former).size() == others.size())
        result.points = points;
    else
        std::ranges::copy_if(moved, std::back_inserter(result.cold), isLeftBy(load.points, halfProfile));
    return result;
}

}  // namespace model::objects
