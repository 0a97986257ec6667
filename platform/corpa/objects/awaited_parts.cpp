/*
 * Remembers where the parts of a connection stood along its main part, so that one which leaves
 * can be joined again when it returns. FormerPlaces_c works out the places from the ends before a
 * move, and Remember stores them on the connection and notes the connection on each part.
 * MarkAwaiting then leads from a part to the connections to run, HasComeBack tells whether one
 * would gain a part, and GatherParts renews its list. ForgetPlaces ends the watch once every
 * remembered part that still exists is joined.
 */
#include "corpa/objects/awaited_parts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <sstream>
#include <vector>

#include "corpa/members/held.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/own_values.h"
#include "corpa/records/component.h"

namespace model::objects {

namespace {

using Ends_t = std::array<Vector_c, 2>;

constexpr const char* placesAttribute = "__places";        // of a connection: one line for each of its parts
constexpr const char* awaitingAttribute = "__awaited_by";  // of a part: the connections that remember it

// How an end of a part stands to the axis of the main one, wherever the two are and however they are turned.
struct Place_s {
    // Parts are known by GUID, and `aside` is a plain distance, so it does not tell on which side
    // of the axis the end stands.
    store::Guid_s part;
    size_t end = 0;                     // 0 start, 1 end
    double fromStart = 0, fromEnd = 0;  // along the main part
    double aside = 0;
};

const db_joint_c_tag* jointOfSeveral(int component) {  // others are made for a certain number of parts
    const auto* joint = read<db_joint_c_tag>(component);
    return joint && joint->joint_no > 0 && !joint->definition && read<db_part_s>(joint->main) ? joint : nullptr;
}

// The part has to exist, as its record is used unchecked; callers make sure through partOf or read
// first.
Ends_t endsOf(int part) {
    const auto* record = read<db_part_s>(part);
    return {pointAt(record->start), pointAt(record->end)};
}

// A part without former ends has not moved, so its present ones serve for both.
Ends_t endsBefore(int part) {
    const Ends_t* const former = EndsBefore(part);
    return former ? *former : endsOf(part);
}

// With a main part from (0,0,0) to (6000,0,0), an end at (2000,300,0) gives fromStart 2000,
// fromEnd 4000 and aside 300. Part and end number are left for the caller to fill in.
Place_s placeOf(const Vector_c& end, const Ends_t& main) {
    const Vector_c x = geometry::Normalised(main[1] - main[0]), off = end - main[0];
    const double along = geometry::Dot(off, x);
    return {{}, 0, along, geometry::Distance(main[0], main[1]) - along, geometry::Length(off - x * along)};
}

// Distance to the main part as a segment: an end 400 before its start and 300 aside is hypot(300,
// 400) = 500 away, while between the ends only `aside` counts.
double awayFrom(const Vector_c& end, const Ends_t& main) {
    const Place_s place = placeOf(end, main);
    return std::hypot(place.aside, std::max({-place.fromStart, -place.fromEnd, 0.0}));
}

// One matching distance along is enough, so the main part may change length at one end. If 2000
// from the start and 4000 from the end becomes 2000 and 5000, the place is still the same.
bool isSame(const Place_s& now, const Place_s& then) {
    constexpr double smallShift = 50;
    const auto isNear = [](double a, double b) { return std::abs(a - b) <= smallShift; };
    return isNear(now.aside, then.aside) && (isNear(now.fromStart, then.fromStart) || isNear(now.fromEnd, then.fromEnd));
}

const std::string* textOf(int id, const char* attribute) {
    const store::Object_s* const row = find(id);
    const store::Value_t* const value = row ? row->Attribute(attribute) : nullptr;
    return value ? std::get_if<std::string>(value) : nullptr;
}

std::vector<Place_s> placesOf(int component) {
    std::vector<Place_s> places;
    const std::string* const text = textOf(component, placesAttribute);
    std::istringstream lines(text ? *text : std::string());
    std::string guid;
    // Reading stops at the first line that does not parse, keeping the places before it.
    for (Place_s one; lines >> guid >> one.end >> one.fromStart >> one.fromEnd >> one.aside;) {
        one.part = store::Guid_s::Parse(guid);
        // The number indexes a pair of ends, so anything above 1 is brought down to 1.
        one.end = std::min<size_t>(one.end, 1);
        places.push_back(one);
    }
    return places;
}

// Answers 0 when the object is gone or is no part, which the callers take as not being there.
int partOf(const Place_s& place) {
    const store::Object_s* const row = db().Find(place.part);
    return row && read<db_part_s>(row->id) ? row->id : 0;
}

bool isThere(const Place_s& place, int main) {
    const int part = partOf(place);
    return part && isSame(placeOf(endsOf(part)[place.end], endsOf(main)), place);
}

bool meets(const Place_s& place, int main) {  // perhaps in another height
    const int part = partOf(place);
    const std::optional<Meeting_s> meeting = part ? FindMeeting(main, {part}) : std::nullopt;
    return meeting && geometry::Distance(meeting->at, endsOf(part)[place.end]) < 1;
}

// The main part may have gone before all others, and the connection was built of these where they still were: one that comes back is then
// known by those that it stands beside again.
bool isBackBesideOthers(const Place_s& place, const std::vector<Place_s>& places, const db_joint_c_tag& joint) {
    const auto isJoined = [&](const Place_s& one) { return has(joint.secondaries, partOf(one)); };
    const auto endOf = [](const Place_s& one) { return endsOf(partOf(one))[one.end]; };
    const Ends_t main = endsOf(joint.main);
    return partOf(place) && std::ranges::any_of(places, [&](const Place_s& other) {
               // A returning part is measured only against joined ones, and a joined part only
               // against those that are not. The check of partOf has to come first, since endOf
               // reads the record.
               if (!partOf(other) || isJoined(other) == isJoined(place)) return false;
               constexpr double smallShift = 50;
               const Place_s now = placeOf(endOf(place), main), beside = placeOf(endOf(other), main);
               // What counts is the distance between the two places, not their position on the
               // main part: ends recorded at 2000 and 3000 still match at 2500 and 3500.
               const double along = place.fromStart - other.fromStart, aside = place.aside - other.aside;
               return std::abs(now.fromStart - beside.fromStart - along) <= smallShift &&
                      std::abs(now.aside - beside.aside - aside) <= smallShift &&
                      geometry::Distance(endOf(place), endOf(other)) <= std::hypot(along, place.aside + other.aside) + smallShift;
           });
}

// A part already held to the same main one by another connection must not be joined twice; a
// failed connection does not count as holding it.
bool isJoinedByAnother(int part, int main, int component) {
    return std::ranges::any_of(Model_i::Get()->GetComponents(part), [&](int id) {
        const auto* other = read<db_joint_c_tag>(id);
        return id != component && other && (other->main == main || has(other->secondaries, main)) && !HasFailed(id);
    });
}

bool isBack(const Place_s& place, const std::vector<Place_s>& places, const db_joint_c_tag& joint) {
    return isThere(place, joint.main) || isBackBesideOthers(place, places, joint);
}

void setAwaited(int part, const store::Guid_s& by, bool isAwaited) {
    const std::string* const text = textOf(part, awaitingAttribute);
    std::istringstream known(text ? *text : std::string());
    // The list is rebuilt without `by`, which goes in front only while awaited, so no connection
    // is noted twice. An empty list takes the attribute away altogether.
    std::string all = isAwaited ? by.Text() : std::string();
    for (std::string one; known >> one;)
        if (one != by.Text()) all += (all.empty() ? "" : " ") + one;
    db().SetAttribute(part, awaitingAttribute, all.empty() ? std::nullopt : std::optional<store::Value_t>(all));
}

// Works from the stored places, so they have to be written before marking and removed only after
// unmarking.
void setAwaited(int component, bool isAwaited) {
    for (const Place_s& place : placesOf(component))
        if (const int part = partOf(place)) setAwaited(part, find(component)->guid, isAwaited);
}

}  // namespace

FormerPlaces_c::FormerPlaces_c(int id) : component(id) {
    const db_joint_c_tag* const joint = jointOfSeveral(id);
    const auto hasMoved = [](int part) { return EndsBefore(part) != nullptr; };
    // Places already stored stay as they are; a later move must not replace them with positions
    // from which a part has already left.
    if (!joint || joint->secondaries.size() < 2 || textOf(id, placesAttribute)) return;
    if (!std::ranges::all_of(joint->secondaries, [](int part) { return read<db_part_s>(part) != nullptr; })) return;
    if (!hasMoved(joint->main) && std::ranges::none_of(joint->secondaries, hasMoved)) return;
    const Ends_t main = endsBefore(joint->main);
    std::ostringstream lines;
    for (const int part : joint->secondaries) {
        const Ends_t ends = endsBefore(part);
        // The end nearer to the main part is the one remembered; at equal distance it is the
        // start.
        const size_t end = awayFrom(ends[1], main) < awayFrom(ends[0], main);
        const Place_s place = placeOf(ends[end], main);
        lines << find(part)->guid.Text() << ' ' << end << ' ' << place.fromStart << ' ' << place.fromEnd << ' ' << place.aside << '\n';
    }
    places = lines.str();
}

// Does nothing when the constructor found no reason to record, or when the connection has been
// deleted since.
void FormerPlaces_c::Remember() const {
    if (places.empty() || !find(component)) return;
    db().SetAttribute(component, placesAttribute, store::Value_t(places));
    setAwaited(component, true);
}

void GatherParts(int component) {
    const db_joint_c_tag* const joint = jointOfSeveral(component);
    const std::vector<Place_s> places = joint ? placesOf(component) : std::vector<Place_s>();
    if (places.empty()) return;
    const int main = joint->main;
    const bool isSound = joint->status != ComponentFailed;  // it holds what it joins, wherever that stood when another part left
    Ids_t there;
    for (const Place_s& place : places) {  // in the order in which they were joined
        const int part = partOf(place);
        const bool isOwn = has(joint->secondaries, part);
        const bool isHere = isBack(place, places, *joint);
        // A joined part stays if the connection is sound, or if the part is in place, still meets
        // the main one or is locked. One that had left is taken only when it is back and no other
        // connection holds it.
        if (isOwn ? isSound || isHere || meets(place, main) || IsLocked(part) : isHere && !isJoinedByAnother(part, main, component))
            addOnce(there, part);
    }
    // Parts without a remembered place are kept and go to the end: with places for A, B and C,
    // joined parts A, C and D, and B back, the list becomes A, B, C, D.
    const auto isNew = [&](int part) { return std::ranges::none_of(places, [&](const Place_s& one) { return partOf(one) == part; }); };
    std::ranges::copy_if(joint->secondaries, std::back_inserter(there), isNew);
    // With nothing left to join the old list stays, so the connection never ends up without parts
    // here.
    if (there.empty() || there == joint->secondaries) return;
    db_joint_c_tag gathered = *joint;
    gathered.secondaries = there;
    const Quiet_c quiet;  // it is about to run
    db().Update(gathered);
}

void ForgetPlaces(int component) {
    const auto* const joint = read<db_joint_c_tag>(component);
    const std::vector<Place_s> places = joint ? placesOf(component) : std::vector<Place_s>();
    // A remembered part that no longer exists cannot return, so it does not keep the places alive.
    const auto isJoined = [&](const Place_s& place) { return !partOf(place) || has(joint->secondaries, partOf(place)); };
    if (places.empty() || !std::ranges::all_of(places, isJoined)) return;
    setAwaited(component, false);
    db().SetAttribute(component, placesAttribute, std::nullopt);
}

// Stricter than isBack, as standing right beside the other parts is not enough, but it also
// accepts a part that meets the main one at another height.
bool IsBackInPlace(int component, int part) {
    const auto* const joint = read<db_joint_c_tag>(component);
    return joint && std::ranges::any_of(placesOf(component), [&](const Place_s& place) {
               return partOf(place) == part && (isThere(place, joint->main) || meets(place, joint->main));
           });
}

bool HasComeBack(int component) {
    const db_joint_c_tag* const joint = textOf(component, placesAttribute) ? jointOfSeveral(component) : nullptr;
    const std::vector<Place_s> places = joint ? placesOf(component) : std::vector<Place_s>();
    return std::ranges::any_of(places, [&](const Place_s& place) {
        const int part = partOf(place);
        // The same conditions under which GatherParts takes in a part that had left; the two have
        // to stay in step, or a run would be started that changes nothing.
        return part && !has(joint->secondaries, part) && isBack(place, places, *joint) && !isJoinedByAnother(part, joint->main, component);
    });
}

void MarkAwaiting(int part) {
    const std::string* const text = textOf(part, awaitingAttribute);
    std::istringstream guids(text ? *text : std::string());
    // Connections deleted in the meantime are skipped, as their GUID no longer leads to a joint.
    for (std::string one; guids >> one;)
        if (const store::Object_s* const row = db().Find(store::Guid_s::Parse(one)); row && row->type == DB_JOINT) MarkForRun(row->id);
}

bool HasLostParts(const store::Object_s& component) { return component.Attribute(placesAttribute) != nullptr; }

}  // namespace model::objects
