/*
 * Works out how far the parts at a grid go when its bays change. WaysOfThings makes a Things_c for
 * one call, and Ways first collects in loose what keeps its size, then takes out again what turns
 * out to reach from line to line. What is left and touches is gathered into things by thingsAmong,
 * and wayOf gives a thing one way for all its parts. Those ways serve the loads next, then move
 * into the result, which the last steps correct. The order matters, because loose, goesWith and
 * ways are shared and change between the steps.
 */
#include "corpa/objects/frames.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <ranges>

#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars_of_railings.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/rails_at_stairs.h"
#include "corpa/objects/things.h"
#include "corpa/records/load.h"

using geometry::Dot, geometry::Extrema_c;

namespace model::objects {

// Meant to run once for an object: it fills the members as it goes and moves ways out at the end.
ThingWays_s Things_c::Ways() {
    for (const Reach_s& one : all)
        if (isBody(one) && !(isAcross(one) ? standsOnLines(one) : reachesLines(one))) loose.insert(one.id);
    // Needs the loop above to be through, so that a part finds what it stands on in loose,
    // wherever that comes in the list.
    for (const Reach_s& one : all)
        if (!loose.contains(one.id) && standsOnLoose(one)) loose.insert(one.id);
    // Taking one part out may let another one reach a line, so this goes on until a whole pass
    // changes nothing. Both tests must answer no for a part that is no longer loose, or the loop
    // would not end.
    for (bool isLonger = true; isLonger;) {
        isLonger = false;
        for (const Reach_s& one : all) {
            if (!goesOnToLine(one) && !isBetweenLengths(one)) continue;
            loose.erase(one.id);
            isLonger = true;
        }
    }
    // A member gets another length only if all its ends are held at a frame; one end in the open,
    // or on something longer, keeps it loose.
    for (const Reach_s& one : all)
        if (loose.contains(one.id) && memberOf(one) && !isAcross(one) && !stairs.IsAlongFlight(one) && !standsAlongFooting(one) &&
            std::ranges::all_of(one.points, [&](const Vector_c& end) { return isAtFrame(end, one.id) && !liesOnLonger(one, end); }))
            loose.erase(one.id);
    for (const Reach_s& one : all)
        if (const Ids_t webs = loose.contains(one.id) ? websAbove(one) : Ids_t(); !webs.empty()) {
            loose.erase(one.id);
            for (const int id : webs) loose.erase(id);
        }
    // Collected first and taken out afterwards, so that loose stays the same while the rails are
    // tested.
    for (const Reach_s& one : all)
        if (loose.contains(one.id) && isRailOfFrame(one)) handRails.insert(one.id);
    for (const int id : handRails) loose.erase(id);
    findPlatforms();
    findGates();
    findDoorways();
    findOpenings();
    findPads();
    findDoors();
    findRowsOfOpenings();
    findCores();
    // Touching a stringer does not join a step to it in thingsAmong, so the steps of a flight are
    // tied to each other here. A step is listed with itself as well, which does no harm, as a part
    // is taken once.
    for (const Ids_t& steps : stairs.Flights())
        for (const int step : steps) std::ranges::copy(steps, std::back_inserter(goesWith[step]));
    findPlanks();
    findRows();
    std::vector<Thing_s> things, whole;
    Ids_t everything;
    std::ranges::transform(all, std::back_inserter(everything), &Reach_s::id);
    for (const Thing_s& one : thingsAmong(everything)) std::ranges::move(partedAtRails(one), std::back_inserter(whole));
    for (const Thing_s& one : whole) {
        // One way can't suit a thing that ends at two lines, or that a moving line would run past.
        // Such a thing is taken apart below and gathered again.
        const bool isThrough = one.lines.size() > 1 || isPushedOut(one);
        if (!shareOut(one) && !isThrough) {
            things.push_back(one);
            continue;
        }
        // The landing leaves loose and is noted as spanning, so the rest of the stair no longer
        // hangs on the second line when it is gathered anew.
        if (const Ids_t landing = landingAtOtherLine(one); !landing.empty()) {
            for (const int id : landing) loose.erase(id);
            spanning.insert(landing.begin(), landing.end());
            std::ranges::copy(thingsAmong(one.parts), std::back_inserter(things));
            continue;
        }
        for (const int id : isThrough ? one.parts : Ids_t())  // each flight goes with its own line
            if (stairs.IsStep(id))
                std::erase_if(goesWith[id], [&](int other) { return stairs.IsStep(other) && !stairs.AreOfOneFlight(id, other); });
        for (const int id : isThrough ? one.parts : Ids_t())  // what runs on to the lines, as roofs do, makes nothing one
            if (const Reach_s& part = *reaches.at(id); !stairs.IsStep(id) && (isSloping(part) || (!isAcross(part) && runsOn(part))))
                loose.erase(id);
        std::ranges::copy(thingsAmong(one.parts), std::back_inserter(things));
    }
    const auto place = [this](const Thing_s& one) {
        if (const std::optional<double> way = wayOf(one))
            for (const int id : one.parts) ways[id] = *way;
    };
    std::ranges::for_each(things, place);
    // Needs the ways of all things, so it follows the first placing. The things that hold no
    // joists are placed a second time, once shareBesideFrames has run.
    const auto others = std::ranges::stable_partition(things, [this](const Thing_s& one) { return holdJoistsUnder(one); });
    if (!underFrames.empty()) {
        shareBesideFrames();
        std::ranges::for_each(others, place);  // with the joists beside them
    }
    // Loads take the way of what they rest on, so they come after the last placing.
    for (const Reach_s& one : all)
        if (read<db_load_s>(one.id)) keepLoad(one);
    // From here on the member ways has been moved from and must not be read; the ways are in
    // found.whole.
    ThingWays_s found{.whole = std::move(ways), .ofCorners = {}};
    for (const Reach_s& one : all)
        if (isBody(one) && !found.whole.contains(one.id) && (isFloor(one) || (between.contains(one.id) && !memberOf(one))))
            found.ofCorners.emplace(one.id, waysOfCorners(one, found.whole));
    // An opening goes as far as what it is cut from, even if it had a way of its own before.
    for (const Reach_s& one : all)
        if (const auto host = isOpening(one.id) ? found.whole.find(castOf(one.id)) : found.whole.end(); host != found.whole.end())
            found.whole[one.id] = host->second;
    for (const int id : handRails)  // where one ends in a bay, it goes with that, whatever lines carry the girders
        if (const Reach_s& one = *reaches.at(id); goesOn(one))
            found.ofCorners.emplace(id, waysOfPoints(one, shift.Of(one.low, one.high).low, shift.Of(one.low, one.high).high));
    // These steps change found one after the other, so a later one sees what the earlier ones have
    // left. Moving one of them changes what it starts from.
    stretchBetween(found);
    meetInBays(found);
    SpreadUnderRails(reaches, found.whole);
    EndRailsAtStairs(reaches, stairs, found.whole);
    endBesidePosts(found);
    stayUnderWalls(found);
    followPosts(found);
    followStringers(found);
    meetOverPosts(found);
    spreadRacks(found, SpreadBarsOfRailings(reaches, found.whole));
    stayAtNodes(found);
    return found;
}

Ids_t Things_c::landingAtOtherLine(const Thing_s& stair) {
    std::map<size_t, Ids_t> ending;
    bool hasFlight = false;
    for (const int id : stair.parts) {
        const Reach_s& one = *reaches.at(id);
        if (!loose.contains(id) || isAcross(one) || stairs.IsStep(id)) continue;
        hasFlight |= stairs.IsAlongFlight(one);
        for (const auto& [line, at] : linesWhereEnds(one)) ending[line].push_back(id);
    }
    if (!hasFlight || ending.size() != 2) return {};
    const Ids_t &first = ending.begin()->second, &last = ending.rbegin()->second, &fewer = first.size() < last.size() ? first : last;
    return std::ranges::all_of(fewer, [this](int id) { return isLevel(*reaches.at(id)); }) ? fewer : Ids_t();
}

// Splits a thing at rails that lead from a kept bay to something that goes another way. The rails
// are taken out of loose on trial, and the pieces left are measured; a rail that doesn't join
// pieces with different ways is put back.
std::vector<Things_c::Thing_s> Things_c::partedAtRails(const Thing_s& thing) {
    const auto isHeld = [this](const Reach_s& rail, double end) { return postAt(rail, end) || !linesOf(end, end).empty(); };
    const auto leadsOn = [&](int id) {
        const Reach_s& one = *reaches.at(id);
        return !isAcross(one) && !shift.OfKeptBays(one.low, one.high) && isLevel(one) && isHeld(one, one.low) && isHeld(one, one.high) &&
               BelongsToRailing(id);
    };
    const auto isOfKeptBay = [this](int id) { return shift.OfKeptBays(reaches.at(id)->low, reaches.at(id)->high).has_value(); };
    Ids_t rails;
    if (std::ranges::any_of(thing.parts, isOfKeptBay)) std::ranges::copy_if(thing.parts, std::back_inserter(rails), leadsOn);
    if (rails.empty()) return {thing};
    for (const int id : rails) loose.erase(id);
    std::unordered_map<int, std::optional<double>> kept;  // how far their bays go
    for (const Thing_s& piece : thingsAmong(thing.parts))
        for (const int id : piece.parts) kept.emplace(id, shift.OfKeptBays(piece.low, piece.high));
    for (const int id : rails) {
        std::set<std::optional<double>> joined;
        // A piece that is in no kept bay counts as a value of its own here, so a rail between it
        // and a kept bay stays out of loose and lets the two part.
        for (const Reach_s* const other : beside(*reaches.at(id)))
            if (const auto known = kept.find(other->id); known != kept.end()) joined.insert(known->second);
        if (joined.size() < 2) loose.insert(id);
    }
    return thingsAmong(thing.parts);
}

// Spreads from a first part through what touches it or goes with it. The ids are just where it
// starts: loose parts beyond them are taken in too, and those that are not loose are passed over.
std::vector<Things_c::Thing_s> Things_c::thingsAmong(const Ids_t& ids) {
    std::vector<Thing_s> things;
    std::unordered_set<int> known;
    for (const int first : ids) {
        if (!loose.contains(first) || !known.insert(first).second) continue;
        Thing_s& thing = things.emplace_back(Thing_s{.parts = {first}, .lines = {}});
        // Counts by index because parts grows inside the loop, which would break iterators.
        for (size_t i = 0; i < thing.parts.size(); ++i) {
            const Reach_s& one = *reaches.at(thing.parts[i]);
            thing.low = std::min(thing.low, one.low);
            thing.high = std::max(thing.high, one.high);
            if (!isAcross(one) && !stairs.IsAlongFlight(one)) thing.lines.merge(linesWhereEnds(one));
            if (const auto line = heldAt.find(one.id); line != heldAt.end()) thing.heldAt = line->second;
            Ids_t others = goesWith[one.id];
            for (const Reach_s* const other : beside(one))
                if (!(stairs.IsStep(one.id) && isOnStringer(*other)) && !(stairs.IsStep(other->id) && isOnStringer(one)))
                    others.push_back(other->id);
            for (const int other : others)
                if (loose.contains(other) && known.insert(other).second) thing.parts.push_back(other);
        }
        const bool isOnPosts = std::ranges::any_of(thing.parts, [this](int id) { return onPosts.contains(id); });
        // Where no part ends at a line, the lines within its extent count, unless it rests on
        // posts that set its place.
        if (thing.lines.empty() && !isOnPosts) thing.lines = linesOf(thing.low, thing.high);
    }
    return things;
}

// The first rule that applies wins. One locked part holds the whole thing at 0, which is a way
// like others and gets noted; an empty answer leaves its parts without one.
std::optional<double> Things_c::wayOf(const Thing_s& one) {
    if (std::ranges::any_of(one.parts, IsLocked)) return 0;
    if (one.heldAt) return shift.Nearest(*one.heldAt);
    const double middle = (one.low + one.high) / 2;
    if (const std::optional<double> way = wayOfBeamOn(one)) return way;
    if (const BayShift_c* const roof = linesOfRoof(one); roof && !roof->IsOnLine(middle, AtLine)) return evenly(*roof, middle);
    const bool isInMiddle = !one.IsNarrow() && shift.IsInMiddle(middle);  // and stays there, as a truss under purlins does
    if (const std::optional<double> way = one.lines.empty() && !isInMiddle ? wayOfRowAt(one) : std::nullopt) return way;
    return shift.OfWhole(one.low, one.high).value_or(shift.Nearest(one.lines.empty() ? middle : one.lines.begin()->second));
}

double Things_c::wayOfPlace(double low, double high) const { return shift.OfWhole(low, high).value_or(shift.Nearest((low + high) / 2)); }

// Tells whether a line would pass an edge of the thing. Say a line at 0 goes 500 and a thing that
// begins at 200 goes 0: the line ends at 500, past that edge, if Joint is small against these
// distances.
bool Things_c::isPushedOut(const Thing_s& one) {
    if (one.lines.empty() || one.IsNarrow()) return false;
    if (std::ranges::any_of(one.parts, [this](int id) { return stairs.IsAlongFlight(*reaches.at(id)); })) return false;
    const double way = wayOf(one).value_or(0);
    constexpr double everywhere = Extrema_c::big;
    return std::ranges::any_of(shift.LinesBetween(-everywhere, everywhere), [&](const BayShift_c::Way_s& line) {
        return (line.at < one.low - Joint && line.at + line.by > one.low + way + Joint) ||
               (line.at > one.high + Joint && line.at + line.by < one.high + way - Joint);
    });
}

// A load goes with the parts under it if all its points rest on parts with the same way: 250 and
// 250 give 250, but 250 and 0 give none. Then it follows its bay as a whole, unless a point
// between lines lies in the middle or where a part ends; in that case it gets no entry.
void Things_c::keepLoad(const Reach_s& load) {
    std::optional<double> way;
    bool isCarried = true, endsAtParts = false;
    for (const Vector_c& p : load.points) {
        const double at = Dot(p, direction);
        const auto endsHere = [at](const Reach_s& one) { return std::min(std::abs(one.low - at), std::abs(one.high - at)) < Joint; };
        const Ids_t there = partsAt(p);
        endsAtParts |=
            shift.IsBetween(at) && (shift.IsInMiddle(at) || std::ranges::any_of(there, [&](int id) { return endsHere(*reaches.at(id)); }));
        const auto riding = std::ranges::find_if(there, [this](int id) { return ways.contains(id); });
        isCarried &= riding != there.end() && (!way || *way == ways.at(*riding));
        if (isCarried) way = ways.at(*riding);
    }
    if (!isCarried) way = endsAtParts ? std::nullopt : shift.OfWhole(load.low, load.high);
    if (way) ways[load.id] = *way;
}

// Drops what is not in reaches, since keepLoad looks the ids up with at, which throws. Loads are
// dropped as well, so that one load never rides on another and their order doesn't matter.
Ids_t Things_c::partsAt(const Vector_c& p) const {
    Extrema_c box;
    box.Add(p);
    box.Grow(Joint);
    Ids_t there = Model_i::Get()->ObjectsInBox(box);
    std::erase_if(there, [this](int id) { return !reaches.contains(id) || read<db_load_s>(id); });
    return there;
}

ThingWays_s WaysOfThings(const std::vector<Reach_s>& all, const Vector_c& direction, const GridPlan_s& plan, BayShift_c& shift,
                         const Stairs_c& stairs, const Trusses_c& trusses) {
    return Things_c(all, direction, plan, shift, stairs, trusses).Ways();
}

}  // namespace model::objects
