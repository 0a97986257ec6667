/*
 * Converts between two ways of telling an arc: the bulge used in drawings, positive to the left of
 * the way, and the centre, radius and sweep used for computing. The lineara kit counts bulge with
 * the other sign, so ArcOf and Chords negate it on the way in, while BulgeOfSweep answers in the
 * drawings' sign.
 */
#include "plana/arcs.h"

#include <cmath>
#include <numbers>

#include "geometry/vector_math.h"
#include "lineara/shape.h"

namespace drawings {

Vector_c Arc_s::At(double angle) const { return centre + Vector_c{radius * std::cos(angle), radius * std::sin(angle), 0}; }

Arc_s ArcOf(const Vector_c& from, const Vector_c& to, double bulge) {  // the kit measures to the other side
    const lineara::Arc_s arc = lineara::ArcThrough({from.x, from.y}, {to.x, to.y}, -bulge);
    return {{arc.centre.x, arc.centre.y, from.z}, arc.radius, arc.start, arc.sweep};
}

// A counter-clockwise half circle, sweep pi, gives -tan(pi/4)/2 = -0.5: its height is half its
// chord.
double BulgeOfSweep(double sweep) { return -std::tan(sweep / 4) / 2; }
bool IsStraight(double bulge) { return std::abs(bulge) < lineara::straight; }

double BulgeOf(const Vector_c& from, const Vector_c& through, const Vector_c& to) {
    const Vector_c a = from - through, b = to - through;
    const double cross = a.x * b.y - a.y * b.x, dot = a.x * b.x + a.y * b.y;
    // The tolerance grows with the two lengths; the small addend makes the test hold when a point
    // coincides with `through` and both sides would be 0.
    if (std::abs(cross) < 1e-9 * (geometry::Length(a) * geometry::Length(b) + 1e-9)) return 0;
    // The angle at the point in between is half of what the rest of the circle turns.
    const double angle = std::atan2(std::abs(cross), dot);
    const double sweep = 2 * (std::numbers::pi - angle);
    // From (0,0) through (1,1) to (2,0) cross is 2 and the angle a right one, so the sweep is -pi
    // and the bulge +0.5, left of the way.
    return BulgeOfSweep(cross < 0 ? sweep : -sweep);
}

std::vector<Vector_c> Chords(const std::vector<drVertex_s>& vertices, bool closed, double tolerance) {
    std::vector<lineara::Point_s> points;
    if (!vertices.empty()) points.push_back({vertices[0].point.x, vertices[0].point.y});
    // An open line of n vertices has n - 1 edges, and its last bulge goes unused; subtracting the
    // bool keeps an empty list at 0 instead of wrapping round.
    const size_t edges = closed ? vertices.size() : vertices.size() - !vertices.empty();
    for (size_t i = 0; i < edges; ++i) {
        const Vector_c &a = vertices[i].point, &b = vertices[(i + 1) % vertices.size()].point;
        lineara::AppendArc(points, {a.x, a.y}, {b.x, b.y}, -vertices[i].bulge, tolerance);
    }
    std::vector<Vector_c> line;
    for (const lineara::Point_s& p : points) line.push_back({p.x, p.y, 0});
    return line;
}

}  // namespace drawings
