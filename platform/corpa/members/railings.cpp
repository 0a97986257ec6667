/*
 * Decides from sections, slopes and distances whether bars form a railing, a ladder or a stair,
 * and how they meet there. Simple tests, such as IsRail for a slender tube and IsToeBoard for a
 * flat, feed the larger ones, which collect neighbours from a box around an end or a whole bar and
 * measure them one by one. For posts fixed to the side of a beam, SideAtFoot_c cuts the beam's
 * solid next to the post's foot. Nothing is stored between calls, so an answer reflects the model
 * as it stands.
 */
#include "corpa/members/railings.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "corpa/members/axes.h"
#include "corpa/members/stringers.h"
#include "corpa/members/trusses.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "geometry/current_system.h"
#include "geometry/segments.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double widestRail = 110, highestOfRailing = 1500;  // its posts

// A mitre closes between tubes that are equally wide in the plane of their corner. Others would stand open in each other.
bool fitInMitre(const PartAxes_s& a, const PartAxes_s& b) {
    constexpr double same = 1;
    // The width that counts lies in the plane of the corner and square to each bar. A 60 x 40 tube
    // with its 60 in that plane fits a 60 square one; turned on edge it offers 40, and a
    // difference of 20 is too much.
    const Vector_c normal = Normalised(Cross(a.frame.x, b.frame.x));
    const auto width = [&normal](const PartAxes_s& bar) {
        const Vector_c across = Cross(normal, bar.frame.x);
        const bool isAnyWay = std::abs(bar.height - bar.width) < same;  // round or square, however it is turned
        return isAnyWay ? bar.height : 2 * HalfDepth(bar, across);
    };
    return std::abs(width(a) - width(b)) < same;
}

bool liesOver(const Vector_c& end, const PartAxes_s& post) {
    // Measured square to the post's axis, which is taken as endless: the height of the end above
    // or below the head plays no part, and callers that need it must compare it themselves.
    const Vector_c off = end - post.frame.start;
    return geometry::Length(off - post.frame.x * Dot(off, post.frame.x)) <= post.width / 2;
}

// Where a rail ends over a post, does another one go on there? Pieces that were drawn a little too short may end apart, both over the post.
bool goesOnOverPost(int rail, const PartAxes_s& own, const Vector_c& end, int post, const PartAxes_s& column) {
    constexpr double touching = 20;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(std::max(touching, column.width));
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        PartAxes_s next;
        if (id == rail || id == post || !IsBarAt(id, end, next) || IsColumn(next)) return false;
        // There are two ways to go on: the next bar reaches the end itself, or it is a tube that
        // stops short over the same post, with less than the rail's own height between the two
        // ends.
        const Vector_c& there = EndNear(next, end);
        return Outside(end, next) < touching || (IsTube(id) && liesOver(there, column) && std::abs(there.z - end.z) < own.height);
    });
}

// A stair's rail and the edge beam along which it rises
bool passesBeside(const PartAxes_s& rail, const Vector_c& end, const PartAxes_s& beam) {
    constexpr double clear = 5, upright = 0.999, parallel = 0.05;
    const Vector_c across = Cross(rail.frame.x, beam.frame.x);
    // The common normal has to be nearly level, so that both bars lie in upright planes side by
    // side. Nearly parallel bars give no reliable normal and are refused.
    if (geometry::Length(across) < parallel || std::hypot(across.x, across.y) < upright * geometry::Length(across)) return false;
    const Vector_c normal = Normalised(across);
    return std::abs(Dot(end - beam.frame.start, normal)) > HalfDepth(rail, normal) + HalfDepth(beam, normal) + clear;
}

bool isSmallAngle(int id, const PartAxes_s& bar) {
    constexpr double widest = 60;
    return TypeOfProfile(id) == AngleProfile && std::max(bar.height, bar.width) <= widest;
}

// A low post that carries a floor is its leg. That on which a post of a railing stands meets it at its foot.
bool isLeg(int post, const PartAxes_s& column) {
    constexpr double ofFoot = 0.3, touching = 20, level = 0.2, least = 75;  // deeper than what is screwed or welded to a railing
    const auto& [high, low] = std::minmax(column.frame.start, column.frame.end, [](const auto& a, const auto& b) { return a.z > b.z; });
    // A post 1000 high is examined from 300 upwards, which leaves out the beam on which it stands.
    const Vector_c above = low + (high - low) * ofFoot;
    geometry::Extrema_c around;
    around.Add(above);
    around.Add(high);
    around.Grow(column.width);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        PartAxes_s beam;
        // Rails and flats may be fixed to a railing's post as well, so they don't make it a leg.
        if (id == post || !IsBar(id, beam) || std::abs(beam.frame.x.z) > level || IsRail(id, beam) || TypeOfProfile(id) == FlatProfile)
            return false;
        const double near = (std::max(beam.height, beam.width) + column.width) / 2 + touching;
        return beam.height >= least && geometry::DistanceOfSegments(above, high, beam.frame.start, beam.frame.end) <= near;
    });
}

// A knee rail ends half-way up its first and its last post, a diagonal at a node.
bool isBetweenPosts(int id, const PartAxes_s& own) {
    return std::ranges::all_of(std::array{own.frame.start, own.frame.end}, [&](const Vector_c& end) {
        constexpr double fromNode = 100;
        geometry::Extrema_c around;
        around.Add(end);
        around.Grow(own.height);
        return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int other) {
            PartAxes_s post;
            if (other == id || !IsBar(other, post) || !IsColumn(post) || Outside(end, post) > own.height / 2) return false;
            return std::min(Distance(end, post.frame.start), Distance(end, post.frame.end)) > fromNode;
        });
    });
}

}  // namespace

// Says nothing of direction: a slender upright passes as well, and callers add IsColumn where it
// matters.
bool IsRail(int id, const PartAxes_s& bar) { return IsTube(id) && std::max(bar.height, bar.width) < widestRail; }

bool IsOfRailing(int id, const PartAxes_s& bar, int post, const PartAxes_s& column) {
    const bool isLowPost = IsColumn(column) && IsRail(post, column) && Distance(column.frame.start, column.frame.end) < highestOfRailing;
    return isLowPost && !IsColumn(bar) && (IsRail(id, bar) || IsRod(id) || isSmallAngle(id, bar)) && !isLeg(post, column);
}

bool IsToeBoard(int id, const PartAxes_s& bar) {
    constexpr double highest = 200, level = 0.02;
    return TypeOfProfile(id) == FlatProfile && std::abs(bar.frame.x.z) < level && std::max(bar.height, bar.width) <= highest;
}

bool BelongsToRailing(int id) {
    constexpr double touching = 10, steep = 0.3;
    const Bar_c bar(id);
    const PartAxes_s& axes = bar.Chord();
    const auto isSlender = [](int part, const PartAxes_s& one) { return IsRail(part, one) || IsRod(part) || isSmallAngle(part, one); };
    const bool isBoard = bar && IsToeBoard(id, axes);
    if (!bar || !(isBoard || isSlender(id, axes))) return false;
    // An upright is judged by its own length and by what it carries. What follows is for rails and
    // boards, which need a post to hold them.
    if (IsColumn(axes)) return Distance(axes.frame.start, axes.frame.end) < highestOfRailing && !isLeg(id, axes);
    const std::vector<Vector_c> line = bar.Line();
    const double half = std::max(axes.height, axes.width) / 2;
    geometry::Extrema_c around = bar.Box();
    around.Grow(half + touching);
    bool isHeld = false;
    for (const int other : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s next;
        if (other == id || !IsBar(other, next) || !(IsColumn(next) || (IsTube(other) && std::abs(next.frame.x.z) > steep))) continue;
        const double near = half + std::max(next.height, next.width) / 2 + touching;
        const auto [foot, head] = std::minmax(next.frame.start, next.frame.end, [](const auto& a, const auto& b) { return a.z < b.z; });
        // Cuts the lowest part off the post for a rail, as a bar at its foot may be the one on
        // which it stands. A toe board lies right there, so for it the post counts from its foot.
        const Vector_c inset = Normalised(head - foot) * (isBoard ? 0 : 2 * near);
        const auto touches = [&](const Vector_c& from, const Vector_c& to) {
            for (size_t i = 1; i < line.size(); ++i)
                if (geometry::DistanceOfSegments(line[i - 1], line[i], from, to) < near) return true;
            return false;
        };
        // A slender low upright proves the bar. A steep tube that touches it, with its ends clear
        // of the bar's own ends, rules it out at once, even if a post has been found before; so
        // the loop can't stop at the first post.
        if (IsColumn(next))
            isHeld |= isSlender(other, next) && Distance(foot, head) < highestOfRailing && touches(foot + inset, head);
        else if (std::min(Distance(EndNear(next, line.front()), line.front()), Distance(EndNear(next, line.back()), line.back())) > near &&
                 touches(foot, head))
            return false;  // a diagonal
    }
    return isHeld;
}

bool CoversHead(int rail, const PartAxes_s& own, const Vector_c& end, int post, const PartAxes_s& column) {
    constexpr double rounding = 0.1, sunk = 5, nearlyAsWide = 1.08;
    const Vector_c aside = Cross(own.frame.x, column.frame.x);
    if (!IsTube(rail) || !IsTube(post) || !IsColumn(column) || geometry::Length(aside) < 0.5) return false;
    const Vector_c across = Normalised(aside);
    // The height of the post's head over the rail's axis. With a rail 40 high the head may lie
    // from 25 below the axis, 5 short of the underside, to just over 20 above it, the top of the
    // rail.
    const double above = std::max(column.frame.start.z, column.frame.end.z) - end.z, half = HalfDepth(own, {0, 0, 1}),
                 ofRail = HalfDepth(own, across), ofPost = HalfDepth(column, across);
    const bool isOfRailing = IsRail(rail, own) && IsRail(post, column) && Distance(column.frame.start, column.frame.end) < highestOfRailing;
    const bool isWider = ofRail > ofPost + rounding;  // it covers one that is flush with it, too
    // In a railing the post may be nearly 8 percent wider: a rail 40 wide covers one of 43, as
    // 21.6 is more than 21.5, but not one of 44.
    return (isWider || (isOfRailing && ofRail * nearlyAsWide > ofPost)) && above > -half - sunk && above < half + rounding;
}

bool IsHandRail(int id, const PartAxes_s& rail) {
    constexpr double touching = 5;
    const double half = std::max(rail.height, rail.width) / 2;
    geometry::Extrema_c around;
    around.Add(rail.frame.start);
    around.Add(rail.frame.end);
    around.Grow(half + touching);
    bool isOnPosts = false, isOnColumns = false;
    for (const int other : IsRail(id, rail) ? Model_i::Get()->ObjectsInBox(around) : Ids_t()) {
        PartAxes_s bar;
        if (other == id || !IsBar(other, bar)) continue;
        const double near = half + std::max(bar.height, bar.width) / 2 + touching;
        const bool isUpright = IsColumn(bar), isLow = Distance(bar.frame.start, bar.frame.end) < highestOfRailing;
        // Bars that aren't upright are compared with the rail less its ends, so another rail that
        // meets it at a corner doesn't count. The cut stops at half the length, where a short rail
        // shrinks to its middle.
        const Vector_c inset = rail.frame.x * (isUpright ? 0 : std::min(2 * near, Distance(rail.frame.start, rail.frame.end) / 2));
        if (geometry::DistanceOfSegments(rail.frame.start + inset, rail.frame.end - inset, bar.frame.start, bar.frame.end) > near) continue;
        if (!isUpright) return false;
        (isLow ? isOnPosts : isOnColumns) = true;
    }
    // With no neighbour at all it is still a hand rail. Tall columns alone speak against it,
    // unless a low post is found, too.
    return IsRail(id, rail) && (isOnPosts || !isOnColumns);
}

bool EndApart(int rail, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& next) {
    constexpr double touching = 10, inLine = 0.999;
    const Vector_c& there = EndNear(next, end);
    if (!IsRail(rail, own) || !IsRail(other, next) || std::abs(Dot(own.frame.x, next.frame.x)) < inLine) return false;
    if (Distance(end, there) <= touching) return false;
    geometry::Extrema_c around;
    around.Add(end);
    around.Add(there);
    around.Grow(own.height);
    // One post under both ends bridges the gap, as the pieces then meet over it; a post under just
    // one of them doesn't.
    return std::ranges::none_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        PartAxes_s post;
        return id != rail && id != other && IsBar(id, post) && IsColumn(post) && liesOver(end, post) && liesOver(there, post);
    });
}

bool EndsBefore(int rail, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& axes) {
    constexpr double touching = 20, farthest = 500,  // from the last post
        steep = 0.5;                                 // a rafter, before which it ends free as before a column
    if (!IsRail(rail, own) || IsColumn(own)) return false;
    const bool isApart = Outside(end, axes) > touching;
    // What lies ahead decides what counts as ending before it: for a column distance is enough,
    // another member must be a sloping rafter or be passed at its side, and a rail is measured
    // lengthwise.
    if (IsColumn(axes)) {
        if (!isApart) return false;
    } else if (!IsRail(other, axes)) {
        const bool isBeforeRafter = isApart && !IsTube(other) && std::abs(axes.frame.x.z) > steep;
        if (!isBeforeRafter && !passesBeside(own, end, axes)) return false;
    } else {  // a rail may lie on it, or under it
        // Only the gap in the direction in which the rail points counts. If the other rail's axis
        // is 50 ahead and its half depth is 20, 30 remain and the rail ends before it; at 35 ahead
        // 15 remain, and it doesn't.
        const Vector_c outward = Distance(end, own.frame.end) < Distance(end, own.frame.start) ? own.frame.x : -own.frame.x,
                       nearest = axes.frame.start + axes.frame.x * std::clamp(Dot(end - axes.frame.start, axes.frame.x), 0.0,
                                                                              Distance(axes.frame.start, axes.frame.end));
        if (Dot(nearest - end, outward) - HalfDepth(axes, outward) <= touching) return false;
    }
    geometry::Extrema_c around;
    around.Add(own.frame.start);
    around.Add(own.frame.end);
    around.Grow(own.height);
    int posts = 0;
    bool isHeld = false;
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s post;
        if (id == rail || id == other || !IsBar(id, post) || !IsColumn(post) || !IsRail(id, post)) continue;
        const double near = (own.height + post.height) / 2 + touching;
        const bool isLow = Distance(post.frame.start, post.frame.end) < highestOfRailing;
        if (!isLow || geometry::DistanceOfSegments(own.frame.start, own.frame.end, post.frame.start, post.frame.end) > near) continue;
        ++posts;
        // Taken in plan along the rail, so the height of the post's foot doesn't enter. One post
        // within this reach holds the free end; a second one, anywhere along the rail, is needed
        // as well.
        isHeld |= std::abs(Dot(post.frame.start - end, Normalised({own.frame.x.x, own.frame.x.y, 0}))) < farthest;
    }
    return isHeld && posts > 1;
}

bool IsRailOfLadder(int id, const PartAxes_s& rail) {
    constexpr double widest = 700, touching = 5, level = 0.02;
    constexpr int fewestRungs = 3;
    geometry::Extrema_c around;
    around.Add(rail.frame.start);
    around.Add(rail.frame.end);
    around.Grow(rail.width);
    int rungs = 0;
    for (const int other : IsColumn(rail) && IsRail(id, rail) ? Model_i::Get()->ObjectsInBox(around) : Ids_t()) {
        PartAxes_s rung;
        if (other == id || !(IsTube(other) || IsRod(other)) || !IsBar(other, rung) || std::abs(rung.frame.x.z) > level) continue;
        const bool isShort = Distance(rung.frame.start, rung.frame.end) < widest;
        rungs += isShort && std::min(Outside(rung.frame.start, rail), Outside(rung.frame.end, rail)) < touching;
    }
    return rungs >= fewestRungs;
}

int ChordAlong(int rail, const PartAxes_s& own) {
    constexpr double farthest = 2000, past = 500, parallel = 0.99;
    geometry::Extrema_c around;
    around.Add(own.frame.start);
    around.Add(own.frame.end);
    around.Grow(farthest);
    // Compared from left to right: a chord that goes along the whole rail beats a nearer one that
    // doesn't, then the nearest wins, then the lower number. A last field of 0 means that none has
    // been found.
    std::tuple<bool, double, int> best{true, 0, 0};
    for (const int other : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s chord;
        if (other == rail || !IsTube(other) || !IsBar(other, chord) || std::abs(Dot(chord.frame.x, own.frame.x)) < parallel) continue;
        const Vector_c &x = chord.frame.x, off = own.frame.start - chord.frame.start;
        const auto [low, high] = std::minmax({Dot(off, x), Dot(own.frame.end - chord.frame.start, x)});
        const double length = Distance(chord.frame.start, chord.frame.end), beside = geometry::Length(off - x * Dot(off, x));
        if (high < past || low > length - past || beside > farthest || IsHandRail(other, chord)) continue;
        // Positions run along the chord from its start. On one 6000 long, a rail from -800 to 4000
        // overlaps it by enough but sticks out by more than 500, so this chord is only a second
        // choice and gives -1 if nothing better turns up.
        const std::tuple one(low < -past || high > length + past, beside, other);
        if (!std::get<2>(best) || one < best) best = one;
    }
    return std::get<2>(best) && std::get<0>(best) ? -1 : std::get<2>(best);
}

bool IsOverPost(const Vector_c& end, const PartAxes_s& rail) {
    constexpr double near = 10;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(std::max(rail.height, rail.width) / 2 + near);
    return !IsColumn(rail) && std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        PartAxes_s post;
        if (!IsBar(id, post) || !IsRail(id, post) || !IsColumn(post)) return false;
        const Vector_c off = end - post.frame.start, beside = off - post.frame.x * Dot(off, post.frame.x);
        // The head has to be lower than the end: a post that goes on past the rail isn't under it.
        return geometry::Length(beside) < post.width / 2 && std::max(post.frame.start.z, post.frame.end.z) < end.z;
    });
}

bool IsCornerOfRailing(int id, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& next, const Ids_t& around) {
    constexpr double drawnThere = 10, near = 20, sharpest = 100 * M_PI / 180;
    const auto away = [&end](const PartAxes_s& bar) {
        return Distance(bar.frame.start, end) < Distance(bar.frame.end, end) ? bar.frame.x : -bar.frame.x;
    };
    if (!IsRail(id, own) || !IsRail(other, next) || IsColumn(own) || IsColumn(next) || !fitInMitre(own, next)) return false;
    const Vector_c& there = EndNear(next, end);
    // Ends that both stop short of the other rail get a tolerance of the rail's height instead of
    // 10.
    const bool endBoth = Outside(end, next) > 0 && Outside(there, own) > 0;  // before the corner, where they were drawn too short
    // Compares the turn from one rail into the next: straight on is 0 degrees, a square corner 90,
    // and more than 100, where the second would fold back along the first, is refused.
    if (Distance(there, end) > (endBoth ? own.height : drawnThere) || -Dot(away(own), away(next)) < std::cos(sharpest)) return false;
    // A third member at the corner rules the mitre out, except a post that the rail covers from
    // above.
    return std::ranges::none_of(around, [&](int third) {
        PartAxes_s bar;
        return third != id && third != other && IsBarAt(third, end, bar) && Outside(end, bar) < near &&
               !CoversHead(id, own, end, third, bar);
    });
}

bool RunsPast(const PartAxes_s& rail, const Vector_c& end, const PartAxes_s& column) {
    constexpr double clear = 5;
    const Vector_c across = Cross(rail.frame.x, column.frame.x);
    // Sine of the angle: under 30 degrees the bars are too nearly parallel to pass each other at a
    // side.
    if (geometry::Length(across) < 0.5) return false;
    const Vector_c normal = Normalised(across);
    return std::abs(Dot(end - column.frame.start, normal)) > HalfDepth(rail, normal) + HalfDepth(column, normal) + clear;
}

static bool areLandingAndFlight(const PartAxes_s& a, const PartAxes_s& b) {
    constexpr double level = 0.02, flattest = 20 * M_PI / 180, steepest = 50 * M_PI / 180;
    // Sorted by slope, so either argument may be the landing.
    const auto [landing, flight] = std::minmax({std::abs(a.frame.x.z), std::abs(b.frame.x.z)});
    return landing < level && flight > std::sin(flattest) && flight < std::sin(steepest);
}

bool IsKneeOfStringer(int one, const PartAxes_s& a, int other, const PartAxes_s& b) {
    return TypeOfProfile(one) == ChannelProfile && TypeOfProfile(other) == ChannelProfile && areLandingAndFlight(a, b);
}

OnStringer_e StandsOnStringer(int post, int beam) {
    constexpr double near = 20;
    PartAxes_s own, axes;
    if (!IsBar(post, own) || !IsBar(beam, axes) || !IsColumn(own) || !IsRail(post, own) || IsRail(beam, axes)) return NOT_ON_STRINGER;
    const Vector_c& foot = own.frame.start.z < own.frame.end.z ? own.frame.start : own.frame.end;
    OnStringer_e where = NOT_ON_STRINGER;
    for (const Vector_c& end : {axes.a, axes.b}) {  // of the lines, as sections that slope end beside each other
        geometry::Extrema_c around;
        around.Add(end);
        around.Grow(near);
        const auto isFlight = [&](int id) {
            PartAxes_s next;
            return id != beam && IsBar(id, next) && std::min(Distance(next.a, end), Distance(next.b, end)) < near &&
                   (IsTube(beam) ? IsTube(id) && areLandingAndFlight(axes, next) : IsKneeOfStringer(beam, axes, id, next));
        };
        if (!std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), isFlight)) continue;
        // Beside the end in plan the post is on the knee, else on the landing. std::max lets a
        // knee at one end outweigh a landing at the other, which relies on the order of the
        // enumerators.
        const bool isThere = std::hypot(foot.x - end.x, foot.y - end.y) < std::max(own.height, own.width) / 2 + axes.width / 2;
        where = std::max(where, isThere ? ON_KNEE : ON_LANDING);
    }
    // Away from such ends the beam itself must carry steps. A post that touches the side of this
    // beam stands beside it, not on it.
    const bool isOnFlight = where == NOT_ON_STRINGER && !IsTube(beam) && BelongsToRailing(post) && CarriesSteps(beam, axes);
    return isOnFlight && BeamBesideFoot(post, own) != beam ? ON_FLIGHT : where;
}

namespace {

class SideAtFoot_c {  // of a beam, at the foot of a post that stands beside it
public:
    SideAtFoot_c(const PartAxes_s& post, int id, const PartAxes_s& beam)
        : foot(footOf(post)), id(id), half(std::max(post.height, post.width) / 2) {
        const Vector_c& x = beam.frame.x;
        const Vector_c along = Normalised({x.x, x.y, 0}), aside{-along.y, along.x, 0}, off = foot - beam.frame.start;
        // The beam must not be plumb, as this divides by its run in plan. Along a plumb line a
        // sloping beam is deeper than square to its axis: with a rise of 0.75, a half depth of 80
        // measured in height becomes 80 * 1.5625 = 125.
        const double rise = x.z / std::hypot(x.x, x.y), halfDepth = HalfDepth(beam, {0, 0, 1}) * (1 + rise * rise);
        top = beam.frame.start.z + Dot(off, along) * rise + halfDepth;
        bottom = top - 2 * halfDepth;
        way = aside * (Dot(off, aside) > 0 ? -half - root : half + root);
    }
    static const Vector_c& footOf(const PartAxes_s& post) {
        return post.frame.start.z < post.frame.end.z ? post.frame.start : post.frame.end;
    }

    bool IsWallAt(double height) const {  // which the post touches
        // Cuts the beam along a level line from the post's axis and looks for a face where the
        // post's own face is: for a post 40 wide, between 17 and 23 from the axis.
        const Vector_c place{foot.x, foot.y, height};
        std::vector<Vector_c> met;
        Model_i::Get()->IntersectLine(id, place, place + way, met);
        return std::ranges::any_of(met, [&](const Vector_c& p) {
            const double away = Dot(p - place, way) / (half + root);
            return away > half - root && away < half + root;
        });
    }
    double Touched() const {  // of its depth
        constexpr double step = 2;
        double touched = 0;
        for (double height = std::max(foot.z, bottom) + step / 2; height < top; height += step) touched += IsWallAt(height) ? step : 0;
        return touched;
    }

    static constexpr double root = 3;
    const Vector_c foot;
    double top = 0, bottom = 0;

private:
    const int id;
    const double half;
    Vector_c way;
};

}  // namespace

int BeamBesideFoot(int post, const PartAxes_s& own) {
    constexpr double leastLap = 30, steepest = 0.8, inFlange = 3;
    if (!IsColumn(own) || !IsRail(post, own) || !BelongsToRailing(post)) return 0;
    const geometry::SystemScope global{geoTransformation_t()};
    geometry::Extrema_c around;
    around.Add(SideAtFoot_c::footOf(own));
    around.Grow(std::max(own.height, own.width) / 2 + SideAtFoot_c::root);
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s beam;
        if (id == post || !IsBar(id, beam) || std::abs(beam.frame.x.z) > steepest || IsRail(id, beam) || IsToeBoard(id, beam)) continue;
        const SideAtFoot_c side(own, id, beam);
        const double lap = side.top - side.foot.z, depth = side.top - side.bottom;
        // Beside a beam 200 deep the foot may stand from 30 to 230 below its top. Higher up it
        // barely laps the beam; lower down the post runs on past it.
        if (lap < leastLap || lap > depth + leastLap) continue;
        // The tips of its flanges may be all that it touches.
        if (side.IsWallAt(side.foot.z + std::min(lap, depth) / 2) || side.IsWallAt(side.top - inFlange) ||
            (side.foot.z < side.bottom && side.IsWallAt(side.bottom + inFlange)))
            return id;
    }
    return 0;
}

bool TouchesEdgesAlone(int post, int beam) {
    PartAxes_s own, axes;
    if (!IsBar(post, own) || !IsBar(beam, axes) || BeamBesideFoot(post, own) != beam) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    // A post 40 wide has to meet a wall over at least 20 of the beam's depth; less means that it
    // touches the edges alone.
    return SideAtFoot_c(own, beam, axes).Touched() < std::max(own.height, own.width) / 2;
}

bool IsBeyondOwnCorner(int id, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& main, const Ids_t& around) {
    constexpr double touching = 5;
    // The end is clear of the main member but lies at another tube, whose own near end is clear of
    // it as well and holds this one: the corner of a frame that stands off.
    return IsTube(id) && Outside(end, main) > touching && std::ranges::any_of(around, [&](int stile) {
               PartAxes_s bar;
               if (stile == id || stile == other || !IsTube(stile) || !IsBar(stile, bar) || Outside(end, bar) > touching) return false;
               const Vector_c& corner = EndNear(bar, end);
               return Outside(corner, main) > std::max(bar.height, bar.width) / 2 + touching && HoldsEnd(id, own, stile, bar, corner);
           });
}

bool MayHoldPost(int beam, const PartAxes_s& axes, int post, const PartAxes_s& own, const Vector_c& end) {
    constexpr double leastOfPost = 0.8;
    if (!IsTube(beam) || IsTube(post)) return true;
    const bool liesOnIt = end.z > (own.frame.start.z + own.frame.end.z) / 2;
    const Vector_c& endOfBeam = EndNear(axes, end);
    const bool goesOn = liesOnIt && liesOver(endOfBeam, own) && goesOnOverPost(beam, axes, endOfBeam, post, own);
    // How far from the beam's ends the post must keep. With HalfCovered giving 50 on a beam 3000
    // long, a post that stands on it must lie between 50 and 2950. For one under the beam -1 to
    // 3001 will do, and -50 to 3050 where another piece goes on over the post.
    const double along = Dot(end - axes.frame.start, axes.frame.x),
                 half = goesOn     ? -HalfCovered(axes, own)
                        : liesOnIt ? -1
                                   : HalfCovered(axes, own),
                 width = std::abs(axes.frame.y.z) > std::abs(axes.frame.z.z) ? axes.width : axes.height,
                 across = std::abs(Dot(own.frame.y, axes.frame.x)) > 0.7 ? own.width : own.height;
    // A post under the beam may be of any width. One that stands on it needs a beam at least 0.8
    // as wide: 64 for a post of 80.
    return (liesOnIt || width >= leastOfPost * across) && along > half && along < Distance(axes.frame.start, axes.frame.end) - half;
}

std::vector<std::pair<int, Vector_c>> PostsPassed(int id, const PartAxes_s& own) {
    constexpr double inOneLine = 5, most = 0.8;
    std::vector<std::pair<int, Vector_c>> posts, tooNarrow;  // the latter to tell so
    geometry::Extrema_c around;
    around.Add(own.frame.start);
    around.Add(own.frame.end);
    for (const int other : (IsRail(id, own) || IsRod(id)) && !IsColumn(own) ? Model_i::Get()->ObjectsInBox(around) : Ids_t()) {
        PartAxes_s post;
        if (other == id || !IsBar(other, post) || !IsOfRailing(id, own, other, post)) continue;
        const double size = std::max(post.height, post.width);
        // Asked from both sides, since the two axes may pass each other: only if the points lie
        // within 5 does the rail run through the post and not beside it.
        const std::optional<Vector_c> at = CrossingOf(own, post, size), there = CrossingOf(post, own, size);
        if (!at || !there || Distance(*at, *there) > inOneLine) continue;
        // A rail of 40 goes through a post of 50; one of 41 doesn't and is kept apart.
        const bool isWider = std::max(own.height, own.width) <= most * std::min(post.height, post.width);
        (isWider ? posts : tooNarrow).emplace_back(other, *at);
    }
    const bool isDiagonal = tooNarrow.size() == 1 && !isBetweenPosts(id, own);  // which crosses one post of its truss
    // The narrow ones are added after the others, so the result isn't sorted along the rail.
    if (!isDiagonal) posts.insert(posts.end(), tooNarrow.begin(), tooNarrow.end());
    return posts;
}

OverPost_e EndsOverPost(int rail, int post) {
    constexpr double steepest = 0.8;
    PartAxes_s own, column;
    if (!IsTube(rail) || !IsTube(post) || !IsBar(rail, own) || !IsBar(post, column) || !IsColumn(column)) return NOT_OVER_POST;
    // The column's end nearest to the rail's start is found first, and then the rail's end nearest
    // to that, so the caller need not say which end is meant.
    const Vector_c& end = EndNear(own, EndNear(column, own.frame.start));
    if (std::abs(own.frame.x.z) > steepest || !liesOver(end, column)) return NOT_OVER_POST;
    return goesOnOverPost(rail, own, end, post, column) ? GOES_ON_OVER_POST : OVER_LAST_POST;
}

}  // namespace model::objects
