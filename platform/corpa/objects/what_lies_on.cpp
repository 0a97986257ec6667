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
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double Same = 0.3;                        // what bolts draw together anyway
constexpr const char* lyingAttribute = "__lay_at";  // how it did, while it is off

FormerMembers_c former;  // that have changed
std::set<int> followed;  // in this change
bool isOfGrid = false;   // which takes them along by its own rules
int programs = 0;        // that move each part themselves

struct Beam_s {  // straight and of steel
    PartAxes_s axes;
    double endHeight = 0;  // of a tapered one
    double HeightAt(double along) const {
        return std::lerp(axes.height, endHeight, std::clamp(along / Distance(axes.frame.start, axes.frame.end), 0.0, 1.0));
    }
};

// Offsets of its ends may have given it another slope than its points have.
void alignToEnds(solids::PartFrame_s& frame) {
    frame.x = Normalised(frame.end - frame.start);
    frame.y = Normalised(frame.y - frame.x * Dot(frame.y, frame.x));
    frame.z = Cross(frame.x, frame.y);
}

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

enum Face_e { TOP, BOTTOM, LEFT, RIGHT };

struct Contact_s {  // of a member with a face of the one on which it lies
    Face_e face = TOP;
    Vector_c out{};   // of that face
    double gap = 0;   // where the two axes cross; as if it lay flat
    double lift = 0;  // by as much less, as it stands on an edge
    double turn = 0;  // about its own axis, until it lies flat
};

std::optional<Contact_s> contactAt(Face_e face, const Beam_s& lying, const Beam_s& carrier) {
    constexpr double leastAcross = 0.34, steepest = 0.35, mostAskew = 0.6;
    const solids::PartFrame_s &own = lying.axes.frame, &below = carrier.axes.frame;
    const Vector_c out = face == TOP ? below.y : face == BOTTOM ? -below.y : face == LEFT ? below.z : -below.z, side = Cross(below.x, out);
    const double across = Dot(own.x, side), rise = Dot(own.x, out);
    if (std::abs(across) < leastAcross || std::abs(rise) > steepest) return {};
    const double toCrossing = -Dot(own.start - below.start, side) / across;
    const Vector_c crossing = own.start + own.x * toCrossing;
    const bool isOnEdge = face == LEFT || face == RIGHT;
    const double along = Dot(crossing - below.start, below.x), height = carrier.HeightAt(along), width = carrier.axes.width,
                 reach = (isOnEdge ? height : width) / 2 / std::abs(across) + EndGap;
    const auto isWithin = [](double at, const solids::PartFrame_s& frame, double beyond) {
        return at > -beyond && at < Distance(frame.start, frame.end) + beyond;
    };
    if (!isWithin(toCrossing, own, reach) || !isWithin(along, below, EndGap)) return {};
    const Vector_c over = Normalised(out - own.x * rise);
    const bool stands = std::abs(Dot(own.y, over)) > std::abs(Dot(own.z, over));
    const Vector_c& upright = stands ? own.y : own.z;
    const double flat = Dot(upright, over), run = std::sqrt(1 - rise * rise);
    if (std::abs(flat) < mostAskew) return {};
    const double half = (stands ? lying.axes.height : lying.axes.width) / 2,
                 halfWidth = (stands ? lying.axes.width : lying.axes.height) / 2,
                 gap = Dot(crossing - below.start, out) - (isOnEdge ? width : height) / 2 - half / run,
                 lift = (half * (std::abs(flat) - 1) + halfWidth * std::sqrt(std::max(1 - flat * flat, 0.0))) / run;
    const Vector_c up = upright * std::copysign(1, flat);
    return Contact_s{face, out, gap, lift, std::atan2(Dot(Cross(up, over), own.x), Dot(up, over))};
}

std::optional<Contact_s> contactOf(const Beam_s& lying, const Beam_s& carrier) {
    constexpr double mostSunk = 2, mostGap = 8;
    for (const Face_e face : {TOP, BOTTOM, LEFT, RIGHT})
        if (const auto contact = contactAt(face, lying, carrier);
            contact && contact->gap - contact->lift > -mostSunk && contact->gap - contact->lift < mostGap)
            return contact;
    return {};
}

struct Lay_s {  // how a member lies on another one
    int face = TOP;
    bool isFlat = true;  // else on an edge, as a purlin that stands upright on a roof
    double gap = 0;
    double GapAt(const Contact_s& contact) const { return contact.gap - (isFlat ? 0 : contact.lift); }
};

struct Seat_s {  // of a member on one of those below it
    int connection = 0;
    Lay_s lay;
    std::optional<double> by{};  // out of that face: then it lies there again. None: that has turned away
    Vector_c way{};              // the same, upwards or aside
    double turn = 0;
    bool IsOff() const { return by && std::abs(*by) > Same; }
};

struct Lying_s {
    std::vector<Seat_s> seats;
    Ids_t others;                        // that it is connected to otherwise
    std::optional<Seat_s> Way() const {  // which all seats ask for; none: also where it lies as before
        constexpr double sameTurn = 0.002;
        const Seat_s first = seats.empty() ? Seat_s() : seats.front();
        const auto asksForIt = [&first](const Seat_s& seat) {
            return seat.by && Distance(seat.way, first.way) < Same && std::abs(seat.turn - first.turn) < sameTurn;
        };
        return first.IsOff() && std::ranges::all_of(seats, asksForIt) ? std::optional(first) : std::nullopt;
    }
};

std::optional<Lay_s> notedLay(int connection) {
    const store::Value_t* const value = find(connection)->Attribute(lyingAttribute);
    const auto* const text = value ? std::get_if<std::string>(value) : nullptr;
    std::istringstream words(text ? *text : std::string());
    Lay_s lay;
    return words >> lay.face >> lay.isFlat >> lay.gap && lay.face >= TOP && lay.face <= RIGHT ? std::optional(lay) : std::nullopt;
}

void noteLay(int connection, const std::optional<Lay_s>& lay) {
    std::ostringstream words;
    if (lay) words << lay->face << ' ' << lay->isFlat << ' ' << lay->gap;
    if (lay || find(connection)->Attribute(lyingAttribute))
        db().SetAttribute(connection, lyingAttribute, lay ? std::optional<store::Value_t>(words.str()) : std::nullopt);
}

// Through its flange or by welds along it, not by a plate on its end
bool isHeldDirectly(int member, const db_joint_c_tag& joint) {
    if (find(joint.id)->Attribute(TrussAttribute)) return false;
    return std::ranges::any_of(db().Children(joint.id), [&](int id) {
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
    if (!contact) return;
    seat.by = seat.lay.gap - seat.lay.GapAt(*contact);
    const Vector_c &out = contact->out, way = std::abs(out.z) > upwards ? Vector_c{0, 0, 1} : Normalised({out.x, out.y, 0});
    seat.way = way * (*seat.by / Dot(way, out));
    seat.turn = seat.lay.isFlat && std::abs(contact->turn) > noise ? contact->turn : 0;
}

// Of one that couldn't be connected, as it stands in the other a little, or above it
std::optional<Lay_s> orderedLay(const Beam_s& lying, const Beam_s& carrier) {
    const double deepest = DeepestIn(lying.axes);
    for (const Face_e face : {TOP, BOTTOM, LEFT, RIGHT})
        if (const auto contact = contactAt(face, lying, carrier); contact && contact->gap > -deepest && contact->gap < HighestAbove)
            return Lay_s{.face = face};
    return {};
}

std::optional<Seat_s> seatOn(int carrier, int connection, const Beam_s& then, const Beam_s& now) {
    constexpr double flat = 0.01;
    const std::optional<Beam_s> carrierThen = beamOf(former.Then(carrier)), carrierNow = beamOf(MemberNow(carrier));
    if (!carrierThen || !carrierNow) return {};
    const std::optional<Contact_s> before = contactOf(then, *carrierThen);
    std::optional<Lay_s> noted = notedLay(connection);
    if (!before && !noted && HasFailed(connection)) noted = orderedLay(then, *carrierThen);
    if (!before && !noted) return {};
    Seat_s seat{.connection = connection, .lay = noted.value_or(Lay_s())};
    if (!noted) {
        seat.lay = {before->face, std::abs(before->turn) < flat};
        seat.lay.gap = seat.lay.GapAt(*before);
    }
    measure(seat, now, *carrierNow);
    return seat;
}

Lying_s lyingOf(int member) {
    Lying_s lying;
    const std::optional<Beam_s> then = beamOf(former.Then(member)), now = beamOf(MemberNow(member));
    const bool isLevel = then && !IsColumn(then->axes);
    for (const int id : isLevel&& now ? db().Referrers(member, DB_JOINT) : Ids_t()) {
        const auto& joint = *read<db_joint_c_tag>(id);
        if (!has(joint.secondaries, member)) continue;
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

bool wasMoved(int member) {  // by the user himself
    const auto then = former.all.find(member);
    if (then == former.all.end()) return false;
    const auto& [part, start, end] = then->second;
    const MemberState_s now = MemberNow(member);
    return Distance(start, now.start) > Same || Distance(end, now.end) > Same || !isSamePlace(part->place, now.part->place);
}

// What it is spliced to has to go the same way.
void leaveWhatIsHeld(std::map<int, Seat_s>& ways, const std::map<int, Lying_s>& all) {
    const auto isHeld = [&](const auto& way) {
        return std::ranges::any_of(all.at(way.first).others, [&](int other) {
            const auto its = ways.find(other);
            return its == ways.end() ? !former.all.contains(other) : Distance(its->second.way, way.second.way) > Same;
        });
    };
    while (std::erase_if(ways, isHeld) > 0)
        ;
}

// What is joined to nothing else goes along, such as the jambs of a window between two rails.
void takeAlong(std::map<int, Seat_s>& ways) {
    const auto goesLike = [&ways](int member, const Seat_s& way) {
        const auto its = ways.find(member);
        return its != ways.end() && its->second.turn == 0 && Distance(its->second.way, way.way) < Same;
    };
    const auto isHeldByThese = [&](int member, const Seat_s& way) {
        return std::ranges::all_of(db().Referrers(member, DB_JOINT), [&](int id) {
            const auto& joint = *read<db_joint_c_tag>(id);
            const bool isFoot =
                joint.main == member && std::ranges::none_of(joint.secondaries, [](int id) { return read<db_part_s>(id) != nullptr; });
            return isFoot ? std::abs(way.way.z) < Same : joint.main == member || goesLike(joint.main, way);
        });
    };
    Ids_t going;
    for (const auto& [member, way] : ways) going.push_back(member);
    for (size_t i = 0; i < going.size(); ++i) {
        const Seat_s way = ways.at(going[i]);
        for (const int id : db().Referrers(going[i], DB_JOINT))
            for (const int held : read<db_joint_c_tag>(id)->secondaries) {
                const bool mayGo = !ways.contains(held) && !former.all.contains(held) && MemberNow(held).part;
                if (!mayGo || !isHeldByThese(held, way) || productmodel::RefuseLocked(held)) continue;
                ways.emplace(held, way);
                going.push_back(held);
            }
    }
}

void go(int member, Seat_s seat) {
    Model_i& model = *Model_i::Get();
    if (seat.turn != 0) {  // about the line by which it was set out
        const MemberState_s now = MemberNow(member);
        model.RotateMove({member}, now.start, now.end, seat.turn);
        measure(seat, *beamOf(MemberNow(member)), *beamOf(MemberNow(read<db_joint_c_tag>(seat.connection)->main)));
    }
    model.MoveObjects({member}, seat.way);
}

std::map<int, Lying_s> lyingOnChanged() {  // or changed itself
    std::map<int, Lying_s> lying;
    const auto add = [&lying](int member) {
        if (!lying.contains(member) && !followed.contains(member) && MemberNow(member).part) lying.emplace(member, lyingOf(member));
    };
    for (const auto& [id, then] : former.all) {
        add(id);
        for (const int connection : db().Referrers(id, DB_JOINT))
            if (const auto& joint = *read<db_joint_c_tag>(connection); joint.main == id) std::ranges::for_each(joint.secondaries, add);
    }
    return lying;
}

void noteWhereOff(int member, const Lying_s& its) {
    for (const Seat_s& seat : its.seats) {
        const bool isOfCarrier = former.all.contains(read<db_joint_c_tag>(seat.connection)->main);
        const bool isAsUserWants = wasMoved(member) && !isOfCarrier;
        if (isAsUserWants || (isOfCarrier && seat.IsOff()))
            noteLay(seat.connection, isAsUserWants ? std::nullopt : std::optional(seat.lay));
    }
}

}  // namespace

void NoteCarrier(const store::Change_s& change) {
    isOfGrid |= IsGridDragging();
    if (isOfGrid || RunningComponent()) return;
    former.Note(change, [](int member) { return !db().Referrers(member, DB_JOINT).empty(); });
}

bool HasNotedCarriers() { return !former.all.empty(); }

void ForgetCarriers() {
    former.all.clear();
    followed.clear();
    isOfGrid = false;
}

void KeepLying() {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::map<int, Lying_s> lying = lyingOnChanged();
    std::map<int, Seat_s> ways;
    for (const auto& [member, its] : lying)
        if (const auto way = programs || former.all.contains(member) ? std::nullopt : its.Way()) ways.emplace(member, *way);
    leaveWhatIsHeld(ways, lying);
    std::erase_if(ways, [](const auto& way) { return productmodel::RefuseLocked(way.first); });
    takeAlong(ways);
    for (const auto& [member, its] : lying)
        if (!ways.contains(member)) noteWhereOff(member, its);
    former.all.clear();
    for (const auto& [member, way] : ways) {
        followed.insert(member);
        go(member, way);
    }
}

MovedByProgram_c::MovedByProgram_c() { ++programs; }
MovedByProgram_c::~MovedByProgram_c() { --programs; }

void NoteSunk(int connection) {
    const geometry::SystemScope global{geoTransformation_t()};
    const auto* const joint = read<db_joint_c_tag>(connection);
    const std::optional<Lay_s> lay = joint ? notedLay(connection) : std::nullopt;
    const std::optional<Beam_s> carrier = lay ? beamOf(MemberNow(joint->main)) : std::nullopt;
    double sunk = 0;
    for (const int member : carrier ? joint->secondaries : Ids_t()) {
        const std::optional<Beam_s> beam = beamOf(MemberNow(member));
        const std::optional<Contact_s> contact = beam ? contactAt(Face_e(lay->face), *beam, *carrier) : std::nullopt;
        if (const double by = contact ? lay->gap - lay->GapAt(*contact) : 0; std::abs(by) > std::abs(sunk)) sunk = by;
    }
    const bool isOff = std::abs(sunk) > Same;
    if (isOff || find(connection)->Attribute(SunkAttribute))
        db().SetAttribute(connection, SunkAttribute, isOff ? std::optional<store::Value_t>(sunk) : std::nullopt);
    if (lay && !isOff) noteLay(connection, {});
}

}  // namespace model::objects
