/*
 * Carries a change of distances between lines or levels along one axis over to all that stands
 * there. DragBays makes an AlongAxis_c, whose constructor collects the reaches and gives each its
 * shift. Drag then first works out ways, the distance each end or point goes, and from moveWhole
 * on changes the model: things that keep their shape in groups, the rest point by point, then what
 * lies on slopes. The steps speak to each other through ways, byPoint, fixed and placed, where an
 * earlier step marks what later ones have to leave alone, so their order matters.
 */
#include "corpa/objects/dragged_bays.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <iterator>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>

#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/above_lines.h"
#include "corpa/objects/abutments.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/alike_measures.h"
#include "corpa/objects/at_slopes.h"
#include "corpa/objects/braces_of_walls.h"
#include "corpa/objects/brackets_on_slopes.h"
#include "corpa/objects/bridges.h"
#include "corpa/objects/ends_on_legs.h"
#include "corpa/objects/frames.h"
#include "corpa/objects/girder_lines.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/kept_cuts.h"
#include "corpa/objects/kept_footings.h"
#include "corpa/objects/kept_on_arches.h"
#include "corpa/objects/loads_on_parts.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/on_bearers.h"
#include "corpa/objects/other_grids.h"
#include "corpa/objects/own_bolts.h"
#include "corpa/objects/own_holes.h"
#include "corpa/objects/own_levels.h"
#include "corpa/objects/place.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/rafters_on_walls.h"
#include "corpa/objects/rails_on_ramps.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs_on_brackets.h"
#include "corpa/objects/shares_of_storeys.h"
#include "corpa/objects/spliced_members.h"
#include "corpa/objects/square_ramps.h"
#include "corpa/objects/stairs.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/objects/straight_member.h"
#include "corpa/objects/touching.h"
#include "corpa/objects/trial_places.h"
#include "corpa/objects/trusses.h"
#include "corpa/objects/turned_slopes.h"
#include "corpa/objects/turning_chords.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/pour.h"
#include "fundora/long_work.h"
#include "geometry/current_system.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

using Reshaped_t = std::pair<Reach_s, BayShift_c::Ends_s>;

// The greatest and the least way of its points, each at the end that is nearer to it.
BayShift_c::Ends_s endsOf(const Reach_s& one, const std::vector<double>& ways, const Vector_c& direction) {
    const auto at = [&](const Vector_c& p) { return Dot(p, direction); };
    // Needs a way for each point, in the order of the points.
    const auto wayOf = [&](auto end) { return ways[size_t(end - one.points.begin())]; };
    const auto [least, most] = std::ranges::minmax(ways);
    const auto [low, high] = std::ranges::minmax_element(one.points, {}, at);
    // Ways 50 at the low end and 10 at the high one give {50, 10}. A middle point counts too: ways
    // 0, 30 and 20 from the low end to the high one give {0, 30}, though the high end itself goes
    // only 20.
    return wayOf(low) > wayOf(high) ? BayShift_c::Ends_s{most, least} : BayShift_c::Ends_s{least, most};
}

// Keeps bringBack from dragging parts again for a difference that is only rounding.
bool isSamePlace(const Vector_c& a, const Vector_c& b) { return Distance(a, b) < 0.001; }

Vector_c placeLike(const Vector_c& p, const std::vector<Vector_c>& from, const std::vector<Vector_c>& to) {
    // Looks p up in from and takes the point with the same index in to. A point that isn't found
    // goes by half the sum of what the first and last points go: with ends that go 100 and 300 it
    // goes 200. For that both lists must have at least one point.
    const size_t which = size_t(std::ranges::find(from, p) - from.begin());
    return which < to.size() ? to[which] : p + ((to.front() - from.front()) + (to.back() - from.back())) / 2;  // the middle of an arc
}

// A detail that stands between the ends of a part, or a hole there, goes with the bay or storey when only these ends have gone.
void takeDetailsAlong(const Reach_s& before, const Vector_c& direction, const BayShift_c& bays) {
    // Has to run after the part was dragged: before still holds the old ends, while the model
    // gives the new ones.
    const std::vector<Vector_c>&was = before.points, now = PointsThatLie(before.id);
    if (was.size() != 2 || now.size() != 2 || !read<db_part_s>(before.id)) return;
    const double from = Dot(was[0], direction), length = Dot(was[1], direction) - from;
    const double newFrom = Dot(now[0], direction), newLength = Dot(now[1], direction) - newFrom;
    // Both lengths along the axis are divisors below or decide the share, so a part that stands
    // almost square to the axis has no usable ones.
    if (std::min(std::abs(length), std::abs(newLength)) < 1) return;
    const auto wayOf = [&](const Vector_c& own, std::optional<double> whole = {}) {
        // Along the axis a detail goes as far as its bay, and sideways as the line of the part
        // does at that place. With ends at 0 and 1000 that come to lie at 0 and 1400, and a detail
        // at 400 whose bay goes 100, share is 0.4 and newShare 500/1400, so it comes to 500 on the
        // new line.
        const double at = Dot(own, direction), share = (at - from) / length,
                     newShare = (at + whole.value_or(before.shift->At(at)) - newFrom) / newLength;
        constexpr double end = 0.001;
        // At an end or beyond it, before or after, the result is no movement at all.
        if (share < end || share > 1 - end || newShare < end || newShare > 1 - end) return Vector_c{};
        return now[0] + (now[1] - now[0]) * newShare - was[0] - (was[1] - was[0]) * share;
    };
    for (const int id : db().Referrers(before.id, DB_JOINT)) {
        const auto& joint = *read<db_joint_c_tag>(id);
        const int point = joint.secondaries.size() == 1 && typeOf(joint.secondaries[0]) == DB_POINT ? joint.secondaries[0] : 0;
        const bool isPicked = joint.secondaries.empty() && joint.points.size() == 1;
        // Only joints with this part as their main one, that belong to no father and have exactly
        // one place to follow: a single point object as secondary or, without secondaries, a
        // single picked point.
        if (joint.main != before.id || find(id)->father || !(point || isPicked) || productmodel::RefuseLocked(id)) continue;
        const Vector_c own = point ? pointAt(point) : joint.points[0], to = own + wayOf(own);
        if (Distance(to, own) < PointTolerance) continue;
        if (point) PlacePoint(point, to);
        // A joint can hold its place twice, as a point object and as a picked point. The picked
        // one is changed with it only if it lay within 1 of the old place.
        if (joint.points.size() == 1 && Distance(joint.points[0], own) < 1)
            edit<db_joint_c_tag>(id, [&to](db_joint_c_tag& one) { one.points[0] = to; });
    }
    const db_part_s& part = *read<db_part_s>(before.id);
    solids::PartFrame_s then = LineOf(part, was[0], was[1]), is = LineOf(part, now[0], now[1]);
    constexpr double steepest = 0.7;  // the holes of raking legs don't belong to lines
    if (std::abs(Dot(then.x, direction)) < steepest) return;
    const auto placeOf = [](int holes) { return BoltPoints(*read<db_bolt_s>(holes))[0]; };
    const auto isOnLine = [&](int holes) { return bays.LineNear(Dot(placeOf(holes), direction)).has_value(); };
    for (const Ids_t& row : HolesBetween(before.id, was[0], was[1])) {
        const Vector_c first = placeOf(row[0]);
        // If one place in the row is off the lines, the whole row takes the way that Nearest gives
        // for its first place. Otherwise holes of one row could go different distances and lose
        // their spacing.
        const bool areOnLines = std::ranges::all_of(row, isOnLine);  // then each goes with its own
        for (const int id : row) {
            const Vector_c own = placeOf(id), by = wayOf(own, bays.Nearest(Dot(areOnLines ? own : first, direction)));
            if (productmodel::RefuseLocked(id)) continue;
            // The frames keep the axes of the part before and after. Only their starts are set
            // anew for each group of holes, to its old and its new place.
            then.start = own;
            is.start = own + by;
            PlaceHoles(id, then, is);
        }
    }
}

// Openings are as large as the doors and windows in them, folded plates as their section, and the joint in a wall is as wide as that.
bool keepsItsSize(int id, double length) {
    constexpr double thickest = 1000;
    // A pour break has its own limit and never gets to the tests for parts: 300 wide it goes as a
    // whole, 1000 wide it is stretched.
    if (read<db_pour_break_s>(id)) return length < thickest;
    const db_part_s* part = read<db_part_s>(id);
    constexpr double bearing = 500;  // plates under beams, cleats and the like
    // What has a part record but another type than DB_PART keeps its size at any length. Polybeams
    // with more than two points do so under 1000 along the axis, and plates that aren't of
    // concrete under 500: such a plate of 300 is moved as it is, one of 600 gets longer.
    return part && (typeOf(id) != DB_PART || (part->contour.size() > 2 && isPolybeam(*part) && length < thickest) ||
                    (isPlate(*part) && !isConcretePart(*part) && length < bearing));
}

// Bolts through a part that goes as a whole and one that only gets longer, as through a bearing plate and its girder. They go with the
// first.
Ids_t boltsToLonger(const Ids_t& parts, const std::unordered_map<int, const Reshaped_t*>& reshaped) {
    const std::unordered_set<int> whole(parts.begin(), parts.end());
    std::unordered_set<int> known;
    Ids_t found;
    for (const int part : parts)
        for (const int id : db().Referrers(part, DB_SCREW)) {
            // A bolt is a referrer of each part it joins, so known lets it be looked at once, and
            // found holds no duplicates.
            if (find(id)->father || !known.insert(id).second) continue;
            const Ids_t& joined = read<db_bolt_s>(id)->parts;
            const auto isLonger = [&](int other) { return reshaped.contains(other); };
            const auto follows = [&](int other) { return whole.contains(other) || isLonger(other); };
            // At least one joined part has to be reshaped, and none may be outside both groups. A
            // bolt that also goes through something that stays is left out.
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
        // When levels 0, 3000, 6000 become 0, 4000, 8000, these are 4000 and 8000. A level part at
        // 8000 makes a floor there, and a post from 4000 to 8000 then puts both heights into
        // reached.
        std::vector<double> others;  // that there were none before
        std::ranges::copy_if(levels.now.at, std::back_inserter(others), [&](double at) { return !isIn(levels.then.at, at); });
        // A post needs two new levels to stand between. Without former levels each one would look
        // new, so then nothing counts as gone ahead; collect passes empty levels to get just that.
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
        // One end on a reached height is enough, so a post from 0 to 4000 in the example above
        // stays, too.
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
        // What has no former places, or another number of points by now, can't be matched point by
        // point and stays as it is.
        if (points.size() != before.size()) continue;
        for (size_t i = 0; i < points.size(); ++i) {
            Vector_c place = before[i];
            // What a point has already gone along a settled direction is kept, and the rest is
            // undone. Before at (0, 0, 0) and now at (500, 0, 300), with x settled, it is put at
            // (500, 0, 0).
            for (const Vector_c& direction : ahead.settled) place += direction * Dot(points[i] - before[i], direction);
            points[i] = place;
        }
        trial.Put(id, points);
    }
}

// Both ends go equally far, so the thing is moved and not stretched. This holds for {0, 0}, too,
// so callers that want only what moves have to look at low as well.
bool isShifted(const BayShift_c::Ends_s& by) { return std::abs(by.low - by.high) < PointTolerance; }

// All that stands along an axis of a grid whose bays or storeys have got another size. First each part learns how far it goes, while all
// stands where it was; then all is moved, and what now slopes otherwise takes along what lies on it.
class AlongAxis_c {
public:
    // Members are made in the order of their declaration. Making shifts calls collect, which reads
    // isUpright, back and others and fills asBefore, all and parts, so these have to be declared
    // before shifts. The ramps and stairs read all and have to come after it.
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

    // To be called once: it uses up what the constructor has collected and gives its result away
    // at the end.
    std::unordered_set<int> Drag() {
        findWays();
        growWalls();
        // Needs the ways that findWays and growWalls have entered for all parts, since it reads
        // and changes them.
        keepJoints();
        if (isUpright) stayOnBearers();
        if (isUpright) raiseWithRakers();
        raiseRamps();
        keepCuts();
        std::optional<OnRamps_c> onRamps;
        if (!isUpright) onRamps.emplace(ways, all, ofStairs(), *trusses);
        findBracesOfLegs();
        // The trial places of putBack are needed only while the ways are sought, and
        // findBracesOfLegs is the last to look at them. The reaches in all keep the points that
        // were read while they held.
        asBefore.reset();
        // These helpers are made before anything moves and are asked again after reshape, when the
        // old arrangement can't be read from the model any more.
        const BracketsOnSlopes_c brackets(all, stairs);
        brackets.KeepSizes(ways);
        const RunsOnBrackets_c runs(all, stairs);
        std::optional<RaftersOnWalls_c> onWalls;
        if (!isUpright) onWalls.emplace(all, stairs);
        const SplicedMembers_c spliced(all, direction, stairs);
        const OwnBolts_c ownBolts(all, [this](int id) { return wayOf(id); });
        NotePlaces(parts, typed, direction, false);
        // The last change to ways and byPoint. It also fills places, which moveWhole and reshape
        // read, so it must come before both.
        recallWays();

        const cnclShare_c ofMoves(10);
        moveWhole();
        // The list comes from reshaped and moved, which moveWhole has just filled, and the arches
        // have to be found before reshape changes their points.
        const std::vector<Arch_s> arches = ArchesAmong(bentOrStaying());
        const auto drag = [this](int id, const auto& placeOf) { DragPoints(id, placeOf, moving); };
        reshape();
        for (const Reach_s* const one : spliced.Straighten(drag)) {
            // What was straightened is settled for the steps on slopes, yet it has to be in
            // reshaped, once, so that its details go along and its new slope is seen.
            placed.insert(one->id);
            if (std::ranges::none_of(reshaped, [one](const Reshaped_t& known) { return known.first.id == one->id; }))
                reshaped.emplace_back(*one, wayOf(one->id));
        }
        for (const auto& [one, by] : reshaped) takeDetailsAlong(one, direction, bays);
        if (onWalls) onWalls->Keep(drag);
        if (onWalls) placed.insert(onWalls->Carriers().begin(), onWalls->Carriers().end());
        for (const int id : brackets.Parts()) placed.insert(id);
        // Read after the straightening, so that the slopes are those that the members really have
        // now.
        const std::vector<Slope_s> rafters = slopesOfReshaped();
        followSlopes(rafters);
        if (onRamps) onRamps->KeepHeights(drag);
        if (!arches.empty() && !isUpright) KeepOnArches(arches, all, placed);
        StayOnSlopes(all, stairs, placed);
        brackets.GoAlong(moving);
        runs.GoAlong(drag);
        ramps.Place(drag);
        // After all the steps that follow slopes, since these may have shifted parts that are to
        // stand in their former places.
        bringBack();
        if (std::ranges::any_of(back, [](const auto& one) { return one.second.hasMoved; })) spliced.Straighten(drag);
        TurnBracing(rafters, all, placed);
        std::vector<Reach_s> ofOthers;
        for (const auto& [one, own] : besideOthers) ofOthers.push_back(one);
        TurnBracing(rafters, ofOthers, moving);
        EndOnLegs(all, moving, drag);
        ownBolts.TurnWithMembers();
        keepLoads();
        if (!isUpright) NoteMovedLines(bays, direction);
        NotePlaces(parts, typed, direction, true);
        // As a member, moved would be copied without this. Nothing reads it afterwards.
        return std::move(moved);
    }

private:
    // Gives each part the lines or levels that may pull at it.
    std::deque<BayShift_c> collect(const Ahead_s& ahead) {
        // Comes before ReachesIn, so that the reaches are read with the trial places in force.
        if (!ahead.places.empty()) putBack(asBefore.emplace(), ahead);
        all = ReachesIn(area, direction);
        std::erase_if(all, [&ahead](const Reach_s& one) {
            const auto known = ahead.places.find(one.id);
            // An empty list of former places marks a part that is new. It is left out, as is each
            // part that isn't in standing, unless standing is empty and so sets no limit.
            const bool isNew = known != ahead.places.end() && known->second.empty();
            return isNew || !(ahead.standing.empty() || ahead.standing.contains(one.id));
        });
        // Filled before the partition below takes some reaches out of all, so NotePlaces hears of
        // those that stay, too.
        for (const Reach_s& one : all) parts.push_back(one.id);
        if (!isUpright) {
            std::deque<BayShift_c> one{bays};
            for (Reach_s& reach : all) reach.shift = &one.front();
            return one;  // its element stays where it is
        }
        const GoneAhead_c goneAhead(all, back.empty() && ahead.places.empty() ? typed : TypedLines_s());
        // What is given back is the tail where the test fails: parts that have gone ahead or that
        // another grid keeps on their level. They leave all and are handed to GiveOwnLevels as
        // settled.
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
        }
        // Made after the girders have got their lines, and before WaysOfThings and the later steps
        // that ask for it.
        trusses.emplace(all, direction);
        if (!isUpright) {
            if (!all.empty()) things = WaysOfThings(all, direction, area.plan, shifts.front(), stairs, *trusses);
            LeaveWhatLiesAboveLines(all, direction, bays, things);
        }
        for (const Reach_s& one : all) {
            BayShift_c::Ends_s by = usualWay(one);
            // A way for the whole thing comes first, then ways for each of its points, and only
            // without these the usual one. The first two put the part into fixed.
            if (const auto own = things.whole.find(one.id); own != things.whole.end()) {  // what keeps its size
                by = {own->second, own->second};
                fixed.insert(one.id);
            } else if (const std::vector<double> own = isUpright ? stairs.WaysOf(one, by) : things.ofCorners[one.id]; !own.empty()) {
                by = endsOf(one, own, direction);
                onStairs.emplace(one.id, own);
                fixed.insert(one.id);
            }
            // Only for what lies level between two levels. A way found for it as a slab replaces
            // the one from above.
            const bool isBetween = isUpright && one.high - one.low < PointTolerance && one.shift->IsBetween(one.low);
            if (const auto slab = isBetween ? WayOfSlab(one.id, *one.shift) : std::nullopt) by = {*slab, *slab};
            ways.emplace(one.id, by);
            // Points into all, so from here on nothing may be added to all or taken out of it.
            reaches.emplace(one.id, &one);
        }
    }

    BayShift_c::Ends_s usualWay(const Reach_s& one) const {
        std::optional<double> whole = isUpright ? WayOfOpening(one, *one.shift) : std::nullopt;
        // One way for both ends means that the thing is moved. Only what has no such way gets one
        // for each end and may become longer or shorter.
        if (!whole && keepsItsSize(one.id, one.high - one.low)) whole = one.shift->OfWhole(one.low, one.high);
        return whole ? BayShift_c::Ends_s{*whole, *whole} : one.shift->Of(one.low, one.high);
    }

    void growWalls() {
        for (const Reach_s& one : all) {
            // A wall drawn as a level line has no upper end that a level could pull up. It gets
            // one way for its line and a new profile, which waits in grown until reshape writes
            // it.
            if (!isUpright || one.high - one.low > PointTolerance || moving.contains(one.id)) continue;
            const auto wall = WallOfStorey(one.id, *one.shift, direction, ways);
            if (!wall) continue;
            ways.at(one.id) = {wall->by, wall->by};
            grown.emplace(one.id, wall->profile);
            fixed.insert(one.id);
        }
    }

    void keepJoints() {
        // Replaces byPoint as a whole, so the steps that add to it have to follow.
        byPoint = KeepTouching(ways, all, direction, *trusses, fixed);
        if (isUpright) {
            // In this order: the rails need the spliced bridges, and keepOnBridges skips what both
            // have already settled.
            keepSplicedBridges();
            keepRailsOnRamps();
            keepOnBridges();
        }
        // Keeps ways in step with byPoint. An id in byPoint has to be in all, or at() throws; this
        // is why parts outside it go to besideOthers.
        for (const auto& [id, own] : byPoint) ways.at(id) = endsOf(*reaches.at(id), own, direction);
        if (isUpright) raiseAbutments();
        if (isUpright) KeepFootings(ways, all);
        EndAtOwnPlates(
            ways, all, direction, [this](int id) { return wayOf(id); }, fixed);
    }

    void raiseAbutments() {
        for (const auto& [id, way] : WaysOfAbutments(all, [this](const Reach_s& one) { return waysOfPoints(one); })) {
            if (moving.contains(id) || fixed.contains(id) || IsLocked(id)) continue;
            const double foot = reaches.at(id)->shift->At(BoxOf(id).min.z);
            // The foot goes with its level and the top by its own way. An upright wall takes this
            // as one shift and a new profile, anything else as two different ways.
            if (const auto wall = IsUprightWall(id, direction) ? StretchedWall(id, {foot, way}, direction) : std::nullopt) {
                ways.at(id) = {wall->by, wall->by};
                grown.emplace(id, wall->profile);
            } else {
                ways.at(id) = {foot, way};
            }
            fixed.insert(id);
            // Keeps the steps on slopes from shifting it again.
            placed.insert(id);
        }
    }

    void keepRailsOnRamps() {
        // A copy of all is needed only if lengths from outside it have to be added. Without
        // spliced bridges all itself is passed on.
        std::vector<Reach_s> ofOthers, withLengths = splicedBridges.empty() ? std::vector<Reach_s>() : all;
        for (const Reach_s& one : others.IsAlone() ? std::vector<Reach_s>() : all)
            if (leadsToOther(one)) std::ranges::move(OtherRailingsOn(one, reaches), std::back_inserter(ofOthers));
        std::unordered_map<int, std::vector<double>> waysOfLengths;
        for (const auto& [length, own] : splicedBridges) {
            std::ranges::move(OtherRailingsOn(length, reaches), std::back_inserter(ofOthers));
            // The first entry for a length counts; one that comes up again is not added a second
            // time.
            if (!reaches.contains(length.id) && waysOfLengths.emplace(length.id, own).second) withLengths.push_back(length);
        }
        const auto waysOf = [&](const Reach_s& one) {
            const auto own = waysOfLengths.find(one.id);
            return own == waysOfLengths.end() ? waysTaken(one) : own->second;
        };
        std::unordered_map<int, std::vector<double>> found =
            KeepRailsOnRamps(splicedBridges.empty() ? all : withLengths, ofOthers, stairs, waysOf);
        // Railings from outside all have to be taken out of found before the rest goes into
        // byPoint. If one is listed twice, the second extract finds nothing, so it is dragged only
        // once.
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
            // The bridge is followed from a length with one held end, which is near, and one free
            // end. With point 0 free near is 1; if both are free or both held, the length is
            // passed over.
            const size_t near = isFree(one.points[0]) ? 1 : 0;
            if (isFree(one.points[near]) || !isFree(one.points[1 - near])) continue;
            const double way = waysTaken(one)[near];
            SplicedBridge_s bridge = std::abs(way) < PointTolerance ? SplicedBridge_s() : SplicedBridgeFrom(one, near, way);
            // A chain counts only with two lengths or more and if its far end is held again. An
            // end that doesn't move gives an empty chain and stops here as well.
            if (bridge.lengths.size() < 2 || isFree(bridge.end)) continue;
            for (auto& [length, own] : bridge.lengths) {
                // Lengths from outside all bring no shift that belongs to this drag.
                length.shift = &bays;
                // The copy has to be made first, because length and own are moved from below.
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
        // Whatever has got its ways as a bridge, a rail or a part beside another grid must not get
        // others from the bridge it touches.
        std::unordered_set<int> known = onRamps;
        for (const auto& [one, own] : besideOthers) known.insert(one.id);
        for (const auto& [one, own] : splicedBridges) bridges.Add(one, own);
        for (const Reach_s& one : others.IsAlone() ? std::vector<Reach_s>() : all)
            if (leadsToOther(one)) {
                bridges.Add(one, waysTaken(one));
                known.insert(one.id);
            }
        const auto isOutside = [this](std::vector<Vector_c> points) {
            // Both ends of such a pipe may lie in the houses and only its middle outside. With two
            // points the index is 1, so this adds the middle between them.
            if (!points.empty()) points.push_back((points.front() + points[points.size() / 2]) / 2);  // of a pipe from wall to wall
            return std::ranges::any_of(points, [this](const Vector_c& p) { return others.StandOutside({p}, area.plan); });
        };
        for (const int id : bridges.PartsAround()) {
            const auto own = reaches.find(id);
            if (known.contains(id) || placed.contains(id) || ramps.Parts().contains(id)) continue;
            if (own != reaches.end() && (stairs.IsStep(id) || stairs.IsAlongFlight(*own->second))) continue;
            Reach_s one{id, PointsThatLie(id), 0, 0, &bays};
            const std::vector<double> ways = isOutside(one.points) ? bridges.WaysOf(one.points) : std::vector<double>();
            // A level bar whose ends rise equally is not fixed here, so that TurnWithSlopes can
            // still turn it.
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
        // Another grid holds an end if the way it takes differs from the one it was given: {300,
        // 300} against {300, 0} is such a bridge. What is in onRamps is not held by other grids,
        // so it doesn't count here any more.
        return !std::ranges::equal(waysOfPoints(one), waysTaken(one), isSame);
    }

    // An end that another grid holds stays there.
    std::vector<double> waysTaken(const Reach_s& one) const {
        std::vector<double> own = waysOfPoints(one);
        // The step to the place is turned back into a length along the axis, so what other grids
        // shift sideways is not in it. This needs a direction of length 1.
        for (size_t i = 0; i < own.size(); ++i) own[i] = Dot(taken(one, one.points[i], direction * own[i]) - one.points[i], direction);
        return own;
    }

    void stayOnBearers() {
        const auto mayChange = [this](const Reach_s& one) {
            return typeOf(one.id) == DB_PART && !isConcretePart(*read<db_part_s>(one.id)) && !byPoint.contains(one.id) &&
                   !onRamps.contains(one.id) && !stairs.IsStep(one.id) && !IsLocked(one.id) && !moving.contains(one.id);
        };
        for (const int id : StayOnBearers(ways, all, mayChange)) {
            // Its ways for single points would otherwise win over the new way when waysOfPoints is
            // asked.
            onStairs.erase(id);
            fixed.insert(id);
        }
    }

    // A raked floor is one piece: what lies level on a sloping girder that goes up as a whole does so, too, and what lies on that. Steps
    // along one that gets steeper or flatter go up or down as it does under them.
    void raiseWithRakers() {
        Ids_t carrying;
        std::unordered_map<int, Slope_s> rakers;
        for (const Reach_s& one : all) {
            PartAxes_s axes;
            const BayShift_c::Ends_s by = wayOf(one.id);
            // Skips what is level and what stays or goes down as a whole: {0, 0} and {-200, -200}
            // are passed over, {200, 200} and {0, 500} are taken.
            if (one.high - one.low < PointTolerance || (isShifted(by) && by.low < PointTolerance) || !IsStraightPart(one, axes)) continue;
            if (IsSteep(one.id, axes.frame.x) || IsOfBracing(one.id) || stairs.IsAlongFlight(one)) continue;
            const std::vector<double> own = waysOfPoints(one);
            rakers.emplace(one.id, Slope_s{.a = one.points[0],
                                           .b = one.points[1],
                                           .newA = one.points[0] + direction * own[0],
                                           .newB = one.points[1] + direction * own[1],
                                           .height = axes.height,
                                           .middle = MiddleOfSection(axes)});
            carrying.push_back(one.id);
        }
        // The list grows while it is walked, so that what lies on a raised part is found in turn;
        // hence the index and no iterators. Each part that is added is in fixed by then and can't
        // be added again, so the loop ends.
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
                // Parts that were added on the way lie level and have no entry in rakers, so the
                // top of their box is enough. Under a raking girder the top depends on where the
                // step lies.
                const double top = raker == rakers.end() ? under.max.z : topOf(raker->second, box);
                if (stairs.IsStep(id) || !isShifted(wayOf(id)) || std::abs(box.min.z - top) > besideRaker) continue;
                const bool isTurning = !isShifted(whole);
                if (isTurning && !isAlong(raker->second, *one->second)) continue;  // purlins lie on it otherwise
                // A girder that goes up as a whole by 200 gives 200 to all that lies on it. On one
                // that turns each step goes by the difference of the tops under it, so steps near
                // the end that stays go less.
                const double by = isTurning ? topAfter(raker->second, box) - top : whole.low;
                // Also for a step whose way is right already: it must not be turned with the slope
                // later.
                if (isTurning) placed.insert(id);
                if (std::abs(wayOf(id).low - by) < PointTolerance) continue;
                ways.at(id) = {by, by};
                byPoint.erase(id);
                fixed.insert(id);
                carrying.push_back(id);
            }
        }
    }
    // Used twice: as the margin of the search around a carrier, and as the greatest gap or overlap
    // that still counts as lying on it.
    static constexpr double besideRaker = 20;
    static bool isAlong(const Slope_s& raker, const Reach_s& step) {
        const Vector_c along = raker.b - raker.a;
        if (step.points.size() != 2) return false;
        const Vector_c run = step.points[1] - step.points[0];
        // Compares the directions in plan by their cross product: a step 1000 long may be off by
        // less than 10 sideways. A raker without any length in plan never fits.
        return std::abs(along.x * run.y - along.y * run.x) < 0.01 * std::hypot(along.x, along.y) * geometry::Length(run);
    }
    // Takes a copy, since it puts the new ends into the raker. The upright share of the offset of
    // the section changes with the slope, so it is scaled to keep the offset square to the girder
    // as it was.
    static double topAfter(Slope_s raker, const geometry::Extrema_c& over) {
        const double before = flatnessOf(raker);
        raker.a = raker.newA;
        raker.b = raker.newB;
        raker.middle.z *= flatnessOf(raker) / before;
        return topOf(raker, over);
    }
    static double flatnessOf(const Slope_s& raker) {
        // The length in plan divided by the true length: 1 for a level girder, 0.8 for one that
        // rises 3 on 4. A plumb one would give 0, by which topOf can't divide; raiseWithRakers
        // leaves out steep ones beforehand.
        return std::hypot(raker.b.x - raker.a.x, raker.b.y - raker.a.y) / Distance(raker.a, raker.b);
    }
    static double topOf(const Slope_s& raker, const geometry::Extrema_c& over) {  // where it is highest under that
        const Vector_c along = raker.b - raker.a;
        double top = std::min(raker.a.z, raker.b.z);
        // Projects the four corners of the box onto the line in plan. Beyond an end the height of
        // that end counts.
        for (const double x : {over.min.x, over.max.x})
            for (const double y : {over.min.y, over.max.y}) {
                const double at = ((x - raker.a.x) * along.x + (y - raker.a.y) * along.y) / (along.x * along.x + along.y * along.y);
                top = std::max(top, std::lerp(raker.a.z, raker.b.z, std::clamp(at, 0.0, 1.0)));
            }
        const double flatness = flatnessOf(raker);
        // Depths square to the girder become heights when divided by its flatness. With a height
        // of 400, flatness 0.8 and no offset the top is 200 / 0.8 = 250 above the line.
        return top + (raker.middle.z / flatness + raker.height / 2) / flatness;
    }

    // In another storey plates at the ends of a column stay there, and what is fastened to a part that goes up does so, too.
    BayShift_c::Ends_s wayOf(int id) const {
        const db_part_s* part = isUpright ? read<db_part_s>(id) : nullptr;
        const db_assembly_s* assembly = part ? read<db_assembly_s>(part->assembly) : nullptr;
        // A part with ways for its points keeps them, and so does one without an assembly or whose
        // main part isn't in ways. Along a level axis this is the plain entry in ways.
        const auto main = assembly && !byPoint.contains(id) ? ways.find(assembly->mainObject) : ways.end();
        if (main == ways.end() || main->first == id) return ways.at(id);
        const Reach_s &own = *reaches.at(id), &column = *reaches.at(main->first);
        // If the main part goes as a whole, the fastened one keeps its own way only if its upper
        // edge is on a line of its shift.
        if (isShifted(main->second)) return own.shift->IsOnLine(own.high, PointTolerance) ? ways.at(id) : main->second;
        constexpr double thick = 60;
        // For a column from 0 to 3000 with ways {0, 500}, a plate from 3000 to 3020 lies within 60
        // of the top and gets {500, 500}. One from 1400 to 1600 is at neither end and keeps its
        // own way.
        const auto isAt = [&own](double end) { return own.low > end - thick && own.high < end + thick; };
        const double by = isAt(column.low) ? main->second.low : main->second.high;
        return isAt(column.low) || isAt(column.high) ? BayShift_c::Ends_s{by, by} : ways.at(id);
    }

    static double wayAt(const Reach_s& one, const BayShift_c::Ends_s& by, double at) {
        // The ends go as by says, points between them as the shift says there. From 0 to 6000 with
        // {0, 300}, the point at 6000 goes 300 and one at 3000 goes At(3000). With equal ways all
        // points go alike.
        const bool isLow = isShifted(by) || at<one.low + PointTolerance, isHigh = at> one.high - PointTolerance;
        return isLow ? by.low : isHigh ? by.high : one.shift->At(at);
    }

    std::vector<double> waysOfPoints(const Reach_s& one) const {
        // The ways found for single points come first, then those from stairs and corners, and
        // only then the ways of the ends. The result is in the order of one.points.
        if (const auto own = byPoint.find(one.id); own != byPoint.end()) return own->second;
        if (const auto own = onStairs.find(one.id); own != onStairs.end() && fixed.contains(one.id)) return own->second;
        std::vector<double> own;
        for (const Vector_c& p : one.points) own.push_back(wayAt(one, wayOf(one.id), Dot(p, direction)));
        return own;
    }

    void raiseRamps() {
        ramps.Raise([this](const Reach_s& one) { return waysOfPoints(one); });
        placed.insert(ramps.Parts().begin(), ramps.Parts().end());
        // Raise has read their ways by now. Left in place they would make moveWhole shift the
        // ramps, which ramps.Place is to put down later.
        for (const int id : isUpright ? ramps.Parts() : std::unordered_set<int>()) {  // they turn from where they are
            ways.at(id) = {};
            byPoint.erase(id);
            onStairs.erase(id);
        }
    }

    void keepCuts() {
        const auto wayOfPart = [this](int id) -> std::optional<BayShift_c::Ends_s> {
            // No single pair of ways describes a part whose points go by ways of their own, so
            // KeepCuts is told that there is none.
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
        // An entry that byPoint already has stays as it is; merge doesn't overwrite it.
        byPoint.merge(onStairs);
        for (const Reach_s& one : all) {
            const auto former = back.find(one.id);
            if (former == back.end() || former->second.points.size() != one.points.size() || ramps.Parts().contains(one.id)) continue;
            std::vector<double> own;
            // Where the part stood before replaces whatever the earlier steps have found. Ramps,
            // and parts whose number of points has changed, are passed over.
            for (size_t i = 0; i < one.points.size(); ++i) own.push_back(Dot(former->second.points[i] - one.points[i], direction));
            ways.at(one.id) = endsOf(one, own, direction);
            byPoint.erase(one.id);
            // Points that go alike need no ways of their own, so {500, 500} can be moved as a
            // whole, while {500, 480} is kept by point.
            if (std::ranges::max(own) - std::ranges::min(own) > PointTolerance) byPoint.emplace(one.id, std::move(own));
        }
        // Last, when byPoint doesn't change any more: placeOf relies on an entry here for each
        // part in byPoint.
        for (const Reach_s& one : all)
            if (const auto own = byPoint.find(one.id); own != byPoint.end()) places.emplace(one.id, stairs.PointsOf(one, own->second));
    }

    Vector_c taken(const Reach_s& one, const Vector_c& p, const Vector_c& by) const {
        const bool isOpening = typeOf(one.id) == DB_ANTIMATERIAL;  // it keeps its size whatever line its edge meets
        // Everything else is put to the other grids, which may give another place than p + by.
        return staysLevel(one) || isOpening || onRamps.contains(one.id) ? p + by : others.Place(p, by, one.points, area.plan);
    }

    Vector_c placeOf(const Reach_s& one, const BayShift_c::Ends_s& by, const Vector_c& p) const {
        const auto own = byPoint.find(one.id);
        if (own == byPoint.end()) return taken(one, p, direction * wayAt(one, by, Dot(p, direction)));
        const std::vector<Vector_c>& there = places.at(one.id);
        const size_t which = size_t(std::ranges::find(one.points, p) - one.points.begin());
        // The crown is not among the points, so it has no way of its own and takes the middle of
        // the ways of both ends.
        const Vector_c crown = direction * ((own->second.front() + own->second.back()) / 2);  // of an arc
        return taken(one, p, which < there.size() ? there[which] - p : crown);
    }

    bool goesAside(const Reach_s& one) const {  // one of its ends, as at the corner of a railing
        const auto found = places.find(one.id);
        for (size_t i = 0; found != places.end() && i < one.points.size(); ++i) {
            // What is left after the share along the axis is taken off is movement sideways, which
            // one shift along the axis can't give.
            const Vector_c by = found->second[i] - one.points[i];
            if (Distance(by, direction * Dot(by, direction)) > PointTolerance) return true;
        }
        return false;
    }

    // What keeps its shape, in groups that go equally far: what joins two of them moves with both. The rest waits.
    void moveWhole() {
        std::map<double, Ids_t> whole;  // by their way
        AlikeMeasures_c alike(0.05);
        // The ramps are put down by another step, yet they belong to what the caller is told.
        moved = ramps.Parts();
        for (const Reach_s& one : all) {
            const BayShift_c::Ends_s by = wayOf(one.id);
            // A way of zero is no reason to skip a part that still has a point going sideways.
            if (moving.contains(one.id) || (isShifted(by) && std::abs(by.low) < PointTolerance && !goesAside(one))) continue;
            moved.insert(one.id);
            // If another grid holds one point back, the part can't go as a whole and is reshaped
            // instead.
            const auto goesAlong = [&, way = direction * by.low](const Vector_c& p) {
                return Distance(taken(one, p, way), p + way) < 1e-6;
            };
            // The bars of a wall that grows, too, follow once for both.
            if (isShifted(by) && !grown.contains(one.id) && CanMoveWhole(one.id, moving) && !goesAside(one) &&
                std::ranges::all_of(one.points, goesAlong))
                whole[alike(by.low)].push_back(one.id);
            else
                reshaped.emplace_back(one, by);
        }
        // Holds pointers into reshaped, so it is built only when that list is complete, and
        // nothing may be added while it is in use.
        std::unordered_map<int, const Reshaped_t*> reshapedById;
        for (const Reshaped_t& one : reshaped) reshapedById.emplace(one.first.id, &one);
        size_t left = 0;
        for (const auto& [way, ids] : whole) left += ids.size();
        for (auto& [way, ids] : whole) {
            // Each share is of what is still left: groups of 30 and 10 get 75 and then 100
            // percent. The bolts join after the count, since left doesn't include them.
            const cnclShare_c ofGroup(100. * double(ids.size()) / double(left));
            left -= ids.size();
            const Ids_t bolts = boltsToLonger(ids, reshapedById);
            ids.insert(ids.end(), bolts.begin(), bolts.end());
            // The direction is meant in the global system, so the move must not depend on the one
            // that is current.
            const geometry::SystemScope global{geoTransformation_t()};
            Model_i::Get()->MoveObjects(ids, direction * way);
        }
    }

    Ids_t bentOrStaying() const {
        Ids_t found;
        // Reshaped parts are in moved as well, so they have to be added by themselves. Ramps are
        // in neither loop.
        for (const auto& [one, by] : reshaped) found.push_back(one.id);
        for (const Reach_s& one : all)
            if (!moved.contains(one.id)) found.push_back(one.id);
        return found;
    }

    void reshape() {
        for (const auto& [one, by] : reshaped) {
            if (PointsThatLie(one.id) != one.points) continue;  // it went along
            DragPoints(
                one.id, [&](const Vector_c& p) { return placeOf(one, by, p); }, moving);
        }
        for (const auto& [one, own] : besideOthers) {
            std::vector<Vector_c> to = one.points;
            // These parts have no entry in ways, so their new points come straight from the ways
            // they were found with.
            for (size_t i = 0; i < to.size(); ++i) to[i] += direction * own[i];
            DragPoints(
                one.id, [&](const Vector_c& p) { return placeLike(p, one.points, to); }, moving);
            placed.insert(one.id);
        }
        for (const auto& [id, profile] : grown) {
            if (productmodel::RefuseLocked(id) || RefuseReshaping(id)) continue;
            // Read only now, after the moves, so that the new profile goes onto the part as it
            // stands.
            db_part_s wall = *read<db_part_s>(id);
            wall.profile = profile;
            moved.insert(id);
            Update(wall);
        }
    }

    std::vector<Slope_s> slopesOfReshaped() const {
        std::vector<Slope_s> slopes;
        for (const auto& [one, by] : reshaped)
            if (const std::optional<Slope_s> slope = SlopeOfTurned(one)) slopes.push_back(*slope);
        for (const auto& [length, own] : splicedBridges) {
            const std::optional<Slope_s> slope = SlopeOfTurned(length);
            if (!slope) continue;
            // A length can be in reshaped or be listed twice, but it must give one slope only, and
            // that one marked as part of a bridge.
            std::erase_if(slopes, [&](const Slope_s& known) { return known.id == length.id; });
            slopes.push_back(*slope);
            slopes.back().isOfBridge = true;
        }
        return slopes;
    }

    void followSlopes(std::vector<Slope_s> slopes) {
        std::erase_if(slopes, [this](const Slope_s& slope) { return bracesOfLegs.contains(slope.id); });
        // Along a level axis it goes on without slopes, as OtherSlopes may still find some.
        if (slopes.empty() && isUpright) return;
        // StayAtLeaning needs the braces of walls, too, which are erased from slopes below.
        const std::vector<Slope_s> leaning = slopes;
        const auto isBraceOfWall = [this](const Slope_s& slope) {  // of a bridge, other lengths stand in other grids
            return reaches.contains(slope.id) && IsBraceOfWall(*reaches.at(slope.id), reaches);
        };
        if (isUpright) std::erase_if(slopes, isBraceOfWall);
        for (const Reach_s& one : all)
            if (isHeldOnLevel(one)) placed.insert(one.id);
        // On its own level, under what was level and reaches elsewhere, or what ends on it
        const auto stands = [this](const Reach_s& one, const Slope_s& slope) {
            // Halfway up a slope from 0 to 3000 its line is at 1500: a part that reaches up to
            // 1000 is under it, one up to 1500 is not.
            const bool isUnder = isUpright && one.high < std::lerp(slope.a.z, slope.b.z, shareAlong(slope, one.points[0])) - PointTolerance;
            return isUnder && !one.shift->IsBetween(one.low) && (std::abs(slope.x.z) < 1e-6 || isGirderOfLevel(one));
        };
        std::unordered_set<int> turned;
        if (!slopes.empty()) turned = TurnWithSlopes(slopes, all, placed, stands);
        std::vector<Reach_s> carried;
        if (!slopes.empty() && isUpright) {
            carried = CarriedByOthers(slopes, reaches, !others.IsAlone());
            for (Reach_s& one : carried) one.shift = &bays;
            turned.merge(TurnWithSlopes(slopes, carried, placed, stands));
        }
        if (isUpright)
            StayAtLeaning(leaning, reaches, placed);
        else
            std::ranges::move(OtherSlopes(slopes, all, direction, stairs), std::back_inserter(slopes));
        // TurnWithSlopes has had them all. What is to lie on rafters needs real slopes, so steep
        // and level ones and flights of stairs go now.
        std::erase_if(slopes, [this](const Slope_s& slope) {
            const bool isFlight = reaches.contains(slope.id) && stairs.IsAlongFlight(*reaches.at(slope.id));
            return IsSteep(slope.id, slope.x) || std::abs(slope.x.z) < 1e-6 || isFlight;
        });
        if (slopes.empty()) return;
        for (Slope_s& slope : slopes) slope.isWeb = trusses->IsWeb(slope.id);
        const auto isRaised = [this](int id) {  // since it stood where it goes back
            const auto former = back.find(id);
            return !isUpright && former != back.end() && former->second.isRaised;
        };
        std::vector<const Reach_s*> rest;
        // Points with ways of their own are settled, except for a part that goes back but was
        // raised since: its height still has to follow the slope.
        for (const Reach_s& one : all)
            if (!placed.contains(one.id) && !turned.contains(one.id) && (!byPoint.contains(one.id) || isRaised(one.id)) &&
                !isGirderOfLevel(one))
                rest.push_back(&one);
        for (const Reach_s& one : carried)
            if (!placed.contains(one.id) && !turned.contains(one.id) && one.high - one.low < PointTolerance) rest.push_back(&one);
        StayOnRafters(std::move(slopes), rest, placed);
    }

    // Of towers, where they begin at a raking leg that goes on above: as steep as a roof, but nothing lies on them. Found while they do.
    void findBracesOfLegs() {
        constexpr double flattest = 0.35;
        for (const Reach_s& one : all) {
            // Steeper means a rise of more than 350 on a length of 1000, in either direction.
            const bool slopes = one.points.size() == 2 && std::abs(geometry::Normalised(one.points[1] - one.points[0]).z) > flattest;
            const auto foot = std::ranges::min_element(one.points, {}, &Vector_c::z);
            if (slopes && !RakingLegsAt(*foot, reaches, one.id).empty()) bracesOfLegs.insert(one.id);
        }
    }

    // Between posts that go on above it, with its line, top or underside on a level: what slopes there passes beside it, as the diagonals
    // of a rack do.
    bool isHeldOnLevel(const Reach_s& one) const {
        const Vector_c up{0, 0, 1};
        const std::optional<Member_s> beam = MemberOf(one);
        if (!beam || std::abs(beam->axes.frame.x.z) > 1e-6) return false;
        const double line = one.points[0].z, middle = line + MiddleOfSection(beam->axes).z, half = beam->HalfDepth(up);
        const auto isLevel = [this](double z) {
            return std::ranges::any_of(area.plan.at[2], [z](double level) { return std::abs(level - z) < PointTolerance; });
        };
        // With the line at 2800, the section centred on it and a half depth of 200, a level at
        // 2600, 2800 or 3000 will do.
        if (!isLevel(line) && !isLevel(middle - half) && !isLevel(middle + half)) return false;
        return std::ranges::all_of(PointsThatLie(one.id), [&](const Vector_c& end) {
            constexpr double goingOn = 100;
            // Both ends need such a post: for an end at 2800 and a half depth of 200 it has to
            // reach above 3100.
            return std::ranges::any_of(MembersAt(end, reaches, one.id), [&](const Member_s& post) {
                const bool isPlumb = std::abs(post.axes.frame.x.z) > 1 - 1e-6;  // one that rakes leans otherwise now
                return isPlumb && std::max(post.axes.frame.start.z, post.axes.frame.end.z) > end.z + half + goingOn;
            });
        });
    }

    // 0 at a and 1 at b, for an x of length 1. It isn't clamped, so beyond the ends the height
    // runs on along the slope.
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
            // Along a level axis a raised part goes back in plan only: formerly at (0, 0, 3000)
            // and now at (400, 0, 3200), it comes to (0, 0, 3200).
            for (size_t i = 0; former.isRaised && !isUpright && i < now.size(); ++i) points[i].z = now[i].z;
            if (std::ranges::equal(now, points, isSamePlace)) continue;
            DragPoints(
                id, [&](const Vector_c& p) { return placeLike(p, now, points); }, moving);
        }
    }

    void keepLoads() {
        FormerPoints_t then;
        // The reaches still hold the points from before the moves. The set below hides the member
        // of the same name.
        for (const Reach_s& one : all) then.emplace(one.id, one.points);
        std::unordered_set<int> others = moving;
        for (const auto& [id, former] : back) others.insert(id);
        KeepLoadsOnFloors(then, others);
    }

    // This and the other references are only borrowed; DragBays makes and uses the object within
    // one expression, so they outlast it.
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
    std::optional<Trusses_c> trusses;
    std::unordered_map<int, const Reach_s*> reaches;
    // From findWays on each part in all has an entry here and in reaches, which the calls of at()
    // rely on.
    Ways_t ways;
    std::unordered_map<int, std::vector<double>> onStairs, byPoint;  // ways of each point
    std::unordered_map<int, std::vector<Vector_c>> places;           // of these points then
    std::map<int, std::string> grown;                                // walls, with their new profiles
    std::unordered_set<int> fixed;                                   // they know their way
    std::unordered_set<int> bracesOfLegs;
    // Begins with what is moved elsewhere, so the steps that heed it leave that alone as well.
    std::unordered_set<int> placed = moving;  // by others
    std::vector<Reshaped_t> reshaped;
    std::unordered_set<int> moved;
    // Railings on ramps and parts of bridges; and on the side of another house, with the ways of their points
    std::unordered_set<int> onRamps;
    std::vector<std::pair<Reach_s, std::vector<double>>> besideOthers, splicedBridges;
};

}  // namespace

// The direction has to be of length 1, since products with it are used as distances. The result
// holds what was moved or reshaped here and the parts of ramps, but not what merely followed a
// slope or stands beside another grid.
std::unordered_set<int> DragBays(const BayShift_c& bays, const Vector_c& direction, const GridArea_s& area, const TypedLines_s& typed,
                                 const std::unordered_set<int>& moving, const Ahead_s& ahead) {
    return AlongAxis_c(bays, direction, area, typed, moving, ahead).Drag();
}

}  // namespace model::objects
