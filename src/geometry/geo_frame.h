#pragma once

// Turned points and frames, projections onto planes. A frame here is an origin, a point on its x axis and one in its plane; turning puts
// the moved points 1000 from the origin. Frames turn clockwise, as geo_rotate_points_about_axis does, seen from the tip of the axis.

#include <vector>

#include "geometry/geo_matrix.h"

void geo_rotate_points_about_y(double angle, const Vector_c& centre, int n, Vector_c* points);  // from x towards z
void geo_rotate_points_about_z(double angle, const Vector_c& centre, int n, Vector_c* points);  // from x towards y
bool geo_rotate_points_about_axis(double degrees, const Vector_c& axis, const Vector_c& axisPoint, int n, Vector_c* points);

bool geo_frame_axes(const Vector_c& origin, const Vector_c& p1, const Vector_c& p2, Vector_c& x, Vector_c& y, Vector_c& z);
void geo_frame_tilt_about_x(const Vector_c& origin, const Vector_c& p1, Vector_c& p2, double degrees);
void geo_frame_turn_about_z(const Vector_c& origin, Vector_c& p1, Vector_c& p2, double degrees);
void geo_frame_tilt_about_y(const Vector_c& origin, Vector_c& p1, Vector_c& p2, double degrees);

struct geoFrame_t {
    Vector_c origin, x, y, z;  // points, not directions
};
geoFrame_t geo_polygon_frame(const std::vector<Vector_c>&);  // all zero when the polygon has no plane

void geo_project_point_to_plane(Vector_c& out, const Vector_c& point, const Vector_c& origin, const Vector_c& a, const Vector_c& b,
                                double* distance = nullptr);

// The infinite line a b and a plane. An intersection within the snap distance of a or b becomes that point. `t` is always written.
bool geo_line_plane_intersection_snap(Vector_c& out, const Vector_c& a, const Vector_c& b, const Vector_c& planePoint,
                                      const Vector_c& normal, double* t, double lengthTolerance, double snap);
// Along the direction, forwards or back; -1 when it doesn't lead to the plane.
double geo_ray_plane_distance(const Vector_c& point, const Vector_c& direction, const Vector_c& planePoint, const Vector_c& normal);
