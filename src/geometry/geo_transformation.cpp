/*
 * Moves coordinates between the global system and a current local one, and builds and installs
 * such systems. The current and the scaling transformation live behind one installed callback,
 * which must be in place before they are read or set. A new frame passes through
 * geo_make_transformation_record, which mixes in the scaling, and geo_change_transformation, which
 * installs it and carries the caller's points along. Setting the scaling doesn't rebuild the
 * current system here; records made afterwards take it in.
 */
#include "geometry/geo_transformation.h"

#include <stdexcept>
#include <utility>

using geometry::TransformDirection;

namespace {

// A static inside a function exists from the first call on, so code that runs during static
// initialisation can install a callback too. The reference lets the pointer itself be swapped.
std::unique_ptr<trGlobalTranformationsCallback_i>& installed() {
    static std::unique_ptr<trGlobalTranformationsCallback_i> callback;
    return callback;
}

trGlobalTranformationsCallback_i& callback() {
    if (!installed()) throw std::logic_error("Global transformation callback not set");
    return *installed();
}

// Fetches the system anew into a record of its own, which a later change of the current system
// leaves as it is.
geoTransformation_t current() {
    geoTransformation_t system;
    callback().GetCurrentTransformation(&system);
    return system;
}

geoTransformation_t scaling() {
    geoTransformation_t system;
    callback().GetScalingTransformation(&system);
    return system;
}

void transformArray(int n, toolArray_c<Vector_c>& points, const geoMatrix4x3_t& matrix) {
    // The count is cut to the array's, and the test for zero comes before the first element is
    // touched, since an empty array has none.
    if (n = std::min(n, points.Count()); n > 0) geo_transform_points_by_matrix(n, &points[0], matrix);
}

// Wide apart, so that a scaling current system can't bring the points too close together.
bool spreadFrame(const Vector_c& origin, Vector_c& x, Vector_c& y) {
    // Receives the third point of the frame, which isn't needed here.
    Vector_c z;
    return geo_three_points_not_collinear(origin, x, y) && geo_frame_points_scaled(origin, x, y, z, 1000);
}

// The frame must be global, the points local to the system still current. The record is made
// first, so a failure changes neither the points nor the current system.
bool changeToFrame(const Vector_c& origin, const Vector_c& x, const Vector_c& y, int n, Vector_c* points) {
    geoTransformation_t system;
    if (!geo_make_transformation_record(system, origin, x, y)) return false;
    geo_change_transformation(system, n, points);
    return true;
}

}  // namespace

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>& callback) {
    // The caller gets the former callback back and owns it, so a second call with the same pointer
    // restores it. An empty pointer uninstalls.
    installed().swap(callback);
}

void geo_get_current_transformation(geoTransformation_t& out) { callback().GetCurrentTransformation(&out); }
void geo_set_current_transformation(const geoTransformation_t& system) { callback().SetCurrentTransformation(system); }

void geo_reset_transformation_to_global() {
    geoTransformation_t global;
    // A default record serves as the global system, but it still gets a stamp of its own like
    // other systems set here.
    global.stamp = callback().NextTransformationStamp();
    geo_set_current_transformation(global);
}

void geo_get_to_global_matrix(geoMatrix4x3_t& out) { out = current().toGlobal; }
void geo_get_to_local_matrix(geoMatrix4x3_t& out) { out = current().toLocal; }

void geo_get_global_axes_in_local(Vector_c& x, Vector_c& y, Vector_c& z) {
    // The images of the global axes are read straight from the matrix. They need not have length
    // one when the system was made with a scaling.
    const geoMatrix4x3_t toLocal = current().toLocal;
    x = geoMatrixAxis(toLocal, 0);
    y = geoMatrixAxis(toLocal, 1);
    z = geoMatrixAxis(toLocal, 2);
}

bool geo_transformations_equal(const geoTransformation_t& a, const geoTransformation_t& b) {
    // Stamps are left out, so two systems made at different times can be equal.
    return geo_matrices_equal(a.toGlobal, b.toGlobal, 0.01) && geo_matrices_equal(a.toLocal, b.toLocal, 0.01);
}

void geo_transform_points_to_global(int n, Vector_c* points) { geo_transform_points_by_matrix(n, points, current().toGlobal); }
void geo_transform_points_to_local(int n, Vector_c* points) { geo_transform_points_by_matrix(n, points, current().toLocal); }
void geo_transform_vectors_to_global(int n, Vector_c* vectors) { geo_transform_vectors_by_matrix(n, vectors, current().toGlobal); }
void geo_transform_vectors_to_local(int n, Vector_c* vectors) { geo_transform_vectors_by_matrix(n, vectors, current().toLocal); }
void geo_transform_point_to_global(Vector_c& point) { geo_transform_points_to_global(1, &point); }
void geo_transform_point_to_local(Vector_c& point) { geo_transform_points_to_local(1, &point); }
void geo_transform_vector_to_global(Vector_c& vector) { geo_transform_vectors_to_global(1, &vector); }
void geo_transform_vector_to_local(Vector_c& vector) { geo_transform_vectors_to_local(1, &vector); }
void geo_transform_coordinates_to_global(int n, double* x, double* y, double* z) {
    geoTransformCoordinates(n, x, y, z, current().toGlobal);
}
void geo_transform_coordinates_to_local(int n, double* x, double* y, double* z) { geoTransformCoordinates(n, x, y, z, current().toLocal); }
// A segment is two points in a row, so n segments are 2n points.
void geo_transform_segments_to_global(int n, Vector_c* segments) { geo_transform_points_to_global(2 * n, segments); }
void geo_transform_segments_to_local(int n, Vector_c* segments) { geo_transform_points_to_local(2 * n, segments); }
void geo_transform_point_array_to_global(int n, toolArray_c<Vector_c>& points) { transformArray(n, points, current().toGlobal); }
void geo_transform_point_array_to_local(int n, toolArray_c<Vector_c>& points) { transformArray(n, points, current().toLocal); }
void geo_transform_all_points_to_local(toolArray_c<Vector_c>& points) { geo_transform_point_array_to_local(points.Count(), points); }

void geo_change_transformation(const geoTransformation_t& system, int n, Vector_c* points) {
    // The order matters: the old system must still be current here and the new one below, so that
    // the points keep their global places. With n = 0 the pointer isn't used.
    if (n > 0) geo_transform_points_to_global(n, points);
    geo_set_current_transformation(system);
    if (n > 0) geo_transform_points_to_local(n, points);
}

bool geo_set_transformation_by_three_points(const Vector_c& origin, const Vector_c& x, const Vector_c& y, int n, Vector_c* points) {
    // A copy, because spreading moves the second and third point.
    Vector_c frame[3] = {origin, x, y};
    if (!spreadFrame(frame[0], frame[1], frame[2])) return false;
    // The frame is given in the current system and has to become global before that system is
    // replaced.
    geo_transform_points_to_global(3, frame);
    return changeToFrame(frame[0], frame[1], frame[2], n, points);
}

bool geo_set_transformation_by_three_points_only(const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
    return geo_set_transformation_by_three_points(origin, x, y);
}

// Just the frame is global here. The points to carry are still expected in the current local
// system, as geo_change_transformation turns them to global itself.
bool geo_set_transformation_by_three_global_points(const Vector_c& origin, const Vector_c& x, const Vector_c& y, int n, Vector_c* points) {
    Vector_c frame[3] = {origin, x, y};
    return spreadFrame(frame[0], frame[1], frame[2]) && changeToFrame(frame[0], frame[1], frame[2], n, points);
}

void geo_set_transformation_from_axes(const Vector_c& origin, const double m[9]) {
    geoTransformation_t system;
    // The nine numbers are the global x, y and z axes as seen in the new system, three by three,
    // in the way geo_get_global_axes_in_local gives them. They must be perpendicular and of length
    // one, because transposing stands in for inverting. The scaling isn't mixed in.
    system.toLocal = geoMatrixFromAxes({m[0], m[1], m[2]}, {m[3], m[4], m[5]}, {m[6], m[7], m[8]}, {});
    system.toGlobal = geoTransposed(system.toLocal);
    // Makes the origin land on zero. If the global x axis becomes (0, -1, 0), an origin of (10, 0,
    // 0) turns to (0, -10, 0), and the shift is (0, 10, 0).
    system.toLocal.t = -TransformDirection(system.toLocal, origin);
    system.toGlobal.t = origin;
    system.stamp = callback().NextTransformationStamp();
    geo_set_current_transformation(system);
}

void geo_drop_transformation_to_xy_plane() {
    Vector_c frame[3] = {{0, 0, 0}, {1000, 0, 0}, {0, 1000, 0}};
    geo_transform_points_to_global(3, frame);
    // Over 1000 units a rise of more than 1 means the plane isn't level. Without scaling, a tilt
    // of 0.1 degrees rises about 1.7 and so leads back to the global system.
    if (std::abs(frame[1].z - frame[0].z) > 1 || std::abs(frame[2].z - frame[0].z) > 1) return geo_reset_transformation_to_global();
    // Takes out the height and what is left of the tilt: a level system at (5, 5, 30) moves to (5,
    // 5, 0) and keeps its directions in plan.
    for (Vector_c& p : frame) p.z = 0;
    geo_set_transformation_by_three_global_points(frame[0], frame[1], frame[2]);
}

bool geo_make_transformation_record(geoTransformation_t& out, const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
    Vector_c axes[3];
    if (!geoFrameAxes(origin, x, y, axes)) return false;
    geoTransformation_t scale = scaling();
    // The origin alone decides the shift, so that of the scaling is dropped.
    scale.toLocal.t = scale.toGlobal.t = {};
    out = {};
    out.toGlobal = geoMatrixFromAxes(axes[0], axes[1], axes[2], {});
    // Must come before the scaling enters toGlobal: up to here that is a pure rotation, whose
    // transpose is its inverse. Going to local scales first and then turns; going to global does
    // the reverse.
    geo_matrix_multiply(out.toLocal, geoTransposed(out.toGlobal), scale.toLocal);
    geo_matrix_multiply(out.toGlobal, scale.toGlobal, out.toGlobal);
    // Uses the finished, scaled matrix. With a scaling of 2 along x and an origin at x = 10, a
    // global 13 becomes 26 - 20 = 6, and back 6 / 2 + 10 = 13.
    out.toLocal.t = -TransformDirection(out.toLocal, origin);
    out.toGlobal.t = origin;
    out.stamp = callback().NextTransformationStamp();
    return true;
}

void geo_make_view_transformation(geoTransformation_t& out) {
    out = {};
    // Three perpendicular directions of length one, so the transpose below is the inverse. The
    // first has no z and stays level. No callback is asked and no stamp taken, so this works
    // before one is installed.
    out.toGlobal = geoMatrixFromAxes({0.8944271803, 0.4472135901, 0}, {-0.2492674142, 0.4985348284, 0.8302582502},
                                     {0.3713027835, -0.742605567, 0.5573788881}, {});
    out.toLocal = geoTransposed(out.toGlobal);
}

void geo_get_scaling_transformation(geoTransformation_t& out) { callback().GetScalingTransformation(&out); }
void geo_set_scaling_transformation(const geoTransformation_t& system) { callback().SetScalingTransformation(system); }

bool geo_set_scaling_by_three_points(const Vector_c* origin, const Vector_c* x, const Vector_c* y, double alongX, double alongY,
                                     double alongZ) {
    geoTransformation_t scale = scaling();
    // Zero factors are refused because the way back divides by them.
    const bool possible = origin && x && y && alongX != 0 && alongY != 0 && alongZ != 0;
    Vector_c frame[3];
    if (possible) {
        frame[0] = *x;
        frame[1] = *y;
    }
    if (!possible || !geo_frame_points_scaled(*origin, frame[0], frame[1], frame[2], 1000)) {
        // Failure isn't without effect: it switches the scaling off, and a null pointer is a way
        // to ask for that. The rest of the record is kept.
        scale.toGlobal = scale.toLocal = {};
        geo_set_scaling_transformation(scale);
        return false;
    }
    // Points become directions, so that the place of the current system has no influence on the
    // axes.
    for (Vector_c& p : frame) p -= *origin;
    geo_transform_vectors_to_global(3, frame);
    geo_set_scaling_transformation(geo_make_scaling_transformation(scale, frame[0], frame[1], frame[2], alongX, alongY, alongZ));
    return true;
}

// The three directions may have different lengths but must be perpendicular, as the transpose is
// used for the inverse. No factor may be zero.
geoTransformation_t& geo_make_scaling_transformation(geoTransformation_t& out, const Vector_c& a, const Vector_c& b, const Vector_c& c,
                                                     double alongA, double alongB, double alongC) {
    Vector_c axes[3] = {a, b, c};
    for (Vector_c& axis : axes) geoSetLength(axis);
    const geoMatrix4x3_t fromAxes = geoMatrixFromAxes(axes[0], axes[1], axes[2], {}), toAxes = geoTransposed(fromAxes);
    // Read from right to left: turn into the axes, stretch there, turn back. Factors 2, 1, 1 with
    // the first direction along x take (3, 4, 5) to (6, 4, 5), and the reciprocals bring it back.
    const auto scaled = [&](double x, double y, double z) {
        geoMatrix4x3_t matrix = geoMatrixFromAxes({x, 0, 0}, {0, y, 0}, {0, 0, z}, {});
        geo_matrix_multiply(matrix, matrix, toAxes);
        geo_matrix_multiply(matrix, fromAxes, matrix);
        return matrix;
    };
    out = {};
    out.toLocal = scaled(alongA, alongB, alongC);
    out.toGlobal = scaled(1 / alongA, 1 / alongB, 1 / alongC);
    out.stamp = callback().NextTransformationStamp();
    return out;
}
