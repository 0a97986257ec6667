/*
 * Measures, divides and intersects path pieces that are straight or circular, a radius of 0
 * meaning straight. Arcs keep no centre, so it is worked out anew from chord, radius and side
 * whenever a point on the arc or the nearest one is wanted. Line intersections are solved in a
 * system laid along the chord; the segment, element and nearest-point queries all lead to that one
 * solver for arcs. Results go to `out`, which holds an answer only when the call returns true.
 */
#include "geometry/geo_arc_element.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/geo_circle.h"
#include "geometry/geo_circle_intersection.h"
#include "geometry/geo_relation.h"

using geometry::Cross;
using geometry::Distance;
using geometry::Dot;
using geometry::Length;
using geometry::Normalised;

namespace {

// For a negative radius the side is turned round before the centre is sought, while the radius
// itself goes on with its sign.
bool centreOf(const geoElement_t& arc, Vector_c& centre) {
    const Vector_c chord[2] = {arc.start, arc.end};
    return geo_arc_centre_from_radius(chord, arc.radius, arc.radius < 0 ? -arc.side : arc.side, centre);
}

}  // namespace

double geo_arc_length(const Vector_c& start, const Vector_c& end, double radius) {
    const double chord = Distance(start, end), r = std::abs(radius);
    if (!(chord > 0) || r == 0) return chord;
    // Also takes radii shorter than half the chord, for which the root below would be of a
    // negative number.
    if (2 * r - chord < 0.001) return std::numbers::pi * r;
    // The rise of the arc over half its chord is the tangent of a quarter of its angle. With
    // radius 5 and chord 6 the root is 4 and the rise 1, so 20 * atan(1/3) gives about 6.435.
    return 4 * r * std::atan(2 * (r - std::sqrt(r * r - chord * chord / 4)) / chord);
}

bool geo_arc_point_at(const geoElement_t& element, double fraction, Vector_c& out) {
    const auto& [start, end, radius, side] = element;
    if (radius == 0) {
        out = start + (end - start) * fraction;
        return true;
    }
    const double length = geo_arc_length(start, end, radius);
    Vector_c centre;
    if (!(radius > 0) || !(length > 0) || !centreOf(element, centre)) return false;
    // x points from the centre to the start, y at right angles to it in the arc's plane and
    // towards the end, so a growing angle runs from start to end. For radius 5 and chord 6,
    // fraction 0.5 turns by 0.6435 and lands at a rise of 1 over the middle of the chord.
    const Vector_c x = Normalised(start - centre), y = Normalised(Cross(Cross(side, end - start), start - centre));
    const double angle = fraction * length / radius;
    out = centre + (x * std::cos(angle) + y * std::sin(angle)) * radius;
    return true;
}

bool geo_arc_midpoint(const Vector_c& centre, const Vector_c& start, const Vector_c& end, const Vector_c& normal, Vector_c& out) {
    const Vector_c a = start - centre, b = end - centre, at = centre;
    const double radius = Length(a);
    // Both ends must be equally far from the centre, and neither the radius nor the chord may be
    // tiny. Written as negations, so that NaN fails too.
    if (!(std::abs(radius - Length(b)) <= 0.0001) || !(std::min({radius, Length(b), Distance(start, end)}) > 0.01)) return false;
    // Within about 0.002 rad of a half turn a + b is almost zero and has no usable direction; the
    // normal then decides the side.
    if (Dot(a, b) / (radius * Length(b)) + 1 > 2e-6) {  // else a half circle
        const Vector_c middle = Normalised(a + b) * radius;
        // The sum of the two radii points to the middle of the shorter arc. If the clockwise way
        // from start to end is the longer one, the middle lies opposite.
        out = Dot(Cross(b, middle), normal) < 0 ? at - middle : at + middle;
    } else {
        out = at + Normalised(Cross(a, normal)) * radius;
    }
    return true;
}

bool geo_arc_centre_from_tangent(Vector_c& centre, const Vector_c& start, const Vector_c& end, const Vector_c& tangent) {
    const Vector_c chord = end - start, normal = Cross(tangent, chord), across = Cross(normal, tangent);
    if (!(std::min({Length(tangent), Length(normal), Length(across)}) > 0.0001)) return false;
    const Vector_c y = Normalised(across);
    const double height = Dot(chord, y);
    if (!(std::abs(height) > 0.0001)) return false;
    // The centre lies on the perpendicular to the tangent at the start, at chord² / (2 * height).
    // From 0,0 along x to 5,5 that is 50 / 10 = 5, so the centre is 0,5. A chord along the tangent
    // has no height and was refused above.
    centre = start + y * (Dot(chord, chord) / (2 * height));
    return true;
}

bool geo_arc_line_intersections(const geoElement_t& arc, const Vector_c& p, const Vector_c& q, double tolerance, bool segmentOnly,
                                geoPointArray_t& out) {
    const auto& [start, end, radius, side] = arc;
    geoMatrix4x3_t toLocal, toGlobal;
    if (!geo_inverse_matrix_from_three_points(start, end, start + side, toLocal) ||
        !geo_matrix_from_three_points(start, end, start + side, toGlobal))
        return false;
    const double chord = Distance(start, end);
    // In the local system the start is the origin and the end lies on the x axis.
    const Vector_c ends[2] = {{}, {chord, 0, 0}};
    const Vector_c line[2] = {geometry::TransformPoint(toLocal, p), geometry::TransformPoint(toLocal, q)};
    geoArcLineHits_t hits;
    geo_arc_line_intersection(chord, radius, false, line, hits);
    const int before = out.Count();
    for (int i = 0; i < hits.count; ++i) {
        const Vector_c &onArc = hits.onArc[i], &onLine = hits.onLine[i];
        // A line that misses the arc's plane gives two different points, one on the circle and one
        // on the line. They count while less than twice the tolerance apart, and the point between
        // them is returned.
        if (!(Distance(onArc, onLine) < 2 * tolerance) || (segmentOnly && !geo_point_within_segment_ball(line, onLine)) ||
            geo_arc_sector_code(ends, radius, onArc) != 1)
            continue;
        out.Add(geometry::TransformPoint(toGlobal, (onArc + onLine) / 2));
    }
    return out.Count() > before;
}

bool geo_arc_segment_intersection(const geoElement_t& arc, const Vector_c& b1, const Vector_c& b2, Vector_c& out, double tolerance,
                                  bool segmentOnly) {
    const Vector_c normal = Normalised(Cross(arc.end - arc.start, arc.side)), along = b2 - b1;
    Vector_c line[2] = {b1, b2}, onChord;
    // For lines steeper than about 17° to the arc's plane. The line is replaced by one through its
    // crossing with the chord, running in the direction of the side; the limit to the segment is
    // checked on the chord and then lifted, because the new line's ends mean nothing.
    if (std::abs(Dot(along.GetNormal(), normal)) > 0.3 && geo_line_intersection(arc.start, arc.end, b1, b2, onChord, tolerance)) {
        if (segmentOnly && !geo_point_within_segment_ball(line, onChord)) return false;
        segmentOnly = false;
        line[0] = onChord;
        line[1] = onChord + Normalised(arc.side) * Distance(arc.start, arc.end);
    }
    geoPointArray_t hits;
    if (!geo_arc_line_intersections(arc, line[0], line[1], tolerance, segmentOnly, hits)) return false;
    out = hits[0];
    return true;
}

bool geo_element_intersection(const geoElement_t& a, const geoElement_t& b, Vector_c& out, double tolerance) {
    if (a.radius == 0 && b.radius == 0) return geo_line_intersection(a.start, a.end, b.start, b.end, out, tolerance);
    // Of two arcs the flatter one is taken as its chord.
    const bool aIsArc = a.radius != 0 && (b.radius == 0 || std::abs(a.radius) <= std::abs(b.radius));
    const geoElement_t &arc = aIsArc ? a : b, &chord = aIsArc ? b : a;
    // The chord counts as an endless line here, so the point may lie beyond its ends. Of radii 500
    // and 2000 the first stays an arc.
    return geo_arc_segment_intersection(arc, chord.start, chord.end, out, tolerance, false);
}

bool geo_arc_nearest_point(const geoElement_t& arc, const Vector_c& point, Vector_c& out) {
    Vector_c centre, inPlane;
    if (!centreOf(arc, centre)) return false;
    geo_project_to_plane(inPlane, point, centre, Normalised(Cross(arc.end - arc.start, arc.side)));
    // Reaches twice the radius to both sides of the centre, so it cuts the circle on the near and
    // the far side; the closer hit on the arc wins.
    const Vector_c ray = Normalised(inPlane - centre) * (2 * std::abs(arc.radius));
    geoPointArray_t hits;
    if (!geo_arc_line_intersections(arc, centre - ray, centre + ray, 1e6, false, hits)) return false;
    const Vector_c from = point;
    out = *std::ranges::min_element(hits, {}, [&](const Vector_c& hit) { return Distance(hit, from); });
    return true;
}

bool geo_element_nearest_point(const Vector_c& point, const geoElement_t& element, Vector_c& out) {
    if (element.radius == 0) return geo_closest_point_on_line(point, element.start, element.end, out);
    return geo_arc_nearest_point(element, point, out);
}

bool geo_point_near_element(const Vector_c& point, const geoElement_t& element, double tolerance) {
    if (element.radius == 0) return geo_point_foot_on_segment(point, element.start, element.end, tolerance);
    Vector_c nearest;
    return geo_arc_nearest_point(element, point, nearest) && Distance(point, nearest) <= tolerance;
}
