/*
 * Finds the circle that a curved part follows and how far its cuts shorten it. pml_member_arc
 * takes the uncut arc from findCurve, moves its ends with cutCircle to where the end planes meet
 * the circle, and measures the sweep in degrees. qzFindArcSetbacks works on an arc that the caller
 * already has, reads the fittings and cuts of the part itself, and answers in radians.
 */
#include "exchange/detailing/member_arc.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "base/model_library.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/place.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace {

// Where the plane through `at`, square to `outwards`, meets a circle; the nearer of two places. `at` lies in its plane.
bool cutCircle(const Vector_c& centre, const Vector_c& normal, double radius, const Vector_c& at, const Vector_c& outwards, Vector_c& out) {
    // `way` is the direction in which the two planes meet, and the roots are distances along it
    // from `at`. With the centre at 0, radius 5, `at` (3,1,0), outwards x and normal z, `way` is
    // -y, b is -1 and root 16; of -3 and 5 the nearer is -3, which gives (3,4,0).
    const Vector_c way = Normalised(Cross(outwards, normal)), from = at - centre, flat = from - normal * Dot(from, normal);
    const double b = Dot(flat, way), root = b * b - Dot(flat, flat) + radius * radius;
    // `way` has no length when the plane is parallel to that of the circle; a negative root means
    // that it passes the circle by.
    if (Length(way) < 0.5 || root < 0) return false;
    const double near = -b - std::sqrt(root), far = -b + std::sqrt(root);
    out = centre + flat + way * (std::abs(near) < std::abs(far) ? near : far);
    return true;
}

double findCurve(const db_part_s& part, pmlArc_s& arc) {  // its radius; 0: there is none
    model::objects::PartAxes_s axes;
    if (model::objects::isPolybeam(part)) {
        const geometry::SystemScope global{geoTransformation_t()};
        const std::vector<Vector_c> line = model::objects::MiddleLineOf(part.id);
        solids::Arc_s middle;
        if (line.size() < 3 || !solids::ArcThrough(line.front(), line[line.size() / 2], line.back(), middle)) return 0;
        arc = {line.front(), line.back(), middle.middle - middle.out * middle.radius, middle.up};
        return middle.radius;
    }
    if (std::abs(part.radius) <= 0.01 || !model::objects::PlacePart(part, axes)) return 0;
    // The direction in which the arc bulges from its chord; a negative radius turns it round.
    const Vector_c &a = axes.frame.start, &b = axes.frame.end,
                   side = (part.curvePlane ? axes.frame.z : axes.frame.y) * (part.radius < 0 ? -1 : 1);
    // A radius below half the chord could not reach both ends, so it is raised to a half circle.
    const double half = Distance(a, b) / 2, radius = std::max(std::abs(axes.radius), half);
    if (half < 0.05) return 0;
    // The centre lies on the side away from the bulge: a chord of 6 with radius 5 puts it sqrt(25
    // - 9) = 4 from the middle of the chord.
    arc.centre = (a + b) / 2 - side * std::sqrt(std::max(0.0, radius * radius - half * half));
    arc.normal = Normalised(Cross(a - arc.centre, side));
    arc.start = a;
    arc.end = b;
    return radius;
}

}  // namespace

// When this returns false, `arc` may already be partly filled.
bool pml_member_arc(const db_part_s& part, const std::array<Vector_c, 2>& ends, const pmlCuts_s& cuts, pmlArc_s& arc) {
    const double radius = findCurve(part, arc);
    if (radius == 0) return false;
    if (cuts.isCut)
        for (const int end : {0, 1}) {
            const Vector_c tangent = Cross(arc.normal, ends[end] - arc.centre);  // an end without a fitting is square to the arc
            const Vector_c& outwards = cuts.freeEnd == end + 1 ? tangent : cuts.outwards[end];
            if (!cutCircle(arc.centre, arc.normal, radius, ends[end], outwards, end ? arc.end : arc.start)) return false;
        }
    // From the chord, so it must follow the moving of the ends: a chord of 6 on radius 5 gives 2 *
    // asin(0.6), about 73.7 degrees. Rounding may push the ratio just over 1, where asin has no
    // value.
    arc.sweep = 2 * std::asin(std::min(1.0, Distance(arc.start, arc.end) / (2 * radius))) * 180 / std::numbers::pi;
    return arc.sweep > 0.01;
}

// The part of `out` along the axis stays and the rest turns. The axis must have unit length; angle
// 0 gives the start.
Vector_c qzArc_s::At(double angle) const {
    const Vector_c out = start - centre, along = axis * Dot(axis, out);
    return centre + along + (out - along) * std::cos(angle) + Cross(axis, out) * std::sin(angle);
}

std::array<double, 2> qzFindArcSetbacks(int part, const qzArc_s& arc) {
    constexpr double pi = std::numbers::pi, lengthwise = 0.17;  // as of straight members
    const Vector_c out = arc.start - arc.centre, side = Cross(arc.axis, out);
    std::array<double, 2> setbacks{};
    for (const int id : models().GetChildren(part)) {
        db_cut_s cut;
        const int kind = models().dbGetObjectType(id);
        if ((kind != DB_FITTING && kind != DB_CUT) || !models().ReadObjectRecord(id, 0, cut)) continue;
        const Vector_c& at = cut.p[0];
        const Vector_c normal = Normalised(Cross(cut.p[1] - at, cut.p[2] - at));
        // A point of the arc at angle t is on the plane where a * cos(t) + b * sin(t) = distance,
        // so t is atan2(b, a) plus or minus acos(distance / reach).
        const double a = Dot(normal, out), b = Dot(normal, side), reach = std::hypot(a, b), distance = Dot(normal, at - arc.centre);
        // Leaves out planes almost square to the axis and planes that miss the circle; it also
        // keeps the division and acos in range.
        if (reach < 1 || std::abs(distance) > reach) continue;
        const auto isBeyond = [&](double angle) { return angle < 0 || angle > arc.sweep; };
        // Pairs compare their first value first, so a place on the arc beats one beyond it, and
        // only then does the distance to the cut's first point decide.
        const auto rank = [&](double angle) { return std::pair(isBeyond(angle), Distance(arc.At(angle), at)); };
        const auto meets = [&](double turn) {  // nearer to the middle of the arc than half a turn
            return arc.sweep / 2 + std::remainder(std::atan2(b, a) + turn - arc.sweep / 2, 2 * pi);
        };
        const double turn = std::acos(distance / reach), first = meets(turn), second = meets(-turn);
        const double angle = rank(first) < rank(second) ? first : second;
        // The difference of these two points runs along the tangent at `angle`. Below 0.17 the cut
        // plane is within about 10 degrees of the tangent and shortens no end; fittings are not
        // tested for this.
        const double slant = Dot(normal, Normalised(arc.At(angle + pi / 2) - arc.At(angle - pi / 2)));
        if (kind == DB_CUT && (isBeyond(angle) || std::abs(slant) < lengthwise)) continue;
        double& known = setbacks[angle > arc.sweep / 2];
        const double setback = std::min(angle, arc.sweep - angle);
        // Negative setbacks lengthen the part. The largest shortening wins over any lengthening,
        // whichever is read first; among lengthenings the longest wins.
        if (setback < 0 ? known <= 0 && setback < known : setback > known) known = setback;
    }
    return setbacks;
}
