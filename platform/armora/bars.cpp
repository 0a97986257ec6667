/*
 * Turns requests for reinforcement into bent bars, kept as sharp-cornered axes with an inner
 * radius for each corner, and checks and measures such bars. The group functions find how long the
 * range is, let Distribute choose places in it, carry or blend the section to each place and hand
 * its corners to MakeBar, which adds the hooks. A spiral strings the corners of its turns into a
 * single bar instead. No state is kept between calls. A request that does not fit gives an empty
 * list, but MakeBar does not judge its result: that takes a call of Check.
 */
#include "armora/bars.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "geometry/corner_chamfer.h"
#include "geometry/polygons.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

namespace reinforcement {

using geometry::Cross;
using geometry::Distance;
using geometry::Dot;
using geometry::Normalised;

namespace {

constexpr double pi = std::numbers::pi;
// Lengths up to this count as nothing, and a sum may miss its limit by as much.
constexpr double tolerance = 0.01;

// Needs a point on both sides, so corner runs from 1 to the last but one. 0 is straight on, pi is
// straight back. The clamp is there because rounding can push the product of two unit vectors just
// past 1, where acos gives NaN.
double turnAt(const Bar_s& bar, size_t corner) {  // change of direction
    const Vector_c in = Normalised(bar.points[corner] - bar.points[corner - 1]),
                   out = Normalised(bar.points[corner + 1] - bar.points[corner]);
    return std::acos(std::clamp(Dot(in, out), -1.0, 1.0));
}

// Radii are stored for the inner face, so half the diameter is added to get to the axis. The first
// radius belongs to corner 1, and the last one repeats when there are too few.
double axisRadius(const Bar_s& bar, size_t corner) {
    if (bar.radii.empty()) return bar.diameter / 2;
    return bar.radii[std::min(corner - 1, bar.radii.size() - 1)] + bar.diameter / 2;
}

// A right angle with an axis radius of 30 takes 30 * tan(45 degrees) = 30 from both legs. A bar
// that turns straight back has no finite tangent; the huge value makes Check refuse it.
double tangentAt(const Bar_s& bar, size_t corner) {  // what the bend takes of each leg
    const double turn = turnAt(bar, corner);
    return turn > pi - 1e-6 ? 1e30 : axisRadius(bar, corner) * std::tan(turn / 2);
}

// The hook at the front of a bar: the bend reaches as far as the bar would without it.
void addHook(std::vector<Vector_c>& points, std::vector<double>& radii, double diameter, const Hook_s& hook) {
    if (!hook.shape || points.size() < 2 || std::fabs(hook.angle) < 0.1) return;
    const Vector_c out = Normalised(points[0] - points[1]);
    Vector_c side;  // to which the hook turns: as the next bend does, else upwards
    if (points.size() > 2) side = points[2] - points[1];
    // Only the part square to the bar's end counts. If the next leg runs straight on, nothing is
    // left of it and the hook's own side is used; if that is missing or runs along the bar, z is,
    // or x for an upright bar.
    side = side - out * Dot(side, out);
    if (geometry::Length(side) < tolerance) side = hook.side;
    if (geometry::Length(Cross(side, out)) < tolerance) side = std::fabs(out.z) < 0.99 ? Vector_c{0, 0, 1} : Vector_c{1, 0, 0};
    side = Normalised(side - out * Dot(side, out));
    if (hook.angle < 0) side = -side;

    const double angle = std::min(std::fabs(hook.angle), 180.0) * pi / 180, radius = hook.radius + diameter / 2;
    // The bar's outward direction after it has turned by this angle towards the side.
    const auto direction = [&](double turned) { return out * std::cos(turned) + side * std::sin(turned); };
    std::vector<Vector_c> corners;
    if (angle <= pi / 2 + 1e-9) {
        corners = {points[0]};
    } else if (angle < 0.8 * pi) {
        // The corner moves out so that the arc begins one radius before the old end and just
        // touches it at its farthest. For 135 degrees and an axis radius of 30 the corner lies 30
        // * (2.414 - 1) = 42.4 beyond the old end.
        corners = {points[0] + out * (radius * (std::tan(angle / 2) - 1))};
    } else {  // in two bends, for their corner would be far away or nowhere
        // Each bend makes half the turn, and their corners are two tangents apart, so that the
        // arcs join without a straight piece. For 180 degrees leg equals radius: the first corner
        // is the old end, the second lies two radii to the side.
        const double leg = radius * std::tan(angle / 4);
        const Vector_c first = points[0] + out * (leg - radius);
        corners = {first, first + direction(angle / 2) * (2 * leg)};
    }
    // The tip is set beyond the last tangent, so that hook.length stays straight behind the bend.
    // The old end point becomes a corner, which is why as many radii are added as there are hook
    // corners.
    const double tangent = radius * std::tan(angle / 2 / double(corners.size()));
    points[0] = corners[0];
    if (corners.size() > 1) points.insert(points.begin(), corners[1]);
    points.insert(points.begin(), points[0] + direction(angle) * (tangent + hook.length));
    radii.insert(radii.begin(), corners.size(), hook.radius);
}

// Points and directions of an arc through three points.
struct Arc_s {
    Vector_c centre, axis;
    double radius = 0, turn = 0;  // from the first point over the second to the third
};
// Finds the centre of the circle through the three points. False when they coincide or lie in a
// line, as there is no such circle then. The axis follows from the order of the points, so that
// the way from a over b to c is a positive turn about it.
bool arcThrough(const Vector_c& a, const Vector_c& b, const Vector_c& c, Arc_s& arc) {
    const Vector_c u = b - a, v = c - a, normal = Cross(u, v);
    const double square = Dot(normal, normal);
    if (square < 1e-6) return false;
    arc.centre = a + (Cross(normal, u) * Dot(v, v) + Cross(v, normal) * Dot(u, u)) / (2 * square);
    arc.axis = Normalised(normal);
    arc.radius = Distance(a, arc.centre);
    // x and y are equally long and square to each other, so atan2 gives the angle of c directly.
    // It answers between -pi and pi: an arc of 270 degrees comes out as -90 and gets a full turn
    // added.
    const Vector_c x = a - arc.centre, y = Cross(arc.axis, x), end = c - arc.centre;
    arc.turn = std::atan2(Dot(end, y), Dot(end, x));
    if (arc.turn <= 0) arc.turn += 2 * pi;
    return true;
}

// A list of spacings that fills the range between the covers keeps its last bar: the outer ones then lie half in the covers.
double beyondRange(const GroupRequest_s& request, double used) {
    if (request.spacing.method != Spacing_s::ByList) return 0;
    const double excess = std::accumulate(request.spacing.list.begin(), request.spacing.list.end(), 0.0) - used;
    return excess > tolerance && excess <= request.diameter + tolerance ? excess / 2 : 0;
}

std::vector<Bar_s> around(const GroupRequest_s& request, const Arc_s& arc, double turn, bool closed) {
    std::vector<Bar_s> bars;
    if (request.sections.size() != 1) return bars;
    // Spacings are measured along the arc at the radius of its three points, not at that of the
    // section.
    const double length = turn * arc.radius, free = request.startOffset + request.endOffset;
    const double beyond = beyondRange(request, length - free);
    std::vector<double> places = Distribute(request.spacing, length - free + 2 * beyond);
    if (closed && places.size() > 1 && free < tolerance) places.pop_back();  // the last one would be the first
    for (const double place : places) {
        const double angle = (place + request.startOffset - beyond) / arc.radius, c = std::cos(angle), s = std::sin(angle);
        std::vector<Vector_c> points;
        for (const Vector_c& p : request.sections[0]) {
            // Turns the point about the arc's axis through its centre (Rodrigues' formula). With a
            // radius of 1000, a place at 500 is a turn of 0.5 radians.
            const Vector_c r = p - arc.centre;
            points.push_back(arc.centre + r * c + Cross(arc.axis, r) * s + arc.axis * (Dot(arc.axis, r) * (1 - c)));
        }
        bars.push_back(MakeBar(points, request.radii, request.diameter, request.startHook, request.endHook));
    }
    return bars;
}

// The corners of a bar that goes once around a section for each space between the places, and how far along the way each is.
std::vector<std::pair<size_t, double>> spiral(const std::vector<Vector_c>& section, std::vector<double> places, double length) {
    if (places.size() < 2) places = {0, length};
    // An open section gets a leg from its last point back to its first; a closed one has that
    // already, and its repeated point is not counted.
    const size_t legs = section.size() - (Distance(section.front(), section.back()) < tolerance);  // of a turn
    std::vector<double> gone{0};                                                                   // at each corner of it
    for (size_t i = 1; i <= legs; ++i) gone.push_back(gone.back() + Distance(section[i - 1], section[i % legs]));
    const Vector_c out = Normalised(section[1] - section[0]), back = Normalised(section[0] - section[legs - 1]);
    // Where the section runs straight through its first point, that point is left out between
    // turns, so that it does not become a corner without a bend. The very last one stays, as the
    // bar ends there.
    const bool beginsAtCorner = Dot(out, back) < 1 - 1e-6;  // not that of a circle, between two of its bends
    std::vector<std::pair<size_t, double>> corners{{0, places[0]}};
    // Progress along the range follows the way gone around the section. A square with sides of 300
    // and a space of 100 puts its corners at 0, 25, 50, 75 and 100.
    for (size_t turn = 1; turn < places.size(); ++turn)
        for (size_t i = 1; i <= legs; ++i)
            if (i < legs || beginsAtCorner || turn + 1 == places.size())
                corners.emplace_back(i % legs, places[turn - 1] + (places[turn] - places[turn - 1]) * gone[i] / gone[legs]);
    return corners;
}

Vector_c middle(const std::vector<Vector_c>& points) {
    Vector_c sum;
    for (const Vector_c& p : points) sum += p;
    return sum / double(points.size());
}

double apart(const std::vector<Vector_c>& a, const std::vector<Vector_c>& b) {  // where they are nearest to each other
    double nearest = Distance(a[0], b[0]);
    for (size_t i = 1; i < a.size(); ++i)
        for (size_t j = 1; j < b.size(); ++j) nearest = std::min(nearest, geometry::DistanceOfSegments(a[i - 1], a[i], b[j - 1], b[j]));
    return nearest;
}

// Square to the bars: where they get longer, their middles lie farther apart than they themselves.
double between(const std::vector<Vector_c>& a, const std::vector<Vector_c>& b) {
    const Vector_c way = middle(b) - middle(a), along = Normalised(a.back() - a.front());
    Vector_c normal;
    for (size_t i = 2; i < a.size(); ++i) normal += Cross(a[i - 1] - a[0], a[i] - a[0]);
    const double square =
        geometry::Length(normal) > 1 ? std::abs(Dot(way, Normalised(normal))) : geometry::Length(way - along * Dot(way, along));
    constexpr double nearlyFlat = 0.1;
    const bool lieInOnePlane = square <= std::max(tolerance, nearlyFlat * apart(a, b));  // as a fan, or the long bars of a curved ramp
    return lieInOnePlane ? geometry::Length(way) : square;
}

// How far along the group each of its sections stands.
std::vector<double> waysTo(const std::vector<std::vector<Vector_c>>& sections) {
    std::vector<double> gone{0};
    for (size_t i = 1; i < sections.size(); ++i) gone.push_back(gone.back() + between(sections[i - 1], sections[i]));
    return gone;
}

}  // namespace

// Negative when the offsets take more than there is; MakeGroup then makes nothing.
double RangeOf(const GroupRequest_s& request) {
    const double length = request.sections.size() > 1 ? waysTo(request.sections).back() : Distance(request.start, request.end);
    return length - request.startOffset - request.endOffset;
}

Bar_s MakeBar(std::span<const Vector_c> given, std::span<const double> radii, double diameter, const Hook_s& start, const Hook_s& end) {
    Bar_s bar;
    bar.diameter = diameter;
    bar.points.assign(given.begin(), given.end());
    // Filled up to one radius for each inner corner, with the last one repeated, so that the radii
    // of the hooks can be put before and behind them.
    for (size_t i = 0; i + 2 < given.size(); ++i) bar.radii.push_back(radii.empty() ? 0 : radii[std::min(i, radii.size() - 1)]);
    std::vector<Vector_c> ends(given.begin(), given.end());  // each hook looks at the bar without the other one
    std::vector<double> none;
    std::ranges::reverse(ends);
    const size_t before = ends.size();
    // addHook knows only the front, so the end hook is made on a reversed copy, with a list of
    // radii that receives just its own.
    addHook(ends, none, diameter, end);
    addHook(bar.points, bar.radii, diameter, start);
    if (ends.size() > before) {
        bar.points.pop_back();
        // The old end point has gone, for the hook's first corner replaces it. The new points are
        // taken from that corner back to the tip, which undoes the reversal.
        for (size_t i = ends.size() - before + 1; i-- > 0;) bar.points.push_back(ends[i]);
        bar.radii.insert(bar.radii.end(), none.begin(), none.end());
    }
    return bar;
}

// The first problem found is told, and coinciding points come before the legs because a leg
// without length has no direction to measure a turn from. A leg must hold the tangents of the
// bends at both ends: 50 is too short between two right angles with an axis radius of 30, which
// need 60.
Problem_e Check(const Bar_s& bar) {
    if (bar.points.size() < 2) return TooFewPoints;
    for (size_t i = 1; i < bar.points.size(); ++i)
        if (!(Distance(bar.points[i - 1], bar.points[i]) > tolerance)) return PointsCoincide;
    for (size_t i = 1; i < bar.points.size(); ++i) {
        const double before = i > 1 ? tangentAt(bar, i - 1) : 0, behind = i + 1 < bar.points.size() ? tangentAt(bar, i) : 0;
        if (before + behind > Distance(bar.points[i - 1], bar.points[i]) + tolerance) return LegTooShort;
    }
    return BarFine;
}

std::vector<Vector_c> CentreLine(const Bar_s& bar, double chordError) {
    std::vector<geometry::Corner_s> corners;
    for (size_t i = 0; i < bar.points.size(); ++i) {
        const bool bend = i > 0 && i + 1 < bar.points.size();
        corners.push_back(
            {bar.points[i], bend ? int(geometry::CornerRounding) : int(geometry::CornerSharp), bend ? axisRadius(bar, i) : 0, 0});
    }
    std::vector<Vector_c> line;
    for (const geometry::ChamferedPoint_s& p : geometry::ApplyChamfers(corners, false, chordError)) line.push_back(p.p);
    return line;
}

// Adds up the sharp legs, then replaces the two tangents at each bend by the arc. A right angle
// with an axis radius of 30 changes the sum by 30 * (1.571 - 2) = -12.9. A turn straight back is
// left out, as its tangent is infinite.
double Length(const Bar_s& bar) {
    double length = 0;
    for (size_t i = 1; i < bar.points.size(); ++i) length += Distance(bar.points[i - 1], bar.points[i]);
    for (size_t i = 1; i + 1 < bar.points.size(); ++i) {
        const double turn = turnAt(bar, i);
        if (turn < pi - 1e-6) length += axisRadius(bar, i) * (turn - 2 * std::tan(turn / 2));
    }
    return length;
}

geometry::Extrema_c Box(const Bar_s& bar) {
    geometry::Extrema_c box;
    for (const Vector_c& p : CentreLine(bar, 0.1)) box.Add(p);
    box.Grow(bar.diameter / 2);
    return box;
}

// The places rise from 0, except that a single bar asked for by number stands in the middle. A
// length of nothing, less or NaN gives one place at 0.
std::vector<double> Distribute(const Spacing_s& spacing, double length) {
    constexpr int most = 10000;
    if (!(length > tolerance)) return {0};
    std::vector<double> places{0};
    const auto equal = [&](int spaces) {
        // Multiplied anew for each place instead of added up, so that the last one is exactly the
        // length.
        for (int i = 1; i <= spaces; ++i) places.push_back(length * i / spaces);
    };
    if (spacing.method == Spacing_s::ByNumber) {
        if (spacing.number == 1) return {length / 2};
        equal(std::clamp(spacing.number, 2, most) - 1);
        return places;
    }
    if (spacing.method == Spacing_s::ByList) {
        for (const double distance : spacing.list) {
            if (!(distance > 0) || places.back() + distance > length + tolerance || int(places.size()) == most) break;
            places.push_back(places.back() + distance);
        }
        return places;
    }
    // Raising a tiny spacing keeps the number of places within the limit, even with two rest
    // spaces added.
    const double step = std::max(spacing.spacing, length / (most - 2));
    if (!(spacing.spacing > 0)) return {0, length};
    if (spacing.method == Spacing_s::TargetSpacing) {
        // Rounded up, so that no space is wider than asked, but for the tolerance: 1000 at 300
        // gives four spaces of 250.
        equal(std::max(1, int(std::ceil((length - tolerance) / step))));
        return places;
    }
    // For 1000 at 300 there are three whole spaces and a rest of 100. At the start that gives 0,
    // 100, 400, 700, 1000; in the middle 0, 300, 400, 700, 1000; halved 0, 50, 350, 650, 950,
    // 1000.
    const int whole = int(std::floor((length + tolerance) / step));  // spaces of the exact size
    const double rest = std::max(0.0, length - whole * step);
    std::vector<double> spaces(size_t(whole), step);
    if (rest > tolerance) {
        if (spacing.method == Spacing_s::ExactRestAtStart) spaces.insert(spaces.begin(), rest);
        if (spacing.method == Spacing_s::ExactRestAtEnd) spaces.push_back(rest);
        if (spacing.method == Spacing_s::ExactRestInMiddle) spaces.insert(spaces.begin() + whole / 2, rest);
        if (spacing.method == Spacing_s::ExactRestHalved) {
            spaces.insert(spaces.begin(), rest / 2);
            spaces.push_back(rest / 2);
        }
    }
    for (const double space : spaces) places.push_back(places.back() + space);
    // Takes up rounding and a rest too small for a space of its own.
    places.back() = length;
    return places;
}

std::vector<Bar_s> MakeGroup(const GroupRequest_s& request) {
    const auto& sections = request.sections;
    const size_t wanted = request.type == 0                        ? 1
                          : request.type == 1 || request.type == 5 ? 2
                          : request.type == 2 || request.type == 3 ? 3
                                                                   : 2;
    // This also makes sure that there is a first section before it is looked at below. Corners are
    // blended pairwise, hence the same number in each section.
    const bool fits =
        request.type == 4 ? sections.size() >= wanted : sections.size() == wanted || (request.type == 5 && sections.size() == 1);
    if (!fits || sections[0].size() < 2) return {};
    for (const auto& section : sections)
        if (section.size() != sections[0].size()) return {};

    const Vector_c way = request.end - request.start;
    const std::vector<double> gone = waysTo(sections);
    const double length = sections.size() > 1 ? gone.back() : geometry::Length(way);

    // The corners of a section at a share of the way
    const auto at = [&](double share) {
        std::vector<Vector_c> points;
        // The last section is left out of the search, so there is always one behind the piece
        // found. With sections at 0, 1000 and 3000, a share of 0.5 is 1500: the second piece, a
        // quarter of the way in. Shares below 0 or above 1, which beyondRange can cause, carry on
        // the first or last piece.
        const auto next = std::ranges::lower_bound(gone.begin() + 1, gone.end() - (gone.size() > 1), share * length);
        const size_t piece = size_t(next - gone.begin()) - 1;
        for (size_t i = 0; i < sections[0].size(); ++i) {
            if (sections.size() == 1) {
                points.push_back(sections[0][i] + way * share);
            } else if (request.type == 3) {  // a curve through all three
                // The weights are 1, 0, 0 at t = 0, then 0, 1, 0 at 0.5 and 0, 0, 1 at 1. So the
                // middle section is met at half the way, wherever it stands.
                const double t = share;
                points.push_back(sections[0][i] * ((1 - t) * (1 - 2 * t)) + sections[1][i] * (4 * t * (1 - t)) +
                                 sections[2][i] * (t * (2 * t - 1)));
            } else {
                const double apart = gone[piece + 1] - gone[piece], part = apart > 0 ? (share * length - gone[piece]) / apart : 0;
                points.push_back(sections[piece][i] + (sections[piece + 1][i] - sections[piece][i]) * part);
            }
        }
        return points;
    };
    const double used = RangeOf(request);
    if (!(used > -tolerance)) return {};

    if (request.type == 5) {
        std::vector<Vector_c> points;
        // Each corner is taken from the section as it is at that corner's own place, so the spiral
        // also narrows or widens within a turn when there are two sections.
        for (const auto& [corner, place] : spiral(sections[0], Distribute(request.spacing, used), used))
            points.push_back(at(length > tolerance ? (request.startOffset + place) / length : 0)[corner]);
        return {MakeBar(points, request.radii, request.diameter, request.startHook, request.endHook)};
    }
    std::vector<Bar_s> bars;
    const double beyond = beyondRange(request, used);
    for (const double place : Distribute(request.spacing, used + 2 * beyond)) {
        const double share = length > tolerance ? (request.startOffset - beyond + place) / length : 0;
        bars.push_back(MakeBar(at(share), request.radii, request.diameter, request.startHook, request.endHook));
    }
    return bars;
}

// The bars start at a and end at c, on the side where b lies. Points in a line give no bars.
std::vector<Bar_s> MakeCurvedGroup(const GroupRequest_s& request, const Vector_c& a, const Vector_c& b, const Vector_c& c) {
    Arc_s arc;
    return arcThrough(a, b, c, arc) ? around(request, arc, arc.turn, false) : std::vector<Bar_s>();
}

std::vector<Bar_s> MakeCircularGroup(const GroupRequest_s& request, const Vector_c& a, const Vector_c& b, const Vector_c& c) {
    Arc_s arc;
    return arcThrough(a, b, c, arc) ? around(request, arc, 2 * pi, true) : std::vector<Bar_s>();
}

void OffsetFromFaces(std::vector<Vector_c>& points, std::span<const double> offsets, double diameter, bool isRing, const Vector_c& around) {
    if (points.size() < 2 || offsets.empty()) return;
    // A given direction shorter than 0.5 counts as none. A straight axis encloses no area, and z
    // is its normal then.
    const Vector_c area = geometry::Length(around) > 0.5 ? around : geometry::AreaVector(points),
                   normal = geometry::Length(area) > 5e-7 ? Normalised(area) : Vector_c{0, 0, 1};
    const size_t legs = points.size() - 1;
    const auto inward = [&](size_t leg) { return Cross(normal, Normalised(points[leg + 1] - points[leg])); };
    const auto distance = [&](size_t leg) { return offsets[std::min(leg, offsets.size() - 1)] + diameter / 2; };
    std::vector<Vector_c> moved(points.size());
    moved.front() = points.front() + inward(0) * distance(0);
    moved.back() = points.back() + inward(legs - 1) * distance(legs - 1);
    // Solves for the shift that has da along a and db along b, so that both legs keep their
    // covers. At a right angle that is simply a * da + b * db. Legs in one line have no single
    // meeting point, and the cover of the first is used.
    const auto meeting = [&](size_t before, size_t behind) {  // of two moved legs, from the corner between them
        const Vector_c a = inward(before), b = inward(behind);
        const double cosine = Dot(a, b), sine2 = 1 - cosine * cosine, da = distance(before), db = distance(behind);
        return sine2 < 1e-9 ? a * da : a * ((da - db * cosine) / sine2) + b * ((db - da * cosine) / sine2);
    };
    for (size_t i = 1; i < legs; ++i) moved[i] = points[i] + meeting(i - 1, i);
    // The ends were moved square to their own legs only; in a ring they are one corner and must
    // stay together.
    if (isRing && legs > 2) moved.front() = moved.back() = points.front() + meeting(legs - 1, 0);
    points = std::move(moved);
}

}  // namespace reinforcement
