#pragma once

// Loops that lie in a plane of space, polylines, and rectangles. A loop is closed implicitly; its plane is given by three points.

#include <span>
#include <vector>

#include "geometry/geo_point_array.h"
#include "geometry/geo_shape_primitives.h"

bool geo_point_in_planar_loop(const Vector_c& point, const Vector_c& origin, const Vector_c& x, const Vector_c& y,
                              const geoPointArray_t& loop, double boundaryTolerance, double planeTolerance, bool* offPlane = nullptr);
// False when the point lies beside every edge.
bool geo_nearest_point_on_planar_loop(const Vector_c& point, const Vector_c& origin, const Vector_c& x, const Vector_c& y,
                                      const geoPointArray_t& loop, Vector_c& out);

struct geoLoopPlace_t {
    int edge;                 // from this point to the next
    double fromStart, toEnd;  // distances along it
};
bool geo_locate_point_on_loop(const Vector_c& point, double tolerance, const geoPointArray_t& loop, std::vector<geoLoopPlace_t>& out);

// In the same order, each point within 0.01 of its partner.
bool geo_points_equal(std::span<const Vector_c> a, std::span<const Vector_c> b);
bool geo_loop_arrays_equal(const toolArray_c<geoPointArray_t>& a, const toolArray_c<geoPointArray_t>& b);
void geo_points_reverse_range(geoPointArray_t& points, int first, int last);
bool geo_points_set_at(geoPointArray_t& points, int index, const Vector_c& point);
int geo_points_to_segments(const std::vector<Vector_c>& points, std::vector<geometry::Segment_t>& out);  // appends; answers the new count

// Values at the points of a polyline, integrated along it. A row of another length than the polyline gives 0.
bool geo_polyline_integrate(const geoPointArray_t& polyline, std::span<const double> x, std::span<const double> y,
                            std::span<const double> z, double factor, Vector_c& out);
// Sideways by a as seen from above, by b as seen along x, by c as seen along y. Corners stay corners.
void geo_polyline_offset_three_planes(geoPointArray_t& polyline, double a, double b, double c);

// Rectangles: four corners in order, sides measured in plan. Heights are those of a load over the rectangle.
bool geo_rectangle_sides(const geoPointArray_t& points, double& a, double& b);
bool geo_points_form_rectangle(const geoPointArray_t& points, double tolerance);  // a fifth point may close it
bool geo_rectangle_area_volume(const geoPointArray_t& points, double& area, double& volume);
bool geo_rectangle_load_centre(const geoPointArray_t& points, Vector_c& out);  // false also when the load adds up to nothing
