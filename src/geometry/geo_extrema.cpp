/*
 * Compares, combines and transforms axis-parallel boxes, and tests them against points, planes and
 * rays. Nearly all relations are built from `overlap` and `inside`, which check one axis at a time
 * through onAxes and can leave one out; the public functions choose the tolerance and that axis.
 * The two differ at the border: overlap is closed, inside is strict. Ray and segment tests share
 * geo_extrema_ray_hit, and transforming or cutting by a plane starts from the eight corners.
 */
#include "geometry/geo_extrema.h"

#include <algorithm>
#include <cmath>

#include "geometry/geo_distance.h"

using geometry::Extrema_c;

namespace {

// Member pointers let one test run over x, y and z; the index matches the answer of
// geo_dominant_axis.
constexpr double Vector_c::*coordinates[] = {&Vector_c::x, &Vector_c::y, &Vector_c::z};
// Equals no axis index, so nothing is left out.
constexpr int everyAxis = -1;

// A relation that must hold on each axis, but for the one left out.
template <class Test>
bool onAxes(int leftOut, Test test) {
    for (int axis = 0; axis < 3; ++axis)
        if (axis != leftOut && !test(coordinates[axis])) return false;
    return true;
}

// A positive t bridges gaps up to t, while a negative one demands that the boxes reach into each
// other by at least that much.
bool overlap(const Extrema_c& a, const Extrema_c& b, double t, int leftOut) {
    return onAxes(leftOut, [&](auto c) { return b.min.*c - t <= a.max.*c && a.min.*c <= b.max.*c + t; });
}

// Strict, so with t = 0 a box is not inside itself, nor inside one that shares a face with it.
bool inside(const Extrema_c& a, const Extrema_c& b, double t, int leftOut) {
    return onAxes(leftOut, [&](auto c) { return a.min.*c > b.min.*c - t && a.max.*c < b.max.*c + t; });
}

// The boxes are first shrunk, then widened, by the tolerance. With t = 0.1 and `a` ending at x =
// 10, a box starting at 9.95 touches and one starting at 10.2 is apart. Equal boxes with a
// positive t report the first as inside, because that is tested first. Two boxes flat in the same
// plane could not get past touching on the flat axis, which is why the in-plane form leaves it
// out.
geoAreaSpatialRelation_e relation(const Extrema_c& a, const Extrema_c& b, double t, int leftOut) {
    if (!overlap(a, b, -t, leftOut)) return overlap(a, b, t, leftOut) ? geoRelationTouching : geoRelationApart;
    if (inside(a, b, t, leftOut)) return geoRelationFirstInside;
    return inside(b, a, t, leftOut) ? geoRelationSecondInside : geoRelationOverlapping;
}

// The point is treated as a box without size, so at tolerance 0 a point on a face is not
// contained.
bool contains(const Vector_c& p, const Extrema_c& box, double t, int leftOut) { return inside({p, p}, box, t, leftOut); }

}  // namespace

void geo_extrema_extend(const Extrema_c& by, Extrema_c& box) {
    geo_vector_min(box.min, box.min, by.min);
    geo_vector_max(box.max, box.max, by.max);
}

void geo_extrema_grow(Extrema_c& box, double distance) { geo_extrema_grow_by_vector(box, {distance, distance, distance}); }

void geo_extrema_grow_by_vector(Extrema_c& box, const Vector_c& distance) {
    // Copied because `distance` may refer to a corner of this very box, which the next statement
    // changes.
    const Vector_c by = distance;
    box.min -= by;
    box.max += by;
}

void geo_extrema_transform(const geoMatrix4x3_t& matrix, Extrema_c& box) {
    // An empty box has no meaningful corners, so it has to stay empty.
    if (box.IsEmpty()) return;
    Vector_c corners[8];
    geo_extrema_corners(box, corners);
    box = {};
    // After a rotation any corner can become the outermost one, so all eight are needed. Repeated
    // rotations can make the box grow.
    for (const Vector_c& corner : corners) box.Add(geometry::TransformPoint(matrix, corner));
}

bool geo_extrema_overlap(const Extrema_c& a, const Extrema_c& b) { return overlap(a, b, 0, everyAxis); }
bool geo_extrema_overlap_tolerance(const Extrema_c& a, const Extrema_c& b, double tolerance) { return overlap(a, b, tolerance, everyAxis); }
bool geo_extrema_overlap_in_plane(const Extrema_c& a, const Extrema_c& b, double tolerance, const Vector_c& normal) {
    // A zero normal leaves out z, since ties go to the later axis.
    return overlap(a, b, tolerance, geo_dominant_axis(normal));
}

geoAreaSpatialRelation_e geo_extrema_relation(const Extrema_c& a, const Extrema_c& b, double tolerance) {
    return relation(a, b, tolerance, everyAxis);
}
geoAreaSpatialRelation_e geo_extrema_relation_in_plane(const Extrema_c& a, const Extrema_c& b, double tolerance, const Vector_c& normal) {
    return relation(a, b, tolerance, geo_dominant_axis(normal));
}

bool geo_extrema_intersect(Extrema_c& out, const Extrema_c& a, const Extrema_c& b) {
    // Built apart from `out`, so that `out` may be one of the two inputs. Boxes that only touch
    // give a box of zero thickness.
    Extrema_c common;
    const bool meet = geo_extrema_overlap(a, b);
    if (meet) {
        geo_vector_max(common.min, a.min, b.min);
        geo_vector_min(common.max, a.max, b.max);
    }
    out = common;
    return meet;
}

bool geo_extrema_equal(const Extrema_c& a, const Extrema_c& b, double tolerance) {
    // Strict, so a tolerance of 0 makes even identical boxes unequal.
    return onAxes(everyAxis,
                  [&](auto c) { return std::abs(a.min.*c - b.min.*c) < tolerance && std::abs(a.max.*c - b.max.*c) < tolerance; });
}
bool geo_extrema_equal_half(const Extrema_c& a, const Extrema_c& b) { return geo_extrema_equal(a, b, 0.5); }

bool geo_extrema_inside(const Extrema_c& a, const Extrema_c& b, double tolerance) { return inside(a, b, tolerance, everyAxis); }
bool geo_extrema_inside_tolerance(const Extrema_c& a, const Extrema_c& b) { return geo_extrema_inside(a, b, 0.01); }
bool geo_extrema_inside_in_plane(const Extrema_c& a, const Extrema_c& b, double tolerance, const Vector_c& normal) {
    return inside(a, b, tolerance, geo_dominant_axis(normal));
}

bool geo_extrema_valid(const Extrema_c& box) {
    return onAxes(everyAxis,
                  [&](auto c) { return std::abs(box.min.*c) <= geo_coordinate_limit() && std::abs(box.max.*c) <= geo_coordinate_limit(); });
}

bool geo_extrema_diagonal_within(const Extrema_c& box, double length) {
    return geo_distance_squared_3d(box.min, box.max) <= length * length;
}

void geo_extrema_centre(const Extrema_c& box, Vector_c& out) { out = (box.min + box.max) / 2; }

void geo_extrema_corners(const Extrema_c& box, Vector_c out[8]) {
    const auto [min, max] = box;
    // The bits of i pick max over min for x, y and z: corner 5 is max.x, min.y, max.z.
    for (int i = 0; i < 8; ++i) out[i] = {i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z};
}

void geo_extrema_corner_array(geoPointArray_t& out, const Vector_c& min, const Vector_c& max) {
    Vector_c corners[8];
    // Taken before the array is emptied, as min and max may refer to points in it.
    geo_extrema_corners({min, max}, corners);
    out.RemoveAll();
    for (const Vector_c& corner : corners) out.Add(corner);
}

bool geo_extrema_contains_point(const Vector_c& point, const Extrema_c& box, double tolerance) {
    return contains(point, box, tolerance, everyAxis);
}
bool geo_extrema_contains_point_xy(const Vector_c& point, const Extrema_c& box, double tolerance) {
    return contains(point, box, tolerance, 2);
}

bool geo_extrema_plane_crosses(const Extrema_c& box, const Vector_c& normal, const Vector_c& planePoint) {
    Vector_c corners[8];
    geo_extrema_corners(box, corners);
    const auto side = [&](const Vector_c& corner) {
        const double distance = geometry::Dot(normal, corner - planePoint);
        // A corner in the plane gets a side of its own, which differs from both others, so
        // touching with some corners counts. The limit is a true distance only for a normal of
        // length 1.
        return std::abs(distance) < 0.0001 ? 0 : distance < 0 ? -1 : 1;
    };
    return std::ranges::any_of(corners, [&](const Vector_c& corner) { return side(corner) != side(corners[0]); });
}

// For each axis on which the origin is outside, finds t at the nearer face; the largest t is the
// entry. For a box from 0 to 4 on each axis, origin (-2,-1,1) and direction (1,1,0), x gives 2 and
// y gives 1, so the hit is (0,1,1). An origin within the box is its own hit.
bool geo_extrema_ray_hit(const Vector_c& origin, const Vector_c& direction, const Extrema_c& box, Vector_c& out) {
    // The ray enters through the last of the planes that it has to pass.
    double Vector_c::*entry = nullptr;
    double at = 0, plane = 0;
    bool inside = true;
    for (const auto c : coordinates) {
        if (origin.*c >= box.min.*c && origin.*c <= box.max.*c) continue;
        inside = false;
        const double side = origin.*c < box.min.*c ? box.min.*c : box.max.*c;
        // A ray parallel to the face can't reach it; -1 marks that like a face behind the origin.
        const double t = direction.*c != 0 ? (side - origin.*c) / direction.*c : -1;
        // The first outside axis must be taken even if its t is negative, or `entry` would stay
        // null while `at` still read 0.
        if (!entry || t > at) {
            entry = c;
            at = t;
            plane = side;
        }
    }
    Vector_c hit = origin;
    if (!inside) {
        if (!(at >= 0)) return false;
        hit = origin + direction * at;
        // Set exactly onto the face, so that rounding can't fail the closed test that follows.
        hit.*entry = plane;
        // Also rejects rays that a larger t on another axis let through although they miss, or run
        // parallel to, a face.
        if (!onAxes(everyAxis, [&](auto c) { return hit.*c >= box.min.*c && hit.*c <= box.max.*c; })) return false;
    }
    out = hit;
    return true;
}

bool geo_extrema_segment_meets(const Vector_c& start, const Vector_c& end, const Extrema_c& box) {
    Extrema_c segment;
    segment.Add(start);
    segment.Add(end);
    Vector_c hit;
    // The ray goes on past `end`, so the hit must lie in the segment's own box as well. That test
    // is strict, and a segment parallel to an axis has a flat box, hence the small tolerance.
    return geo_extrema_ray_hit(start, end - start, box, hit) && geo_extrema_contains_point(hit, segment, 0.0001);
}
