/*
 * Recognises stairs among the parts of a model and tells how far each point of them goes when the
 * levels of a building change. The constructor chains steps, the risers of stairs in one piece and
 * bare flights into flights, and extends or shortens these to the floors they serve. FollowLevels
 * then gives both ends of each flight their ways and notes the posts that go along; it has to run
 * before WaysOf and PointsOf give useful answers. WaysOf picks the rule for one part, and PointsOf
 * turns ways into points. Uneven flights are collected outside the object until TakeUnevenFlights
 * fetches them.
 */
#include "corpa/objects/stairs.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <ranges>
#include <set>
#include <span>
#include <string>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/alike_measures.h"
#include "corpa/objects/bare_flights.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/kept_footings.h"
#include "corpa/objects/place.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"
#include "corpa/records/component.h"
#include "geometry/polygons.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr double LeastRise = 100, MostRise = 350, MostGoing = 450, WidestStep = 3500, SameRise = 5, SameWidth = 20;
constexpr double Uneven = 50;        // a floor may be to the last step, for what is laid on it
constexpr double Railing = 1400;     // no railing is higher
constexpr double Below = 400;        // steps and landings lies what carries them
constexpr double Beside = 250;       // flights stand their stringers and railings
constexpr double WidestGate = 5500;  // from post to post
constexpr double Landing = 2500;     // what stands on one is no farther from its flight
constexpr double WidestLanding = 4000;
constexpr double OnFloor = 200;                    // the axis of a stringer ends above that on which it stands
constexpr double OnSteps = 150;                    // lies no rail: that begins above the middles of the steps and their stringers
constexpr double OnLevel = 130, UnderFloor = 300;  // the structure ends below its level by what is laid on it

double inPlan(const Vector_c& a, const Vector_c& b) { return std::hypot(b.x - a.x, b.y - a.y); }
// From 400 below the floor to 1400 above it, so stringers and landing beams count as well as
// handrails.
bool isAtHeightOf(double floor, double z) { return z > floor - Below && z < floor + Railing; }
// The record is read as the last test, so code that has passed isPost may dereference
// read<db_part_s> for the same id.
bool isPost(const Reach_s& one) {
    return one.points.size() == 2 && inPlan(one.points[0], one.points[1]) < PointTolerance && read<db_part_s>(one.id);
}

std::string kindOf(int id) {  // of what can be a step; else empty
    const db_part_s* part = typeOf(id) == DB_PART ? read<db_part_s>(id) : nullptr;
    const auto* component = typeOf(id) == DB_MACRO ? dynamic_cast<const db_component_fields_s*>(find(id)->record.get()) : nullptr;
    return part ? part->profile : component ? component->name : std::string();
}

std::string nameOf(int id) {
    const db_part_s* const part = read<db_part_s>(id);
    return part ? part->name : kindOf(id);
}

// For a riser middle is its upper end, not a middle. halfWidth may stay 0 there, as a later step
// of the same flight can bring it.
struct Step_s {
    int id = 0;
    Vector_c middle;
    double halfWidth = 0;
    double foot = 0;  // of a riser
};
using Steps_t = std::vector<Step_s>;

// Each is as much higher than the last one, and beside it or, on a ladder, above it.
bool isFlight(const Steps_t& steps) {
    if (steps.size() < 3) return false;
    // Compares with the mean rise, not with the step before, so small errors don't add up. Heights
    // 0, 175, 350, 525 pass; 0, 175, 350, 700 have a mean of 233 and fail at the first pair.
    const double rise = (steps.back().middle.z - steps[0].middle.z) / double(steps.size() - 1);
    const auto isOther = [rise](const Step_s& a, const Step_s& b) { return std::abs(b.middle.z - a.middle.z - rise) > SameRise; };
    return std::ranges::adjacent_find(steps, isOther) == steps.end();
}

std::vector<Steps_t> flightsOf(Steps_t steps) {  // all of one kind
    std::ranges::sort(steps, {}, [](const Step_s& step) { return step.middle.z; });
    // A follower has a higher index than its step, hence at least 1, which leaves 0 free for none.
    std::vector<size_t> next(steps.size());  // 0: none
    std::vector<bool> isNext(steps.size());
    for (size_t i = 0; i < steps.size(); ++i) {
        double nearest = std::hypot(MostRise, MostGoing);
        // The steps are sorted by height, so the search can stop at the first one that is too
        // high. Rises of 100 up to 350 and goings up to 450 pass.
        for (size_t j = i + 1; j < steps.size() && steps[j].middle.z - steps[i].middle.z < MostRise; ++j) {
            const double way = Distance(steps[i].middle, steps[j].middle);
            if (steps[j].middle.z - steps[i].middle.z < LeastRise || inPlan(steps[i].middle, steps[j].middle) > MostGoing) continue;
            // A step that follows another one already isn't taken twice, or two flights would
            // merge in it. Of the rest the nearest in space wins.
            if (isNext[j] || way >= nearest) continue;
            nearest = way;
            next[i] = j;
        }
        if (next[i]) isNext[next[i]] = true;
    }
    std::vector<Steps_t> flights;
    for (size_t first = 0; first < steps.size(); ++first) {
        if (isNext[first]) continue;
        Steps_t flight{steps[first]};
        for (size_t i = next[first]; i; i = next[i]) flight.push_back(steps[i]);
        // A chain with uneven rises is dropped as a whole, as is one of fewer than three steps.
        if (isFlight(flight)) flights.push_back(std::move(flight));
    }
    return flights;
}

// Fills plate as it goes, and callers may read it only when the answer is true. The normal has to
// point up, so that origin.z + to is the top.
bool isSlab(int id, PlateFrame_s& plate) {
    const db_part_s* const part = typeOf(id) == DB_PART ? read<db_part_s>(id) : nullptr;
    return part && isPlate(*part) && isConcretePart(*part) && PlacePlate(*part, plate) && plate.normal.z > 0.99;
}

int slabAt(const Vector_c& floor) {  // 0: none
    geometry::Extrema_c box;
    box.Add(floor);
    box.Grow(MostGoing);
    const Ids_t there = Model_i::Get()->ObjectsInBox(box);
    // Looks at what lies within 450 of the point and takes the first slab whose top is less than
    // 50 from it in height. The search goes by boxes, so the point may lie a little beside the
    // slab.
    const auto slab = std::ranges::find_if(there, [&floor](int id) {
        PlateFrame_s plate;
        return isSlab(id, plate) && std::abs(plate.origin.z + plate.to - floor.z) < Uneven;
    });
    return slab == there.end() ? 0 : *slab;
}

// Of a stair in one piece, drawn from its side: where its risers end. `levels`: none where it is a bay that changes.
std::vector<Steps_t> flightsIn(const Reach_s& one, const BayShift_c* levels) {
    Steps_t risers[2], feet;  // upwards, and downwards; first ones that reach down into the floor or beside the landing
    for (size_t i = 0; i < one.points.size(); ++i) {
        // The outline is closed: the last point is followed by the first.
        const Vector_c &a = one.points[i], &b = one.points[(i + 1) % one.points.size()];
        const double rise = std::abs(b.z - a.z);
        // Plumb edges higher than 350 can't be risers, but the lowest riser may run on down into
        // the floor. They are kept apart to be matched with the flight below.
        if (inPlan(a, b) < PointTolerance && rise > MostRise) feet.push_back({one.id, a.z > b.z ? a : b, 0, std::min(a.z, b.z)});
        if (inPlan(a, b) > PointTolerance || rise < LeastRise || rise > MostRise) continue;
        risers[a.z > b.z].push_back({one.id, a.z > b.z ? a : b, 0, std::min(a.z, b.z)});
    }
    const auto isNib = [&](const Steps_t& steps) {  // the lowest: it lies on the floor or landing on which the flight begins
        const Vector_c &first = steps[0].middle, &second = steps[1].middle, &third = steps[2].middle;
        // deeper tells by how much the lowest riser exceeds the regular rise. With a rise of 175
        // and a first riser of 200 it is 25, less than 100, so it counts as a nib where the levels
        // don't decide first. A riser of 340 gives 165 and is a nib only where a slab lies at its
        // top.
        const double top = first.z, foot = steps[0].foot, rise = third.z - second.z, deeper = top - foot - rise;
        if (levels && (levels->IsOnLine(top, SameRise) || (levels->IsOnLine(top, OnLevel) && slabAt(first)))) return true;
        if (levels && levels->IsOnLine(foot, OnLevel)) return false;
        if (std::abs(deeper) < SameRise) return std::abs(inPlan(first, second) - inPlan(second, third)) > SameWidth;
        return deeper < LeastRise || slabAt(first);  // else it stands beside the landing, by whose thickness it is higher
    };
    // Seen along the outline the steps of a flight go up or down, depending on its sense, so the
    // larger set is that of the risers. On a tie the upward one is taken.
    std::vector<Steps_t> flights = flightsOf(std::move(risers[risers[0].size() < risers[1].size()]));
    for (Steps_t& steps : flights) {
        // Only with more than three steps, so that at least three remain for the rises below.
        if (steps.size() > 3 && isNib(steps)) steps.erase(steps.begin());
        const double rise = steps[1].middle.z - steps[0].middle.z;
        const auto isFirst = [&](const Step_s& foot) {
            return std::abs(foot.middle.z + rise - steps[0].middle.z) < SameRise && inPlan(foot.middle, steps[0].middle) < MostGoing;
        };
        // The upper end of a tall edge becomes the first step when it lies one rise under the
        // lowest riser and no more than a going away.
        if (const auto first = std::ranges::find_if(feet, isFirst); first != feet.end()) steps.insert(steps.begin(), *first);
        // The floor gets the plan position and the id of the first riser. By these equal ids of
        // the first two steps findFlights knows a stair in one piece, and PointsOf relies on
        // steps[1] being the first riser.
        steps.insert(steps.begin(), steps[0]);  // the floor on which it begins
        steps[0].middle.z -= rise;
        const db_part_s* part = read<db_part_s>(one.id);
        if (PlateFrame_s plate; part && PlacePlate(*part, plate)) steps[0].halfWidth = std::max(std::abs(plate.from), std::abs(plate.to));
    }
    return flights;
}

// The outermost steps end at the beams of their floors, and may be shorter for that.
void addShorterEnds(std::vector<Steps_t>& flights, std::unordered_map<int, Step_s> others) {
    for (Steps_t& steps : flights)
        for (const bool isUp : {true, false}) {
            // next is where a regular step would follow. It is worked out before the insert, which
            // may move the steps and leave last and before dangling.
            const Step_s &last = isUp ? steps.back() : steps.front(), &before = isUp ? steps[steps.size() - 2] : steps[1],
                         next{0, last.middle * 2 - before.middle, last.halfWidth};
            const auto isNext = [&](const auto& other) {
                const Step_s& step = other.second;
                // The candidate has to fit in height, width and name and lie within half a going
                // of that place.
                return std::abs(step.middle.z - next.middle.z) < SameRise && std::abs(step.halfWidth - next.halfWidth) < SameWidth &&
                       inPlan(step.middle, next.middle) < inPlan(last.middle, next.middle) / 2 && nameOf(step.id) == nameOf(last.id);
            };
            const auto shorter = std::ranges::find_if(others, isNext);
            if (shorter == others.end()) continue;
            // It enters at the regular place instead of its own middle, so that the flight stays
            // straight and even. Erasing it from the others keeps it from ending a second flight.
            steps.insert(isUp ? steps.end() : steps.begin(), {shorter->first, next.middle, next.halfWidth});
            others.erase(shorter);
        }
}

Step_s stepOf(const Reach_s& one) {
    Vector_c sum;
    for (const Vector_c& p : one.points) sum += p;
    // A step given by one point has no width of its own, so half of 1200 is assumed.
    constexpr double placedByPoint = 600;
    Step_s step{one.id, sum / double(one.points.size()), one.points.size() == 1 ? placedByPoint : 0};
    // Half the width is the distance in plan from the middle to the farthest point. For a part
    // with a section that is folded along its axis, the halves of the section are looked at too,
    // and the largest counts.
    for (const Vector_c& p : one.points) step.halfWidth = std::max(step.halfWidth, inPlan(step.middle, p));
    const db_part_s* const part = one.points.size() > 1 ? read<db_part_s>(one.id) : nullptr;
    if (PartAxes_s axes; part && !isPlate(*part) && PlacePart(*part, axes))  // a folded one is as wide as its section
        for (const Vector_c& half : {axes.frame.y * (axes.height / 2), axes.frame.z * (axes.width / 2)})
            step.halfWidth = std::max(step.halfWidth, inPlan({}, half));
    return step;
}

// As they will lie on it
Steps_t stepsOf(const BareFlight_s& flight) {
    constexpr double usualRise = 175;
    // A height of 2800 gives 16 rises and so 17 steps, the foot and the head among them. At least
    // 2 rises are made, as code further on reads the step beside each end.
    const double height = flight.head.z - flight.foot.z, count = std::max(2.0, std::round(height / usualRise));
    Steps_t steps;
    for (double i = 0; i <= count; ++i)
        steps.push_back({flight.id, flight.foot + (flight.head - flight.foot) * (i / count), flight.halfWidth});
    return steps;
}

class Treads_c {  // each a part of its own
public:
    // Steps are sorted into groups by kind and length before any chain is sought, so a flight
    // never mixes kinds. What is 100 or more from its lowest to its highest point, or 3500 wide or
    // more, is no tread.
    void Add(const Reach_s& one, const std::string& kind) {
        double length = 0;
        for (size_t i = 1; i < one.points.size(); ++i) length += Distance(one.points[i - 1], one.points[i]);
        const auto [low, high] = std::ranges::minmax(one.points | std::views::transform(&Vector_c::z));
        const Step_s step = stepOf(one);
        if (high - low < LeastRise && step.halfWidth * 2 < WidestStep) alike[{kind, alikeLengths(length)}].push_back(step);
    }

    // Empties the groups, so it is to be called once, after the last Add.
    std::vector<Steps_t> TakeFlights() {
        std::vector<Steps_t> found;
        std::unordered_map<int, Step_s> others;
        for (auto& [kind, steps] : alike) {
            // Copies are taken before the steps are moved into flightsOf. Those that no flight
            // claims are left for addShorterEnds.
            for (const Step_s& step : steps) others.emplace(step.id, step);
            std::ranges::move(flightsOf(std::move(steps)), std::back_inserter(found));
        }
        for (const Steps_t& steps : found)
            for (const Step_s& step : steps) others.erase(step.id);
        addShorterEnds(found, std::move(others));
        return found;
    }

private:
    std::map<std::pair<std::string, double>, Steps_t> alike;
    AlikeMeasures_c alikeLengths;
};

// Around what a round stair winds. None: it only has a corner.
std::optional<Vector_c> axisOf(std::span<const Vector_c> steps) {
    // Rounded to whole units, so that nearly equal distances tie and the first of them is taken.
    const auto away = [&](const Vector_c& step) { return std::lround(inPlan(steps[0], step)); };
    const size_t far = size_t(std::ranges::max_element(steps, {}, away) - steps.begin());
    if (far < 2) return std::nullopt;
    const Vector_c u = steps[far / 2] - steps[0], v = steps[far] - steps[0];
    // The centre of the circle through the first step, the farthest one and one halfway between.
    // With u = (1000, 1000) and v = (2000, 0), twice is -4000000 and the axis lies at (1000, 0)
    // from the first step. When twice is near 0 the three lie in a line and have no centre.
    const double twice = 2 * (u.x * v.y - u.y * v.x), uu = u.x * u.x + u.y * u.y, vv = v.x * v.x + v.y * v.y;
    if (std::abs(twice) < 1) return std::nullopt;
    const Vector_c axis = steps[0] + Vector_c{(v.y * uu - u.y * vv) / twice, (u.x * vv - v.x * uu) / twice, 0};
    const double radius = inPlan(axis, steps[0]);
    const auto isOnCircle = [&](const Vector_c& step) { return std::abs(inPlan(axis, step) - radius) < 1; };
    // One step more than 1 off the circle is enough to give up the axis; the flight then goes on
    // straight.
    return std::ranges::all_of(steps, isOnCircle) ? std::optional(axis) : std::nullopt;
}

// Where the next step would lie, from one to the last and on. `axis`: of a round stair
Vector_c stepBeyond(const Vector_c& before, const Vector_c& last, const std::optional<Vector_c>& axis) {
    const Vector_c straight = last * 2 - before;
    if (!axis) return straight;
    // Turns the last step about the axis by the angle between the two. From (1000, 0) to (0, 1000)
    // the cosine is 0 and the sine 1, which gives (-1000, 0). The height goes on as on a straight
    // flight.
    const Vector_c from = before - *axis, to = last - *axis;
    const double square = from.x * from.x + from.y * from.y, cosine = (from.x * to.x + from.y * to.y) / square,
                 sine = (from.x * to.y - from.y * to.x) / square;
    return {axis->x + to.x * cosine - to.y * sine, axis->y + to.x * sine + to.y * cosine, straight.z};
}

// And no beam of a floor, nor one of the flats that carry a landing: toe boards are lower, panels higher.
bool isRail(const Member_s& member) {
    constexpr double thick = 100, wide = 60, highestBoard = 200, leastPanel = 500;
    const auto [least, most] = std::minmax(member.axes.height, member.axes.width);
    // A flat of 150 by 6 or a panel of 1000 by 10 is a rail; a flat of 300 by 15 isn't, as it may
    // carry a landing. A tube under 100 in both measures is one in any case.
    return most < thick || (least < wide && (most <= highestBoard || most >= leastPanel));
}

// One set for the whole program: noteUnevenFlights adds to it and TakeUnevenFlights empties it, so
// the ids outlive the Stairs_c that found them.
std::set<int>& unevenFlights() {
    static std::set<int> steps;
    return steps;
}

}  // namespace

// Compares the ways exactly, which works because onFlight and onLanding copy from and to into the
// spot.
bool Stairs_c::Spot_s::IsAtLanding() const { return (on->beginsBetween && ofLevel == on->from) || (on->endsBetween && ofLevel == on->to); }

// The change is spread evenly over the rises. With from 0, to 170 and 18 steps, step 5 goes 170 *
// 5 / 17 = 50. It needs two steps or more.
double Stairs_c::Flight_s::Way(double step) const { return from + (to - from) * step / double(steps.size() - 1); }

// onFlight looks no farther than this box, so it has to be renewed when steps are added beyond it.
void Stairs_c::Flight_s::ReachAround() {
    around = {};
    for (const Vector_c& step : steps) around.Add(step);
    around.Grow(std::max(halfWidth + Beside, Railing));
}

bool Stairs_c::Flight_s::IsBeyond(const Vector_c& p) const {  // on a landing
    if (isWinding) return false;
    const Vector_c run = steps.back() - steps.front(), out = p - steps.front();
    // On a ladder the run in plan is close to 0. Then along stays 0, and nothing counts as beyond.
    const double length = std::hypot(run.x, run.y), along = length < 1 ? 0 : (out.x * run.x + out.y * run.y) / length;
    return along < -1 || along > length + 1;
}

double Stairs_c::Flight_s::StepOf(const Vector_c& ofItself) const {
    const Vector_c &first = steps.front(), run = steps.back() - first, out = ofItself - first;
    const double square = run.x * run.x + run.y * run.y;
    const bool isByHeight = square < 1 || !IsBeyond(ofItself);  // a landing stays as thick as it is
    // Within the flight the height tells the step. On a landing the plan does, and the clamp makes
    // it the first or last step, so the top and underside of the landing go alike.
    return std::clamp(isByHeight ? out.z / run.z : (out.x * run.x + out.y * run.y) / square, 0.0, 1.0) * double(steps.size() - 1);
}

double Stairs_c::Flight_s::ShareAlong(const Vector_c& p) const {  // less than 0 or more than 1 beyond its ends
    const Vector_c run = steps.back() - steps.front(), out = p - steps.front();
    // Divides by the square of the run in plan, so it can't be used on a ladder.
    return (out.x * run.x + out.y * run.y) / (run.x * run.x + run.y * run.y);
}

double Stairs_c::Flight_s::WayAlong(const Vector_c& p) const { return std::lerp(from, to, ShareAlong(p)); }
double Stairs_c::Flight_s::Rise() const { return (steps.back().z - steps.front().z) / double(steps.size() - 1); }
// from and to are ways, not heights, so their difference adds to the old rise. A flight of 17
// rises that gains 170 gets 10 more for each.
double Stairs_c::Flight_s::NewRise() const { return Rise() + (to - from) / double(steps.size() - 1); }
double Stairs_c::Flight_s::Pitch() const { return (steps.back().z - steps.front().z) / inPlan(steps.front(), steps.back()); }
double Stairs_c::Flight_s::NewPitch() const { return Pitch() + (to - from) / inPlan(steps.front(), steps.back()); }

Stairs_c::Stairs_c(const std::vector<Reach_s>& all, const Vector_c& direction, const std::vector<double>& floors)
    : all(all), floors(floors), direction(direction), isUpright(direction.z > 1 - 1e-9) {
    for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    // The order matters. The flights come first, then their ends are moved to floors and landings,
    // and then levels are passed between flights. Whether an end lies between levels is asked
    // last, as it depends on the final steps and shifts.
    findFlights();
    if (isUpright) {
        goOnToFloors();
        endAtLandings();
        reachLandings();
        shareLevels();
    }
    for (Flight_s& flight : flights) {
        const auto isOnGirders = [](const Vector_c& floor, const BayShift_c& levels) {  // or on other steel that lies on its level
            constexpr double highest = 450;
            return !levels.LinesBetween(floor.z - highest, floor.z).empty();
        };
        const auto isBetween = [&](const Vector_c& floor) {
            // An end is between two levels when it lies in the bay, is more than the floor
            // build-up away from a line, has no line within 450 under it and doesn't stand on a
            // slab that belongs to a level.
            return flight.shift->IsInBay(floor.z) && !flight.shift->IsOnLine(floor.z, OnLevel) && !isOnGirders(floor, *flight.shift) &&
                   !isOnSlabOfLevel(floor);
        };
        const Vector_c& foot = flight.steps.front();
        // The foot is tested against the levels of the flight and against its own, which can
        // differ where floors on both sides have other heights.
        flight.beginsBetween =
            isUpright && isBetween(foot) && !flight.ofFoot->IsOnLine(foot.z, OnLevel) && !isOnGirders(foot, *flight.ofFoot);
        flight.endsBetween = isUpright && isBetween(flight.steps.back());
    }
}

// The level may be that of its underside.
bool Stairs_c::isOnSlabOfLevel(const Vector_c& floor) const {
    const auto slab = reaches.find(slabAt(floor));
    return slab != reaches.end() && slab->second->shift->IsOnLine(slab->second->low, PointTolerance);
}

bool Stairs_c::IsAlongFlight(const Reach_s& one) const {
    constexpr double most = 600;  // a stringer may begin below the first step, and end above the last one
    if (one.points.size() != 2 || isPost(one)) return false;
    const auto spotOf = [this](const Vector_c& p) { return onFlight(p) ? onFlight(p) : onLanding(p); };
    const std::optional<Spot_s> a = spotOf(one.points[0]), b = spotOf(one.points[1]);
    // Both ends have to be about as high above the steps, or a brace that crosses the flight would
    // pass for a stringer.
    return a && b && std::abs(a->above - b->above) < most;
}

std::vector<Ids_t> Stairs_c::Flights() const {
    std::vector<Ids_t> steps(flights.size());
    for (const auto& [step, flight] : flightOf) steps[flight].push_back(step);
    // The first id of the following flight is added to this one's list, so lists of flights that
    // meet at a landing have an id in common.
    for (size_t i = 0; i < flights.size(); ++i)
        if (const Flight_s* const next = nextFlight(flights[i]))
            steps[i].push_back(next->piece ? next->piece : steps[size_t(next - flights.data())].at(0));
    return steps;
}

void Stairs_c::FollowLevels() {
    // The ways of the flights have to stand before posts are looked at, since wayOfFoot reads from
    // and to.
    placeFloors();
    noteUnevenFlights();
    std::unordered_map<int, const Reach_s*> diagonals;  // of trusses, whose posts are no railing
    for (const Reach_s& one : all)
        if (one.points.size() == 2 && one.high - one.low > LeastRise && !isPost(one) && !IsAlongFlight(one))
            diagonals.emplace(one.id, &one);
    // A post that meets a diagonal at either end belongs to a truss and is left to the usual
    // rules.
    const auto isOfTruss = [&diagonals](const Reach_s& post) {
        return std::ranges::any_of(post.points, [&](const Vector_c& end) { return !MembersAt(end, diagonals, post.id).empty(); });
    };
    const auto endsAtBlade = [this](const Vector_c& end) {  // or at another bar that shares its storey with others
        const auto isBlade = [](const Member_s& other) { return other.reach->shift->IsShared(other.reach->low); };
        return std::ranges::any_of(MembersAt(end, reaches), isBlade);
    };
    for (const Reach_s& one : all) {
        if (!isPost(one) || one.high - one.low > Railing || isConcretePart(*read<db_part_s>(one.id))) continue;
        if ((!diagonals.empty() && isOfTruss(one)) || std::ranges::all_of(one.points, endsAtBlade)) continue;
        const BayShift_c& shift = *one.shift;
        const Vector_c foot = std::ranges::min(one.points, {}, &Vector_c::z);
        // A post on a level goes with that level, and only if it carries a rail; otherwise it
        // isn't noted at all. One on a stringer goes on to the rules below, though it may be as
        // high as a floor there.
        if ((shift.IsOnLine(foot.z, OnLevel) || isOnSlabOfLevel(foot)) && !standsOnFlight(one)) {
            if (carriesRail(one)) posts.emplace(one.id, shift.At(one.low));
            continue;
        }
        // A beam to which it is fixed from the side comes first, then the flight or landing under
        // its foot. A post with neither is noted only where it begins between lines and doesn't
        // reach up under the next floor.
        const std::optional<double> ofBeam = wayOfBeamBeside(one), way = ofBeam ? ofBeam : wayOfFoot(foot);
        if (way || (shift.IsBetween(one.low) && !shift.IsOnLine(one.high, UnderFloor)))
            posts.emplace(one.id, way.value_or(shift.At(one.low)));
    }
}

// On or beside its stringer, though it may be as high there as a floor.
bool Stairs_c::standsOnFlight(const Reach_s& post) const {
    const std::vector<Member_s> there = MembersAt(std::ranges::min(post.points, {}, &Vector_c::z), reaches, post.id);
    // Asks for something there first: of an empty list all_of would be true, and a post that
    // stands free would count as one on a stringer.
    return !there.empty() && std::ranges::all_of(there, [this](const Member_s& other) {
        return other.reach->high - other.reach->low > LeastRise && IsAlongFlight(*other.reach);
    });
}

// To which a post is fixed from its side. None: it stands beside a stringer, or on no beam of a level.
std::optional<double> Stairs_c::wayOfBeamBeside(const Reach_s& post) const {
    const std::optional<Member_s> own = MemberOf(post);
    if (!own) return std::nullopt;
    geometry::Extrema_c box;
    for (const Vector_c& p : post.points) box.Add(p);
    // The box reaches half the section beyond the axis, as the beam touches the side of the post
    // and not its axis.
    box.Grow(std::max(own->axes.height, own->axes.width) / 2 + Joint);
    std::optional<double> way;
    for (const int id : Model_i::Get()->ObjectsInBox(box)) {
        const auto known = id == post.id ? reaches.end() : reaches.find(id);
        const std::optional<Member_s> other = known == reaches.end() ? std::nullopt : MemberOf(*known->second);
        if (!other || isPost(*other->reach) || isRail(*other) || flightOf.contains(id) || !own->Touches(*other)) continue;
        const Reach_s& beam = *other->reach;
        // One neighbour that doesn't lie across ends the search, even if a fitting beam was found
        // before it.
        if (!other->IsAcross()) return std::nullopt;
        if (beam.shift->IsOnLine(beam.low, UnderFloor)) way = beam.shift->At(beam.low);
    }
    return way;
}

bool Stairs_c::carriesRail(const Reach_s& post) const {
    std::vector<Member_s> there = MembersAt(std::ranges::max(post.points, {}, &Vector_c::z), reaches, post.id);
    std::erase_if(there, [](const Member_s& other) { return isPost(*other.reach); });
    return !there.empty() && std::ranges::all_of(there, isRail);
}

// Those of the floor to which it leads, where there is one: at the next step, or at its last one.
const BayShift_c* Stairs_c::levelsOf(const BayShift_c* own, const Vector_c& last, const Vector_c& next) const {
    constexpr double beside = 200;
    // The place of the next step is tried before that of the last. Only what is level counts, and
    // only if a line of its shift lies within 200 of the floor; without one the flight keeps its
    // own.
    for (const Vector_c& floor : {next, last}) {
        geometry::Extrema_c box;
        box.Add(floor);
        box.Grow(beside);
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto there = reaches.find(id);
            const bool isLevel = there != reaches.end() && there->second->high - there->second->low < PointTolerance;
            if (isLevel && there->second->shift->IsOnLine(floor.z, beside)) return there->second->shift;
        }
    }
    return own;
}

bool Stairs_c::liesLevelAt(const Vector_c& landing, double within) const {
    geometry::Extrema_c box;
    box.Add(landing);
    box.Grow(Beside);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(box), [&](int id) {
        const auto there = reaches.find(id);
        // Goes by the top of the box, not by the axis, since one walks on the top of a beam or
        // plate.
        return there != reaches.end() && there->second->high - there->second->low < PointTolerance &&
               std::abs(BoxOf(id).max.z - landing.z) < within;
    });
}

void Stairs_c::findFlights() {
    Treads_c treads;
    const auto add = [this](const Steps_t& steps) {
        Flight_s flight;
        // add is handed steps whose first id is among the reaches; at() would throw for another
        // one.
        const BayShift_c* const ofStep = reaches.at(steps[0].id)->shift;
        flight.shift = levelsOf(ofStep, steps.back().middle, steps.back().middle * 2 - steps[steps.size() - 2].middle);
        flight.ofFoot = levelsOf(ofStep, steps[0].middle, steps[0].middle * 2 - steps[1].middle);
        for (const Step_s& step : steps) {
            // The index that the flight gets when it is pushed at the end of this function, so no
            // other flight may be added in between.
            flightOf[step.id] = flights.size();
            flight.steps.push_back(step.middle);
            flight.halfWidth = std::max(flight.halfWidth, step.halfWidth);
        }
        // These are copies because the inserts below may move the steps.
        const Vector_c first = flight.steps[0], second = flight.steps[1], last = flight.steps.back();
        const bool isInOnePiece = steps[0].id == steps[1].id;
        if (isInOnePiece) flight.piece = steps[0].id;
        // A straight flight covers the sum of its goings in plan. Ten steps with a going of 280
        // give 2520; if first and last are less than 99 percent of that apart, about 2495, it
        // winds.
        flight.isWinding = !isInOnePiece && inPlan(first, last) < 0.99 * inPlan(first, second) * double(steps.size() - 1);
        if (flight.isWinding) flight.axis = axisOf(flight.steps);
        const auto isFloor = [&](const Vector_c& step, const BayShift_c* levels) {
            // A stair in one piece has its floor from flightsIn already, so it always passes and
            // gets no further steps here.
            return isInOnePiece || (isUpright && levels->IsOnLine(step.z, (second.z - first.z) / 2));
        };
        const Vector_c next = stepBeyond(flight.steps[flight.steps.size() - 2], last, flight.axis);
        // The levels may be those of the steel, and the first or last step close to one.
        // Or the floor lies some steps above its level, as on girders.
        const auto isFloorThere = [&](const Vector_c& step) {
            return !isInOnePiece && (slabAt(step) || (isUpright && liesLevelAt(step, (second.z - first.z) / 4)));
        };
        // The floor is a step too. It is added when the last tread isn't on a level, and also when
        // it is but a slab or something level lies one step on.
        if (!isFloor(last, flight.shift) || isFloorThere(next)) flight.steps.push_back(next);
        const Vector_c below = stepBeyond(second, first, flight.axis);
        const bool beginsOnFloor = isFloorThere(below);
        if (!isFloor(first, flight.ofFoot) || beginsOnFloor) flight.steps.insert(flight.steps.begin(), below);
        const Vector_c ground = below * 2 - first;  // under a plinth, or a step that isn't drawn yet
        // Goes down two rises only where neither the first step nor the one below it is a floor
        // and the one after that is. Otherwise a stair would be drawn on through a floor it
        // already has.
        if (isUpright && !isInOnePiece && !isFloor(first, flight.ofFoot) && !isFloor(below, flight.ofFoot) && !beginsOnFloor &&
            isFloor(ground, flight.ofFoot))
            flight.steps.insert(flight.steps.begin(), ground);
        const Vector_c floor = next * 2 - last;
        const BayShift_c* const ofFloor = levelsOf(ofStep, next, floor);
        const bool isWhole = isUpright && !isInOnePiece && isFloor(flight.steps.front(), flight.ofFoot);  // but for that step
        // The same at the top: one step is missing, and the floor comes after it. Something level
        // at the place of that step speaks against it, as the flight then ends there.
        if (isWhole && !isFloor(last, flight.shift) && !isFloor(next, ofFloor) && isFloor(floor, ofFloor) &&
            !liesLevelAt(next, (second.z - first.z) / 2)) {
            flight.shift = ofFloor;
            flight.steps.push_back(floor);
        }
        flight.ReachAround();
        flights.push_back(std::move(flight));
    };
    for (const Reach_s& one : all) {
        const std::string kind = kindOf(one.id);
        if (kind.empty()) continue;
        if (const std::vector<Steps_t> own = flightsIn(one, isUpright ? one.shift : nullptr); !own.empty()) {
            // The flights of one piece follow each other in flights, so the first index and the
            // count are enough to find them. They are added before those of treads, which aren't
            // known until the loop is done.
            inOnePiece[one.id] = {flights.size(), own.size()};
            std::ranges::for_each(own, add);
            continue;
        }
        treads.Add(one, kind);
    }
    std::ranges::for_each(treads.TakeFlights(), add);
    if (!isUpright) return;
    std::vector<BareFlight_s> bare = BareFlightsAtLandings(all);
    // onFlight needs the flights found so far: a bare flight on which steps are drawn is dropped,
    // or the stair would be there twice.
    std::erase_if(bare, [this](const BareFlight_s& flight) { return onFlight((flight.foot + flight.head) / 2).has_value(); });
    for (const BareFlight_s& flight : bare) {
        add(stepsOf(flight));
        // add has entered the flight as if it were a step. It is taken out again, as its two ends
        // go different ways while a step goes as a whole.
        flightOf.erase(flight.id);
        bareFlights.emplace(flight.id, flights.size() - 1);
    }
}

// How far its stringers lead beyond the steps that are drawn, counted in steps
double Stairs_c::stepsMissing(const Flight_s& flight, bool isUp) const {
    constexpr double uneven = 0.1;  // it may end at the middle of a beam
    const Vector_c &first = flight.steps.front(), run = flight.steps.back() - first;
    const double length = std::hypot(run.x, run.y), count = double(flight.steps.size() - 1);
    double farthest = 0;
    for (const Reach_s& one : all) {
        if (one.points.size() != 2 || one.high - one.low < MostRise || isPost(one)) continue;
        const auto [low, high] = std::ranges::minmax(one.points, {}, &Vector_c::z);
        const Vector_c way = high - low, out = low - first;
        // turn is how far the stringer strays from the run in plan, and along how far it follows
        // it. Both the stray and the error in height may be a tenth of its own height.
        const double turn = (way.x * run.y - way.y * run.x) / length, along = (way.x * run.x + way.y * run.y) / length;
        if (std::max(std::abs(turn), std::abs(way.z - along * flight.Pitch())) > uneven * way.z) continue;
        const double aside = std::abs(out.x * run.y - out.y * run.x) / length, from = flight.ShareAlong(low), to = flight.ShareAlong(high),
                     above = low.z - first.z - run.z * from;
        if (aside > flight.halfWidth + Beside || above > OnSteps || above < -Below || from > 1 || to < 0) continue;
        // With 10 rises and a stringer that ends at share 1.2, two steps are missing at the top.
        // At the foot a share of -0.1 means one.
        farthest = std::max(farthest, (isUp ? to - 1 : -from) * count);
    }
    return farthest;
}

// A stair whose last steps aren't drawn yet leads to the floor at which its stringers end.
void Stairs_c::goOnToFloors() {
    constexpr double fitting = 0.25;  // stringers end a little beyond their last step
    for (Flight_s& flight : flights)
        for (const bool isUp : {false, true}) {
            // Leaves the whole flight, not only this end: stairs in one piece, winding ones and
            // ladders aren't continued.
            if (flight.piece || flight.isWinding || inPlan(flight.steps.front(), flight.steps.back()) < MostGoing) break;
            const BayShift_c*& levels = isUp ? flight.shift : flight.ofFoot;
            const Vector_c last = isUp ? flight.steps.back() : flight.steps.front(),
                           step = last - (isUp ? flight.steps.end()[-2] : flight.steps[1]);
            const double half = std::abs(step.z) / 2, missing = levels->IsOnLine(last.z, half) ? 0 : stepsMissing(flight, isUp);
            std::vector<Vector_c> more{last};
            // With 2.1 steps missing up to three are tried, with 2 just two. It stops early at
            // anything level, which would be a landing.
            while (missing > fitting && double(more.size()) < missing + 1 && !liesLevelAt(more.back(), half)) {
                more.push_back(more.back() + step);
                const BayShift_c* const there = levelsOf(levels, more.end()[-2], more.back());
                // The new steps are only kept once one of them reaches a level. If none does, the
                // flight stays as it was.
                if (!there->IsOnLine(more.back().z, half)) continue;
                levels = there;
                // The first of them is the old last step and is left out. At the foot each goes in
                // front of the one before, which keeps the flight in order from below.
                for (const Vector_c& next : more | std::views::drop(1))
                    flight.steps.insert(isUp ? flight.steps.end() : flight.steps.begin(), next);
                flight.ReachAround();
                break;
            }
        }
}

// The step before the end of a flight may be the edge of its landing already: then nothing comes after it.
void Stairs_c::endAtLandings() {
    const auto topOfBeams = [this](const Vector_c& end, double halfWidth, double lowest, double highest) {
        geometry::Extrema_c box;
        box.Add(Vector_c{end.x, end.y, lowest});
        box.Add(Vector_c{end.x, end.y, highest});
        box.Grow(halfWidth + Joint);
        // Stays far below everything when nothing is found, so the comparisons with it fail.
        double top = -geometry::Extrema_c::big;
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto known = flightOf.contains(id) ? reaches.end() : reaches.find(id);
            if (known == reaches.end() || known->second->high - known->second->low > PointTolerance) continue;
            const std::optional<Member_s> member = MemberOf(*known->second);
            // The highest top under the limit counts. Parts of flights are passed over, as a tread
            // would be taken for the beam of its own landing.
            const double own = BoxOf(id).max.z;
            if (own < highest && !(member && isRail(*member))) top = std::max(top, own);
        }
        return top;
    };
    for (Flight_s& flight : flights) {
        const double rise = flight.steps[1].z - flight.steps[0].z;
        for (const bool isUp : {false, true}) {
            // Shorter flights stay as they are, so one that is cut at both ends still has three
            // steps.
            if (flight.piece || flight.isWinding || flight.steps.size() < 5) break;
            const size_t end = isUp ? flight.steps.size() - 1 : 0;
            const Vector_c &last = flight.steps[end], &before = flight.steps[isUp ? end - 1 : 1];
            const auto isHere = [&last](double floor) { return std::abs(floor - last.z) < OnLevel; };
            if (std::ranges::any_of(floors, isHere)) continue;  // its beams may lie as deep as a step
            const double top = topOfBeams(last, flight.halfWidth, before.z - rise, std::max(last.z, before.z) + rise / 2);
            const auto goesOnAt = [&](const Flight_s& other) {  // as high as that step
                const Vector_c& next = isUp ? other.steps.front() : other.steps.back();
                return &other != &flight && std::abs(next.z - before.z) < rise / 4 && inPlan(next, last) < Landing + other.halfWidth;
            };
            const double away = std::abs(top - before.z);
            // With a rise of 175, a beam whose top is less than 58 from the step before makes that
            // step the edge, and the last one goes. A top farther off has to be nearer to that
            // step than to the last, and another flight has to go on from there.
            if (away < rise / 3 || (away < std::abs(top - last.z) && std::ranges::any_of(flights, goesOnAt)))
                flight.steps.erase(flight.steps.begin() + long(end));
        }
    }
}

// Who goes up a stair comes to its floor by all of its flights, also by those that stand beside that.
void Stairs_c::shareLevels() {
    std::vector<Flight_s*> downwards;
    for (Flight_s& flight : flights) downwards.push_back(&flight);
    // From the top down, as the following flight ends higher and so has its final shift when the
    // one under it copies it.
    std::ranges::sort(downwards, std::greater(), [](const Flight_s* flight) { return flight->steps.back().z; });
    for (Flight_s* const flight : downwards)
        if (const Flight_s* const next = nextFlight(*flight)) flight->shift = next->shift;
    for (Flight_s& flight : flights) {
        const Vector_c& foot = flight.steps.front();
        const auto endsHere = [&foot](const Flight_s& below) {
            const Vector_c& head = below.steps.back();
            return std::abs(head.z - foot.z) < SameRise && inPlan(head, foot) < WidestLanding && below.shift->IsOnLine(head.z, OnLevel);
        };
        // Only a foot that is on no line of its own levels takes over those of a flight that ends
        // there, and that one must end on a line itself.
        const auto below = flight.ofFoot->IsOnLine(foot.z, OnLevel) ? flights.end() : std::ranges::find_if(flights, endsHere);
        if (below != flights.end()) flight.ofFoot = below->shift;
    }
}

// To which its flights and landings lead, and how far it goes for the flight that reaches it. None: they end between two levels.
std::optional<Stairs_c::Level_s> Stairs_c::levelBeyond(const Flight_s& flight, bool isUp) const {
    const Vector_c& landing = isUp ? flight.steps.back() : flight.steps.front();
    if (!(isUp ? flight.endsBetween : flight.beginsBetween))
        return Level_s{landing.z, (isUp ? flight.shift : flight.ofFoot)->At(landing.z)};
    for (const Flight_s& other : flights) {
        const Vector_c &there = isUp ? other.steps.front() : other.steps.back(), &next = isUp ? other.steps.back() : other.steps.front();
        // The far end of the next flight has to lie more than 350 on in the same direction. So the
        // height grows or falls with every call, and the recursion comes to an end.
        const bool isNext = std::abs(there.z - landing.z) < MostRise && inPlan(there, landing) < Landing + other.halfWidth &&
                            std::abs(next.z - landing.z) > MostRise && (next.z > landing.z) == isUp;
        if (const std::optional<Level_s> level = isNext ? levelBeyond(other, isUp) : std::nullopt) return level;
    }
    return std::nullopt;
}

// The last riser of a concrete flight may be the edge of the floor or landing above it.
void Stairs_c::reachLandings() {
    for (const auto& [id, own] : inOnePiece)
        for (size_t i = own.first; i < own.first + own.second; ++i) {
            Flight_s& flight = flights[i];
            const Vector_c next = flight.steps.back() * 2 - flight.steps[flight.steps.size() - 2];
            const auto beginsThere = [&](const Flight_s& other) {
                const Vector_c& first = other.steps.front();
                return &other != &flight && std::abs(first.z - next.z) < SameRise && inPlan(first, next) < Landing + other.halfWidth;
            };
            // A step is added when it reaches a level that the last riser misses, when a slab lies
            // there and not at the riser, or when another flight begins there.
            const bool isAtLevel = !flight.shift->IsOnLine(flight.steps.back().z, OnLevel) && flight.shift->IsOnLine(next.z, OnLevel);
            const bool isAtSlab = slabAt(next) && !slabAt(flight.steps.back());
            if (!isAtLevel && !isAtSlab && std::ranges::none_of(flights, beginsThere)) continue;
            flight.steps.push_back(next);
            flight.around.Add(next);
        }
}

// A landing from which flights lead on to both levels goes its share of their ways, or their steps would differ.
void Stairs_c::placeFloors() {
    for (Flight_s& flight : flights) {
        const std::optional<Level_s> low = levelBeyond(flight, false), high = levelBeyond(flight, true);
        const auto wayOf = [&](double at, bool isLanding, const BayShift_c* levels) {
            // With levels at 0 and 4000 that go 0 and 400, a landing at 2000 goes 200. If one of
            // the two isn't found, the landing goes as its own levels tell.
            return isLanding && low && high ? std::lerp(low->way, high->way, (at - low->at) / (high->at - low->at)) : levels->At(at);
        };
        flight.from = wayOf(flight.steps.front().z, flight.beginsBetween, flight.ofFoot);
        const Vector_c& foot = flight.steps.front();
        // Overrides what was found for the foot, as does a footing near it; the footing is only
        // looked for when no level was found below.
        if (flight.beginsBetween && !flight.ofFoot->IsInBay(foot.z))
            flight.from = flight.ofFoot->At(foot.z);  // on the ground beside a cellar
        else if (const auto ofFooting =
                     flight.beginsBetween && !low ? WayOfFootingNear(foot, flight.halfWidth + Beside, all) : std::nullopt)
            flight.from = *ofFooting;
        flight.to = wayOf(flight.steps.back().z, flight.endsBetween, flight.shift);
    }
    // A second pass, after all flights have both ways: what begins on a landing takes over the way
    // of the flight that ends there.
    for (const Flight_s& flight : flights)  // on one landing, though their steps lead to it at heights that differ by a little
        for (Flight_s& next : flights) {
            const Vector_c &head = flight.steps.back(), &foot = next.steps.front();
            if (flight.endsBetween && next.beginsBetween && std::abs(head.z - foot.z) < LeastRise &&
                inPlan(head, foot) < Landing + next.halfWidth)
                next.from = flight.to;
        }
}

// Where a landing between two floors has a level of its own, its flights may get other risers than each other.
void Stairs_c::noteUnevenFlights() const {
    constexpr double leastStorey = 2300;
    std::vector<const Flight_s*> upwards;
    for (const Flight_s& flight : flights) upwards.push_back(&flight);
    // From the lowest foot up, so that a flight on which another one stands is in fromFloor
    // already.
    std::ranges::sort(upwards, {}, [](const Flight_s* flight) { return flight->steps.front().z; });
    std::unordered_map<const Flight_s*, double> fromFloor;  // how high they end above the last one
    for (const Flight_s* const flight : upwards) {
        const Vector_c& foot = flight->steps.front();
        const auto endsHere = [&foot](const auto& other) {
            const Vector_c& head = other.first->steps.back();
            return std::abs(head.z - foot.z) < SameRise && inPlan(head, foot) < Landing + other.first->halfWidth;
        };
        const auto below = std::ranges::find_if(fromFloor, endsHere);
        // A flight that ends 2300 or more above its floor ends at the next floor, unless that end
        // is known to lie between levels. Heights add up over landings and begin anew at a floor.
        const bool isOnLanding = below != fromFloor.end() && (below->second < leastStorey || below->first->endsBetween);
        const bool wasEven = isOnLanding && std::abs(flight->Rise() - below->first->Rise()) < SameRise;
        const auto isOfIt = [&](const auto& step) { return &flights[step.second] == flight; };
        // Only stairs that were even are noted. If both had 175 and now get 180 and 172, they
        // differ by 8, more than 5, and the upper flight is noted.
        if (wasEven && std::abs(flight->NewRise() - below->first->NewRise()) > SameRise)
            unevenFlights().insert(flight->piece ? flight->piece : std::ranges::find_if(flightOf, isOfIt)->first);
        const double height = flight->steps.back().z - foot.z;
        fromFloor.emplace(flight, isOnLanding ? below->second + height : height);
    }
}

// Which begins on the landing where this one ends. Null: it ends at a floor.
const Stairs_c::Flight_s* Stairs_c::nextFlight(const Flight_s& flight) const {
    const Vector_c& last = flight.steps.back();
    const double rise = last.z - flight.steps[flight.steps.size() - 2].z;
    // A floor within about one rise of the end means that the flight has arrived, so nothing
    // follows it.
    const auto isHere = [&](double floor) { return std::abs(floor - last.z) < rise + SameRise; };
    if (flight.isWinding || std::ranges::any_of(floors, isHere)) return nullptr;
    const Flight_s* next = nullptr;
    double nearest = WidestLanding;
    for (const Flight_s& other : flights) {
        const Vector_c& first = other.steps.front();
        const double away = inPlan(last, first) - other.halfWidth;
        // The next one may begin up to 350 higher or lower, but has to lead on up by at least 100,
        // which also rules out the flight itself.
        if (other.isWinding || std::abs(last.z - first.z) > MostRise || other.steps.back().z < last.z + LeastRise || away >= nearest)
            continue;
        nearest = away;
        next = &other;
    }
    return next;
}

std::optional<Stairs_c::Spot_s> Stairs_c::onFlight(const Vector_c& p) const {
    std::optional<Spot_s> spot;
    double nearest = Landing;
    for (const Flight_s& flight : flights) {
        for (size_t i = 1; i < flight.steps.size() && flight.around.Contains(p); ++i) {
            const Vector_c &a = flight.steps[i - 1], going = flight.steps[i] - a;
            const double square = going.x * going.x + going.y * going.y;
            // On a ladder there is no going in plan, so the share of the step comes from the
            // height.
            const double part = square < 1 ? (p.z - a.z) / going.z : ((p.x - a.x) * going.x + (p.y - a.y) * going.y) / square;
            const double share = std::clamp(part, 0.0, 1.0), away = inPlan(p, a + going * share);
            // Of the flights that fit in height the nearest in plan wins, which matters where
            // flights lie side by side.
            if (away > flight.halfWidth + Beside || away >= nearest || !isAtHeightOf(a.z + going.z * share, p.z)) continue;
            nearest = away;
            const double way = flight.Way(double(i - 1) + share);
            // Level parts beside the first or last step belong to the landing and take its full
            // way instead of a share.
            const bool isBelow = i == 1 && flight.beginsBetween, isAbove = i + 1 == flight.steps.size() && flight.endsBetween;
            constexpr double oneStep = 1.1;
            const double fromLow = double(i - 1) + share, fromHigh = double(flight.steps.size() - 1) - fromLow;
            // A stringer may stand on the floor somewhat behind the first step. Within 2.2 steps
            // of the foot and less than 200 above it, its end goes with the floor.
            const bool standsOnFloor = fromLow < 2 * oneStep && p.z - flight.steps.front().z < OnFloor;
            const double ofEnd = fromLow < oneStep || standsOnFloor ? flight.from : fromHigh < oneStep ? flight.to : way;
            spot = {&flight, way, isBelow ? flight.from : isAbove ? flight.to : way, ofEnd, p.z - a.z - going.z * share};
        }
    }
    return spot;
}

std::optional<Stairs_c::Spot_s> Stairs_c::onLanding(const Vector_c& p) const {
    std::optional<Spot_s> spot;
    double nearest = Landing;
    for (const Flight_s& flight : flights)
        for (const bool isUp : {false, true}) {
            const Vector_c& landing = isUp ? flight.steps.back() : flight.steps.front();
            const double away = inPlan(p, landing);
            if (!(isUp ? flight.endsBetween : flight.beginsBetween) || away >= nearest || !isAtHeightOf(landing.z, p.z)) continue;
            nearest = away;
            // On a landing nothing is shared out, so the ways for levels and stringers are the
            // same one.
            const double way = isUp ? flight.to : flight.from;
            spot = {&flight, way, way, way, p.z - landing.z};
        }
    return spot;
}

// Of a slab or grating on which a flight ends, however deep it is.
std::optional<double> Stairs_c::wayOfLanding(const Reach_s& slab) const {
    if (slab.points.size() < 3) return std::nullopt;
    for (const Flight_s& flight : flights)
        for (const bool isUp : {false, true}) {
            const size_t last = isUp ? flight.steps.size() - 1 : 0, before = isUp ? last - 1 : 1;
            const Vector_c &end = flight.steps[last], beyond = end + (end - flight.steps[before]) / 2;  // there may be a joint between them
            const auto isFar = [&](const Vector_c& corner) { return inPlan(corner, end) > WidestLanding + flight.halfWidth; };
            if (!(isUp ? flight.endsBetween : flight.beginsBetween) || std::abs(end.z - slab.low) > Below) continue;
            // The point half a going on is tried too, as the flight may end at the edge of the
            // slab or just before it. Corners that are too far away tell that it is a floor.
            const bool isThere = geometry::IsInPlan(end, slab.points) || geometry::IsInPlan(beyond, slab.points);
            if (isThere && std::ranges::none_of(slab.points, isFar)) return isUp ? flight.to : flight.from;
        }
    return std::nullopt;
}

// On which a post stands, or beside whose beam.
std::optional<double> Stairs_c::wayOfLandingUnder(const Vector_c& foot) const {
    const auto isOfLanding = [this](const Member_s& other) {
        return other.reach->high - other.reach->low < PointTolerance && !isRail(other) && !flightOf.contains(other.reach->id);
    };
    std::vector<Member_s> there = MembersAt(foot, reaches);
    std::erase_if(there, [](const Member_s& other) { return isPost(*other.reach); });
    const bool isAtBeam = !there.empty() && std::ranges::all_of(there, isOfLanding);
    std::optional<double> way;
    double nearest = Landing;
    for (const Flight_s& flight : flights)
        for (const bool isUp : {false, true}) {
            const Vector_c& landing = isUp ? flight.steps.back() : flight.steps.front();
            const double away = inPlan(foot, landing) - flight.halfWidth, below = std::abs(landing.z - foot.z);
            // With a level beam at the foot the axis lies deeper than the landing, so 400 are
            // allowed. Otherwise the foot must be within 5 of it.
            if (!(isUp ? flight.endsBetween : flight.beginsBetween) || away >= nearest || below > (isAtBeam ? Below : SameRise)) continue;
            nearest = away;
            way = isUp ? flight.to : flight.from;
        }
    return way;
}

std::optional<double> Stairs_c::wayOfFoot(const Vector_c& p) const {
    if (const std::optional<double> ofLanding = wayOfLandingUnder(p)) return ofLanding;
    const std::optional<Spot_s> spot = onFlight(p), landing = spot ? std::nullopt : onLanding(p);
    if (!spot) return landing ? std::optional(landing->way) : std::nullopt;
    if (!spot->on->isWinding) return spot->way;
    constexpr double thickness = 0.3;  // of a step, in rises: the post stands on top of it
    const double step = spot->on->StepOf(p), whole = std::round(step);
    // On a winding stair a post stands on one step. A value of 4.2 becomes 4, so it goes exactly
    // as that step does, while 4.5 stays as it is.
    return spot->on->Way(std::abs(step - whole) < thickness ? whole : step);
}

std::optional<double> Stairs_c::wayOfPosts(const Reach_s& rail) const {
    // Without posts the box stays empty and the function ends before the model is asked.
    const geometry::Extrema_c box = posts.empty() ? geometry::Extrema_c() : BoxOf(rail.id);
    if (box.IsEmpty()) return std::nullopt;
    const std::optional<Member_s> own = MemberOf(rail);
    for (const int id : Model_i::Get()->ObjectsInBox(box)) {
        const auto post = posts.find(id);
        const auto known = post == posts.end() ? reaches.end() : reaches.find(id);
        const std::optional<Member_s> member = known == reaches.end() ? std::nullopt : MemberOf(*known->second);
        // The first post that touches the rail decides. Where one of them is no straight member,
        // overlapping boxes are enough.
        if (post != posts.end() && (!own || !member || own->Touches(*member))) return post->second;
    }
    return std::nullopt;
}

std::vector<double> Stairs_c::waysInOnePiece(const Reach_s& stair, std::span<const Flight_s> own) const {
    std::vector<double> ways;
    std::vector<bool> ofLanding;
    for (const Vector_c& p : stair.points) {
        const auto away = [&p](const Flight_s& flight) {
            return std::min(inPlan(p, flight.steps.front()), inPlan(p, flight.steps.back()));
        };
        // Each point goes with the flight that has an end nearest to it in plan, as the flights of
        // one piece share the outline.
        const Flight_s& flight = *std::ranges::min_element(own, {}, away);
        ways.push_back(flight.Way(flight.StepOf(p)));
        ofLanding.push_back(flight.IsBeyond(p));
    }
    const size_t count = ways.size();  // the underside of a landing is level up to where that of the flight begins
    // Walks the outline forwards, and with count - 1 backwards. Two rounds each way carry the way
    // of a landing along a level edge wherever the walk begins. Without it the underside of the
    // landing would bend where it meets the flight.
    for (const size_t step : {size_t(1), count - 1})
        for (size_t i = 0; i < 2 * count; ++i) {
            const size_t from = i * step % count, to = (from + step) % count;
            if (!ofLanding[from] || ofLanding[to] || std::abs(stair.points[from].z - stair.points[to].z) > PointTolerance) continue;
            ways[to] = ways[from];
            ofLanding[to] = true;
        }
    return ways;
}

// The foot of a stringer stays in its place on the floor: its head ends a little lower or higher, unless that lies on a level. Where it
// goes on level, the foot moves a little along the floor.
void Stairs_c::keepParallel(const Reach_s& stringer, std::vector<Vector_c>& points) const {
    constexpr double farthest = 50;
    const Flight_s* const flight = parallelTo(stringer);
    if (!flight) return;
    // The comparison gives the index: 1 when the first point is the higher one, else 0.
    const size_t foot = stringer.points[0].z > stringer.points[1].z, head = 1 - foot;
    const Vector_c &was = stringer.points[foot], &first = flight->steps.front();
    const double above = was.z - std::lerp(first.z, flight->steps.back().z, flight->ShareAlong(was));
    // Only a stringer that stands at the foot of its flight is corrected; rails and stringers
    // farther up are left alone.
    if (above > OnSteps || was.z > first.z + OnFloor) return;
    const auto isBeam = [](const Member_s& other) {
        return !isPost(*other.reach) && other.reach->high - other.reach->low < PointTolerance;
    };
    const bool isAtLanding = std::ranges::any_of(MembersAt(stringer.points[foot], reaches, stringer.id), isBeam);  // where it stays
    // by is how much longer the run would have to be for the new pitch. With a height of 3100, a
    // pitch of 0.62 and a run of 4990 it is 10, and lowering the head by 6.2 makes it parallel.
    // More than 50 is no small error and isn't touched.
    const double run = inPlan(points[foot], points[head]), by = (points[head].z - points[foot].z) / flight->NewPitch() - run;
    if (std::abs(by) > farthest) return;
    const Vector_c way = points[foot] - points[head];
    if (!flightAtCorner(stringer, stringer.points[head])) {
        if (!endsLevel(stringer, stringer.points[head])) points[head].z -= by * flight->NewPitch();
    } else if (!isAtLanding) {
        // Moves the foot away from the head in plan, by exactly what the run lacks; its height
        // stays.
        points[foot] += Vector_c{way.x, way.y, 0} * (by / run);
    }
}

// Where a stringer or rail goes on level: to whose steps the sloping one is parallel.
const Stairs_c::Flight_s* Stairs_c::flightAtCorner(const Reach_s& one, const Vector_c& end) const {
    constexpr double parallel = 0.99;
    const std::optional<Member_s> own = isUpright && !flights.empty() ? MemberOf(one) : std::nullopt;
    if (!own || isPost(one)) return nullptr;
    const bool isLevel = one.high - one.low < PointTolerance;
    for (const Member_s& next : MembersAt(end, reaches, one.id)) {
        const Reach_s& other = *next.reach;
        const auto endsHere = [&end](const Vector_c& p) { return Distance(p, end) < Joint; };
        const Flight_s* const flight = parallelTo(isLevel ? other : one);
        // One of the two has to be level and the other sloping, and the sloping one decides the
        // flight.
        if (!flight || isPost(other) || (other.high - other.low < PointTolerance) == isLevel) continue;
        const db_part_s &level = *read<db_part_s>(isLevel ? one.id : other.id), &sloping = *read<db_part_s>(isLevel ? other.id : one.id);
        constexpr double longest = 3000;  // else it is a beam of a floor or a catwalk, and keeps its place
        if (level.profile != sloping.profile || (isLevel ? *own : next).length > longest) continue;
        const Vector_c &x = own->axes.frame.x, &u = next.axes.frame.x;
        // Compares the directions in plan without their lengths, as the axis of the sloping one is
        // shorter there. They may differ by about 8 degrees.
        const bool goesOn = std::abs(x.x * u.x + x.y * u.y) > parallel * std::hypot(x.x, x.y) * std::hypot(u.x, u.y);
        if (goesOn && std::ranges::any_of(other.points, endsHere)) return flight;
    }
    return nullptr;
}

// The corner moves a little along the flight: so the one stays parallel to its steps, and the other as high above the landing.
void Stairs_c::keepCorners(const Reach_s& one, const std::vector<double>& ways, std::vector<Vector_c>& points) const {
    constexpr double farthest = 50;
    for (size_t end = 0; end < points.size(); ++end) {
        const Flight_s* const flight = flightAtCorner(one, one.points[end]);
        if (!flight) continue;
        const Vector_c run = flight->steps.back() - flight->steps.front();
        // If the corner goes 100 and the line of the flight there only 88, it lies 12 too high.
        // With a new pitch of 0.6 it moves 20 up the run, where the line is 12 higher.
        const double length = std::hypot(run.x, run.y), by = (ways[end] - flight->WayAlong(one.points[end])) / flight->NewPitch();
        if (std::abs(by) < farthest) points[end] += Vector_c{run.x, run.y, 0} * (by / length);
    }
}

// Its end is sawn square: the lower corner is what stands on the floor.
void Stairs_c::keepOnFloor(const Reach_s& stringer, std::vector<Vector_c>& points) const {
    const std::optional<Member_s> member = isUpright && !isPost(stringer) ? MemberOf(stringer) : std::nullopt;
    const size_t foot = stringer.points[0].z > stringer.points[1].z, head = 1 - foot;
    const std::optional<Spot_s> spot = member ? onFlight(stringer.points[foot]) : std::nullopt;
    if (!spot || stringer.high - stringer.low < LeastRise) return;
    // How far the lower corner is from the floor. Only an end that stood on the floor, within
    // Joint, is kept there.
    const double half = member->HalfDepth(direction), corner = stringer.points[foot].z - half - spot->on->steps.front().z;
    if (std::abs(corner) > Joint) return;
    const auto levelShare = [](const Vector_c& a, const Vector_c& b) { return inPlan(a, b) / Distance(a, b); };
    // A steeper stringer has its lower corner less deep under the axis. With a half depth of 80
    // and a level share that goes from 0.80 to 0.78 this gives -2, and the foot comes down by 2.
    const double deeper = half * (levelShare(points[foot], points[head]) / levelShare(stringer.points[0], stringer.points[1]) - 1);
    points[foot].z += deeper;
}

std::vector<Vector_c> Stairs_c::PointsOf(const Reach_s& one, const std::vector<double>& ways) const {
    std::vector<Vector_c> points;
    for (size_t i = 0; i < one.points.size(); ++i) points.push_back(one.points[i] + direction * ways[i]);
    const auto piece = inOnePiece.find(one.id);
    if (piece == inOnePiece.end()) {
        // The corners come first, as keepOnFloor and keepParallel work on the points as moved so
        // far. keepParallel checks for itself whether the part is a stringer.
        keepCorners(one, ways, points);
        if (points.size() == 2) keepOnFloor(one, points);
        keepParallel(one, points);
        return points;
    }
    // The neighbouring edges are read from this copy, so that one corrected corner doesn't spoil
    // the next.
    const std::vector<Vector_c> stretched = points;
    const size_t count = points.size();
    for (const Flight_s& flight : std::span(flights).subspan(piece->second.first, piece->second.second)) {
        // Its thickness is that under the inner corners, which lie a riser below the outer ones. The floor lies under the first riser.
        const Vector_c first = flight.steps[1], run = flight.steps.back() - first;
        // Way(1) is what the first riser goes, so newRun is the new height from there to the last
        // step.
        const double going = std::hypot(run.x, run.y), by = flight.Way(1), newRun = run.z + flight.to - by;
        const double risers = double(flight.steps.size() - 2), pitch = run.z / going, newPitch = newRun / going;
        const double corner = first.z - run.z / risers, newCorner = first.z + by - newRun / risers;
        const auto along = [&](const Vector_c& p) {
            const Vector_c out = p - first;
            return (out.x * run.x + out.y * run.y) / going;
        };
        // Measured plumb, a slab of the same thickness is higher when it is steeper. From a pitch
        // of 0.6 to 0.65 the factor is 1.023, and 200 become about 204.5.
        const double thicker = std::hypot(1, newPitch) / std::hypot(1, pitch);  // upright
        const auto newHeight = [&](const Vector_c& p) {
            return newCorner + along(p) * newPitch - (corner + along(p) * pitch - p.z) * thicker;
        };
        for (size_t i = 0; i < count; ++i) {  // its underside
            const size_t next = (i + 1) % count;
            const Vector_c &a = one.points[i], &b = one.points[next];
            const double length = along(b) - along(a), middle = (along(a) + along(b)) / 2;
            constexpr double alike = 0.1;
            // An edge of the underside is at least 450 long along the run, has the pitch of the
            // flight within a tenth, and its middle lies between the first and the last step.
            // Treads and risers are too short for that.
            if (std::abs(length) < MostGoing || std::abs((b.z - a.z) / length - pitch) > alike * pitch || middle < 0 || middle > going)
                continue;
            const double height = newHeight(a), slope = (newHeight(b) - height) / length;
            for (const auto& [end, before] : {std::pair(i, (i + count - 1) % count), std::pair(next, (next + 1) % count)}) {
                const Vector_c &from = stretched[before], way = stretched[end] - from;  // the edge that ends there
                const double over = way.z - (along(stretched[end]) - along(from)) * slope;
                if (std::abs(over) < 0.1 * geometry::Length(way)) continue;
                // The corner goes where the new line of the underside meets the neighbouring edge,
                // which keeps that edge in its direction. Edges almost parallel to the underside
                // are passed over, as they would meet it far away or never.
                points[end] = from + way * ((height + (along(from) - along(a)) * slope - from.z) / over);
            }
        }
    }
    return points;
}

// That goes on on the landing where a rail of the flight ends.
std::optional<double> Stairs_c::wayOfLevelRail(const Reach_s& rail, const Vector_c& end) const {
    const std::optional<Member_s> own = rail.points.size() == 2 ? MemberOf(rail) : std::nullopt;
    if (!own || !isRail(*own)) return std::nullopt;
    for (const Member_s& next : MembersAt(end, reaches, rail.id)) {
        const Reach_s& other = *next.reach;
        const auto endsHere = [&end](const Vector_c& p) { return Distance(p, end) < 2 * Joint; };
        if (other.high - other.low > PointTolerance || !isRail(next) || std::ranges::none_of(other.points, endsHere)) continue;
        // Posts under the level rail tell more than the flight and are asked first.
        if (const std::optional<double> ofPosts = wayOfPosts(other)) return ofPosts;
        if (const std::optional<Spot_s> spot = onFlight(end)) return spot->ofLevel;
    }
    return std::nullopt;
}

// Over a landing, without a post: it goes on where that of the flight ends.
std::optional<double> Stairs_c::wayOfRailBefore(const Reach_s& level) const {
    for (const Vector_c& end : level.points)
        for (const Member_s& other : MembersAt(end, reaches, level.id)) {
            const auto endsHere = [&end](const Vector_c& p) { return Distance(p, end) < Joint; };
            const Flight_s* const flight = isRail(other) ? parallelTo(*other.reach) : nullptr;
            // The half of the flight in which the joint lies tells which of its ends the rail goes
            // with.
            if (flight && std::ranges::any_of(other.reach->points, endsHere))
                return flight->ShareAlong(end) < 0.5 ? flight->from : flight->to;
        }
    return std::nullopt;
}

// A post or hanger beside a stair that ends at a beam of the floor, and touches nothing of the stair.
bool Stairs_c::holdsOther(const Reach_s& post) const {
    const std::optional<Member_s> own = MemberOf(post);
    if (!own) return false;
    geometry::Extrema_c whole;
    for (const Vector_c& p : post.points) whole.Add(p);
    whole.Grow(std::max(own->axes.height, own->axes.width) / 2 + Joint);
    const auto isOfStair = [&](int id) {
        const auto known = id == post.id ? reaches.end() : reaches.find(id);
        // Posts are passed over before WaysOf is called, because WaysOf calls holdsOther for posts
        // and the two could go on without end. The empty argument does no harm: only whether there
        // are ways is asked.
        if (known == reaches.end() || isPost(*known->second) || WaysOf(*known->second, {}).empty()) return false;
        const std::optional<Member_s> other = MemberOf(*known->second);
        return !other || own->Touches(*other);
    };
    if (std::ranges::any_of(Model_i::Get()->ObjectsInBox(whole), isOfStair)) return false;
    const Vector_c head = std::ranges::max(post.points, {}, &Vector_c::z);
    return std::ranges::any_of(MembersAt(head, reaches, post.id), [](const Member_s& other) { return !isPost(*other.reach); });
}

// As ties and purlins between the rafters of a roof beside it.
bool Stairs_c::endsAtSlopes(const Reach_s& beam) const {
    return std::ranges::all_of(beam.points, [&](const Vector_c& end) {
        return std::ranges::any_of(MembersAt(end, reaches), [this](const Member_s& other) {
            // What slopes and has no way of its own belongs to something other than a stair, and a
            // beam between two of those stays with it.
            return !isPost(*other.reach) && std::abs(other.axes.frame.x.z) > 0.01 && WaysOf(*other.reach, {}).empty();
        });
    });
}

// To whose steps a stringer or rail is parallel. Null: it slopes otherwise.
const Stairs_c::Flight_s* Stairs_c::parallelTo(const Reach_s& one) const {
    constexpr double uneven = 3;
    if (!isUpright || one.points.size() != 2 || isPost(one) || one.high - one.low < PointTolerance) return nullptr;
    const auto [low, high] = std::ranges::minmax(one.points, {}, &Vector_c::z);
    const Vector_c middle = (low + high) / 2, way = high - low;
    const Flight_s* found = nullptr;
    double nearest = Beside;
    for (const Flight_s& flight : flights) {
        const Vector_c &first = flight.steps.front(), run = flight.steps.back() - first;
        // Judged at the middle of the part, which has to lie over the run of the flight, at
        // railing or stringer height.
        const double length = std::hypot(run.x, run.y), share = flight.ShareAlong(middle);
        if (flight.isWinding || length < 1 || share < 0 || share > 1 || !isAtHeightOf(first.z + run.z * share, middle.z)) continue;
        const double turn = (way.x * run.y - way.y * run.x) / length, along = (way.x * run.x + way.y * run.y) / length;
        // Up to 3 over the whole length of the part, in plan as well as in height, so a long rail
        // has to fit more closely than a short one.
        if (std::abs(turn) > uneven || std::abs(way.z - along * flight.Pitch()) > uneven) continue;
        const double away = inPlan(middle, first + run * share) - flight.halfWidth;
        if (away >= nearest) continue;
        nearest = away;
        found = &flight;
    }
    return found;
}

// On a level of the grid, or where it goes on level.
bool Stairs_c::endsLevel(const Reach_s& stringer, const Vector_c& end) const {
    const auto endsHere = [&end](const Vector_c& p) { return Distance(p, end) < 2 * Joint; };
    return stringer.shift->IsOnLine(end.z, PointTolerance) ||
           std::ranges::any_of(MembersAt(end, reaches, stringer.id), [&](const Member_s& next) {
               return next.reach->high - next.reach->low < PointTolerance && std::ranges::any_of(next.reach->points, endsHere);
           });
}

// An empty answer means that the part isn't moved by a stair; otherwise there is one way for each
// point. The cases go from the surest to the vaguest, and the first that fits decides, so their
// order is part of the rule.
std::vector<double> Stairs_c::WaysOf(const Reach_s& one, const BayShift_c::Ends_s& usual) const {
    if (kindOf(one.id).empty()) return {};
    if (const auto piece = inOnePiece.find(one.id); piece != inOnePiece.end())
        return waysInOnePiece(one, std::span(flights).subspan(piece->second.first, piece->second.second));
    const auto alike = [&](double way) { return std::vector(one.points.size(), way); };
    if (const auto step = flightOf.find(one.id); step != flightOf.end()) {
        const Flight_s& flight = flights[step->second];
        // A step goes by its middle and with one way for all its points, so it stays level.
        return alike(flight.Way(flight.StepOf(stepOf(one).middle)));
    }
    if (const auto post = posts.find(one.id); post != posts.end()) return alike(post->second);
    if (const auto bare = bareFlights.find(one.id); bare != bareFlights.end()) {
        const Flight_s& flight = flights[bare->second];
        std::vector<double> own;
        // A bare flight is told by its two ends: points in its lower half go as the foot, the
        // others as the head.
        for (const Vector_c& p : one.points) own.push_back(p.z < (one.low + one.high) / 2 ? flight.from : flight.to);
        return own;
    }
    std::vector<double> ways;
    const auto [low, high] = std::ranges::minmax(one.points | std::views::transform(&Vector_c::z));
    const bool isLevel = high - low < PointTolerance;
    if (const std::optional<double> ofLanding = isLevel ? wayOfLanding(one) : std::nullopt) return alike(*ofLanding);
    const std::optional<Member_s> member = isLevel ? MemberOf(one) : std::nullopt;
    if (const std::optional<double> ofPosts = member && isRail(*member) ? wayOfPosts(one) : std::nullopt) return alike(*ofPosts);
    if (const std::optional<double> ofRail = member && isRail(*member) ? wayOfRailBefore(one) : std::nullopt) return alike(*ofRail);
    // A level part on a line of the grid stays with the grid. A stringer or rail that goes on
    // level from a flight is the exception: its ways are named here so that PointsOf can move the
    // corner.
    if (isLevel && one.shift->IsOnLine(low, UnderFloor)) {
        const auto isCorner = [&](const Vector_c& end) { return one.points.size() == 2 && flightAtCorner(one, end); };
        return std::ranges::any_of(one.points, isCorner) ? alike(usual.low) : std::vector<double>();
    }
    if (isPost(one)) {  // it carries a landing, or passes
        const Vector_c head = std::ranges::max(one.points, {}, &Vector_c::z);
        const std::optional<Spot_s> step = isConcretePart(*read<db_part_s>(one.id)) ? onFlight(head) : std::nullopt;
        // Its head carries the first step and goes with it, while its foot goes the usual way.
        if (step && std::abs(head.z - step->on->steps[1].z) < SameRise) {  // a plinth
            for (const Vector_c& p : one.points) ways.push_back(p == head ? step->on->Way(1) : usual.low);
            return ways;
        }
        const std::optional<Spot_s> landing = onLanding(head);
        // The post gets longer or shorter: only the head goes with the landing. That is refused
        // where the post holds something that is no part of the stair.
        if (!landing || !landing->on->shift->IsBetween(high) || holdsOther(one)) return {};
        for (const Vector_c& p : one.points) ways.push_back(p == head ? landing->way : usual.low);
        return ways;
    }
    std::vector<const Flight_s*> on;
    std::optional<double> ofLanding;  // from which a bracket may reach back under its flight
    const Flight_s* const parallel = parallelTo(one);
    const auto isOverSteps = [parallel](const Vector_c& p) {
        const auto& steps = parallel->steps;
        return p.z - std::lerp(steps.front().z, steps.back().z, parallel->ShareAlong(p)) > OnSteps;
    };
    const auto staysParallel = [&](const Vector_c& end) {
        return parallel && end.z > parallel->steps.front().z + OnFloor && !endsLevel(one, end);
    };
    // A point that fits none of the cases adds nothing, so ways may end up shorter than the
    // points; the tests after the loop depend on that.
    for (const Vector_c& p : one.points) {
        if (const std::optional<double> ofNext = isLevel ? std::nullopt : wayOfLevelRail(one, p)) {
            ways.push_back(*ofNext);
        } else if (parallel && isOverSteps(p)) {
            ways.push_back(parallel->WayAlong(p));
        } else if (const std::optional<Spot_s> spot = onFlight(p)) {
            if (isLevel && spot->IsAtLanding()) ofLanding = spot->ofLevel;
            // Level parts take the way of a landing at the outer steps. A low end of a stringer
            // goes as the floor it stands on, unless it has to stay parallel to the steps.
            ways.push_back(isLevel ? spot->ofLevel : spot->above < OnSteps && !staysParallel(p) ? spot->ofStringer : spot->way);
            on.push_back(spot->on);
        } else if (const std::optional<Spot_s> landing = onLanding(p)) {
            ways.push_back(landing->way);
        }
    }
    if (!isLevel && one.points.size() == 2 && ways.size() == 2 && !IsAlongFlight(one)) return {};  // a brace or a roof beside it
    if (isLevel && !ways.empty() && endsAtSlopes(one)) return {};
    const auto isOther = [&](double way) { return std::abs(way - ways[0]) > 1; };
    const bool isAlike = std::ranges::none_of(ways, isOther), isAlongFlight = on.size() > 1 && on.front() == on.back();
    if (ways.size() == one.points.size() && isLevel && isAlike) return alike(ways[0]);
    // A bracket with one end at the landing goes with the landing as a whole, or it would tilt.
    if (ways.size() == 2 && one.points.size() == 2 && ofLanding) return alike(*ofLanding);
    if (ways.size() == one.points.size() && !(isLevel && isAlongFlight)) return ways;  // a beam of the floor passes its flight
    // What is left is level and has no common way. Posts under it can still decide; without them
    // it is left to the usual rules.
    const std::optional<double> ofPosts = isLevel ? wayOfPosts(one) : std::nullopt;
    return ofPosts ? alike(*ofPosts) : std::vector<double>();
}

Ids_t TakeUnevenFlights() {
    // The exchange leaves an empty set, so a second call gives nothing until other flights are
    // noted.
    const std::set<int> steps = std::exchange(unevenFlights(), {});
    return {steps.begin(), steps.end()};
}

Ids_t StairsWithAnotherLastStep(int floor, const geometry::Extrema_c& before) {
    PlateFrame_s plate;
    if (!find(floor) || !isSlab(floor, plate)) return {};
    const double top = plate.origin.z + plate.to, higher = std::abs(top - before.max.z);
    // Less than 5 is no change. More than 350 is higher than any rise taken for a step here.
    if (higher < SameRise || higher > MostRise) return {};  // who takes it farther wants it elsewhere
    geometry::Extrema_c around = before;
    around.Grow(MostGoing);
    geometry::Extrema_c stairs = before;
    stairs.Grow(4 * MostGoing);  // their uppermost steps tell the rest
    // Only the box is cut off at the old top: steps of the flight above would otherwise join in.
    stairs.max.z = before.max.z;
    std::vector<Steps_t> flights;
    Treads_c treads;
    for (const int id : Model_i::Get()->ObjectsInBox(stairs)) {
        const std::string kind = id == floor ? std::string() : kindOf(id);
        const Reach_s one{id, kind.empty() ? std::vector<Vector_c>() : PointsThatLie(id)};
        if (one.points.empty()) continue;
        if (std::vector<Steps_t> own = flightsIn(one, nullptr); own.empty())
            treads.Add(one, kind);
        else
            std::ranges::move(own, std::back_inserter(flights));
    }
    std::ranges::move(treads.TakeFlights(), std::back_inserter(flights));
    Ids_t found;
    for (const Steps_t& steps : flights) {
        const Step_s &last = steps.back(), &previous = steps[steps.size() - 2];
        // The edge of a riser is already at the top of its step, while a tread has its middle
        // somewhere in its thickness, so there the top of the box counts.
        const double rise = last.middle.z - previous.middle.z, of = last.id == previous.id ? last.middle.z : BoxOf(last.id).max.z;
        const Vector_c next = last.middle * 2 - previous.middle;
        // The flight ended here if its next step would have come within 50 of the old top, or if
        // its last one lay flush with it. With a rise of 175, a last step at 2825 and an old top
        // of 3000 it did. A new top at 3060 is 60 off, so the stair is reported.
        const bool endedHere = std::abs(of + rise - before.max.z) < Uneven || std::abs(of - before.max.z) < SameRise;
        if (endedHere && around.Contains({next.x, next.y, before.max.z}) && std::abs(of + rise - top) >= SameRise) found.push_back(last.id);
    }
    return found;
}

}  // namespace model::objects
