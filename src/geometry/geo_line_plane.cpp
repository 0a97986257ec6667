/*
 * Computes where lines, planes, segments and parallelograms meet. A single test of a line against
 * a triangle's plane carries most of the work: two planes are met by sending edges of the first
 * triangle through the plane of the second, and a parallelogram by sending its four sides through
 * a plane. Clipping compares signed heights above the plane instead. Two lines are reduced to a
 * crossing seen along a direction, the vertical in plan or the common normal for their closest
 * approach.
 */
#include "geometry/geo_line_plane.h"

#include <cmath>
#include <utility>

using geometry::Cross;
using geometry::Dot;
using geometry::Length;

bool geo_line_intersect_triangle_plane(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& a, const Vector_c& b,
                                       const Vector_c& c, double* t) {
    if (t) *t = 0;
    const Vector_c along = p2 - p1, side = c - a, normal = Cross(b - a, side);
    if (!(Dot(along, along) > 10)) return false;
    const double size = Dot(normal, normal);
    const bool spansPlane = size > 10 || (size > 0.01 && Dot(side, side) < 500);  // a small triangle must not be a long sliver
    const double fall = -Dot(normal, along);
    if (!spansPlane || !(std::abs(fall) > 1)) return false;
    // The length of the normal cancels in this quotient. For the plane z = 0 with normal (0, 0,
    // 100) and a line from z = 5 to z = -5, fall is 1000 and the height product 500, so the
    // parameter is 0.5.
    const double at = Dot(normal, p1 - a) / fall;
    out = p1 + along * at;
    if (t) *t = at;
    return true;
}

bool geo_plane_intersect_plane(Vector_c& out1, Vector_c& out2, const Vector_c& a1, const Vector_c& b1, const Vector_c& c1,
                               const Vector_c& a2, const Vector_c& b2, const Vector_c& c2) {
    Vector_c onB, onC;
    double tB, tC;
    const bool meetsB = geo_line_intersect_triangle_plane(onB, a1, b1, a2, b2, c2, &tB);
    const bool meetsC = geo_line_intersect_triangle_plane(onC, a1, c1, a2, b2, c2, &tC);
    if (!meetsB && !meetsC) return false;
    // Of the two edges from a1, the one that meets plane 2 nearer to a1 gives the first point. The
    // line through the remaining corner parallel to that edge gives the second, and being parallel
    // it can't give the same point again. out1 is written before plane 2 is read for the second
    // time, so it must not refer to a2, b2 or c2.
    const bool alongC = meetsC && (!meetsB || std::abs(tC) <= std::abs(tB));
    const Vector_c other = alongC ? b1 : c1, direction = (alongC ? c1 : b1) - a1;
    out1 = alongC ? onC : onB;
    return geo_line_intersect_triangle_plane(out2, other, other + direction, a2, b2, c2);
}

bool geo_plane_intersect_plane_in_local(Vector_c& out1, Vector_c& out2, const Vector_c& a1, const Vector_c& b1, const Vector_c& c1,
                                        const Vector_c& a2, const Vector_c& b2, const Vector_c& c2) {
    // Copied first because out1 or out2 may refer to a1, which is still needed as the answer on
    // failure.
    const Vector_c corner = a1;
    Vector_c p[6] = {a1, b1, c1, a2, b2, c2}, found[2];
    geoMatrix4x3_t toLocal, toGlobal;
    bool meets = geo_inverse_matrix_from_three_points(a1, b1, c1, toLocal) && geo_matrix_from_three_points(a1, b1, c1, toGlobal);
    geo_transform_points_by_matrix(6, p, toLocal);
    meets = meets && geo_plane_intersect_plane(found[0], found[1], p[0], p[1], p[2], p[3], p[4], p[5]);
    geo_transform_points_by_matrix(2, found, toGlobal);
    out1 = meets ? found[0] : corner;
    out2 = meets ? found[1] : corner;
    return meets;
}

bool geo_parallelogram_intersect_plane(Vector_c out[2], const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& p,
                                       const Vector_c& q, const Vector_c& r) {
    const Vector_c opposite = r + (q - p);
    const std::pair<Vector_c, Vector_c> edges[] = {{p, q}, {p, r}, {q, opposite}, {r, opposite}};
    Vector_c hits[4];
    int count = 0;
    double t;
    for (const auto& [from, to] : edges)
        if (geo_line_intersect_triangle_plane(hits[count], from, to, a, b, c, &t) && t >= 0 && t <= 1) ++count;
    if (count < 2) return false;
    // With the plane through p and the opposite corner the hits are p, p, opposite, opposite, so
    // the hit farthest from the first is taken. If the plane only touches one corner, both results
    // are that corner.
    int second = 1;  // a corner in the plane is hit twice
    for (int i = 2; i < count; ++i)
        if (geometry::Distance(hits[0], hits[i]) > geometry::Distance(hits[0], hits[second])) second = i;
    out[0] = hits[0];
    out[1] = hits[second];
    return true;
}

bool geo_clip_segment_by_plane(Vector_c& a, Vector_c& b, const Vector_c& planePoint, const Vector_c& normal, bool& moved) {
    moved = false;
    const double heightA = Dot(normal, a - planePoint), heightB = Dot(normal, b - planePoint);
    // A point on the plane counts as outside. When the ends differ, the outer one moves to the
    // crossing: heights 3 and -1 give a rise of -4 and the parameter 0.75. If the heights hardly
    // differ, the quotient would be unreliable and both ends stay.
    const bool keepA = heightA > 1e-10, keepB = heightB > 1e-10;
    if (keepA == keepB) return keepA;
    const double rise = Dot(normal, b - a);
    if (std::abs(rise) <= 1e-5) return true;
    (keepA ? b : a) = a + (b - a) * (-heightA / rise);
    moved = true;
    return true;
}

bool geo_line_intersect_line_along_direction(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& q1, const Vector_c& q2,
                                             const Vector_c& direction, double* t, double* u) {
    // This normal belongs to the plane that holds line q and the direction; line p is cut with
    // that plane.
    const Vector_c p = p2 - p1, q = q2 - q1, from = p1 - q1, normal = Cross(q, direction);
    const auto fail = [&out](const Vector_c& point) {
        out = point;
        return false;
    };
    if (!(Dot(p, p) >= 0.001)) return fail(q1);
    if (!(Dot(normal, normal) >= 0.001)) return fail(p1);
    const double fall = -Dot(normal, p);
    if (!(std::abs(fall) >= 0.001)) return fail(q1);
    const double at = Dot(normal, from) / fall;
    // Taken at the foot of the perpendicular on q, which is the crossing itself only if the
    // direction is perpendicular to q.
    if (u) *u = Dot(from + p * at, q) / Dot(q, q);
    if (t) *t = at;
    out = p1 + p * at;
    return true;
}

bool geo_line_intersect_line_in_plan(Vector_c& out, const Vector_c segment1[2], const Vector_c segment2[2], double* t, double* u) {
    return geo_line_intersect_line_along_direction(out, segment1[0], segment1[1], segment2[0], segment2[1], {0, 0, 1}, t, u);
}

bool geo_lines_meeting_point(const Vector_c segment1[2], const Vector_c segment2[2], Vector_c& out, double* t, double* u) {
    const Vector_c from = segment1[0], distance = segment2[0] - from;
    if (t) *t = -1;
    if (u) *u = -1;
    out = {};
    Vector_c d1 = segment1[1] - from, d2 = segment2[1] - segment2[0];
    if (!geoSetLength(d1) || !geoSetLength(d2)) return false;
    const Vector_c normal = Cross(d1, d2);
    if (!(Length(normal) > 0.001)) return false;
    if (!geo_line_intersect_line_along_direction(out, from, segment1[1], segment2[0], segment2[1], normal, t, u)) return false;
    // The normal is as long as the sine of the angle between the lines and enters twice, so the
    // step is half the gap times the squared sine: half the gap at 90 degrees, an eighth at 30.
    out += normal * (0.5 * Dot(distance, normal));
    return true;
}
