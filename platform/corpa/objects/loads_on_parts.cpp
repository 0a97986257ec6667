/*
 * Moves loads along with the parts on which they lie. NoteLoaded keeps the former points of
 * changed parts and the ids of loads that were changed themselves; MoveLoadsAlong takes these
 * notes, works out new points for the other loads and edits them together at the end. For one
 * load, Following_c tries its rules in a fixed order, from parts along a line over ends at a
 * corner to whatever lies beneath. Loads that parts have left wait in leftLoads until
 * TakeLeftLoads fetches them. KeepLoadsOnFloors doesn't use the notes but former points from its
 * caller.
 */
#include "corpa/objects/loads_on_parts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/dragged.h"
#include "corpa/objects/load_carriers.h"
#include "corpa/objects/loaded_points.h"
#include "corpa/objects/loads_along_parts.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/warmed_parts.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/store/as.h"
#include "geometry/current_system.h"
#include "geometry/polygons.h"
#include "geometry/segments.h"

using geometry::Distance, geometry::Dot, geometry::Extrema_c;

namespace model::objects {

namespace {

constexpr double Beside = 50;  // of all at a load the nearest decide, and those beside them: others may have been moved before
constexpr std::array Lying{DB_POINT_LOAD, DB_LINE_LOAD, DB_AREA_LOAD, DB_UNIFORM_LOAD};

std::unordered_map<int, Points_t> formerPoints;  // of parts that have changed
std::unordered_set<int> changedLoads;
std::optional<bool> areThereLoads;
bool isOfGrid = false;  // which takes its loads along
std::map<int, Ids_t> leftLoads;

bool hasLoads() {
    // The answer is kept until ForgetLoaded, so a long series of changes asks the store only once.
    if (!areThereLoads)
        areThereLoads =
            !db().Ids(DB_TEMPERATURE_LOAD).empty() || std::ranges::any_of(Lying, [](int type) { return !db().Ids(type).empty(); });
    return *areThereLoads;
}

bool isAt(const Vector_c& corner, const Vector_c& p) {
    // A corner at (0, 0, 3200) is at a beam end at (50, 0, 3000): 50 is below 100 in plan, and 200
    // below 400 in height.
    return Distance(InPlan(corner), InPlan(p)) < AtCorner && std::abs(corner.z - p.z) < UnderLoad;
}

// How the corners of one load go
class Following_c {
public:
    Following_c(const db_load_s& of, std::vector<Carrier_s> around) : load(of), corners(CornersOfLoad(of)), carriers(std::move(around)) {
        for (const Vector_c& corner : corners) middle += corner / static_cast<double>(corners.size());
    }

    // Of all corners, and the parts that have left what lay along them
    WaysAlong_s Ways() const {
        // Only upright areas look for parts along their borders. A floor area goes corner by
        // corner.
        if (corners.size() > 2) return isUpright() ? waysOfWall() : WaysAlong_s{waysOfCorners(), {}};
        const auto along = WaysAlongParts(corners, carriers);
        if (along && !along->ways.empty()) return *along;
        Points_t ways = waysOfCorners();
        const Vector_c out = geometry::Normalised(corners.back() - corners.front());
        for (Vector_c& way : ways)
            if (along && corners.size() > 1) way = out * Dot(way, out);  // its part is still there
        const bool hasStayed = ways == Points_t(corners.size());
        // Torn parts are passed on only if every way is exactly zero. Once the load has moved by
        // the other rules, LeftAt alone tells what it lost.
        return {ways, along && hasStayed ? along->torn : Ids_t()};
    }
    // Parts that ended with the load at this corner, and don't now that it goes by that way
    Ids_t LeftAt(const Vector_c& corner, const Vector_c& way) const {
        constexpr double gap = 400;  // so much shorter a beam may get for its connection
        Ids_t parts;
        for (const End_s& end :
             nearestOf(endsAt(corner), [&](const End_s& any) { return isAlong(any, corner) || carriesUpTo(any, corner); })) {
            // Positive where the part's end went farther outwards than the load. An area counts
            // only this difference along the part, a line or force any difference: an end that
            // goes 1000 outwards while the corner stays gives 1000, well over the gap.
            const double longer = Dot(end.way - way, end.out), away = corners.size() < 3 ? Distance(end.way, way) : std::abs(longer);
            if (away < gap || geometry::Length(end.way) < Same) continue;
            // An end that went beyond the load is no loss if another load of the group lies there,
            // and one that drew back is none if another part now continues it.
            if (longer > 0 ? !isLoadedBeyond(corner, end.way) : !goesOnInLine(corner, end)) parts.push_back(end.of->part);
        }
        return parts;
    }

private:
    struct Gone_s {
        Vector_c from, way;
    };
    struct End_s {
        const Carrier_s* of;
        Vector_c way, out;  // out: of the part, along its axis
        double distance;
        bool isLevel;
    };
    Points_t waysOfCorners() const {
        Points_t ways;
        for (const Vector_c& corner : corners) {
            const Vector_c way = wayOfCorner(corner);
            // One common rise, where there is one, overrides the height of each corner, so that
            // the load stays parallel to its floor.
            ways.push_back({way.x, way.y, rise.value_or(way.z)});
        }
        return ways;
    }
    // A border along a column goes aside with that as a whole.
    WaysAlong_s waysOfWall() const {
        Points_t ways = waysOfCorners();
        for (size_t i = 0; i < corners.size(); ++i) {
            const size_t next = (i + 1) % corners.size();
            const Points_t border{corners[i], corners[next]};
            if (!isSteep(border)) continue;
            const auto along = WaysAlongParts(border, carriers);
            if (!along || along->ways.empty()) continue;
            // One border torn from its column keeps the whole area where it was, rather than
            // letting it warp.
            if (!along->torn.empty()) return {Points_t(corners.size()), along->torn};
            // Only the plan movement comes from the column; the height found for each corner
            // stays. A later steep border that shares a corner overwrites this one.
            ways[i] = {along->ways[0].x, along->ways[0].y, ways[i].z};
            ways[next] = {along->ways[1].x, along->ways[1].y, ways[next].z};
        }
        return {ways, {}};
    }
    Vector_c wayOfCorner(const Vector_c& corner) const {
        const bool isOnLine = corners.size() < 3;
        // The order matters, as the first rule with an answer wins: the whole floor, parts along
        // the line, ends at the corner, and last what lies beneath.
        if (const auto way = isOnLine ? wayOfFloor() : std::nullopt) return *way;
        if (const auto way = wayOfPartsAlong(corner)) return *way;
        const std::optional<Vector_c> way = wayOfEndsAt(corner);
        if (!way) return isOnLine ? Vector_c{0, 0, riseBelow(corner)} : wayOfAllAt(corner);
        // A girder that holds the corner stops it in plan only; it still goes up or down with the
        // ends.
        return isHeld(corner, *way) ? Vector_c{0, 0, way->z} : *way;
    }

    std::vector<End_s> endsAt(const Vector_c& corner) const {
        std::vector<End_s> ends;
        for (const Carrier_s& one : carriers)
            for (size_t i = 0; i < one.then.size(); ++i)
                if (isAt(corner, one.then[i]))
                    ends.push_back({&one, one.WayOf(i), one.OutOf(i), Distance(corner, one.then[i]), one.IsLevel()});
        return ends;
    }

    template <class Counts>
    static std::vector<End_s> nearestOf(std::vector<End_s> ends, Counts counts) {
        // Ends that don't count must go before the nearest is sought, or one of them could set the
        // distance and shut out those that do.
        std::erase_if(ends, [&](const End_s& end) { return !counts(end); });
        if (ends.empty()) return ends;
        const double nearest = std::ranges::min(ends, {}, &End_s::distance).distance;
        std::erase_if(ends, [nearest](const End_s& end) { return end.distance > nearest + Beside; });
        return ends;
    }

    bool carriesUpTo(const End_s& end, const Vector_c& corner) const {  // an area, in which it lies
        // The end points away from the middle of the area and lies within about 17 degrees of its
        // plane.
        return corners.size() > 2 && Dot(end.out, corner - middle) > Same && std::abs(Dot(end.out, geometry::NormalOf(corners))) < 0.3;
    }
    bool isAlong(const End_s& end, const Vector_c& corner) const {  // a line runs along this part, and ends with it
        return corners.size() == 2 && Dot(end.out, geometry::Normalised(corner - middle)) > 0.98;
    }
    static bool goesAlongAxis(const End_s& end) {
        return !end.of->IsPlate() && geometry::Length(end.way) > Same && geometry::Length(geometry::Cross(end.way, end.out)) < Same;
    }
    static bool isOnlyLonger(const End_s& end) {  // or shorter: its other end has stayed
        const Carrier_s& part = *end.of;
        // An end that goes 500 while the length changes from 6000 to 6500 passes, as 500 > 499. A
        // part shifted by 500 as a whole keeps its length and fails.
        return goesAlongAxis(end) &&
               std::abs(Distance(part.now[0], part.now[1]) - Distance(part.then[0], part.then[1])) > geometry::Length(end.way) - Same;
    }
    // Whatever else ends there: wind on a column goes up with its head, though a beam stays where that was.
    std::optional<Vector_c> wayOfPartsAlong(const Vector_c& corner) const {
        const std::vector<End_s> ends = nearestOf(endsAt(corner), [&](const End_s& end) { return isAlong(end, corner); });
        if (ends.empty()) return {};
        const Vector_c way = ends.front().way;
        const auto goesLikeFirst = [&way](const End_s& end) { return goesAlongAxis(end) && Distance(end.way, way) < Same; };
        // middle * 2 - corner is the other end of the line. A line of 3000 drawn back by 3000 or
        // more would vanish or turn round, and the later rules decide instead.
        const bool isAnyLeft = Dot(corner + way - (middle * 2 - corner), ends.front().out) > Same;  // of the line
        if (!std::ranges::all_of(ends, goesLikeFirst) || !isAnyLeft) return {};
        // A zero way, not an empty one: the corner is to stay, and no later rule may move it.
        return isLoadedBeyond(corner, way) ? Vector_c() : way;
    }

    // Where some of those that carry an area go on, and others stay at its edge: with the floor slab, else with the members that reach on
    // over that edge
    Vector_c wayOfCovered(std::vector<End_s> ends, const Vector_c& corner) const {
        if (corners.size() < 3) return {};
        // A level plate under a floor load, or an upright one behind a wall load. The two flags
        // differ in exactly these cases.
        const auto isPlateOfIt = [this](const End_s& end) { return end.of->IsPlate() && end.isLevel != isUpright(); };
        const bool isOnPlate = std::ranges::any_of(ends, isPlateOfIt);
        std::erase_if(
            ends, [&](const End_s& end) { return isOnPlate ? !isPlateOfIt(end) : end.of->IsPlate() || geometry::Length(end.way) < Same; });
        if (ends.empty()) return {};
        const Vector_c way = ends.front().way;
        const auto reachesOn = [&](const End_s& end) {
            return Distance(end.way, way) < Same && (isOnPlate || (isOnlyLonger(end) && Dot(end.out, way) > 0 && carriesUpTo(end, corner)));
        };
        return std::ranges::all_of(ends, reachesOn) && !isLoadedBeyond(corner, way) ? way : Vector_c();
    }

    // By another load of its group, which stays: the part reaches into the next bay, or is one with that of it now.
    bool isLoadedBeyond(const Vector_c& corner, const Vector_c& way) const {
        // Inwards or sideways the corner can't run into the load of the next bay.
        if (Dot(way, corner - middle) <= 0) return false;
        const auto goesAlong = [&](const End_s& end) {
            // A member that starts at the corner, reaches away from the load and goes the same
            // way: the border between the bays has moved, so the neighbouring load is no obstacle.
            return Distance(end.way, way) < Same && !end.of->IsPlate() && Dot(end.out, corner - middle) < -Same;
        };
        if (std::ranges::any_of(endsAt(corner), goesAlong)) return false;
        // Half way to the new corner and slightly towards the middle, so that a load which merely
        // touches the old corner or the border beside it isn't hit.
        const Vector_c there = corner + way / 2 + (middle - corner) * 0.01;
        return std::ranges::any_of(db().Ids(load.type), [&](int id) {
            const auto* const other = id == load.id ? nullptr : read<db_load_s>(id);
            if (!other || other->loadGroup != load.loadGroup) return false;
            const Points_t points = CornersOfLoad(*other);
            if (points.size() == 2) return geometry::DistanceToSegment(there, points[0], points[1]) < AtCorner;
            return points.size() > 2 && isInside(there, points);
        });
    }
    static bool isInside(const Vector_c& p, const Points_t& corners) {
        const Vector_c normal = geometry::NormalOf(corners);
        if (std::abs(Dot(p - corners[0], normal)) > UnderLoad) return false;
        // The point must not lie on the outer side of an edge. The cross product is measured
        // against the area's own normal, so the direction in which the corners run doesn't matter.
        for (size_t i = 0; i < corners.size(); ++i)
            if (const Vector_c& from = corners[i]; Dot(geometry::Cross(corners[(i + 1) % corners.size()] - from, p - from), normal) < 0)
                return false;
        return true;
    }
    bool goesOnInLine(const Vector_c& corner, const End_s& end) const {  // by another part, as where a beam was divided
        return std::ranges::any_of(carriers, [&](const Carrier_s& one) {
            // Uses where the other part is now, while the corner is the former one: the question
            // is whether something still carries the load there.
            return &one != end.of && !one.IsPlate() && std::abs(Dot(geometry::Normalised(one.now[1] - one.now[0]), end.out)) > 0.98 &&
                   geometry::DistanceToSegment(corner, one.now[0], one.now[1]) < UnderLoad;
        });
    }

    // Of the parts that end there; null where some stay, or go elsewhere. Columns follow the roof later.
    std::optional<Vector_c> wayOfEndsAt(const Vector_c& corner) const {
        std::vector<End_s> all = endsAt(corner);
        const bool endsAnythingThere = !all.empty();
        if (corners.size() > 1)  // what gets longer beside it
            std::erase_if(all, [&](const End_s& end) { return isOnlyLonger(end) && Dot(end.out, corner - middle) < -Same; });
        // If only parts that grow away from the load end here, the corner stays. An empty answer
        // would send it on to the rules for loads without ends.
        if (endsAnythingThere && all.empty()) return Vector_c();
        const bool mayBeOnColumns = corners.size() == 1 || isUpright(), isAnyLevel = std::ranges::any_of(all, &End_s::isLevel);
        // Columns and other steep members count only for a force or a wall, and only where no
        // level part ends at the corner.
        const std::vector<End_s> ends = nearestOf(all, [&](const End_s& end) { return end.isLevel || (mayBeOnColumns && !isAnyLevel); });
        if (ends.empty()) return {};
        const Vector_c way = ends.front().way;
        const bool isOne = std::ranges::all_of(ends, [&way](const End_s& end) { return Distance(end.way, way) < Same; });
        if (isOne && std::ranges::all_of(ends, isOnlyLonger) && isLoadedBeyond(corner, way)) return Vector_c();
        // All agree, so the corner goes with them, or stays with them. On a wall a common zero
        // isn't final: wayOfCovered looks again at all ends, also those farther off or steep.
        if (isOne && (way != Vector_c() || !isUpright())) return way;
        return wayOfCovered(isUpright() ? all : ends, corner);
    }

    static constexpr double Steep = 0.7;
    static bool isSteep(const Points_t& line) { return std::abs(geometry::Normalised(line.back() - line.front()).z) > Steep; }
    bool isUpright() const {  // as wind on a wall
        return corners.size() > 2 ? std::abs(geometry::NormalOf(corners).z) < Steep : isSteep(corners);
    }

    // By a girder that has stayed: its joists and purlins may be set out anew between others, and the load ends where it did. Only where
    // the last one goes outwards the load does, too.
    bool isHeld(const Vector_c& corner, const Vector_c& way) const {
        const Vector_c aside = InPlan(way);
        // Going straight up or down is never held.
        if (geometry::Length(aside) < Same) return false;
        return std::ranges::any_of(carriers, [&](const Carrier_s& one) {
            const bool passes = one.now.size() == 2 && !one.HasMoved() && one.IsLevel() && !isAt(corner, one.now[0]) &&
                                !isAt(corner, one.now[1]) && geometry::DistanceToSegment(corner, one.now[0], one.now[1]) < UnderLoad;
            if (!passes) return false;
            const bool isOutwards = Dot(aside, InPlan(corner - middle)) > Same;
            // Inwards or sideways the girder must pass within 100 of the corner in plan. Outwards
            // the 400 of the test above are enough, but the conditions below come on top.
            if (!isOutwards)  // over an edge beam a canopy may get shorter, though it still reaches beyond that
                return geometry::DistanceToSegment(InPlan(corner), InPlan(one.now[0]), InPlan(one.now[1])) < AtCorner;
            const double along = Dot(geometry::Normalised(one.now[1] - one.now[0]), geometry::Normalised(aside));
            constexpr double across = 0.7;  // an edge beam, beyond which those that carry it now reach farther
            // The sign picks the girder end towards which the load moves. If another member
            // crosses before that end, this wasn't the last one and the load stays.
            return std::abs(along) > across && isOtherBetween(corner + way, one.now[along > 0 ? 1 : 0]);
        });
    }
    static bool isOtherBetween(const Vector_c& from, const Vector_c& to) {  // on the way to the end of the girder
        constexpr double own = 200;
        const double length = Distance(from, to);
        if (length < own) return false;
        // Starts 200 further on, so that the member with which the corner goes isn't taken for
        // another one.
        const Vector_c start = from + (to - from) * (own / length);
        Extrema_c box;
        for (const Vector_c& p : {start, to}) box.Add(p);
        return std::ranges::any_of(Model_i::Get()->ObjectsInBox(box), [&](int id) {
            const Points_t ends = typeOf(id) == DB_PART ? PointsThatLie(id) : Points_t();
            // Only members at more than about 45 degrees to the girder count; the girder itself
            // and beams beside it don't.
            return ends.size() == 2 && std::abs(Dot(geometry::Normalised(ends[1] - ends[0]), geometry::Normalised(to - from))) < 0.7 &&
                   geometry::DistanceOfSegments(ends[0], ends[1], start, to) < UnderLoad;
        });
    }

    // Of a force or a line: when all around it has gone the same way
    std::optional<Vector_c> wayOfFloor() const {
        std::vector<std::pair<double, const Carrier_s*>> level;
        for (const Carrier_s& one : carriers)
            if (one.IsLevel() && !isUpright()) level.emplace_back(std::abs(one.HeightAt(middle) - middle.z), &one);
        if (level.empty()) return {};
        const double nearest = std::ranges::min(level).first;
        // From here only the level nearest in height is left, so a floor below or above within
        // reach has no say.
        std::erase_if(level, [nearest](const auto& one) { return one.first > nearest + Beside; });
        // The first end is merely the measure. A single end of any carrier that went otherwise
        // makes the answer empty, and the corners are looked at one by one.
        const Vector_c way = level.front().second->WayOf(0);
        const auto hasGone = [&way](const auto& one) {
            const Carrier_s& carrier = *one.second;
            for (size_t i = 0; i < carrier.then.size(); ++i)
                if (Distance(carrier.WayOf(i), way) > Same) return false;
            return true;
        };
        return std::ranges::all_of(level, hasGone) ? std::optional(way) : std::nullopt;
    }
    // Else that floor or member on which it ends. It stays where it is in plan, as machines and partitions do.
    double riseBelow(const Vector_c& corner) const {
        double nearest = UnderLoad, rise = 0;
        for (const Carrier_s& one : carriers) {
            const auto then = one.IsLevel() ? heightAt(corner, one.then) : std::nullopt,
                       now = then ? heightAt(corner, one.now) : std::nullopt;
            // The carrier has to be under the corner both before and after. If the floor goes from
            // 3000 to 3200 the corner rises by 200; a nearer carrier found later replaces that.
            if (!now || std::abs(*then - corner.z) >= nearest) continue;
            nearest = std::abs(*then - corner.z);
            rise = *now - *then;
        }
        return rise;
    }
    static std::optional<double> heightAt(const Vector_c& p, const Points_t& of) {
        // A plate is taken as flat, at the height of its first point.
        if (of.size() > 2) return geometry::IsInPlan(p, of) ? std::optional(of[0].z) : std::nullopt;
        const double place = geometry::PlaceOnSegment(InPlan(p), InPlan(of[0]), InPlan(of[1]));
        const Vector_c at = of[0] + (of[1] - of[0]) * place;
        // The place on the segment stops at its ends, so a point beyond them counts only within
        // 100 in plan.
        return Distance(InPlan(at), InPlan(p)) < AtCorner ? std::optional(at.z) : std::nullopt;
    }

    double belowLoad(const Carrier_s& one) const {  // how far, or above it. Infinite: it isn't there
        const Vector_c normal = geometry::NormalOf(corners);
        double least = Extrema_c::big;
        for (const Vector_c& p : one.PlacesNear(middle))
            if (geometry::IsInPlan(p + (middle - p) * 0.01, corners))  // also those at its edge
                least = std::min(least, std::abs(Dot(p - middle, normal) / normal.z));
        return least;
    }
    // Where no part ends: as all do on which the load lies, when they have gone the same way, or up and down as one plane
    Vector_c wayOfAllAt(const Vector_c& corner) const {
        if (isUpright()) return {};
        std::vector<std::pair<double, const Carrier_s*>> under;
        // Steep parts get the limit itself as distance and so drop out.
        for (const Carrier_s& one : carriers)
            if (const double below = one.IsLevel() ? belowLoad(one) : UnderLoad; below < UnderLoad) under.emplace_back(below, &one);
        std::vector<Gone_s> gone;
        for (const auto& [below, one] : under)
            if (below < std::ranges::min(under).first + Beside)
                for (size_t i = 0; i < one->then.size(); ++i) gone.push_back({one->then[i], one->WayOf(i)});
        if (gone.empty()) return {};
        const auto goesLikeFirst = [&gone](const Gone_s& one) { return Distance(one.way, gone.front().way) < Same; };
        // The same way for all, also aside, moves the corner fully. Different ways count only if
        // all are vertical; otherwise the corner stays.
        if (std::ranges::all_of(gone, goesLikeFirst)) return gone.front().way;
        const auto isUpright = [](const Gone_s& one) { return geometry::Length(InPlan(one.way)) < Same; };
        return std::ranges::all_of(gone, isUpright) ? Vector_c{0, 0, riseAt(corner, gone)} : Vector_c();
    }
    static double riseAt(const Vector_c& corner, const std::vector<Gone_s>& gone) {  // 0: they don't lie in one plane any more
        constexpr double even = 20, narrow = 500;
        const auto most = [&gone](const auto& measure) {
            const Gone_s& one = std::ranges::max(gone, {}, [&](const Gone_s& any) { return measure(InPlan(any.from)); });
            // The z of these points isn't a height but the rise, so the plane through a, b and c
            // tells the rise at any place.
            return Vector_c{one.from.x, one.from.y, one.way.z};
        };
        const Vector_c a = most([&](const Vector_c&p) { return Distance(p, InPlan(corner)); }),
                       b = most([&](const Vector_c&p) { return Distance(p, InPlan(a)); }), along = InPlan(b - a);
        const auto beside = [&](const Vector_c& p) { return std::abs(geometry::Cross(along, p - InPlan(a)).z) / geometry::Length(along); };
        const Vector_c c = most(beside), across = geometry::Cross(b - a, c - a);
        // Rises of 0 at (0, 0), 600 at (6000, 0) and 0 at (0, 5000) give 300 at (3000, 2500).
        const auto riseOf = [&](const Vector_c& p) { return a.z - Dot(InPlan(across), p - a) / across.z; };
        const auto isInPlane = [&](const Gone_s& one) { return std::abs(riseOf(one.from) - one.way.z) < even; };
        // Three places within 500 of one line would make the plane tilt wildly, and across.z
        // nearly zero. This is tested before riseOf is used.
        return beside(InPlan(c)) > narrow && std::ranges::all_of(gone, isInPlane) ? riseOf(corner) : 0;
    }

    // Only a reference: the record has to outlive this object.
    const db_load_s& load;
    Points_t corners;
    std::vector<Carrier_s> carriers;
    // Worked out from corners and carriers, so it has to be declared after both.
    const std::optional<double> rise = RiseOfAllUnder(corners, carriers);
    Vector_c middle;
};

// The points of a load as they are to be
Points_t follow(const db_load_s& load, const FormerParts_c& former) {
    const std::vector<Carrier_s> carriers = former.CarriersAround(CornersOfLoad(load));
    // No changed part is near, so the load is given back as it was stored.
    if (carriers.empty()) return load.points;
    const Following_c following(load, carriers);
    Points_t points = CornersOfLoad(load);
    const auto [ways, torn] = following.Ways();
    std::set<int> left(torn.begin(), torn.end());
    for (size_t i = 0; i < points.size(); ++i) {
        // LeftAt needs the former corner, so it has to come before the way is added.
        for (const int part : following.LeftAt(points[i], ways[i])) left.insert(part);
        points[i] += ways[i];
    }
    if (!left.empty()) leftLoads[load.id] = {left.begin(), left.end()};
    // Three tell the fourth, but for a roof with an oblique edge.
    const bool isOblique = points.size() == 4 && Distance(points[3], points[0] + points[2] - points[1]) > Same;
    if (load.type == DB_AREA_LOAD && points.size() == 4 && !isOblique) points.pop_back();
    return points;
}

}  // namespace

void NoteLoaded(const store::Change_s& change) {
    // Once set this stays until ForgetLoaded, and MoveLoadsAlong then leaves all loads alone, also
    // for changes noted earlier.
    isOfGrid |= IsGridDragging();
    if (isOfGrid || change.kind != store::Change_s::Updated || !hasLoads()) return;
    if (read<db_load_s>(change.id)) changedLoads.insert(change.id);
    const auto* const plate = store::As<db_part_s>(change.before->record.get());
    // emplace keeps an entry that is already there: after several changes of a plate its first
    // points remain, and the load goes the whole way at once.
    if (plate && plate->contour.size() > 1) formerPoints.emplace(change.id, pointsOf(plate->contour));
    const auto* const moved = store::As<db_point_s>(change.before->record.get());
    for (const int id : moved ? db().Referrers(change.id, DB_PART) : Ids_t()) {
        // The store has the new place of the changed point, so the old one comes from the record
        // before the change. When the other end changes later, the entry from the first time
        // stays.
        const auto placeOf = [&](int point) { return point == change.id ? moved->p : pointAt(point); };
        if (const auto* const part = read<db_part_s>(id); part->contour.size() < 2)
            formerPoints.try_emplace(id, Points_t{placeOf(part->start), placeOf(part->end)});
    }
}

bool HasNotedLoaded() { return !formerPoints.empty(); }

// leftLoads isn't cleared here, as MoveLoadsAlong calls this before it fills it.
void ForgetLoaded() {
    formerPoints.clear();
    changedLoads.clear();
    areThereLoads.reset();
    isOfGrid = false;
}

void MoveLoadsAlong() {
    // The notes are taken out before anything is edited, so what is noted during the edits can't
    // mix with what is being worked on.
    const std::unordered_map<int, Points_t> former = std::exchange(formerPoints, {});
    const std::unordered_set<int> changed = std::exchange(changedLoads, {});
    const bool wasOfGrid = isOfGrid;
    ForgetLoaded();
    if (wasOfGrid || former.empty()) return;
    const geometry::SystemScope global{geoTransformation_t()};
    std::vector<std::pair<int, Points_t>> going;  // all at once: they look where the others lie
    for (const int id : db().Ids(DB_TEMPERATURE_LOAD)) {
        const db_load_s& load = *read<db_load_s>(id);
        // A load that was changed itself in the same step already is where it should be, and
        // moving it again would add the way twice.
        if (changed.contains(id)) continue;
        Warmed_s warmed = FollowWarmedParts(load, former);
        if (!warmed.cold.empty()) leftLoads[id] = std::move(warmed.cold);
        if (warmed.points != load.points) going.emplace_back(id, std::move(warmed.points));
    }
    const FormerParts_c parts(former);
    for (const int type : Lying)
        for (const int id : db().Ids(type)) {
            const db_load_s& load = *read<db_load_s>(id);
            // follow looks at neighbouring loads of the group, which therefore must still be at
            // their former places. New points are only collected here.
            if (Points_t points = changed.contains(id) ? load.points : follow(load, parts); points != load.points)
                going.emplace_back(id, std::move(points));
        }
    for (const auto& [id, points] : going) edit<db_load_s>(id, [&points](db_load_s& load) { load.points = points; });
    // Loads noted because of these edits would otherwise count as changed next time and not go
    // with their parts.
    changedLoads.clear();
}

void KeepLoadsOnFloors(const FormerPoints_t& then, const std::unordered_set<int>& others) {
    const FormerParts_c parts(then);
    for (const int type : Lying)
        for (const int id : db().Ids(type)) {
            const auto known = others.contains(id) ? then.end() : then.find(id);
            // Only loads whose former points are known and that aren't among the others can be set
            // right.
            if (known == then.end()) continue;
            db_load_s load = *read<db_load_s>(id);
            // The copy gets its former points, so that carriers are sought where the load was;
            // `points` holds the present ones.
            Points_t points = std::exchange(load.points, known->second);
            const Points_t corners = CornersOfLoad(load);
            const std::optional<double> rise = RiseOfAllUnder(corners, parts.CarriersAround(corners));
            bool isOther = false;
            for (size_t i = 0; rise && i < points.size(); ++i) {
                // Measured from the former height, not the present one: 3000 and a rise of 200
                // give 3200, whether the load has already gone up or not. Plan positions stay as
                // they are now.
                const double z = known->second[i].z + *rise;
                isOther |= std::abs(points[i].z - z) > Same;
                points[i].z = z;
            }
            if (isOther) edit<db_load_s>(id, [&points](db_load_s& one) { one.points = points; });
        }
}

bool IsAnyLoadLeft() { return !leftLoads.empty(); }
// Hands the list over and empties it, so that each entry is reported once.
std::map<int, Ids_t> TakeLeftLoads() { return std::exchange(leftLoads, {}); }

}  // namespace model::objects
