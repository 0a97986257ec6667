/*
 * Turns a stored reinforcement record into the axes of its bars, and sets the fields of that
 * record which tell to which side covers and hooks count. Drawn polygons lie on the faces of the
 * concrete: the covers move them sideways, then the ends are pulled back, and the reinforcement
 * functions bend, hook and spread the result. Meshes take a path of their own through one plan,
 * which also serves their outline, their holes and the check for too many wires. The functions
 * that look for concrete, turn or compare bars leave their findings mostly in the length of `up`,
 * which the making of bars reads again. Whoever gives `up` a new direction must therefore scale it
 * anew.
 */
#include "corpa/objects/bars.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <numeric>
#include <optional>
#include <sstream>
#include <utility>

#include "corpa/model/round_bodies.h"
#include "corpa/objects/access.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/round_bars.h"
#include "corpa/records/crud.h"
#include "geometry/convex_hull.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/polygons.h"
#include "indexa/reinforcement.h"
#include "voluma/query_interface.h"

namespace model::objects {

namespace {

using geometry::Cross, geometry::Dot, geometry::Normalised;
using reinforcement::Bar_s;

// About 78 degrees off the normal of the face. As covers are divided by the cosine, this also
// limits the way along the bar to five times the cover.
constexpr double leastCosine = 0.2;  // between a bar and the face where it ends: those that meet it flatter run beside it

// Normal of the plane in which a bar lies; a straight one lies in the plane with the upward direction.
Vector_c normalOf(const std::vector<Vector_c>& points, const Vector_c& up) {
    // The triangles fanned out from the first point sum up to twice the area, so a bent outline
    // needs no `up` and its first corner may be a straight one. With two points the sum is zero
    // and the direction of the bar decides.
    Vector_c normal;
    for (size_t i = 2; i < points.size(); ++i) normal += Cross(points[i - 1] - points[0], points[i] - points[0]);
    if (geometry::Length(normal) > 1e-3) return Normalised(normal);
    const Vector_c along = points.size() < 2 ? Vector_c{1, 0, 0} : Normalised(points.back() - points.front());
    if (const Vector_c normal = Cross(along, up); geometry::Length(normal) > 1e-3) return Normalised(normal);
    // Reached when `up` is zero or parallel to the bar. A bar along x gets (0, -1, 0), and so does
    // an upright one, for which the x axis stands in as z would give no product.
    return Normalised(std::fabs(along.z) > 0.999 ? Cross({1, 0, 0}, along) : Cross(along, {0, 0, 1}));
}

// What turns a bar leaves `inside` as it was picked: by that equal parts are known. Where it tells no side, and covers would then count
// to the other one than before, the length of `up` says so: it is 1 and the sum of these.
// Nor is there one side for a bar that lies in no plane; those without that code stay as they were made before there was one.
// With LEGS each leg of a bent bar has a side of its own: to the inside of the first bend, or, by the bits from OTHER_LEG on, to the other.
// OUTERMOST: of a bent mesh the wires that lie outside have the cover, not always those that are bent.
// AROUND: the concrete of round bars lies around them, as that of a wall around its inner face.
enum Turned_e {
    OTHER_ACROSS_PLANE = 1,
    OTHER_IN_PLANE = 2,
    MIRROR_IMAGE = 4,
    IN_SPACE = 8,
    LEGS = 16,
    OTHER_LEG = 32,
    OUTERMOST = 1 << 20,
    AROUND = 1 << 21
};
// The legs take the bits from 32 up to 32 << 11, which is 1 << 16. More than fifteen legs would
// run into OUTERMOST.
constexpr size_t MostTurnedLegs = 12;

// An `up` of length 0 or 1 carries no code. A length of 49 gives 48, which is LEGS and OTHER_LEG:
// the first leg counts to the other side.
long codesOf(const db_rebar_s& rebar) { return std::max(std::lround(geometry::Length(rebar.up)) - 1, 0L); }
// Clears the four lowest bits. What is left doesn't depend on how the bar lies in space, so
// TurnWithPoints can hand it on unchanged; it includes OUTERMOST and AROUND.
long legCodesOf(const db_rebar_s& rebar) { return codesOf(rebar) & ~(LEGS - 1L); }
bool isTurned(const db_rebar_s& rebar, Turned_e how) { return codesOf(rebar) & how; }

// Where `inside` clearly tells the side, the codes don't matter: -40 turns the direction round, 40
// keeps it. Between -1 and 1 it tells nothing, and the bit `other` decides.
Vector_c intoConcrete(const Vector_c& direction, const db_rebar_s& rebar, Turned_e other = OTHER_ACROSS_PLANE) {
    const double way = Dot(direction, rebar.inside);
    return way < -1 || (way <= 1 && isTurned(rebar, other)) ? -direction : direction;
}

// To which side of a straight bar its cover counts: away from the face that a group of such bars makes, else upwards.
Vector_c inwardOf(const std::vector<Vector_c>& points, const db_rebar_s& rebar) {
    // For a bar along x the normal is (0, -1, 0), and its product with the bar gives (0, 0, 1):
    // upwards.
    const Vector_c along = Normalised(points[1] - points[0]), upward = Cross(normalOf(points, rebar.up), along);
    Vector_c a, b, inward = upward;
    if (rebar.kind == REBAR_GROUP && Distribution(rebar, a, b))
        if (const Vector_c square = Cross(along, b - a); geometry::Length(square) > 1) inward = Normalised(square);
    // The line of places may have been drawn either way, so its product is first brought to the
    // side of `upward`. Then `inside` or the code has the last word.
    return intoConcrete(Dot(inward, upward) < -1e-6 ? -inward : inward, rebar, OTHER_IN_PLANE);
}

// The values of the catalog are filled in before the hook goes to the bar maker, so each path that
// makes bars bends it alike.
reinforcement::Hook_s hookOf(const db_rebar_s& rebar, const db_hook_s& hook) {
    const db_hook_s full = CompleteHook(rebar, hook);
    return {full.shape, full.angle, full.radius, full.length, rebar.up};
}

// How far the free end of the hook at the front of a bar stands out of the bar's own end, towards a face that isn't square to the bar.
double leanOf(const std::vector<Vector_c>& points, const db_rebar_s& rebar, const db_hook_s& hook, double diameter, const Vector_c& face) {
    // Measured on a trial bar rather than calculated. It looks at the front alone, so for the
    // other end the points are handed over in reverse. A hook that leans back from the face, or a
    // face that is not set, gives 0 and doesn't shorten the bar less.
    if (!hook.shape) return 0;
    const Bar_s bar = reinforcement::MakeBar(points, {}, diameter, hookOf(rebar, hook));
    return std::max(Dot(bar.points.front() - points.front(), face), 0.0);
}

// The bar begins and ends behind its own cover, which a hook has on its outer face. It was drawn from face to face.
void coverEnds(std::vector<Vector_c>& points, const std::vector<Vector_c>& drawn, const db_rebar_s& rebar, double diameter) {
    const auto cover = [&](Vector_c& end, const Vector_c& inner, const Vector_c& atFace, int type, double value, const db_hook_s& hook,
                           const Vector_c& face, double lean) {
        // The way to go is counted along the last leg, towards its inner corner. Two points on one
        // spot give no direction, and the end stays.
        const double leg = geometry::Distance(end, inner);
        if (leg < 1e-6) return;
        // With type 2 and a value of 300, a leg of 1000 loses 700, and a leg of 200 gets -100,
        // which lengthens it.
        double take = type == 2 ? leg - value : value + (hook.shape ? diameter / 2 : 0);  // 2: the value is the length of the leg
        // Without a known face the vector is zero, the cosine too, and the plain cover along the
        // bar stays. So it does where the bar meets the face too flatly.
        if (const double cosine = Dot(end - inner, face) / leg; type != 2 && cosine > leastCosine) {
            // An end cut square reaches towards a slanting face with its rim, by the radius times
            // the sine; a hook does so with its whole radius.
            const double edge = diameter / 2 * (hook.shape ? 1 : std::sqrt(std::max(1 - cosine * cosine, 0.0)));
            // By now the covers have moved the end off its drawn place, hence the last term. All
            // is measured square to the face and then taken along the bar: a cover of 30, a bar of
            // 20 and a cosine of 0.5 give (30 + 8.7) / 0.5 = 77.3 if the end still lies in the
            // face.
            take = (value + edge + lean + Dot(end - atFace, face)) / cosine;
        }
        // A cover as long as the leg or longer would turn the leg round, so then the end stays
        // where it was.
        if (type == 2 ? value > 0 : take < leg) end += (inner - end) * (take / leg);
    };
    if (points.size() < 2) return;
    const std::vector<Vector_c> back(points.rbegin(), points.rend());
    // Both leans are measured before either end moves, as they need the legs at full length.
    const double startLean = leanOf(points, rebar, rebar.startHook, diameter, rebar.startFace),
                 endLean = leanOf(back, rebar, rebar.endHook, diameter, rebar.endFace);
    cover(points.front(), points[1], drawn.front(), rebar.startOffsetType, rebar.startOffset, rebar.startHook, rebar.startFace, startLean);
    // On a straight bar the inner point is the start that has just moved. A given length of leg
    // thus counts from there: drawn 1000 long, with 30 off at the start and 500 wanted, the bar
    // runs from 30 to 530.
    cover(points.back(), points[points.size() - 2], drawn.back(), rebar.endOffsetType, rebar.endOffset, rebar.endHook, rebar.endFace,
          endLean);
}

// One axis for the whole bar, to which the sides of all legs refer, even where a later corner
// bends back as in a Z. It is zero when no corner bends.
Vector_c firstBend(const std::vector<Vector_c>& points) {
    for (size_t i = 2; i < points.size(); ++i)
        if (const Vector_c bend = Cross(points[i - 1] - points[i - 2], points[i] - points[i - 1]); geometry::Length(bend) > 1)
            return Normalised(bend);
    return {};
}

// Legs beyond the twelfth have no bit and count to the usual side.
bool isOtherLeg(const db_rebar_s& rebar, size_t leg) {
    return isTurned(rebar, LEGS) && leg < MostTurnedLegs && codesOf(rebar) & (long(OTHER_LEG) << leg);
}

// Expects at least one cover. Without LEGS the choice of the side is left to the offsetting
// itself.
void coverInPlane(std::vector<Vector_c>& points, const db_rebar_s& rebar, double diameter, bool isRing = false) {
    if (!isTurned(rebar, LEGS)) {
        reinforcement::OffsetFromFaces(points, rebar.onPlaneOffsets, diameter, isRing);
        return;
    }
    std::vector<double> covers = rebar.onPlaneOffsets;
    // One cover for each leg, the last one repeated, because signs are now set leg by leg.
    covers.resize(points.size() - 1, covers.back());
    // The axis has to land as far off on the other side. For a bar of 10 with a cover of 30 it
    // lies at 35; -30 - 10 = -40, with half the diameter added, gives -35.
    for (size_t leg = 0; leg < covers.size(); ++leg)
        if (isOtherLeg(rebar, leg)) covers[leg] = -covers[leg] - diameter;
    reinforcement::OffsetFromFaces(points, covers, diameter, isRing, firstBend(points));
}

// A stirrup: its hooks share a corner, which is covered as the others are.
bool isClosedByHooks(const std::vector<Vector_c>& points, const db_rebar_s& rebar) {
    constexpr int lengthOfLeg = 2;
    // An end whose leg has a given length is left out, since a ring skips coverEnds, where that
    // length is applied.
    return points.size() > 3 && geometry::Distance(points.front(), points.back()) < 0.01 && rebar.startHook.shape && rebar.endHook.shape &&
           rebar.startOffsetType != lengthOfLeg && rebar.endOffsetType != lengthOfLeg && !rebar.onPlaneOffsets.empty();
}

// `shift`: off the face on which it was drawn.
std::vector<Vector_c> axisOf(const std::vector<Vector_c>& drawn, const db_rebar_s& rebar, double diameter, const Vector_c& shift = {}) {
    std::vector<Vector_c> points = drawn;
    const bool isSpiral = rebar.form == 5 && points.size() > 2;
    // A spiral may be drawn as an open outline. The first point is repeated so that its last side
    // is a leg with a cover as well.
    if (isSpiral && geometry::Distance(points.front(), points.back()) > 0.01) points.push_back(points.front());
    const bool isRing = isSpiral || isClosedByHooks(points, rebar);  // goes around, and ends nowhere beside a face
    // Without covers the points are the axis itself.
    if (points.size() > 2 && !rebar.onPlaneOffsets.empty()) {
        coverInPlane(points, rebar, diameter, isRing);
    } else if (points.size() == 2 && !rebar.onPlaneOffsets.empty()) {
        // Two points have no bend to whose inside a cover could count, so the side comes from the
        // group or from upwards.
        const Vector_c inward = inwardOf(points, rebar);
        for (Vector_c& p : points) p += inward * (rebar.onPlaneOffsets[0] + diameter / 2);
    }
    // This has to precede coverEnds, which measures how far the ends have left the drawn points
    // and, at a slanting face, makes up for it.
    for (Vector_c& p : points) p += shift;
    if (!isRing) coverEnds(points, drawn, rebar, diameter);
    return points;
}

// Moves each leg to the two sides where the legs beside it lie. False: the corners lie in a plane, and nothing has moved.
// Along the row of a group its own covers count.
bool coverInSpace(std::vector<Vector_c>& points, double cover, const Vector_c& row = {}) {
    // Expects unit directions to make sense of `row`; a zero `row` leaves no side out. Points are
    // changed after all legs have found their two sides, which is why a return of false can
    // promise that nothing has moved.
    const int legs = int(points.size()) - 1;
    std::vector<Vector_c> along, by;
    for (int i = 0; i < legs; ++i) along.push_back(Normalised(points[i + 1] - points[i]));
    for (int i = 0; i < legs; ++i) {
        std::vector<Vector_c> sides;
        // Nearest legs come first, the one before ahead of the one after. A leg whose neighbours
        // lie in one plane with it looks farther along the bar for its second side.
        for (int away = 1; away < legs; ++away)
            for (const int other : {i - away, i + away}) {
                if (other < 0 || other >= legs || sides.size() == 2) continue;
                // Directions lead away from this leg: the legs before it are followed backwards.
                // What runs along the leg or along a side already found is then taken off, so the
                // two sides are square to each other.
                Vector_c side = other < i ? -along[other] : along[other];
                side = side - along[i] * Dot(side, along[i]);
                for (const Vector_c& known : sides) side = side - known * Dot(side, known);
                constexpr double least = 0.1;  // what slopes less is as good as plane
                if (geometry::Length(side) > least) sides.push_back(Normalised(side));
            }
        if (sides.size() < 2) return false;
        by.emplace_back();
        // A side that runs along the row is left out, since the offsets of the first and last bar
        // see to that direction.
        for (const Vector_c& side : sides)
            if (std::fabs(Dot(side, row)) < 0.9) by.back() += side * cover;
    }
    points.front() += by.front();
    points.back() += by.back();
    // Say a runs along x and b along y, moved by (0, 35, 35) and (-35, 0, 35). Square to both, the
    // mean is 35; within their plane the corner goes 35 along b and 35 back along a, in all (-35,
    // 35, 35), which lies on both moved legs. Legs in one line have no such point, and the mean
    // has to do.
    for (int i = 1; i < legs; ++i) {  // to where the moved legs meet
        const Vector_c &a = along[i - 1], &b = along[i], normal = Cross(a, b), up = Normalised(normal), both = by[i - 1] + by[i];
        const double sine = geometry::Length(normal);
        points[i] +=
            sine < 1e-3 ? both / 2 : up * (Dot(both, up) / 2) + (b * Dot(by[i - 1], Cross(up, a)) - a * Dot(by[i], Cross(up, b))) / sine;
    }
    return true;
}

// Works on a copy and with a cover of 0, merely to learn whether each leg finds two sides. Three
// points lie in one plane anyway.
bool isInSpace(const db_rebar_s& rebar) {
    std::vector<Vector_c> points = rebar.polygons.empty() ? std::vector<Vector_c>() : rebar.polygons[0].points;
    const bool isAlongShape = rebar.kind == REBAR_SINGLE || (rebar.kind == REBAR_GROUP && rebar.form != 5);  // not around it
    return isAlongShape && points.size() > 3 && coverInSpace(points, 0);
}
// The code alone doesn't suffice: if the corners have come to lie in one plane since, the bar is
// covered like any other.
bool isCoveredInSpace(const db_rebar_s& rebar) { return isTurned(rebar, IN_SPACE) && !rebar.onPlaneOffsets.empty() && isInSpace(rebar); }

// The codes with which covers count to the same sides as before.
int otherSides(const db_rebar_s& rebar, const db_rebar_s& before, const geoMatrix4x3_t& by) {
    // For the comparison to hold, `rebar` must carry no codes of its own yet: callers give it a
    // plain `up` first, and multiply by what comes back. Both records need a first polygon.
    const auto covers = [](const db_rebar_s& one) {  // the sides to which they count
        const std::vector<Vector_c>& points = one.polygons[0].points;
        return std::array{intoConcrete(normalOf(points, one.up), one), points.size() == 2 ? inwardOf(points, one) : Vector_c()};
    };
    const auto wanted = covers(before), found = covers(rebar);
    // A bent bar has a zero vector as its second side, so that product is 0 and OTHER_IN_PLANE
    // isn't set for it.
    const auto isOther = [&](size_t i) { return Dot(found[i], geometry::TransformDirection(by, wanted[i])) < -1e-3; };
    return (isOther(0) ? OTHER_ACROSS_PLANE : 0) + (isOther(1) ? OTHER_IN_PLANE : 0);
}

bool isRound(const db_rebar_s& rebar) {  // each bar is an arc or a circle; they are spread along a straight line
    // The polygon behind the sections is the line of places. With three points there it would be
    // an arc itself, and groupBars takes another way.
    const size_t shapes = size_t(ShapeCount(rebar));
    return (rebar.kind == REBAR_CURVE || rebar.kind == REBAR_CIRCLE) && shapes < rebar.polygons.size() &&
           rebar.polygons[shapes].points.size() == 2 && rebar.polygons[0].points.size() == 3;
}

// Angles count from the first point by way of the second to the third, and `turn` is where the
// third lies, above 0 and up to a whole circle.
struct Round_s {
    Vector_c centre, x, y;  // x leads to the first of the three points
    double radius = 0, turn = 0;

    Vector_c At(double angle, double distance) const { return centre + (x * std::cos(angle) + y * std::sin(angle)) * distance; }
};

// Needs three points in the first polygon, which isRound has checked. If they lie in one line
// there is no circle, and the callers leave the bar alone.
std::optional<Round_s> roundOf(const db_rebar_s& rebar) {  // as it was drawn
    constexpr double pi = std::numbers::pi;
    const std::vector<Vector_c>& p = rebar.polygons[0].points;
    const Vector_c u = p[1] - p[0], v = p[2] - p[0], normal = Cross(u, v);
    if (Dot(normal, normal) < 1e-6) return std::nullopt;
    Round_s round;
    // The centre is equally far from all three points. For (0, 0), (2, 0) and (0, 2) the normal is
    // 4 long, and (32, 32) / 32 gives (1, 1).
    round.centre = p[0] + (Cross(normal, u) * Dot(v, v) + Cross(v, normal) * Dot(u, u)) / (2 * Dot(normal, normal));
    round.x = Normalised(p[0] - round.centre);
    round.y = Cross(Normalised(normal), round.x);
    round.radius = geometry::Distance(p[0], round.centre);
    round.turn = rebar.kind == REBAR_CIRCLE ? 0 : std::atan2(Dot(p[2] - round.centre, round.y), Dot(p[2] - round.centre, round.x));
    // The arc tangent gives at most half a turn either way: a third point at -90 degrees is one at
    // 270, and the 0 of a circle becomes a whole turn.
    if (round.turn <= 0) round.turn += 2 * pi;
    return round;
}

// Makes the one section of a group the arc or the circle through three points: tangents, with bends that take all of them.
void bendSection(reinforcement::GroupRequest_s& request, const db_rebar_s& rebar) {
    constexpr double pi = std::numbers::pi;
    const std::optional<Round_s> round = roundOf(rebar);
    if (!round) return;
    // The cover is measured to the face of the bar, so half its diameter is added to reach the
    // axis.
    const double cover = rebar.onPlaneOffsets.empty() ? 0 : rebar.onPlaneOffsets[0] + request.diameter / 2;
    const double radius = round->radius + (isTurned(rebar, AROUND) ? cover : -cover);
    // Leaves the section as requestOf made it where the cover eats up the radius; the bend below
    // needs an inner radius above 0.
    if (!(radius > request.diameter / 2)) return;
    const bool isSpiral = rebar.form == 5;  // a whole circle for each turn
    double from = 0, to = round->turn;
    const auto coverOfEnd = [&](int type, double value) {  // an arc has no leg whose length could be given, a hoop no end beside a face
        return type == 2 || isSpiral ? 0 : rebar.kind == REBAR_CIRCLE ? std::min(value, 0.0) : value;  // below 0 its ends lap
    };
    // Covers at the ends are lengths along the arc, and divided by the radius they are angles.
    // With a radius of 1000 a cover of 50 takes 0.05 off.
    from += coverOfEnd(rebar.startOffsetType, rebar.startOffset) / radius;
    to -= coverOfEnd(rebar.endOffsetType, rebar.endOffset) / radius;
    // Wide negative covers could wind the bar round and round; beyond two turns the section stays
    // as it was.
    if (!(to > from && to - from <= 4 * pi)) return;

    // No bend turns more than 45 degrees, as the corner of a wider one would run far out. Half a
    // circle gets four bends, with corners at 22.5, 67.5, 112.5 and 157.5 degrees.
    const int bends = int(std::ceil((to - from) / (pi / 4)));
    const double step = (to - from) / bends;
    std::vector<Vector_c>& section = request.sections[0] = {round->At(from, radius)};
    // Two tangents meet outside the circle, at the radius divided by the cosine of half the step:
    // for 45 degrees at 1.082 times the radius.
    for (int i = 0; i < bends; ++i) section.push_back(round->At(from + (i + 0.5) * step, radius / std::cos(step / 2)));
    section.push_back(round->At(to, radius));
    // Radii of bends count to the inner face of the bar, so with this one the axis follows the
    // circle itself.
    request.radii = {radius - request.diameter / 2};
}

reinforcement::GroupRequest_s requestOf(const db_rebar_s& rebar, double diameter) {
    reinforcement::GroupRequest_s request;
    request.type = rebar.form;
    // Without a line of places both points keep the values of a new request.
    Distribution(rebar, request.start, request.end);
    const bool isBentInSpace = isCoveredInSpace(rebar);
    for (int i = 0; i < ShapeCount(rebar); ++i) {
        std::vector<Vector_c>& section = request.sections.emplace_back(rebar.polygons[i].points);
        // The first section decides whether to try this, but each one is tested by itself. One
        // whose corners lie in a plane comes back unmoved and goes the usual way.
        if (isBentInSpace &&
            coverInSpace(section, std::ranges::max(rebar.onPlaneOffsets) + diameter / 2, Normalised(request.end - request.start)))
            coverEnds(section, rebar.polygons[i].points, rebar, diameter);
        else
            section = axisOf(section, rebar, diameter);
    }
    request.radii = rebar.bendingRadii;
    request.diameter = diameter;
    request.startHook = hookOf(rebar, rebar.startHook);
    request.endHook = hookOf(rebar, rebar.endHook);
    request.spacing = SpacingOf(rebar);
    // Offsets tell how far the face of the first and last bar lies from the edge, while places are
    // those of axes.
    request.startOffset = rebar.fromPlaneOffset + diameter / 2;
    request.endOffset = rebar.secondFromPlaneOffset + diameter / 2;
    return request;
}

std::vector<Bar_s> groupBars(const db_rebar_s& rebar, double diameter) {
    reinforcement::GroupRequest_s request = requestOf(rebar, diameter);
    if (request.sections.empty()) return {};
    const std::vector<Vector_c> range =
        int(rebar.polygons.size()) > ShapeCount(rebar) ? rebar.polygons[ShapeCount(rebar)].points : std::vector<Vector_c>();
    // Must come after requestOf and before the group is made, since it replaces the section and
    // its radii in the request.
    if (isRound(rebar)) bendSection(request, rebar);
    // Three points as the range are an arc or a circle along which the bars stand; with two, bars
    // are spread along a straight line, round ones included.
    std::vector<Bar_s> bars =
        rebar.kind == REBAR_CURVE && range.size() > 2    ? reinforcement::MakeCurvedGroup(request, range[0], range[1], range[2])
        : rebar.kind == REBAR_CIRCLE && range.size() > 2 ? reinforcement::MakeCircularGroup(request, range[0], range[1], range[2])
                                                         : reinforcement::MakeGroup(request);
    // 2 leaves out the first bar, 3 the last and 4 both. The second test for bars is needed, as a
    // group of one may be empty by then.
    if ((rebar.excludeType == 2 || rebar.excludeType == 4) && !bars.empty()) bars.erase(bars.begin());
    if ((rebar.excludeType == 3 || rebar.excludeType == 4) && !bars.empty()) bars.pop_back();
    return bars;
}

reinforcement::MeshWires_s wires(const db_rebar_s& rebar, const std::vector<double>& spacings, double diameter, double extent, double left,
                                 double right) {
    reinforcement::MeshWires_s made{diameter, spacings, left, right};
    // Equal spacings are found by spreading places over `extent` and taking the first gap as the
    // pitch. With fewer than two places there is no gap, and the given spacings stay.
    if (rebar.spacingType == 1 && !spacings.empty() && spacings[0] > 0) {  // a target: equal spacings that fill the mesh
        reinforcement::Spacing_s target;
        target.spacing = spacings[0];
        const std::vector<double> places = reinforcement::Distribute(target, extent);
        if (places.size() > 1) made.pitches = {places[1] - places[0]};
    }
    return made;
}

using Outline_t = std::vector<Vector_c>;

// Heights count along the product of `x` and `y`, with 0 at the axes of the longitudinal wires.
struct Layers_s {  // of the wires of a mesh, above the axes of the longitudinal ones
    Vector_c origin, x, y;
    double low = 0, high = 0;

    // The cut is met at the given height, but its outline is brought back down to height 0, so
    // that outlines from several heights can be compared and joined.
    std::vector<Outline_t> SectionsAt(const solids::Solid_t& cut, double height) const {  // seen in the plane of these axes
        const Vector_c up = Cross(x, y) * height, on = origin + up;
        const Vector_c plane[] = {on, on + x * 1000, on + y * 1000};
        std::vector<Outline_t> outlines;
        for (const solids::SectionPolygon_s& section : solids::IntersectPlane(cut, plane).polygons)
            for (Vector_c& p : outlines.emplace_back(section.loops[0].points)) p = p - up;
        return outlines;
    }
    Vector_c InPlane(const Vector_c& p) const { return {Dot(p - origin, x), Dot(p - origin, y), 0}; }
    Vector_c MiddleOf(const Outline_t& outline) const {
        geometry::Extrema_c box;
        for (const Vector_c& p : outline) box.Add(InPlane(p));
        return (box.min + box.max) / 2;
    }
};

// A cut that slants, as that of a drain does, takes what it meets in any layer. Its wall has the cover square to itself.
std::vector<Outline_t> takenBy(const solids::Solid_t& cut, const Layers_s& layers, double cover) {
    constexpr double upright = 0.05;
    const std::vector<Outline_t> lowest = layers.SectionsAt(cut, layers.low), highest = layers.SectionsAt(cut, layers.high);
    // Compares the middles of the openings at the lowest and the highest wire. Where the cut gives
    // several outlines or none, no slant can be told and it counts as upright.
    const double shift =
        lowest.size() == 1 && highest.size() == 1 ? geometry::Distance(layers.MiddleOf(lowest[0]), layers.MiddleOf(highest[0])) : 0;
    if (shift < upright) return layers.SectionsAt(cut, 0);
    // The caller widens the hole by the cover within the plane, but a slanting wall needs cover /
    // cosine there. Going farther up and down by this much makes up the difference: at 45 degrees
    // a cover of 30 goes 12.4 beyond, and 30 + 12.4 is 30 / 0.707.
    const double beyond = cover * std::tan(std::atan(shift / (layers.high - layers.low)) / 2);
    Outline_t corners;
    for (const double height : {layers.low - beyond, layers.high + beyond})
        for (const Outline_t& outline : layers.SectionsAt(cut, height))
            for (const Vector_c& p : outline) corners.push_back(layers.InPlane(p));
    // The hull around the lowest and the highest opening also holds what the cut takes between
    // them.
    corners = geometry::HullInPlan(std::move(corners));
    for (Vector_c& p : corners) p = layers.origin + layers.x * p.x + layers.y * p.y;
    return {corners};
}

// Where cuts of the part go through a mesh: a recess in its other face does not.
std::vector<Outline_t> holesOf(const db_rebar_s& rebar, const Layers_s& layers) {
    std::vector<Outline_t> holes;
    // Cuts count if the record asks for it and belongs to a part.
    if (!rebar.cutByFatherCuts || !rebar.part) return holes;
    // Bars are made in global coordinates, so the cuts have to be as well, whatever work plane is
    // current.
    const geometry::SystemScope global{geoTransformation_t()};
    const double cover = rebar.onPlaneOffsets.empty() ? 0 : std::ranges::max(rebar.onPlaneOffsets);
    for (const int id : db().Referrers(rebar.part, DB_ANTIMATERIAL)) {
        const db_part_s* const cutter = read<db_part_s>(id);
        const int asInPart = cutter && isRoundProfile(cutter->profile) ? -1 : 0;  // whose round openings are finer
        const solids::Solid_t cut = solids::GetQueryInterface()->sol_create(id, asInPart);
        for (Outline_t& hole : cut ? takenBy(cut, layers, cover) : std::vector<Outline_t>()) {
            // The outline is closed for the offset, so that its last side moves too. The cover is
            // negative because the hole has to grow, and the diameter is 0 as for the outer edges
            // in planMesh. Without a cover the outline stays as it was cut.
            if (cover != 0) {  // its faces get the cover that the edges of the part have
                hole.push_back(hole.front());
                reinforcement::OffsetFromFaces(hole, std::array{-cover}, 0, true);
            }
            holes.push_back(hole);
        }
    }
    return holes;
}

// "2*8 10" gives 8, 8, 10; `value` reads one word.
template <class Read>
std::vector<double> expand(const std::string& list, Read&& value) {
    std::vector<double> values;
    std::istringstream words(list);
    for (std::string word; words >> word;) {
        const size_t star = word.find('*');
        // A count that is no number, or below 0, drops the word. The upper limit keeps a mistyped
        // count from filling the memory.
        const int count = star == std::string::npos ? 1 : std::clamp(std::atoi(word.c_str()), 0, 10000);
        values.insert(values.end(), count, value(star == std::string::npos ? word : word.substr(star + 1)));
    }
    return values;
}

// With 12 and 8 for five wires, the first gets 12 and the other four 8. An empty list leaves the
// diameters with which the wires were made.
void setSizes(std::vector<Bar_s>& bars, const std::vector<double>& diameters) {  // the last size repeats
    for (size_t i = 0; i < bars.size() && !diameters.empty(); ++i) bars[i].diameter = diameters[std::min(i, diameters.size() - 1)];
}

// The last spacing repeats until the extent is full. With 100 and 150 over 10000 the rest is 9750,
// which makes 2 + 65 = 67. A last spacing of 0 can't repeat, so it isn't counted.
bool areTooMany(const std::vector<double>& spacings, double extent) {  // wires in one direction of a mesh
    if (spacings.empty() || !(spacings.back() > 0)) return false;
    const double rest = extent - std::accumulate(spacings.begin(), spacings.end(), 0.0);
    return static_cast<double>(spacings.size()) + rest / spacings.back() > reinforcement::mostWires;
}

// The request knows one diameter for each direction, so the sizes of the single wires travel
// beside it and are set once the wires are made.
struct MeshPlan_s {
    reinforcement::MeshRequest_s request;
    std::vector<double> sizes, crossSizes;
    bool isTooFine = false;
};

// Covers that are wider than the part leave nothing between its edges.
bool isTurnedOver(const std::vector<Vector_c>& drawn, const std::vector<Vector_c>& moved) {
    // Two tests are needed. Covers of 60 on 1000 by 100 leave 880 by -20, whose area is reversed.
    // On 100 by 100 they leave -20 by -20: the area keeps its sign, but each edge now runs
    // backwards.
    if (Dot(geometry::AreaVector(drawn), geometry::AreaVector(moved)) < 0) return true;
    for (size_t i = 1; i < drawn.size(); ++i)
        if (Dot(drawn[i] - drawn[i - 1], moved[i] - moved[i - 1]) > 0) return false;
    return true;
}

// Takes a copy, because the catalog and the covers of a bent mesh are written into it. An empty
// result means there is no mesh: too few points, or covers that leave no room.
std::optional<MeshPlan_s> planMesh(db_rebar_s rebar) {
    if (rebar.polygons.empty() || rebar.polygons[0].points.size() < 2) return {};
    if (catalogs::MeshCatalog_i* catalog = catalogs::GetMeshCatalog(); catalog && rebar.spacings.empty())
        if (const catalogs::Mesh_s* known = catalog->Find(rebar.grade, rebar.catalogName)) {  // a mesh that has only its name
            const auto number = [](const std::string& word) { return std::atof(word.c_str()); };
            const auto text = [](double diameter) { return (std::ostringstream() << diameter).str(); };
            rebar.size = text(known->longDiameter);
            rebar.crossSize = text(known->crossDiameter);
            rebar.spacings = expand(known->longPitches, number);
            rebar.crossSpacings = expand(known->crossPitches, number);
            rebar.overhangs = {known->longLeft, known->longRight, known->crossLeft, known->crossRight};
            // A length or width of its own goes before that of the catalog.
            if (rebar.length <= 0) rebar.length = known->length;
            if (rebar.width <= 0) rebar.width = known->width;
        }
    MeshPlan_s plan{{}, BarDiameters(rebar.grade, rebar.size), BarDiameters(rebar.grade, rebar.crossSize)};
    auto& [request, sizes, crossSizes, isTooFine] = plan;
    // Without a size for the cross bars they are as thick as the longitudinal ones.
    if (rebar.crossSize.empty()) crossSizes = sizes;
    const double diameter = sizes.empty() ? 0 : sizes[0], crossDiameter = crossSizes.empty() ? 0 : crossSizes[0];

    std::vector<Vector_c> outline = rebar.polygons[0].points;
    Vector_c a = outline[0], b = outline[1];
    // Without a second line, or with one of no length, the first edge of the outline gives the
    // direction of the longitudinal bars.
    const bool directed = Distribution(rebar, a, b) && geometry::Distance(a, b) > 1e-3;
    const bool bent = rebar.kind == REBAR_MESH_BENT;
    request.type = bent ? 2 : rebar.kind == REBAR_MESH_RECTANGLE ? 1 : 0;
    request.crossAbove = rebar.crossBarLocation == 0;
    request.radii = rebar.bendingRadii;
    Vector_c normal = normalOf(outline, rebar.up);
    if (bent) {  // the outline is the line of the bends, the second line leads along the cross bars
        request.y = directed ? Normalised(b - a) : normal;
        request.x = Normalised(outline[1] - outline[0]);
        // The new outline is made from the old one before the exchange stores it, so `drawn` keeps
        // the points on the face for what follows.
        const std::vector<Vector_c> drawn = std::exchange(outline, axisOf(outline, rebar, diameter));
        // Leads from the longitudinal bars to the cross bars that lie on them.
        const Vector_c toCross = Cross(request.x, request.y) * (request.crossAbove ? 1 : -1);
        if (isTurned(rebar, OUTERMOST) && !rebar.onPlaneOffsets.empty()) {
            std::vector<double>& covers = rebar.onPlaneOffsets;
            covers.resize(drawn.size() - 1, covers.back());
            // If the cover moved the first leg away from the side of the cross bars, these lie
            // between the longitudinal bars and the face.
            const bool isOutermost = Dot(outline[0] - drawn[0], toCross) < 0;  // the cross bars, in the first leg
            // In a leg whose cover counts to the other side than that of the first, the cross bars
            // have changed places too. Where they are the outer ones, the longitudinal bars lie
            // deeper by their thickness: with a cover of 30 and cross bars of 8, 38.
            for (size_t leg = 0; leg < covers.size(); ++leg)
                if (isOutermost != (isOtherLeg(rebar, leg) != isOtherLeg(rebar, 0))) covers[leg] += crossDiameter;
            // Starts again from the drawn points, otherwise the first cover would count twice.
            outline = axisOf(drawn, rebar, diameter);
        }
        request.width = geometry::Distance(a, b) - rebar.fromPlaneOffset - rebar.secondFromPlaneOffset;
        for (Vector_c& p : outline) p += request.y * rebar.fromPlaneOffset;
        for (size_t i = 1; i < outline.size(); ++i) request.length += geometry::Distance(outline[i - 1], outline[i]);
    } else {
        // The direction is laid flat into the plane of the mesh, in case its line was drawn at a
        // slant to it.
        request.x = Normalised((b - a) - normal * Dot(b - a, normal));
        request.y = Cross(normal, request.x);
        const Vector_c shift = intoConcrete(normal, rebar) * (rebar.fromPlaneOffset + diameter / 2);
        for (Vector_c& p : outline) p += shift;
        const bool isRing = request.type == 0 && outline.size() > 2;
        if (isRing && geometry::Distance(outline.front(), outline.back()) > 0.01) outline.push_back(outline.front());
        const std::vector<Vector_c> drawn = outline;
        if (outline.size() > 2) reinforcement::OffsetFromFaces(outline, rebar.onPlaneOffsets, 0, isRing);
        // MeshHoles, MeshOutline and meshBars then give nothing, instead of wires in an outline
        // turned inside out.
        if (isRing && isTurnedOver(drawn, outline)) return {};
        // With type 2 the value isn't an offset, so the corner stays.
        if (request.type == 1 && rebar.startOffsetType != 2) outline[0] += request.x * rebar.startOffset;
    }
    request.origin = outline[0];
    if (!bent) {
        double low = 0, high = 0, length = 0;
        for (const Vector_c& p : outline) {
            length = std::max(length, Dot(p - outline[0], request.x));
            low = std::min(low, Dot(p - outline[0], request.y));
            high = std::max(high, Dot(p - outline[0], request.y));
        }
        if (request.type == 1 && high < -low) request.y = -request.y;  // a rectangle begins at its first corner
        // Taken after `y` may have turned round, since that also turns the side on which the cross
        // bars lie.
        const Vector_c inward = intoConcrete(normal, rebar), toCross = Cross(request.x, request.y) * (request.crossAbove ? 1 : -1);
        if (Dot(inward, toCross) < 0)  // the cross bars lie nearer to the face: the cover is theirs
            for (Vector_c& p : outline) p += inward * crossDiameter;
        // Set again, as the outline may just have moved by the thickness of the cross bars.
        request.origin = outline[0];
        request.length = request.type == 1 && rebar.length > 0 ? rebar.length : length;
        request.width = request.type == 1 && rebar.width > 0 ? rebar.width : std::max(high, -low);
        // With longitudinal bars of 10 and cross bars of 8 above them the mesh reaches from -5 to
        // 13; with these below, from -13 to 5. A cut counts by what it meets between those
        // heights.
        const double ofCross = (diameter / 2 + crossDiameter) * (request.crossAbove ? 1 : -1);  // their far side
        request.holes =
            holesOf(rebar, {request.origin, request.x, request.y, std::min(-diameter / 2, ofCross), std::max(diameter / 2, ofCross)});
    }
    if (request.type != 1) request.polygon = outline;
    const auto& over = rebar.overhangs;
    // The longitudinal wires are spread between the outermost ones, so what the cross wires stand
    // out beyond them is taken off the width, and the other way round for the length.
    request.longitudinal = wires(rebar, rebar.spacings, diameter, request.width - over[2] - over[3], over[0], over[1]);
    request.cross = wires(rebar, rebar.crossSpacings, crossDiameter, request.length - over[0] - over[1], over[2], over[3]);
    isTooFine = areTooMany(rebar.spacings, request.width) || areTooMany(rebar.crossSpacings, request.length);
    return plan;
}

Bars_s meshBars(const db_rebar_s& rebar) {
    Bars_s made;
    const auto plan = planMesh(rebar);
    if (!plan) return made;
    reinforcement::Mesh_s mesh = reinforcement::MakeMesh(plan->request);
    // Sizes have to be set before the hooks are added, as the bars are made anew there with the
    // diameter they then have.
    setSizes(mesh.longitudinal, plan->sizes);
    setSizes(mesh.cross, plan->crossSizes);
    if (rebar.kind == REBAR_MESH_BENT && (rebar.startHook.shape || rebar.endHook.shape))
        for (Bar_s& bar : mesh.longitudinal)
            bar = reinforcement::MakeBar(bar.points, bar.radii, bar.diameter, hookOf(rebar, rebar.startHook), hookOf(rebar, rebar.endHook));
    made.longitudinal = std::move(mesh.longitudinal);
    made.cross = std::move(mesh.cross);
    return made;
}

// Cuts a polyline where the bond begins and ends; `ranges` are lengths along it.
void addStrand(Bars_s& made, const std::vector<Vector_c>& points, const std::vector<double>& radii, double diameter,
               const std::vector<std::pair<double, double>>& ranges) {
    // Example: 10000 long, with ranges of 0 to 1000 and 9000 to 10000. The cuts at 0, 1000, 9000
    // and 10000 give three pieces, of which the first and last are debonded. `debonded` gets one
    // entry for each bar added, so both lists stay in step.
    double total = 0;
    for (size_t i = 1; i < points.size(); ++i) total += geometry::Distance(points[i - 1], points[i]);
    std::vector<double> cuts{0, total};
    for (const auto& [from, to] : ranges)
        for (const double at : {from, to})
            if (at > 1e-3 && at < total - 1e-3) cuts.push_back(at);
    std::sort(cuts.begin(), cuts.end());
    for (size_t c = 1; c < cuts.size(); ++c) {
        const double from = cuts[c - 1], to = cuts[c], middle = (from + to) / 2;
        // Ranges that touch or share a bound give the same cut twice, and nothing lies between.
        if (to - from < 1e-3) continue;
        std::vector<Vector_c> piece;
        std::vector<double> bends;
        double at = 0;
        for (size_t i = 1; i < points.size(); ++i) {
            const double leg = geometry::Distance(points[i - 1], points[i]);
            const auto point = [&](double along) {
                return points[i - 1] + (points[i] - points[i - 1]) * (leg > 0 ? (along - at) / leg : 0);
            };
            // A piece that begins right at a corner begins with the next leg, so it gets no leg
            // without length.
            if (piece.empty() && from < at + leg - 1e-9) piece.push_back(point(from));
            if (!piece.empty()) {
                const bool last = to <= at + leg + 1e-9;
                piece.push_back(last ? point(to) : points[i]);
                if (last) break;
                // The corner after leg i is bend i - 1 of the whole strand. A piece must take the
                // radius by that number and not by its own count; the last radius repeats.
                bends.push_back(radii.empty() ? 0 : radii[std::min(i - 1, radii.size() - 1)]);
            }
            at += leg;
        }
        made.longitudinal.push_back({piece, bends, diameter});
        // As all bounds are cuts, a piece lies wholly inside a range or wholly outside, and its
        // middle tells which.
        made.debonded.push_back(
            std::ranges::any_of(ranges, [&](const auto& range) { return middle > range.first && middle < range.second; }));
    }
}

Bars_s strandBars(const db_rebar_s& rebar, double diameter) {
    Bars_s made;
    const int sections = ShapeCount(rebar);
    // Each polygon is a section through all strands, and a point with the same number in each of
    // them is the same strand. A single section needs the line of places to tell how long the
    // strands are.
    if (!sections) return made;
    Vector_c a, b;
    if (sections == 1 && !Distribution(rebar, a, b)) return made;
    for (size_t strand = 0; strand < rebar.polygons[0].points.size(); ++strand) {
        std::vector<Vector_c> line;
        // A section with fewer points is passed over by the strands it lacks, which run straight
        // on to the next one.
        for (int i = 0; i < sections; ++i)
            if (strand < rebar.polygons[i].points.size()) line.push_back(rebar.polygons[i].points[strand]);
        if (sections == 1) line.push_back(line[0] + (b - a));
        double length = 0;
        for (size_t i = 1; i < line.size(); ++i) length += geometry::Distance(line[i - 1], line[i]);
        std::vector<std::pair<double, double>> debonded;
        // Strands are numbered from 1 in the rows. `a` counts from the start, `b` and `c` to both
        // sides of the middle, `d` from the end: with 10000, 1000, 500, 500 and 0 this gives 0 to
        // 1000 and 4500 to 5500, and the last range is dropped as empty.
        for (const db_unbonding_s& row : rebar.unbonding)
            if (row.strand == int(strand) + 1)
                for (const auto& [from, to] :
                     {std::pair(0.0, row.a), std::pair(length / 2 - row.b, length / 2 + row.c), std::pair(length - row.d, length)})
                    if (to > from) debonded.emplace_back(from, to);
        addStrand(made, line, rebar.bendingRadii, diameter, debonded);
    }
    return made;
}

}  // namespace

// Taken from the same plan as the wires, so both agree on covers and origin. Without a plan all is
// empty.
MeshHoles_s MeshHoles(const db_rebar_s& mesh) {
    const auto plan = planMesh(mesh);
    return plan ? MeshHoles_s{plan->request.origin, plan->request.x, plan->request.y, plan->request.holes} : MeshHoles_s();
}

std::vector<Vector_c> MeshOutline(const db_rebar_s& rebar) {
    const auto plan = IsMesh(rebar) ? planMesh(rebar) : std::nullopt;
    if (!plan) return {};
    const reinforcement::MeshRequest_s& request = plan->request;
    // A rectangle is known by its origin, length and width alone, since its request has no
    // polygon.
    const Vector_c along = request.x * request.length, across = request.y * request.width, &first = request.origin;
    if (request.type == 1) return {first, first + along, first + along + across, first + across, first};
    std::vector<Vector_c> outline = request.polygon;
    if (request.type == 2)  // there along the bends, and back on the other side
        for (size_t i = request.polygon.size(); i-- > 0;) outline.push_back(request.polygon[i] + across);
    if (!outline.empty()) outline.push_back(outline.front());
    return outline;
}

bool IsTooFine(const db_rebar_s& rebar) {
    if (IsMesh(rebar)) {
        const auto plan = planMesh(rebar);
        return plan && plan->isTooFine;
    }
    Vector_c a, b;
    // Without a line of places there is nothing to divide.
    if (rebar.kind == REBAR_SINGLE || rebar.kind == REBAR_STRAND || !Distribution(rebar, a, b)) return false;
    // A list and a pitch tell spaces, and n spaces lie between n + 1 bars, hence a lower limit
    // than for a number.
    constexpr int most = reinforcement::mostWires - 2;
    const reinforcement::Spacing_s spacing = SpacingOf(rebar);
    if (spacing.method == reinforcement::Spacing_s::ByList) return spacing.list.size() > size_t(most);
    if (spacing.method == reinforcement::Spacing_s::ByNumber) return spacing.number > reinforcement::mostWires;
    return spacing.spacing > 0 && geometry::Distance(a, b) / spacing.spacing > most;
}

// Relies on the kinds of mesh standing next to each other in the enumeration, with the rectangle
// first and the bent one last.
bool IsMesh(const db_rebar_s& rebar) { return rebar.kind >= REBAR_MESH_RECTANGLE && rebar.kind <= REBAR_MESH_BENT; }

// A size that the catalog doesn't know is read from its first digit on: "D12" gives 12. A size
// without digits gives 0.
double BarDiameter(const std::string& grade, const std::string& size) {
    if (catalogs::RebarCatalog_i* catalog = catalogs::GetRebarCatalog())
        if (const catalogs::Rebar_s* known = catalog->Find(grade, size)) return known->nominalDiameter;
    const size_t digit = size.find_first_of("0123456789");
    return digit == std::string::npos ? 0 : std::atof(size.c_str() + digit);
}

// An empty text gives an empty list, not a 0, so planMesh can tell that no size was given.
std::vector<double> BarDiameters(const std::string& grade, const std::string& sizes) {
    return expand(sizes, [&](const std::string& size) { return BarDiameter(grade, size); });
}

db_hook_s CompleteHook(const db_rebar_s& rebar, const db_hook_s& hook) {
    const db_hook_s now = HookOfCatalog(rebar, hook);
    // Say the catalog has 90, 40 and 120. A stored hook of 90, 40 and 100 keeps its 100, but one
    // with a radius of 20 gets all three from the catalog. Shapes that the catalog doesn't serve
    // come back from HookOfCatalog as they are, so either way they stay.
    const bool isMadeForIt = std::abs(hook.angle - now.angle) < 0.01 && std::abs(hook.radius - now.radius) < 0.01;
    return isMadeForIt && hook.length > 0 ? hook : now;  // the catalog may have told another length then
}

db_hook_s HookOfCatalog(const db_rebar_s& rebar, const db_hook_s& hook) {
    if (hook.shape < 1 || hook.shape > 3) return hook;
    catalogs::RebarCatalog_i* catalog = catalogs::GetRebarCatalog();
    std::string size = rebar.size;
    // Of "2*8 10" this leaves "8". Without a star the search gives the greatest number, to which 1
    // is added to make 0, and nothing is erased.
    if (IsMesh(rebar) && std::istringstream(rebar.size) >> size) size.erase(0, size.find('*') + 1);  // of its first wire
    const catalogs::Rebar_s* known =
        catalog ? catalog->Find(rebar.grade, size, 0, rebar.bendingRadii.empty() ? 0 : rebar.bendingRadii[0]) : nullptr;
    double values[3];
    if (!known || !catalog->GetHookValues(hook.shape, *known, values)) return hook;
    return {hook.shape, values[0], values[1], values[2]};
}

// Tells how many polygons at the front are shapes of bars; one that follows is the line or arc
// along which they stand. Other forms have as many sections as polygons, and then no such line is
// left.
int ShapeCount(const db_rebar_s& rebar) {
    const int all = int(rebar.polygons.size());
    const bool single = rebar.kind == REBAR_SINGLE || IsMesh(rebar) || rebar.form == 0 || rebar.form == 5;
    return single ? std::min(all, 1) : all;
}

// On false both points stay untouched, which planMesh relies on: it fills them with an edge
// beforehand.
bool Distribution(const db_rebar_s& rebar, Vector_c& a, Vector_c& b) {
    const int shapes = ShapeCount(rebar);
    if (shapes < int(rebar.polygons.size()) && rebar.polygons[shapes].points.size() > 1) {  // the line of places
        a = rebar.polygons[shapes].points.front();
        b = rebar.polygons[shapes].points.back();
        return true;
    }
    if (shapes < 2 || rebar.polygons.front().points.empty() || rebar.polygons.back().points.empty()) return false;
    a = rebar.polygons.front().points[0];  // sections of their own lead from the first to the last
    b = rebar.polygons.back().points[0];
    return true;
}

// Zero where there is no row, so that places reckoned along it fall on the first bar.
Vector_c RowOf(const db_rebar_s& rebar) {
    Vector_c a, b;
    const bool isRow = rebar.kind == REBAR_MESH_BENT || (rebar.kind == REBAR_GROUP && rebar.form != 5);
    return isRow && ShapeCount(rebar) == 1 && Distribution(rebar, a, b) ? b - a : Vector_c();
}

reinforcement::Spacing_s SpacingOf(const db_rebar_s& rebar) {
    using Spacing_s = reinforcement::Spacing_s;
    // The place in the table is the stored number, so its order must not change. 0 and 3 mean the
    // same, and a number outside goes to the first.
    static constexpr int methods[] = {Spacing_s::TargetSpacing,   Spacing_s::ByList,           Spacing_s::ByNumber,
                                      Spacing_s::TargetSpacing,   Spacing_s::ExactRestAtStart, Spacing_s::ExactRestAtEnd,
                                      Spacing_s::ExactRestHalved, Spacing_s::ExactRestInMiddle};
    Spacing_s spacing;
    spacing.method = methods[rebar.spacingType >= 0 && rebar.spacingType < 8 ? rebar.spacingType : 0];
    // Otherwise the first value counts, and it is read as the number of bars or as the pitch
    // according to the method.
    if (spacing.method == Spacing_s::ByList)
        spacing.list = rebar.spacings;
    else if (!rebar.spacings.empty())
        (spacing.method == Spacing_s::ByNumber ? spacing.number = int(rebar.spacings[0]) : 0, spacing.spacing = rebar.spacings[0]);
    return spacing;
}

// Example: 50 50, five of 200, 50 50 fill 1200. If the range grows to 1500, the middle has 1000 +
// 300 to share: seven spaces of 185.7, while the close ones at the ends stay.
void SpreadAsBefore(db_rebar_s& rebar, const db_rebar_s& before) {
    constexpr int list = 1;
    std::vector<double>& spaces = rebar.spacings;
    if ((rebar.kind != REBAR_GROUP && !isRound(rebar)) || rebar.spacingType != list || spaces.empty()) return;
    // Both ranges are measured with the present diameter, so a change of size alone doesn't count
    // as a longer range.
    const double diameter = BarDiameter(rebar.grade, rebar.size), was = reinforcement::RangeOf(requestOf(before, diameter)),
                 longer = reinforcement::RangeOf(requestOf(rebar, diameter)) - was;
    const double widest = std::ranges::max(spaces), left = was - std::accumulate(spaces.begin(), spaces.end(), 0.0);
    const bool didFill = left >= -diameter - 1 && left < widest;  // there was no room for one more
    if (!didFill || std::abs(longer) < 0.1) return;
    const auto isWidest = [widest](double space) { return space > widest - 0.01; };
    // The first unbroken run of the widest spaces gives way; a second run elsewhere in the list
    // stays as it is.
    const auto from = std::ranges::find_if(spaces, isWidest), to = std::find_if_not(from, spaces.end(), isWidest);
    double room = widest * double(to - from) + longer, most = widest;
    auto middle = spaces.erase(from, to);
    // Takes from the side that has more left, so both ends get shorter evenly. The space taken
    // last tells how wide the new ones may be. If all are used up and there is still no room, none
    // is put in.
    while (room < 2 * diameter && !spaces.empty()) {  // the close ones alone are too many: both ends keep theirs
        if (middle == spaces.end() || middle - spaces.begin() > spaces.end() - middle) --middle;
        most = *middle;
        room += most;
        middle = spaces.erase(middle);
    }
    // The small deduction keeps a room of exactly seven spaces from being rounded up to eight.
    const double count = std::ceil(room / most - 1e-6);
    if (count > 0) spaces.insert(middle, size_t(count), room / count);
}

// Chooses by kind how the bars are made. Meshes come first because their size may be a list, which
// a single diameter can't stand for.
Bars_s MakeBars(const db_rebar_s& rebar, bool isLocal) {
    if (isLocal) {  // upwards is elsewhere in a work plane
        // A copy is turned to global coordinates, made there and brought back point by point, so
        // the caller's record stays as it is.
        db_rebar_s stored = rebar;
        productmodel::ToGlobal(stored);
        Bars_s made = MakeBars(stored);
        for (std::vector<Bar_s>* bars : {&made.longitudinal, &made.cross})
            for (Bar_s& bar : *bars)
                for (Vector_c& p : bar.points) p = geometry::ToLocal(p);
        return made;
    }
    if (IsMesh(rebar)) return meshBars(rebar);
    const double diameter = BarDiameter(rebar.grade, rebar.size);
    if (rebar.kind == REBAR_STRAND) return strandBars(rebar, diameter);
    Bars_s made;
    if (rebar.kind != REBAR_SINGLE) {
        made.longitudinal = groupBars(rebar, diameter);
    } else if (!rebar.polygons.empty() && rebar.polygons[0].points.size() > 1) {
        std::vector<Vector_c> points = rebar.polygons[0].points;
        if (isCoveredInSpace(rebar)) {
            // Without a plane there is no telling apart the cover in it and the one off it, so the
            // larger of the two counts on both sides.
            coverInSpace(points, std::max(std::ranges::max(rebar.onPlaneOffsets), rebar.fromPlaneOffset) + diameter / 2);
            coverEnds(points, rebar.polygons[0].points, rebar, diameter);
        } else {
            // The cover off the plane shifts the whole bar along its normal; axisOf adds the
            // covers within the plane.
            const Vector_c shift = intoConcrete(normalOf(points, rebar.up), rebar) * (rebar.fromPlaneOffset + diameter / 2);
            points = axisOf(points, rebar, diameter, shift);
        }
        made.longitudinal.push_back(
            reinforcement::MakeBar(points, rebar.bendingRadii, diameter, hookOf(rebar, rebar.startHook), hookOf(rebar, rebar.endHook)));
    }
    return made;
}

// The length becomes 1 + 8 = 9, and codes set before are lost. Bars whose corners lie in a plane
// stay unchanged.
void CoverInSpace(db_rebar_s& rebar) {
    if (isInSpace(rebar)) rebar.up = Normalised(rebar.polygons[0].points[1] - rebar.polygons[0].points[0]) * (1 + IN_SPACE);
}

void HookIntoConcrete(db_rebar_s& rebar, const std::function<double(const Vector_c&, const Vector_c&)>& concreteBetween) {
    if (IsMesh(rebar) || rebar.kind == REBAR_STRAND || rebar.polygons.empty() || rebar.polygons[0].points.size() != 2) return;
    const auto isTyped = [](const db_hook_s& hook) { return hook.shape == 4 && hook.angle < 0; };
    if (isTyped(rebar.startHook) || isTyped(rebar.endHook)) return;  // whoever types the other side counts from upwards
    const std::vector<Vector_c>& points = rebar.polygons[0].points;
    const Vector_c along = Normalised(points[1] - points[0]), usual = std::fabs(along.z) < 0.99 ? Vector_c{0, 0, 1} : Vector_c{1, 0, 0};
    // Kept because a new `up` also changes the side to which covers count. The codes found by
    // comparing with it bring them back to where they were.
    const db_rebar_s before = rebar;
    Vector_c first, last;  // along the row the hooks of its last bar would turn out of the concrete
    // For rows that run up a wall, as hooks turned upwards would lie along the row there.
    if (rebar.kind == REBAR_GROUP && !rebar.onPlaneOffsets.empty() && Distribution(rebar, first, last) &&
        std::fabs(Dot(Normalised(last - first), usual)) > 0.9) {
        const Vector_c inward = inwardOf(points, rebar), middle = (points[0] + points[1]) / 2;
        const double diameter = BarDiameter(rebar.grade, rebar.size), covers = 2 * rebar.onPlaneOffsets[0];
        const auto fits = [&](const db_hook_s& hook) {
            if (!hook.shape) return true;
            const db_hook_s full = CompleteHook(rebar, hook);
            // How deep the hook reaches, with the cover on both sides. For 90 degrees, a radius of
            // 20, a bar of 10, a length of 100 and a cover of 30 it is 25 + 100 + 10 + 60 = 195;
            // for 180 degrees the straight end adds nothing, and it is 50 + 10 + 60 = 120.
            const double angle = full.angle * std::numbers::pi / 180,
                         aside = (full.radius + diameter / 2) * (1 - std::cos(angle)) + full.length * std::sin(angle) + diameter + covers;
            return concreteBetween(middle, middle + inward * aside) > aside - 1;
        };
        // Both hooks follow one `up`, so if either finds too little concrete, neither is turned.
        if (!fits(rebar.startHook) || !fits(rebar.endHook)) return;
        // The plain direction goes in first, because otherSides must see the sides without codes.
        // Its result then goes into the length.
        rebar.up = inward;
        rebar.up = inward * (1 + otherSides(rebar, before, {}));
        return;
    }
    // Turns the hooks round where the concrete lies clearly against the usual direction, as below
    // a bar near the upper face of a slab.
    if (Dot(Normalised(usual - along * Dot(usual, along)), rebar.inside) >= -1) return;
    rebar.up = -usual;
    rebar.up = -usual * (1 + otherSides(rebar, before, {}));
}

void CoverLegs(db_rebar_s& rebar, const std::function<double(const Vector_c&, const Vector_c&)>& concreteBetween) {
    const bool isMesh = rebar.kind == REBAR_MESH_BENT,
               isAlongShape = isMesh || rebar.kind == REBAR_SINGLE || (rebar.kind == REBAR_GROUP && rebar.form != 5);
    // Set ahead of the tests below, so a bent mesh gets this code even if its legs aren't looked
    // at.
    if (isMesh) rebar.up = Vector_c{0, 0, 1} * double(1 + OUTERMOST);
    if (!isAlongShape || rebar.polygons.empty() || rebar.onPlaneOffsets.empty() || isInSpace(rebar)) return;
    if (std::ranges::min(rebar.onPlaneOffsets) < 0) return;  // whoever types the other side counts from the inside of the bend
    const std::vector<Vector_c>& points = rebar.polygons[0].points;
    const Vector_c bend = firstBend(points);
    if (points.size() > MostTurnedLegs + 1 || geometry::Length(bend) < 0.5) return;
    const double reach = std::ranges::max(rebar.onPlaneOffsets) + BarDiameter(rebar.grade, rebar.size);
    const Vector_c offFace = intoConcrete(normalOf(points, rebar.up), rebar) * 10;  // the bar may be drawn on a side face
    const Vector_c area = geometry::AreaVector(points);
    // Codes refer to the first bend, covers without codes to the area. In a bar whose first corner
    // bends against the greater part of its area the two are opposite.
    const double usual = Dot(area, bend) < 0 ? -1 : 1;  // without codes covers count into the area
    // Where the areas on both sides cancel out, as in an even Z, the area tells no side and the
    // codes are written in any case.
    bool isUsual = geometry::Length(area) > 1;
    long codes = LEGS;
    const Vector_c row = RowOf(rebar);
    for (size_t leg = 0; leg + 1 < points.size(); ++leg) {
        const Vector_c along = points[leg + 1] - points[leg], inward = Cross(bend, Normalised(along)) * (usual * reach);
        double inside = 0, outside = 0;
        // The mean over several places along the leg and the row, so that a single opening doesn't
        // decide.
        for (const auto& [share, inRow] : PlacesOnBars) {
            const Vector_c at = points[leg] + along * share + row * inRow + offFace;
            inside += concreteBetween(at, at + inward) / double(PlacesOnBars.size());
            outside += concreteBetween(at, at - inward) / double(PlacesOnBars.size());
        }
        // Changes sides when the usual one lacks concrete and the other has more; on a tie the
        // usual one stays.
        const bool isOther = inside < reach - 0.1 && outside > inside + 0.1;
        isUsual &= !isOther;
        // `isOther` is relative to the area and the bit to the first bend, so it is reversed where
        // these two are opposite. If just the first leg of an L changes, the length becomes 1 + 16
        // + 32 = 49.
        if (isOther != (usual < 0)) codes += long(OTHER_LEG) << leg;
    }
    // A bar whose legs all count as usual gets no codes. For a mesh OUTERMOST is added again,
    // since `up` is replaced as a whole.
    if (!isUsual) rebar.up = Vector_c{0, 0, 1} * double(1 + codes + (isMesh ? OUTERMOST : 0));
}

void CoverRound(db_rebar_s& rebar, const std::function<double(const Vector_c&, const Vector_c&)>& concreteBetween) {
    if (!isRound(rebar) || rebar.onPlaneOffsets.empty() || rebar.onPlaneOffsets[0] < 0) return;
    const std::optional<Round_s> round = roundOf(rebar);
    Vector_c a, b;
    if (!round || !Distribution(rebar, a, b)) return;
    const Vector_c toMiddle = (b - a) / 2;  // the first bar is often drawn on the edge of the wall
    const double reach = rebar.onPlaneOffsets[0] + BarDiameter(rebar.grade, rebar.size);
    double around = 0, within = 0;
    constexpr int places = 8;
    for (int i = 0; i < places; ++i) {
        // The middles of eight equal parts, so no place falls on an end of the arc, where the
        // concrete may stop.
        const double angle = round->turn * (i + 0.5) / places;
        const Vector_c onFace = round->At(angle, round->radius) + toMiddle;
        around += concreteBetween(onFace, round->At(angle, round->radius + reach) + toMiddle);
        within += concreteBetween(onFace, round->At(angle, round->radius - reach) + toMiddle);
    }
    // A tie leaves the cover on the inner side, which needs no code.
    if (around > within + 1) rebar.up = Vector_c{0, 0, 1} * double(1 + AROUND);
}

namespace {

// From an end of the first bar towards that of the last one. None: there is but one.
template <class End>
Vector_c rowOfEnds(const db_rebar_s& rebar, const End& endOf) {
    // Sections of their own may have ends that run at a slant to the line of first points, so the
    // ends themselves are joined. Bars that are alike have their ends along the line of places.
    const int shapes = ShapeCount(rebar);
    if (shapes > 1) return Normalised(endOf(rebar.polygons[shapes - 1].points) - endOf(rebar.polygons[0].points));
    Vector_c a, b;
    return rebar.kind == REBAR_GROUP && Distribution(rebar, a, b) ? Normalised(b - a) : Vector_c();
}
constexpr auto startOf = [](const std::vector<Vector_c>& points) { return points.front(); };
constexpr auto endOf = [](const std::vector<Vector_c>& points) { return points.back(); };

}  // namespace

void FindSkewEnds(db_rebar_s& rebar, const std::function<double(const Vector_c&, const Vector_c&)>& concreteFrom) {
    // Cleared before bars are made below: coverEnds reads these faces, and old ones would move the
    // ends from which the search starts.
    rebar.startFace = rebar.endFace = {};
    const bool hasEnds = (rebar.kind == REBAR_SINGLE || rebar.kind == REBAR_GROUP) && rebar.form != 5 && !rebar.polygons.empty();
    if (!hasEnds || rebar.polygons[0].points.size() < 2) return;
    db_rebar_s plain = rebar;
    // Without hooks the first and last points are the ends of the straight legs, and the last legs
    // show the direction in which to look.
    plain.startHook = plain.endHook = {};
    const std::vector<Bar_s> bars = MakeBars(plain).longitudinal;
    if (bars.empty()) return;
    const auto faceAt = [&](const Vector_c& end, const Vector_c& inner, const auto& drawnEnd) {
        constexpr double aside = 5;
        const Vector_c out = Normalised(end - inner),
                       a = Normalised(std::fabs(out.z) < 0.9 ? Cross(out, {0, 0, 1}) : Cross(out, {1, 0, 0})), b = Cross(out, a);
        const auto reach = [&](const Vector_c& by) { return concreteFrom(end + by, out); };
        const double middle = reach({});
        Vector_c normal = out;
        for (const Vector_c& side : {a, b}) {
            // Two distances, 5 to either side, tell the slope of the face. At 45 degrees they
            // differ by 10, and 10 / 10 tips the normal by one whole `side` for each `out`. On a
            // plane their mean equals the middle one; else there is an edge.
            const double left = reach(side * aside), right = reach(side * -aside);
            if (std::fabs(left + right - 2 * middle) > 0.1) return Vector_c();  // an edge lies between
            normal = normal - side * ((left - right) / (2 * aside));
        }
        normal = Normalised(normal);
        constexpr double square = 0.9999, along = 0.001;
        // The bar must have been drawn to this very face, and the ends of the whole row must lie
        // in it, as one face is stored for all bars.
        const bool isAtFace = std::fabs(Dot(end + out * middle - drawnEnd(rebar.polygons[0].points), normal)) < 1,
                   areOthers = std::fabs(Dot(rowOfEnds(rebar, drawnEnd), normal)) < along;
        // Within about 0.8 degrees of square no face is stored, and the plain cover along the bar
        // does.
        return isAtFace && areOthers && Dot(normal, out) < square ? normal : Vector_c();
    };
    const std::vector<Vector_c>& points = bars[0].points;
    const Vector_c startFace = faceAt(points[0], points[1], startOf);
    rebar.endFace = faceAt(points.back(), points.end()[-2], endOf);
    rebar.startFace = startFace;
}

// The row is read from the polygons of `rebar`, so these must have been moved before.
void TurnSkewEnds(db_rebar_s& rebar, const geoMatrix4x3_t& by) {
    const auto turn = [&](Vector_c& face, const Vector_c& row) {
        const Vector_c turned = geometry::TransformDirection(by, face);
        // What points along the row is taken off, since the ends of all bars have to stay in the
        // one face.
        face = Normalised(turned - row * Dot(turned, row));
    };
    if (geometry::Length(rebar.startFace) > 0.5) turn(rebar.startFace, rowOfEnds(rebar, startOf));
    if (geometry::Length(rebar.endFace) > 0.5) turn(rebar.endFace, rowOfEnds(rebar, endOf));
}

// Keeps the four lowest codes in the length and drops the rest. Without any left `up` becomes
// zero, as if it had not been set.
void ForgetLegs(db_rebar_s& rebar) {
    if (!isTurned(rebar, LEGS)) return;
    const long others = codesOf(rebar) - legCodesOf(rebar);
    rebar.up = others ? Normalised(rebar.up) * double(1 + others) : Vector_c();
}

void DrawLegsInCover(db_rebar_s& rebar) {
    if (!isTurned(rebar, LEGS) || rebar.onPlaneOffsets.empty()) return;
    // The covers move a leg sideways, and with it its end off a slanting face. The end slides
    // along the leg until it lies in the face again; without a stored face it stays.
    const auto backToFace = [](Vector_c& end, const Vector_c& inner, const Vector_c& drawn, const Vector_c& face) {
        const Vector_c leg = end - inner;
        if (const double away = Dot(leg, face); away > leastCosine * geometry::Length(leg)) end += leg * (Dot(drawn - end, face) / away);
    };
    for (int i = 0; i < ShapeCount(rebar); ++i) {
        std::vector<Vector_c>& points = rebar.polygons[i].points;
        const std::vector<Vector_c> drawn = points;
        coverInPlane(points, rebar, BarDiameter(rebar.grade, rebar.size));
        backToFace(points.front(), points[1], drawn.front(), rebar.startFace);
        backToFace(points.back(), points.end()[-2], drawn.back(), rebar.endFace);
    }
    // The points are now the axis, and with covers left they would be moved a second time. This
    // comes after the loop, which still needs both covers and codes.
    rebar.onPlaneOffsets.clear();
    ForgetLegs(rebar);
}

// Tries the sides of the legs one after the other until the bars made from `rebar` match those of
// `drawn`. On success the codes and the moved ends stay in `rebar`; after a search in vain it
// holds the last attempt.
bool CoverLegsAs(db_rebar_s& rebar, const db_rebar_s& drawn) {
    const std::vector<Bar_s> wanted = MakeBars(drawn).longitudinal;
    const auto isThere = [&] {
        const auto isNear = [](const Vector_c& p, const Vector_c& q) { return geometry::Distance(p, q) < 0.1; };
        return std::ranges::equal(MakeBars(rebar).longitudinal, wanted,
                                  [&](const Bar_s& a, const Bar_s& b) { return std::ranges::equal(a.points, b.points, isNear); });
    };
    const auto moveEnds = [&] {  // beside its face a sloping leg that was divided ends a little farther on
        const std::vector<Bar_s> made = MakeBars(rebar).longitudinal;
        if (made.empty() || wanted.empty()) return;
        const Vector_c atStart = wanted[0].points.front() - made[0].points.front(), atEnd = wanted[0].points.back() - made[0].points.back();
        for (int i = 0; i < ShapeCount(rebar); ++i) {
            std::vector<Vector_c>& points = rebar.polygons[i].points;
            // The ends may be moved along their own leg and not sideways, as that would hide a
            // cover that counts to the wrong side.
            const auto isAlong = [&](const Vector_c& by, const Vector_c& leg) {
                return geometry::Length(Cross(by, Normalised(leg))) < 0.1;
            };
            if (isAlong(atStart, points[1] - points[0])) points.front() += atStart;
            if (isAlong(atEnd, points[points.size() - 2] - points.back())) points.back() += atEnd;
        }
    };
    // Each leg doubles the attempts, and each attempt makes the bars twice: six legs are 64
    // attempts.
    constexpr size_t mostLegs = 6;
    const std::vector<db_polygon_s> polygons = rebar.polygons;
    const size_t legs = rebar.polygons.empty() ? 0 : rebar.polygons[0].points.size() - 1;
    if (!legs || legs > mostLegs) return false;
    const bool isStraight = legs == 1;
    constexpr long sidesOfStraight = OTHER_ACROSS_PLANE + OTHER_IN_PLANE + 1;
    for (long sides = 0; sides < (isStraight ? sidesOfStraight : 1L << legs); ++sides) {
        // Each bit of `sides` stands for a leg. With two legs, 2 gives 16 + 64 = 80 and a length
        // of 81: the second leg counts to the other side. A straight bar goes through the four
        // sums of its two codes instead.
        rebar.up = Vector_c{0, 0, 1} * double(1 + (isStraight ? sides : LEGS + sides * OTHER_LEG));
        // Drawn points come back for each attempt, as moveEnds has changed them for the one
        // before.
        rebar.polygons = polygons;
        moveEnds();
        if (isThere()) return true;
    }
    return false;
}

bool IsMirrorImage(const db_rebar_s& rebar) {
    if (!isTurned(rebar, MIRROR_IMAGE) || rebar.polygons.empty() || rebar.polygons[0].points.size() < 2) return false;
    // Bars with other corners since then may tell by themselves to which sides their covers count.
    const std::vector<Vector_c>& points = rebar.polygons[0].points;
    const bool isTurnedSomehow = isTurned(rebar, OTHER_ACROSS_PLANE) || isTurned(rebar, OTHER_IN_PLANE);
    // The code holds as long as `inside` leaves the side open. If a code for one of the two sides
    // is set too, just that side is asked; if none is, either will do.
    const auto isOpen = [&](const Vector_c& side, Turned_e how) {
        return (isTurned(rebar, how) || !isTurnedSomehow) && std::fabs(Dot(side, rebar.inside)) <= 1;
    };
    return isOpen(normalOf(points, rebar.up), OTHER_ACROSS_PLANE) ||
           (points.size() == 2 && isOpen(inwardOf(points, rebar), OTHER_IN_PLANE));
}

// Expects `rebar` to have its new points and `before` the old ones; `by` leads from one to the
// other.
void TurnWithPoints(db_rebar_s& rebar, const db_rebar_s& before, const geoMatrix4x3_t& by) {
    if (rebar.polygons.empty() || rebar.polygons[0].points.size() < 2 || rebar.kind == REBAR_STRAND) return;
    if (isTurned(before, IN_SPACE) && isInSpace(before)) {
        // The codes lie in the length, which turning and mirroring keep, so direction and codes go
        // along in one step.
        rebar.up = geometry::TransformDirection(by, before.up);
        return;
    }
    const auto along = [](const db_rebar_s& one) { return Normalised(one.polygons[0].points[1] - one.polygons[0].points[0]); };
    Vector_c up{0, 0, 1};
    // Cleared so that the sides found below are those without any codes.
    rebar.up = {};
    if (rebar.polygons[0].points.size() == 2) {
        const Vector_c ofUpright{IsMesh(rebar) ? -1.0 : 1.0, 0, 0};  // a mesh extends to the side of its normal, covers are looked at below
        const auto usual = [&](const db_rebar_s& one) { return std::fabs(along(one).z) < 0.999 ? Vector_c{0, 0, 1} : ofUpright; };
        const auto across = [&](const Vector_c& up) { return Normalised(Cross(along(rebar), up)); };
        up = Normalised(geometry::TransformDirection(by, geometry::Length(before.up) > 0.5 ? before.up : usual(before)));
        // An `up` is stored if the usual one would lead to another side; else the record stays
        // without it.
        if (geometry::Distance(across(up), across(usual(rebar))) > 1e-6) rebar.up = up;
    }
    // A mirror image reverses the normal against the two directions of the wires, so the cross
    // bars change from one side to the other.
    if (IsMesh(rebar) && Mirrors(by)) rebar.crossBarLocation = 1 - rebar.crossBarLocation;

    // Codes need an `up` that isn't zero to carry them. Setting it may change the sides of a
    // straight bar, so they are compared once more, and possibly none is left.
    int turned = otherSides(rebar, before, by);
    if (turned) {
        rebar.up = up;  // covers of upright bars count to other sides without it
        turned = otherSides(rebar, before, by);
    }
    // The first mirroring marks the bar if its sides have changed, the second takes the mark away,
    // and a mere turn keeps it.
    if (Mirrors(by) ? turned && !IsMirrorImage(before) : IsMirrorImage(before)) turned += MIRROR_IMAGE;
    // Codes of legs refer to the bend of the bar itself and stay true however it is turned. With
    // OTHER_ACROSS_PLANE and MIRROR_IMAGE alone the length would be 1 + 1 + 4 = 6.
    turned += int(legCodesOf(before));
    if (turned) rebar.up = up * (1 + turned);
}

}  // namespace model::objects
