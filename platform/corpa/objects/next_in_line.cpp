/*
 * Keeps connections on the right length of a spliced line, and notes at the heads of columns what
 * begins or ends beside them. GoOverToNext looks for a length that goes on from the main part, or
 * else from a single secondary, and writes it into the joint; TakeOverBeside does so for the other
 * connections of both spliced parts and marks those that changed. For heads, headOf reads the
 * present state from the model and NoteHead keeps it in attributes. RunHeadsBeside compares the
 * two, and marks the connections whose note no longer holds.
 */
#include "corpa/objects/next_in_line.h"

#include <algorithm>
#include <cmath>

#include "corpa/members/axes.h"
#include "corpa/members/order.h"
#include "corpa/members/seats.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/records/component.h"
#include "geometry/segments.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr double inLine = 0.999;  // cosine of the angle between them
constexpr double farthest = 500;  // between two pieces that are spliced: else a landing lies between the flights of a ramp

bool goesOnAs(const PartAxes_s& next, const PartAxes_s& main) {
    const Vector_c off = next.frame.start - main.frame.start;
    const double aside = geometry::Length(off - main.frame.x * Dot(off, main.frame.x));
    return std::abs(Dot(next.frame.x, main.frame.x)) > inLine && aside < std::max(main.height, main.width) / 2;
}

double apart(const PartAxes_s& a, const PartAxes_s& b) {
    return geometry::DistanceOfSegments(a.frame.start, a.frame.end, b.frame.start, b.frame.end);
}

// What it returns has at least one secondary, so callers may use the first without asking. Null
// for a component that has no number above 0, that has a definition, or that holds nothing.
const db_joint_c_tag* jointOf(int component) {  // by the rules
    const auto* const joint = read<db_joint_c_tag>(component);
    return joint && joint->joint_no > 0 && !joint->definition && !joint->secondaries.empty() ? joint : nullptr;
}

constexpr const char *nextAttribute = "__goes_on", *flushAttribute = "__flush_head", *forkAttribute = "__fork";

struct Head_s {            // of a column, on the flange of a beam
    int next = 0;          // the beam that begins where that one ends
    bool isFlush = false;  // another one ends at its side right there: the plate doesn't reach beyond it
    std::string fork;      // of a column of tube: the members of other connections that begin there, too
    bool operator==(const Head_s&) const = default;
};

// Empty unless the trunk is a tube and at least one member of this joint begins within half the
// larger side of its section from the head, which is its higher end.
std::string forkAt(const db_joint_c_tag& joint, const PartAxes_s& trunk) {
    const Vector_c head = DrawnEnd(joint.main, trunk, trunk.frame.start.z > trunk.frame.end.z ? trunk.frame.start : trunk.frame.end);
    const double near = std::max(trunk.height, trunk.width) / 2;
    const auto beginsHere = [&](int id) {
        PartAxes_s member;
        return IsBar(id, member) && !IsColumn(member) && Distance(DrawnEnd(id, member, head), head) < near;
    };
    if (!IsTube(joint.main) || std::ranges::none_of(joint.secondaries, beginsHere)) return {};
    geometry::Extrema_c around;
    around.Add(head);
    Ids_t members = Model_i::Get()->ObjectsInBox(around);
    // The string is compared with the noted one, so the order has to be the same each time: 12 and
    // 7 give "7 12 " whichever is found first.
    std::ranges::sort(members);
    std::string fork;
    for (const int id : members)
        if (id != joint.main && !has(joint.secondaries, id) && beginsHere(id)) fork += std::to_string(id) + ' ';
    return fork;
}

// A main part that is a column gets its fork alone. A beam needs exactly one secondary, a column
// that stands on its flange; whatever doesn't fit gives an empty head, which is equal to that of a
// connection without notes.
Head_s headOf(int connection) {
    constexpr double touching = 20, flush = 2, ofPlates = 20;
    const auto* const joint = jointOf(connection);
    PartAxes_s beam, column;
    if (!joint || !IsBar(joint->main, beam)) return {};
    if (IsColumn(beam)) return {.fork = forkAt(*joint, beam)};
    if (joint->secondaries.size() != 1) return {};
    if (!IsBar(joint->secondaries[0], column) || !IsColumn(column)) return {};
    const auto toBeam = [&beam](const Vector_c& end) { return geometry::DistanceToSegment(end, beam.frame.start, beam.frame.end); };
    // The head is the end of the column nearer to the beam's axis. `up` leads from there towards
    // the beam, so it points down where the beam lies below, and the measures taken along it hold
    // for both cases.
    const Vector_c head = toBeam(column.frame.start) < toBeam(column.frame.end) ? column.frame.start : column.frame.end,
                   end = DrawnEnd(joint->main, beam, head), up{0, 0, end.z > head.z ? 1.0 : -1.0};
    if (!StandsOnFlange(column, head, beam)) return {};
    const double half = HalfDepth(column, beam.frame.x);
    const auto isHere = [&](const PartAxes_s& bar) {  // it may have followed the column that holds it, away from where it was drawn to
        return std::abs(Dot(EndNear(bar, end) - end, beam.frame.x)) < half + EndGap;
    };
    // The drawn end has to lie within the column's half depth along the beam, while the present
    // end may stand off by EndGap more.
    const bool endsHere = !IsTube(joint->main) && std::abs(Dot(end - head, beam.frame.x)) < half && isHere(beam);
    // Compares the faces that lie on the column, not the axes: a beam of 300 and one of 200 on the
    // same head have axes 50 apart, yet the offset is -50 - 100 + 150 = 0. `isBeyond` takes twice
    // the way from the end to the middle of each beam, and asks that they point to opposite sides.
    const auto goesOn = [&](int id, const PartAxes_s& next) {
        const Vector_c off = DrawnEnd(id, next, end) - up * HalfDepth(next, up) - end + up * HalfDepth(beam, up);
        const bool isBeyond = Dot(next.frame.start + next.frame.end - end * 2, beam.frame.start + beam.frame.end - end * 2) < 0;
        return isBeyond && std::abs(Dot(next.frame.x, beam.frame.x)) > inLine && std::abs(Dot(off, up)) < flush &&
               geometry::Length(off) < touching;
    };
    // `below` is how far the face of the other beam lies beneath the head. With a half depth of
    // 100, an axis 110 beneath gives 10 and counts; at 125 it gives 25 and doesn't. The beam also
    // has to run more along the y axis of the column's section than along its z axis.
    const auto endsAtSide = [&](const PartAxes_s& other) {
        const Vector_c& side = EndNear(other, head);
        const double below = Dot(head - side, up) - HalfDepth(other, up);
        return std::abs(Dot(other.frame.x, column.frame.y)) > std::abs(Dot(other.frame.x, column.frame.z)) &&
               Outside(side, column) < touching && below > -flush && below < ofPlates;
    };
    geometry::Extrema_c around;
    around.Add(head);
    around.Grow(std::max(column.height, column.width) / 2 + touching);
    Head_s found;
    Ids_t next;
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s other;
        if (id == joint->main || !IsBar(id, other) || IsColumn(other)) continue;
        if (endsHere && !IsTube(id) && isHere(other) && goesOn(id, other)) next.push_back(id);
        found.isFlush |= endsAtSide(other);
    }
    found.next = FirstInOrder(next);
    return found;
}

// Missing attributes read as 0, false and empty, the defaults of Head_s. For the flush head the
// presence of the attribute counts, not its value. The connection has to exist, as it is used
// without asking.
Head_s notedHead(int connection) {
    const store::Value_t* const next = find(connection)->Attribute(nextAttribute);
    const auto* const id = next ? std::get_if<int32_t>(next) : nullptr;
    const store::Value_t* const fork = find(connection)->Attribute(forkAttribute);
    const auto* const members = fork ? std::get_if<std::string>(fork) : nullptr;
    return {id ? *id : 0, find(connection)->Attribute(flushAttribute) != nullptr, members ? *members : std::string()};
}

}  // namespace

bool AreInLine(int bar, int other) {
    PartAxes_s one, next;
    return IsBar(bar, one) && IsBar(other, next) && goesOnAs(next, one);
}

// The length that goes on from this bar, and reaches the others better. 0: none
static int nextReaching(int bar, const Ids_t& others, double play) {
    PartAxes_s own;
    geometry::Extrema_c around;
    for (const int id : others) {
        PartAxes_s other;
        if (!IsBar(id, other)) return 0;
        around.Add(other.frame.start);
        around.Add(other.frame.end);
    }
    if (!IsBar(bar, own)) return 0;
    around.Grow(std::max(own.height, own.width) / 2);
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s next;
        // Another type of profile isn't taken for the next length, even if it lies in the same
        // line.
        if (id == bar || has(others, id) || TypeOfProfile(id) != TypeOfProfile(bar)) continue;
        if (!IsBar(id, next) || !goesOnAs(next, own) || apart(next, own) > farthest) continue;
        // Each of the others has to come nearer by more than `play`: one that is 300 away from
        // this bar, with a play of 10, has to be less than 290 from the next. This keeps a
        // connection from changing over for a trifling difference. The first length that passes is
        // taken.
        const bool reachesAll = std::ranges::all_of(others, [&](int part) {
            PartAxes_s one;
            return IsBar(part, one) && apart(one, next) + play < apart(one, own);
        });
        if (reachesAll) return id;
    }
    return 0;
}

static bool areJoined(int a, int b) {
    const Ids_t ofOther = Model_i::Get()->GetComponents(b);
    return std::ranges::any_of(Model_i::Get()->GetComponents(a), [&](int id) { return has(ofOther, id); });
}

bool GoOverToNext(int component) {
    const auto* const joint = jointOf(component);
    PartAxes_s main, member;
    if (!joint || IsLocked(joint->main) || !IsBar(joint->main, main) || !IsBar(joint->secondaries[0], member)) return false;
    // A member that runs along the main part, as at a splice, isn't handed on.
    if (std::abs(Dot(member.frame.x, main.frame.x)) > inLine) return false;
    const double play = EndsBefore(joint->main) || joint->status == ComponentFailed ? 10 : EndGap;
    // Here just the first secondary is measured; nextReaching asks for each of them before the
    // main part is changed.
    if (apart(member, main) < play) return false;
    db_joint_c_tag moved = *joint;
    if (const int next = nextReaching(joint->main, joint->secondaries, play)) {
        moved.main = next;
    } else {  // what carried it has gone past its splice
        const int lying = joint->secondaries[0], after = joint->secondaries.size() == 1 ? nextReaching(lying, {joint->main}, play) : 0;
        // The next length has to share a component with the one that lies here now, so that it
        // really is its continuation. If it is already joined to the main part, going over would
        // connect the same two parts twice.
        if (!after || !areJoined(lying, after) || areJoined(joint->main, after)) return false;
        moved.secondaries = {after};
    }
    const Quiet_c quiet;  // it runs next
    return db().Update(moved);
}

void TakeOverBeside(int splice) {
    const auto* const joint = jointOf(splice);
    if (!joint || joint->secondaries.size() != 1 || !AreInLine(joint->main, joint->secondaries[0])) return;
    // The referrers are copied first, because GoOverToNext changes the main part or the secondary
    // of such records while the loop runs.
    for (const int part : {joint->main, joint->secondaries[0]})
        for (const int id : Ids_t(db().Referrers(part, DB_JOINT)))
            if (id != splice && GoOverToNext(id)) MarkForRun(id);
}

// Writes nothing if the head is as noted. Empty values are handed over as nullopt, to suit
// notedHead, which takes a missing attribute for the default.
void NoteHead(int connection) {
    const Head_s head = headOf(connection);
    if (head == notedHead(connection)) return;
    db().SetAttribute(connection, nextAttribute, head.next ? std::optional<store::Value_t>(int32_t(head.next)) : std::nullopt);
    db().SetAttribute(connection, flushAttribute, head.isFlush ? std::optional<store::Value_t>(1) : std::nullopt);
    db().SetAttribute(connection, forkAttribute, head.fork.empty() ? std::nullopt : std::optional<store::Value_t>(head.fork));
}

void RunHeadsBeside(const db_joint_c_tag& joint) {
    constexpr int splice = 33;
    PartAxes_s main;
    // A splice concerns the connections of its secondaries and of its main part; another joint
    // matters here if its main part is a column, whose head others may share.
    Ids_t parts = joint.joint_no == splice ? joint.secondaries : Ids_t();
    if (joint.joint_no == splice || (IsBar(joint.main, main) && IsColumn(main))) parts.push_back(joint.main);
    // A part may be gone by now, so it is looked up before its referrers are asked. The new head
    // isn't noted here: the note has to stay old until the connection runs, or the difference
    // would be lost.
    for (const int part : parts)
        for (const int id : find(part) ? db().Referrers(part, DB_JOINT) : Ids_t())
            if (id != joint.id && headOf(id) != notedHead(id)) MarkForRun(id);
}

}  // namespace model::objects
