#pragma once

// Points and the work plane of imports and exports. Plain coordinates are in the current plane; a scope of the library's SystemScope
// brings the plane before back. What is constructed is left alone when the answer is 0.

#include "geometry/current_system.h"
#include "geometry/vector_math.h"

class qz_point_c {  // keeps its place in space whatever plane becomes the current one
public:
    qz_point_c(const Vector_c& local = {}) : global(geometry::ToGlobal(local)) {}
    operator Vector_c() const { return geometry::ToLocal(global); }

private:
    Vector_c global;
};

int qz_point_extension(Vector_c& out, const Vector_c& a, const Vector_c& b, double distance);   // on their line, beyond b
int qz_point_orthogonal(Vector_c& out, const Vector_c& a, const Vector_c& b, double distance);  // from a, in plan to the left of a→b
// The intersection is a + t (b - a).
int qz_line_line_intersection(Vector_c& out, const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& d,
                              double& t);  // in plan
int qz_line_plane_intersection(Vector_c& out, const Vector_c& a, const Vector_c& b, const Vector_c& p, const Vector_c& q, const Vector_c& r,
                               double& t);

int qz_set_plane(const Vector_c& origin, const Vector_c& x, const Vector_c& inPlane);  // 0: they lie on a line
// Quarter turns: a about z; b and c, 0 or 1 for none, replace what stands before them.
int qz_set_plane_by_axes(const Vector_c& origin, int a, int b, int c);

geoTransformation_t qz_plane_at(const Vector_c& origin);  // the current plane, moved
