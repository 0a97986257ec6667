#pragma once

// A point and a polygon: inside or not, how near to the outline, where on it. Polygons are closed implicitly.

#include <vector>

#include "geometry/geo_point_array.h"

// In plan, by winding number: 0 inside, 1 outside; 2 and 3 the same within the tolerance of the outline, and 2 exactly on it.
int geo_point_in_polygon_code(const Vector_c& point, int n, const Vector_c* polygon, double tolerance);
// A positive tolerance includes the outline. "3d" looks along the polygon's normal.
bool geo_point_in_polygon(const Vector_c& point, int n, const Vector_c* polygon, double tolerance);
bool geo_point_in_polygon_3d(const Vector_c& point, int n, const Vector_c* polygon, double tolerance);
bool geo_point_in_polygon_vector(const Vector_c& point, const std::vector<Vector_c>& polygon, double tolerance);  // the same

// In plan, by counting crossings: faster; a point on the outline may go either way.
bool geo_point_in_polygon_crossing(const Vector_c* polygon, int n, const Vector_c& point);
bool geo_point_in_polygon_array(const geoPointArray_t& polygon, const Vector_c& point);
bool geo_point_in_polygon_crossing_xy(const toolArray_c<double>& x, const toolArray_c<double>& y, const Vector_c& point);
bool geo_point_in_or_on_polygon(const geoPointArray_t& polygon, const Vector_c& point, double tolerance);

// Snapping, in space: vertices before edges, the first one that lies within the tolerance.
bool geo_snap_to_polygon(const geoPointArray_t& polygon, const Vector_c& point, double tolerance, Vector_c& out, bool& isVertex);
bool geo_snap_to_polygon_vertex(const geoPointArray_t& polygon, const Vector_c& point, double tolerance, Vector_c& out);
bool geo_snap_to_polygon_edge(const geoPointArray_t& polygon, const Vector_c& point, double tolerance, Vector_c& out);

// Distance to the nearest edge, positive inside a polygon that is counter-clockwise about the normal; 9e19 without a usable edge.
void geo_signed_distance_to_polygon(const Vector_c& point, const Vector_c* polygon, int n, const Vector_c& normal, double& distance);
bool geo_point_inside_polygon_by(const Vector_c* polygon, int n, const Vector_c& point, bool& inside, double margin);

bool geo_point_near_polygon_lines(const geoPointArray_t& polygon, const Vector_c& point, double radius);  // edges as infinite lines
bool geo_points_near_same_edge(const geoPointArray_t& polygon, const Vector_c& p1, const Vector_c& p2, double radius);
bool geo_nearest_edge_foot(const geoPointArray_t& polygon, const Vector_c& point, Vector_c& out);  // of the feet that lie on their edges
void geo_closest_point_on_polyline(Vector_c& out, const std::vector<Vector_c>& polyline, const Vector_c& point);  // nearest in plan
