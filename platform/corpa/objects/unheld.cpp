/*
 * Finds bars and plates that touch another part although nothing holds them there. Bars go through
 * Unheld, which tests both ends, then the length between, then the webs of light trusses; plates
 * go through UnheldPlates, which tries edges first and faces after. The tests share a pattern: a
 * box query gathers neighbours, geometry decides whether they really touch, and the holders of the
 * part decide whether that contact is accounted for. HoldersOf and IsHeldNear supply that last
 * answer and also serve HangsOnOneEnd. All of it reads the model through Model_i::Get() and keeps
 * no state of its own between calls.
 */
#include "corpa/objects/unheld.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/members/held.h"
#include "corpa/members/light_trusses.h"
#include "corpa/members/order.h"
#include "corpa/members/railings.h"
#include "corpa/members/seats.h"
#include "corpa/members/supports.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/other_materials.h"
#include "corpa/objects/place.h"
#include "corpa/records/component.h"
#include "geometry/current_system.h"
#include "geometry/polygons.h"

namespace model::objects {

namespace {

// Near is the slack within which parts count as touching, and by which search boxes grow;
// HoldsWithin is how far from a place a holder may be and still count for it.
constexpr double Near = 20, HoldsWithin = 500;

// The box is a coarse sieve: it lets through plates as well as bars, and parts that merely come
// near, so callers still have to check the shape and measure the distance.
Ids_t barsNear(int id, const Vector_c& place, double reach, const std::function<bool(int)>& mayCarry) {
    geometry::Extrema_c around;
    around.Add(place);
    around.Grow(reach);
    Ids_t bars = Model_i::Get()->ObjectsInBox(around);
    std::erase_if(bars, [&](int other) { return other == id || typeOf(other) != DB_PART || !mayCarry(other); });
    return bars;
}

// An end counts as unheld if it touches a neighbour and no holder is near the end itself or near
// the point that touches. The search stops at the first neighbour touched, and that one supplies
// the second point.
bool endsUnheld(int id, bool atEnd, const std::function<bool(int)>& mayCarry) {
    constexpr double parallel = 0.999;
    PartAxes_s axes;
    if (!IsBarEnding(id, atEnd, axes)) return false;
    if (IsToeBoard(id, axes) && !HeldWith(id).empty()) return false;  // its other posts hold it
    const solids::PartFrame_s& frame = axes.frame;
    const Vector_c &end = atEnd ? frame.end : frame.start, up = frame.y * (axes.height / 2), aside = frame.z * (axes.width / 2);
    // The axis must stay first and the corners after it, because the search below cuts the list
    // down to its first entry for parallel bars.
    const std::array places{end, end + up + aside, end + up - aside, end - up + aside, end - up - aside};
    // The corners lie within this reach: for a bar 300 high and 150 wide it is 320, while a corner
    // is about 168 from the axis.
    const Ids_t near = barsNear(id, end, std::max(axes.height, axes.width) + Near, mayCarry);
    const Vector_c* touching = nullptr;
    for (size_t i = 0; i < near.size() && !touching; ++i) {
        PartAxes_s next;
        // A cosine above 0.999 means less than about 2.6 degrees between the axes, whichever way
        // either bar runs.
        const bool isBar = IsBarEnding(near[i], false, next),
                   liesBeside = isBar && std::abs(geometry::Dot(next.frame.x, frame.x)) > parallel;
        if (isBar && IsTube(id) && IsColumn(axes) && IsToeBoard(near[i], next)) continue;  // that ends before a corner post
        if (PassesThroughHole(id, axes, near[i])) continue;
        // For a parallel neighbour just the end of the axis is tried, since the corners of two
        // bars side by side touch without either ending at the other.
        const auto last = liesBeside ? places.begin() + 1 : places.end();  // as purlins lap
        const auto place = std::find_if(places.begin(), last, [&](const Vector_c& p) { return DistanceToBar(p, near[i]) < Near; });
        // The pointer goes into places, which outlives the loop; setting it also ends the loop.
        if (place != last) touching = &*place;
    }
    return touching && !IsHeldNear(id, end) && !IsHeldNear(id, *touching);  // the latter may be the far edge of a folded step
}

// Braces and the members of trusses pass others and each other, a little apart or cut by hand.
bool mayPass(int one, const PartAxes_s& a, int other, const PartAxes_s& b) {
    // The first two are sines of the slope, so a bar leans between about 20 and 82 degrees; the
    // third is a cosine, so square means within about 6 degrees of a right angle.
    constexpr double level = 0.35, upright = 0.99, square = 0.1;
    const auto leans = [](const PartAxes_s& bar) { return std::abs(bar.frame.x.z) > level && std::abs(bar.frame.x.z) < upright; };
    const bool isSquare = std::abs(geometry::Dot(a.frame.x, b.frame.x)) < square;
    if (leans(a) || leans(b)) return true;
    // Bars that cross squarely must both be braces at both ends to be excused; at other angles it
    // is enough that one belongs to the bracing.
    return isSquare ? BracesAtBothEnds(one) && BracesAtBothEnds(other) : IsOfBracing(one) || IsOfBracing(other);
}

// Directly, or by parts between: only by what holds the bar on this side of its axis, or near its end. An angle that steadies the top of a
// girder doesn't fasten it to the bracket below.
bool isFastenedAt(const Vector_c& at, const Vector_c& towardsBar, const PartAxes_s& bar, int id, int other) {
    constexpr double upright = 0.7;
    // The helper axis changes when the direction is steep, as a cross product with a nearly
    // parallel vector would shrink towards zero and leave no usable direction.
    const Vector_c aside = geometry::Normalised(
                       geometry::Cross(towardsBar, std::abs(towardsBar.z) > upright ? Vector_c{1, 0, 0} : Vector_c{0, 0, 1})),
                   ahead = geometry::Cross(towardsBar, aside);
    // A bar that runs along the given direction is searched to the full distance, because its axis
    // doesn't separate a near side from a far one.
    const bool stands = std::abs(geometry::Dot(bar.frame.x, towardsBar)) > upright;
    geometry::Extrema_c there;
    // The place is on the face of the bar, so half its depth further on is the axis. With a half
    // depth of 150 the box goes from 500 behind the place to 150 into the bar, and what is
    // fastened to the far side stays out.
    for (const double along : {-HoldsWithin, stands ? HoldsWithin : std::min(HalfDepth(bar, towardsBar), HoldsWithin)})
        for (const double side : {-HoldsWithin, HoldsWithin})
            for (const Vector_c& way : {ahead + aside, ahead - aside}) there.Add(at + towardsBar * along + way * side);
    return HangTogetherIn(there, id, other);
}

// Where it lies on the head of a column, however far beside the axis of that
std::optional<Vector_c> placeOnHead(const PartAxes_s& own, const PartAxes_s& column) {
    // Contact has to be at least this far inside the rim of both parts, so that bars which meet
    // just at their edges don't count as resting on each other.
    constexpr double edge = 10;
    constexpr int turns = 8;
    if (!IsColumn(column) || IsColumn(own)) return {};
    const Vector_c head = column.frame.start.z > column.frame.end.z ? column.frame.start : column.frame.end, up{0, 0, Near},
                   middle = (own.frame.start + own.frame.end) / 2;
    // Gives the part of an offset along one direction, cut off at the reduced half size. Summed
    // over the directions of a part, it leads to the nearest point within that part. A half size
    // below the edge leaves zero, not a negative range, which clamp doesn't allow.
    const auto within = [](const Vector_c& way, double half, const Vector_c& off) {
        const double inner = std::max(half - edge, 0.0);
        return way * std::clamp(geometry::Dot(off, way), -inner, inner);
    };
    Vector_c place = head;  // the nearest of both, found by turns
    // Each turn takes the point of the bar nearest to the last place, then the point of the head
    // nearest to that, so the two close in on each other.
    for (int i = 0; i < turns; ++i) {
        const Vector_c off = place - middle;
        const Vector_c onOwn = middle + within(own.frame.x, geometry::Distance(own.frame.start, middle), off) +
                               within(own.frame.y, own.height / 2, off) + within(own.frame.z, own.width / 2, off);
        place = head + within(column.frame.y, column.height / 2, onOwn - head) + within(column.frame.z, column.width / 2, onOwn - head);
    }
    // The underside of the bar must lie between the two probes. With the head at 2990 and the
    // underside at 3000, the upper probe at 3010 is in the bar and the lower one at 2970 is below
    // it, so the bar rests there.
    return Outside(place + up, own) < 0 && Outside(place - up, own) > 0 ? std::optional(place) : std::nullopt;
}

// Do they lie on each other, or in each other, between their ends?
std::optional<Vector_c> touchingAt(const PartAxes_s& own, const PartAxes_s& other) {
    const std::optional<Vector_c> at = CrossingOf(own, other, 0);
    // The crossing has to exist seen from either bar, as one may cross the line of the other
    // beyond its end.
    if (!at || !CrossingOf(other, own, 0)) return {};
    const Vector_c normal = geometry::Normalised(geometry::Cross(own.frame.x, other.frame.x));
    // Half the extent of a rectangular section along the normal, also when the section is turned
    // about its axis.
    const auto half = [&normal](const PartAxes_s& bar) {
        return (std::abs(geometry::Dot(bar.frame.y, normal)) * bar.height + std::abs(geometry::Dot(bar.frame.z, normal)) * bar.width) / 2;
    };
    // Both axes are square to the normal, so the distance is the same whichever points of them are
    // taken. Bars 200 and 100 deep, one on the other, may be up to 170 apart: 100 and 50 and the
    // slack of 20.
    const double apart = std::abs(geometry::Dot(other.frame.start - own.frame.start, normal));
    return apart < half(own) + half(other) + Near ? at : std::nullopt;
}

// A component is dropped if it has failed and also joins another material; one that has merely
// failed still counts as holding.
Ids_t holdingComponentsOf(int part) {  // not those of steel that has become timber since
    Ids_t components = Model_i::Get()->GetComponents(part);
    std::erase_if(components, [](int id) { return HasFailed(id) && JoinsOtherMaterial(id); });
    return components;
}

// Three ways count: a direct hold, a component that both share, or a third part with which both
// are held. Longer chains of parts are not followed.
bool areJoined(int one, int other) {
    const Ids_t components = holdingComponentsOf(other), held = HeldWith(one), byOther = HeldWith(other);
    const auto isOfBoth = [&](int id) { return has(components, id); };
    return has(held, other) || std::ranges::any_of(holdingComponentsOf(one), isOfBoth) ||
           std::ranges::any_of(held, [&](int id) { return has(byOther, id); });
}

// Does it lie on the other one, hang under it or stand beside it, along its length?
bool touchesAlong(const PartAxes_s& own, const PartAxes_s& other, Vector_c& towards) {
    // The least value serves twice: for the length that the bars must share, and for how far their
    // sections must overlap across the direction in which they touch.
    constexpr double parallel = 0.999, touching = 2, least = 10;
    const Vector_c &x = own.frame.x, off = other.frame.start - own.frame.start;
    if (std::abs(geometry::Dot(x, other.frame.x)) < parallel) return false;
    // The other bar may run either way, so its ends are sorted before the common stretch is
    // measured. If the own bar is 6000 long and the other goes from 5995 to 9000, they share 5,
    // which is too little.
    const auto [from, to] = std::minmax({geometry::Dot(off, x), geometry::Dot(other.frame.end - own.frame.start, x)});
    if (std::min(to, geometry::Distance(own.frame.start, own.frame.end)) - std::max(from, 0.0) < least) return false;
    // Negative where the sections overlap in that direction, near zero where they touch.
    const auto gap = [&](const Vector_c& way) { return std::abs(geometry::Dot(off, way)) - HalfDepth(own, way) - HalfDepth(other, way); };
    const double over = gap(own.frame.y), beside = gap(own.frame.z);
    // The direction with the larger gap is the one in which they touch. Two bars 200 high and 60
    // wide, stacked, give 0 over and -60 beside: they touch in height and overlap in width.
    const Vector_c& way = over > beside ? own.frame.y : own.frame.z;
    // Points from the own bar to the other, which is how the caller tells the upper from the
    // lower.
    towards = way * std::copysign(1.0, geometry::Dot(off, way));
    return std::max(over, beside) < touching && std::max(over, beside) > -touching && std::min(over, beside) < -least;
}

// Of two that touch along their length, and that nothing holds together, the upper one is loose, or else the lesser one; and the other,
// too, if nothing at all holds that.
bool liesLooseAlong(int id, const PartAxes_s& own, int near, const PartAxes_s& other) {
    constexpr double upright = 0.7;
    Vector_c towards;
    if (!touchesAlong(own, other, towards) || HangTogether(id, near)) return false;
    // If the other bar lies below, this one is the upper. With neither flag set they are side by
    // side, and the one with the greater order is reported.
    const bool isUpper = towards.z<-upright, isLower = towards.z> upright;
    return isUpper || (!isLower && OrderOf(near, other) < OrderOf(id, own)) ||
           (HeldWith(id).empty() && Model_i::Get()->GetComponents(id).empty());
}

// Tests the length of a bar against each neighbour in turn and stops at the first that it touches
// unheld. Parts with a contour or a radius are left out on both sides.
bool liesUnheld(int id, const std::function<bool(int)>& mayCarry) {
    PartAxes_s own, other;
    geometry::Extrema_c around;
    constexpr int global = 3;
    const db_part_s* part = read<db_part_s>(id);
    if (!part || !part->contour.empty() || part->radius != 0 || !IsBarEnding(id, false, own)) return false;
    if (!Model_i::Get()->GetExtrema(id, global, around)) return false;
    around.Grow(Near);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int near) {
        const db_part_s* carrier = near == id || typeOf(near) != DB_PART || !mayCarry(near) ? nullptr : read<db_part_s>(near);
        if (!carrier || !carrier->contour.empty() || carrier->radius != 0 || !IsBarEnding(near, false, other)) return false;
        // This test and the next come before the exceptions below, so a brace, too, is reported if
        // it lies loose along a bar or on the head of a column.
        if (liesLooseAlong(id, own, near, other)) return true;
        if (const auto head = placeOnHead(own, other); head && !isFastenedAt(*head, {0, 0, 1}, own, id, near)) return true;
        if (mayPass(id, own, near, other) || PassesThroughHole(id, own, near) || PassesThroughHole(near, other, id)) return false;
        const std::optional<Vector_c> at = touchingAt(own, other);
        // A hold to any part near the crossing is enough here, even if it isn't to the neighbour
        // itself.
        return at && !areJoined(id, near) && !IsHeldNear(id, *at);
    });
}

// One of two chords side by side, between which the webs of a light truss lie, but reach only the other.
bool isMissedByWebs(int id, const std::function<bool(int)>& mayCarry) {
    constexpr double parallel = 0.999, widest = 100, mostBeside = 10;
    constexpr size_t enough = 2;
    PartAxes_s own, other, web;
    if (TypeOfProfile(id) != AngleProfile || !IsBar(id, own)) return false;
    const Vector_c &x = own.frame.x, middle = (own.frame.start + own.frame.end) / 2;
    const Ids_t held = HeldWith(id);
    // One web held at its own leg is enough to show that the webs do reach this chord.
    if (std::ranges::any_of(held, [&](int one) { return IsBar(one, web) && IsWebAtLeg(one, web, id); })) return false;
    return std::ranges::any_of(barsNear(id, middle, own.width + widest, mayCarry), [&](int next) {
        if (TypeOfProfile(next) != AngleProfile || !IsBar(next, other) || std::abs(geometry::Dot(x, other.frame.x)) < parallel)
            return false;
        Vector_c aside = other.frame.start - own.frame.start;
        // Takes out the part along the chord, so that the distance doesn't depend on where the
        // other chord starts.
        aside = aside - x * geometry::Dot(aside, x);
        const double apart = geometry::Length(aside);
        // Chords almost in one line have no room for webs between them, and the division below
        // needs a length that isn't zero.
        if (apart < mostBeside) return false;
        aside = aside / apart;
        size_t webs = 0;
        for (const int between : HeldWith(next)) {
            if (!IsBar(between, web) || !IsWebAtLeg(between, web, next)) continue;
            // Measured from the own axis towards the other chord: with the axes 60 apart, a web
            // whose middle is 30 off lies between them, one at 70 doesn't.
            const double off = geometry::Dot((web.frame.start + web.frame.end) / 2 - own.frame.start, aside);
            webs += off > 0 && off < apart;
        }
        // The limit is on the clear space between the chords, after half the depth of either is
        // taken off.
        return webs >= enough && apart < HalfDepth(own, aside) + HalfDepth(other, aside) + widest;
    });
}

constexpr double steepestLying = 0.7;  // what lies on a bar stays there, as gratings and ramps do; what is steeper leans against it

// Does the middle of a bar pass along a face of this plate, as the ring beam does along the side of a hopper?
bool leansAgainst(const PlateFrame_s& plate, const std::vector<Vector_c>& corners, const PartAxes_s& bar) {
    constexpr double touching = 2;
    constexpr int places = 12;
    // Flattens a point into the axes of the plate, for the test whether it is within the outline.
    const auto onPlate = [&](const Vector_c& p) { return Vector_c{geometry::Dot(p, plate.x), geometry::Dot(p, plate.y), 0}; };
    const auto along = [&](const Vector_c& p) {
        return std::clamp(geometry::Dot(p - bar.frame.start, bar.frame.x), 0.0, geometry::Distance(bar.frame.start, bar.frame.end));
    };
    std::vector<Vector_c> outline;
    for (const Vector_c& corner : corners) outline.push_back(onPlate(corner));
    // Narrows the bar to the stretch alongside the plate, ending where the bar ends. There must be
    // at least one corner, as the minimum of an empty list is undefined.
    const double first = along(std::ranges::min(corners, {}, along)), last = along(std::ranges::max(corners, {}, along)),
                 apart = std::abs(plate.to - plate.from) / 2 + HalfDepth(bar, plate.normal);
    for (int i = 0; i < places; ++i) {
        // Takes the middles of twelve equal pieces: over a stretch of 1200 these are at 50, 150
        // and so on up to 1150.
        const Vector_c axis = bar.frame.start + bar.frame.x * (first + (last - first) * (i + 0.5) / places);
        const double off = geometry::Dot(axis - corners[0], plate.normal);
        const bool touches = std::abs(std::abs(off) - apart) < touching && geometry::IsInPlan(onPlate(axis), outline);
        // The sign turns the normal towards the bar. If that points steeply down, the plate lies
        // on the bar and needs no hold.
        if (touches && plate.normal.z * std::copysign(1.0, off) > -steepestLying) return true;
    }
    return false;
}

// A plate that stands with an edge against a bar, as a tread or a stiffener, or leans against its side.
bool standsUnheld(int id, const std::function<bool(int)>& mayCarry) {
    constexpr double into = 2, touching = 1;
    const db_part_s* part = read<db_part_s>(id);
    PlateFrame_s frame;
    if (!part || typeOf(id) != DB_PART || !isPlate(*part) || !PlacePlate(*part, frame) || Model_i::Get()->IsConcrete(id) ||
        find(id)->father || !HeldWith(id).empty() || !Model_i::Get()->GetComponents(id).empty())
        return false;
    std::vector<Vector_c> corners;
    // Moves the outline to the middle of the thickness, from which the probes below reach half of
    // it to either face.
    for (const db_corner_s& corner : part->contour) corners.push_back(corner.p + frame.normal * ((frame.from + frame.to) / 2));
    Vector_c around;
    // The sum is square to the plate, and its sense follows the order of the corners. That makes
    // the cross product with an edge point outwards, also where the outline turns inwards.
    for (size_t i = 0; i < corners.size(); ++i)
        around += geometry::Cross(corners[i] - corners[0], corners[(i + 1) % corners.size()] - corners[0]);
    const double half = std::abs(frame.to - frame.from) / 2;
    bool stands = false;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c &a = corners[i], &b = corners[(i + 1) % corners.size()];
        // Very short edges would give no dependable direction.
        if (geometry::Distance(a, b) < into) continue;
        const Vector_c outwards = geometry::Normalised(geometry::Cross(b - a, around));
        // Tries each edge near both ends and in the middle, so on one of 200 at 20, 100 and 180; a
        // bar may meet just a part of it.
        for (const Vector_c& place : {a + (b - a) * 0.1, (a + b) / 2, b - (b - a) * 0.1})
            for (const int bar : barsNear(id, place, half + Near, mayCarry)) {
                const auto isIn = [bar](const Vector_c& p) { return DistanceToBar(p, bar) < -touching; };
                // The probe goes 2 past the edge and must be more than 1 deep in the bar, so a
                // mere graze doesn't count.
                const bool isBeside = isIn(place + outwards * into);
                for (const Vector_c& way : {frame.normal, -frame.normal}) {
                    const bool liesOnFace = !isBeside && isIn(place + way * (half + into));
                    // Resting on a bar below settles it for the whole plate, even if another edge
                    // was already found to stand against something.
                    if (liesOnFace && (way.z < -steepestLying || IsOfOtherMaterial(id))) return false;
                    stands |= liesOnFace;
                }
                stands |= isBeside;
            }
    }
    geometry::Extrema_c box;
    if (stands || IsOfOtherMaterial(id) || !Model_i::Get()->GetExtrema(id, GlobalBox, box)) return stands;
    box.Grow(Near);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(box), [&](int bar) {
        PartAxes_s axes;
        return bar != id && typeOf(bar) == DB_PART && mayCarry(bar) && IsBar(bar, axes) && leansAgainst(frame, corners, axes);
    });
}

// The middle must come first in places, since leansUnheld shortens the list to that one entry for
// faces that don't look up.
struct Face_s {
    std::vector<Vector_c> places;  // its middle, and where two beams may end side by side on it
    Vector_c outwards;
};
// For a part that is neither a plate nor a flat bar, both faces stay empty, without a direction,
// and leansUnheld passes over them by the length of outwards.
std::array<Face_s, 2> facesOf(int plate) {
    const db_part_s& part = *read<db_part_s>(plate);
    PlateFrame_s frame;
    PartAxes_s bar;
    Vector_c middle, half;
    std::vector<Vector_c> corners;
    if (isPlate(part) && PlacePlate(part, frame)) {
        for (const db_corner_s& corner : part.contour) corners.push_back(corner.p + frame.normal * ((frame.from + frame.to) / 2));
        for (const Vector_c& corner : corners) middle += corner * (1.0 / double(corners.size()));
        half = frame.normal * (std::abs(frame.to - frame.from) / 2);
    } else if (TypeOfProfile(plate) == FlatProfile && IsBar(plate, bar)) {
        middle = (bar.frame.start + bar.frame.end) * 0.5;
        // The smaller side of the section is the thickness, whichever way the flat bar is turned.
        const bool isLow = bar.height < bar.width;
        half = isLow ? bar.frame.y * (bar.height / 2) : bar.frame.z * (bar.width / 2);
        const Vector_c along = bar.frame.end - middle, aside = isLow ? bar.frame.z * (bar.width / 2) : bar.frame.y * (bar.height / 2);
        // Listed in order around the outline, because neighbours in this list are taken as the
        // ends of an edge below.
        corners = {middle + along + aside, middle + along - aside, middle - along - aside, middle - along + aside};
    } else {
        return {};
    }
    std::vector<Vector_c> places{middle};
    // Besides the middle, takes points at half and nine tenths of the way to every corner and
    // middle of an edge; four corners give 17 places in all.
    for (size_t i = 0; i < corners.size(); ++i)
        for (const Vector_c& edge : {corners[i], (corners[i] + corners[(i + 1) % corners.size()]) * 0.5})
            for (const double share : {0.5, 0.9}) places.push_back(middle + (edge - middle) * share);
    std::array<Face_s, 2> faces{{{places, geometry::Normalised(-half)}, {places, geometry::Normalised(half)}}};
    // Shifts the places from the middle of the thickness out to the surface.
    for (Face_s& face : faces)
        for (Vector_c& place : face.places) place += face.outwards * geometry::Length(half);
    return faces;
}

// A plate that lies flat at the side of a bar, or under it, and hangs on others, but not on that: the end plate of a bracket without bolts,
// or the seat on which girders end.
bool leansUnheld(int id, const std::function<bool(int)>& mayCarry) {
    constexpr double into = 2, touching = 1, upwards = 0.7;
    if (typeOf(id) != DB_PART || find(id)->father || Model_i::Get()->IsConcrete(id) || HeldWith(id).empty()) return false;
    return std::ranges::any_of(facesOf(id), [&](Face_s& face) {
        // Skips faces without a direction and those that look down, as a plate lying on a bar is
        // no case for this test.
        if (geometry::Length(face.outwards) < 0.5 || face.outwards.z < -upwards) return false;
        if (face.outwards.z < upwards) face.places.resize(1);
        return std::ranges::any_of(face.places, [&](const Vector_c& place) {
            const Vector_c beyond = place + face.outwards * into, inside = place - face.outwards * into;
            return std::ranges::any_of(barsNear(id, beyond, Near, mayCarry), [&](int bar) {
                PartAxes_s axes;
                // The face must lie at the surface of the bar: 2 beyond it is in the bar, 2 back
                // is outside.
                return IsBarAt(bar, place, axes) && Outside(beyond, axes) < -touching && Outside(inside, axes) > touching &&
                       !isFastenedAt(place, face.outwards, axes, bar, id) && !(BracesAtBothEnds(id) && BracesAtBothEnds(bar));
            });
        });
    });
}

}  // namespace

// Adds the main part and the secondaries of each joint to what bolts and welds hold. The part
// itself is among them, so it is taken out at the end.
Ids_t HoldersOf(int id) {
    Ids_t others = HeldWith(id);
    for (const int component : holdingComponentsOf(id))
        if (const auto* joint = read<db_joint_c_tag>(component)) {
            addOnce(others, joint->main);
            for (const int part : joint->secondaries) addOnce(others, part);
        }
    std::erase(others, id);
    return others;
}

// Compares the whole box of each holder, not the spot where it is fastened: one whose box begins
// 480 from the place counts, one at 520 doesn't.
bool IsHeldNear(int id, const Vector_c& place) {
    geometry::Extrema_c around;
    around.Add(place);
    around.Grow(HoldsWithin);
    const auto isThere = [&](int other) {
        geometry::Extrema_c box;
        constexpr int global = 3;
        return Model_i::Get()->GetExtrema(other, global, box) && box.Overlaps(around);
    };
    return std::ranges::any_of(HoldersOf(id), isThere);
}

// Counts the held ends of both bars, from 0 to 2. What isn't a bar gives 0, so it can't match on
// either side.
bool HangsOnOneEnd(int copy, int original) {
    const auto endsHeld = [](int id) {
        PartAxes_s first, last;
        const bool isBar = IsBarEnding(id, false, first) && IsBarEnding(id, true, last);
        return isBar ? IsHeldNear(id, first.frame.start) + IsHeldNear(id, last.frame.end) : 0;
    };
    return endsHeld(copy) == 1 && endsHeld(original) == 2;
}

Ids_t Unheld(const Ids_t& parts, const std::function<bool(int)>& mayBeChosen) {
    // Concrete is left out as a carrier as well, so a bar that merely meets concrete isn't
    // reported.
    const auto mayCarry = [&](int id) { return mayBeChosen(id) && !Model_i::Get()->IsConcrete(id); };
    Ids_t unheld;
    for (const int id : parts) {
        if (Model_i::Get()->IsConcrete(id)) continue;  // no part of it is bolted or welded
        if (endsUnheld(id, false, mayCarry) || endsUnheld(id, true, mayCarry) || liesUnheld(id, mayCarry) || isMissedByWebs(id, mayCarry))
            unheld.push_back(id);
    }
    return unheld;
}

// The two tests exclude each other: the first wants a plate that is held with nothing, the second
// one that is held with something.
Ids_t UnheldPlates(const Ids_t& plates, const std::function<bool(int)>& mayCarry) {
    Ids_t unheld;
    std::ranges::copy_if(plates, std::back_inserter(unheld),
                         [&](int id) { return standsUnheld(id, mayCarry) || leansUnheld(id, mayCarry); });
    return unheld;
}

}  // namespace model::objects
