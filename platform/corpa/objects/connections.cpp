#include "corpa/objects/connections.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/members/cages.h"
#include "corpa/members/folded_plates.h"
#include "corpa/members/held.h"
#include "corpa/members/light_trusses.h"
#include "corpa/members/open_railings.h"
#include "corpa/members/order.h"
#include "corpa/members/railings.h"
#include "corpa/members/seats.h"
#include "corpa/members/supports.h"
#include "corpa/members/trusses.h"
#include "corpa/members/welded_frames.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "geometry/current_system.h"
#include "geometry/segments.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

// A rafter of tube whose axis ends at the head of a column of tube: that is made longer for it, and reaches then for all others there.
bool risesFromHead(int id, const Meeting_s& meeting) {
    constexpr double level = 0.02;
    PartAxes_s rafter, column;
    if (!IsTube(id) || !IsTube(meeting.main) || !IsBar(id, rafter) || !IsBar(meeting.main, column) || !IsColumn(column)) return false;
    const double head = std::max(column.frame.start.z, column.frame.end.z);
    const Vector_c away = (rafter.frame.start + rafter.frame.end) * 0.5 - meeting.at;
    return meeting.at.z + rafter.height / 2 > head && away.z > level * geometry::Length(away);
}

// The end diagonal of a truss leans out under the end of its chord, which is made longest for it: posts there need less.
bool leansBeyondChord(int id, const Meeting_s& meeting) {
    constexpr double least = 0.1, near = 20;
    PartAxes_s diagonal, chord;
    if (meeting.framing >= BEAM_SPLICE || !IsTube(id) || !IsTube(meeting.main)) return false;
    if (!IsBar(id, diagonal) || !IsBar(meeting.main, chord) || IsColumn(chord)) return false;
    const Vector_c& end = EndNear(chord, meeting.at);
    const Vector_c away = Normalised((diagonal.frame.start + diagonal.frame.end) * 0.5 - meeting.at);
    return Distance(end, meeting.at) < near && Dot(away, Normalised(end - (chord.frame.start + chord.frame.end) * 0.5)) > least;
}

// So is it for the widest of the tubes that stand square to it there, as a post and a cross beam: the others need less.
void putWidestFirst(std::ranges::subrange<std::vector<Meeting_s>::iterator> meetings) {
    constexpr double near = 20, square = 0.1;
    std::map<std::pair<int, bool>, std::multimap<double, size_t, std::greater<>>> atEnds;  // of each chord: by their width
    for (size_t i = 0; i < meetings.size(); ++i) {
        const Meeting_s& one = meetings[std::ptrdiff_t(i)];
        PartAxes_s chord, tube;
        if (one.framing >= BEAM_SPLICE || !IsTube(one.main) || !IsBar(one.main, chord) || IsColumn(chord)) continue;
        const Vector_c& end = EndNear(chord, one.at);
        if (Distance(end, one.at) > near || !IsTube(one.secondaries[0]) || !IsBar(one.secondaries[0], tube)) continue;
        if (std::abs(Dot(chord.frame.x, tube.frame.x)) < square)
            atEnds[{one.main, &end == &chord.frame.end}].emplace(std::round(HalfCovered(chord, tube)), i);
    }
    for (const auto& [end, byWidth] : atEnds) {
        std::vector<Meeting_s> sorted;
        std::set<size_t> places;
        for (const auto& [width, place] : byWidth) {
            sorted.push_back(meetings[std::ptrdiff_t(place)]);
            places.insert(place);
        }
        for (size_t i = 0; const size_t place : places) meetings[std::ptrdiff_t(place)] = sorted[i++];
    }
}

// Does the end of a beam lie beside that of a column, at which it ends? Then it is held there, and carries nothing.
bool endsAtSide(const PartAxes_s& beam, const PartAxes_s& column, const Vector_c& end) {
    constexpr double touching = 20;
    const Vector_c &place = EndNear(beam, end), middle = (column.frame.start + column.frame.end) * 0.5;
    return Dot(place - end, middle - end) > 0 && Outside(place, column) < touching;
}

// What an end stands on or under though no framing condition is for that: a beam on the head of a column, a post on or under a beam.
int unframedAt(int id, const PartAxes_s& own, const Vector_c& end, const std::function<bool(int)>& mayCarry) {
    constexpr double closeBy = 50;  // with a plate between them
    const double reach = closeBy + (IsColumn(own) ? 0 : own.height / 2);
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(reach);
    int found = 0, chosen = 0;
    PartAxes_s ofChosen;
    std::tuple<bool, int, bool, bool, double> best;
    const bool isPostOfRailing = IsTube(id);
    Ids_t inReach = Model_i::Get()->ObjectsInBox(around);
    PutInOrder(inReach);
    const bool isUnderBeam = IsColumn(own) && std::ranges::any_of(inReach, [&](int other) {
                                 PartAxes_s beam;
                                 return other != id && IsBarAt(other, end, beam) && StandsOnFlange(own, end, beam) &&
                                        Outside(end, beam) < closeBy && !endsAtSide(beam, own, end);
                             });
    for (const int other : inReach) {
        PartAxes_s main;
        const bool isOther = other != id && mayCarry(other) && IsBarAt(other, end, main) && IsColumn(own) != IsColumn(main);
        if (!isOther || Outside(end, main) >= reach || IsBeyondOwnCorner(id, own, end, other, main, inReach)) continue;
        if (isPostOfRailing && IsToeBoard(other, main)) continue;  // which lies along its foot
        if (isUnderBeam && endsAtSide(main, own, end)) continue;
        if (IsColumn(main) && EndsBefore(id, own, end, other, main)) continue;
        const double along = Dot(end - main.frame.start, main.frame.x), length = Distance(main.frame.start, main.frame.end);
        const bool endsHere = along < EndGap || along > length - EndGap;  // small beams beside a girder don't carry the post on it
        const int holds = !StandsOnFlange(own, end, main) ? isPostOfRailing && StandsOnFlange(own, end, main, SteepestRail) ? 2 : 1
                          : IsTube(other) && HoldsEnd(other, main, id, own, end) ? 4
                                                                                 : 3;
        const bool hasHeadPlate = IsColumn(main) && AreJoined(other, main, EndNear(main, end), id),
                   isJoined = hasHeadPlate || AreJoined(id, own, end, other);
        if (isJoined && (holds > 2 || IsColumn(main))) return 0;  // it needs no other
        const bool isChord = IsWebOfGirder(id, own, other);       // not the purlin on it, to which the post was drawn, too
        const std::tuple rank(isChord, holds, !ComeApart(id, other), !endsHere, main.height);
        const bool isCorner = rank == best && endsHere && !IsColumn(main);  // of the two that one carries all
        if (rank < best || (rank == best && !(isCorner && CarriesAtCorner(other, main, chosen, ofChosen, end)))) continue;
        found = isJoined ? 0 : other;
        best = rank;
        chosen = other;
        ofChosen = main;
    }
    return found;
}

// As the posts of a window do between rails that lie flat. Where these are spliced there is no room for them.
bool endsAtWeb(const PartAxes_s& post, const Vector_c& end, int rail) {
    constexpr double square = 0.999;
    PartAxes_s axes;
    if (!IsColumn(post) || IsTube(rail) || !IsBarAt(rail, end, axes)) return false;
    const Vector_c p = end - axes.frame.start;
    const double along = Dot(p, axes.frame.x), length = Distance(axes.frame.start, axes.frame.end);
    return std::abs(Dot(post.frame.x, axes.frame.z)) > square && std::abs(Dot(p, axes.frame.y)) < axes.height / 4 && along > EndGap &&
           along < length - EndGap;
}

// A curved beam, or the further leg of a bent one, at whose side the part ends: nothing is known to hold it there.
int bentAt(int id, const PartAxes_s& own, const Vector_c& end, const std::function<bool(int)>& mayCarry) {
    constexpr double closeBy = 50;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(closeBy);
    for (const int other : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s main;
        const db_part_s* part = read<db_part_s>(other);
        const bool isBent = part && (part->radius != 0 || isPolybeam(*part));
        if (!isBent || other == id || !mayCarry(other) || !IsBar(other, main) || AreJoined(id, own, end, other)) continue;
        const geometry::SystemScope global{geoTransformation_t()};
        const std::vector<Vector_c> line = MiddleLineOf(other);
        for (size_t i = 1; i < line.size(); ++i)
            if (geometry::DistanceToSegment(end, line[i - 1], line[i]) < std::max(main.height, main.width) / 2 + closeBy) return other;
    }
    return 0;
}

// A beam that goes on as this one a step higher or lower, and touches it. Purlins that lap lie beside each other.
int goesOnAtStep(int id, const PartAxes_s& own, const Vector_c& end, const Vector_c& outward) {
    constexpr double beside = 20, touching = 5, parallel = 0.999;
    const Vector_c up{0, 0, 1};
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(HalfDepth(own, up) + EndGap);
    Ids_t beams = IsColumn(own) ? Ids_t() : Model_i::Get()->ObjectsInBox(around);
    std::erase_if(beams, [&](int other) {
        PartAxes_s next;
        if (other == id || !IsBar(other, next) || std::abs(Dot(next.frame.x, own.frame.x)) < parallel) return true;
        const Vector_c off = EndNear(next, end) - end;
        const double step = std::abs(off.z - own.frame.x.z * Dot(off, own.frame.x));
        const bool isInLine = std::abs(Dot(off, Normalised(Cross(up, own.frame.x)))) < beside && std::abs(Dot(off, own.frame.x)) < EndGap;
        const bool goesOn = Dot((next.frame.start + next.frame.end) * 0.5 - end, outward) > 0;
        return !isInLine || !goesOn || step <= EndGap || step >= HalfDepth(own, up) + HalfDepth(next, up) + touching ||
               AreJoined(id, own, end, other);
    });
    return FirstInOrder(beams);
}

// Two beams that lie on each other near an end are connected once: the upper one rests on the other, unless that ends under it.
void eraseSecondOfCorners(std::vector<Meeting_s>& meetings) {
    constexpr double pastBolts = 0.4;                // from the middle of the upper flange
    std::set<std::pair<int, int>> resting, meeting;  // the latter with another one, on what carries both
    for (const Meeting_s& one : meetings)
        for (const int id : one.framing == BEAM_TO_BEAM_FLANGE ? one.secondaries : Ids_t()) {
            resting.emplace(id, one.main);
            if (one.secondaries.size() > 1) meeting.emplace(id, one.main);
        }
    std::erase_if(meetings, [&](const Meeting_s& one) {
        if (one.framing == BEAM_TO_BEAM_FLANGE && meeting.contains({one.main, one.secondaries[0]})) return true;
        PartAxes_s own, carrier;
        const bool isCorner =
            one.framing == BEAM_TO_BEAM_FLANGE && one.secondaries.size() == 1 && resting.contains({one.main, one.secondaries[0]});
        if (!isCorner || !IsBar(one.secondaries[0], own) || !IsBar(one.main, carrier) || IsColumn(carrier)) return false;
        if (IsColumn(own)) return true;  // it is welded to the side of that beam
        const double height = carrier.frame.start.z + carrier.frame.x.z * Dot(one.at - carrier.frame.start, carrier.frame.x);
        const bool isLower = height > one.at.z;
        const PartAxes_s &lower = isLower ? own : carrier, &upper = isLower ? carrier : own;
        const bool goesOn = std::abs(Dot(EndNear(lower, one.at) - upper.frame.start, upper.frame.z)) > pastBolts * upper.width;
        return isLower == goesOn;
    });
}

// As the seat of a joist on one half of a flange
bool liesWithin(const PartAxes_s& cleat, const PartAxes_s& carrier) {
    const auto isNear = [&](const Vector_c& end) { return Outside(end, carrier) < EndGap; };
    return std::abs(Dot(cleat.frame.x, carrier.frame.x)) < M_SQRT1_2 && isNear(cleat.frame.start) && isNear(cleat.frame.end);
}

// The seat to which a joist is welded, or will be, lies between it and the beam.
bool standsOnSeat(int joist, const Vector_c& end, int beam, const Ids_t& seats) {
    PartAxes_s carrier, seat;
    if (!IsBar(beam, carrier) || IsColumn(carrier)) return false;
    const auto isBetween = [&](int id) { return id != beam && IsBar(id, seat) && !IsColumn(seat) && liesWithin(seat, carrier); };
    return std::ranges::any_of(seats, isBetween) ||
           std::ranges::any_of(HeldWith(joist), [&](int id) { return isBetween(id) && Distance(EndNear(seat, end), end) < EndGap; });
}

// A cleat is so short that both of its ends lie beside the part that it crosses, or on it: that holds it once.
void eraseSecondOfCleats(std::vector<Meeting_s>& meetings) {
    std::set<std::pair<int, int>> held;
    for (Meeting_s& one : meetings) {
        PartAxes_s cleat, carrier;
        if (one.framing >= BEAM_SPLICE || !IsBar(one.main, carrier)) continue;
        const double longest = 2 * (std::max(carrier.width, carrier.height) + EndGap);
        std::erase_if(one.secondaries, [&](int id) {  // two of them, side by side, share a connection
            const bool isCleat = IsBar(id, cleat) && Distance(cleat.frame.start, cleat.frame.end) < longest &&
                                 (CrossingOf(cleat, carrier, 0) || liesWithin(cleat, carrier));
            return isCleat && !held.emplace(one.main, id).second;
        });
    }
    std::erase_if(meetings, [](const Meeting_s& one) { return one.secondaries.empty(); });
}

// A beam on the head of a column lies on that, not on the girders that end at its sides right there: these have no steel under it.
bool liesOnHeadBeside(const Meeting_s& one, const std::function<bool(int)>& mayCarry) {
    constexpr double ofPlates = 25, steepest = 0.3;
    PartAxes_s girder, upper, column;
    if (one.framing != BEAM_TO_BEAM_FLANGE || one.secondaries.size() != 1) return false;
    if (!IsBar(one.main, girder) || !IsBar(one.secondaries[0], upper) || IsColumn(girder) || IsColumn(upper)) return false;
    if (std::abs(upper.frame.x.z) > steepest) return false;  // it stands on it
    const Vector_c &end = EndNear(girder, one.at), &way = girder.frame.x;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(girder.height / 2 + ofPlates);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        if (!mayCarry(id) || !IsBar(id, column) || !IsColumn(column) || HalfDepth(column, way) + ofPlates < HalfDepth(upper, way))
            return false;
        const Vector_c& head = column.frame.start.z > column.frame.end.z ? column.frame.start : column.frame.end;
        const double middle = upper.frame.start.z + upper.frame.x.z * Dot(head - upper.frame.start, upper.frame.x);
        return StandsOnFlange(column, head, upper) && Outside(end, column) < EndGap && end.z < head.z && head.z < middle &&
               head.z > middle - HalfDepth(upper, {0, 0, 1}) - ofPlates;
    });
}

// Where three or four beams meet in one point, as the hips of a roof, two of them are spliced. There is no room for the others.
void markCrossedSplices(std::vector<Meeting_s>& meetings) {
    for (size_t i = 0; i < meetings.size(); ++i) {
        Meeting_s& splice = meetings[i];
        PartAxes_s beam;
        if (splice.framing != BEAM_SPLICE || !IsBar(splice.main, beam)) continue;
        const double near = beam.height / 2;  // those that slope end that far beside each other
        const bool isBolted = !IsTube(splice.main) && std::ranges::none_of(splice.secondaries, IsTube);  // welds find room beside others
        const auto isOwn = [&](int part) { return part == splice.main || has(splice.secondaries, part); };
        Ids_t spliced;  // with others, there
        const auto add = [&](int one, int other) {
            if (isBolted ? isOwn(one) && isOwn(other) : isOwn(one) || isOwn(other)) return;
            addOnce(spliced, one);
            addOnce(spliced, other);
        };
        for (size_t k = 0; k < i; ++k)
            if (const Meeting_s& one = meetings[k]; one.framing == BEAM_SPLICE && one.leftOut.empty() && Distance(one.at, splice.at) < near)
                for (const int part : one.secondaries) add(one.main, part);
        geometry::Extrema_c around;
        around.Add(splice.at);
        around.Grow(near);
        Ids_t others = Model_i::Get()->ObjectsInBox(around);
        std::erase_if(others, [](int id) { return typeOf(id) != DB_PART; });
        for (const int one : others)
            for (const int other : others)
                if (other > one && AreSplicedAt(splice.at, near, one, other)) add(one, other);
        if (spliced.empty()) continue;
        for (const int part : {splice.main, splice.secondaries[0]})
            if (!has(spliced, part)) splice.leftOut.push_back(part);
        if (splice.leftOut.empty()) splice.leftOut = {splice.main, splice.secondaries[0]};
    }
}

// Where three beams end in one point, one of them ends at the second one, and the third at the first: that comes last, whoever was drawn or
// moved before.
void putAfterItsMain(std::vector<Meeting_s>& meetings) {
    constexpr double near = 20;
    std::unordered_multimap<int, Vector_c> ends;
    for (const Meeting_s& one : meetings)
        for (const int id : one.framing == UNFRAMED ? Ids_t() : one.secondaries) ends.emplace(id, one.at);
    std::ranges::stable_partition(meetings, [&](const Meeting_s& one) {
        const auto [first, last] = ends.equal_range(one.main);
        const bool endsHere = std::any_of(first, last, [&](const auto& end) { return Distance(end.second, one.at) < near; });
        return !endsHere || one.framing >= BEAM_SPLICE || IsTube(one.main);
    });
}

struct End_s {
    int id = 0;
    const PartAxes_s& bar;
    Vector_c at;
};

// They may come askew, both the same way along the web.
bool areHipsAtBothSides(const PartAxes_s& support, const End_s& one, const End_s& other) {
    const auto side = [&](const End_s& end) { return Dot((end.bar.frame.start + end.bar.frame.end) * 0.5 - end.at, support.frame.z); };
    return !IsOfBracing(one.id) && !IsOfBracing(other.id) && side(one) * side(other) < 0;
}

// Of two beams that end at both sides of a support, which share its bolts, unless they stand farther apart along it than their plates
// reach.
bool meetThrough(const Meeting_s& meeting, const PartAxes_s& support, const End_s& one, const End_s& other, double size) {
    constexpr double plates = 100;
    const double apart = std::abs(Dot(other.at - one.at, support.frame.x));
    const bool haveOneWeb = (meeting.framing == BEAM_TO_BEAM_WEB || meeting.framing == BEAM_TO_COLUMN_WEB) && !IsTube(meeting.main),
               areHips = haveOneWeb && Distance(one.at, other.at) < size + EndGap && areHipsAtBothSides(support, one, other);
    return (areHips || StandOpposite(one.at, one.bar, other.at, other.bar, size)) &&
           apart < HalfCovered(support, one.bar) + HalfCovered(support, other.bar) + plates;
}

// Both in the workshop, or both on site
bool areJoinedAtOnePlace(int main, int one, int other) {
    PartAxes_s post;
    const bool isOfFrame = IsTube(main) && IsTube(one) && IsTube(other) && IsBar(main, post) && IsColumn(post);
    return ComeApart(main, one) == ComeApart(main, other) &&
           (!isOfFrame || AreOfPortableFrame(main, {one}) == AreOfPortableFrame(main, {other}));
}

}  // namespace

std::vector<Meeting_s> FindMeetings(const Ids_t& given, const std::function<bool(int)>& maySupport) {
    Ids_t parts = given;
    PutInOrder(parts);
    const std::unordered_set<int> chosen(parts.begin(), parts.end());
    const auto mayCarry = [&](int part) { return chosen.contains(part) || (parts.size() == 1 && maySupport && maySupport(part)); };
    std::vector<Meeting_s> meetings;
    std::unordered_map<int, std::vector<size_t>> ofMain;
    std::set<std::pair<int, int>> besideFeet;  // posts, with the beams at whose sides they begin
    for (size_t done = 0; const int id : parts) {
        if (CancellableChange_c::IsCancelled(++done, parts.size())) return {};
        PartAxes_s own;
        if (!IsBar(id, own)) continue;
        if (const std::vector<std::pair<int, Vector_c>> beams = BarsWhereItLies(id); !beams.empty()) {
            for (const auto& [beam, at] : beams)
                if (mayCarry(beam) && !AreJoined(id, own, at, beam)) meetings.push_back({beam, {id}, BEAM_TO_BEAM_WEB, at});
            continue;
        }
        const std::vector<std::pair<int, Vector_c>> passed = PostsPassed(id, own), lapped = OpenPostsAt(id, own);
        const auto isLapped = [&](int post) { return std::ranges::count(lapped, post, [](const auto& one) { return one.first; }) > 0; };
        const bool isToeBoard = !lapped.empty() && IsToeBoard(id, own);  // which may end before a corner
        const auto endsAtLapped = [&](const Vector_c& end) {
            return isToeBoard || std::ranges::any_of(lapped, [&](const auto& one) { return Distance(one.second, end) < EndGap; });
        };
        const Ids_t seats = SeatsUnder(id, own);
        for (const int seat : seats) {
            PartAxes_s piece;
            IsBar(seat, piece);
            const Vector_c at = (piece.frame.start + piece.frame.end) / 2;
            if (mayCarry(seat) && !AreJoined(id, own, at, seat)) meetings.push_back({id, {seat}, BEAM_TO_BEAM_WEB, at});
        }
        int endsHeld = 0;
        for (const bool atEnd : {false, true}) {
            IsBarEnding(id, atEnd, own);
            const Vector_c end = atEnd ? own.frame.end : own.frame.start;
            if (IsCarriedAt(id, own, atEnd) || endsAtLapped(end) || IsUnderOpenRail(id, own, end) || EndsAtHoop(id, own, end) ||
                EndsInSocket(id, own, end) || EndsBehindHole(id, own, end)) {
                ++endsHeld;
                continue;
            }
            if (const Ids_t legs = LegsAt(id, own, end); !legs.empty()) {
                for (const int chord : legs)
                    if (mayCarry(chord) && !AreJoined(id, own, end, chord)) meetings.push_back({chord, {id}, BEAM_TO_BEAM_WEB, end});
                ++endsHeld;
                continue;
            }
            if (const int column = ColumnAlongside(id, own, end)) {
                if (mayCarry(column) && !AreJoined(id, own, end, column)) meetings.push_back({column, {id}, BEAM_TO_BEAM_FLANGE, end});
                continue;
            }
            // Where its support may not be used, or is joined already, the end looks for no other.
            const std::optional<Support_s> support = SupportOf(id, own, end, atEnd ? own.frame.x : -own.frame.x);
            if (support && (has(seats, support->id) || IsSeatOf(id, support->id))) continue;  // no splice
            if (support && support->framing == BEAM_TO_BEAM_FLANGE && standsOnSeat(id, end, support->id, seats)) {
                ++endsHeld;
                continue;
            }
            const bool mayBeAskew = !IsTube(id) && (!support || support->framing == BEAM_SPLICE);
            const int askew = mayBeAskew ? ColumnAlongside(id, own, end, MostAskewTold) : 0;
            if (askew && mayCarry(askew)) {  // over which two rails meet at a bend: their connection tells why it can't be made
                if (!AreJoined(id, own, end, askew)) meetings.push_back({askew, {id}, BEAM_TO_BEAM_FLANGE, end});
                continue;
            }
            PartAxes_s carrier;
            const bool isFoot = end.z < (own.frame.start.z + own.frame.end.z) / 2;
            if (const int beam = support || !isFoot ? 0 : BeamBesideFoot(id, own); beam && mayCarry(beam)) {
                if (!AreJoined(id, own, end, beam)) meetings.push_back({beam, {id}, BEAM_TO_BEAM_FLANGE, end});
                besideFeet.emplace(id, beam);
                ++endsHeld;
                continue;
            }
            if (const int other = support ? 0 : unframedAt(id, own, end, mayCarry)) {
                const double steepest = IsTube(id) ? SteepestRail : SteepestFlange;
                const bool isPost = IsBarAt(other, end, carrier) && StandsOnFlange(own, end, carrier, steepest) &&
                                    MayHoldPost(other, carrier, id, own, end);
                const int framing = isPost ? BEAM_TO_BEAM_FLANGE : endsAtWeb(own, end, other) ? BEAM_TO_BEAM_WEB : UNFRAMED;
                meetings.push_back({other, {id}, framing, end, false, isPost});
            } else if (const int bent = support ? 0 : bentAt(id, own, end, mayCarry)) {
                meetings.push_back({bent, {id}, UNFRAMED, end});
            } else if (const int below = support ? 0 : HungUnder(id, own, end);
                       below && mayCarry(below) && !AreJoined(id, own, end, below)) {
                if (!has(seats, below) && !standsOnSeat(id, end, below, seats)) meetings.push_back({below, {id}, BEAM_TO_BEAM_FLANGE, end});
            } else if (const int next = support || below ? 0 : goesOnAtStep(id, own, end, atEnd ? own.frame.x : -own.frame.x);
                       next && mayCarry(next)) {
                if (!has(seats, next) && !IsSeatOf(id, next)) meetings.push_back({next, {id}, UNFRAMED, end});
            }
            endsHeld += support && support->framing != BEAM_TO_BEAM_FLANGE;
            if (!support || !IsBarAt(support->id, end, carrier) || AreJoined(id, own, end, support->id)) continue;
            if (std::ranges::count(passed, support->id, [](const auto& one) { return one.first; })) continue;  // it ends a little behind it
            if (support->framing == BEAM_SPLICE && (AreHeldByPost(id, support->id, end) || EndApart(id, own, end, support->id, carrier)))
                continue;
            if (support->framing >= BEAM_SPLICE && (LiesAlongFlange(id, own, end) || LiesAlongFlange(support->id, carrier, end))) continue;
            if (const int column = mayBeAskew ? ColumnAlongside(id, own, end, MostAskewBolted, MostGapTold) : 0; column && mayCarry(column))
                continue;  // which should hold it: the plates of a splice would stand in that
            if (!mayCarry(support->id)) continue;
            if (const auto at = CrossingOf(own, carrier, 0); at && RunsAlongside(own, *at, support->id, carrier))
                continue;  // a little farther on
            const bool isLoneHalf = support->framing >= BEAM_SPLICE && !chosen.contains(support->id);
            if (!support->isMain && !isLoneHalf && RestsOn(carrier, support->id, id, end)) continue;
            const bool leans = Leans(id, own, support->id, carrier);
            // Beams that meet it from both sides share one connection.
            std::vector<size_t>& known = ofMain[support->id];
            const auto same = std::ranges::find_if(known, [&](size_t i) {
                const Meeting_s& one = meetings[i];
                PartAxes_s first;
                const bool isHere = Distance(one.at, end) < support->size + EndGap;
                if (!isHere || one.framing != support->framing || one.secondaries.size() != 1 || one.secondaries[0] == id ||
                    !IsBarEndingNear(one.secondaries[0], one.at, first))
                    return false;
                if (leans && AreBackToBack(id, own, one.secondaries[0], first)) return true;
                return one.isBraced == leans && one.framing < BEAM_SPLICE &&
                       meetThrough(one, carrier, {one.secondaries[0], first, one.at}, {id, own, end}, support->size) &&
                       areJoinedAtOnePlace(support->id, one.secondaries[0], id);
            });
            if (same != known.end()) {
                meetings[*same].secondaries.push_back(id);
            } else {
                known.push_back(meetings.size());
                meetings.push_back({support->id, {id}, support->framing, end, leans});
            }
        }
        PartAxes_s other;
        IsBar(id, own);
        const auto endsOn = [&](int carrier) {
            return std::ranges::any_of(ofMain[carrier], [&](size_t i) { return has(meetings[i].secondaries, id); });
        };
        for (const auto& [carrier, at] : CrossedUnder(id, own, endsHeld == 2)) {
            if (!mayCarry(carrier) || endsOn(carrier) || isLapped(carrier) || AreJoined(id, own, at, carrier)) continue;
            if (standsOnSeat(id, at, carrier, seats)) continue;
            const auto lapsHere = [&, carrier = carrier, at = at](const Meeting_s& one) {
                PartAxes_s purlin;
                return one.main == carrier && one.framing == BEAM_TO_BEAM_FLANGE && one.secondaries.size() == 1 &&
                       IsBar(one.secondaries[0], purlin) && LapAt(at, own, purlin);
            };
            if (const auto same = std::ranges::find_if(meetings, lapsHere); same != meetings.end())
                same->secondaries.push_back(id);  // the same bolts hold both
            else
                meetings.push_back({carrier, {id}, BEAM_TO_BEAM_FLANGE, at, false, IsBar(carrier, other) && !IsColumn(other)});
        }
        for (const auto& posts : {passed, lapped})
            for (const auto& [post, at] : posts)
                if (mayCarry(post) && !AreJoined(id, own, at, post)) meetings.push_back({post, {id}, BEAM_TO_COLUMN_WEB, at});
    }
    eraseSecondOfCleats(meetings);
    eraseSecondOfCorners(meetings);
    std::erase_if(meetings, [&](const Meeting_s& one) { return liesOnHeadBeside(one, mayCarry); });
    markCrossedSplices(meetings);
    std::set<std::pair<int, int>> framed;
    for (const Meeting_s& one : meetings)
        for (const int id : one.framing == UNFRAMED ? Ids_t() : one.secondaries) framed.emplace(id, one.main);
    std::erase_if(meetings, [&](const Meeting_s& one) {  // the other part ends at this one, which is what counts
        const bool isEndOfBeam = one.framing == BEAM_TO_COLUMN_WEB || one.framing == BEAM_TO_COLUMN_FLANGE;
        return ((one.framing == UNFRAMED || one.yields) && framed.contains({one.main, one.secondaries[0]})) ||
               (isEndOfBeam && one.secondaries.size() == 1 && besideFeet.contains({one.main, one.secondaries[0]}));
    });
    putAfterItsMain(meetings);
    const auto isFirst = [](const Meeting_s& one) {
        const bool isCorner = one.framing == BEAM_SPLICE && AreWeldedEndToEnd(one.main, one.secondaries[0]);  // a post below meets both
        return isCorner || std::ranges::any_of(one.secondaries, [&](int id) { return risesFromHead(id, one); });
    };
    const auto leans = [](const Meeting_s& one) {
        return std::ranges::any_of(one.secondaries, [&](int id) { return leansBeyondChord(id, one); });
    };
    const auto others = std::ranges::stable_partition(std::ranges::stable_partition(meetings, isFirst), leans);
    putWidestFirst(others);
    std::ranges::stable_partition(others,
                                  [](const Meeting_s& one) { return !one.isBraced; });  // gussets keep clear of what holds the others
    return meetings;
}

Ids_t OutdatedBetween(const Meeting_s& meeting) {
    Ids_t outdated = Model_i::Get()->GetComponents(meeting.main);
    std::erase_if(outdated, [&](int id) {
        const auto* joint = read<db_joint_c_tag>(id);
        const auto isJoined = [&](int part) { return has(joint->secondaries, part); };
        return !joint || joint->main != meeting.main || std::ranges::none_of(meeting.secondaries, isJoined) || HasFailed(id) ||
               !IsOutdated(id);
    });
    return outdated;
}

std::optional<Meeting_s> FindMeeting(int main, const Ids_t& secondaries) {
    PartAxes_s own;
    for (const bool atEnd : {false, true}) {
        if (secondaries.empty() || !IsBarEnding(secondaries[0], atEnd, own)) return {};
        const Vector_c &end = atEnd ? own.frame.end : own.frame.start, outward = atEnd ? own.frame.x : -own.frame.x;
        if (const std::optional<Support_s> support = SupportOf(secondaries[0], own, end, outward); support && support->id == main)
            return Meeting_s{main, secondaries, support->framing, end};
    }
    return {};
}

int ConnectionOpposite(const Meeting_s& meeting, int number) {
    PartAxes_s support, own, other;
    constexpr int shared[] = {BEAM_TO_BEAM_WEB, BEAM_TO_COLUMN_WEB, BEAM_TO_BEAM_FLANGE};
    if (!std::ranges::count(shared, meeting.framing) || meeting.secondaries.size() != 1) return 0;
    if (!IsBarAt(meeting.main, meeting.at, support) || !IsBarEndingNear(meeting.secondaries[0], meeting.at, own)) return 0;
    const auto isSkewBeam = [&](int id, const PartAxes_s& bar) {  // a hip falls from its ridge
        return IsSkewBeam(id, bar, support) || (meeting.framing == BEAM_TO_BEAM_WEB && !IsOfBracing(id));
    };
    const auto braces = [&](int id, const PartAxes_s& bar) {
        return (IsBrace(bar, support.frame.x) && !isSkewBeam(id, bar)) || IsFlatBrace(id, bar, support) || IsTieRod(id, bar, support);
    };
    if (meeting.isBraced && !isSkewBeam(meeting.secondaries[0], own)) return 0;
    const double near = std::max(support.height, support.width) + EndGap;
    const auto isHere = [&](const Vector_c& end) { return Distance(end, meeting.at) < near; };
    const auto endsHere = [&](int id) {
        PartAxes_s bar;
        return (IsBarEnding(id, false, bar) && isHere(bar.frame.start)) || (IsBarEnding(id, true, bar) && isHere(bar.frame.end));
    };
    for (const int id : Model_i::Get()->GetComponents(meeting.main)) {
        const auto* joint = read<db_joint_c_tag>(id);
        const bool isAlike = joint && joint->joint_no == number && joint->main == meeting.main && joint->secondaries.size() == 1;
        if (!isAlike || HasFailed(id)) continue;
        if (meeting.framing == BEAM_TO_BEAM_FLANGE && IsBar(joint->secondaries[0], other) && LapAt(meeting.at, own, other)) return id;
        if (!endsHere(joint->secondaries[0])) continue;
        const std::optional<Meeting_s> there = FindMeeting(meeting.main, joint->secondaries);
        if (!there || !IsBarEndingNear(joint->secondaries[0], there->at, other) || braces(joint->secondaries[0], other)) continue;
        if (there->framing == meeting.framing &&
            meetThrough(meeting, support, {joint->secondaries[0], other, there->at}, {meeting.secondaries[0], own, meeting.at},
                        near - EndGap) &&
            areJoinedAtOnePlace(meeting.main, joint->secondaries[0], meeting.secondaries[0]))
            return id;
    }
    return 0;
}

int TakeOpposite(int connection) {
    const db_joint_c_tag joint = *read<db_joint_c_tag>(connection);
    const std::optional<Meeting_s> meeting = FindMeeting(joint.main, joint.secondaries);
    const int there = meeting ? ConnectionOpposite(*meeting, joint.joint_no) : 0;
    if (!there || there == connection) return 0;
    store::SavePoint_c whole(db().Journal());
    Erase(connection);  // its bolts would be in the way
    if (!TakesToo(there, joint.secondaries)) return 0;
    whole.Keep();
    return there;
}

}  // namespace model::objects
