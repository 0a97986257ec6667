#pragma once

// Circles met by lines and circles in plan. The count of points is the result; their coordinates are written into two arrays of two.

#include <vector>

#include "geometry/geo_matrix.h"

int geo_circle_circle_intersection_2d(const Vector_c& centre1, double radius1, const Vector_c& centre2, double radius2, double x[2],
                                      double y[2]);
int geo_circle_line_intersection_2d(const Vector_c& centre, double radius, const Vector_c& p1, const Vector_c& p2, double x[2],
                                    double y[2]);
// A near miss touches, and points closer than `merge` are one.
int geo_circle_line_intersection_2d_tol(const Vector_c& centre, double radius, const Vector_c& p1, const Vector_c& p2, double x[2],
                                        double y[2], double merge);
void geo_circle_line_intersection_points(std::vector<Vector_c>& out, const Vector_c& centre, double radius, const Vector_c line[2]);

// A line and the whole circle of an arc whose chord runs from the origin along +X, in the XY plane or in the XZ plane (`xz`).
// Parameters along the arc: 0 in its middle, 1 and -1 at its ends; for a negative radius the origin has -1.
struct geoArcLineHits_t {
    int count = 0;
    Vector_c onArc[2], onLine[2];
    double parameter[2] = {}, angle[2] = {};
};
void geo_arc_line_intersection(double chord, double radius, bool xz, const Vector_c line[2], geoArcLineHits_t& out);

// Where a point lies to the rays from the centre through the ends of an arc: 1 between them, 2 beyond the end, 4 beyond the start,
// 3 opposite, 0 at the centre.
int geo_arc_sector_code(const Vector_c chord[2], double radius, const Vector_c& point);
int geo_point_side_of_ray(const Vector_c segment[2], const Vector_c& point);  // in plan: -1 left, 1 right, 0 within 0.1 of the line
bool geo_point_within_segment_ball(const Vector_c segment[2], const Vector_c& point);  // the ball with the segment as diameter
