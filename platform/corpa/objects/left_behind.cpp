/*
 * Decides what becomes of failed connections and of the plates and bolts they still own. The Erase
 * functions search the components of the joined parts and delete what has been replaced, is
 * settled otherwise or lies out of reach; TakeLeftBehindAlong shifts the pieces instead, when the
 * parts have all gone the same way. Many of these judgements rest on the box round a connection's
 * plates and bolts and on how it lies to a part. GoneWithParts has to be asked before a connection
 * runs, as its answer keeps pieces from being moved twice.
 */
#include "corpa/objects/left_behind.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "corpa/members/axes.h"
#include "corpa/members/held.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/joined_ends.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/ties.h"
#include "corpa/objects/unheld.h"
#include "corpa/records/component.h"
#include "geometry/segments.h"
#include "voluma/query_interface.h"

namespace model::objects {

namespace {

using geometry::Extrema_c;

constexpr double farthestHeld = 1000;  // by a gusset
bool isMakerMissing = false;

// Welds and cuts don't count here. The box stays empty if there is nothing to see, so callers test
// for that before they use its middle.
Extrema_c platesAndBoltsOf(int connection) {
    Extrema_c all;
    for (const int id : db().Children(connection))
        if (const int type = typeOf(id); type == DB_PART || type == DB_SCREW)
            if (const Extrema_c box = BoxOf(id); !box.IsEmpty()) {
                all.Add(box.min);
                all.Add(box.max);
            }
    return all;
}

// Only the copy of the first box grows, so `gap` is the whole distance allowed between the two: at
// 5, boxes 4 apart still touch and boxes 6 apart don't.
bool touch(Extrema_c one, const Extrema_c& other, double gap = 5) {
    one.Grow(gap);
    return one.Overlaps(other);
}

// Do plates and bolts lie at that part? Within its box there is room for those that it has left, if it leans.
bool lieAt(const Extrema_c& left, int part) {
    constexpr double gap = 5;
    // For a bar the middle of the pieces must also be near it: with a box whose diagonal is 400,
    // less than 205 away. What is no bar has no finite distance, and there the boxes alone decide.
    const double away = DistanceToBar((left.min + left.max) / 2, part);
    const bool isBar = std::isfinite(away);
    return touch(left, BoxOf(part)) && (!isBar || away < geometry::Distance(left.min, left.max) / 2 + gap);
}

// As this also asks for a secondary, callers may read the first one afterwards.
bool hasFailed(const db_joint_c_tag& joint) { return joint.status == ComponentFailed && !joint.secondaries.empty(); }

Ids_t partsOf(const db_joint_c_tag& joint) {
    Ids_t parts = joint.secondaries;
    parts.push_back(joint.main);
    return parts;
}

// It has lost a part, and those that are still there are held by the other one now.
bool isReplaced(const db_joint_c_tag& joint, const Extrema_c& left, const db_joint_c_tag& other) {
    Ids_t there = partsOf(joint);
    // Only parts at which the pieces still lie stay in the list. If none has been lost, nothing is
    // replaced; if all have, any connection built in that place will do.
    const bool hasLostPart = std::erase_if(there, [&](int part) { return !lieAt(left, part); }) > 0;
    const Ids_t held = partsOf(other);
    return hasLostPart && (there.empty() || std::ranges::any_of(there, [&](int part) { return has(held, part); }));
}

// The secondaries must not be empty, since the first is read before they are counted. Axes may
// also run against each other, hence the absolute value.
bool isSplice(const db_joint_c_tag& joint) {  // of two parts that go on as each other
    constexpr double steepest = 20 * M_PI / 180;
    PartAxes_s one, other;
    const auto *main = read<db_part_s>(joint.main), *second = read<db_part_s>(joint.secondaries[0]);
    return joint.secondaries.size() == 1 && main && second && PlacePart(*main, one) && PlacePart(*second, other) &&
           std::abs(geometry::Dot(one.frame.x, other.frame.x)) > std::cos(steepest);
}

// How far around the place where they meet a part's end and what holds it may lie.
double reachOf(int part) {
    constexpr double slack = 50;
    PartAxes_s axes;
    const auto* record = read<db_part_s>(part);
    // A section 300 high and 150 wide gives 150 + 50 = 200. A part that can't be placed gets the
    // slack alone.
    return record && PlacePart(*record, axes) ? std::max(axes.height, axes.width) / 2 + slack : slack;
}

// How a part that a connection joins was changed since its last run.
struct Moved_s {
    std::array<Vector_c, 2> before, now;

    // Both the record and the former ends are used unchecked, so only parts that have them may be
    // passed.
    explicit Moved_s(int part) {
        const auto& record = *read<db_part_s>(part);
        now = {pointAt(record.start), pointAt(record.end)};
        before = *EndsBefore(part);
    }
    size_t NearerEnd(const Vector_c& place) const { return geometry::Distance(place, before[1]) < geometry::Distance(place, before[0]); }
    Vector_c OfEndNear(const Vector_c& place) const { return now[NearerEnd(place)] - before[NearerEnd(place)]; }
    // Near an end, that end itself must have gone `by`. Farther along only the offset square to
    // the axis counts: if a column moves 200 along a beam that stays, the place keeps its offset
    // from the beam, and the beam agrees with that movement.
    bool IsBesideAsBefore(const Vector_c& place, const Vector_c& by) const {
        constexpr double atEnd = 500, same = 1;
        if (geometry::Distance(place, before[NearerEnd(place)]) < atEnd) return geometry::Distance(OfEndNear(place), by) < same;
        return geometry::Distance(aside(place, before), aside(place + by, now)) < same;
    }

private:
    // The offset from the axis without its share along it: a place 3000 along and 100 beside gives
    // just the 100.
    static Vector_c aside(const Vector_c& p, const std::array<Vector_c, 2>& ends) {
        const Vector_c x = geometry::Normalised(ends[1] - ends[0]), off = p - ends[0];
        return off - x * geometry::Dot(off, x);
    }
};

Ids_t withPoints(const Ids_t& objects) {  // and with what they have made themselves
    Ids_t all = objects;
    // The list grows while it is walked, so what the pieces have made, and the points of that,
    // come in as well. addOnce() keeps a shared point from being moved twice.
    for (size_t i = 0; i < all.size(); ++i) {
        for (const int point : TiedTo(*find(all[i])->record, Role_e::StandsAt)) addOnce(all, point);
        for (const int made : db().Children(all[i])) addOnce(all, made);
    }
    return all;
}

bool isHolding(int connection, int part) {  // with bolts, welds or cuts
    return std::ranges::any_of(db().Referrers(part), [&](int id) { return find(id)->father == connection; });
}

// The box of what leans reaches far beyond its steel: that of a brace may touch the beam from which it has been taken.
bool passesFarFrom(int part, int other, double reach) {
    PartAxes_s one, two;
    const auto isStraight = [](int id) {
        const auto* const record = read<db_part_s>(id);
        return record && record->radius == 0 && !isPolybeam(*record);
    };
    // For anything curved, or no bar, this makes no claim, and callers are left with the boxes.
    if (!isStraight(part) || !isStraight(other) || !IsBarEnding(part, true, one) || !IsBarEnding(other, true, two)) return false;
    // Half the diagonals of both sections: two of 300 by 400 give 500, so at a reach of 1000 the
    // axes must be more than 1500 apart.
    const double halves = (std::hypot(one.height, one.width) + std::hypot(two.height, two.width)) / 2;
    return geometry::DistanceOfSegments(one.frame.start, one.frame.end, two.frame.start, two.frame.end) > reach + halves;
}

}  // namespace

bool AreApart(int part, int other, double reach) { return !touch(BoxOf(part), BoxOf(other), reach); }

bool AreFarApart(int part, int other, double reach) {
    // A reach of 0 still means 1000 here, while one of 1000 means 1200.
    const double farther = std::max(farthestHeld, reach * 1.2);
    const auto hasBox = [](int id, Extrema_c& box) {  // of its solid, as a beam may have been made longer. Holes don't change it
        constexpr int ofSolid = 0;
        const solids::SolidMode mode(solids::GetSolidMode() & ~(HasManyBolts(id) ? solids::ModeBoltHoles : 0u));
        return Model_i::Get()->GetExtrema(id, ofSolid, box);
    };
    Extrema_c one, two;
    // Without a box for both parts the answer is no, so nothing is erased on a guess.
    return hasBox(part, one) && hasBox(other, two) && (!touch(one, two, farther) || passesFarFrom(part, other, farther));
}

void NoteMissingMaker() { isMakerMissing = true; }
// Asking resets it: a second call gives false until another maker is missing.
bool TakeMissingMaker() { return std::exchange(isMakerMissing, false); }

void EraseLeftBehindAt(int connection) {
    const auto* const made = read<db_joint_c_tag>(connection);
    if (!made || made->secondaries.empty()) return;
    // A copy, so that the loop below doesn't read through `made` once something has been erased.
    const db_joint_c_tag joint = *made;
    Extrema_c place;
    place.Add(joint.frame[0]);
    // Around the point where the connection is built, as far as the main part's section reaches.
    // What a failed one has left must overlap this box and also lie at one of the secondaries.
    place.Grow(reachOf(joint.main));
    Ids_t others;
    for (const int id : Model_i::Get()->GetComponents(joint.main)) addOnce(others, id);
    for (const int part : joint.secondaries)
        for (const int id : Model_i::Get()->GetComponents(part)) addOnce(others, id);
    for (const int id : others) {
        const auto* other = read<db_joint_c_tag>(id);
        if (id == connection || !other || !hasFailed(*other)) continue;
        const Extrema_c left = platesAndBoltsOf(id);
        const bool isInPlace =
            !left.IsEmpty() && place.Overlaps(left) && std::ranges::any_of(joint.secondaries, [&](int part) { return lieAt(left, part); });
        if (!isInPlace || !isReplaced(*other, left, joint)) continue;
        // If this connection follows its inputs, the other one loses only its pieces and stays as
        // a component itself.
        if (!FollowsInputs(connection))
            Erase(id);
        else  // its parts may be on their way, too
            for (const int made : db().Children(id)) Erase(made);
    }
}

void EraseReplacedBy(int connection) {
    const auto* const made = read<db_joint_c_tag>(connection);
    if (!made || made->secondaries.empty() || hasFailed(*made)) return;
    Ids_t parts = made->secondaries;
    // In a splice neither part carries the other, so the main one may have left an old connection
    // behind just as well.
    if (isSplice(*made)) parts.push_back(made->main);
    const Vector_c place = made->frame[0];
    for (const int part : parts) {
        int nearest = 0;  // one for each
        double least = 0;
        for (const int id : Model_i::Get()->GetComponents(part)) {
            const auto* other = read<db_joint_c_tag>(id);
            if (!other || !hasFailed(*other) || other->secondaries.size() != 1) continue;
            const bool isCarried = other->secondaries[0] == part || isSplice(*other);  // else somebody has lost his support
            const int carried = other->secondaries[0];
            if (!isCarried || !(AreApart(carried, other->main) || passesFarFrom(carried, other->main, farthestHeld))) continue;
            const Extrema_c left = platesAndBoltsOf(id);
            if (left.IsEmpty() && !HasLetGo(id)) continue;  // it has never held anything
            // One that has let go and has no pieces counts as distance 0, and so goes before those
            // whose plates lie elsewhere.
            const double distance = left.IsEmpty() ? 0 : geometry::Distance(place, (left.min + left.max) / 2);
            // Pieces that still lie at this part are not left behind. On equal distances the first
            // one found stays.
            if ((!left.IsEmpty() && lieAt(left, part)) || (nearest && distance >= least)) continue;
            nearest = id;
            least = distance;
        }
        if (nearest) Erase(nearest);
    }
}

void EraseOthersBetween(int connection) {
    const auto* const made = read<db_joint_c_tag>(connection);
    // Only numbered components without a definition and with a single secondary are compared, on
    // both sides.
    if (!made || made->joint_no <= 0 || made->definition || made->secondaries.size() != 1) return;
    const Ids_t parts = partsOf(*made), pieces = db().Children(connection);
    const auto isSeen = [](int id) { return typeOf(id) == DB_PART || typeOf(id) == DB_SCREW; };
    const auto isWeld = [](int id) { return typeOf(id) == DB_WELDING; };
    const bool hasPlates = std::ranges::any_of(pieces, isSeen);
    for (const int id : Model_i::Get()->GetComponents(made->main)) {
        const auto* const other = read<db_joint_c_tag>(id);
        if (id == connection || !other || other->joint_no <= 0 || other->definition || other->secondaries.size() != 1) continue;
        // Main and secondary may have changed roles: a connection from A to B and one from B to A
        // are between the same two parts.
        if (!has(parts, other->main) || !has(parts, other->secondaries[0])) continue;
        const Ids_t before = db().Children(id);
        // Found out before Erase(), because it decides afterwards whether this connection has to
        // run again.
        const bool isMereWeld = std::ranges::any_of(before, isWeld) && std::ranges::none_of(before, isSeen);
        if (!HasFailed(id) && !(hasPlates && isMereWeld)) continue;
        Erase(id);
        if (isMereWeld) MarkForRun(connection);  // the member ended where it was welded
    }
}

void EraseSettled(const Ids_t& connections, const std::function<bool(int, int)>& doMeet) {
    for (const int id : connections) {
        const auto* const joint = read<db_joint_c_tag>(id);
        // Without secondaries all_of() below would be true, and the connection would go for no
        // reason.
        if (!joint || !HasFailed(id) || joint->secondaries.empty()) continue;
        const bool isSettled = std::ranges::all_of(joint->secondaries, [joint, &doMeet](int part) {
            PartAxes_s own;
            if (!IsBarEndingNear(part, joint->frame[0], own)) return false;
            // This must stay a reference: the next line tells by its address which end of `own` it
            // is, and a copy would never equal it.
            const Vector_c& end = EndNear(own, joint->frame[0]);
            return AreJoined(part, own, end, joint->main) || (!doMeet(part, joint->main) && IsCarriedAt(part, own, &end == &own.frame.end));
        });
        if (isSettled) Erase(id);
    }
}

void EraseOutOfReachOf(int part) {
    PartAxes_s axes;
    const auto* const record = read<db_part_s>(part);
    if (!record || !PlacePart(*record, axes)) return;
    for (const int id : Model_i::Get()->GetComponents(part)) {
        const auto* joint = read<db_joint_c_tag>(id);
        // Only connections in which this part is the sole secondary count. With a reach of 0 the
        // two must be more than 1000 apart.
        if (!joint || !hasFailed(*joint) || joint->secondaries != Ids_t{part} || !AreFarApart(part, joint->main, 0)) continue;
        if (IsHeldNear(part, axes.frame.start) && IsHeldNear(part, axes.frame.end)) Erase(id);
    }
}

Ids_t GoneWithParts(int connection) {
    Ids_t pieces = db().Children(connection);
    std::erase_if(pieces, [](int id) { return !HasChanged(id); });
    return pieces;
}

void TakeLeftBehindAlong(int connection, const Ids_t& gone) {
    const auto* const joint = read<db_joint_c_tag>(connection);
    Ids_t parts = joint && !joint->secondaries.empty() ? partsOf(*joint) : Ids_t();
    // After it has let go, a part counts only if something made by this connection still refers to
    // it.
    if (HasLetGo(connection)) std::erase_if(parts, [&](int part) { return !isHolding(connection, part); });
    const Extrema_c left = platesAndBoltsOf(connection);
    const auto hasMoved = [](int id) { return read<db_part_s>(id) && EndsBefore(id); };
    // Moved_s relies on this check for the record and the former ends. A connection that was
    // changed itself is left where it is.
    if (parts.empty() || left.IsEmpty() || HasChanged(connection) || !std::ranges::all_of(parts, hasMoved)) return;
    const Vector_c place = (left.min + left.max) / 2;
    const std::vector<Moved_s> moved(parts.begin(), parts.end());
    // The movement of each part is tried in turn, and the first to which all of them agree is
    // taken. If there is none, the pieces stay.
    for (const Moved_s& one : moved) {
        const Vector_c by = one.OfEndNear(place);
        if (!std::ranges::all_of(moved, [&](const Moved_s& other) { return other.IsBesideAsBefore(place, by); })) continue;
        if (geometry::Length(by) < PointTolerance) return;
        Ids_t pieces = db().Children(connection);
        // These had moved before the run, and would otherwise go the same way twice.
        std::erase_if(pieces, [&](int id) { return has(gone, id); });
        const Quiet_c quiet;
        for (const int id : withPoints(pieces)) {
            // The movement is made on a clone and handed to the store by Update(), so the stored
            // record isn't changed in place.
            const std::shared_ptr<store::Record_s> record = find(id)->record->Clone();
            Move(*record, Translation(by));
            db().Update(*record);
        }
        NoteTakenAlong(connection);  // it may run once more
        return;
    }
}

}  // namespace model::objects
