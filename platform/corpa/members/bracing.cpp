/*
 * Tells members that lean against a support from others by comparing axes: the dot product with
 * the support's axis gives the angle, and the z of an axis its steepness. Leans joins three kinds
 * of leaning and takes railings and stringers out again, and LeansAgainst reads the axes for it.
 * Leaning columns, bracing in plan and branches of pipes have tests of their own. Nothing is kept
 * between calls, but the tests for bays and pipes search the model around the ends of a member.
 */
#include "corpa/members/bracing.h"

#include <algorithm>

#include "corpa/members/axes.h"
#include "corpa/members/railings.h"
#include "corpa/members/stringers.h"
#include "corpa/model/model.h"
#include "corpa/model/round_bodies.h"
#include "corpa/objects/access.h"
#include "corpa/objects/profile_data.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr double mostLean = 12 * M_PI / 180;  // of a column

bool isSlender(int id) {  // angles, flats and rods
    constexpr int types[] = {2, 5, 6};
    const db_part_s* part = read<db_part_s>(id);
    return part && std::ranges::count(types, GetProfileSize(part->profile).type);
}

// Does a member run beside both ends of a tube, over or under it, level or falling the other way, as the chord of a truss under a roof
// does? A rafter or the rail of a ramp has one at most.
bool isDiagonalOfBay(int id, const PartAxes_s& bar) {
    constexpr double level = 0.02, aside = 200, farthest = 700, parallel = 0.99;
    // An upright bar has no run in plan and would divide by zero below, so IsFlatBrace rules out
    // columns before it calls this.
    const double run = std::hypot(bar.frame.x.x, bar.frame.x.y);
    const Vector_c way{bar.frame.x.x / run, bar.frame.x.y / run, 0}, across{-way.y, way.x, 0};
    const auto hasStrut = [&](const Vector_c& end, const Vector_c& inwards) {
        geometry::Extrema_c around;
        around.Add(end);
        around.Add(end + inwards * farthest);
        around.Grow(aside);
        return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int other) {
            PartAxes_s strut;
            if (other == id || !IsBar(other, strut) || IsColumn(strut)) return false;
            const Vector_c inPlan = geometry::Normalised({strut.frame.x.x, strut.frame.x.y, 0});
            // The sign of turn makes up for the direction in which the strut was drawn, so fall is
            // above 0 just where the two rise in opposite directions. With 0.5 for the bar, 0.1
            // for the strut and a turn of 1 it is -0.05: that strut rises along with the bar and
            // is refused.
            const double turn = Dot(inPlan, way), fall = -bar.frame.x.z * strut.frame.x.z * turn;
            if (std::abs(strut.frame.x.z) > level && fall <= 0) return false;
            const Vector_c off = strut.frame.start - end, inside = end + inwards * farthest;
            // The point 700 inwards has to lie between the strut's ends, so one that merely stops
            // near the end of the tube does not count.
            const double along = Dot(inside - strut.frame.start, strut.frame.x);
            return std::abs(turn) > parallel && std::abs(Dot(off, across)) < aside && along > 0 &&
                   along < Distance(strut.frame.start, strut.frame.end);
        });
    };
    return IsTube(id) && hasStrut(bar.frame.start, way) && hasStrut(bar.frame.end, -way);
}

}  // namespace

// The dot product is the cosine of the angle between the two. It has to lie above 0.34, which is
// 20 degrees from square, and below 0.94 at a beam or 0.98 at a column. A bar 15 degrees off the
// support's axis gives 0.97, so it braces a column but not a beam.
bool IsBrace(const PartAxes_s& bar, const Vector_c& supportAxis) {
    constexpr double flattest = 20 * M_PI / 180, toBeam = 20 * M_PI / 180, toColumn = 12 * M_PI / 180;
    const bool isAtColumn = std::abs(supportAxis.z) > std::cos(mostLean);  // no beam runs so steeply beside one
    const double along = std::abs(Dot(bar.frame.x, supportAxis));
    return along > std::sin(flattest) && along < std::cos(isAtColumn ? toColumn : toBeam);
}

// From 8 degrees of rise on, this takes bars that are too flat for IsBrace, which wants 20 at an
// upright column. The search in isDiagonalOfBay comes last, after the cheap tests.
bool IsFlatBrace(int id, const PartAxes_s& bar, const PartAxes_s& column) {
    constexpr double flattest = 8 * M_PI / 180;
    return IsColumn(column) && std::abs(bar.frame.x.z) > std::sin(flattest) && !IsColumn(bar) &&
           (isSlender(id) || isDiagonalOfBay(id, bar));
}

bool IsTieRod(int id, const PartAxes_s& bar, const PartAxes_s& support) {
    constexpr double along = 20 * M_PI / 180, steepest = 15 * M_PI / 180, longestRung = 1000;  // of a ladder
    return std::abs(bar.frame.x.z) < std::sin(steepest) && !IsColumn(support) &&
           std::abs(Dot(bar.frame.x, support.frame.x)) < std::cos(along) && Distance(bar.frame.start, bar.frame.end) > longestRung &&
           IsRod(id);
}

// Both have to be level within about 3 degrees; the angle between them is not measured here.
bool IsSkewBeam(int id, const PartAxes_s& bar, const PartAxes_s& support) {
    constexpr double level = 0.05;
    return std::abs(bar.frame.x.z) < level && std::abs(support.frame.x.z) < level && !isSlender(id);
}

static bool isPipe(int id) {
    const auto* const part = read<db_part_s>(id);
    return part && isRoundProfile(part->profile) && IsTube(id);
}

// Follows the pipe away from where it branches off, piece by piece, until an end has no other bar
// near it. A single neighbour has to go on as a bend or a straight piece; several mean that the
// end is held.
static bool isBranch(int branch, const Vector_c& at) {
    PartAxes_s own, next;
    if (!isPipe(branch) || !IsBar(branch, own)) return false;
    Vector_c from = EndNear(own, at);
    constexpr int mostPieces = 20;
    for (int piece = branch, count = 0; count < mostPieces; ++count) {
        const bool isFromStart = Distance(own.frame.start, from) < Distance(own.frame.end, from);
        const Vector_c end = isFromStart ? own.frame.end : own.frame.start, outward = isFromStart ? own.frame.x : -own.frame.x;
        geometry::Extrema_c around;
        around.Add(end);
        around.Grow(std::max(own.height, own.width) + EndGap);
        Ids_t others = Model_i::Get()->ObjectsInBox(around);
        std::erase_if(others, [&](int id) { return id == piece || !IsBar(id, next); });
        if (others.empty()) return true;
        // The filter above writes next for each part it tests, so the axes of the one that is left
        // have to be read again.
        if (others.size() > 1 || !IsBar(others[0], next)) return false;
        const bool goesRound = isPipe(others[0]) && Distance(EndNear(next, end), end) < EndGap;
        if (!goesRound && !GoesOnAs(own, outward, next)) return false;
        piece = others[0];
        own = next;
        from = EndNear(next, end);
    }
    // The limit on pieces also ends a walk round a closed ring, which has no free end.
    return false;
}

bool AreBranchesOfPipe(const Ids_t& branches, int pipe, const Vector_c& at) {
    PartAxes_s own;
    const bool mayBranch = isPipe(pipe) || (IsTube(pipe) && IsBar(pipe, own) && !IsColumn(own));  // braces leave square columns
    // all_of holds for an empty list, so that one is refused separately.
    return mayBranch && !branches.empty() && std::ranges::all_of(branches, [&at](int id) { return isBranch(id, at); });
}

bool IsOfBracing(int id) {
    constexpr int types[] = {2, 5, 6, 7, 21, 51, 52};
    const db_part_s* part = read<db_part_s>(id);
    return part && std::ranges::count(types, GetProfileSize(part->profile).type);
}

// Both parts must exist, as their records are used without a check. A recorded twin counts at
// once; others need the same profile and nearly parallel axes, less than the larger side plus 40
// apart: 120 for angles of 80.
bool AreBackToBack(int one, const PartAxes_s& a, int other, const PartAxes_s& b) {
    constexpr double parallel = 0.99999, widestGap = 40;
    constexpr int types[] = {2, 4, 5};
    const db_part_s &first = *read<db_part_s>(one), &second = *read<db_part_s>(other);
    if (first.twin == other) return true;
    if (first.profile != second.profile || !std::ranges::count(types, GetProfileSize(first.profile).type)) return false;
    const Vector_c off = b.frame.start - a.frame.start, aside = off - a.frame.x * Dot(off, a.frame.x);
    return std::abs(Dot(a.frame.x, b.frame.x)) > parallel && geometry::Length(aside) < std::max(a.height, a.width) + widestGap;
}

// Covers members within 12 degrees of upright that IsColumn refuses. A level beam that meets such
// a leg gives IsBrace at most 0.21 of the 0.34 it needs, so for a leg outside the bracing sections
// it is enough that the beam is flatter than 45 degrees.
bool IsLeaningColumn(int id, const PartAxes_s& column, const PartAxes_s& beam) {
    constexpr double steepestBeam = 45 * M_PI / 180;
    const double steepness = std::abs(column.frame.x.z), ofBeam = std::abs(beam.frame.x.z);
    if (IsColumn(column) || steepness < std::cos(mostLean)) return false;
    const bool leans = ofBeam < steepness && IsBrace(beam, column.frame.x);
    if (!IsOfBracing(id)) return leans || ofBeam < std::sin(steepestBeam);
    const auto size = [](const PartAxes_s& bar) { return std::max(bar.height, bar.width); };
    return leans && IsTube(id) && size(column) > size(beam);  // a round leg is thicker than its braces
}

bool LeansInPlan(int id, const PartAxes_s& brace, const PartAxes_s& beam) {
    constexpr double steepest = 35 * M_PI / 180, least = 20 * M_PI / 180;
    const Vector_c &x = brace.frame.x, &u = beam.frame.x;
    // The sine of the angle between the two as seen from above. The least divisor is for an
    // upright member, which has no length in plan: it gets 0 and is refused.
    const double across = std::abs(x.x * u.y - x.y * u.x) / std::max(std::hypot(x.x, x.y) * std::hypot(u.x, u.y), 1e-9);
    return !IsColumn(beam) && std::abs(x.z) < std::sin(steepest) && across > std::sin(least) &&
           (IsBrace(brace, u) || IsTieRod(id, brace, beam));
}

bool IsWindBraceOf(int brace, const PartAxes_s& axes, const PartAxes_s& beam) {
    return IsOfBracing(brace) && std::max(axes.height, axes.width) < std::max(beam.height, beam.width) && LeansInPlan(brace, axes, beam);
}

bool EndsAsBraceAt(int id, const PartAxes_s& bar, const Vector_c& place) {
    constexpr double flattest = 15 * M_PI / 180;
    // A bar 80 thick may end up to 280 from the place.
    const double near = 2 * EndGap + std::max(bar.height, bar.width);
    return IsOfBracing(id) && std::abs(bar.frame.x.z) > std::sin(flattest) && Distance(EndNear(bar, place), place) < near;
}

bool Leans(int id, const PartAxes_s& bar, int support, const PartAxes_s& carrier) {
    const bool leans = IsBrace(bar, carrier.frame.x) || IsFlatBrace(id, bar, carrier) || IsTieRod(id, bar, carrier);
    return leans && !IsOfRailing(id, bar, support, carrier) && !IsStringer(id, bar);
}

bool LeansAgainst(int part, int support) {
    PartAxes_s own, carrier;
    return IsBar(part, own) && IsBar(support, carrier) && Leans(part, own, support, carrier);
}

bool EndsAtLeaningColumn(int part, int column) {
    PartAxes_s own, axes;
    return IsBar(part, own) && IsBar(column, axes) && IsLeaningColumn(column, axes, own);
}

}  // namespace model::objects
