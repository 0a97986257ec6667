#pragma once

// A private coordinate system for work in the plane of a face, apart from the current one. There is one for the process: set it and
// convert at once. Before the first set every point becomes (0, 0, 0).

#include "geometry/geo_matrix.h"

void geo_set_plane_system_by_three_points(const Vector_c& origin, const Vector_c& x, const Vector_c& y);  // three that span a plane
void geo_points_to_plane_system(int n, Vector_c* points);  // in place: x and y in the plane, z the distance from it
void geo_coordinates_to_plane_system(int n, double* x, double* y, double* z);
void geo_coordinates_from_plane_system(int n, double* x, double* y, double* z);

bool geo_plane_basis_from_normal(const Vector_c& normal, Vector_c& u, Vector_c& v);  // normal, u, v: right-handed; u is level if it can be
