/*
 * Keeps plates, bolts and member ends that were joined by hand fitting together when members get
 * another length or slope. EndAtOwnPlates only evens out how far member ends are to go and writes
 * nothing to the model. OwnBolts_c has to be built while the parts still lie in their old places,
 * because it copies them; TurnWithMembers and StayOnSlopes compare such old places with the
 * present ones, so they come after the members have moved. The constructor also notes in a set
 * kept per model which bolts were without fault, and PartsOfMisplacedBolts empties that set to
 * report those that have one now.
 */
#include "corpa/objects/own_bolts.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/grid_bays.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/misfits.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/own_holes.h"
#include "corpa/objects/place.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/straight_member.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"

using geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double nearEnd = 500;  // farther on bolts belong to what passes there

std::set<int>& noted() { return perModel<std::set<int>>(); }

bool isSamePlace(const Vector_c& a, const Vector_c& b) { return Distance(a, b) < PointTolerance; }

// Bolts and welds with a father belong to something else and are passed over. The bolts list this
// part among their own, so it is taken out at the end; each other part comes once.
Ids_t joinedByHand(int part) {
    Ids_t others;
    for (const int id : db().Referrers(part)) {
        if (find(id)->father) continue;
        if (const auto* bolts = read<db_bolt_s>(id))
            for (const int other : bolts->parts) addOnce(others, other);
        else if (const auto* weld = read<db_weld_s>(id))
            addOnce(others, weld->main == part ? weld->secondary : weld->main);
    }
    std::erase(others, part);
    return others;
}

// Tests the upright box around the plate, grown by Joint on its sides, not its true shape. A plate
// without extents holds nothing.
bool liesOn(const Vector_c& end, int plate) {
    geometry::Extrema_c box;
    if (!Model_i::Get()->GetExtrema(plate, GlobalBox, box)) return false;
    box.Grow(Joint);
    return box.Contains(end);
}

double toNearest(const Vector_c& p, const Reach_s& one) { return std::min(Distance(p, one.points[0]), Distance(p, one.points[1])); }

// Plates, and short bars such as cleats and splices
bool isPiece(int id, const Reach_s& member) {
    constexpr double longest = 1000;
    const db_part_s* const part = read<db_part_s>(id);
    if (!part || isConcretePart(*part)) return false;
    const double length = Distance(pointAt(part->start), pointAt(part->end));
    // The limit is half the member's length but at most 1000: beside a member of 1600 a bar must
    // be shorter than 800, beside one of 6000 shorter than 1000. Plates count at any length.
    return isPlate(*part) || length < std::min(longest, Distance(member.points[0], member.points[1]) / 2);
}

// Where two bars go on as each other, one beside the other
std::optional<std::pair<Vector_c, Vector_c>> lappedEnds(const Reach_s& one, const Reach_s& other) {
    constexpr double parallel = 0.999;
    const auto isNearer = [&other](const Vector_c& p, const Vector_c& q) { return toNearest(p, other) < toNearest(q, other); };
    // Takes the end of the first bar that is nearer to an end of the other, then the end of the
    // other that is nearer to that one.
    const size_t own = isNearer(one.points[0], one.points[1]) ? 0 : 1;
    const size_t its = Distance(other.points[0], one.points[own]) < Distance(other.points[1], one.points[own]) ? 0 : 1;
    const Vector_c &end = one.points[own], &there = other.points[its], back = Normalised(one.points[1 - own] - end);
    // Both directions lead from the meeting ends back into their bars, so bars that go on as each
    // other have them opposed, with a product near -1. Two bars lying side by side over the same
    // length give +1 and are refused.
    const bool goesOn = Dot(back, Normalised(other.points[1 - its] - there)) < -parallel && Distance(end, there) < nearEnd;
    return goesOn ? std::optional(std::pair(end, there)) : std::nullopt;
}

// Gives the point on the line of a that is nearest to the line of b, so they needn't truly meet.
// With a along x from the origin and b along y through (3, -2, 5), slant is 0 and the result is
// (3, 0, 0). Both x must have length 1, and parallel lines would divide by zero: the caller rules
// them out first.
Vector_c crossing(const solids::PartFrame_s& a, const solids::PartFrame_s& b) {  // on the first one
    const double slant = Dot(a.x, b.x);
    const Vector_c out = b.start - a.start;
    return a.start + a.x * ((Dot(out, a.x) - Dot(out, b.x) * slant) / (1 - slant * slant));
}

}  // namespace

void EndAtOwnPlates(Ways_t& ways, const std::vector<Reach_s>& all, const Vector_c& direction,
                    const std::function<BayShift_c::Ends_s(int)>& wayOf, const std::unordered_set<int>& fixed) {
    std::unordered_map<int, const Reach_s*> members;  // that get another length
    for (const Reach_s& one : all)
        if (one.high - one.low > PointTolerance && !fixed.contains(one.id) && MemberOf(one)) members.emplace(one.id, &one);
    // Gives a reference into ways, so assigning to it changes the result. The half in which the
    // end lies decides: on a member from 0 to 6000 an end at 5900 is past 3000 and gets high.
    const auto wayOfEnd = [&](const Reach_s& one, const Vector_c& end) -> double& {
        return Dot(end, direction) < (one.low + one.high) / 2 ? ways.at(one.id).low : ways.at(one.id).high;
    };
    // Only a piece that goes as a whole has one way to hand on to a member end; for one that
    // stretches, low and high differ.
    const auto isWhole = [](const BayShift_c::Ends_s& by) { return std::abs(by.low - by.high) < PointTolerance; };
    for (const Reach_s& one : all) {
        if (!members.contains(one.id)) continue;
        for (const int id : joinedByHand(one.id)) {
            const auto other = members.find(id);
            // A lap is found from both of its bars, but taken only from the one with the lower id.
            // Ends that were to go by 100 and by 60 both go by 80, so the lap keeps its length.
            if (const auto ends = other == members.end() || id < one.id ? std::nullopt : lappedEnds(one, *other->second)) {
                double &own = wayOfEnd(one, ends->first), &its = wayOfEnd(*other->second, ends->second);
                own = its = (own + its) / 2;
            }
        }
        // Comes after the laps of this bar, so that the way of a plate or cleat at its end
        // replaces the mean set above.
        for (const int id : joinedByHand(one.id)) {
            if (!ways.contains(id) || !isPiece(id, one)) continue;
            const BayShift_c::Ends_s its = wayOf(id);
            for (const Vector_c& end : one.points)
                if (isWhole(its) && liesOn(end, id)) wayOfEnd(one, end) = its.low;
        }
    }
}

namespace {

struct Carried_s {  // a plate on a member, both as they were
    // Both refer to the caller's reaches, which must outlive this.
    const Reach_s &plate, &carrier;
};

// Looks only at welds without a father and only at members in before. Of several members the
// longest carries the plate, and of equally long ones the first found; without one there is no
// carrier.
std::optional<Carried_s> carriedOn(const Reach_s& plate, const std::unordered_map<int, const Reach_s*>& before) {
    const Reach_s* longest = nullptr;
    const auto lengthOf = [](const Reach_s& one) { return Distance(one.points[0], one.points[1]); };
    for (const int id : db().Referrers(plate.id, DB_WELDING)) {
        const db_weld_s& weld = *read<db_weld_s>(id);
        const auto other = find(id)->father ? before.end() : before.find(weld.main == plate.id ? weld.secondary : weld.main);
        if (other == before.end() || !MemberOf(*other->second)) continue;
        if (!longest || lengthOf(*other->second) > lengthOf(*longest)) longest = other->second;
    }
    return longest ? std::optional(Carried_s{plate, *longest}) : std::nullopt;
}

// Plates that only such a one holds, as the seat of a bracket on its web
std::vector<const Reach_s*> weldedOnto(const Reach_s& plate, const std::unordered_map<int, const Reach_s*>& before) {
    std::vector<const Reach_s*> bracket{&plate};
    // The list grows while it is walked, so that plates welded to plates are found in turn. It
    // goes by index because push_back may move the elements.
    for (size_t i = 0; i < bracket.size(); ++i)
        for (const int id : db().Referrers(bracket[i]->id, DB_WELDING)) {
            const db_weld_s& weld = *read<db_weld_s>(id);
            const auto other = find(id)->father ? before.end() : before.find(weld.main == bracket[i]->id ? weld.secondary : weld.main);
            const db_part_s* const part = other == before.end() || find(other->first)->father ? nullptr : read<db_part_s>(other->first);
            // A plate that a member carries itself is left out: it gets a way of its own from that
            // member.
            const bool isLoose = part && isPlate(*part) && !isConcretePart(*part) && !carriedOn(*other->second, before);
            // Without this check two plates welded to each other would be added again without end.
            if (isLoose && !std::ranges::count(bracket, other->second)) bracket.push_back(other->second);
        }
    bracket.erase(bracket.begin());
    return bracket;
}

// As the member has turned, and to where it passes now above or below the plate. None: it is level, or upright
std::optional<geoMatrix4x3_t> wayOnSlope(const Carried_s& one) {
    constexpr double steepest = 0.9, level = 1e-6;
    const std::vector<Vector_c>&then = one.carrier.points, now = PointsThatLie(one.carrier.id);
    const Vector_c x = Normalised(then[1] - then[0]), xNow = Normalised(now[1] - now[0]), axis = geometry::Cross(x, xNow);
    // The z of a unit direction is the sine of its slope. Members level both before and now are
    // left out, and so are those steeper than 0.9, about 64 degrees, before or now. That also
    // keeps the square of run at 0.19 or more for the division below.
    if (std::max(std::abs(x.z), std::abs(xNow.z)) < level || std::max(std::abs(x.z), std::abs(xNow.z)) > steepest) return std::nullopt;
    // The foot is where the plate's first corner meets the old line at a right angle; by is how
    // far the plate has gone already.
    const Vector_c by = PointsThatLie(one.plate.id)[0] - one.plate.points[0], foot = then[0] + x * Dot(one.plate.points[0] - then[0], x);
    const Vector_c there = foot + Vector_c{by.x, by.y, 0} - now[0], run{xNow.x, xNow.y, 0};
    // Finds the point of the new line that lies at the wanted place in plan. With xNow = (0.8, 0,
    // 0.6) and 400 to go in plan, 400 * 0.8 / 0.64 = 500 along the line, which is 400 across and
    // 300 up.
    const Vector_c footNow = now[0] + xNow * (Dot(there, run) / Dot(run, run));
    // Rounding can lift the length of the cross product just above 1, for which asin has no value.
    const double turn = std::asin(std::min(1.0, geometry::Length(axis)));
    // Without a turn the axis has no length and can't be normalised, so only the shift is left.
    return turn < level ? Translation(footNow - foot)
                        : geometry::After(Translation(footNow - foot), Rotation(foot, Normalised(axis), turn));
}

// A haunch ends upright at an end plate, which doesn't turn with the rafter: it keeps its depth there. None: it turns, too
std::optional<geoMatrix4x3_t> wayOfHaunch(const Carried_s& one) {
    constexpr double level = 1e-6, thickest = 100;
    const std::vector<Vector_c>&line = one.carrier.points, now = PointsThatLie(one.carrier.id), &corners = one.plate.points;
    const Vector_c run = Normalised(Vector_c{line[1].x - line[0].x, line[1].y - line[0].y, 0}), &up = read<db_part_s>(one.plate.id)->up;
    // Rise for each unit of horizontal run, not the sine used in wayOnSlope.
    const auto slopeOf = [&run](const std::vector<Vector_c>& points) {
        const Vector_c way = points[1] - points[0];
        return way.z / Dot(way, run);
    };
    const double before = slopeOf(line), after = slopeOf(now);
    // Only a plate standing upright in the vertical plane of the rafter can be sheared in that
    // plane; its normal is then level and square to run.
    if (std::abs(up.z) > level || std::abs(Dot(up, run)) > level) return std::nullopt;
    const auto endsAt = [&](const Vector_c& a, const Vector_c& b) {  // a plate across the rafter
        return std::ranges::any_of(joinedByHand(one.plate.id), [&](int id) {
            geometry::Extrema_c box;
            if (id == one.carrier.id || !Model_i::Get()->GetExtrema(id, GlobalBox, box)) return false;
            const Vector_c size = box.max - box.min;
            box.Grow(Joint);
            box.min.z = -geometry::Extrema_c::big;  // it may have gone up already
            box.max.z = geometry::Extrema_c::big;
            // Measures the box along the run: 10 by 50 with run (0.6, 0.8) gives 6 + 40 = 46, thin
            // enough for a plate across the rafter. Both corners have to lie in it in plan.
            return std::abs(run.x) * size.x + std::abs(run.y) * size.y < thickest && box.Contains(a) && box.Contains(b);
        });
    };
    bool isHeld = false;
    double toFlange = geometry::Extrema_c::big;  // upright, from the line of the rafter
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c &a = corners[i], &b = corners[(i + 1) % corners.size()];
        // An edge with no extent along the run is upright. One such edge within a plate across the
        // rafter is enough.
        isHeld |= std::abs(Dot(b - a, run)) < PointTolerance && endsAt(a, b);
        const double above = a.z - line[0].z - before * Dot(a - line[0], run);
        // Keeps the corner that is upright nearest to the rafter's old line, with its sign:
        // negative below the line.
        if (std::abs(above) < std::abs(toFlange)) toFlange = above;
    }
    if (!isHeld) return std::nullopt;
    const Vector_c moved = PointsThatLie(one.plate.id)[0] - corners[0], by{moved.x, moved.y, 0};
    geoMatrix4x3_t way = Translation(by);
    // A shear, not a turn: x and y only shift, while z grows with the distance along the run. From
    // slope 0 to 0.1 a corner 1000 farther along rises by 100 more. Corners above each other rise
    // alike, so upright edges keep their length.
    way.r[2][0] = (after - before) * run.x;
    way.r[2][1] = (after - before) * run.y;
    // The first terms bring a point of the old line onto the new one. The last keeps the flange at
    // its distance square to the line, which measures more upright on a steeper slope: at 200
    // below, from slope 0 to 0.75, hypot gives 1.25, so it goes down by another 50.
    way.t.z = now[0].z - line[0].z + before * Dot(line[0], run) - after * Dot(now[0] - by, run) +
              toFlange * (std::hypot(1, after) / std::hypot(1, before) - 1);
    return way;
}

// As end plates at the floor, and brackets under treads: not along the member that carries it
bool isLevelOrPlumb(const Carried_s& one) {
    constexpr double slant = 0.001;
    const std::vector<Vector_c>&line = one.carrier.points, &corners = one.plate.points;
    const Vector_c run = Normalised(Vector_c{line[1].x - line[0].x, line[1].y - line[0].y, 0});
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c edge = Normalised(corners[(i + 1) % corners.size()] - corners[i]);
        // One edge along the level run or upright is enough. 0.999 allows about 2.5 degrees.
        if (std::max(std::abs(Dot(edge, run)), std::abs(edge.z)) > 1 - slant) return true;
    }
    return false;
}

}  // namespace

// Expects the members to be in their new places already, with before holding the old ones. Plates
// in moving are left alone, as are those with a father, steps, and level or plumb plates along a
// flight.
void StayOnSlopes(const std::vector<Reach_s>& before, const Stairs_c& stairs, const std::unordered_set<int>& moving) {
    std::unordered_map<int, const Reach_s*> reaches;
    for (const Reach_s& one : before) reaches.emplace(one.id, &one);
    // Points are read and written in global coordinates here, whatever system was current before.
    const geometry::SystemScope global{geoTransformation_t()};
    for (const Reach_s& plate : before) {
        const db_part_s* const part = moving.contains(plate.id) || find(plate.id)->father ? nullptr : read<db_part_s>(plate.id);
        const auto carried = part && isPlate(*part) && !isConcretePart(*part) ? carriedOn(plate, reaches) : std::nullopt;
        if (!carried || stairs.IsStep(plate.id) || (stairs.IsAlongFlight(carried->carrier) && isLevelOrPlumb(*carried))) continue;
        auto way = wayOnSlope(*carried);
        if (!way || productmodel::RefuseLocked(plate.id)) continue;
        if (const auto ofHaunch = wayOfHaunch(*carried)) way = ofHaunch;
        const auto placeOf = [&way](const Vector_c& p) { return geometry::TransformPoint(*way, p); };
        const std::vector<Vector_c> now = PointsThatLie(plate.id);
        const auto isThere = [&](const Vector_c& was, const Vector_c& is) { return isSamePlace(placeOf(was), is); };
        // Nothing is written when the plate already lies where it should, and what hangs on it is
        // left as it is, too.
        if (std::ranges::equal(plate.points, now, isThere)) continue;
        geometry::Extrema_c box;
        // The box of the old corners, since the member ends below are looked up by where they
        // were.
        for (const Vector_c& p : plate.points) box.Add(p);
        box.Grow(Joint);
        const auto take = [&](const Reach_s& one) {
            db_part_s moved = *read<db_part_s>(one.id);
            // Starts from the old points, not the present ones, so a shift that the part has
            // already made isn't added twice. The points have to be in the order of the contour.
            for (size_t i = 0; i < moved.contour.size(); ++i) moved.contour[i].p = placeOf(one.points[i]);
            moved.up = geometry::TransformDirection(*way, moved.up);
            Update(moved);
        };
        take(plate);
        for (const Reach_s* const other : weldedOnto(plate, reaches))
            if (!moving.contains(other->id) && !productmodel::RefuseLocked(other->id)) take(*other);
        // Other members that ended in this plate follow it with that end alone; the carrier has
        // given the plate its way and mustn't be moved by it in turn.
        for (const int id : joinedByHand(plate.id)) {
            const auto member = id == carried->carrier.id || moving.contains(id) ? reaches.end() : reaches.find(id);
            const db_part_s* const ending = member == reaches.end() || !MemberOf(*member->second) ? nullptr : read<db_part_s>(id);
            if (!ending || productmodel::RefuseLocked(id) || RefuseReshaping(id)) continue;
            for (const auto& [point, was] : {std::pair(ending->start, member->second->points[0]), {ending->end, member->second->points[1]}})
                if (box.Contains(was)) {
                    db_point_s changed = *read<db_point_s>(point);
                    changed.p = placeOf(was);
                    Update(changed);
                }
        }
    }
}

// Takes bolts on parts whose ends go by different amounts, and on sloping lines even if these go
// as a whole, as a rafter may still turn. Bolts with a father or with fewer than two parts are
// passed over.
OwnBolts_c::OwnBolts_c(const std::vector<Reach_s>& all, const std::function<BayShift_c::Ends_s(int)>& wayOf) {
    std::unordered_set<int> known;
    const auto slopes = [](const std::vector<Vector_c>& line) {  // one end may rise with a rafter
        return line.size() == 2 && std::abs(line[0].z - line[1].z) > PointTolerance &&
               std::hypot(line[0].x - line[1].x, line[0].y - line[1].y) > PointTolerance;
    };
    for (const Reach_s& one : all) {
        const BayShift_c::Ends_s by = read<db_part_s>(one.id) ? wayOf(one.id) : BayShift_c::Ends_s();
        if (std::abs(by.low - by.high) < PointTolerance && !slopes(one.points)) continue;
        for (const int id : db().Referrers(one.id, DB_SCREW)) {
            const db_bolt_s& bolts = *read<db_bolt_s>(id);
            const std::vector<Vector_c> places = BoltPoints(bolts);
            // The insert comes last, so a group reached through several of its parts is kept once.
            if (find(id)->father || bolts.parts.size() < 2 || places.empty() || !known.insert(id).second) continue;
            // Copies the record and the places, because the model will hold other ones by the time
            // TurnWithMembers runs.
            Group_s group{bolts, pointAt(bolts.start), pointAt(bolts.end), places[0], {}};
            for (const int part : bolts.parts) {
                const db_part_s* const record = read<db_part_s>(part);
                if (!record) continue;
                Part_s& joined = group.parts.emplace_back(part, PointsThatLie(part));
                // Only straight bars get a line. In wayOf a part without one counts as a plate
                // once it has changed its shape.
                const bool isStraight = joined.points.size() == 2 && !isPlate(*record) && record->radius == 0;
                if (isStraight) joined.line = LineOf(*record, joined.points[0], joined.points[1]);
            }
            groups.push_back(std::move(group));
            // Bolts that were at fault before aren't noted, so that they aren't reported as
            // misplaced by this change.
            if (!FaultSincePlaced(id)) noted().insert(id);
        }
    }
}

// Where bolts go that were made like this
std::optional<geoMatrix4x3_t> OwnBolts_c::wayOf(const Group_s& group) {
    std::optional<Vector_c> whole;  // how far a part has gone that is as it was
    struct Turned_s {
        // Only before is a reference, into the group; now is a value, since its frame is worked
        // out on the spot.
        const solids::PartFrame_s &before, now;
    };
    std::vector<Turned_s> reshaped;
    bool isOnTurned = false;  // a plate, with which the end has gone
    for (const Part_s& part : group.parts) {
        const std::vector<Vector_c> now = PointsThatLie(part.id);
        if (now.size() != part.points.size()) return std::nullopt;
        const Vector_c by = now[0] - part.points[0];
        // A part is as it was if all its points have gone by the same vector as its first.
        const bool isWhole =
            std::ranges::equal(now, part.points, [&by](const Vector_c& a, const Vector_c& b) { return isSamePlace(a, b + by); });
        if (!isWhole && !part.line)
            isOnTurned = true;
        else if (!isWhole)
            reshaped.push_back({*part.line, LineOf(*read<db_part_s>(part.id), now[0], now[1])});
        else if (whole && !isSamePlace(*whole, by))
            return std::nullopt;
        else
            whole = by;
    }
    if (reshaped.empty()) return std::nullopt;
    const auto& [before, now] = reshaped[0];
    const Vector_c row = geometry::TransformDirection(BoltSystem(group.bolts).toGlobal, {1, 0, 0});
    constexpr double askew = 0.005;
    // True when the row is neither square to the old bar nor along it. On a bar sloping at 35
    // degrees a level row has cosine 0.82 and sine 0.57; the lesser is well over 0.005, so the
    // bolts only shift with the part that went whole.
    const bool isInLineWithOther = std::min(std::abs(Dot(row, before.x)), geometry::Length(geometry::Cross(row, before.x))) > askew;
    if (whole && !isOnTurned && isInLineWithOther) return Translation(*whole);  // level, as the slots of a tread
    const double along = Dot(group.first - before.start, before.x), length = Distance(before.start, before.end);
    const bool isAtEnd = along > length / 2;
    const Vector_c &end = isAtEnd ? before.end : before.start, &endNow = isAtEnd ? now.end : now.start;
    // Unless a case below says otherwise, the bolts go with the nearer end of the first reshaped
    // bar.
    Vector_c from = end, to = endNow;
    if (isOnTurned) {
        if (std::min(along, length - along) > nearEnd) return std::nullopt;
    } else if (!whole) {
        if (reshaped.size() != 2) return std::nullopt;
        // Two bars more than about 8 degrees apart keep their bolts where their lines cross;
        // nearly parallel ones would put that crossing far away, and keep to the end.
        if (std::abs(Dot(before.x, reshaped[1].before.x)) < 0.99) {
            from = crossing(before, reshaped[1].before);
            to = crossing(now, reshaped[1].now);
        }
    } else if (std::min(along, length - along) > nearEnd || !isSamePlace(endNow - end, *whole)) {
        // Away from the ends, or where the end has gone otherwise than the whole part, the bolts
        // follow that part, brought back onto the bar's new line.
        from = before.start + before.x * along;
        to = now.start + now.x * Dot(from + *whole - now.start, now.x);
        if (Distance(before.x, now.x) < 1e-6) to = from + *whole;  // it lies across what carries it, and may slide there
    }
    const geoMatrix4x3_t way = FromTo(geometry::CoordinateSystem(from, before.x, before.y), geometry::CoordinateSystem(to, now.x, now.y));
    const Vector_c axis = geometry::TransformDirection(BoltSystem(group.bolts).toGlobal, {0, 0, 1});
    // Turning the bolts with the bar is right only while their axis keeps its direction; otherwise
    // they are shifted without a turn.
    const bool leans = Distance(geometry::TransformDirection(way, axis), axis) > 1e-3;  // out of what carries it
    return leans ? Translation(to - from) : way;
}

// Runs after the parts have moved. Groups that are gone, locked or without a clear way are left as
// they are.
void OwnBolts_c::TurnWithMembers() const {
    for (const Group_s& group : groups) {
        const int id = group.bolts.id;
        const std::optional<geoMatrix4x3_t> way = find(id) && !productmodel::RefuseLocked(id) ? wayOf(group) : std::nullopt;
        if (!way) continue;
        // Starts from the copy made before the move, so the way, which leads from the old place to
        // the new one, is applied to the old place.
        db_bolt_s bolts = group.bolts;
        for (const auto& [point, at] : {std::pair(bolts.start, group.start), std::pair(bolts.end, group.end)})
            PlacePoint(point, geometry::TransformPoint(*way, at));
        Move(bolts, *way);
        db().Update(bolts);
    }
}

std::vector<Ids_t> PartsOfMisplacedBolts() {
    std::vector<Ids_t> parts;
    // The exchange empties the set, so a second call reports nothing until bolts are noted again.
    // Bolts deleted meanwhile are passed over.
    for (const int id : std::exchange(noted(), {}))
        if (find(id) && FaultSincePlaced(id)) parts.push_back(read<db_bolt_s>(id)->parts);
    return parts;
}

}  // namespace model::objects
