#pragma once

// What drawers of symbols need of points: extended and offset lines, frames of three points, lines met by planes.
// False means degenerate input; the point is then zero.

#include "geometry/geo_matrix.h"

inline void geo_vec_set(Vector_c& out, double x, double y, double z) { out = {x, y, z}; }
inline void geo_point_copy(Vector_c& out, const Vector_c& point) { out = point; }
inline void geo_point_add(Vector_c& out, const Vector_c& point, double dx, double dy, double dz) { out = point + Vector_c{dx, dy, dz}; }
inline void geo_vec_scale(Vector_c& vector, double factor) { vector = vector * factor; }
inline void geo_vec_difference(const Vector_c& a, const Vector_c& b, Vector_c& out) { out = b - a; }
inline double geo_vec_dot(const Vector_c& a, const Vector_c& b) { return geometry::Dot(a, b); }
inline double geo_vec_dot_of_differences(const Vector_c& p0, const Vector_c& p1, const Vector_c& p2, const Vector_c& p3) {
    return geometry::Dot(p1 - p0, p3 - p2);
}
inline void geo_vec_cross(const Vector_c& a, const Vector_c& b, Vector_c& out) { out = geometry::Cross(a, b); }
inline void geo_vec_cross_of_differences(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& p3, const Vector_c& p4) {
    out = geometry::Cross(p2 - p1, p4 - p3);
}

bool geo_point_beyond(Vector_c& out, const Vector_c& p1, const Vector_c& p2, double distance);          // p2, on the line from p1
bool geo_point_offset_left_xy(Vector_c& out, const Vector_c& p1, const Vector_c& p2, double distance);  // of p1, at its height
bool geo_point_project_on_line(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& point);

// The parameter runs from 0 at p1 to 1 at p2. Callers compare it with geoNoIntersection.
inline constexpr double geoNoIntersection = -280956.0;
bool geo_line_plane_intersection(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& q1, const Vector_c& q2,
                                 const Vector_c& q3, double& t);
bool geo_line_vertical_plane_intersection(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& q, const Vector_c& r,
                                          double& t);

// Three perpendicular points at the distance from the origin: the first keeps its direction, the second its side.
bool geo_orthogonal_frame_points(const Vector_c& origin, Vector_c& first, Vector_c& second, Vector_c& third, double distance);
