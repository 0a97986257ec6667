#pragma once

// Points, vectors, matrices and the frames that three points make.
//
// What holds for every geo_ function:
// - Points and vectors are references; n points are a count and the first of them (any pointer when n is below 1); a segment is two points.
//   Results are written through references; a result that the caller may leave out is a pointer.
// - Lengths are model units, angles radians unless the function says degrees. Every tolerance is absolute.
// - False means that there is no answer; results then keep their value unless the function says otherwise. Nothing is ever printed.
// - "In plan" means in the XY plane, "left" the side reached by a counter-clockwise turn seen from +Z.

#include "geometry/plain.h"
#include "geometry/vector_math.h"

inline Vector_c Point3Difference(const Vector_c& a, const Vector_c& b) { return a - b; }
inline Vector_c Point3Sum(const Vector_c& a, const Vector_c& b) { return a + b; }
inline Vector_c Vector3Scale(double factor, const Vector_c& v) { return v * factor; }
inline Vector_c Vector3Cross(const Vector_c& a, const Vector_c& b) { return geometry::Cross(a, b); }
bool geoSetLength(Vector_c& v, double length = 1);  // false, and no change, when it is shorter than 0.01: too short for a direction
inline Vector_c geoLeftInPlan(const Vector_c& direction) { return {-direction.y, direction.x, 0}; }  // as long as it is in plan
double geo_vector_angle(const Vector_c& a, const Vector_c& b);  // 0 to pi; 0 when one of them is shorter than 0.01

// Matrices. The columns of r are the images of the x, y and z unit vectors.
inline Vector_c geoMatrixAxis(const geoMatrix4x3_t& m, int axis) { return {m.r[0][axis], m.r[1][axis], m.r[2][axis]}; }
geoMatrix4x3_t geoMatrixFromAxes(const Vector_c& x, const Vector_c& y, const Vector_c& z, const Vector_c& translation);
void geo_transform_points_by_matrix(int n, Vector_c* points, const geoMatrix4x3_t&);
void geo_transform_vectors_by_matrix(int n, Vector_c* vectors, const geoMatrix4x3_t&);  // without the translation
void geoTransformCoordinates(int n, double* x, double* y, double* z, const geoMatrix4x3_t&);
geoMatrix4x3_t geoTransposed(const geoMatrix4x3_t&);  // without a translation; turns a rotation back
void geo_matrix_multiply(geoMatrix4x3_t& out, const geoMatrix4x3_t& a, const geoMatrix4x3_t& b);  // first b, then a; out may be either
bool geo_matrix_multiply_checked(geoMatrix4x3_t* out, const geoMatrix4x3_t* a, const geoMatrix4x3_t* b);  // false when one is null
void geo_matrix_identity(geoMatrix4x3_t&);
void geo_matrix_zero(geoMatrix4x3_t&);
bool geo_matrices_equal(const geoMatrix4x3_t& a, const geoMatrix4x3_t& b, double tolerance);  // each number by less than the tolerance

// Nine plain doubles: the images of the x, y and z unit vectors, one after the other.
const double* geo_matrix3_multiply(double out[9], const double a[9], const double b[9]);  // first b, then a; answers a
void geo_matrix3_identity(double m[9]);                                                   // null is accepted

// Frames. Three points (origin, a point on the x axis, a point in the xy plane on the side of y) make a right-handed system of
// perpendicular unit vectors. There is none when a direction is shorter than 0.01 or both lie within about half a degree of one line.
// The two operations on points overwrite x and y even when they fail later: give them copies.
bool geo_frame_directions(const Vector_c& origin, const Vector_c& x, const Vector_c& y, Vector_c& a, Vector_c& b, Vector_c& c);
bool geoFrameAxes(const Vector_c& origin, const Vector_c& x, const Vector_c& y, Vector_c axes[3]);  // exact far from the origin too
bool geo_frame_points_unit(const Vector_c& origin, Vector_c& x, Vector_c& y, Vector_c& z);  // where y fails, it is read as an offset from x
bool geo_frame_points_scaled(const Vector_c& origin, Vector_c& x, Vector_c& y, Vector_c& z, double scale);  // axis points at this distance
bool geo_three_points_not_collinear(const Vector_c& origin, const Vector_c& x, const Vector_c& y);          // by more than one degree

bool geo_matrix_from_three_points(const Vector_c& origin, const Vector_c& x, const Vector_c& y, geoMatrix4x3_t& toGlobal);
bool geo_inverse_matrix_from_three_points(const Vector_c& origin, const Vector_c& x, const Vector_c& y, geoMatrix4x3_t& toLocal);
bool geo_inverse_matrix_from_direction(const Vector_c& origin, const Vector_c& x, const Vector_c& direction, geoMatrix4x3_t& toLocal);
// The same without a check, for points that are known to make a frame.
void geo_plane_matrix_from_three_points(const Vector_c& origin, const Vector_c& x, const Vector_c& y, geoMatrix4x3_t& toLocal);

// The motion that carries frame 1 onto frame 2.
bool geo_matrix_between_systems(const Vector_c& o1, const Vector_c& x1, const Vector_c& y1, const Vector_c& o2, const Vector_c& x2,
                                const Vector_c& y2, geoMatrix4x3_t& out);
// From coordinates in frame 2 to coordinates in frame 1.
bool geo_matrix_between_local_systems(const Vector_c& o1, const Vector_c& x1, const Vector_c& y1, const Vector_c& o2, const Vector_c& x2,
                                      const Vector_c& y2, geoMatrix4x3_t& out);
void geo_matrix_between_local_systems_unchecked(const Vector_c& o1, const Vector_c& x1, const Vector_c& y1, const Vector_c& o2,
                                                const Vector_c& x2, const Vector_c& y2, geoMatrix4x3_t& out);

// Points given as offsets from the centre, turned clockwise about it; `out` keeps its z.
void geo_rotate_points_2d(const Vector_c& centre, double angle, int n, const Vector_c* offsets, Vector_c* out);
// A tube around the x axis, rolled out: (x, y, z) becomes (x, length of the arc from the z axis towards y, radius).
void geo_unwrap_points_around_x_axis(int n, Vector_c* points);
