/*
 * Finds the parts that stand in a grid and moves them with it. StandingIn searches the box made by
 * AreaOf, follows what sticks out to the parts that it touches, and leaves out what belongs to
 * other grids. HeldElsewhere and MoveWithGrid take such a list and judge each part alike through
 * WithGrid_c: it goes whole, is reshaped point by point, or stays. The list has to be made before
 * anything moves, as it is read from the present places.
 */
#include "corpa/objects/parts_of_grids.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <ranges>
#include <set>
#include <tuple>
#include <utility>

#include "corpa/members/axes.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/objects/straight_member.h"
#include "geometry/current_system.h"
#include "geometry/polygons.h"

using geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

// The lines must be sorted by axis, or equal_range finds the wrong ones. A grid without lines
// along one of the two axes bounds nothing, so the answer is false.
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
        // Each pass cuts the side down to its share between two edges of the box. A side from x =
        // -5 to 15 over a box from 0 to 10 keeps 0.25 to 0.75, so they meet; once from exceeds to,
        // nothing is left.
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
    // No side meets the box, but the outline may enclose it whole; then its middle lies inside.
    return geometry::IsInPlan((box.min + box.max) / 2, outline);
}

// Where concrete may carry a column, or the ends of a beam, with a plate and grout between them
std::vector<geometry::Extrema_c> bedsUnder(int id, const geometry::Extrema_c& box) {
    constexpr double mostGrout = 100;
    const std::vector<Vector_c> ends = PointsThatLie(id);
    if (ends.size() != 2) return {};
    // An upright part may be borne anywhere under its footprint, up to 100 below. The caller has
    // already searched the box itself.
    if (std::hypot(ends[0].x - ends[1].x, ends[0].y - ends[1].y) < PointTolerance)
        return {{{box.min.x, box.min.y, box.min.z - mostGrout}, {box.max.x, box.max.y, box.min.z}}};
    const db_part_s* const part = read<db_part_s>(id);
    std::vector<geometry::Extrema_c> beds;
    PartAxes_s axes;
    if (!part || !PlacePart(*part, axes)) return {};
    // A beam is borne at its ends, so each bed is just a line down from the underside there.
    for (const Vector_c& end : {axes.frame.start, axes.frame.end}) {
        const double underside = end.z - HalfDepth(axes, {0, 0, 1});
        beds.push_back({{end.x, end.y, underside - mostGrout}, {end.x, end.y, underside}});
    }
    return beds;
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
    // Dropping one can leave another hanging on it, so this repeats until nothing falls out: if a
    // seat touches a stand, and the stand a column that isn't loose, the stand goes and then the
    // seat.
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
        OtherGrids_c::Votes_t votes;
        OtherGrids_c::Gaps_s gaps;
        // By index, as the group grows on the way: each part brings in the outside ones within
        // Joint of it, even those that the search had not found.
        for (size_t i = 0; i < group.size(); ++i) {
            const std::vector<Vector_c> points = PointsThatLie(group[i]);
            others.Vote(votes, points, area.plan);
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
        // At 200 from this grid and 900 from the other, the difference of 700 decides; at 200 and
        // 600 the votes do.
        const bool isClear = std::abs(gaps.own - gaps.other) > clearly;
        if (isClear ? gaps.own < gaps.other : others.HasMost(votes)) own.insert(own.end(), group.begin(), group.end());
    }
    // First all that were grouped go out, then the groups that were won come in whole. The other
    // way round they would be erased again.
    std::erase_if(standing, [&](int id) { return known.contains(id); });
    standing.insert(standing.end(), own.begin(), own.end());
}

}  // namespace

GridArea_s AreaOf(const db_grid_s& grid, const std::vector<GridLine_s>& lines) {
    GridArea_s area{grid.id, grid.frame, {}, PlanOf(grid, lines)};
    for (const GridLine_s& line : lines)
        for (const Vector_c& p : {line.a, line.b}) area.box.Add(area.Of(p));
    // So that what stands just outside the outermost lines is found, too.
    area.box.Grow(grid.magneticExtension + 1);
    return area;
}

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
    // In the first run a part must itself overlap the area. Later runs start from a part already
    // taken, so lying in its box or bed is enough, unless isOfOthers claims it.
    const auto search = [&](const geometry::Extrema_c& box, bool isOutside, bool isFoundation = false) {
        for (const int there : Model_i::Get()->ObjectsInBox(box)) {
            const int id = BearerOf(there);
            if (!id || known.contains(id) || (isFoundation && !Model_i::Get()->IsConcrete(id))) continue;
            const std::vector<Vector_c> points = PointsThatLie(id);
            geometry::Extrema_c reach;
            std::vector<Vector_c> outline;
            for (const Vector_c& p : points) reach.Add(outline.emplace_back(area.Of(p)));
            if (points.empty() || (!isOutside && !own.Overlaps(reach)) || (isOutside && isOfOthers(points))) continue;
            // The box of a slanting part may overlap the area though the part doesn't. Where there
            // are other grids, its outline has to meet the area.
            if (!isOutside && !others.empty() && !isOver(own, outline)) continue;
            if (otherGrids.HaveWithin(id) || otherGrids.HoldAll(points, area.plan)) continue;
            // Noted only when taken: what the first run turned down can still come in by touching
            // a part that reaches out.
            known.insert(id);
            standing.push_back(id);
            if (!own.Contains(reach.min) || !own.Contains(reach.max)) reachingOut.push_back(id);
        }
    };
    search(geometry::TransformBox(toGlobal, own), false);
    // search adds to this list while it is gone through, so the loop passes from part to part
    // until none reach out any more. Iterators would not survive that.
    for (size_t i = 0; i < reachingOut.size(); ++i) {
        geometry::Extrema_c box;
        if (!Model_i::Get()->GetExtrema(reachingOut[i], GlobalBox, box)) continue;
        box.Grow(1);
        search(box, true);
        for (const geometry::Extrema_c& bed : bedsUnder(reachingOut[i], box)) search(bed, true, true);
    }
    for (const int id : looseBeside(reachingOut, known)) {
        const std::vector<Vector_c> points = PointsThatLie(id);
        if (!isOfOthers(points) && !otherGrids.HaveWithin(id) && !otherGrids.HoldAll(points, area.plan)) standing.push_back(id);
    }
    keepOutsideWhole(standing, area, otherGrids);
    return standing;
}

std::vector<Reach_s> ReachesIn(const GridArea_s& area, const Vector_c& direction) {
    std::vector<Reach_s> all;
    for (const int id : StandingIn(area)) {
        std::vector<Vector_c> points = PointsThatLie(id);
        // minmax needs at least one point. It gives numbers here, not references, so the points
        // can be moved away afterwards.
        const auto [low, high] = std::ranges::minmax(points | std::views::transform([&](const Vector_c& p) { return Dot(p, direction); }));
        all.push_back({id, std::move(points), low, high});
    }
    return all;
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
        // When lifted, upright walls and parts with more than two points are not reshaped: they go
        // whole or, if the grid moves straight up or down, may stay.
        const bool staysLevel = isLifted && (points.size() > 2 || IsUprightWall(id, {0, 0, 1}));
        if (isUpright && others.KeepLevelOf(points, staysLevel, area.plan, levels)) return Staying;
        // If Place moves only one end of a beam by the full way, the beam goes by its points; if
        // both, it goes whole. So does a part without points.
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
    // Only a reference: the area must outlive this object.
    const GridArea_s& area;
    const BayShift_c levels;
};

}  // namespace

// Parts that would be reshaped count as held, not only those that stay. Ask before the move, as
// their points are read anew.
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
    // All points are read before anything moves: Place needs the old ones, and the check at the
    // end compares with them to see what MoveObjects has carried along.
    for (const int id : standing) {
        std::vector<Vector_c> points = PointsThatLie(id);
        const Going_e going = grid.Of(id, points);
        if (going == Whole) whole.push_back(id);
        if (going == ByItsPoints) reshaped.emplace_back(id, std::move(points));
    }
    // Holds until the function returns, so MoveObjects and DragPoints both run under it.
    const geometry::SystemScope global{geoTransformation_t()};
    Model_i::Get()->MoveObjects(whole, by);
    for (const auto& [id, points] : reshaped) {
        const auto placeOf = [&](const Vector_c& p) { return grid.Place(p, points); };
        if (PointsThatLie(id) == points) DragPoints(id, placeOf, moving);  // else it went along
    }
}

}  // namespace model::objects
