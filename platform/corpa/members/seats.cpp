/*
 * Decides from axes, sections and solids how one bar rests on, runs beside, lies inside or passes
 * through another. Cheap tests on axes and directions refuse a candidate first; ray hits and
 * solids follow for those that remain. IsSeated is the core that several others share: it measures
 * the gap between two faces along the flange normal and does not tell top from bottom, so callers
 * that need the upper side add a test of the sign. The code reads x of a frame as the bar's
 * direction, y as that of its height and z as that of its width. No state is kept between calls.
 */
#include "corpa/members/seats.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/members/order.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/profile_data.h"
#include "geometry/current_system.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

// 0.001 is a slope of 1 in 1000; what slopes less counts as parallel, and no crossing is sought
// for it.
constexpr double level = 0.001;  // a sine

// Of a tapered beam what it is like where another one lies on it or hangs under it: a plain one with that flange.
PartAxes_s likeThere(int id, const PartAxes_s& beam, const Vector_c& place) {
    const db_part_s* part = read<db_part_s>(id);
    constexpr int differsAtEnd = 3;
    // Without a part record, or with another value in that word, the beam goes back as it came, so
    // a plain one costs no intersections.
    if (!part || gdGeometryDataProvider_c(0, 0).GetData(part->profile).geometry.data.words[differsAtEnd] != 1) return beam;
    const geometry::SystemScope global{geoTransformation_t()};
    // The side on which the place lies decides the sign of y, so that the rays meet the flange
    // that faces it. The frame returned has its y on that side too, whatever it was before.
    const Vector_c &x = beam.frame.x, y = Dot(place - beam.frame.start, beam.frame.y) < 0 ? -beam.frame.y : beam.frame.y;
    const auto surface = [&](double farther) {
        const Vector_c inside = beam.frame.start + x * (Dot(place - beam.frame.start, x) + farther);
        std::vector<Vector_c> met;
        Model_i::Get()->IntersectLine(id, inside, inside + y * beam.height * 2, met);
        // A ray from the axis can meet several faces; the farthest hit is the outer one.
        return met.empty() ? std::nullopt : std::optional(*std::ranges::max_element(met, {}, [&](const Vector_c& p) { return Dot(p, y); }));
    };
    // The slope of the flange needs a second point: EndGap farther on or, where the beam has ended
    // there, EndGap before. If no such pair is found, the beam stays unchanged.
    const auto here = surface(0), behind = surface(EndGap), next = behind ? behind : surface(-EndGap);
    if (!here || !next) return beam;
    PartAxes_s like = beam;
    // The difference is taken in the order that keeps x pointing the way it did.
    like.frame.x = Normalised(behind ? *next - *here : *here - *next);
    like.frame.y = Normalised(y - like.frame.x * Dot(y, like.frame.x));
    // The start is set back by the same length along the new x and half the height below the
    // surface, so that distances along the axis and height / 2 can be used as for a plain beam.
    like.frame.start = *here - like.frame.y * (like.height / 2) - like.frame.x * Dot(place - beam.frame.start, x);
    return like;
}

// An angle lies on either of its legs, whichever is the upright one as it was drawn.
void turnAngle(int id, PartAxes_s& angle, const Vector_c& way) {
    constexpr double flat = 0.999;
    if (std::abs(Dot(angle.frame.z, way)) < flat || TypeOfProfile(id) != AngleProfile) return;
    // A quarter turn about x: y takes the old z, and z the negated old y, which keeps the
    // handedness of the frame. Height and width have to be swapped along with it.
    angle.frame.y = std::exchange(angle.frame.z, -angle.frame.y);
    std::swap(angle.height, angle.width);
}

// A section that is turned about its axis stands above its line on one corner: that much farther from a roof to which it is parallel.
double liftOf(const PartAxes_s& own) {
    // The sine is capped at 1, as rounding could otherwise put a negative number under the root.
    // With width and height 100 and a sine of 0.6 the lift is (80 - 60) * 0.6 / 2 = 6; with z
    // level it is 0.
    const double sine = std::min(std::abs(own.frame.z.z), 1.0), cosine = std::sqrt(1 - sine * sine);
    return std::max(0.0, (own.width * cosine - own.height * sine) * sine / 2);
}

}  // namespace

// The bar's axes come by value because they are turned here to face the flange. Its end has to lie
// over the carrier's width, the bar must not rise more steeply than the given sine, and the gap
// between the faces must stay between mostSunk and mostGap, both widened for slopes and turned
// sections.
bool IsSeated(int bar, PartAxes_s own, const Vector_c& end, int id, const PartAxes_s& carrier, double mostSunk, double mostGap,
              double steepest) {
    constexpr double mostAskew = 0.82, rounding = 0.01, mostUnderTaper = 30, leastCrossing = 0.7;
    const double away = std::abs(Dot(end - carrier.frame.start, carrier.frame.z));
    // This uses the plain carrier, so that what lies far aside is refused before any ray is cast
    // at a tapered one.
    if (IsColumn(own) || IsColumn(carrier) || away > carrier.width / 2 + EndGap + rounding) return false;
    const PartAxes_s other = likeThere(id, carrier, end);
    TurnTube(bar, own, other.frame.y);  // on a steep roof
    turnAngle(bar, own, other.frame.y);
    const Vector_c& x = own.frame.x;
    // As a sine and its cosine against the flange. The crossing is the share of the bar's
    // direction that goes across the carrier; above 0.7 it can be divided by without throwing the
    // point far off.
    const double rise = Dot(x, other.frame.y), run = std::sqrt(1 - rise * rise), crossing = Dot(x, other.frame.z);
    const bool rises = std::abs(rise) > level && std::abs(crossing) > leastCrossing;
    if (std::abs(rise) > steepest) return false;
    // For a sloping bar the flange normal is first projected square to its axis; run is the length
    // of that projection, so the quotient has length 1.
    const double flat = std::abs(Dot(own.frame.y, rises ? (other.frame.y - x * rise) / run : other.frame.y));
    // A turned section reaches the flange with a corner. With a width of 100 and flat at 0.9 the
    // slack is 50 * 0.436, about 22. A section that is both turned and sloping by more than 0.01
    // is refused next.
    const double slack = flat > 0.999 ? 0 : own.width / 2 * std::sqrt(1 - flat * flat);
    if (flat < mostAskew || (slack > 0 && std::abs(rise) > 0.01)) return false;
    Vector_c p = end - other.frame.start;
    if (rises) {  // it is measured where the axes cross
        p = p - x * (Dot(p, other.frame.z) / crossing);
        // Across half the flange a sloping bar rises or falls by this much. With a flange of 200
        // and a rise of 0.1 it is about 10, so mostSunk grows by 10 and mostGap by 40.
        const double overFlange = other.width / 2 * std::abs(rise) / run;
        mostSunk += overFlange;
        mostGap += overFlange + (std::abs(rise) > 0.01 ? mostUnderTaper : 0);
    }
    // Measured along the normal, a sloping bar is height / run deep. With depths of 100 and 200,
    // no slope and axes 150 apart the gap is 0; a negative one means that the bar is sunk in. The
    // absolute value makes both flanges count alike.
    const double along = Dot(p, other.frame.x), gap = std::abs(Dot(p, other.frame.y)) - (own.height / run + other.height) / 2;
    return gap > -mostSunk - slack && gap < mostGap + slack + liftOf(own) && along > -EndGap &&
           along < Distance(other.frame.start, other.frame.end) + EndGap;
}

// Here the bar itself may be tapered. The point moved by its height towards the carrier selects
// the flange facing it, and the end is then projected onto the axis that likeThere returns, since
// the old one may slope differently.
bool IsEndSeated(int id, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& carrier) {
    const double toCarrier = Dot(carrier.frame.start - end, own.frame.y);
    const PartAxes_s there = likeThere(id, own, end + own.frame.y * std::copysign(own.height, toCarrier));
    return IsSeated(id, there, there.frame.start + there.frame.x * Dot(end - there.frame.start, there.frame.x), other, carrier);
}

namespace {

bool liesOnShort(int joist, int seat) {
    constexpr double longest = 400, share = 0.3, parallel = 0.999, touching = 2, leastLap = 25, leastBeside = 10;
    PartAxes_s own, piece;
    if (seat == joist || !IsBar(joist, own) || !IsBar(seat, piece) || IsColumn(own) || IsColumn(piece)) return false;
    const Vector_c &x = own.frame.x, off = piece.frame.start - own.frame.start;
    const double length = Distance(piece.frame.start, piece.frame.end), whole = Distance(own.frame.start, own.frame.end);
    // The piece may have at most 0.3 of the joist's length, and 400 at the most: 300 under a joist
    // of 1000, 400 under one of 5000.
    if (length > std::min(longest, share * whole) || std::abs(Dot(x, piece.frame.x)) < parallel) return false;
    const bool isUpright = std::abs(own.frame.y.z) > std::abs(own.frame.z.z);
    const Vector_c &over = isUpright ? own.frame.y : own.frame.z, &beside = isUpright ? own.frame.z : own.frame.y;
    // The sign of over.z makes this the height of the joist above the piece, whichever way its
    // axis points. Depths of 200 and 80 with axes 140 apart give 0; a piece on top of the joist
    // gives a large negative number and is refused.
    const double gap = -Dot(off, over) * std::copysign(1.0, over.z) - HalfDepth(own, over) - HalfDepth(piece, over),
                 common = HalfDepth(own, beside) + HalfDepth(piece, beside) - std::abs(Dot(off, beside));
    // The braces matter: this form of std::minmax returns values, while the one with two arguments
    // would return references to temporaries that are gone after this line.
    const auto [from, to] = std::minmax({Dot(off, x), Dot(piece.frame.end - own.frame.start, x)});
    if (std::abs(gap) > touching || common < leastBeside || std::min(to, whole) - std::max(from, 0.0) < leastLap) return false;
    const Vector_c middle = (piece.frame.start + piece.frame.end) / 2;
    geometry::Extrema_c around;
    around.Add(middle);
    around.Grow(HalfDepth(piece, over) + EndGap);
    // The piece must itself lie on top of a beam that crosses the joist at 45 degrees or more;
    // otherwise it is no seat.
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        PartAxes_s beam;
        return id != seat && id != joist && IsBarAt(id, middle, beam) && std::abs(Dot(beam.frame.x, x)) < M_SQRT1_2 &&
               IsSeated(seat, piece, middle, id, beam) && Dot(middle - beam.frame.start, beam.frame.y) * beam.frame.y.z > 0;
    });
}

// Two joists that meet over a beam, on one piece: welded to both, it would make one assembly of a whole row.
bool meetsNextOn(int joist, int seat) {
    // The results of IsBar are not looked at, so this may be called only after liesOnShort has
    // accepted the same pair, as IsSeatOf does.
    PartAxes_s own, piece, next;
    IsBar(joist, own);
    IsBar(seat, piece);
    const Vector_c &x = own.frame.x, middle = (own.frame.start + own.frame.end) / 2;
    const double half = Distance(own.frame.start, own.frame.end) / 2;
    geometry::Extrema_c around;
    around.Add(piece.frame.start);
    around.Add(piece.frame.end);
    around.Grow(std::max(piece.height, piece.width));
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        if (id == joist || !liesOnShort(id, seat) || !IsBar(id, next)) return false;
        // A joist that goes on beyond the end has its middle more than half a length away: two of
        // 4000 that meet have theirs 4000 apart, against 2000. One that lies close beside on the
        // same piece does not count.
        return std::abs(Dot((next.frame.start + next.frame.end) / 2 - middle, x)) > half;
    });
}

}  // namespace

// Mind the order of the arguments: the helpers take the joist first. The left test has to stay
// first, as the right one relies on it.
bool IsSeatOf(int seat, int joist) { return liesOnShort(joist, seat) && !meetsNextOn(joist, seat); }

// The box only gathers candidates, the joist among them; IsSeatOf refuses that one and everything
// else that is no seat. A column gets an empty list.
Ids_t SeatsUnder(int joist, const PartAxes_s& own) {
    geometry::Extrema_c around;
    around.Add(own.frame.start);
    around.Add(own.frame.end);
    around.Grow(std::max(own.height, own.width));
    Ids_t seats = IsColumn(own) ? Ids_t() : Model_i::Get()->ObjectsInBox(around);
    std::erase_if(seats, [joist](int id) { return !IsSeatOf(id, joist); });
    return seats;
}

// The product with y.z makes "below" independent of which way the upper bar's y points. The end
// must be below its axis and out beyond its width.
bool EndsBesideWhatLiesOnIt(const Vector_c& end, const PartAxes_s& upper) {
    const Vector_c off = end - upper.frame.start;
    return Dot(off, upper.frame.y) * upper.frame.y.z < 0 && std::abs(Dot(off, upper.frame.z)) > upper.width / 2;
}

// Half the height, kept between 10 and 60: a height of 15 gives 10, 100 gives 50 and 200 gives 60.
double DeepestIn(const PartAxes_s& purlin) { return std::max(10.0, std::min(purlin.height / 2, 60.0)); }

// IsSeated accepts either flange; the second test keeps the upper one. A carrier whose y is level
// has none, and the answer is false.
bool HangsOver(int bar, const PartAxes_s& own, const Vector_c& end, int id, const PartAxes_s& carrier) {
    return IsSeated(bar, own, end, id, carrier, DeepestIn(own), HighestAbove) &&
           Dot(end - carrier.frame.start, carrier.frame.y) * carrier.frame.y.z > 0;
}

// The angle is in radians here, not a sine as in IsSeated. The post may stand off the beam's axis
// by half the distance at which the two would part: 75 for a flange of 200 and a post of 100.
// Heights are not compared.
bool StandsOnFlange(const PartAxes_s& post, const Vector_c& end, const PartAxes_s& beam, double steepest) {
    if (!IsColumn(post) || std::abs(beam.frame.y.z) < std::cos(steepest)) return false;
    return std::abs(Dot(end - beam.frame.start, beam.frame.z)) < (beam.width + std::min(post.width, post.height)) / 4;
}

bool LiesAlongFlange(int id, const PartAxes_s& own, const Vector_c& end) {
    constexpr double inLine = 0.999, leastForBolts = 100, mostGap = 5;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(own.height / 2 + own.width / 2 + mostGap);
    return !IsTube(id) && std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int other) {
        PartAxes_s beam;
        if (other == id || !IsBarAt(other, end, beam) || std::abs(Dot(own.frame.x, beam.frame.x)) < inLine) return false;
        const double half = HalfDepth(own, beam.frame.y), away = std::abs(Dot(end - beam.frame.start, beam.frame.y));
        // The end must lie within the flange's width, with the faces less than 5 apart either way:
        // a bar 80 deep on a beam of 200 has its axis about 140 away. From a depth of 100 on, the
        // bar no longer counts.
        return 2 * half < leastForBolts && std::abs(away - half - beam.height / 2) < mostGap &&
               std::abs(Dot(end - beam.frame.start, beam.frame.z)) < beam.width / 2;
    });
}

// The test of HangsOver with a limit of 30 above the carrier in place of HighestAbove, on
// candidates that the caller has gathered.
bool HasLeftCarrier(int id, const PartAxes_s& own, const Vector_c& end, const Ids_t& around) {
    constexpr double highest = 30;
    return !IsTube(id) && std::ranges::any_of(around, [&](int other) {
        PartAxes_s carrier;
        return other != id && IsBarAt(other, end, carrier) && IsSeated(id, own, end, other, carrier, DeepestIn(own), highest) &&
               Dot(end - carrier.frame.start, carrier.frame.y) * carrier.frame.y.z > 0;
    });
}

bool RunsAlongside(const PartAxes_s& own, const Vector_c& at, int id, PartAxes_s column, double mostAskew, double mostGap) {
    // Turned so that y points square to both axes, from the column to the bar or away from it; the
    // copy is altered, not the caller's axes.
    TurnTube(id, column, Cross(column.frame.x, own.frame.x));
    const Vector_c &out = column.frame.y, p = at - column.frame.start;
    const bool isOfColumn = IsColumn(column) || IsLeaningColumn(id, column, own);
    const double askew = Dot(own.frame.x, out);
    if (IsColumn(own) || !isOfColumn || std::abs(askew) > mostAskew) return false;
    // A bar that runs askew is measured where it crosses the middle plane of the column, not at
    // the given point. With 50 to go across, an askew of 0.1 shifts the distance by about 5.
    const double toCrossing = std::abs(askew) > level ? Dot(p, column.frame.z) / Dot(own.frame.x, column.frame.z) : 0;
    const double half = HalfDepth(own, out), gap = std::abs(Dot(p, out) - toCrossing * askew) - half - column.height / 2,
                 along = Dot(p, column.frame.x), mostSunk = std::max(MostSunkBolted, std::min(0.8 * half, 60.0));
    const bool isBeside = std::abs(Dot(p, column.frame.z)) < column.width / 2 && gap > -mostSunk && gap < mostGap;
    return isBeside && along > 0 && along < Distance(column.frame.start, column.frame.end);
}

// The box grows by half the bar's height and EndGap, and RunsAlongside judges what it finds. If
// several columns remain, FirstInOrder chooses.
int ColumnAlongside(int id, const PartAxes_s& own, const Vector_c& end, double mostAskew, double mostGap) {
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(own.height / 2 + EndGap);
    Ids_t columns = IsColumn(own) ? Ids_t() : Model_i::Get()->ObjectsInBox(around);
    std::erase_if(columns, [&](int other) {
        PartAxes_s column;
        return other == id || !IsBar(other, column) || !RunsAlongside(own, end, other, column, mostAskew, mostGap);
    });
    return FirstInOrder(columns);
}

// The place has to be more than 20 inside both bars, so two that merely meet end to end do not
// lap. The distance between the lines is taken at the other's start.
bool LapAt(const Vector_c& at, const PartAxes_s& one, const PartAxes_s& other) {
    constexpr double inLine = 0.9999, beside = 15, beyond = 20;
    const auto isWithin = [&at](const PartAxes_s& bar) {
        const double along = Dot(at - bar.frame.start, bar.frame.x);
        return along > beyond && along < Distance(bar.frame.start, bar.frame.end) - beyond;
    };
    const Vector_c off = other.frame.start - one.frame.start;
    return std::abs(Dot(one.frame.x, other.frame.x)) > inLine && geometry::Length(off - one.frame.x * Dot(off, one.frame.x)) < beside &&
           isWithin(one) && isWithin(other);
}

bool AreNested(int one, int other) {
    constexpr double thickest = 8, share = 0.75;  // of the sheet: those that lie in one place have all of it in common
    PartAxes_s a, b;
    if (!IsBar(one, a) || !IsBar(other, b)) return false;
    const Vector_c x = a.frame.x;
    const auto along = [&](const Vector_c& p) { return Dot(p - a.frame.start, x); };
    const auto [from, to] = std::minmax({along(b.frame.start), along(b.frame.end)});
    // The middle of the stretch that both share. If they share none, it falls into the gap between
    // them, and LapAt refuses it.
    const double middle = (std::max(from, 0.0) + std::min(to, along(a.frame.end))) / 2;
    if (!LapAt(a.frame.start + x * middle, a, b)) return false;
    const auto thicknessOf = [](const solids::Solid_t& solid) {
        const solids::Mass_s mass = solid ? solids::GetMass(solid) : solids::Mass_s();
        // A sheet has two faces, so twice the volume over the area is nearly its thickness: 1000
        // by 1000 by 2 gives about 2. No area gives 0, which the last line refuses.
        return mass.area > 0 ? 2 * mass.volume / mass.area : 0;
    };
    const solids::Solid_t first = solids::GetQueryInterface()->sol_create(one), second = solids::GetQueryInterface()->sol_create(other);
    const double thickness[] = {thicknessOf(first), thicknessOf(second)}, sheet = std::min(thickness[0], thickness[1]);
    const auto isFlat = [](const PartAxes_s& bar, double thick) { return 2 * thick > std::min(bar.height, bar.width); };  // none gives way
    if (isFlat(a, thickness[0]) || isFlat(b, thickness[1])) return false;
    // Nested sheets may cut into each other a little. With a sheet of 2 the common solid must be
    // thinner than 1.5; two that coincide have about 2 in common, and two that are clear of each
    // other 0.
    return sheet > 0 && sheet < thickest && thicknessOf(solids::Common(first, second)) < share * sheet;
}

// The carrier returned lies below the end, as HangsOver demands. Parallel bars are left out, and
// columns and tubes start with no candidates.
int HungUnder(int id, const PartAxes_s& own, const Vector_c& end) {
    constexpr double parallel = 0.999;  // as the lower one of two rails
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(own.height / 2 + HighestAbove);
    Ids_t carriers = IsColumn(own) || IsTube(id) ? Ids_t() : Model_i::Get()->ObjectsInBox(around);
    std::erase_if(carriers, [&](int other) {
        PartAxes_s carrier;
        return other == id || !IsBar(other, carrier) || std::abs(Dot(own.frame.x, carrier.frame.x)) > parallel ||
               !HangsOver(id, own, end, other, carrier);
    });
    return FirstInOrder(carriers);
}

bool EndsInSocket(int id, const PartAxes_s& own, const Vector_c& end) {
    constexpr double parallel = 0.999, slack = 5;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(slack);
    const double narrow = std::min(own.height, own.width), wide = std::max(own.height, own.width);
    // From the end back into the bar. Comparing addresses works because EndNear returns a
    // reference into the same axes that are passed to it.
    const Vector_c inwards = &EndNear(own, end) == &own.frame.end ? -own.frame.x : own.frame.x;
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int other) {
        PartAxes_s socket;
        if (other == id || !IsTube(other) || !IsBar(other, socket) || std::abs(Dot(socket.frame.x, inwards)) < parallel) return false;
        // The mouth is the end of the tube through which the bar comes in. The depth counts from
        // there to the bar's end and must exceed half the bar's larger side: more than 20 for a
        // side of 40.
        const Vector_c &mouth = Dot(socket.frame.x, inwards) > 0 ? socket.frame.end : socket.frame.start, p = end - mouth;
        const double depth = -Dot(p, inwards), length = Distance(socket.frame.start, socket.frame.end);
        const bool isAround = wide < std::max(socket.height, socket.width) &&
                              std::abs(Dot(p, socket.frame.y)) + narrow / 2 < socket.height / 2 &&
                              std::abs(Dot(p, socket.frame.z)) + narrow / 2 < socket.width / 2;
        return isAround && depth > wide / 2 && depth < length + slack;
    });
}

bool PassesThroughHole(int rod, const PartAxes_s& own, int other) {
    constexpr double longestRung = 1000, steepest = 0.5, clearance = 4;
    constexpr int around = 8;
    PartAxes_s carrier;
    if (!IsRod(rod) || other == rod || !IsBar(other, carrier) || std::abs(Dot(own.frame.x, carrier.frame.x)) > M_SQRT1_2) return false;
    const bool isOfRoof =
        std::max(std::abs(own.frame.x.z), std::abs(carrier.frame.x.z)) < steepest && !IsTube(other) && TypeOfProfile(other) != FlatProfile;
    // Short rods count only in members of a roof, both less than 30 degrees steep, and not in
    // tubes or flats.
    if (Distance(own.frame.start, own.frame.end) < longestRung && !isOfRoof) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    const auto meets = [&](const Vector_c& aside) {
        std::vector<Vector_c> met;
        Model_i::Get()->IntersectLine(other, own.frame.start + aside, own.frame.end + aside, met);
        return !met.empty();
    };
    // If the axis itself meets steel, there is no hole around it.
    if (meets({})) return false;
    const double radius = own.height / 2 + clearance;
    // Four angles, each with its opposite, make eight lines around the rod; for a rod of 20 they
    // run 14 from its axis. One opposite pair that meets steel is enough, while a rod passing
    // outside an edge has steel on one side.
    for (int i = 0; i < around / 2; ++i) {  // in a slot it has steel on two sides only
        const double angle = 2 * M_PI * i / around;
        const Vector_c aside = own.frame.y * (radius * std::cos(angle)) + own.frame.z * (radius * std::sin(angle));
        if (meets(aside) && meets(-aside)) return true;
    }
    return false;
}

bool EndsBehindHole(int rod, const PartAxes_s& own, const Vector_c& end) {
    if (!IsRod(rod)) return false;
    geometry::Extrema_c around;
    around.Add(end);
    // The box reaches from the end back along the rod by EndGap, so that only a member close to
    // this end is asked about, not one pierced farther along.
    around.Add(end + (&EndNear(own, end) == &own.frame.end ? -own.frame.x : own.frame.x) * EndGap);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int other) { return PassesThroughHole(rod, own, other); });
}

}  // namespace model::objects
