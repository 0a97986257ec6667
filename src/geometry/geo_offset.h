#pragma once

// Distances between segments, planes and outlines; points moved sideways (a positive distance: to the left); points along arcs.

#include <vector>

#include "geometry/geo_matrix.h"

double geo_point_segment_distance(const Vector_c segment[2], const Vector_c& point);  // infinite for a segment between 0.001 and 1 long
double geo_segment_segment_min_distance(const Vector_c segment1[2], const Vector_c segment2[2]);
double geo_point_plane_distance(const Vector_c& point, const Vector_c& a, const Vector_c& b, const Vector_c& c);  // never negative

// The distance of the infinite lines, with the parameters where they pass each other. For parallel ones the length over which the
// segments run side by side, and -1 as parameters when they don't. False when q, or the common perpendicular, is shorter than 0.01.
bool geo_segment_segment_distance(double* distance, const Vector_c& p1, const Vector_c& p2, const Vector_c& q1, const Vector_c& q2,
                                  double* t = nullptr, double* u = nullptr, int* parallel = nullptr, double* overlap = nullptr);

// To the outline of a polygon: positive inside a counter-clockwise one, seen against the normal. -9e19 without a usable edge.
double geo_point_polygon_signed_distance(const Vector_c& point, int n, const Vector_c* polygon, const Vector_c& normal);
double geo_polygon_signed_area_xy(int n, const Vector_c* polygon);  // in plan, positive when counter-clockwise

bool geo_extend_line_end(Vector_c& out, const Vector_c& a, const Vector_c& b, double distance);  // beyond b; a and b at least 0.1 apart
bool geo_offset_point_at_start(const Vector_c segment[2], double distance, Vector_c& out);       // an upright segment: in the YZ plane
bool geo_offset_point_at_end(Vector_c& out, const Vector_c& a, const Vector_c& b, double distance);
bool geo_offset_segment(const Vector_c segment[2], double distance, Vector_c out[2]);  // an upright one is copied: false
// An open polyline; each corner lies on the edge before it, in space. False: an edge is upright, and the point at its start isn't written.
bool geo_offset_polyline_xy(int n, const Vector_c* points, double distance, Vector_c* out);

// So many points strictly between start and end, in plan; a negative count runs clockwise.
void geo_arc_points_xy(const Vector_c& centre, const Vector_c& start, const Vector_c& end, int count, Vector_c* out);

// The arc that leaves p0 towards p1 and bends towards p2, as points within the tolerance. Angle 0: the turn at p1; radius 0: the arc that
// touches both legs. False when the legs are parallel.
bool geo_corner_arc_points(const Vector_c& p0, const Vector_c& p1, const Vector_c& p2, double angle, double radius, double tolerance,
                           std::vector<Vector_c>& out);

// A cross-section, given by y and z, laid along an arc from (0, 0) to (chord, 0) that bulges to the positive side for a positive radius:
// segments + 1 rows of it replace the points. Segments below 1 are chosen and written back. Mode 0: an arc in the XY plane; 1: in XZ.
void geo_bend_profile_along_arc(std::vector<Vector_c>& points, int& segments, double chord, double radius, int mode);
