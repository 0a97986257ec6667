#pragma once

// Polygons and polylines cleaned, offset and cut. Offsets are in plan and keep heights; a positive distance goes to the right of each edge:
// out of a counter-clockwise polygon. A polyline in a point array is closed when its last point lies on its first.

#include <vector>

#include "geometry/geo_point_array.h"

bool geo_polygon_remove_short_edges(int& n, Vector_c* points, bool closed);  // up to 0.3; false when fewer than 3 points are left
void geo_polygon_remove_close_points(const std::vector<Vector_c>& points, double tolerance, std::vector<Vector_c>& out);  // leaves 3
bool geo_polygon_is_convex(const std::vector<Vector_c>& points, double duplicateTolerance, double turnTolerance);

bool geo_segment_offset(double distance, Vector_c& a, Vector_c& b);  // false when it is shorter than 0.01 in plan
void geo_corner_offset(double distance, const Vector_c& vertex, const Vector_c& previous, const Vector_c& next, Vector_c& out);
bool geo_polygon_offset(int n, Vector_c* points, double distance);
bool geo_polyline_offset(double distance, geoPointArray_t& points);  // open or closed; two points too close together: false, and none left
bool geo_closed_polyline_offset(double distance, geoPointArray_t& points);

// 1 found, 0 none, -1 on one line, -2 parallel; the z of `out` stays.
int geo_segment_intersection_2d(const Vector_c& a0, const Vector_c& a1, const Vector_c& b0, const Vector_c& b1, Vector_c& out);

// These append to `out`, with z = 0.
void geo_line_polygon_intersections(const geoPointArray_t& polygon, const Vector_c& p1, const Vector_c& p2, geoPointArray_t& out);
void geo_line_polygons_intersections(const toolArray_c<geoPointArray_t>& polygons, const Vector_c& p1, const Vector_c& p2,
                                     geoPointArray_t& out);
bool geo_segment_polygon_intersections(const geoPointArray_t& polygon, const Vector_c& a, const Vector_c& b, geoPointArray_t& out);

bool geo_segments_cross(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& d);  // touching is no crossing
bool geo_polygon_self_intersects(const std::vector<Vector_c>& polygon);

void geo_polyline_clip_at_plane(const Vector_c plane[3], std::vector<Vector_c>& polyline);  // keeps the part behind the plane
