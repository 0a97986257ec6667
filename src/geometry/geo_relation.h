#pragma once

// Where points lie on lines, where lines and planes meet, angles between directions. A and B are the ends of a segment or two points of a
// line; lines are infinite.

#include "geometry/geo_point_array.h"

// Points and lines
enum geoPointPlace_e { geoOffLine = 100, geoBeyondEnd = 101, geoOnSegment = 102, geoBeforeStart = 103 };

bool geo_point_between(const Vector_c& p, const Vector_c& a, const Vector_c& b);  // on the segment, ends included
bool geo_closest_point_on_line(const Vector_c& p, const Vector_c& a, const Vector_c& b, Vector_c& out);
bool geo_point_on_line(const Vector_c& p, const Vector_c& a, const Vector_c& b, double tolerance);
bool geo_point_foot_on_segment(const Vector_c& p, const Vector_c& a, const Vector_c& b, double tolerance);  // near it, and beside it
geoPointPlace_e geo_classify_point(const Vector_c& p, const Vector_c& a, const Vector_c& b, double tolerance);
inline geoPointPlace_e geo_classify_point_exact(const Vector_c& p, const Vector_c& a, const Vector_c& b) {
    return geo_classify_point(p, a, b, 1e-6);
}
inline bool geo_point_on_segment_code(const Vector_c& p, const Vector_c& a, const Vector_c& b, double tolerance) {
    return geo_classify_point(p, a, b, tolerance) == geoOnSegment;
}

// Angles, from 0 to pi
int geo_quadrant(const Vector_c& vector, double tolerance);                        // 1 to 4 in plan, 1 for a null vector; 0 for none
double geo_angle_between(const Vector_c& a, const Vector_c& b, double tolerance);  // of the cosine, for 0 and pi
double geo_angle_between_clamped(const Vector_c& a, const Vector_c& b);
double geo_direction_angle(const Vector_c& vector, int quadrants);  // from the x axis; with 3 it goes on to 2 pi below that axis
bool geo_bisector(const Vector_c& a, const Vector_c& b, Vector_c& out);

// Intersections of lines. The parameters run from 0 at the first point of a line to 1 at the second.
// Where line a, seen along the direction, crosses line b; they must be long enough for a crossing to be certain. Without one the point is
// b1, or a1 when b runs along the direction, and the parameters are 0.
bool geo_line_intersection_along(Vector_c& out, const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2,
                                 const Vector_c& direction, double* t = nullptr, double* u = nullptr);
// The point of line a that is nearest to line b, moved towards b by the factor. Without one: zero, and -1 for the parameters.
bool geo_line_closest_approach(const Vector_c a[2], const Vector_c b[2], Vector_c& out, double* t, double* u, double factor);
// Lines that pass each other within the tolerance meet half-way, or at the factor.
bool geo_line_intersection(const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2, Vector_c& out, double tolerance);
bool geo_lines_intersect(const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2, double tolerance);
bool geo_line_intersection_factor(const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2, Vector_c& out,
                                  double tolerance, double factor);

// Planes
bool geo_segment_plane_intersection(const Vector_c& start, const Vector_c& end, const Vector_c& planePoint, const Vector_c& normal,
                                    Vector_c& out, bool& within);  // `within` is set when the segment itself meets the plane, never cleared
bool geo_line_from_point_plane_offset(const Vector_c& point, const Vector_c& direction, double distance, const Vector_c& planePoint,
                                      const Vector_c& normal, Vector_c& out);  // so far before the line meets the plane
bool geo_three_planes_point(const Vector_c& point1, const Vector_c& normal1, const Vector_c& point2, const Vector_c& normal2,
                            const Vector_c& point3, const Vector_c& normal3, Vector_c& out);
void geo_project_to_plane(Vector_c& out, const Vector_c& point, const Vector_c& planePoint, const Vector_c& normal);

// Points in place, into and out of the system of three points.
inline bool geo_points_to_system(const Vector_c& origin, const Vector_c& x, const Vector_c& y, geoPointArray_t& points) {
    return geo_point_array_to_system(origin, x, y, points);
}
bool geo_points_from_system(const Vector_c& origin, const Vector_c& x, const Vector_c& y, geoPointArray_t& points);

// Boxes
void geo_segment_extrema(const Vector_c& a, const Vector_c& b, Vector_c& min, Vector_c& max);
bool geo_segment_meets_box(const Vector_c& start, const Vector_c& end, const Vector_c& corner1, const Vector_c& corner2);  // a quick guess
bool geo_point_in_offset_box(const Vector_c& point, const Vector_c& first, const Vector_c& second, const Vector_c& size);
