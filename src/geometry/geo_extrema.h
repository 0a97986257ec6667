#pragma once

// Axis-parallel boxes (geometry::Extrema_c) for quick tests. A fresh box is empty: extended by any other it becomes that one.
// "In plane" leaves out the axis along which the plane's normal mostly points.

#include "geometry/geo_point_array.h"

enum geoAreaSpatialRelation_e {  // of two boxes, and of two areas
    geoRelationUnknown = -1,
    geoRelationApart = 1,
    geoRelationTouching = 2,  // boxes within the tolerance of each other; areas whose boxes overlap, but without a common part
    geoRelationOverlapping = 3,
    geoRelationFirstInside = 4,
    geoRelationSecondInside = 5,
};

inline void geo_extrema_reset(geometry::Extrema_c& box) { box = {}; }
void geo_extrema_extend(const geometry::Extrema_c& by, geometry::Extrema_c& box);  // each axis for itself: `by` may be empty in z alone
void geo_extrema_grow(geometry::Extrema_c& box, double distance);                  // on every side; a negative distance shrinks it
void geo_extrema_grow_by_vector(geometry::Extrema_c& box, const Vector_c& distance);
void geo_extrema_transform(const geoMatrix4x3_t&, geometry::Extrema_c& box);  // the box around the transformed corners

// Two boxes. They are closed: touching ones overlap.
bool geo_extrema_overlap(const geometry::Extrema_c& a, const geometry::Extrema_c& b);
bool geo_extrema_overlap_tolerance(const geometry::Extrema_c& a, const geometry::Extrema_c& b, double tolerance);
bool geo_extrema_overlap_in_plane(const geometry::Extrema_c& a, const geometry::Extrema_c& b, double tolerance, const Vector_c& normal);
geoAreaSpatialRelation_e geo_extrema_relation(const geometry::Extrema_c& a, const geometry::Extrema_c& b, double tolerance);
geoAreaSpatialRelation_e geo_extrema_relation_in_plane(const geometry::Extrema_c& a, const geometry::Extrema_c& b, double tolerance,
                                                       const Vector_c& normal);
bool geo_extrema_intersect(geometry::Extrema_c& out, const geometry::Extrema_c& a, const geometry::Extrema_c& b);  // false: out is empty
bool geo_extrema_equal(const geometry::Extrema_c& a, const geometry::Extrema_c& b, double tolerance);
bool geo_extrema_equal_half(const geometry::Extrema_c& a, const geometry::Extrema_c& b);                // to half a unit
bool geo_extrema_inside(const geometry::Extrema_c& a, const geometry::Extrema_c& b, double tolerance);  // a in b
bool geo_extrema_inside_tolerance(const geometry::Extrema_c& a, const geometry::Extrema_c& b);          // within 0.01
bool geo_extrema_inside_in_plane(const geometry::Extrema_c& a, const geometry::Extrema_c& b, double tolerance, const Vector_c& normal);

// One box
constexpr double geo_coordinate_limit() { return 1e11; }
bool geo_extrema_valid(const geometry::Extrema_c&);  // every coordinate within the limit
bool geo_extrema_diagonal_within(const geometry::Extrema_c&, double length);
void geo_extrema_centre(const geometry::Extrema_c&, Vector_c& out);
void geo_extrema_corners(const geometry::Extrema_c&, Vector_c out[8]);  // x changes fastest, then y
void geo_extrema_corner_array(geoPointArray_t& out, const Vector_c& min, const Vector_c& max);

// A box with points, planes and rays
bool geo_extrema_contains_point(const Vector_c& point, const geometry::Extrema_c&, double tolerance);
bool geo_extrema_contains_point_xy(const Vector_c& point, const geometry::Extrema_c&, double tolerance);
bool geo_extrema_plane_crosses(const geometry::Extrema_c&, const Vector_c& normal, const Vector_c& planePoint);          // or touches
bool geo_extrema_ray_hit(const Vector_c& origin, const Vector_c& direction, const geometry::Extrema_c&, Vector_c& out);  // where it enters
bool geo_extrema_segment_meets(const Vector_c& start, const Vector_c& end, const geometry::Extrema_c&);
