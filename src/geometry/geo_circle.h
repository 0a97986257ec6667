#pragma once

// Circles and arcs in the forms that callers keep them in:
// - three points on the arc: start, a point between, end;
// - chord p1 to p2 and a height ratio k: height of the arc over the chord length, positive when the arc lies right of the chord in plan;
//   0.5 is a half circle, more a major arc;
// - chord and a signed radius: positive when the centre lies right of the chord, so that the minor arc lies left of it.
// Ratio and radius thus have opposite sides; the conversions between them keep the sign.

#include "geometry/geo_matrix.h"

// Centres. "2d" is in plan, "from height" in the plane of the three points, on the side of the third.
bool geo_arc_from_three_points(Vector_c& centre, const Vector_c& p1, const Vector_c& p2, const Vector_c& p3);
bool geo_circle_centre_2d(Vector_c& centre, Vector_c& p1, Vector_c& p2, Vector_c& p3);  // sets the z of its points to 0
void geo_arc_centre_from_height_ratio(Vector_c& centre, const Vector_c& p1, const Vector_c& p2, double k);
void geo_arc_centre_from_height_ratio_tol(Vector_c& centre, const Vector_c& p1, const Vector_c& p2, double k, double smallest);
void geo_arc_centre_from_radius_2d(const Vector_c chord[2], double radius, Vector_c& centre);  // a radius that is too short: half the chord
bool geo_arc_centre_from_radius(const Vector_c chord[2], double radius, const Vector_c& awayFrom, Vector_c& centre);
bool geo_arc_centre_from_height(const Vector_c& p1, const Vector_c& p2, const Vector_c& side, double height, Vector_c& centre,
                                double& radius);

// Heights, radii, counts
double geo_arc_height_ratio(double chord, double radius);
double geo_arc_radius_from_height_ratio(double chord, double k);
// In plan, of the arc that runs from p1 to p2.
double geo_arc_height_ratio_from_centre(const Vector_c& p1, const Vector_c& p2, const Vector_c& centre, bool counterClockwise);
void geo_arc_segment_count(double chord, double radius, int& count, double& halfAngle);                               // 2 to 199
int geo_arc_subdivision_count(const Vector_c& p1, const Vector_c& p2, double radius, double deviation, int maximum);  // 2, 3, 5, 9 … points

// Points and directions
Vector_c geo_arc_mid_point(const Vector_c& p1, const Vector_c& p2, const Vector_c& centre, bool counterClockwise);  // in plan
bool geo_arc_mid_point_from_centre(Vector_c& out, const Vector_c& a, const Vector_c& b, const Vector_c& centre);    // minor arc
// For a positive radius the arc lies left of its chord, the major one too.
void geo_arc_mid_point_from_radius(Vector_c& out, const Vector_c& p1, const Vector_c& p2, double radius, bool minor);
bool geo_project_point_to_circle(Vector_c& out, const Vector_c& p1, const Vector_c& p2, const Vector_c& p3, const Vector_c& point);
// Both directions point out of the arc.
bool geo_arc_end_directions(const Vector_c& p1, const Vector_c& p2, const Vector_c& p3, Vector_c& start, Vector_c& end);
