#pragma once

// Lines, segments and parallelograms met by planes and by other lines. Lines are infinite; a parameter runs from 0 at a line's first
// point to 1 at its second. The tolerances are absolute: a line's points lie more than 3.2 apart, a plane's span a usable triangle.

#include "geometry/geo_matrix.h"

// `t` is written in any case, 0 when there is no intersection.
bool geo_line_intersect_triangle_plane(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& a, const Vector_c& b,
                                       const Vector_c& c, double* t = nullptr);

// Two points of the line that the planes have in common. The second form computes in the frame of plane 1, for planes far from the
// origin; without an intersection both of its points are a1.
bool geo_plane_intersect_plane(Vector_c& out1, Vector_c& out2, const Vector_c& a1, const Vector_c& b1, const Vector_c& c1,
                               const Vector_c& a2, const Vector_c& b2, const Vector_c& c2);
bool geo_plane_intersect_plane_in_local(Vector_c& out1, Vector_c& out2, const Vector_c& a1, const Vector_c& b1, const Vector_c& c1,
                                        const Vector_c& a2, const Vector_c& b2, const Vector_c& c2);

// The part of the plane through a, b, c in the parallelogram with the corner p and its neighbours q and r.
bool geo_parallelogram_intersect_plane(Vector_c out[2], const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& p,
                                       const Vector_c& q, const Vector_c& r);

// Keeps what lies on the side to which the normal points; false when nothing does.
bool geo_clip_segment_by_plane(Vector_c& a, Vector_c& b, const Vector_c& planePoint, const Vector_c& normal, bool& moved);

// Where line p, seen along the direction, crosses line q: the point on p, its parameter on p and that of its projection on q.
// Without a crossing the point is q1, or p1 when line q runs along the direction.
bool geo_line_intersect_line_along_direction(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& q1, const Vector_c& q2,
                                             const Vector_c& direction, double* t = nullptr, double* u = nullptr);
bool geo_line_intersect_line_in_plan(Vector_c& out, const Vector_c segment1[2], const Vector_c segment2[2], double* t = nullptr,
                                     double* u = nullptr);

// The point between two lines in space where they come closest: exactly the middle when they are perpendicular, nearer to the first
// otherwise. False for parallel lines; the parameters are then -1.
bool geo_lines_meeting_point(const Vector_c segment1[2], const Vector_c segment2[2], Vector_c& out, double* t = nullptr,
                             double* u = nullptr);
