/*
 * Keeps one process-wide pair of matrices, into the plane of a face and back, which the setter
 * replaces together and the converters read; the basis function uses neither.
 */
#include "geometry/geo_plane_system.h"

#include <cmath>

namespace {

constexpr geoMatrix4x3_t nothing{{{0, 0, 0}, {0, 0, 0}, {0, 0, 0}}, {}};
geoMatrix4x3_t toPlane = nothing, fromPlane = nothing;

}  // namespace

void geo_set_plane_system_by_three_points(const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
    geo_plane_matrix_from_three_points(origin, x, y, toPlane);
    // The inverse of a rotation is its transpose, and the plane's zero point goes back to the
    // origin.
    fromPlane = geoTransposed(toPlane);
    fromPlane.t = origin;
}

void geo_points_to_plane_system(int n, Vector_c* points) { geo_transform_points_by_matrix(n, points, toPlane); }
void geo_coordinates_to_plane_system(int n, double* x, double* y, double* z) { geoTransformCoordinates(n, x, y, z, toPlane); }
void geo_coordinates_from_plane_system(int n, double* x, double* y, double* z) { geoTransformCoordinates(n, x, y, z, fromPlane); }

bool geo_plane_basis_from_normal(const Vector_c& normal, Vector_c& u, Vector_c& v) {
    Vector_c n = normal;
    if (!geoSetLength(n)) return false;
    // A vertical normal crossed with z would give zero, so x is mixed in: (0, 0, 1) gives u = (0,
    // 1, 0).
    const bool upright = std::abs(std::abs(n.z) - 1) < 0.001;
    u = geometry::Cross(n, {upright ? 1.0 : 0.0, 0, 1});
    v = geometry::Cross(n, u);
    return geoSetLength(u) && geoSetLength(v);
}
