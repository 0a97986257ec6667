#pragma once

// A polygon as a whole: plane, area, centroid, orientation. A polygon is n points, closed implicitly: its first is not repeated.
// Counter-clockwise is seen from +Z. A plane is a unit normal and its dot product with a point of the plane.

#include <vector>

#include "geometry/geo_matrix.h"

// Plane and orientation. No plane: fewer than 3 points, or an area below 0.005; the normal is then the short vector of twice that area.
bool geo_polygon_plane(int n, const Vector_c* points, Vector_c& normal, double& distance);
bool geo_polygon_normal(int n, const Vector_c* points, Vector_c& normal);
bool geo_plane_from_three_points(const Vector_c& p1, const Vector_c& p2, const Vector_c& p3, Vector_c& normal, double& distance);
bool geo_polygon_is_planar(int n, const Vector_c* points, double tolerance);
bool geo_polygon_is_planar_default(int n, const Vector_c* points);  // within 0.001
bool geo_polygon_is_clockwise(int n, const Vector_c* points);       // also when it has no plane or stands upright
bool geo_triangle_is_clockwise(const Vector_c& p1, const Vector_c& p2, const Vector_c& p3);
bool geo_polygon_orientation(const Vector_c* points, int n, bool& clockwise);
bool geo_polygon_unit_normal(const Vector_c* points, int n, Vector_c& normal);  // of the smallest polygon too

struct geoNormalAndSize_t {
    double size;  // twice the area
    Vector_c normal;
};
geoNormalAndSize_t geo_polygon_normal_and_size(const std::vector<Vector_c>&);  // not a number for fewer than 3 points

bool geo_polygon_axes(int n, const Vector_c* points, Vector_c& x, Vector_c& y, Vector_c& z);                // x along the first edge
bool geo_polygon_system_points(const Vector_c* points, int n, Vector_c& origin, Vector_c& x, Vector_c& y);  // the first corner that turns
bool geo_polygon_make_counter_clockwise(int n, Vector_c* points);  // true when it has been reversed; slivers are left alone
void geo_polygon_reverse(int n, Vector_c* points);                 // p1, p0, p(n-1) … p2

// Turns. The turn at b, between a and c, is positive where the polygon turns counter-clockwise about the normal.
bool geo_vertex_turn_ok(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& normal);  // over -0.1
int geo_first_turn_against_normal(int n, const Vector_c* points, const Vector_c& normal);                  // 0 when there is none
void geo_polygon_drop_vertices_along_normal(int& n, Vector_c* points, const Vector_c& normal);             // those whose turn is over -0.1

// Area and centroid
struct geoAreaAccumulator_t {
    Vector_c area;      // its length is the area
    Vector_c centroid;  // times the area
};
void geo_accumulator_clear(geoAreaAccumulator_t&);
void geo_triangle_accumulate(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& normal, geoAreaAccumulator_t&);
bool geo_polygon_accumulate(int n, const Vector_c* points, geoAreaAccumulator_t&);
double geo_polygon_area(int n, const Vector_c* points);
bool geo_polygon_has_area(const Vector_c* points, int n, double& area);   // over 0.001
void geo_polygon_centroid(Vector_c& out, int n, const Vector_c* points);  // the first point when it has no area
void geo_polygon_with_holes_centroid(Vector_c& out, int n, const Vector_c* points, int holes, const int* holeCounts,
                                     const Vector_c* const* holePoints);  // zero when nothing is left
bool geo_points_mean(const Vector_c* points, int n, Vector_c& out);       // of 3 and more

// Comparison of planes
bool geo_plane_difference(const Vector_c& normalA, const Vector_c& pointA, const Vector_c& normalB, const Vector_c& pointB, double scale,
                          double weightA, double weightB, double& difference);  // 0 alike, below 1 in any case
bool geo_planes_coincide(double distance1, const Vector_c& normal1, double distance2, const Vector_c& normal2, bool facing,
                         double distanceTolerance, double normalTolerance);  // facing: only with opposite normals
bool geo_polygons_plane_difference(int n1, const Vector_c* points1, int n2, const Vector_c* points2, double& difference);
