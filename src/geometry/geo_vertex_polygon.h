#pragma once

// Polygons whose vertices carry attributes: n records, closed implicitly.

#include <cstdint>

#include "geometry/geo_matrix.h"

struct geoVertexRecord_t {
    Vector_c point;
    int32_t first = 0, second = 0;
    double real[4] = {};
};

double geo_vertex_polygon_signed_area(int n, const geoVertexRecord_t*);     // in plan, positive when counter-clockwise
bool geo_vertex_polygon_make_counter_clockwise(int n, geoVertexRecord_t*);  // true when it has been reversed
void geo_vertex_polygon_reverse(int n, geoVertexRecord_t*);
void geo_swap_vertex_records(geoVertexRecord_t& a, geoVertexRecord_t& b);
bool geo_vertex_records_match(const geoVertexRecord_t& a, const geoVertexRecord_t& b, double positionTolerance, double attributeTolerance);

// A new record behind `position`. `values` has one number for each record; the new one gets that of its neighbour. True: it was full.
bool geo_vertex_polygon_insert(int32_t* values, geoVertexRecord_t*, int& n, int position, const Vector_c& point, int32_t second,
                               int maximum);
bool geo_vertex_polygon_remove_short_edges(int& n, geoVertexRecord_t*);  // up to 0.3; false, and no change, when fewer than 3 are left

// When one coordinate of all records lies within the tolerance of the first one's, it becomes exactly that; otherwise nothing changes.
// A tolerance that is negative or over 10 counts as 0.1.
bool geo_points_flatten(int n, double tolerance, geoVertexRecord_t*, double Vector_c::*coordinate = &Vector_c::z);
