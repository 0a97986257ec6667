#pragma once

// Distances, feet of perpendiculars, angles. A line must be longer than 1, a direction at least 0.01.
// `_2d` is in plan. There a line that stands upright is infinitely far away: geoFarSquared, or its root.

#include "geometry/geo_matrix.h"

inline constexpr double geoFarSquared = 3.4028234663852886e38;

double geo_distance_3d(const Vector_c& a, const Vector_c& b);
double geo_distance_squared_3d(const Vector_c& a, const Vector_c& b);
double geo_distance_2d(const Vector_c& a, const Vector_c& b);
double geo_distance_squared_2d(const Vector_c& a, const Vector_c& b);
void geo_swap_points(Vector_c& a, Vector_c& b);

// The foot of a point on an infinite line; `t` is 0 at p1, 1 at p2. For a line that is too short: false, a zero point and t = 0.
// Also false when no foot is asked for; t is written nevertheless.
bool geo_project_point_to_line(Vector_c* foot, const Vector_c& p1, const Vector_c& p2, const Vector_c& point, double* t = nullptr);
bool geo_project_point_to_line_tol(Vector_c* foot, const Vector_c& p1, const Vector_c& p2, const Vector_c& point, double* t,
                                   double squaredLength);  // that the line must exceed

// From the infinite line; -1 when it is too short.
double geo_distance_point_to_line(const Vector_c segment[2], const Vector_c& point);
double geo_distance_squared_point_to_line(const Vector_c segment[2], const Vector_c& point);
double geo_distance_point_to_line_tol(const Vector_c segment[2], const Vector_c& point, double squaredLength);

double geo_distance_point_to_line_2d(const Vector_c segment[2], const Vector_c& point);
double geo_distance_squared_point_to_line_2d(const Vector_c segment[2], const Vector_c& point);
double geo_distance_point_to_segment_2d(const Vector_c segment[2], const Vector_c& point);
double geo_distance_squared_point_to_segment_2d(const Vector_c segment[2], const Vector_c& point, double squaredLength);

// The first takes the line as infinite.
bool geo_point_within_line_radius(const Vector_c& p1, const Vector_c& p2, const Vector_c& point, double radius, double* t = nullptr);
bool geo_point_near_segment(const Vector_c& p1, const Vector_c& p2, const Vector_c& point, double radius);

// Squared distances from the segment and from its line; side 1: the point lies right of a to b, seen against the normal. Answers the side.
int geo_point_segment_relation(const Vector_c& point, const Vector_c& a, const Vector_c& b, const Vector_c& normal,
                               double& squaredSegmentDistance, int& side, double& squaredLineDistance);

double geo_line_angle(const Vector_c segment1[2], const Vector_c segment2[2]);  // geo_vector_angle of their directions
void geo_direction_from_angle(double degrees, Vector_c& out);

double geo_cross_2d(const Vector_c& a, const Vector_c& b, const Vector_c& c);  // of a - c and b - c
double geo_cross_2d_negated(const Vector_c& a, const Vector_c& b, const Vector_c& c);
double geo_perp_dot(const Vector_c& a, const Vector_c& b);             // in the XY plane: the cross product
bool geo_perpendicular_vector(const Vector_c& vector, Vector_c& out);  // of any length
int geo_dominant_axis(const Vector_c&);                                // 0, 1 or 2; the later one of equals
void geo_vector_max(Vector_c& out, const Vector_c& a, const Vector_c& b);
void geo_vector_min(Vector_c& out, const Vector_c& a, const Vector_c& b);
constexpr double geo_length_tolerance() { return 0.01; }
