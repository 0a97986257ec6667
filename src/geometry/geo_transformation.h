#pragma once

// The current coordinate system: the user's work plane, to which picked, computed and shown points are local while the model is global.
// The application owns it, and all libraries share it. Whoever changes it for a computation restores it on every way out; the scope
// geometry::SystemScope does that. Until a callback object is installed, each operation throws std::logic_error.

#include <memory>

#include "base/tools/tool_array_template.h"
#include "geometry/current_system.h"
#include "geometry/geo_matrix.h"

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>&);  // swaps it with the installed one

void geo_get_current_transformation(geoTransformation_t& out);
void geo_set_current_transformation(const geoTransformation_t&);
void geo_reset_transformation_to_global();
void geo_get_to_global_matrix(geoMatrix4x3_t& out);
void geo_get_to_local_matrix(geoMatrix4x3_t& out);
void geo_get_global_axes_in_local(Vector_c& x, Vector_c& y, Vector_c& z);
bool geo_transformations_equal(const geoTransformation_t& a, const geoTransformation_t& b);  // within 0.01, whatever their stamps

// Conversions, in place. A vector has no place: it is only turned.
void geo_transform_points_to_global(int n, Vector_c* points);
void geo_transform_points_to_local(int n, Vector_c* points);
void geo_transform_vectors_to_global(int n, Vector_c* vectors);
void geo_transform_vectors_to_local(int n, Vector_c* vectors);
void geo_transform_point_to_global(Vector_c& point);
void geo_transform_point_to_local(Vector_c& point);
void geo_transform_vector_to_global(Vector_c& vector);
void geo_transform_vector_to_local(Vector_c& vector);
void geo_transform_coordinates_to_global(int n, double* x, double* y, double* z);
void geo_transform_coordinates_to_local(int n, double* x, double* y, double* z);
void geo_transform_segments_to_global(int n, Vector_c* segments);  // 2 n points
void geo_transform_segments_to_local(int n, Vector_c* segments);
void geo_transform_point_array_to_global(int n, toolArray_c<Vector_c>& points);  // the first n, or as many as there are
void geo_transform_point_array_to_local(int n, toolArray_c<Vector_c>& points);
void geo_transform_all_points_to_local(toolArray_c<Vector_c>& points);

// Another current system. The n points are local ones and follow: they keep their global place.
// Three points, themselves local unless the name says global, make a system unless a direction is shorter than 0.01 or both lie within
// one degree of one line; then nothing changes.
void geo_change_transformation(const geoTransformation_t&, int n = 0, Vector_c* points = nullptr);
bool geo_set_transformation_by_three_points(const Vector_c& origin, const Vector_c& x, const Vector_c& y, int n = 0,
                                            Vector_c* points = nullptr);
bool geo_set_transformation_by_three_points_only(const Vector_c& origin, const Vector_c& x, const Vector_c& y);
bool geo_set_transformation_by_three_global_points(const Vector_c& origin, const Vector_c& x, const Vector_c& y, int n = 0,
                                                   Vector_c* points = nullptr);
void geo_set_transformation_from_axes(const Vector_c& origin, const double toLocal[9]);  // the x axis is numbers 0, 3 and 6
void geo_drop_transformation_to_xy_plane();  // a level system comes down to height 0, any other becomes the global one

// Records that nobody has made current yet: of three global points, and of the standard slanting view, which has no origin and no stamp.
bool geo_make_transformation_record(geoTransformation_t& out, const Vector_c& origin, const Vector_c& x, const Vector_c& y);
void geo_make_view_transformation(geoTransformation_t& out);

// The scaling transformation enlarges every system that three points make, for readers of drawings in another scale: local lengths are
// global ones times the factors. It is the identity until set; whoever sets it resets it. Points that are null or make no frame, or a
// factor of zero, reset it and answer false.
void geo_get_scaling_transformation(geoTransformation_t& out);
void geo_set_scaling_transformation(const geoTransformation_t&);
bool geo_set_scaling_by_three_points(const Vector_c* origin, const Vector_c* x, const Vector_c* y, double alongX, double alongY,
                                     double alongZ);
geoTransformation_t& geo_make_scaling_transformation(geoTransformation_t& out, const Vector_c& a, const Vector_c& b, const Vector_c& c,
                                                     double alongA, double alongB, double alongC);
