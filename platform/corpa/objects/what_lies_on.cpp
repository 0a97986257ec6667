/*
 * Keeps steel members lying on others, or girders on column heads, when what carries them is
 * moved. NoteCarrier gathers the former states during a change. KeepLying compares each contact
 * then and now, finds the way that all seats of a member agree on, drops those held elsewhere,
 * takes along what hangs on the rest and moves them. Where one can't follow, its lay is noted at
 * the connection, and NoteSunk measures from that how far it is off. The state between calls is
 * file-wide: KeepLying uses up former, while followed and lastFollowed last until their own Forget
 * functions.
 */
#include "corpa/objects/what_lies_on.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "corpa/members/axes.h"
#include "corpa/members/held.h"
#include "corpa/members/seats.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/dragged.h"
#include "corpa/objects/former_members.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/webs_at_chords.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "fundora/log.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double Same = 0.3;                         // what bolts draw together anyway
constexpr const char* lyingAttribute = "__lay_at";   // how it did, while it is off
constexpr const char* headAttribute = "__too_high";  // by how much the head of its column is, for the girder on it

FormerMembers_c former;  // that have changed
// KeepLying doesn't move these a second time before ForgetCarriers is called.
std::set<int> followed;  // in this change
bool isOfGrid = false;   // which takes them along by its own rules
// Empty while no MovedByProgram_c lives.
std::optional<MovedByProgram_c::Which_e> byProgram;

struct Followed_s {  // how a member went along when those below it were raised
    MemberState_s before, after;
};
std::map<int, Followed_s> lastFollowed;

struct Beam_s {  // straight and of steel
    PartAxes_s axes;
    double endHeight = 0;  // of a tapered one
    // Linear from start to end and constant beyond: with 300 and 600 over a length of 6000 it is
    // 400 at 2000, and 300 at -500.
    double HeightAt(double along) const {
        return std::lerp(axes.height, endHeight, std::clamp(along / Distance(axes.frame.start, axes.frame.end), 0.0, 1.0));
    }
};

// Offsets of its ends may have given it another slope than its points have.
void alignToEnds(solids::PartFrame_s& frame) {
    // The order matters: y is made perpendicular to the new x, and z follows from both. The
    // contact formulas need a right-angled frame.
    frame.x = Normalised(frame.end - frame.start);
    frame.y = Normalised(frame.y - frame.x * Dot(frame.y, frame.x));
    frame.z = Cross(frame.x, frame.y);
}

// Takes the ends from the given state and not from the record, so that it can also describe a
// member as it was before the change.
std::optional<Beam_s> beamOf(const MemberState_s& member) {
    if (!member.part) return {};
    db_part_s part = *member.part;
    if (isPlate(part) || isItem(part) || isPolybeam(part) || part.radius != 0 || isConcretePart(part)) return {};
    part.contour.resize(2);
    part.contour[0].p = member.start;
    part.contour[1].p = member.end;
    Beam_s beam;
    if (!PlacePart(part, beam.axes) || beam.axes.height <= 0) return {};  // as the catalog lacks its profile
    alignToEnds(beam.axes.frame);
    const posGeometryData_c& profile = gdGeometryDataProvider_c(0, 0).GetData(part.profile).geometry.data;
    constexpr int differsAtEnd = 3;
    beam.endHeight = profile.words[differsAtEnd] == 1 ? profile.values[0][1] : beam.axes.height;
    return beam;
}

// The numbers are written into the noted lay and read back with TOP and HEAD as limits, so their
// order has to stay.
enum Face_e { TOP, BOTTOM, LEFT, RIGHT, HEAD };  // the last one of a column

struct Contact_s {  // of a member with a face of the one on which it lies
    Face_e face = TOP;
    Vector_c out{};    // of that face
    double gap = 0;    // where the two axes cross; as if it lay flat
    double lift = 0;   // by as much less, as it stands on an edge
    double turn = 0;   // about its own axis, until it lies flat
    double taper = 0;  // of the gap, what a tapered plate needs under one that rises over the other; 0: bolts draw them together
};
constexpr double ThickestTaper = 30;  // where it is thinnest; as in the programs of basic joints

// How far the underside of a girder is above the end of its column
std::optional<Contact_s> contactWithHead(const Beam_s& girder, const Beam_s& column) {
    // As a sine, about 20 degrees.
    constexpr double steepest = 0.35;
    const Vector_c up{0, 0, 1}, way = girder.axes.frame.end - girder.axes.frame.start, level{way.x, way.y, 0};
    const solids::PartFrame_s& post = column.axes.frame;
    // The higher end is the head, whichever way the column was drawn.
    const Vector_c &head = post.start.z > post.end.z ? post.start : post.end, fromStart = head - girder.axes.frame.start;
    const double length = Length(level), along = Dot(fromStart, level) / length, rise = way.z / Length(way);
    if (std::abs(rise) > steepest) return {};
    // Measured in plan: the head may be beside the girder's axis by half the larger side of the
    // column, and beyond the girder's ends by that and EndGap.
    const double aside = std::abs(Dot(fromStart, Cross(up, level)) / length), reach = std::max(column.axes.height, column.axes.width) / 2;
    if (aside > reach || along < -reach - EndGap || along > length + reach + EndGap) return {};
    PartAxes_s there = girder.axes;
    there.height = girder.HeightAt(along);
    // The axis is taken at the height over the head, the depth there allows for a taper, and the
    // divisor is the squared cosine of the slope. A level girder with its axis at 5000 and a half
    // depth of 200 has its underside at 4800; over a head at 4790 the gap is 10.
    const double underside = girder.axes.frame.start.z + way.z * along / length - HalfDepth(there, up) / (1 - rise * rise);
    return Contact_s{.face = HEAD, .out = up, .gap = underside - head.z};
}

enum Range_e { WithinLengths, Beyond };  // where another length goes on
std::optional<Contact_s> contactAt(Face_e face, const Beam_s& lying, const Beam_s& carrier, Range_e range = WithinLengths) {
    if (face == HEAD) return contactWithHead(lying, carrier);
    // Sines of about 20 degrees for the least angle across and for the steepest rise, a cosine of
    // about 53 degrees for the greatest tilt, and about 3 degrees up to which no tapered plate is
    // needed.
    constexpr double leastAcross = 0.34, steepest = 0.35, mostAskew = 0.6, mostDrawnTogether = 0.052;
    const solids::PartFrame_s &own = lying.axes.frame, &below = carrier.axes.frame;
    const Vector_c out = face == TOP ? below.y : face == BOTTOM ? -below.y : face == LEFT ? below.z : -below.z, side = Cross(below.x, out);
    const double across = Dot(own.x, side), rise = Dot(own.x, out);
    if (std::abs(across) < leastAcross || std::abs(rise) > steepest) return {};
    // Where the lying axis passes through the plane spanned by the carrier's axis and the face's
    // normal. The check above keeps the divisor away from zero.
    const double toCrossing = -Dot(own.start - below.start, side) / across;
    const Vector_c crossing = own.start + own.x * toCrossing;
    // On the side faces width and height change roles: half the width leads from the axis to the
    // face, and the height is how broad the face is.
    const bool isOnEdge = face == LEFT || face == RIGHT;
    const double along = Dot(crossing - below.start, below.x), height = carrier.HeightAt(along), width = carrier.axes.width,
                 reach = (isOnEdge ? height : width) / 2 / std::abs(across) + EndGap;
    const auto isWithin = [](double at, const solids::PartFrame_s& frame, double beyond) {
        return at > -beyond && at < Distance(frame.start, frame.end) + beyond;
    };
    // Beyond waives the check of the lying member's own length; the crossing must still be on the
    // carrier.
    if ((range != Beyond && !isWithin(toCrossing, own, reach)) || !isWithin(along, below, EndGap)) return {};
    const Vector_c over = Normalised(out - own.x * rise);
    // Decides which side of the lying profile faces the carrier: its height counts if its y axis
    // points out of the face, its width if it lies on its side.
    const bool stands = std::abs(Dot(own.y, over)) > std::abs(Dot(own.z, over));
    const Vector_c& upright = stands ? own.y : own.z;
    const double flat = Dot(upright, over), run = std::sqrt(1 - rise * rise);
    if (std::abs(flat) < mostAskew) return {};
    // With a carrier 300 high, a member 200 high and the axes 250 apart, the gap is 250 - 150 -
    // 100 = 0. The lift is how much lower the corner of a tilted profile reaches: 200 by 100
    // tilted by 10 degrees gives about 7. Gap less lift is therefore the real clearance.
    const double half = (stands ? lying.axes.height : lying.axes.width) / 2,
                 halfWidth = (stands ? lying.axes.width : lying.axes.height) / 2,
                 gap = Dot(crossing - below.start, out) - (isOnEdge ? width : height) / 2 - half / run,
                 lift = (half * (std::abs(flat) - 1) + halfWidth * std::sqrt(std::max(1 - flat * flat, 0.0))) / run;
    // Of the two opposite directions the one that points away from the face, so that the turn is
    // the small one and not half a revolution more.
    const Vector_c up = upright * std::copysign(1, flat);
    // Half the breadth of the face times the slope: a rise of 0.1 over a face 200 wide needs about
    // 10.
    const double taper = std::abs(rise) > mostDrawnTogether ? (isOnEdge ? height : width) / 2 * std::abs(rise) / run : 0;
    return Contact_s{face, out, gap, lift, std::atan2(Dot(Cross(up, over), own.x), Dot(up, over)), taper};
}

// The first face that fits wins. The clearance may go from -2 to 8; with a taper of 10 up to 10 +
// 30 + 8 = 48, as a plate fills it.
std::optional<Contact_s> contactOf(const Beam_s& lying, const Beam_s& carrier) {
    constexpr double mostSunk = 2, mostGap = 8;
    for (const Face_e face : {TOP, BOTTOM, LEFT, RIGHT})
        if (const auto contact = contactAt(face, lying, carrier)) {
            const double gap = contact->gap - contact->lift, most = contact->taper > 0 ? contact->taper + ThickestTaper : 0;
            if (gap > -mostSunk && gap < most + mostGap) return contact;
        }
    return {};
}

struct Lay_s {  // how a member lies on another one
    int face = TOP;
    bool isFlat = true;  // else on an edge, as a purlin that stands upright on a roof
    double gap = 0;
    double GapAt(const Contact_s& contact) const { return contact.gap - (isFlat ? 0 : contact.lift); }
    // Positive where the member is too close: with a noted gap of 0 and -5 now, it is sunk by 5.
    // With a taper of 10 and a noted gap of 12, anything from 9.5 to 40 counts as 0.
    double SunkAt(const Contact_s& contact) const {  // a tapered plate is as thick as there is room
        const double now = GapAt(contact), least = std::min(gap, contact.taper);
        if (contact.taper > 0 && now > least - 0.5 && now < contact.taper + ThickestTaper) return 0;
        return (contact.taper > 0 && now < least ? least : gap) - now;
    }
};

struct Seat_s {  // of a member on one of those below it
    int connection = 0;
    Lay_s lay;
    std::optional<double> by{};  // out of that face: then it lies there again. None: that has turned away
    Vector_c way{};              // the same, upwards or aside
    double turn = 0;
    bool isPast = false;  // the next length lies there
    bool IsOff() const { return by && std::abs(*by) > Same; }
};

struct Lying_s {
    std::vector<Seat_s> seats;
    Ids_t others;                        // that it is connected to otherwise
    std::optional<Seat_s> Way() const {  // which all seats ask for; none: also where it lies as before
        constexpr double sameTurn = 0.002;
        // Without seats a default one stands in, which has no distance and is not off, so the
        // result is none.
        const Seat_s first = seats.empty() ? Seat_s() : seats.front();
        // A seat whose face has turned away prevents the move, and so does one that asks for
        // another distance or for a turn that differs by 0.002, about a tenth of a degree.
        const auto asksForIt = [&first](const Seat_s& seat) {
            return seat.by && Distance(seat.way, first.way) < Same && std::abs(seat.turn - first.turn) < sameTurn;
        };
        return first.IsOff() && std::ranges::all_of(seats, asksForIt) ? std::optional(first) : std::nullopt;
    }
};

// Three words: "0 1 0" is the top face, flat, without a gap. A missing, unreadable or out-of-range
// note gives none.
std::optional<Lay_s> notedLay(int connection) {
    const store::Value_t* const value = find(connection)->Attribute(lyingAttribute);
    const auto* const text = value ? std::get_if<std::string>(value) : nullptr;
    std::istringstream words(text ? *text : std::string());
    Lay_s lay;
    return words >> lay.face >> lay.isFlat >> lay.gap && lay.face >= TOP && lay.face <= HEAD ? std::optional(lay) : std::nullopt;
}

void noteLay(int connection, const std::optional<Lay_s>& lay) {
    std::ostringstream words;
    if (lay) words << lay->face << ' ' << lay->isFlat << ' ' << lay->gap;
    // With nothing to note and nothing noted, the connection isn't touched; otherwise an empty lay
    // removes the note.
    if (lay || find(connection)->Attribute(lyingAttribute))
        db().SetAttribute(connection, lyingAttribute, lay ? std::optional<store::Value_t>(words.str()) : std::nullopt);
}

// Through its flange or by welds along it, not by a plate on its end
bool isHeldDirectly(int member, const db_joint_c_tag& joint) {
    if (find(joint.id)->Attribute(TrussAttribute)) return false;
    return std::ranges::any_of(db().Children(joint.id), [&](int id) {
        // Compared as sets, since either of the two may be the main part of the weld.
        if (const auto* const weld = read<db_weld_s>(id)) return std::set{weld->main, weld->secondary} == std::set{member, joint.main};
        const auto* const bolts = read<db_bolt_s>(id);
        return bolts && has(bolts->parts, member) && has(bolts->parts, joint.main);
    });
}

// How far it has to go now to lie there again, and to turn
void measure(Seat_s& seat, const Beam_s& lying, const Beam_s& carrier) {
    constexpr double upwards = 0.7, noise = 1e-4;
    const std::optional<Contact_s> contact = contactAt(Face_e(seat.lay.face), lying, carrier);
    seat.by.reset();
    if (!contact) {
        // The member may have ended short of the carrier, as when a roof is lengthened under it.
        // Just for a member that rises over the carrier this is marked, and the distance stays
        // empty.
        const std::optional<Contact_s> beyond =
            seat.lay.face == HEAD ? std::nullopt : contactAt(Face_e(seat.lay.face), lying, carrier, Beyond);
        seat.isPast = beyond && beyond->taper > 0;
        return;
    }
    // Positive out of the face: with a wanted gap of 0 and -10 now, it has to go 10 outwards.
    seat.by = seat.lay.gap - seat.lay.GapAt(*contact);
    // Straight up if the face looks upwards by more than about 45 degrees, else level, so that a
    // purlin on a roof keeps its place in plan. The way is lengthened to match: 10 out of a face
    // with a z of 0.985 become 10.15 upwards.
    const Vector_c &out = contact->out, way = std::abs(out.z) > upwards ? Vector_c{0, 0, 1} : Normalised({out.x, out.y, 0});
    seat.way = way * (*seat.by / Dot(way, out));
    // One that stands on an edge is not turned flat.
    seat.turn = seat.lay.isFlat && std::abs(contact->turn) > noise ? contact->turn : 0;
}

// Of one that couldn't be connected, as it stands in the other a little, or above it
std::optional<Lay_s> orderedLay(const Beam_s& lying, const Beam_s& carrier) {
    // Such a member is wanted flat on the first face within reach, without a gap. If that face
    // would need a tapered plate, there is no lay.
    const double deepest = DeepestIn(lying.axes);
    for (const Face_e face : {TOP, BOTTOM, LEFT, RIGHT})
        if (const auto contact = contactAt(face, lying, carrier); contact && contact->gap > -deepest && contact->gap < HighestAbove)
            return contact->taper > 0 ? std::nullopt : std::optional(Lay_s{.face = face});
    return {};
}

std::optional<Seat_s> seatOn(int carrier, int connection, const Beam_s& then, const Beam_s& now) {
    constexpr double flat = 0.01;
    const std::optional<Beam_s> carrierThen = beamOf(former.Then(carrier)), carrierNow = beamOf(MemberNow(carrier));
    if (!carrierThen || !carrierNow) return {};
    const std::optional<Contact_s> before = contactOf(then, *carrierThen);
    std::optional<Lay_s> noted = notedLay(connection);
    // The noted lay goes before the measured one, because it tells how the member lay before it
    // came off. This guess comes last, for a connection that has failed.
    if (!before && !noted && HasFailed(connection)) noted = orderedLay(then, *carrierThen);
    if (!before && !noted) return {};
    Seat_s seat{.connection = connection, .lay = noted.value_or(Lay_s())};
    if (!noted) {
        seat.lay = {before->face, std::abs(before->turn) < flat};
        // After isFlat has been set, since GapAt takes the lift off for a member on an edge.
        seat.lay.gap = seat.lay.GapAt(*before);
    }
    measure(seat, now, *carrierNow);
    return seat;
}

// Columns are drawn up to the underside of their girder or to the plate there, to its axis or to its top.
std::optional<Lay_s> layOnHead(int connection, const Beam_s& girder, const Beam_s& column) {
    constexpr double play = 2;
    const std::optional<Contact_s> contact = IsColumn(column.axes) ? contactAt(HEAD, girder, column) : std::nullopt;
    const double depth = girder.axes.height;
    // Gaps seen from the underside: for a girder 300 high these are 0, -150 and -300, and a plate
    // 20 thick in the connection adds 20. Any other gap, beyond a play of 2, is not taken for a
    // seat.
    std::vector<double> usual{0, -depth / 2, -depth};
    for (const int id : db().Children(connection)) {
        const auto* const plate = read<db_part_s>(id);
        PartAxes_s axes;
        if (plate && PlacePart(*plate, axes)) usual.push_back(std::min(axes.height, axes.width));
    }
    const auto isAt = [&](double gap) { return std::abs(contact->gap - gap) < play; };
    // The contact has to be checked first, as the comparison reads it.
    return contact && std::ranges::any_of(usual, isAt) ? std::optional(Lay_s{.face = HEAD, .gap = contact->gap}) : std::nullopt;
}

std::optional<Seat_s> headUnder(int girder, const db_joint_c_tag& joint) {
    // The roles are reversed at a head: the girder that lies there is the main part and the column
    // the one secondary. Everywhere else the carrier is the main part.
    if (joint.main != girder || joint.secondaries.size() != 1) return {};
    const std::optional<Beam_s> then = beamOf(former.Then(girder)), now = beamOf(MemberNow(girder)),
                                columnThen = beamOf(former.Then(joint.secondaries[0])), columnNow = beamOf(MemberNow(joint.secondaries[0]));
    if (!then || !now || !columnThen || !columnNow) return {};
    const std::optional<Lay_s> noted = notedLay(joint.id),  // or what lay on the girder until that was moved
        lay = noted && noted->face == HEAD ? noted : layOnHead(joint.id, *then, *columnThen);
    if (!lay) return {};
    Seat_s seat{.connection = joint.id, .lay = *lay};
    measure(seat, *now, *columnNow);
    return seat;
}

Lying_s lyingOf(int member) {
    Lying_s lying;
    const std::optional<Beam_s> then = beamOf(former.Then(member)), now = beamOf(MemberNow(member));
    // Columns get neither seats nor others, so they aren't moved by a seat of their own.
    const bool isLevel = then && !IsColumn(then->axes);
    for (const int id : isLevel&& now ? db().Referrers(member, DB_JOINT) : Ids_t()) {
        const auto& joint = *read<db_joint_c_tag>(id);
        if (const auto head = headUnder(member, joint)) lying.seats.push_back(*head);
        if (!has(joint.secondaries, member)) continue;
        // A connection without a direct hold is still a seat if a lay was noted there or if it has
        // failed.
        const bool isSeat = notedLay(id) || HasFailed(id) || isHeldDirectly(member, joint);
        if (const auto seat = isSeat ? seatOn(joint.main, id, *then, *now) : std::nullopt)
            lying.seats.push_back(*seat);
        else
            addOnce(lying.others, joint.main);
    }
    return lying;
}

bool isSamePlace(const db_place_s& a, const db_place_s& b) {
    const auto all = [](const db_place_s& p) {
        return std::tie(p.plane, p.rotation, p.depth, p.planeOffset, p.rotationOffset, p.depthOffset, p.d1, p.d2);
    };
    return all(a) == all(b);
}

// A shifted end or another placement counts, a mere change of profile doesn't. The member has to
// exist still, as its present part is read.
bool wasMoved(int member) {  // by the user himself
    const auto then = former.all.find(member);
    if (then == former.all.end()) return false;
    const auto& [part, start, end] = then->second;
    const MemberState_s now = MemberNow(member);
    return Distance(start, now.start) > Same || Distance(end, now.end) > Same || !isSamePlace(part->place, now.part->place);
}

bool hasGone(int member, const Vector_c& way) {  // as a whole
    const MemberState_s then = former.Then(member), now = MemberNow(member);
    return Distance(then.start + way, now.start) < Same && Distance(then.end + way, now.end) < Same;
}

// What it is spliced to has to go the same way.
void leaveWhatIsHeld(std::map<int, Seat_s>& ways, const std::map<int, Lying_s>& all) {
    // If the other one follows as well, it has to go the same way. If not, a girder on a head
    // needs it to have made that very move already, while for other seats it is enough that it has
    // changed.
    const auto isHeld = [&](const auto& way) {
        const Seat_s& seat = way.second;
        return std::ranges::any_of(all.at(way.first).others, [&](int other) {
            const auto its = ways.find(other);
            if (its != ways.end()) return Distance(its->second.way, seat.way) > Same;
            return seat.lay.face == HEAD ? !hasGone(other, seat.way) : !former.all.contains(other);
        });
    };
    // Repeated, as dropping one member can hold the next: in a row of spliced girders one that
    // stays stops its neighbours one by one.
    while (std::erase_if(ways, isHeld) > 0)
        ;
}

bool isCarriedByColumn(const db_joint_c_tag& joint) {  // on its head or beside it
    const std::optional<Beam_s> main = beamOf(MemberNow(joint.main));
    return (main && IsColumn(main->axes)) || headUnder(joint.main, joint);
}

// The webs of a lattice purlin hang on its top chord, its bottom chord on these: one can't go without the other. Empty: something else
// holds one of them, too.
template <typename GoesLike>
Ids_t frameWith(int web, const Seat_s& way, const std::map<int, Seat_s>& ways, const GoesLike& goesLike) {
    // Collects what hangs together, starting at the web. Members that already go the same way are
    // its border and aren't followed further; one that goes otherwise, a foot, or a column that
    // carries it makes the result empty.
    constexpr size_t most = 200;
    Ids_t frame{web};
    // By index, because the list grows during the loop. The limit ends the search in a large
    // structure, and the result is then empty.
    for (size_t i = 0; i < frame.size() && frame.size() <= most; ++i) {
        if (way.lay.face == HEAD || former.all.contains(frame[i]) || !MemberNow(frame[i]).part) return {};
        for (const int id : db().Referrers(frame[i], DB_JOINT)) {
            const auto& joint = *read<db_joint_c_tag>(id);
            const bool isFoot = std::ranges::none_of(joint.secondaries, [](int one) { return read<db_part_s>(one) != nullptr; });
            if (isFoot || isCarriedByColumn(joint)) return {};
            Ids_t others = joint.secondaries;
            others.push_back(joint.main);
            for (const int other : others)
                if (!ways.contains(other))
                    addOnce(frame, other);
                else if (!goesLike(other, way))
                    return {};
        }
    }
    // A single locked member keeps the whole frame back, for it can't go in part.
    return frame.size() > most || std::ranges::any_of(frame, productmodel::RefuseLocked) ? Ids_t() : frame;
}

// What is joined to nothing else goes along, such as the jambs of a window between two rails.
void takeAlong(std::map<int, Seat_s>& ways) {
    // A member that has to turn takes nothing along, as it fails here for whatever hangs on it.
    const auto goesLike = [&ways](int member, const Seat_s& way) {
        const auto its = ways.find(member);
        return its != ways.end() && its->second.turn == 0 && Distance(its->second.way, way.way) < Same;
    };
    const auto isHeldByThese = [&](int member, const Seat_s& way) {
        // Every connection must agree: a column head by the same way, a foot if the way is level,
        // and any other one by being the main part itself or by a main part that goes along.
        return std::ranges::all_of(db().Referrers(member, DB_JOINT), [&](int id) {
            const auto& joint = *read<db_joint_c_tag>(id);
            if (const auto head = headUnder(member, joint)) return head->by && Distance(head->way, way.way) < Same;
            const bool isFoot =
                joint.main == member && std::ranges::none_of(joint.secondaries, [](int id) { return read<db_part_s>(id) != nullptr; });
            return isFoot ? std::abs(way.way.z) < Same : joint.main == member || goesLike(joint.main, way);
        });
    };
    Ids_t going;
    for (const auto& [member, way] : ways) going.push_back(member);
    // What was added takes along what hangs on it in turn, so the list is walked by index while it
    // grows.
    for (size_t i = 0; i < going.size(); ++i) {
        const Seat_s way = ways.at(going[i]);
        for (const int id : db().Referrers(going[i], DB_JOINT))
            for (const int held : read<db_joint_c_tag>(id)->secondaries) {
                // The column in this connection carries the girder, and must not be lifted by it.
                if (headUnder(going[i], *read<db_joint_c_tag>(id))) break;  // that carries it
                const bool mayGo = !ways.contains(held) && !former.all.contains(held) && MemberNow(held).part;
                if (!mayGo) continue;
                const bool isAlone = isHeldByThese(held, way);
                // One that is held by others, too, may still go together with these as a frame.
                for (const int one : isAlone ? Ids_t{held} : frameWith(held, way, ways, goesLike)) {
                    if (isAlone && productmodel::RefuseLocked(one)) continue;
                    ways.emplace(one, way);
                    going.push_back(one);
                }
            }
    }
}

// A girder stays below its higher columns where it would leave something behind that hangs on it.
void takeAllAlong(std::map<int, Seat_s>& ways) {
    // Works on a copy, because dropping a girder also drops all that would have gone along with
    // it. Each round removes at least one or is the last, so the loop ends.
    for (;;) {
        std::map<int, Seat_s> all = ways;
        takeAlong(all);
        const auto leavesAny = [&](const auto& way) {
            const auto& [girder, seat] = way;
            return seat.lay.face == HEAD && std::ranges::any_of(db().Referrers(girder, DB_JOINT), [&](int id) {
                       const auto& joint = *read<db_joint_c_tag>(id);
                       return joint.main == girder && !headUnder(girder, joint) && std::ranges::any_of(joint.secondaries, [&](int held) {
                                  return MemberNow(held).part && !all.contains(held) && !hasGone(held, seat.way);
                              });
                   });
        };
        if (std::erase_if(ways, leavesAny) > 0) continue;
        ways = std::move(all);
        return;
    }
}

// The seat is passed by value, as the way is measured again after turning.
void go(int member, Seat_s seat) {
    Model_i& model = *Model_i::Get();
    if (seat.turn != 0) {  // about the line by which it was set out
        const MemberState_s now = MemberNow(member);
        model.RotateMove({member}, now.start, now.end, seat.turn);
        // Turning alters the gap, so the way from before no longer fits. The main part is the
        // carrier here, for a contact with a head has no turn.
        measure(seat, *beamOf(MemberNow(member)), *beamOf(MemberNow(read<db_joint_c_tag>(seat.connection)->main)));
    }
    model.MoveObjects({member}, seat.way);
}

// Who writes a program finds it in the log.
void tell(const std::string& what, const Ids_t& members) {
    // With 23 members the first 20 are named and "and 3 more" follows.
    constexpr size_t most = 20;
    if (!byProgram || members.empty()) return;
    std::string names;
    for (size_t i = 0; i < std::min(members.size(), most); ++i)
        names += (i ? ", " : " ") + read<db_part_s>(members[i])->name + ' ' + std::to_string(members[i]);
    logText(2, what + ':' + names + (members.size() > most ? " and " + std::to_string(members.size() - most) + " more\n" : "\n"));
}

// On a head the secondary carries the main part, otherwise it is the reverse.
int carrierOf(const Seat_s& seat) {
    const auto& joint = *read<db_joint_c_tag>(seat.connection);
    return seat.lay.face == HEAD ? joint.secondaries[0] : joint.main;
}

// A program that knows nothing of what has gone along moves it once more by as much, and would part it from what it lies on.
bool repeatsWhatFollowed(int member) {
    // A purlin that followed from 3000 to 3200 and is now moved from 3200 to 3400 repeats the same
    // step. Both ends must do so, and it must have stood where it was left.
    const auto last = lastFollowed.find(member);
    if (last == lastFollowed.end()) return false;
    const auto& [before, after] = last->second;
    const MemberState_s then = former.Then(member), now = MemberNow(member);
    const auto isRepeated = [](const Vector_c& was, const Vector_c& followed, const Vector_c& is, const Vector_c& moved) {
        return Distance(followed, is) < Same && Distance(followed - was, moved - is) < Same;
    };
    return now.part && isRepeated(before.start, after.start, then.start, now.start) && isRepeated(before.end, after.end, then.end, now.end);
}

void takeRepeatedBack() {
    Ids_t repeated;
    for (const auto& [id, then] : former.all)
        if (repeatsWhatFollowed(id)) repeated.push_back(id);
    // If a member is joined to another one that has changed and isn't a repetition, its move
    // belongs to that and is kept.
    const auto goesWithOthers = [&](int member) {
        return std::ranges::any_of(db().Referrers(member, DB_JOINT), [&](int id) {
            const auto& joint = *read<db_joint_c_tag>(id);
            Ids_t others = joint.secondaries;
            others.push_back(joint.main);
            return std::ranges::any_of(others, [&](int other) { return former.all.contains(other) && !has(repeated, other); });
        });
    };
    // Each one struck off the list counts as really moved for those joined to it, hence the
    // repetition.
    while (std::erase_if(repeated, goesWithOthers) > 0)
        ;
    for (const int id : repeated) {
        // Moved first, since the way back is read from the former state; then it is erased, and
        // from there on counts as unchanged.
        Model_i::Get()->MoveObjects({id}, former.Then(id).start - MemberNow(id).start);
        former.all.erase(id);
    }
    tell("Had gone along already with what they lie on, and stay there", repeated);
}

bool waitsOnHead(int girder) {
    return std::ranges::any_of(db().Referrers(girder, DB_JOINT), [girder](int id) {
        const std::optional<Lay_s> lay = read<db_joint_c_tag>(id)->main == girder ? notedLay(id) : std::nullopt;
        return lay && lay->face == HEAD;
    });
}

std::map<int, Lying_s> lyingOnChanged() {  // or changed itself
    // Steeper than 45 degrees, by the state before the change.
    const auto isUpright = [](const MemberState_s& member) {
        const Vector_c way = member.end - member.start;
        return std::abs(way.z) > std::hypot(way.x, way.y);
    };
    std::map<int, Lying_s> lying;
    const auto add = [&lying](int member) {
        // One that is deleted or has already followed in this change is passed over.
        if (!lying.contains(member) && !followed.contains(member) && MemberNow(member).part) lying.emplace(member, lyingOf(member));
    };
    for (const auto& [id, then] : former.all) {
        add(id);
        for (const int connection : db().Referrers(id, DB_JOINT))
            if (const auto& joint = *read<db_joint_c_tag>(connection); joint.main == id)
                std::ranges::for_each(joint.secondaries, add);
            else if (isUpright(then))
                add(joint.main);  // which may lie on its head
    }
    // Girders that are spliced to these wait for them, where other columns have been raised before.
    const auto isOnHead = [](const Seat_s& seat) { return seat.lay.face == HEAD; };
    Ids_t girders;
    for (const auto& [member, its] : lying)
        if (std::ranges::any_of(its.seats, isOnHead)) girders.push_back(member);
    // The list grows as the loop finds further girders, so a whole row of spliced ones is reached
    // from a single raised column.
    for (size_t i = 0; i < girders.size(); ++i)
        for (const int connection : db().Referrers(girders[i], DB_JOINT)) {
            Ids_t others = read<db_joint_c_tag>(connection)->secondaries;
            others.push_back(read<db_joint_c_tag>(connection)->main);
            for (const int other : others)
                if (!lying.contains(other) && waitsOnHead(other)) {
                    add(other);
                    // Checked again, as add may have refused it.
                    if (lying.contains(other)) girders.push_back(other);
                }
        }
    return lying;
}

void noteWhereOff(int member, const Lying_s& its) {
    for (const Seat_s& seat : its.seats) {
        // Who moved decides: if the user moved the member and the carrier didn't change, its new
        // place is as wanted and the note goes. If the carrier changed and the member is off or
        // ends short of it, the lay is noted. Otherwise an existing note remains.
        const bool isOfCarrier = former.all.contains(carrierOf(seat));
        const bool isAsUserWants = wasMoved(member) && !isOfCarrier;
        if (isAsUserWants || (isOfCarrier && (seat.IsOff() || seat.isPast)))
            noteLay(seat.connection, isAsUserWants ? std::nullopt : std::optional(seat.lay));
    }
}

}  // namespace

void NoteCarrier(const store::Change_s& change) {
    // Once set, this holds until ForgetCarriers, also for changes that come after the dragging.
    isOfGrid |= IsGridDragging();
    if (isOfGrid || RunningComponent()) return;
    // Members without connections are passed over, as nothing can lie on them or hold them.
    former.Note(change, [](int member) { return !db().Referrers(member, DB_JOINT).empty(); });
}

bool HasNotedCarriers() { return !former.all.empty(); }

void ForgetCarriers() {
    former.all.clear();
    followed.clear();
    isOfGrid = false;
}

void ForgetFollowed() { lastFollowed.clear(); }

void KeepLying() {
    // All points are read in global coordinates, since up is taken as the global z axis.
    const geometry::SystemScope global{geoTransformation_t()};
    // Has to come before the search, because members put back are no longer among the changed
    // ones.
    if (byProgram == MovedByProgram_c::All) takeRepeatedBack();
    const std::map<int, Lying_s> lying = lyingOnChanged();
    std::map<int, Seat_s> ways;
    for (const auto& [member, its] : lying)
        if (const auto way = byProgram == MovedByProgram_c::SoFar || former.all.contains(member) ? std::nullopt : its.Way())
            ways.emplace(member, *way);
    // Before takeAllAlong, as it looks up each member in the lying ones, and those taken along
    // have no entry there.
    leaveWhatIsHeld(ways, lying);
    std::erase_if(ways, [](const auto& way) { return productmodel::RefuseLocked(way.first); });
    takeAllAlong(ways);
    for (const auto& [member, its] : lying)
        if (!ways.contains(member)) noteWhereOff(member, its);
    // After the last use of the former states, and before the moves, so that whatever these note
    // starts from an empty list.
    const FormerMembers_c changed = std::exchange(former, {});
    Ids_t gone;
    for (const auto& [member, way] : ways) {
        // Entered before the move, so that another run in the same change leaves the member where
        // it has gone.
        followed.insert(member);
        gone.push_back(member);
        const MemberState_s before = MemberNow(member);
        go(member, way);
        // Kept beyond this change, to recognise a program that makes the same move once more.
        lastFollowed[member] = {before, MemberNow(member)};
    }
    if (byProgram != MovedByProgram_c::SoFar) KeepWebsAtChords(changed);
    tell("Gone along with what they lie on", gone);
}

// There is one setting for all: the end of any such object clears it, so they can't be nested.
MovedByProgram_c::MovedByProgram_c(Which_e which) { byProgram = which; }
MovedByProgram_c::~MovedByProgram_c() { byProgram.reset(); }

void NoteSunk(int connection) {
    const geometry::SystemScope global{geoTransformation_t()};
    const auto* const joint = read<db_joint_c_tag>(connection);
    const std::optional<Lay_s> lay = joint ? notedLay(connection) : std::nullopt;
    const bool isOnHead = lay && lay->face == HEAD;
    const std::optional<Beam_s> carrier = lay ? beamOf(MemberNow(isOnHead ? joint->secondaries[0] : joint->main)) : std::nullopt;
    double sunk = 0;
    // On a head the girder is the one that lies there, otherwise it is the secondaries.
    for (const int member : !carrier ? Ids_t() : isOnHead ? Ids_t{joint->main} : joint->secondaries) {
        const std::optional<Beam_s> beam = beamOf(MemberNow(member));
        const std::optional<Contact_s> contact = beam ? contactAt(Face_e(lay->face), *beam, *carrier) : std::nullopt;
        // Of several members the one furthest off counts, with its sign kept.
        if (const double by = contact ? lay->SunkAt(*contact) : 0; std::abs(by) > std::abs(sunk)) sunk = by;
    }
    const bool isOff = std::abs(sunk) > Same;
    const auto note = [&](const char* attribute, bool isNoted) {
        // Written where it is off, removed where it no longer is, and otherwise the connection
        // isn't touched.
        if (isNoted || find(connection)->Attribute(attribute))
            db().SetAttribute(connection, attribute, isNoted ? std::optional<store::Value_t>(sunk) : std::nullopt);
    };
    note(SunkAttribute, isOff && !isOnHead);
    note(headAttribute, isOff && isOnHead);
    // Back in its place, it needs no note; the next change measures the contact afresh.
    if (lay && !isOff) noteLay(connection, {});
}

}  // namespace model::objects
