#include "corpa/members/supports.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/members/light_trusses.h"
#include "corpa/members/order.h"
#include "corpa/members/railings.h"
#include "corpa/members/seats.h"
#include "corpa/members/trusses.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/connections.h"
#include "corpa/records/component.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

// Does the end stand at the body of the other part, and at which face?
bool meets(const Vector_c& end, const Vector_c& outward, const PartAxes_s& other, int& face) {
    const Vector_c p = end - other.frame.start;
    const double along = Dot(p, other.frame.x), length = Distance(other.frame.start, other.frame.end);
    const double y = std::abs(Dot(p, other.frame.y)), z = std::abs(Dot(p, other.frame.z));
    if (along < -EndGap || along > length + EndGap || y > other.height / 2 + EndGap || z > other.width / 2 + EndGap) return false;
    face = std::abs(Dot(outward, other.frame.y)) > std::abs(Dot(outward, other.frame.z)) ? 2 : 1;  // along the height: onto a flange
    return true;
}

// A rafter that overhangs a column falls or rises from there to its end.
double heightOver(const PartAxes_s& own, const Vector_c& head) {
    const Vector_c &x = own.frame.x, &start = own.frame.start;
    const double run = x.x * x.x + x.y * x.y, along = ((head.x - start.x) * x.x + (head.y - start.y) * x.y) / std::max(run, 1e-9);
    return start.z + x.z * std::clamp(along, 0.0, Distance(start, own.frame.end));
}

bool liesOnHead(const PartAxes_s& own, const Vector_c& end, const PartAxes_s& column) {  // no side of the column holds it
    constexpr double sunk = 5;
    if (IsColumn(own)) return false;
    const Vector_c& head = column.frame.start.z > column.frame.end.z ? column.frame.start : column.frame.end;
    const double height = std::max(end.z, heightOver(own, head));
    return height - HalfDepth(own, {0, 0, 1}) > head.z - sunk && height > head.z;  // the axis of a rod may end there
}

bool liesUnderFoot(const PartAxes_s& own, const Vector_c& end, const PartAxes_s& post) {  // a beam that carries it, no brace
    constexpr double sunk = 5, level = 0.05;
    const double half = HalfDepth(own, {0, 0, 1});
    const double foot = std::min(post.frame.start.z, post.frame.end.z);
    return std::abs(own.frame.x.z) < level && end.z + half < foot + sunk && end.z < foot;
}

// A sloping rafter ends square to its line: the corner of a roof below that lies a little beyond the steel.
Vector_c besideSteel(const Vector_c& end, const PartAxes_s& rafter) {
    constexpr double slack = 5;
    const double along = Dot(end - rafter.frame.start, rafter.frame.x), length = Distance(rafter.frame.start, rafter.frame.end),
                 beyond = along - std::clamp(along, 0.0, length);
    return std::abs(beyond) < rafter.height * std::abs(rafter.frame.x.z) + slack ? end - rafter.frame.x * beyond : end;
}

// Two girders that are spliced to each other here carry what is lower as one that passes: so do the rafters at a ridge.
bool passesInTwo(int id, const PartAxes_s& girder, const PartAxes_s& own, const Vector_c& end, const Ids_t& around) {
    if (girder.height <= own.height || IsColumn(girder)) return false;
    const Vector_c outward = Distance(end, girder.frame.end) < Distance(end, girder.frame.start) ? girder.frame.x : -girder.frame.x;
    return std::ranges::any_of(around, [&](int other) {
        PartAxes_s next;
        return other != id && IsBar(other, next) && next.height > own.height && GoesOnAs(girder, outward, next);
    });
}

// Of beams that end over the same post, one is made longer to lie on the whole of it.
bool endsOverPost(const PartAxes_s& beam, const Vector_c& end) {
    constexpr double near = 20;
    geometry::Extrema_c below;  // what ends at a deep beam may lie far above the post
    below.Add(end);
    below.Add(end - Vector_c{0, 0, beam.height / 2});
    below.Grow(near);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(below), [&](int id) {
        PartAxes_s post;
        if (!IsBar(id, post) || !IsColumn(post)) return false;
        const Vector_c& head = post.frame.start.z > post.frame.end.z ? post.frame.start : post.frame.end;
        const double gap = end.z - beam.height / 2 - head.z;
        return std::hypot(head.x - end.x, head.y - end.y) < near && std::abs(gap) < near;
    });
}

// Near the tip of a cantilever, or over a post, edge beams end at it from both sides, and their whole section finds room there: it goes on
// between them.
bool passesBetween(const PartAxes_s& beam, int edge, const PartAxes_s& axes, const Vector_c& place, const Ids_t& around) {
    constexpr double inLine = 0.999;
    const Vector_c& end = EndNear(axes, place);
    if (IsColumn(beam) || IsColumn(axes) || IsTube(edge)) return false;
    const bool isOverPost = beam.height >= axes.height && Outside(end, beam) < 5 && endsOverPost(beam, EndNear(beam, place));
    if (!isOverPost && !PassesEnd(beam, axes, end)) return false;
    return std::ranges::any_of(around, [&](int other) {
        PartAxes_s next;
        return other != edge && IsBar(other, next) && std::abs(Dot(next.frame.x, axes.frame.x)) > inLine &&
               StandOpposite(EndNear(next, end), next, end, axes, beam.width);
    });
}

// What rises from the foot of a steel column is held by that, not by the pier on which it stands.
bool isPierBelow(int pier, const PartAxes_s& axes, const PartAxes_s& own, const Vector_c& end, const Vector_c& outward,
                 const Ids_t& around) {
    constexpr double flattest = 10 * M_PI / 180;
    const bool mayBe = outward.z < -std::sin(flattest) && !IsColumn(own) && IsColumn(axes) && Model_i::Get()->IsConcrete(pier);
    const double head = std::max(axes.frame.start.z, axes.frame.end.z);
    return mayBe && std::ranges::any_of(around, [&](int id) {
               PartAxes_s column;
               return id != pier && IsBar(id, column) && IsColumn(column) && !Model_i::Get()->IsConcrete(id) &&
                      Outside(end, column) < EndGap && std::min(column.frame.start.z, column.frame.end.z) > head - EndGap;
           });
}

// Does a beam pass between the ends of two columns, one on it and one below? They are bolted to that, not to each other.
bool isPartedByBeam(const PartAxes_s& column, const Vector_c& end, const PartAxes_s& next, const Ids_t& around) {
    constexpr double leastOfColumn = 0.8;  // narrower ones pass through a splice
    const Vector_c between = (end + EndNear(next, end)) * 0.5;
    return std::ranges::any_of(around, [&](int id) {
        PartAxes_s beam;
        if (!IsBarAt(id, between, beam) || IsColumn(beam) || Outside(between, beam) >= 0) return false;
        const bool isWide = beam.width >= leastOfColumn * std::min(column.height, column.width);
        return isWide && StandsOnFlange(column, end, beam) && PassesEnd(beam, column, between);
    });
}

// Between the post of a railing and the column below it lies a floor (cap plates are smaller), and between a column and the shear key under
// it a base plate: neither is a splice.
bool isPartedByPlate(const PartAxes_s& column, const Vector_c& end, const PartAxes_s& next, const Ids_t& around) {
    constexpr double mostOfPost = 65, leastOfFloor = 500, thickest = 100, touching = 2;
    constexpr int basePlate = 1101;
    const auto [smaller, larger] = std::minmax({std::max(column.height, column.width), std::max(next.height, next.width)});
    const bool isPostOfRailing = smaller <= mostOfPost && larger > mostOfPost;
    const Vector_c between = (EndNear(next, end) + end) * 0.5;
    return std::ranges::any_of(around, [&](int id) {
        const db_part_s* const plate = read<db_part_s>(id);
        geometry::Extrema_c box;
        if (!plate || !Model_i::Get()->GetExtrema(id, GlobalBox, box) || box.max.z - box.min.z > thickest) return false;
        box.Grow(touching);
        if (!box.Contains(between)) return false;
        const auto* const joint = read<db_joint_c_tag>(find(id)->father);
        const bool isFloor = isPlate(*plate) && std::min(box.max.x - box.min.x, box.max.y - box.min.y) > leastOfFloor;
        return (isPostOfRailing && isFloor) || (joint && joint->joint_no == basePlate);
    });
}

// Is a beam drawn up to the side of the other one, as to a fascia before its end? At a common corner it would reach into it.
bool endsBeforeSide(const PartAxes_s& own, const Vector_c& end, const PartAxes_s& other) {
    constexpr double slack = 5, square = 0.1;
    const Vector_c outward = Distance(end, own.frame.end) < Distance(end, own.frame.start) ? own.frame.x : -own.frame.x;
    return std::abs(Dot(outward, other.frame.x)) < square && Dot(other.frame.start - end, outward) > HalfDepth(other, outward) - slack;
}

// How long a beam is together with equal ones that follow beyond its ends, as those of an edge do
double lengthOfRow(int id, const PartAxes_s& beam) {
    constexpr double inLine = 0.999;
    constexpr int most = 50;
    double length = Distance(beam.frame.start, beam.frame.end);
    for (const Vector_c& end : {beam.frame.start, beam.frame.end}) {
        int last = id;
        PartAxes_s axes = beam;
        Vector_c at = end;
        for (int i = 0; i < most && last; ++i) {
            geometry::Extrema_c around;
            around.Add(at);
            around.Grow(EndGap);
            const Ids_t there = Model_i::Get()->ObjectsInBox(around);
            const auto next = std::ranges::find_if(there, [&](int other) {
                PartAxes_s bar;
                if (other == last || !IsBar(other, bar) || bar.height != beam.height || std::abs(Dot(bar.frame.x, beam.frame.x)) < inLine)
                    return false;
                const Vector_c nearer = EndNear(bar, at);
                return Distance(nearer, at) < 2 * EndGap && StandOpposite(at, axes, nearer, bar, 0);
            });
            last = next == there.end() ? 0 : *next;
            if (!last || !IsBar(last, axes)) break;
            length += Distance(axes.frame.start, axes.frame.end);
            at = &EndNear(axes, at) == &axes.frame.start ? axes.frame.end : axes.frame.start;
        }
    }
    return length;
}

// The plate on the end of a tube has its bolts outside of that: it fits an open section that is as large.
bool isMainOfSplice(int main, const PartAxes_s& carrier, int other, const PartAxes_s& own) {
    return std::pair(IsTube(main), OrderOf(main, carrier)) < std::pair(IsTube(other), OrderOf(other, own));
}

// Rails that end beside each other: however much longer the one were, it would pass the other.
bool passesBeyond(const PartAxes_s& own, const Vector_c& end, const PartAxes_s& other) {
    constexpr double clear = 20;
    const double along = Dot(end - other.frame.start, other.frame.x), length = Distance(other.frame.start, other.frame.end);
    return std::max(-along, along - length) > HalfDepth(own, other.frame.x) + clear;
}

bool bracesAtBothEnds(int id, const PartAxes_s& own) {
    const auto leansAt = [&](const Vector_c& end, const Vector_c& outward) {
        const std::optional<Support_s> support = SupportOf(id, own, end, outward);
        PartAxes_s carrier;
        return support && IsBarAt(support->id, end, carrier) && IsBrace(own, carrier.frame.x);
    };
    return IsOfBracing(id) && leansAt(own.frame.start, -own.frame.x) && leansAt(own.frame.end, own.frame.x);
}

// That holds the nearer end of a part. None: something else does, or nothing
std::optional<PartAxes_s> columnAtEnd(int id, const PartAxes_s& axes, const Vector_c& place) {
    const bool atEnd = Distance(axes.frame.end, place) < Distance(axes.frame.start, place);
    const std::optional<Support_s> support =
        SupportOf(id, axes, atEnd ? axes.frame.end : axes.frame.start, atEnd ? axes.frame.x : -axes.frame.x);
    PartAxes_s column;
    return support && IsBar(support->id, column) && IsColumn(column) ? std::optional(column) : std::nullopt;
}

// Where a column holds a brace at its head, that carries nothing of what lies over both.
bool isBraceOfColumn(int brace, const PartAxes_s& axes, const PartAxes_s& beam, const Vector_c& place) {
    return IsOfBracing(brace) && IsBrace(axes, beam.frame.x) && EndsAsBraceAt(brace, axes, place) && columnAtEnd(brace, axes, place);
}

// Nor does a strut that ends at the column a little lower.
bool liesOnColumnOf(int strut, const PartAxes_s& axes, const PartAxes_s& beam, const Vector_c& place) {
    constexpr double headPlate = 30;
    const std::optional<PartAxes_s> column = columnAtEnd(strut, axes, place);
    if (!column) return false;
    const Vector_c& head = column->frame.start.z > column->frame.end.z ? column->frame.start : column->frame.end;
    return StandsOnFlange(*column, head, beam) && Outside(head, beam) < headPlate;
}

// On whose head the end of a beam lies
std::optional<PartAxes_s> columnUnder(const PartAxes_s& own, const Vector_c& end, const Ids_t& around) {
    constexpr double touching = 20;
    const double bottom = end.z - HalfDepth(own, {0, 0, 1});
    for (const int id : IsColumn(own) ? Ids_t() : around) {
        PartAxes_s column;
        if (!IsBar(id, column) || !IsColumn(column)) continue;
        const Vector_c& head = column.frame.start.z > column.frame.end.z ? column.frame.start : column.frame.end;
        if (std::abs(head.z - bottom) < touching && Outside({end.x, end.y, head.z}, column) < touching && StandsOnFlange(column, head, own))
            return column;
    }
    return {};
}

// A girder that ends at the side of that column holds nothing over its head.
bool endsUnderHead(const PartAxes_s& girder, const Vector_c& place, const PartAxes_s& column) {
    constexpr double touching = 20;
    const Vector_c& end = EndNear(girder, place);
    return !IsColumn(girder) && end.z < std::max(column.frame.start.z, column.frame.end.z) && Outside(end, column) < touching;
}

// What lies on one of two rafters that meet at a ridge is near the end of the other one, the more so the steeper they are. It rests on
// them, and carries neither.
bool liesOnNext(const PartAxes_s& upper, int id, const PartAxes_s& own, const Vector_c& outward, const Vector_c& end, const Ids_t& around) {
    return std::ranges::any_of(around, [&](int other) {
        PartAxes_s next;
        if (other == id || !IsBarAt(other, end, next) || !GoesOnAs(own, outward, next)) return false;
        const std::optional<Vector_c> at = CrossingOf(upper, next, -EndGap);
        const Vector_c up = next.frame.y * std::copysign(1.0, next.frame.y.z);
        return at && Dot(*at - next.frame.start, up) - HalfDepth(upper, up) > next.height / 2 - DeepestIn(upper);
    });
}

}  // namespace

std::optional<Support_s> SupportOf(int id, const PartAxes_s& own, const Vector_c& end, const Vector_c& outward) {
    geometry::Extrema_c around;
    const double farthest = EndGap + std::max(EndGap, own.height / 2);
    const Vector_c reach{farthest, farthest, farthest};
    around.Add(end - reach);
    around.Add(end + reach);
    std::optional<Support_s> best;
    std::tuple<bool, int, bool, double, bool, double, Order_s> bestRank;
    constexpr double square = 0.999, leastRise = 0.2;
    const bool isBracing = IsOfBracing(id), isOfTube = IsTube(id), isStep = TypeOfProfile(id) == FlatProfile && !IsToeBoard(id, own);
    const Ids_t inReach = Model_i::Get()->ObjectsInBox(around);
    const std::optional<PartAxes_s> below = columnUnder(own, DrawnEnd(id, own, end), inReach);
    for (const int other : inReach) {
        PartAxes_s main;
        int face = 2;
        if (other == id || !IsBarAt(other, end, main) || (IsColumn(own) && !IsColumn(main))) continue;
        if (isOfTube && HoldsEnd(id, own, other, main, EndNear(main, end))) continue;  // which it carries itself
        if (IsBeyondOwnCorner(id, own, end, other, main, inReach)) continue;
        const bool isOfColumn = IsColumn(main) || IsLeaningColumn(other, main, own);
        if (isOfColumn && isStep && BelongsToRailing(other)) continue;  // which stands beyond the stringer
        if (isOfColumn && (EndsAtChord(other, main, end, inReach) || IsPostOfTruss(other, main, id, own) ||
                           (!isOfTube && IsWebOfGirder(other, main, id))))
            continue;
        const bool isDiagonal = !isOfColumn && IsTube(other) && std::abs(main.frame.x.z) > leastRise;
        if (isDiagonal && EndsAtChord(other, main, end, inReach)) continue;                // nor does it carry what comes to its node
        const double toChord = IsOfRailing(id, own, other, main) ? own.height : farthest;  // its lowest rail runs right above the stringer
        if (isOfColumn && (isOfTube || !IsTube(other)) && IsPostOfGirder(other, main, end, toChord, inReach)) continue;
        if (isOfColumn && IsHeldBesidePost(own, end, other, main, inReach)) continue;
        if (isOfColumn && isOfTube && !IsTube(other) && RunsPast(own, end, main)) continue;
        if (isOfColumn && EndsBefore(id, own, end, other, main)) continue;
        if (isOfColumn && CoversHead(id, own, end, other, main)) continue;
        if (isOfColumn && isPierBelow(other, main, own, end, outward, inReach)) continue;
        if (isOfTube && IsColumn(own) && EndsAtChord(id, own, end, inReach)) continue;  // which the column below carries
        const bool isInLine = std::abs(Dot(own.frame.x, main.frame.x)) > 0.999,
                   bends = !isInLine && (GoesOnAs(own, outward, main) || IsCornerOfRailing(id, own, end, other, main, inReach)) &&
                           !(isOfTube && IsTube(other) && HoldsEnd(other, main, id, own, end));
        if (!isOfColumn && !bends && !isInLine && EndsBefore(id, own, end, other, main)) continue;
        const bool isUnder = !bends && IsEndSeated(id, own, end, other, main), touches = bends || isUnder;
        if (isUnder && below && endsUnderHead(main, end, *below)) continue;
        if (isUnder && IsOfBracing(other) && IsBrace(main, own.frame.x)) continue;  // a purlin above the corner of a braced bay
        if (IsWindBraceOf(other, main, own) || (!isBracing && isBraceOfColumn(other, main, own, end))) continue;
        if (IsWebAtLeg(other, main, id)) continue;
        if (!touches && (!meets(end, outward, main, face) || (isOfColumn && (liesOnHead(own, end, main) || liesUnderFoot(own, end, main)))))
            continue;
        if (!touches && !isInLine && isOfTube && IsTube(other) && passesBeyond(own, end, main)) continue;
        if (!touches && !isInLine && !isOfColumn && liesOnNext(main, id, own, outward, end, inReach)) continue;
        if (!touches && HangsOver(id, own, end, other, main)) face = 2;
        const double length = Distance(main.frame.start, main.frame.end), along = Dot(end - main.frame.start, main.frame.x);
        const double aside = Distance(end, main.frame.start + main.frame.x * std::clamp(along, 0.0, length));
        const bool isSplice = bends || isInLine;
        const double needed = isSplice || !IsTube(other) ? EndGap : std::min(EndGap, HalfCovered(main, own) - 5);
        const bool wasDrawnHere = isInLine && std::abs(Dot(DrawnEnd(other, main, end) - end, main.frame.x)) < needed;
        const bool isAtEnd = (bends || wasDrawnHere || along < needed || along > length - needed) &&
                             !(isOfTube && IsTube(other) && HoldsEnd(other, main, id, own, end)),
                   endsHere = isAtEnd &&
                              (isSplice || (!passesInTwo(other, main, own, end, inReach) && !passesBetween(main, id, own, end, inReach)));
        if (!isSplice && isAtEnd && passesBetween(own, other, main, end, inReach)) continue;
        const bool carriesIt = !isOfColumn && isAtEnd && PassesEnd(own, main, EndNear(main, end)) && !PassesEnd(main, own, end);
        if (!isSplice && carriesIt) continue;                                                             // a little before its own end
        const bool liesOnIt = isUnder && Dot(end - main.frame.start, main.frame.y) * main.frame.y.z > 0;  // also near the carrier's end
        const double height = (main.frame.start.z + main.frame.end.z) / 2;
        Support_s support{other, 0, std::max(main.height, main.width), true};
        if (isSplice) {
            if (isInLine && (!endsHere || aside > EndGap || Dot((main.frame.start + main.frame.end) * 0.5 - end, outward) < 0)) continue;
            if (isInLine && IsColumn(own) && (isPartedByBeam(own, end, main, inReach) || isPartedByPlate(own, end, main, inReach)))
                continue;
            if (isInLine && !below && HasLeftCarrier(id, own, end, inReach)) continue;
            support.framing = IsColumn(main) ? COLUMN_SPLICE : BEAM_SPLICE;
            support.isMain = IsColumn(main) ? height < end.z : isMainOfSplice(other, main, id, own);
        } else {
            support.framing = (isOfColumn ? BEAM_TO_COLUMN_WEB : BEAM_TO_BEAM_WEB) + (face == 2);
            const bool isBeams = !isOfColumn && endsHere && IsLeaningColumn(id, own, main);  // which the column holds itself
            support.isMain = isOfColumn || !endsHere || liesOnIt || (!isBeams && CarriesAtCorner(other, main, id, own, end));
        }
        const bool isLast = bends && own.height != main.height;
        const bool isOfRoof = isBracing && !IsOfBracing(other) && LeansInPlan(id, own, main);
        const bool standsApart =
            !touches && Outside(isOfRoof ? besideSteel(end, main) : end, main) > own.height / 4;      // then what it ends on carries it
        const bool isOfNode = isOfTube && IsTube(other) && !isOfColumn && PassesEnd(main, own, end);  // beside the column
        const bool isCarried = isUnder && EndsBesideWhatLiesOnIt(end, main);
        const int kind = isOfNode ? -1 : isOfColumn ? 0 : isCarried ? 5 : !endsHere || liesOnIt ? 1 : isLast ? 4 : isSplice ? 2 : 3;
        const bool isAskew = isUnder && std::abs(Dot(main.frame.y, own.frame.y)) < square;  // as the diagonal below the chord of a truss
        const bool isBeyond = Dot((main.frame.start + main.frame.end) * 0.5 - end, outward) > 0;
        const bool liesBeside = isOfTube && IsTube(other) && !isOfColumn && isBeyond;  // of two spliced chords the one under the diagonal
        std::tuple rank(standsApart, kind, isAskew, std::round(aside), liesBeside, height, OrderOf(other, main));
        if (isOfRoof) {  // a gusset at the web of the deepest, not at the column there
            rank = {standsApart, isAtEnd && isBeyond ? 1 : -1, false, -main.height, false, height, OrderOf(other, main)};
        }
        if (!best || rank < bestRank) {
            best = support;
            bestRank = rank;
        }
    }
    return best;
}

bool CarriesAtCorner(int main, const PartAxes_s& carrier, int other, const PartAxes_s& own, const Vector_c& place) {
    constexpr double enough = 0.9;
    const bool isBefore = endsBeforeSide(own, EndNear(own, place), carrier),
               isBehind = endsBeforeSide(carrier, EndNear(carrier, place), own);
    const auto [least, most] = std::minmax(own.height, carrier.height);
    if (isBefore != isBehind && least > enough * most) return isBefore;
    Order_s ofCarrier = OrderOf(main, carrier), ofOther = OrderOf(other, own);
    if (least == most) {
        const auto isOfSeveral = [](const PartAxes_s& beam, double row) { return row > Distance(beam.frame.start, beam.frame.end) + 1; };
        const double row = lengthOfRow(main, carrier), ofOthers = lengthOfRow(other, own);
        const bool isPiece = isOfSeveral(own, ofOthers);
        if (isPiece != isOfSeveral(carrier, row)) return isPiece;
        ofCarrier.shortness = -std::round(row);
        ofOther.shortness = -std::round(ofOthers);
    }
    return ofCarrier < ofOther;
}

bool RestsOn(const PartAxes_s& own, int id, int other, const Vector_c& near) {
    const bool atEnd = Distance(own.frame.end, near) < Distance(own.frame.start, near);
    const std::optional<Support_s> support =
        SupportOf(id, own, atEnd ? own.frame.end : own.frame.start, atEnd ? own.frame.x : -own.frame.x);
    return support && support->id == other;
}

std::vector<std::pair<int, Vector_c>> CrossedUnder(int id, const PartAxes_s& own, bool isHeldAtEnds) {
    constexpr double near = 10;  // so high above: such a purlin is meant to lie there
    const double told = isHeldAtEnds || IsTube(id) ? near : HighestAbove;
    std::vector<std::pair<int, Vector_c>> crossed;
    const double steepest = std::sin(20 * M_PI / 180);
    const bool isSteep = std::abs(own.frame.x.z) > steepest;  // no purlin
    if (isSteep && !IsTube(id) && !IsRod(id)) return crossed;
    geometry::Extrema_c around;
    around.Add(own.frame.start);
    around.Add(own.frame.end);
    around.Grow(own.height);
    for (const int other : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s carrier;
        if (other == id || !IsBar(other, carrier) || (isSteep && !IsOfRailing(id, own, other, carrier))) continue;
        constexpr double slanting = 20 * M_PI / 180;  // too much for bolts: then it is told so
        const std::optional<Vector_c> at = CrossingOf(own, carrier, 0),
                                      inside = CrossingOf(own, carrier, carrier.width / 2 + EndGap, slanting);
        if (at && EndsAsBraceAt(other, carrier, *at)) continue;  // whose gusset holds it there
        const auto isSeated = [&](double highest) { return IsSeated(id, own, *inside, other, carrier, DeepestIn(own), highest, steepest); };
        const bool isSeat = inside && isSeated(told) && Dot(*inside - carrier.frame.start, carrier.frame.y) * carrier.frame.y.z > 0;
        if (isSeat && !isSeated(near) && liesOnColumnOf(other, carrier, own, *inside)) continue;
        if (isSeat && bracesAtBothEnds(other, carrier)) continue;
        const bool endsThere = RunsAlongside(own, own.frame.start, other, carrier) || RunsAlongside(own, own.frame.end, other, carrier);
        if (isSeat || (at && !endsThere && RunsAlongside(own, *at, other, carrier))) crossed.emplace_back(other, isSeat ? *inside : *at);
    }
    // At the node of a truss it lies on the chord, not on the diagonals below.
    const auto isNoDiagonal = [&](int carrier) {
        PartAxes_s axes;
        return IsBar(carrier, axes) && (IsColumn(axes) || std::abs(Dot(axes.frame.y, own.frame.y)) > 0.999);
    };
    std::vector<std::pair<int, Vector_c>> carriers;
    std::ranges::copy_if(crossed, std::back_inserter(carriers), [&](const auto& one) {
        const auto isBetter = [&](const auto& other) { return Distance(one.second, other.second) < EndGap && isNoDiagonal(other.first); };
        return isNoDiagonal(one.first) || std::ranges::none_of(crossed, isBetter);
    });
    return carriers;
}

bool BracesAtBothEnds(int part) {
    PartAxes_s own;
    return IsBar(part, own) && bracesAtBothEnds(part, own);
}

}  // namespace model::objects
