#pragma once

// Paths of straight and circular pieces.

#include "geometry/geo_point_array.h"

// From start to end, straight for radius 0. An arc is the minor one; it bulges towards its side, a direction that with the chord spans
// the arc's plane.
struct geoElement_t {
    Vector_c start, end;
    double radius = 0;
    Vector_c side{};
};

double geo_arc_length(const Vector_c& start, const Vector_c& end, double radius);  // a radius that is too short: its half circle
bool geo_arc_point_at(const geoElement_t&, double fraction, Vector_c& out);        // of the length; false for a negative radius

// The arc turns clockwise, seen from the tip of the normal.
bool geo_arc_midpoint(const Vector_c& centre, const Vector_c& start, const Vector_c& end, const Vector_c& normal, Vector_c& out);
bool geo_arc_centre_from_tangent(Vector_c& centre, const Vector_c& start, const Vector_c& end, const Vector_c& tangentAtStart);

// Where a line meets an arc; it may pass the arc's plane at up to twice the tolerance. Appends to `out`.
bool geo_arc_line_intersections(const geoElement_t& arc, const Vector_c& p, const Vector_c& q, double tolerance, bool segmentOnly,
                                geoPointArray_t& out);
// A segment that leaves the arc's plane counts where it crosses the chord: the point is the arc's beside that.
bool geo_arc_segment_intersection(const geoElement_t& arc, const Vector_c& b1, const Vector_c& b2, Vector_c& out, double tolerance,
                                  bool segmentOnly);
bool geo_element_intersection(const geoElement_t& a, const geoElement_t& b, Vector_c& out, double tolerance);

bool geo_arc_nearest_point(const geoElement_t& arc, const Vector_c& point, Vector_c& out);  // false beside the arc
bool geo_element_nearest_point(const Vector_c& point, const geoElement_t&, Vector_c& out);
bool geo_point_near_element(const Vector_c& point, const geoElement_t&, double tolerance);
