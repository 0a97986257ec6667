/*
 * Finds the arc that a part's definition line follows, and lays its axes and middle line by it.
 * ArcOf decides what counts as one arc, and the radius, the chord system, the level reading and
 * the middle line rest on its answer, so a change there reaches them all. Nothing is kept between
 * calls. Axes that are handed in get turned in place, and stay untouched when the line doesn't
 * suit.
 */
#include "corpa/objects/arcs.h"

#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "geometry/corner_chamfer.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Dot;

namespace model::objects {

std::optional<solids::Arc_s> ArcOf(const db_part_s& part) {
    const std::vector<db_corner_s>& line = part.contour;
    solids::Arc_s arc;
    // A curved beam has no contour, only a radius. Cut into two pieces its curve gives three
    // points, just enough to fix an arc.
    if (line.empty() && part.radius != 0) {
        const std::vector<Vector_c> curve = CurvePoints(part, 2);
        return curve.size() == 3 && solids::ArcThrough(curve[0], curve[1], curve[2], arc) ? std::optional(arc) : std::nullopt;
    }
    const bool isThroughArc = isPolybeam(part) && line.size() == 3 && line[1].chamfer == geometry::CornerArcPoint;
    return isThroughArc && solids::ArcThrough(line[0].p, line[1].p, line[2].p, arc) ? std::optional(arc) : std::nullopt;
}

double RadiusOf(const db_part_s& part) {
    // The sign of a curved beam's radius is dropped here.
    if (part.contour.empty()) return std::abs(part.radius);
    const std::optional<solids::Arc_s> arc = ArcOf(part);
    return arc ? arc->radius : 0;
}

// Turns y and z by the rotation that takes x to the chord: the cross product carries its sine, the
// dot product its cosine. With x (1,0,0) and chord (0,1,0), y (0,1,0) becomes (-1,0,0) and z
// stays. x must have length 1 and not point against the chord, or the divisor is 0. It is replaced
// last, since the loop still reads it.
void LayOnChord(const db_part_s& part, Vector_c& x, Vector_c& y, Vector_c& z) {
    if (part.contour.empty() || !ArcOf(part)) return;
    const Vector_c chord = geometry::Normalised(part.contour.back().p - part.contour.front().p), axis = Cross(x, chord);
    for (Vector_c* const side : {&y, &z}) *side += Cross(axis, *side) + Cross(axis, Cross(axis, *side)) / (1 + Dot(x, chord));
    x = chord;
}

bool IsReadLevel(const db_part_s& part, const Vector_c& normal) {
    constexpr double level = 1, steepest = 0.7;  // 45 degrees
    if (!isPolybeam(part) || std::abs(normal.z) > 0.01) return false;
    bool hasLevel = false, rises = false, falls = false;
    for (size_t i = 1; i < part.contour.size(); ++i) {
        const Vector_c leg = part.contour[i].p - part.contour[i - 1].p;
        // One leg out of the web's plane, or too steep, rules out the whole part. A leg of 300
        // along and 200 up gives 0.55 and passes.
        if (std::abs(Dot(leg, normal)) > level || std::abs(geometry::Normalised(leg).z) > steepest) return false;
        hasLevel = hasLevel || std::abs(leg.z) < level;
        rises = rises || leg.z > level;
        falls = falls || leg.z < -level;
    }
    // A single slope without a landing gives false. Up and down without a level leg is enough,
    // unless the points only describe an arc.
    return hasLevel || (rises && falls && !ArcOf(part));
}

void LayOnLongestLeg(const db_part_s& part, Vector_c& x, Vector_c& y, Vector_c& z) {
    constexpr double longer = 1.05;  // than the first
    Vector_c longest;
    for (size_t i = 1; i < part.contour.size(); ++i) {
        const Vector_c leg = part.contour[i].p - part.contour[i - 1].p;
        if (part.contour[i].chamfer == geometry::CornerArcPoint || std::abs(leg.z) > 1) return;
        // Each later leg must beat the longest so far by 5 percent, so nearly equal legs don't
        // swap: after 4000, 4100 is passed over and 4250 taken.
        if (geometry::Length(leg) > longer * geometry::Length(longest)) longest = leg;
    }
    // The turn is about the vertical alone, so heights of the axes stay. From x (1,0,0) to a leg
    // along (0,1,0) it is 90 degrees.
    const double angle = std::atan2(Cross(x, longest).z, Dot(x, longest));
    for (Vector_c* const axis : {&x, &y, &z}) {
        Vector_c across{-axis->y, axis->x, 0};
        *axis = Vector_c{axis->x, axis->y, 0} * std::cos(angle) + across * std::sin(angle) + Vector_c{0, 0, axis->z};
    }
}

std::vector<Vector_c> MiddleLineOf(int id) {
    const db_part_s* const part = read<db_part_s>(id);
    const std::optional<solids::Arc_s> arc = part && isPolybeam(*part) ? ArcOf(*part) : std::nullopt;
    PartAxes_s axes;
    if (!arc || !PlacePart(*part, axes)) {
        const std::vector<Vector_c> line = Model_i::Get()->GetCenterLine(id);
        const auto isOnArc = [](const db_corner_s& corner) { return corner.chamfer == geometry::CornerArcPoint; };
        // Without a single arc the centre line goes from corner to corner. Its corners match those
        // of the contour only when there are as many, and only then can the arc points be carried
        // over and bent.
        if (!part || part->contour.size() != line.size() || std::ranges::none_of(part->contour, isOnArc)) return line;
        std::vector<geometry::Corner_s> corners;
        for (size_t i = 0; i < line.size(); ++i)
            corners.push_back({line[i], isOnArc(part->contour[i]) ? geometry::CornerArcPoint : geometry::CornerSharp});
        std::vector<Vector_c> bent;
        for (const geometry::ChamferedPoint_s& p : geometry::ApplyChamfers(corners, false, 1)) bent.push_back(p.p);
        return bent;
    }
    // The section may lie beside the definition line. Its offset within the plane of the arc
    // changes the radius about the same centre, the offset along `up` shifts the whole arc.
    const Vector_c aside = axes.frame.start - axes.a, centre = arc->middle - arc->out * arc->radius;
    const double radius = arc->radius + Dot(aside, Cross(axes.frame.x, arc->up)), half = arc->half / arc->radius;
    // With radius 5000 and a half angle of 0.5 the step is about 0.04, so there are 2 * (12 + 1) =
    // 26 pieces. The bound of 1 keeps the arcsine defined for tiny radii.
    const double step = 4 * std::asin(std::sqrt(std::min(1.0, 0.5 / arc->radius)));  // its chord is 1 mm off the arc
    const int pieces = std::max(8, 2 * (int(half / step) + 1));                      // one ends at the crown
    std::vector<Vector_c> line;
    for (int i = 0; i <= pieces; ++i) {
        const double angle = half * (2.0 * i / pieces - 1);
        const Vector_c out = arc->out * std::cos(angle) + arc->along * std::sin(angle);
        line.push_back(geometry::ToLocal(centre + out * radius + arc->up * Dot(aside, arc->up)));
    }
    return line;
}

}  // namespace model::objects
