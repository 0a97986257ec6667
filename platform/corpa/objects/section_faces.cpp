/*
 * Moves a point of a concrete section to its place in a section of other sizes. SectionOf reduces
 * a profile to a radius or to loops; FollowSection takes two of these and treats round ones along
 * the radius, others along x and y in turn. For each axis facesBeside looks up the nearest faces
 * on both sides in the old section and the same edges in the new one, and FollowBetween carries
 * the distance over. Edges are matched by their index, so both sections need their points in the
 * same order.
 */
#include "corpa/objects/section_faces.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "corpa/objects/adaptivity.h"
#include "geometry/corner_chamfer.h"
#include "geometry/polygons.h"
#include "voluma/frame.h"

namespace model::objects {

namespace {

using Coordinate_t = double Vector_c::*;

struct Face_s {  // seen along `axis`: an edge of the section that lies across it
    Vector_c a, b;
    Coordinate_t axis, other;

    // Needs an edge with some length along `other`; liesAcross sees to that before this is used.
    double Slope() const { return (b.*axis - a.*axis) / (b.*other - a.*other); }
    double At(double beside) const { return a.*axis + (beside - a.*other) * Slope(); }
    double Nearest(double beside) const { return std::clamp(beside, std::min(a.*other, b.*other), std::max(a.*other, b.*other)); }
};

// An odd count means concrete: a point in a hollow lies within two loops, the outer one and that
// of the hollow.
bool isInConcrete(const Vector_c& p, const Section_s& section) {
    return std::ranges::count_if(section.loops, [&](const auto& loop) { return geometry::IsInPlan(p, loop); }) % 2 == 1;
}

// The sides of a web go on through its flange, where stirrups end. Between two flanges they don't.
bool reaches(const Face_s& face, double beside, const Section_s& section) {
    constexpr double little = 50, steepest = 0.35;
    const double from = face.Nearest(beside), way = beside - from;
    if (std::abs(way) < little) return true;
    if (std::abs(face.Slope()) > steepest) return false;
    // Samples the extension of the face, from its nearer end to beside the point. One sample
    // outside the old concrete is enough to reject the face.
    return std::ranges::all_of(std::vector{0.05, 0.25, 0.5, 0.75, 0.95}, [&](double part) {
        Vector_c p;
        p.*face.other = from + way * part;
        p.*face.axis = face.At(p.*face.other);
        return isInConcrete(p, section);
    });
}

struct Faces_s {  // on both sides of a point. NaN: there is none
    double low = NAN, high = NAN, newLow = NAN, newHigh = NAN;
};

Faces_s facesBeside(const Vector_c& p, const Vector_c& newPlace, const Section_s& before, const Section_s& now, Coordinate_t axis) {
    const Coordinate_t other = axis == &Vector_c::x ? &Vector_c::y : &Vector_c::x;
    constexpr double touching = 0.01;
    Faces_s found;
    double lowBeside = 0, highBeside = 0;
    for (size_t loop = 0; loop < before.loops.size(); ++loop) {
        const std::vector<Vector_c>&was = before.loops[loop], &is = now.loops[loop];
        for (size_t i = 0; i < was.size(); ++i) {
            const size_t next = (i + 1) % was.size();
            const Face_s face{was[i], was[next], axis, other}, newFace{is[i], is[next], axis, other};
            // An edge at 45 degrees counts for both axes, one that runs more along `axis` is left
            // to the other. The old and the new edge must both pass, which also keeps the divisor
            // in Slope() above 0.01.
            const auto liesAcross = [&](const Face_s& one) {
                return std::abs(one.b.*other - one.a.*other) > std::max(std::abs(one.b.*axis - one.a.*axis) - touching, touching);
            };
            if (!liesAcross(face) || !liesAcross(newFace) || !reaches(face, p.*other, before)) continue;
            const double at = face.At(p.*other), newAt = newFace.At(newPlace.*other), beside = std::abs(p.*other - face.Nearest(p.*other));
            const auto isNearer = [&](double known, double knownBeside) {
                // Positive where this face is closer than the known one. Within 0.01 they tie, and
                // the face wins that the point lies less far beside.
                const double closer = std::abs(known - p.*axis) - std::abs(at - p.*axis);
                return std::isnan(known) || closer > touching || (closer > -touching && beside < knownBeside);
            };
            // A face within 0.01 of the point counts on both sides, here and below, so a point on
            // a face finds it whatever the rounding.
            if (at < p.*axis + touching && isNearer(found.low, lowBeside)) {
                found.low = at;
                found.newLow = newAt;
                lowBeside = beside;
            }
            if (at > p.*axis - touching && isNearer(found.high, highBeside)) {
                found.high = at;
                found.newHigh = newAt;
                highBeside = beside;
            }
        }
    }
    return found;
}

// At least one face must be there; FollowSection leaves earlier if both are NaN. With one face, or
// two less than 1 apart, the point keeps its distance to a single one, as proportions within so
// small a gap mean nothing.
double follow(double at, const Faces_s& faces, int adaptivity) {
    if (std::isnan(faces.low)) return faces.newHigh + at - faces.high;
    if (std::isnan(faces.high) || faces.high - faces.low < 1) return faces.newLow + at - faces.low;
    return FollowBetween(at, faces.low, faces.high, faces.newLow, faces.newHigh, adaptivity);
}

// A circle comes as a square of four corners around the middle, each rounded by about half the
// side, so that y of a corner is the radius.
double radiusOf(const std::vector<solids::OutlinePoint_s>& loop) {  // 0: it isn't round
    const bool isCircle = loop.size() == 4 && std::ranges::all_of(loop, [](const solids::OutlinePoint_s& p) {
                              const double r = std::abs(p.y);
                              return p.chamfer == geometry::CornerRounding && std::abs(std::abs(p.z) - r) < 0.1 && p.chamferX > r - 0.1;
                          });
    return isCircle ? std::abs(loop[0].y) : 0;
}

}  // namespace

double FollowBetween(double at, double low, double high, double newLow, double newHigh, int adaptivity) {
    if (at <= low) return newLow + at - low;
    if (at >= high) return newHigh + at - high;
    const double size = newHigh - newLow, toLow = at - low, toHigh = high - at;
    // From 0..300 to 0..400, 50 stays 50, 250 becomes 350 and 150, in the middle, 200. From 0..300
    // to 0..80, 50 no longer fits into half the size and goes in proportion, to about 13.
    const bool isInMiddle = std::abs(toLow - toHigh) < 1, fits = std::min(toLow, toHigh) < size / 2;
    if (adaptivity == FOLLOWS_IN_PROPORTION || isInMiddle || !fits) return newLow + toLow * size / (high - low);
    return toLow < toHigh ? newLow + toLow : newHigh - toHigh;
}

Section_s SectionOf(const std::string& profile) {
    solids::Body_s body;
    if (!solids::SetSection(body, profile) || !body.end.loops.empty() || !body.between.empty() || body.start.loops.empty()) return {};
    const auto& loops = body.start.loops;
    Section_s section;
    section.radius = radiusOf(loops[0]);
    if (section.radius > 0 && loops.size() == 2) section.innerRadius = radiusOf(loops[1]);
    if (section.radius > 0 || (loops.size() == 1 && loops[0].size() <= 4)) return section;
    for (const auto& loop : loops) {
        section.loops.emplace_back();
        for (const solids::OutlinePoint_s& p : loop) section.loops.back().push_back({p.y, p.z, 0});
    }
    return section;
}

std::optional<OnSection_s> FollowSection(const Vector_c& p, const Section_s& before, const Section_s& now, int adaptivity) {
    const double r = std::hypot(p.x, p.y);
    // Near the centre a point has no clear direction, and r is a divisor below, hence r > 1. From
    // radius 300 to 400, both solid, a point at 250 lies 50 from the face and goes to 350, unless
    // all follows in proportion.
    if (before.radius > 0 && now.radius > 0 && r > 1 && r < before.radius + 1) {
        const double to = FollowBetween(r, before.innerRadius, before.radius, now.innerRadius, now.radius, adaptivity),
                     toFace = before.radius - r;
        return OnSection_s{{p.x * to / r, p.y * to / r, 0}, {toFace, toFace}};
    }
    const auto isAlike = [](const auto& a, const auto& b) { return a.size() == b.size(); };
    if (before.loops.empty() || !std::ranges::equal(before.loops, now.loops, isAlike)) return {};
    OnSection_s found{p, {}};
    constexpr int rounds = 4;  // where a face slopes, each coordinate depends on the other one
    for (int i = 0; i < rounds; ++i)
        for (const Coordinate_t axis : {&Vector_c::x, &Vector_c::y}) {
            // The old faces are read beside the original p in each round, the new ones beside the
            // place found so far. So the rounds refine the place and their moves don't add up.
            const Faces_s faces = facesBeside(p, found.p, before, now, axis);
            if (std::isnan(faces.low) && std::isnan(faces.high)) return {};
            found.p.*axis = follow(p.*axis, faces, adaptivity);
            // fmin passes over NaN, so a missing face doesn't count. The comparison gives index 0
            // for x and 1 for y.
            found.distances[axis == &Vector_c::y] = std::fmin(std::abs(p.*axis - faces.low), std::abs(p.*axis - faces.high));
        }
    return found;
}

}  // namespace model::objects
