/*
 * Builds perpendicular axes from three points and turns them into matrices that lead into a frame,
 * out of it, or from one frame to another. The checked routines normalise the edges, refuse those
 * too short or too nearly in line, and only then assemble a matrix; the unchecked ones skip the
 * refusal. Every frame matrix has its axes as columns and the origin as translation, or is the
 * inverse of such a matrix. The remaining functions apply, combine and compare matrices, or turn
 * and unroll points directly.
 */
#include "geometry/geo_matrix.h"

#include <cmath>
#include <numbers>

using geometry::Cross;
using geometry::Dot;
using geometry::Length;

namespace {

using Axes_t = Vector_c[3];

constexpr double smallestSquaredNormal = 0.0001;  // of two unit vectors: about half a degree

// A corner whose point y lies in line with the first edge is read as an edge behind x.
bool frameAxes(const Vector_c& origin, const Vector_c& x, const Vector_c& y, Axes_t& axes) {
    // The second attempt helps when y lies far out at a small angle. With x = (990, 0, 0) and y =
    // (1000, 5, 0) the squared sine is about 0.000025 and is refused, but y - x = (10, 5, 0) gives
    // 0.2. Points exactly on one line fail both attempts.
    return geoFrameAxes(origin, x, y, axes) || geoFrameAxes(origin, x, origin + (y - x), axes);
}

geoMatrix4x3_t toGlobal(const Vector_c& origin, const Axes_t& axes) { return geoMatrixFromAxes(axes[0], axes[1], axes[2], origin); }
geoMatrix4x3_t toLocal(const Vector_c& origin, const Axes_t& axes) {
    // Transposing inverts the rotation only because the axes are perpendicular unit vectors. The
    // translation is then chosen so that the origin lands on zero.
    geoMatrix4x3_t matrix = geoTransposed(toGlobal(origin, axes));
    matrix.t = -geometry::TransformDirection(matrix, origin);
    return matrix;
}

// The results of geoSetLength are ignored, so a short edge or points in line yield axes that
// aren't unit vectors. Callers must already know that the points span a plane.
void uncheckedAxes(const Vector_c& origin, const Vector_c& x, const Vector_c& y, Axes_t& axes) {
    axes[0] = x - origin;
    geoSetLength(axes[0]);
    Vector_c inPlane = y - origin;
    geoSetLength(inPlane);
    axes[2] = Cross(axes[0], inPlane);
    geoSetLength(axes[2]);
    axes[1] = Cross(axes[2], axes[0]);
}

}  // namespace

bool geoSetLength(Vector_c& v, double length) {
    const double now = Length(v);
    // Written as a negated comparison so that a length that is not a number is refused as well.
    if (!(now >= 0.01)) return false;
    v = v / now * length;
    return true;
}

double geo_vector_angle(const Vector_c& a, const Vector_c& b) {
    Vector_c u = a, v = b;
    if (!geoSetLength(u) || !geoSetLength(v)) return 0;
    // Rounding can push the product of two unit vectors just past 1, where acos has no value.
    return std::acos(std::clamp(Dot(u, v), -1.0, 1.0));
}

geoMatrix4x3_t geoMatrixFromAxes(const Vector_c& x, const Vector_c& y, const Vector_c& z, const Vector_c& translation) {
    return {{{x.x, y.x, z.x}, {x.y, y.y, z.y}, {x.z, y.z, z.z}}, translation};
}

void geo_transform_points_by_matrix(int n, Vector_c* points, const geoMatrix4x3_t& matrix) {
    for (int i = 0; i < n; ++i) points[i] = geometry::TransformPoint(matrix, points[i]);
}

void geo_transform_vectors_by_matrix(int n, Vector_c* vectors, const geoMatrix4x3_t& matrix) {
    for (int i = 0; i < n; ++i) vectors[i] = geometry::TransformDirection(matrix, vectors[i]);
}

void geoTransformCoordinates(int n, double* x, double* y, double* z, const geoMatrix4x3_t& matrix) {
    for (int i = 0; i < n; ++i) {
        const Vector_c p = geometry::TransformPoint(matrix, {x[i], y[i], z[i]});
        x[i] = p.x;
        y[i] = p.y;
        z[i] = p.z;
    }
}

geoMatrix4x3_t geoTransposed(const geoMatrix4x3_t& m) {
    return {{{m.r[0][0], m.r[1][0], m.r[2][0]}, {m.r[0][1], m.r[1][1], m.r[2][1]}, {m.r[0][2], m.r[1][2], m.r[2][2]}}, {}};
}

void geo_matrix_multiply(geoMatrix4x3_t& out, const geoMatrix4x3_t& a, const geoMatrix4x3_t& b) {
    using geometry::TransformDirection, geometry::TransformPoint;
    // The columns of the product are b's axes turned by a, and its translation is b's translation
    // moved by a as a point. All four are computed before out is assigned, which is what lets out
    // be a or b.
    out = geoMatrixFromAxes(TransformDirection(a, geoMatrixAxis(b, 0)), TransformDirection(a, geoMatrixAxis(b, 1)),
                            TransformDirection(a, geoMatrixAxis(b, 2)), TransformPoint(a, b.t));
}

bool geo_matrix_multiply_checked(geoMatrix4x3_t* out, const geoMatrix4x3_t* a, const geoMatrix4x3_t* b) {
    if (!out || !a || !b) return false;
    geo_matrix_multiply(*out, *a, *b);
    return true;
}

void geo_matrix_identity(geoMatrix4x3_t& matrix) { matrix = {}; }
void geo_matrix_zero(geoMatrix4x3_t& matrix) { matrix = geoMatrixFromAxes({}, {}, {}, {}); }

bool geo_matrices_equal(const geoMatrix4x3_t& a, const geoMatrix4x3_t& b, double tolerance) {
    const auto equal = [tolerance](const Vector_c& p, const Vector_c& q) {
        // Strictly less, so with a tolerance of 0 not even a matrix and its own copy are equal.
        return std::abs(p.x - q.x) < tolerance && std::abs(p.y - q.y) < tolerance && std::abs(p.z - q.z) < tolerance;
    };
    for (int axis = 0; axis < 3; ++axis)
        if (!equal(geoMatrixAxis(a, axis), geoMatrixAxis(b, axis))) return false;
    return equal(a.t, b.t);
}

const double* geo_matrix3_multiply(double out[9], const double a[9], const double b[9]) {
    // Summed apart from out, so that out may be the same array as a or b.
    double product[9] = {};
    for (int column = 0; column < 3; ++column)
        for (int row = 0; row < 3; ++row)
            for (int k = 0; k < 3; ++k) product[3 * column + row] += a[3 * k + row] * b[3 * column + k];
    std::copy_n(product, 9, out);
    return a;
}

void geo_matrix3_identity(double m[9]) {
    if (!m) return;
    for (int i = 0; i < 9; ++i) m[i] = i % 4 == 0;
}

bool geo_frame_directions(const Vector_c& origin, const Vector_c& x, const Vector_c& y, Vector_c& a, Vector_c& b, Vector_c& c) {
    a = x - origin;
    if (!geoSetLength(a)) return false;
    b = y - origin;
    if (!geoSetLength(b)) return false;
    // Left unscaled on purpose of the callers' check: its length is the sine of the angle between
    // a and b.
    c = Cross(a, b);
    return true;
}

bool geoFrameAxes(const Vector_c& origin, const Vector_c& x, const Vector_c& y, Vector_c axes[3]) {
    Vector_c inPlane, normal;
    if (!geo_frame_directions(origin, x, y, axes[0], inPlane, normal) || !(Dot(normal, normal) > smallestSquaredNormal)) return false;
    // Gives the part of y that is perpendicular to x. For x = (10, 0, 0) and y = (3, 4, 0) seen
    // from zero, the normal is (0, 0, 0.8) and this axis (0, 0.8, 0) before scaling. Its length is
    // again the sine, which the check above keeps over the 0.01 that geoSetLength needs.
    axes[1] = Cross(normal, axes[0]);
    if (!geoSetLength(axes[1])) return false;
    axes[2] = Cross(axes[0], axes[1]);
    return geoSetLength(axes[2]);
}

bool geo_frame_points_unit(const Vector_c& origin, Vector_c& x, Vector_c& y, Vector_c& z) {
    Axes_t axes;
    if (!frameAxes(origin, x, y, axes)) return false;
    // Nothing is written until all axes exist, so the points survive a failure.
    x = origin + axes[0];
    y = origin + axes[1];
    z = origin + axes[2];
    return true;
}

bool geo_frame_points_scaled(const Vector_c& origin, Vector_c& x, Vector_c& y, Vector_c& z, double scale) {
    Vector_c ex = x - origin, ey = y - origin;
    if (!geoSetLength(ex, scale)) return false;
    x = origin + ex;
    if (!geoSetLength(ey, scale)) return false;
    const Vector_c normal = Cross(ex, ey);
    if (!(Dot(normal, normal) > 0.0001)) return false;  // the smaller the scale, the wider the angle that is refused
    ey = Cross(normal, ex);
    // ey is now as long as the cube of the scale times the sine. Below a scale of 1 this is
    // therefore stricter than the test of the normal: at 0.5 the sine must reach 0.08, about 4.6
    // degrees.
    if (!geoSetLength(ey, scale)) return false;
    y = origin + ey;
    Vector_c ez = Cross(ex, ey);
    if (!geoSetLength(ez, scale)) return false;
    z = origin + ez;
    return true;
}

bool geo_three_points_not_collinear(const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
    constexpr double degree = std::numbers::pi / 180;
    const double angle = geo_vector_angle(x - origin, y - origin);
    // Both ends of the range are tested because edges pointing in opposite directions are
    // collinear too. An edge that is too short gives the angle 0 and so also false.
    return angle > degree && std::numbers::pi - angle > degree;
}

bool geo_matrix_from_three_points(const Vector_c& origin, const Vector_c& x, const Vector_c& y, geoMatrix4x3_t& out) {
    Axes_t axes;
    if (!frameAxes(origin, x, y, axes)) return false;
    out = toGlobal(origin, axes);
    return true;
}

bool geo_inverse_matrix_from_three_points(const Vector_c& origin, const Vector_c& x, const Vector_c& y, geoMatrix4x3_t& out) {
    Axes_t axes;
    if (!frameAxes(origin, x, y, axes)) return false;
    out = toLocal(origin, axes);
    return true;
}

bool geo_inverse_matrix_from_direction(const Vector_c& origin, const Vector_c& x, const Vector_c& direction, geoMatrix4x3_t& out) {
    return geo_inverse_matrix_from_three_points(origin, x, origin + direction.GetNormal() * 1000, out);
}

void geo_plane_matrix_from_three_points(const Vector_c& origin, const Vector_c& x, const Vector_c& y, geoMatrix4x3_t& out) {
    Axes_t axes;
    uncheckedAxes(origin, x, y, axes);
    out = toLocal(origin, axes);
}

bool geo_matrix_between_systems(const Vector_c& o1, const Vector_c& x1, const Vector_c& y1, const Vector_c& o2, const Vector_c& x2,
                                const Vector_c& y2, geoMatrix4x3_t& out) {
    geoMatrix4x3_t from, to;
    if (!geo_inverse_matrix_from_three_points(o1, x1, y1, from) || !geo_matrix_from_three_points(o2, x2, y2, to)) return false;
    // A point is read in frame 1 and its coordinates are then placed in frame 2. If frame 2 is
    // frame 1 moved by (5, 0, 0), the point (1, 0, 0) becomes (6, 0, 0).
    geo_matrix_multiply(out, to, from);
    return true;
}

bool geo_matrix_between_local_systems(const Vector_c& o1, const Vector_c& x1, const Vector_c& y1, const Vector_c& o2, const Vector_c& x2,
                                      const Vector_c& y2, geoMatrix4x3_t& out) {
    Axes_t axes1, axes2;
    // Uses the strict axes, without the second reading of y that the other matrix functions allow.
    if (!geoFrameAxes(o1, x1, y1, axes1) || !geoFrameAxes(o2, x2, y2, axes2)) return false;
    geo_matrix_multiply(out, toLocal(o1, axes1), toGlobal(o2, axes2));
    return true;
}

void geo_matrix_between_local_systems_unchecked(const Vector_c& o1, const Vector_c& x1, const Vector_c& y1, const Vector_c& o2,
                                                const Vector_c& x2, const Vector_c& y2, geoMatrix4x3_t& out) {
    Axes_t axes1, axes2;
    uncheckedAxes(o1, x1, y1, axes1);
    uncheckedAxes(o2, x2, y2, axes2);
    geo_matrix_multiply(out, toLocal(o1, axes1), toGlobal(o2, axes2));
}

void geo_rotate_points_2d(const Vector_c& centre, double angle, int n, const Vector_c* offsets, Vector_c* out) {
    const double c = std::cos(angle), s = std::sin(angle);
    for (int i = 0; i < n; ++i) {
        // A copy, so out may be the same array as offsets. A quarter turn takes the offset (1, 0)
        // to (0, -1).
        const auto [x, y, z] = offsets[i];
        out[i].x = centre.x + c * x + s * y;
        out[i].y = centre.y - s * x + c * y;
    }
}

void geo_unwrap_points_around_x_axis(int n, Vector_c* points) {
    for (int i = 0; i < n; ++i) {
        Vector_c& p = points[i];
        const double radius = std::hypot(p.y, p.z);
        // The angle runs from -pi to pi, so the tube is cut open along negative z, and neighbours
        // on either side of that cut end up a whole circumference apart. At radius 2 a point on
        // the y axis gets the arc length pi.
        p = {p.x, radius * std::atan2(p.y, p.z), radius};
    }
}
